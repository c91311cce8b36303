#include "framework/protocol_version.h"

#include <set>
#include <string>

namespace Kelm {

static std::set<std::string, std::less<>> codes;

bool checkProtocolAssemblity(std::string_view code) { return codes.contains(code); }

}
