#include "script/script_test.h"
#include "script/triggers/events.h"

#include <lua.hpp>

using Triggers = ScriptTest;

namespace {

struct Key : Trigger::SortLable {
    explicit Key(int key) : key(key) {}
    bool sortLableFront(const SortLable& other) const override { return key < static_cast<const Key&>(other).key; }
    int key;
};

TEST(TriggerSpace, LabelsChooseAndSortTheEvents) {
    static std::string ran;
    struct Event : Trigger::SpaceEvent {
        Event(char name, int key) : SpaceEvent(7), name(name), key(key) {}
        const Trigger::SortLable* getSortLable() const override { return key.key ? &key : nullptr; }
        char name;
        Key key;
    };
    struct Action : Trigger::SpaceAction {
        int doAction(Trigger::SpaceEvent& event) override {
            ran += static_cast<Event&>(event).name;
            return 1;
        }
    };
    struct Message : Trigger::Message {
        Message(u16 type, int key) : Trigger::Message(type), key(key) {}
        const Trigger::SortLable* getSortLable() const override { return key.key ? &key : nullptr; }
        Key key;
    };
    Trigger::TriggerSpace space;
    Action action;
    Event events[] = {{'a', 0}, {'b', 2}, {'c', 1}, {'d', 2}, {'e', 0}};
    ASSERT_TRUE(space.possessAction(action));
    for (Event& event : events) {
        ASSERT_TRUE(space.possessEvent(event));
        ASSERT_FALSE(space.possessEvent(event));
        ASSERT_TRUE(space.bindEventToAction(event, &action));
    }
    const auto send = [&](u16 type, int key) {
        ran.clear();
        space.onMessage(Message(type, key));
        return ran;
    };
    EXPECT_EQ(send(7, 2), "bdae") << "equal labels in the order of their arrival, then those without";
    EXPECT_EQ(send(7, 0), "cbdae") << "no label: every event";
    EXPECT_EQ(send(8, 2), "");

    EXPECT_FALSE(space.releaseNonBindEvent(events[1]));
    EXPECT_FALSE(space.releaseNonBindAction(action));
    EXPECT_TRUE(space.bindEventToAction(events[1], nullptr));
    EXPECT_EQ(send(7, 2), "dae") << "an unbound event is never hit";
    EXPECT_TRUE(space.releaseNonBindEvent(events[1]));
}

constexpr const char* counting = R"(
    count = 0
    function t_Conditions() return condition end
    function t_Actions() count = count + 1 end
    condition = true
    TriggerRegisterEvLoadingBeginEvent("t", "e"))";

TEST_F(Triggers, RunWhenSwitchedOnAndTheirConditionIsMet) {
    VeskSpace& s = space(counting);
    const auto counted = [&](const char* before) {
        s.runBuf(std::string("count = 0 ") + before);
        s.onMessage(EvLoadingBeginMsg());
        return value(s, "count");
    };
    EXPECT_EQ(counted(""), "1");
    EXPECT_EQ(counted("condition = false"), "0");
    EXPECT_EQ(counted("condition = 1"), "0") << "a number is no answer";
    EXPECT_EQ(errors.back().substr(0, 27), "Error While Space[Handle(0,");
    EXPECT_EQ(counted("condition = true VeskSetTriggerOnOff('t', false)"), "0");
    EXPECT_EQ(counted("VeskSetTriggerOnOff('t', true) VeskSetEventOnOff('e', nil)"), "0");
    EXPECT_EQ(counted("VeskSetTypeEventOnOff(1006 + 65536, 0)"), "1") << "0 is true in Lua";
    EXPECT_EQ(counted("VeskSetSpaceEventOnOff(false)"), "0");
    EXPECT_EQ(counted("VeskSetTriggerEventOnOff('t', true)"), "1");
    EXPECT_EQ(counted("t_Conditions = nil"), "1") << "without a condition the action always runs";
}

TEST_F(Triggers, HooksDecideAndAlwaysHearTheEnd) {
    struct Hooks : VeskContext {
        void onBeforeBurstTrigger(VeskSpace&, VeskTrigger&) override { ++depth; }
        bool onTriggerEventHit(VeskSpace&, VeskTrigger&) override { return hit; }
        bool onTriggerConditionSuccess(VeskSpace&, VeskTrigger&) override { return condition; }
        void onAfterBurstTrigger(VeskSpace&, VeskTrigger&) override { --depth, ++ended; }
        bool onVeskException(int) override { return true; }
        int depth = 0, ended = 0;
        bool hit = false, condition = false;
    } hooks;
    VeskSpace& s = space(counting, VESK_SPACETYPE::ui, &hooks);
    s.onMessage(EvLoadingBeginMsg());
    hooks.hit = true;
    s.onMessage(EvLoadingBeginMsg());
    EXPECT_EQ(value(s, "count"), "0");
    hooks.condition = true;
    s.onMessage(EvLoadingBeginMsg());
    EXPECT_EQ(value(s, "count"), "1");
    EXPECT_EQ(hooks.ended, 3);
    EXPECT_EQ(hooks.depth, 0);
}

TEST_F(Triggers, NumbersAreGivenAgainOldestFirst) {
    VeskTriggerBank& triggers = space("").getTriggerBank();
    for (int i = 0; i < 7; ++i)
        triggers.obtainTrigger("t" + std::to_string(i));
    EXPECT_EQ(triggers.addTrigger("t3", std::make_unique<VeskTrigger>()), nullptr);
    EXPECT_EQ(triggers.addTrigger("", std::make_unique<VeskTrigger>()), nullptr);
    triggers.bindEventToTrigger("e", std::make_unique<VeskEvent>(1006), *triggers.getTrigger("t5"));
    EXPECT_EQ(triggers.deleteTrigger(5), 0);
    EXPECT_EQ(triggers.getEvent("e"), nullptr) << "events go with their trigger";
    EXPECT_EQ(triggers.deleteTrigger(2), 0);
    EXPECT_EQ(triggers.deleteTrigger(2), -1);
    EXPECT_EQ(triggers.obtainTrigger("a")->getId(), 5);
    EXPECT_EQ(triggers.obtainTrigger("b")->getId(), 2);
    EXPECT_EQ(triggers.obtainTrigger("c")->getId(), 7);

    triggers.bindEventToTrigger("e", std::make_unique<VeskEvent>(1006), *triggers.getTrigger("a"));
    triggers.deleteAllEvent();
    EXPECT_EQ(triggers.getEvent("e"), nullptr);
    EXPECT_EQ(triggers.listTriggers().size(), 8u) << "triggers outlive their events";
}

TEST_F(Triggers, MayVanishWhileTheirMessageIsDelivered) {
    static VeskSpace* self;
    VeskSpace& s = space(counting);
    self = &s;
    lua_register(s.getLuaState(), "clear", [](lua_State*) {
        self->getTriggerBank().clear();
        return 0;
    });
    s.runBuf(R"(
        function first_Actions() count = count + 10 clear() end
        function first_Conditions() return true end
        VeskSetTriggerOnOff("t", false)
        TriggerRegisterEvLoadingBeginEvent("first", "e1")
        TriggerRegisterEvLoadingBeginEvent("first", "e2"))");
    s.onMessage(EvLoadingBeginMsg());
    EXPECT_EQ(value(s, "count"), "10");
    EXPECT_TRUE(s.getTriggerBank().listTriggers().empty());
}

TEST_F(Triggers, CostsAreReportedOnlyWhileTrackingIsAllowed) {
    VeskSpace& s = space(counting);
    s.runBuf("function t_Conditions() local t = os.clock() while os.clock() < t + 0.02 do end return condition end");
    s.onMessage(EvLoadingBeginMsg());
    EXPECT_TRUE(errors.empty());
    EXPECT_EQ(s.getTriggerBank().getTrigger("t")->getTriggerStat(), nullptr);

    bank().forceDisableTrackLogTrigger(false);
    s.onMessage(EvLoadingBeginMsg());
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_NE(errors[0].find("\"t\" run Action, Cost:<Condition>"), std::string::npos);
    s.runBuf("condition = false");
    s.onMessage(EvLoadingBeginMsg());
    EXPECT_NE(log.back().find("(2): \"t\" failed in Condition, Cost:"), std::string::npos);
    EXPECT_EQ(s.getTriggerBank().getTrigger("t")->getTriggerStat()->hits, 2u);
}

TEST_F(Triggers, ContextValuesLastForOneMessage) {
    VeskSpace& s = space(counting);
    s.runBuf(R"(function t_Actions()
        seen = tostring(getContextNumber("n")) .. tostring(getContextString("s")) .. tostring(getContextBool("b"))
               .. tostring((getContext("s"))) .. select("#", getContext("none")) end)");
    s.setNumber("n", 5);
    s.setString("s", "text");
    s.setBoolean("b", true);
    s.onMessage(EvLoadingBeginMsg());
    EXPECT_EQ(value(s, "seen"), "5texttruetext0");
    s.onMessage(EvLoadingBeginMsg());
    EXPECT_EQ(value(s, "seen"), "0nilfalsenil0");
}

}
