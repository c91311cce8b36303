// Sets of numbered parameters: {[7] = {blob, blob}, …}
#pragma once

#include "bindings/values.h"
#include "framework/bytes/binary_param_set.h"

namespace bindings {

// Lets readLua and pushLua handle a BinaryParamSet: both look for this name first, then call read
// or push.
template<> struct Kind<BinaryParamSet> {
    static constexpr const char* name = "BinaryParamSet";
    static BinaryParamSet read(lua_State* state, int index);
    static void push(lua_State* state, const BinaryParamSet& set);
};

}
