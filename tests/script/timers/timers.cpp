#include "script/script_test.h"
#include "script/timers/wob_timer_set.h"

namespace {

class Timers : public ScriptTest {
protected:
    Timers() { timers().initCurrentTime(1'000'000); }
    static VeskTimerBank& timers() { return VeskTimerBank::getInstance(); }

    VeskSpace& counter(const std::string& settings) {
        return space(R"(
            fired = 0
            function t_Conditions() return true end
            function t_Actions() fired = fired + 1 end
            timer = VeskCreateTimer()
            VeskRegisterTimeEvent("t", "e", timer)
            VeskSetTimerPeriodTime(timer, 100))" +
                     settings);
    }
};

TEST_F(Timers, FireOnceOrForEachPeriodThatPassed) {
    struct Case {
        const char* reason;
        const char* settings;
        i64 elapsed; // milliseconds
        const char* fired;
    };
    const Case cases[] = {
        {"off at first", "", 5000, "0"},
        {"the unit is 10 ms", "VeskSetTimerOnOff(timer, true)", 999, "0"},
        {"due on the millisecond", "VeskSetTimerOnOff(timer, true)", 1000, "1"},
        {"once", "VeskSetTimerOnOff(timer, true)", 9000, "1"},
        {"late, but as often as it should", "VeskSetTimerRepeat(timer, true) VeskSetTimerOnOff(timer, true)", 4500,
         "4"},
        {"a period of 0 changes nothing", "VeskSetTimerPeriodTime(timer, 0) VeskSetTimerOnOff(timer, true)", 1000, "1"},
        {"nor does a negative one", "VeskSetTimerPeriodTime(timer, -5) VeskSetTimerOnOff(timer, true)", 1000, "1"},
        {"nor an unknown timer", "VeskSetTimerOnOff(timer, true) VeskSetTimerPeriodTime(4294967295, 1)", 999, "0"},
        {"a huge period never ends",
         "VeskSetTimerPeriodTime(timer, 9e18) VeskSetTimerRepeat(timer, 1) VeskSetTimerOnOff(timer, true)", 1 << 30,
         "0"},
        {"an event that is off hears nothing", "VeskSetEventOnOff('e', false) VeskSetTimerOnOff(timer, true)", 1000,
         "0"},
    };
    for (const Case& c : cases) {
        timers().initCurrentTime(1'000'000);
        VeskSpace& s = counter(c.settings);
        timers().routine(1'000'000 + c.elapsed);
        EXPECT_EQ(value(s, "fired"), c.fired) << c.reason;
        bank().delSpace(s.getHandle());
    }
}

TEST_F(Timers, HearOnlyTheirOwnMessages) {
    VeskSpace& s = counter(R"(
        other = VeskCreateTimer()
        VeskSetTimerPeriodTime(other, 50)
        VeskSetTimerOnOff(other, true))");
    timers().routine(1'000'500);
    EXPECT_EQ(value(s, "fired"), "0");
}

TEST_F(Timers, RestartWithAFullPeriod) {
    VeskSpace& s = counter("VeskSetTimerOnOff(timer, true)");
    timers().routine(1'000'900);
    s.runBuf("VeskResetTimer(timer)");
    timers().routine(1'001'899);
    EXPECT_EQ(value(s, "fired"), "0");
    timers().routine(1'001'900);
    EXPECT_EQ(value(s, "fired"), "1");
    EXPECT_FALSE(timers().getTimerOnOff(s.getHandle(), 0));
    EXPECT_EQ(timers().getTimerRestTime(s.getHandle(), 0), 0);
    EXPECT_EQ(timers().getTimerPeriodTime(s.getHandle(), 0), 1000);
}

TEST_F(Timers, StartedBeforeTheClockKeepTheirRemainingTime) {
    timers().initCurrentTime(0);
    VeskSpace& s = counter("VeskSetTimerRepeat(timer, true) VeskSetTimerOnOff(timer, true)");
    timers().initCurrentTime(1'700'000'000'000);
    timers().routine(1'700'000'000'999);
    EXPECT_EQ(value(s, "fired"), "0");
    timers().routine(1'700'000'001'000);
    EXPECT_EQ(value(s, "fired"), "1");
}

TEST_F(Timers, SurviveAClockThatThePlayerSets) {
    VeskSpace& s = counter("VeskSetTimerRepeat(timer, true) VeskSetTimerOnOff(timer, true)");
    timers().routine(500'000);
    timers().routine(500'999);
    EXPECT_EQ(value(s, "fired"), "0");
    timers().routine(501'000);
    EXPECT_EQ(value(s, "fired"), "1") << "its remaining time passed, whatever the clock says";

    timers().routine(1'700'000'000'000);
    EXPECT_EQ(value(s, "fired"), "86403") << "once, and for each second of the last day";
}

TEST_F(Timers, DieWithTheScriptsOfTheirSpace) {
    VeskSpace& s = counter("VeskSetTimerOnOff(timer, true)");
    bank().reloadSpace(s.getHandle(), write("next.lua", "function main() timer = VeskCreateTimer() end"), true);
    EXPECT_EQ(value(s, "timer"), "0");
    EXPECT_FALSE(timers().getTimerOnOff(s.getHandle(), 0));
}

class GameTimers : public testing::Test, VeskGame {
protected:
    GameTimers() { VeskGame::install(this); }
    ~GameTimers() override {
        VeskGame::install(nullptr);
        WobTimer_Set::destroy();
    }
    void triggerTimer(int eventId, const VeskMessageParams& data) override {
        fired.push_back(eventId);
        if (react)
            react();
        lastData = data;
    }
    void traceLog(const std::string& text) override { trace = text; }

    static WobTimer_Set& set() { return WobTimer_Set::getInstance(); }
    static void start(const char* name, int period, int id) {
        set().StartOneTimer(name, false, period);
        set().SetTimerMatureEventId(name, id);
    }

    std::vector<int> fired;
    std::function<void()> react;
    VeskMessageParams lastData;
    std::string trace;
};

TEST_F(GameTimers, FireByPeriodTotalTimeOrProcessPoint) {
    struct Case {
        const char* reason;
        int period, total, point;
        float frame;
        std::vector<int> ticksThatFire;
        int left; // after ten ticks
    };
    const Case cases[] = {
        {"period", 500, 0, -1, 0.1875f, {3, 6, 9}, 0},
        {"period and total time", 400, 1000, -1, 0.3f, {2, 3, 4}, -1},
        {"total time only", 100, 1000, 0, 0.3f, {4}, -1},
        {"process point", 100, 1000, 300, 0.125f, {1, 4, 6}, 0},
        {"a long frame fires once", 10, 0, -1, 100000.f, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10}, 0},
    };
    for (const Case& c : cases) {
        start("t", c.period, 1);
        set().SetTimerTotalTime("t", c.total);
        set().SetTimerProcessAtTimePoint("t", c.point);
        std::vector<int> ticks;
        for (int tick = 1; tick <= 10; ++tick) {
            fired.clear();
            set().Tick(c.frame);
            ticks.insert(ticks.end(), fired.size(), tick);
        }
        EXPECT_EQ(ticks, c.ticksThatFire) << c.reason;
        EXPECT_EQ(set().GetTimerLeftTime("t"), c.left) << c.reason;
        set().Init();
    }
}

TEST_F(GameTimers, ACountdownReadsThreeWhenThreeSecondsAreLeft) {
    start("t", 0, 1);
    set().SetTimerTotalTime("t", 3000);
    set().SetTimerProcessAtTimePoint("t", 1000);
    std::string read;
    react = [&] { read += std::to_string(set().GetTimerLeftTime("t") / 1000) + " "; };
    for (int tick = 0; tick < 40; ++tick)
        set().Tick(0.1f);
    EXPECT_EQ(read, "3 2 1 ");
}

TEST_F(GameTimers, StartAndCloseAtTheNextTick) {
    start("a", 0, 1);
    EXPECT_TRUE(set().TimeIsExist("a"));
    EXPECT_EQ(set().GetTimerLeftTime("a"), -1);
    set().CloseOneTimer("a");
    start("b", 0, 2);
    set().CloseOneTimer("b");
    start("b", 0, 3);
    set().SetTimerCustomData("b", "key", Kelm::TinyBinary("data"));
    set().Init();
    set().Tick(1);
    EXPECT_EQ(fired, std::vector<int>{3});
    EXPECT_EQ(lastData, (VeskMessageParams{{"key", Kelm::TinyBinary("data")}}));
    EXPECT_EQ(set().GetCurTimerName(), "b");
    EXPECT_EQ(set().GetTimerLeftTime("b"), -1000);
    EXPECT_EQ(set().getTimerCustomData("b", "key").bytes(), "data");
    EXPECT_TRUE(set().getTimerCustomData("b", "no").empty());
    EXPECT_EQ(trace, "b   timer has not custom data, key = no");
}

TEST_F(GameTimers, MayAllEndWhileOneFires) {
    for (const char* name : {"a", "b", "c"})
        start(name, 0, 1);
    react = [] { set().Init(); };
    set().Tick(1);
    EXPECT_EQ(fired.size(), 1u);
    EXPECT_FALSE(set().TimeIsExist("c"));
}

}
