/*
 * Copies a Lua string with all its bytes into a blob, up to the blob's maximum size.
 */
#include "bindings/values.h"

namespace bindings {

Kelm::TinyBinary readBlob(lua_State* state, int index) {
    std::size_t size;
    // The value must be a string or a number, which readLua checks first; a number becomes a
    // string in its stack slot.
    const char* bytes = lua_tolstring(state, index, &size);
    if (size > Kelm::TinyBinary::maximum)
        notA(state, " is longer than 65535 bytes.");
    return Kelm::TinyBinary(std::string(bytes, size));
}

}
