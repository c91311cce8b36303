/*
 * Binds small C++ functions to a Lua state and checks how values, errors and exceptions cross
 * between the two languages. Many of the r_ functions return what they are given, so one call
 * shows the conversion in both directions. SCRIPT_FN registers them under their names without the
 * prefix, and installFunctions puts them into the state that the fixture makes for each test.
 * There run() evaluates an expression and gives its result or error as text, while reports that
 * don't stop a script gather in errors.
 */
#include "bindings/functions.h"
#include "bindings/binary_param_set.h"
#include "framework/bytes/record.h"

#include <gtest/gtest.h>

using Kelm::TinyBinary;

namespace {

struct Pair {
    static constexpr const char* scriptKind = "Pair";
    // Scripts use these names as keys, and errors quote them. They stand in the order of the
    // members below.
    static constexpr std::array fieldNames{"capsuleID", "deployIndex"};
    u32 capsuleID{};
    u8 deployIndex{};
};
struct Building {
    static constexpr const char* scriptKind = "Building";
    static constexpr std::array fieldNames{"buildingId", "count", "bNewBuilding"};
    // The flag is a number here, so a script that passes true is refused.
    i32 buildingId{}, count{}, bNewBuilding{};
};

struct Craft {
    // The key under which the body of a choice holds these fields: body = {craft = {craftID = 5}}.
    static constexpr const char* memberName = "craft";
    static constexpr std::array fieldNames{"craftID"};
    u16 craftID{};
};
struct Tone {
    static constexpr std::array fieldNames{"toneType", "value"};
    u8 toneType{};
    i32 value{};
};
struct ToneConsume {
    static constexpr const char* memberName = "capsuleToneConsume";
    static constexpr std::array fieldNames{"capsuleID", "tonePair"};
    // Too wide for a Lua number to hold exactly, so scripts pass it as a table with low and high.
    u64 capsuleID{};
    Tone tonePair;
};
struct Input {
    static constexpr const char* scriptKind = "OccupyInputItem";
    static constexpr std::array fieldNames{"channelType", "occupyItem"};
    u32 channelType{};
    // The script's type picks the body: 0 means Craft and 6 ToneConsume. With another number, such
    // as 9, the body has to be a table all the same, but nothing is read from it and it comes back
    // empty.
    Kelm::fields::Choice<u8, Kelm::fields::On<Craft, 0>, Kelm::fields::On<ToneConsume, 6>> occupyItem;
};

int r_Int(int value) { return value; }
u32 r_Uint(u32 value) { return value; }
int r_Uchar(u8 value) { return value; }
bool r_Not(bool value) { return !value; }
std::string r_Text(const std::string& value) { return value; }
TinyBinary r_Blob(const TinyBinary& value) { return value; }
u64 r_Wide(u64 value) { return value; }
int r_Count(const std::vector<int>& list) { return int(list.size()); }
Pair r_Echo(Pair value) { return value; }
std::vector<Input> r_Inputs(int, std::vector<Input> list) { return list; }
Building r_Building(Building value) { return value; }
BinaryParamSet r_Params(int, BinaryParamSet value) { return value; }
std::tuple<int, bool> r_Two() { return {4, true}; }
// An ordinary exception is reported to the sink and the script goes on with 0, whereas a
// ScriptError, as in r_Ends, stops the script with its text.
int r_Throws() { throw std::runtime_error("no such card"); }
void r_Ends() { throw ScriptError("missing.lua"); }
// The state is handed in by the binding and doesn't count as an argument: scripts call Null() with
// nothing.
std::optional<std::string> r_Null(lua_State* state) {
    return state ? std::nullopt : std::optional<std::string>("no state");
}

// The two numbers are no range, as space 3 gets none of these functions. The order of the list
// matters to the test that reads functions[9] and functions[10].
const ScriptTable functions{spaces(0, 10),
                            {SCRIPT_FN(Int), SCRIPT_FN(Uint), SCRIPT_FN(Uchar), SCRIPT_FN(Not), SCRIPT_FN(Text),
                             SCRIPT_FN(Blob), SCRIPT_FN(Wide), SCRIPT_FN(Count), SCRIPT_FN(Echo), SCRIPT_FN(Inputs),
                             SCRIPT_FN(Two), SCRIPT_FN(Throws), SCRIPT_FN(Ends), SCRIPT_FN(Null), SCRIPT_FN(Building),
                             SCRIPT_FN(Params)}};

struct ScriptFunctions : testing::Test {
    lua_State* state = luaL_newstate();
    std::vector<std::string> errors;

    ScriptFunctions() {
        luaL_openlibs(state);
        setScriptErrorSink([this](const char* line) { errors.push_back(line); });
        const ScriptTable* tables[] = {&functions};
        installFunctions(state, 0, tables);
    }
    ~ScriptFunctions() override { lua_close(state); }

    // The result of an expression as text, or the error.
    std::string run(const std::string& expression) {
        const std::string chunk = "return tostring(" + expression + ")";
        // A chunk that doesn't load isn't called. Either way one value is on top of the stack, the
        // result or the error. The name a.lua is what the messages quote.
        const bool failed = luaL_loadbuffer(state, chunk.data(), chunk.size(), "=a.lua") || lua_pcall(state, 0, 1, 0);
        std::size_t size;
        const char* text = lua_tolstring(state, -1, &size);
        // Built with its size, so that a zero byte doesn't end the text early.
        std::string answer = (failed ? "error: " : "") + std::string(text, size);
        lua_settop(state, 0);
        return answer;
    }
};

TEST_F(ScriptFunctions, convertValues) {
    // Fractions are cut towards zero. Numbers outside the range of an int or u32 stop at its ends,
    // and what is no number at all becomes 0, but a u8 keeps the low byte: 300 - 256 = 44. A
    // string ends at a zero byte and a blob doesn't. A list ends at its first nil, so {1, 2, nil,
    // 4} counts 2, and it holds at most 65535 entries.
    const std::pair<const char*, std::string> cases[] = {
        {"Int(2.9)", "2"},
        {"Int(-2.9)", "-2"},
        {"Int('35')", "35"},
        {"Int(3000000000)", "2147483647"},
        {"Int(0/0)", "0"},
        {"Uint(-1)", "0"},
        {"Uint(4294967296)", "4294967295"},
        {"Uchar(300)", "44"},
        {"Not(false)", "true"},
        {"Text(15)", "15"},
        {"Text('a\\0b')", "a"},
        {"#Blob('a\\0b')", "3"},
        {"Blob(7)", "7"},
        {"Wide({low = 1, high = 2}).high", "2"},
        {"Wide({low = 1, high = 2}).low", "1"},
        {"Count({1, 2, nil, 4})", "2"},
        {"Count({x = 1})", "0"},
        {"Count((function() local t = {} for i = 1, 65540 do t[i] = i end return t end)())", "65535"},
        {"#Blob(string.rep('x', 65535))", "65535"},
        {"Echo({capsuleID = 4294967295, deployIndex = 255}).capsuleID", "4294967295"},
        {"Inputs(0, {{channelType = 1, occupyItem = {type = 0, body = {craft = {craftID = "
         "5}}}}})[1].occupyItem.body.craft.craftID",
         "5"},
        {"next(Inputs(0, {{channelType = 1, occupyItem = {type = 9, body = {}}}})[1].occupyItem.body)", "nil"},
        {"Inputs(0, {{channelType = 1, occupyItem = {type = 6, body = {capsuleToneConsume = {capsuleID = "
         "{low = 1, high = 2}, tonePair = {toneType = 3, value = -4}}}}}})"
         "[1].occupyItem.body.capsuleToneConsume.tonePair.value",
         "-4"},
        {"Params(0, {[7] = {'a', 'b'}, ['3'] = {}})[7][2]", "b"},
        {"#Params(0, {[7] = {'a', 'b'}, ['3'] = {}})[3]", "0"},
        {"next(Params(0, {}))", "nil"},
        {"select('#', Two())", "2"},
        {"Null()", "nil"},
    };
    for (const auto& [expression, expected] : cases)
        EXPECT_EQ(run(expression), expected) << expression;
}

TEST_F(ScriptFunctions, nameTheBadArgument) {
    // The message gives the path to the bad value, with fields by name and list places counted
    // from 1 as in Lua. ScriptError's text comes without function or line.
    const std::pair<const char*, std::string> cases[] = {
        {"Int()", "[Int] arg1 is not a number.(line 1 of a.lua)"},
        {"Not(nil)", "[Not] arg1 is not a boolean.(line 1 of a.lua)"},
        {"Text({})", "[Text] arg1 is not a string.(line 1 of a.lua)"},
        {"Blob(string.rep('x', 65536))", "[Blob] arg1 is longer than 65535 bytes.(line 1 of a.lua)"},
        {"Wide({low = 1})", "[Wide] arg1.high is not a number.(line 1 of a.lua)"},
        {"Count({1, 2, 'x'})", "[Count] arg1[3] is not a number.(line 1 of a.lua)"},
        {"Echo({capsuleID = 1})", "[Echo] arg1.deployIndex is not a number.(line 1 of a.lua)"},
        {"Inputs(0, {{channelType = 1, occupyItem = {type = 0, body = {craft = {}}}}})",
         "[Inputs] arg2[1].occupyItem.body.craft.craftID is not a number.(line 1 of a.lua)"},
        {"Inputs(0, {{channelType = 1, occupyItem = {type = 9}}})",
         "[Inputs] arg2[1].occupyItem.body is not a table.(line 1 of a.lua)"},
        {"Building({buildingId = 1, count = 1, bNewBuilding = true})",
         "[Building] arg1.bNewBuilding is not a number.(line 1 of a.lua)"},
        {"Params(0, {[7] = {'a', {}}})", "[Params] arg2<BinaryParamSet>Key[7][2] is not a string.(line 1 of a.lua)"},
        {"Params(0, {[7] = 'a'})", "[Params] arg2<BinaryParamSet>Key[7] is not a table.(line 1 of a.lua)"},
        {"Params(0, {a = {}})", "[Params] arg2BinaryParamSet:key must a number.(line 1 of a.lua)"},
        {"Ends()", "missing.lua"},
    };
    for (const auto& [expression, expected] : cases)
        EXPECT_EQ(run(expression), "error: " + expected) << expression;

    const VeskInputArgumentException error(state, " is not a number.");
    bindings::pushArgumentError(state, std::string(3000, 'x').c_str(), error);
    // The 3000 letters are cut, so that the whole message has 1022 bytes.
    EXPECT_EQ(lua_rawlen(state, -1), 1022u);
}

TEST_F(ScriptFunctions, surviveExceptionsOfBothSides) {
    EXPECT_EQ(run("Throws()"), "0");
    EXPECT_EQ(errors, std::vector<std::string>{"[Throws] no such card(line 1 of a.lua)"});
    // The error is raised by the script's own metamethod while C++ reads the fields. It has to
    // reach the script unchanged, also from inside a list.
    EXPECT_EQ(run("Echo(setmetatable({}, {__index = function() error('own', 0) end}))"), "error: own");
    EXPECT_EQ(run("Inputs(0, {setmetatable({}, {__index = function() error('own', 0) end})})"), "error: own");
    // Each call fails halfway through a list, as occupyItem is no table. After 10,000 of them Lua
    // must hold less than 1000 kilobytes, so nothing may pile up.
    EXPECT_EQ(run("(function() for i = 1, 10000 do pcall(Inputs, 0, {{channelType = 1, occupyItem = i}}) end "
                  "return collectgarbage('count') < 1000 end)()"),
              "true");
}

TEST_F(ScriptFunctions, existOnlyInTheirSpaces) {
    lua_State* other = luaL_newstate();
    const ScriptTable* tables[] = {&functions};
    installFunctions(other, 3, tables);
    EXPECT_EQ(lua_getglobal(other, "Int"), LUA_TNIL);
    lua_close(other);
    EXPECT_EQ(functions.functions[9].signature(), "int, list of OccupyInputItem -> list of OccupyInputItem");
    EXPECT_EQ(functions.functions[10].signature(), "none -> int, bool");
}

TEST_F(ScriptFunctions, reportSlowCallsWhileTheLagCheckIsOn) {
    using namespace std::chrono_literals;
    // With a limit of nothing any call is too slow, so only the switch decides whether there is a
    // report.
    VeskCourseTimeChecker::setDefaultLagLimit(0ms);
    run("Int(1)");
    EXPECT_TRUE(errors.empty());
    VeskCourseTimeChecker::setLagCheck(true);
    run("Int(1)");
    // The switch isn't part of the fixture, so it is turned off again for the tests that follow.
    VeskCourseTimeChecker::setLagCheck(false);
    // Ends the test here if there is no report, since the next check reads the first one.
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_TRUE(errors[0].starts_with("Warning: Int over ") && errors[0].ends_with(" ms.(line 1 of a.lua)"))
        << errors[0];
}

}
