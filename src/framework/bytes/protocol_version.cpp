/*
 * Looks a code up in the module, after checking that there is one.
 */
#include "framework/bytes/protocol_version.h"

namespace Kelm {

bool checkProtocolAssemblity(std::string_view code) {
    return ProtocolVersion::exists() && ProtocolVersion::getInstance().hasAssembleCode(code);
}

}
