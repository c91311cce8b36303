/*
 * Makes script functions Lua globals by space type and words the failures of a call: a bad
 * argument's text is left on the Lua stack for the caller to raise, another exception's is
 * printed.
 */
#include "bindings/functions.h"

void installFunctions(lua_State* state, unsigned spaceType, std::span<const ScriptTable* const> tables) {
    for (const ScriptTable* table : tables) {
        // Bit n stands for space type n: spaces(0, 3) is 9, and 9 >> 3 & 1 is 1, so type 3 gets
        // the table.
        if (!(table->spaceTypes >> spaceType & 1))
            continue;
        for (const ScriptFunction& function : table->functions) {
            lua_pushcfunction(state, function.function);
            lua_setglobal(state, function.name);
        }
    }
}

namespace bindings {

void pushArgumentError(lua_State* state, const char* name, const VeskInputArgumentException& error) {
    const std::string text = Kelm::formatText("[%s] %s", name, error.what());
    lua_pushlstring(state, text.data(), std::min<std::size_t>(text.size(), 1022));
}

void reportFailure(lua_State* state, const char* name, const std::exception& error) {
    // A plain exception doesn't know the script's line, which an argument error took in when it
    // was made.
    const std::string caller = VeskInputArgumentException::create_tail_call_info(state);
    printScriptError(Kelm::formatText("[%s] %s%s", name, error.what(), caller.c_str()).c_str());
}

}
