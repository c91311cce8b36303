// Named timers of the user interface. They run on frame time and fire event 1003 with their event id
// and their data. What is started or closed takes effect at the next tick; a change of a timer that
// runs counts at once, and reaches one that was only started too. Unknown names do nothing.
#pragma once

#include "framework/service/service.h"
#include "script/vesk_game.h"

#include <set>

class WobTimer_Set : public Kelm::Singleton<WobTimer_Set> {
public:
    void StartOneTimer(const std::string& name, bool flag, int periodMs); // a running one of that name is replaced
    void CloseOneTimer(const std::string& name);

    void SetTimerPeriod(const std::string& name, int ms);
    void SetTimerTotalTime(const std::string& name, int ms); // fires a last time when it has run out, and ends
    void SetTimerMatureEventId(const std::string& name, int id);
    // Above 0: fires whenever the remaining total time passes a multiple of it, not at the periods.
    void SetTimerProcessAtTimePoint(const std::string& name, int ms);
    void SetTimerCustomData(const std::string& name, const std::string& key, const Kelm::TinyBinary& value);

    Kelm::TinyBinary getTimerCustomData(const std::string& name, const std::string& key) const;
    int GetTimerLeftTime(const std::string& name) const; // milliseconds; -1000: no total time, -1: it doesn't run
    bool TimeIsExist(const std::string& name) const;     // runs or is about to
    const std::string& GetCurTimerName() const { return current; } // fired last

    void Init(); // ends all running timers; those just started will run
    void Tick(float dt);

private:
    struct WobTimerInfo {
        std::string name;
        int eventId = -1;
        float period = 0, countdown = 0; // seconds
        float total = -1;                // seconds; -1: none
        int processPoint = -1;           // milliseconds; -1: none
        VeskMessageParams data{};
    };
    enum class Due { no, now, lastTime };
    template<class F> void change(const std::string& name, F f);
    template<class Step> void fireEach(Step step, float passed);
    static Due passTotalTime(WobTimerInfo& timer, float dt);
    static bool passPeriod(WobTimerInfo& timer, float dt);

    std::map<std::string, WobTimerInfo> running;
    std::multimap<std::string, WobTimerInfo> started; // those of one name in the order of their starts
    std::multiset<std::string> closing;
    std::string current;
};
