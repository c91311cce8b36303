#include "bindings/values.h"

#include <cmath>
#include <limits>

namespace bindings {

int readInt(lua_State* state, int index) {
    const double value = lua_tonumber(state, index);
    using Limits = std::numeric_limits<int>;
    return std::isnan(value) ? 0 : int(std::clamp<double>(value, Limits::min(), Limits::max()));
}

u32 readUint(lua_State* state, int index) {
    const double value = lua_tonumber(state, index);
    return std::isnan(value) ? 0 : u32(std::clamp<double>(value, 0, std::numeric_limits<u32>::max()));
}

Kelm::TinyBinary readBlob(lua_State* state, int index) {
    std::size_t size;
    const char* bytes = lua_tolstring(state, index, &size);
    if (size > Kelm::TinyBinary::maximum)
        notA(state, " is longer than 65535 bytes.");
    return Kelm::TinyBinary(std::string(bytes, size));
}

}
