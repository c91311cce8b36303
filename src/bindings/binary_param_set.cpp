/*
 * Carries numbered parameters between a C++ set and a Lua table keyed by id, leaving the values to
 * the vector code of values.h.
 */
#include "bindings/binary_param_set.h"

namespace bindings {

BinaryParamSet Kind<BinaryParamSet>::read(lua_State* state, int index) {
    checkTable(state, index);
    BinaryParamSet set;
    index = lua_absindex(state, index);
    const int height = lua_gettop(state);
    // Cutting the stack to height + 1 drops the value and keeps the key, from which lua_next goes
    // on.
    for (lua_pushnil(state); lua_next(state, index); lua_settop(state, height + 1)) {
        // Numeric strings pass too. They are converted without changing the key's stack slot,
        // which lua_next needs as it was.
        if (!lua_isnumber(state, -2)) {
            lua_settop(state, height);
            notA(state, "BinaryParamSet:key must a number.");
        }
        // Only the low 16 bits of the whole part stay: key 65543 becomes id 7, and so does 7.9.
        const u16 id = readLua<u16>(state, -2);
        try {
            checkTable(state, -1);
            set.replaceParam({id, readLua<std::vector<Kelm::TinyBinary>>(state, -1)});
        } catch (VeskInputArgumentException& error) {
            passOn(state, height, error, "<BinaryParamSet>Key[" + std::to_string(id) + "]", true);
        }
    }
    return set;
}

void Kind<BinaryParamSet>::push(lua_State* state, const BinaryParamSet& set) {
    luaL_checkstack(state, 4, nullptr);
    lua_createtable(state, 0, 0);
    for (const Proto::BinaryParam& param : set) {
        pushLua(state, param.values);
        lua_rawseti(state, -2, param.id);
    }
}

}
