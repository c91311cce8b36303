#include "script/triggers/events.h"

#include "script/functions.h"
#include "script/script_test.h"

#include <bit>

using Events = ScriptTest;

namespace {

struct Row {
    u16 type;
    std::string name;
    SpaceTypes spaceTypes;
    std::string arguments; // of an event that hears the messages with all keys 1
    std::function<std::unique_ptr<VeskMessage>(int)> message;
};

template<class Message, class... Keys> Row row(u16 type, const char* name, SpaceTypes spaceTypes) {
    std::string arguments;
    ((arguments += std::is_same_v<Keys, bool> ? ", true" : ", 1"), ...);
    return {type, name, spaceTypes, arguments,
            []([[maybe_unused]] int key) { return std::make_unique<Message>(Keys(key)...); }};
}

const std::vector<Row> rows = {
#define EVENT(number, name, spaceTypes, ...) row<name##Msg __VA_OPT__(, ) __VA_ARGS__>(number, #name, spaceTypes),
#include "script/triggers/events.inc"
#undef EVENT
};

TEST_F(Events, EachRegistersInItsSpacesAndHearsItsKeys) {
    for (const Row& event : rows) {
        VeskSpace& s = space(R"(
            heard = 0
            function t_Conditions() return true end
            function t_Actions() heard = heard + 1 end)",
                             VESK_SPACETYPE(std::countr_zero(event.spaceTypes)));
        const std::string function = "TriggerRegister" + event.name + "Event";
        EXPECT_EQ(s.runBuf(function + "('t', 'e'" + event.arguments + ")"), 0) << event.name;
        s.onMessage(*event.message(0));
        EXPECT_EQ(value(s, "heard"), event.arguments.empty() ? "1" : "0") << event.name;
        s.runBuf("heard = 0");
        s.onMessage(*event.message(1));
        EXPECT_EQ(value(s, "heard"), "1") << event.name;
        bank().delSpace(s.getHandle());
    }
}

TEST_F(Events, NumbersAndNamesFindEachOther) {
    EXPECT_STREQ(ENS_VeskEvent::getVeskEventNameFromEnum(1065), "EvFundUpdate");
    EXPECT_STREQ(ENS_VeskEvent::getVeskEventNameFromEnum(1115), "OnRunInvokeModule");
    for (const int unknown : {0, 999, 1024, std::ranges::max(rows, {}, &Row::type).type + 1})
        EXPECT_EQ(ENS_VeskEvent::getVeskEventNameFromEnum(u16(unknown)), nullptr);
    EXPECT_EQ(ENS_VeskEvent::getVeskEventEnumFromName("EvFundUpdate"), 1065);
    EXPECT_EQ(ENS_VeskEvent::getVeskEventEnumFromName("evfundupdate"), std::nullopt);
}

TEST_F(Events, EverySpaceTypeHasItsOwnFunctions) {
    const std::size_t beside[] = {21, 19, 19, 19, 21, 19, 19, 0, 19, 4, 21}; // the events' own
    for (unsigned type = 0; type <= 10; ++type) {
        const auto isHeard = [&](const Row& event) { return event.spaceTypes >> type & 1; };
        const std::size_t expected = beside[type] + std::size_t(std::ranges::count_if(rows, isHeard));
        std::size_t count = 0;
        for (const ScriptTable* table : getScriptFunctions())
            if (table->spaceTypes >> type & 1)
                count += table->functions.size();
        EXPECT_EQ(count, expected) << type;
    }
    EXPECT_EQ(value(space("", VESK_SPACETYPE::ui), "VeskCreateTimer()"), "0");
    EXPECT_EQ(value(space("", VESK_SPACETYPE::social), "VeskCreateTimer"), "nil");
    EXPECT_EQ(value(space("", VESK_SPACETYPE::formulas), "table.getn({5, 6})"), "2");
}

TEST_F(Events, ArgumentsAreCheckedBeforeAnythingIsMade) {
    VeskSpace& s = space("", VESK_SPACETYPE::city);
    struct Case {
        const char* call;
        const char* error; // up to the line
    };
    const Case cases[] = {
        {"TriggerRegisterEvFundUpdateEvent('t', 'e', 'x')",
         "[TriggerRegisterEvFundUpdateEvent] arg3 is not a number.("},
        {"TriggerRegisterEvFundUpdateEvent('t')", "[TriggerRegisterEvFundUpdateEvent] arg2 is not a string.("},
        {"TriggerRegisterEvSelectBuildingsEvent('t', 'e', 1)",
         "[TriggerRegisterEvSelectBuildingsEvent] arg3 is not a boolean.("},
    };
    for (const Case& c : cases) {
        EXPECT_NE(s.runBuf(c.call), 0);
        EXPECT_NE(errors.back().find(c.error), std::string::npos) << errors.back();
    }
    EXPECT_TRUE(s.getTriggerBank().listTriggers().empty());

    s.runBuf("for i = 1, 100000 do pcall(TriggerRegisterEvFundUpdateEvent, 't', {}) end collectgarbage()");
    EXPECT_LT(std::stod(value(s, "collectgarbage('count')")), 1000);
}

TEST_F(Events, KeysMayBeNumericTextsAndNamesAreUnique) {
    VeskSpace& s = space(R"(
        heard = ""
        function t_Conditions() return true end
        function t_Actions() heard = heard .. "t" end
        function u_Conditions() return true end
        function u_Actions() heard = heard .. "u" end)",
                         VESK_SPACETYPE::city);
    s.runBuf(R"(
        TriggerRegisterEvFundUpdateEvent("t", "e1", "12.9")
        TriggerRegisterEvFundUpdateEvent("t", "e2", -3.7)
        TriggerRegisterEvFundUpdateEvent("u", "e1", 12)
        VeskSetTriggerOnOff("u", false)
        TriggerRegisterEvFundUpdateEvent("u", "e3", 12))");
    s.onMessage(EvFundUpdateMsg(12));
    s.onMessage(EvFundUpdateMsg(-3));
    s.onMessage(EvFundUpdateMsg(-4));
    EXPECT_EQ(value(s, "heard"), "tt") << "a refused event leaves its trigger, which stays as it was switched";
    ASSERT_NE(s.getTriggerBank().getTrigger("u"), nullptr);
    EXPECT_EQ(s.getTriggerBank().listEvents().size(), 3u);
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_NE(errors[0].find("e1: this space has another event of that name(line 4 of "), std::string::npos);

    s.runBuf("TriggerRegisterEvFundUpdateEvent('t', 'e1', 12)");
    EXPECT_EQ(errors.size(), 1u) << "a screen that opens again";
    s.runBuf("TriggerRegisterEvFundUpdateEvent('t', 'e1', 13) VeskRegisterTimeEvent('t', 'e1', 12)");
    EXPECT_EQ(errors.size(), 3u) << "another key, and another kind";
}

TEST_F(Events, TheConsoleCreatesThemLikeAScript) {
    VeskSpace& s = space(R"(
        _G['a "t"\\_Conditions'] = function() return true end
        _G['a "t"\\_Actions'] = function() end)",
                         VESK_SPACETYPE::cards);
    const auto create = [&](u16 type, const char* name, const std::vector<std::string>& arguments) {
        return ENS_VeskEvent::createEvent(s, type, name, arguments, "a \"t\"\\");
    };
    VeskEvent* event = create(1050, "e1", {"3 + 4", "true"});
    ASSERT_NE(event, nullptr);
    EXPECT_EQ(event->getName(), _VeskName("e1"));
    EXPECT_EQ(event->getTrigger()->getName(), _VeskName("a \"t\"\\"));
    EXPECT_EQ(s.getTriggerBank().onMessage(EvFormationCommitOverMsg(7, true)), 1);
    EXPECT_EQ(s.getTriggerBank().onMessage(EvFormationCommitOverMsg(7, false)), 0);
    EXPECT_EQ(create(1050, "e1", {"7", "true"}), nullptr) << "the name is taken";
    EXPECT_EQ(create(1050, "e2", {"7"}), nullptr) << "an argument is missing";
    EXPECT_EQ(create(1065, "e2", {"7"}), nullptr) << "not in this space type";
    EXPECT_EQ(create(1024, "e2", {}), nullptr) << "no such event";
    EXPECT_EQ(create(1050, "e2", {"7", std::string(2048, ' ') + "true"}), nullptr) << "too long";
}

}
