#include "bindings/functions.h"
#include "script/script_test.h"

#include <lua.hpp>

using Spaces = ScriptTest;

namespace {

TEST_F(Spaces, BaseFilesTellWhyTheyFail) {
    struct Case {
        const char* reason;
        std::string path;
        int code;
        const char* error;
    };
    const std::string noMain = write("noMain.lua", "x = 1"), broken = write("broken.lua", "x = = 1"),
                      placeless = write("placeless.lua", "\nerror('no luck', 0)"),
                      fine = write("it's \"fine\".lua", "function main() x = 2 end");
    const Case cases[] = {
        {"no path", "", 1, ""},
        {"no file", folder / "missing.lua", 5, "cannot run configuration file: cannot open "},
        {"not Lua", broken, 5, "cannot run configuration file: "},
        {"path too long", std::string(2001, 'a'), 5, "is too long. It shouldn't lengther than 2000."},
        {"no main", noMain, 7, "error running function 'main': attempt to call a nil value(s)"},
        {"an error without its place", placeless, 5, "/placeless.lua)"},
        {"any name will do", fine, 0, ""},
    };
    for (const Case& c : cases) {
        errors.clear();
        VeskSpace space(0);
        EXPECT_EQ(space.initial(c.path, "s", VESK_SPACETYPE::ui, nullptr), c.code) << c.reason;
        EXPECT_EQ(space.isOpen(), c.code == 0) << c.reason;
        EXPECT_NE((errors.empty() ? "" : errors.back()).find(c.error), std::string::npos) << c.reason;
    }
}

TEST_F(Spaces, ResultsOfCallsAreChecked) {
    VeskSpace& s = space(R"(
        function echo(...) return ... end
        function fail() error("no") end)");
    bool flag = false;
    double number = 0;
    std::string text;
    VeskVariant variant;

    EXPECT_EQ(s.runFunction("echo", {true}, flag), 0);
    EXPECT_TRUE(flag);
    EXPECT_EQ(s.runFunction("echo", {1.0}, flag), 3);
    EXPECT_EQ(errors.back(), "function echo must return a boolean");
    EXPECT_EQ(s.runFunction("echo", {"2.5"}, number), 0);
    EXPECT_EQ(number, 2.5);
    EXPECT_EQ(s.runFunction("echo", {"x"}, number), 3);
    EXPECT_EQ(s.runFunction("echo", {std::monostate()}, text), 3);
    EXPECT_EQ(errors.back(), "function echo must return a string");

    EXPECT_EQ(s.runFunction("echo", {true}, variant), 0);
    EXPECT_EQ(variant, VeskVariant(1.0));
    EXPECT_EQ(s.runFunction("echo", {2.7}, variant), 0);
    EXPECT_EQ(variant, VeskVariant(2.0));
    EXPECT_EQ(s.runFunction("echo", {-1e300}, variant), 0);
    EXPECT_EQ(variant, VeskVariant(-2147483648.0));
    EXPECT_EQ(s.runFunction("echo", {"kept"}, variant), 0);
    s.runBuf("collectgarbage()");
    EXPECT_EQ(variant, VeskVariant("kept"));
    EXPECT_EQ(s.runFunction("table", {}, variant), 2);
    EXPECT_EQ(s.runFunction("getmetatable", {""}, variant), 3);
    EXPECT_EQ(errors.back(), "function getmetatable must return simple type");

    EXPECT_EQ(s.runFunction("fail"), 2);
    EXPECT_NE(errors.back().find("error running function 'fail': "), std::string::npos);
    EXPECT_EQ(lua_gettop(s.getLuaState()), 0);

    s.clear();
    EXPECT_EQ(s.runFunction("echo"), 6);
}

TEST_F(Spaces, EachErrorIsToldWithItsOwnPlace) {
    VeskSpace& s = space("function inner() error('a', 0) end\nfunction outer()\ncallInner()\nerror('b', 0) end");
    lua_register(s.getLuaState(), "callInner", [](lua_State* L) { return GetVeskSpace(L).runFunction("inner") - 2; });
    EXPECT_EQ(s.runFunction("outer"), 2);
    ASSERT_EQ(errors.size(), 2u);
    EXPECT_NE(errors[0].find("'inner': a(line 2 of "), std::string::npos) << errors[0];
    EXPECT_NE(errors[1].find("'outer': b(line 5 of "), std::string::npos) << errors[1];
}

TEST_F(Spaces, AnErrorNamesItsNearestCallers) {
    VeskSpace& s = space("function helper(n) if n == 0 then error('bad') end\nhelper(n - 1) end\n"
                         "function screen()\nhelper(1) end\nfunction deep() helper(99) end");
    const std::string& file = s.getFileName();
    s.runFunction("screen");
    EXPECT_TRUE(errors.back().ends_with(":2: bad, called from " + file + ":3, " + file + ":5")) << errors.back();
    s.runFunction("deep");
    const std::string again = ", " + file + ":3";
    EXPECT_TRUE(errors.back().ends_with(" from " + file + ":3" + again + again + again)) << errors.back();
}

TEST_F(Spaces, TheCurrentPlaceIsThatOfTheCallEvenInACoroutine) {
    VeskSpace& s = space("");
    lua_register(s.getLuaState(), "place", (script<"place", &GetVeskPlace>().function));
    s.runBuf("local resume = coroutine.wrap(function()\nseen = place() end)\nresume()");
    EXPECT_TRUE(value(s, "seen").starts_with("(line 2 of ")) << value(s, "seen");
    EXPECT_EQ(GetVeskPlace(), "");
}

TEST_F(Spaces, CarriersPushAndReadSeveralValues) {
    struct Pair : VeskSpace::VeskValues {
        int push_datas(lua_State* L) const override {
            lua_pushinteger(L, first);
            lua_pushinteger(L, second);
            return fails ? -1 : 2;
        }
        int get_datas(lua_State* L) override {
            if (lua_gettop(L) < 2)
                return -1;
            first = int(lua_tointeger(L, -2));
            second = int(lua_tointeger(L, -1));
            return 2;
        }
        int first = 1, second = 2;
        bool fails = false;
    } pair;
    VeskSpace& s = space("function swap(a, b) return b, a end function none() end");
    EXPECT_EQ(s.runFunction("swap", pair, pair), 0);
    EXPECT_EQ(pair.first, 2);
    EXPECT_EQ(pair.second, 1);
    EXPECT_EQ(s.runFunction("none", pair, pair), 3);
    EXPECT_EQ(errors.back(), "function none return data failed");
    bool flag;
    EXPECT_EQ(s.runFunction("none", pair, flag), 3);
    EXPECT_EQ(errors.back(), "function none must return a bool");
    pair.fails = true;
    EXPECT_EQ(s.runFunction("swap", pair), 4);
}

TEST_F(Spaces, HostileScriptsHurtOnlyThemselves) {
    VeskSpace& s = space(R"(
        setmetatable(_G, {__index = function(_, name) error("no global " .. name) end})
        function hoard() local t = "x" while true do t = t .. t end end
        function recurse() return recurse() + 1 end
        function odd() error({}) end)");
    for (const char* function : {"missing", "hoard", "recurse", "odd"})
        EXPECT_EQ(s.runFunction(function), 2) << function;
    EXPECT_EQ(value(s, "1 + 1"), "2");
}

TEST_F(Spaces, MayBeClosedByTheirOwnScripts) {
    static VeskSpace* self;
    VeskSpace& s = space("");
    self = &s;
    lua_register(s.getLuaState(), "close", [](lua_State*) {
        VeskSpaceBank::getInstance().delSpace(self->getHandle());
        return 0;
    });
    s.runBuf("function f() close() local t = {} for i = 1, 1000 do t[i] = {} end return #t end");
    double count = 0;
    EXPECT_EQ(s.runFunction("f", {}, count), 0);
    EXPECT_EQ(count, 1000);
    EXPECT_FALSE(s.isOpen());
}

TEST_F(Spaces, TheCurrentOneIsKnownOnlyInsideItsScripts) {
    static std::vector<const char*> seen;
    static VeskSpace* other;
    const auto look = [](lua_State*) {
        seen.push_back(GVeskSpace->getName().c_str());
        return 0;
    };
    VeskSpace &outer = space(""), &inner = space("");
    other = &inner;
    lua_register(outer.getLuaState(), "look", look);
    lua_register(inner.getLuaState(), "look", look);
    lua_register(outer.getLuaState(), "callOther", [](lua_State*) { return other->runBuf("look()") * 0; });
    outer.runBuf("look() callOther() look()");
    EXPECT_EQ(seen,
              (std::vector<const char*>{outer.getName().c_str(), inner.getName().c_str(), outer.getName().c_str()}));
    EXPECT_EQ(GVeskSpace, nullptr);
}

TEST_F(Spaces, NamesAreCutAndOrderedByWords) {
    EXPECT_EQ(_VeskName(std::string(56, 'a') + "b"), _VeskName(std::string(56, 'a') + "c"));
    EXPECT_LT(_VeskName("b"), _VeskName("ab")) << "the later character of a word weighs more";
    EXPECT_LT(_VeskName("aaaaz"), _VeskName("baaa")) << "the first word decides";
}

struct Keeper : VeskContext {
    bool onVeskException(int code) override {
        codes.push_back(code);
        return keep;
    }
    std::vector<int> codes;
    bool keep = true;
};

TEST_F(Spaces, PlacesAreUsedAgainAndOldHandlesFindNothing) {
    bank().initMaxSpaces(2);
    const std::string file = write("a.lua", "function main() end");
    const auto create = [&](const char* name, VESK_SPACETYPE type = VESK_SPACETYPE::ui) {
        return bank().createSpace(name, file, type, nullptr);
    };
    const VeskSpaceHandle first = create("a")->getHandle();
    EXPECT_EQ(create("a"), nullptr) << "the name is taken";
    ASSERT_NE(create("a", VESK_SPACETYPE::city), nullptr) << "but not in another type";
    EXPECT_EQ(create("b"), nullptr) << "all places are taken";

    EXPECT_EQ(bank().delSpace(first), 0);
    EXPECT_EQ(bank().delSpace(first), -1);
    VeskSpace* again = create("b");
    ASSERT_NE(again, nullptr);
    EXPECT_EQ(again->getHandle().index, first.index);
    EXPECT_EQ(bank().getLuaSpace(first), nullptr);
    EXPECT_EQ(bank().forceFindSpaceByIndex(first.index), again);
    EXPECT_EQ(bank().getSpaceCount(VESK_SPACETYPE::ui), 1u);
    EXPECT_TRUE(bank().listSpaces(VESK_SPACETYPE::social).empty());
}

TEST_F(Spaces, ReloadKeepsTheHandleUnlessItMayClose) {
    const std::string good = write("good.lua", "function main() end x = 5"), bad = write("bad.lua", "error('bad')");
    VeskSpace* s = &space("x = 1");
    const VeskSpaceHandle handle = s->getHandle();
    EXPECT_EQ(bank().reloadSpace(handle, good, true), 0);
    EXPECT_EQ(value(*s, "x"), "5");
    EXPECT_EQ(bank().reloadSpace(handle, bad, false), -1);
    EXPECT_EQ(bank().getLuaSpace(handle), s);
    EXPECT_EQ(s->getFileName(), bad);
    EXPECT_EQ(value(*s, "x"), "nil");
    EXPECT_EQ(bank().reloadSpace(handle, bad, true), -1);
    EXPECT_EQ(bank().getLuaSpace(handle), nullptr);

    EXPECT_EQ(bank().createSpace("bad", bad, VESK_SPACETYPE::ui, nullptr), nullptr);
    s = bank().createSpace("bad", bad, VESK_SPACETYPE::ui, nullptr, true);
    ASSERT_NE(s, nullptr);
    EXPECT_EQ(s->getFileName(), bad);
    EXPECT_EQ(value(*s, "1 + 1"), "2");
}

TEST_F(Spaces, FailingScriptsAskForTheirEndOnce) {
    Keeper keeper;
    VeskSpace& s = space("", VESK_SPACETYPE::ui, &keeper);
    const VeskSpaceHandle handle = s.getHandle();
    s.runFunction("missing");
    s.runFunction("missing");
    bank().routine();
    EXPECT_EQ(keeper.codes, std::vector<int>{2});
    EXPECT_TRUE(s.isOpen());
    keeper.keep = false;
    s.runFunction("missing");
    bank().reloadSpace(handle, s.getFileName(), true);
    bank().routine();
    EXPECT_TRUE(s.isOpen()) << "the scripts that failed are gone";
    s.runFunction("missing");
    bank().routine();
    EXPECT_EQ(bank().getLuaSpace(handle), nullptr);
}

}
