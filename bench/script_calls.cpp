// bench: script
// Script functions of the kit beside Lua C functions written by hand that check the same, then what a
// space costs and how long an event takes to reach its trigger.
// limit: call/number ratio 1.25
// limit: call/text ratio 1.25
// limit: call/list ratio 1.25
#include "script/functions.h"
#include "script/spaces/vesk_space_bank.h"
#include "script/triggers/events.h"
#include "turns.h"

#include <benchmark/benchmark.h>
#include <unistd.h>

namespace {

// The kit's side of the comparison: plain C++ functions that take their arguments ready converted
// and never touch the Lua stack. The functions below do the same work but check, read and push by
// hand.
int r_Next(int number) { return number + 1; }
int r_Length(std::string text) { return int(text.size()); }
int r_Sum(std::vector<int> numbers) {
    int sum = 0;
    for (int number : numbers)
        sum += number;
    return sum;
}

int next(lua_State* L) {
    lua_pushinteger(L, int(luaL_checknumber(L, 1)) + 1);
    return 1;
}
int length(lua_State* L) {
    // The copy into a std::string matches r_Length, which takes its text by value.
    const std::string text = luaL_checkstring(L, 1);
    lua_pushinteger(L, int(text.size()));
    return 1;
}
int sum(lua_State* L) {
    luaL_checktype(L, 1, LUA_TTABLE);
    std::vector<int> numbers;
    // lua_rawgeti pushes the value and returns its type, and the first nil ends the list. For the
    // ten numbers of `list` that makes eleven reads.
    for (int i = 1; lua_rawgeti(L, 1, i) != LUA_TNIL; ++i) {
        numbers.push_back(int(luaL_checknumber(L, -1)));
        lua_pop(L, 1);
    }
    // The nil that ended the loop is still on the stack.
    lua_pop(L, 1);
    lua_pushinteger(L, r_Sum(std::move(numbers)));
    return 1;
}

// Both sides are registered in one table, so they run in the same space. `next_` has its
// underscore because Lua has a global function `next` of its own.
const ScriptTable table{spaces(0),
                        {SCRIPT_FN(Next),
                         SCRIPT_FN(Length),
                         SCRIPT_FN(Sum),
                         {"next_", next, nullptr},
                         {"length", length, nullptr},
                         {"sum", sum, nullptr}}};

VeskSpace& openSpace() {
    VeskSpaceBank& bank = VeskSpaceBank::getInstance();
    setScriptFunctions({&table});
    bank.setLogFunc([](const char*) {});
    bank.initMaxSpaces(1);
    // A writable array, since mkstemp puts the real name in place of the X's.
    char file[] = "/tmp/benchXXXXXX";
    const int descriptor = mkstemp(file);
    // 19 is the length of the text without its closing zero.
    if (write(descriptor, "function main() end", 19) != 19)
        std::abort();
    close(descriptor);
    VeskSpace& space = *bank.createSpace("bench", file, VESK_SPACETYPE::ui, nullptr);
    unlink(file);
    return space;
}

void call(benchmark::State& state, const std::string& ofKit, const std::string& byHand, const std::string& argument) {
    VeskSpace& space = openSpace();
    // Defines a Lua function once, outside the measured time, and returns a callable that runs it.
    // For "Next" and "i" the script is `function runNext() for i = 1, 1000 do Next(i) end end`.
    // The loop is in Lua, so that the one entry from C++ weighs little against a thousand calls.
    // The callable owns its name, because `function` is gone by the time it runs.
    const auto thousandCalls = [&](const std::string& function) {
        space.runBuf("local list = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10} function run" + function + "() for i = 1, 1000 do " +
                     function + "(" + argument + ") end end");
        return [&space, name = "run" + function] { return space.runFunction(name.c_str()) == 0; };
    };
    measureInTurns(state, thousandCalls(ofKit), thousandCalls(byHand));
}
BENCHMARK_CAPTURE(call, number, "Next", "next_", "i");
BENCHMARK_CAPTURE(call, text, "Length", "length", "'some text of a script'");
BENCHMARK_CAPTURE(call, list, "Sum", "sum", "list");

void emptySpace(benchmark::State& state) {
    VeskSpace& space = openSpace();
    // Collects first, so that garbage left from opening the space isn't counted. Lua gives the
    // count in KiB.
    space.runBuf("function size() collectgarbage() return collectgarbage('count') end");
    double kilobytes = 0;
    space.runFunction("size", {}, kilobytes);
    // Each measured pass fills a cleared space and clears it again, so the first must find it
    // cleared too.
    space.clear();
    for (auto _ : state) {
        space.initialEmptySpace("bench", VESK_SPACETYPE::ui, nullptr);
        space.clear();
    }
    state.counters["KiB"] = kilobytes;
}
BENCHMARK(emptySpace);

void eventToTrigger(benchmark::State& state) {
    VeskSpace& space = openSpace();
    // Registers 100 events with the numbers 1 to 100. The message sent below carries 50, the
    // number of just one of them.
    if (space.runBuf("function t_Conditions() return true end function t_Actions() end "
                     "for i = 1, 100 do TriggerRegisterEvExternSignalEvent('t', 'e' .. i, i) end") != 0)
        return state.SkipWithError("the script failed");
    for (auto _ : state)
        space.onMessage(EvExternSignalMsg(50));
}
BENCHMARK(eventToTrigger);

}
