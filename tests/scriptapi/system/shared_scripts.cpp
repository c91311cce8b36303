/*
 * Checks what ExecuteLuaFile does with scripts below VeskScripts/luaFunction. The fixture makes
 * its own folder the search path, the tests write scripts there and a script space runs them by
 * name. Global functions must reach the caller, and errors must end the call.
 */
#include "scriptapi/functions.h"

#include "script/functions.h"
#include "script/script_test.h"

namespace {

struct SharedScripts : ScriptTest {
    engine::Files files{""};

    SharedScripts() {
        files.setSearchPaths({folder.path});
        setScriptFunctions({&sharedScriptFunctions});
    }
    // pcall returns false and then the error; select(2, ...) keeps just the error.
    std::string errorOf(const std::string& call) {
        VeskSpace& caller = space("");
        return value(caller, "select(2, pcall(function() " + call + " end))");
    }
};

TEST_F(SharedScripts, LeaveTheirFunctionsToTheCaller) {
    write("VeskScripts/luaFunction/more/sums.lua", "function twice(x) return 2 * x end");
    // Lua's grammar knows neither a byte order mark nor a first line with #, so both must be
    // skipped before parsing.
    write("VeskScripts/luaFunction/marked.lua", "\xEF\xBB\xBF#!/usr/bin/lua\nfunction half(x) return x / 2 end");
    VeskSpace& caller = space("ExecuteLuaFile('more/sums.lua') ExecuteLuaFile('marked.lua')");
    EXPECT_EQ(value(caller, "half(twice(21))"), "21.0");
}

TEST_F(SharedScripts, EndTheCallWithTheirErrors) {
    write("VeskScripts/outside.lua", "");
    write("VeskScripts/luaFunction/broken.lua", "x = = 1");
    write("VeskScripts/luaFunction/failing.lua", "\nerror('no luck')");
    write("VeskScripts/luaFunction/coded.lua", "error(setmetatable({}, {__tostring = function() return '7' end}))");
    const struct {
        const char *reason, *name, *error;
    } cases[] = {
        {"missing", "nowhere.lua", "nowhere.lua"},
        {"outside of the folder", "../outside.lua", "../outside.lua"},
        {"no Lua", "broken.lua", "/VeskScripts/luaFunction/broken.lua:1: unexpected symbol near '='"},
        {"fails as it runs", "failing.lua", "/VeskScripts/luaFunction/failing.lua:2: no luck"},
        {"an error that is no text", "coded.lua", "7"},
    };
    for (const auto& c : cases) {
        const std::string error = errorOf("ExecuteLuaFile('" + std::string(c.name) + "')");
        // A message with a path may begin with the folder of this run, so only its end is
        // compared.
        EXPECT_TRUE(error.ends_with(c.error)) << c.reason << ": " << error;
    }
}

}
