// The assemble codes that a server has announced. They decide which layouts of records apply.
#pragma once

#include <string_view>

namespace Kelm {

bool checkProtocolAssemblity(std::string_view code);

}
