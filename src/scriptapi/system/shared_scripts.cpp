// What scripts share: files of functions that several of them run, and the texts of the game.
#include "engine/files/files.h"
#include "framework/files.h"
#include "scriptapi/functions.h"
#include "tables/texts.h"

namespace {

// Runs it in the calling space, which keeps its globals. Whatever error it raises reaches the caller as it is.
void r_ExecuteLuaFile(lua_State* state, std::string name) {
    const auto inner = Kelm::innerPath(name);
    const std::string file = "VeskScripts/luaFunction/" + inner.value_or("");
    const engine::Files& files = engine::Files::get();
    if (name.starts_with('/') || !inner || !files.exists(file))
        throw ScriptError(name);

    if (luaL_loadfile(state, files.resolve(file).c_str()) != LUA_OK)
        lua_error(state);
    lua_call(state, 0, 0);
}

std::string r_GetClientShow(std::string name, std::vector<std::string> arguments) {
    return ClientShowInfoReader::getInstance().getClientShowStr(name, arguments);
}

}

const ScriptTable sharedScriptFunctions{everySpace, {SCRIPT_FN(ExecuteLuaFile), SCRIPT_FN(GetClientShow)}};
