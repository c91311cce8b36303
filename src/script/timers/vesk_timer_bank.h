// The timers of all script spaces. A timer belongs to the life of its space: it dies when the space
// is closed or loaded again. Every call on a timer or space that is gone does nothing and answers the
// neutral value.
#pragma once

#include "framework/service/service.h"
#include "script/triggers/events.h"

inline constexpr u32 VESK_INVALID_TIMERHANDLE = 0xFFFFFFFF;

// Type 0: a timer of the space fired. Its handle is the label, so only its own events are asked.
class VeskTimeMessage : public VeskMessage {
public:
    explicit VeskTimeMessage(u32 timer) : VeskMessage(0), timer(timer) {}
    const Trigger::SortLable* getSortLable() const override { return &timer; }

private:
    const VeskEventKeys timer;
};

class VeskTimeEvent : public VeskEvent {
public:
    explicit VeskTimeEvent(u32 timer) : VeskEvent(0), timer(timer) {}
    const Trigger::SortLable* getSortLable() const override { return &timer; }

private:
    const VeskEventKeys timer;
};

class VeskTimerBank : public Kelm::Singleton<VeskTimerBank> {
public:
    static void release() { destroy(); }

    // Sets the clock of the timers. Those that run already move along: they keep their remaining time.
    void initCurrentTime(i64 now);
    // Fires what is due; a repeating timer once for each period that has passed, within the last day.
    void routine(i64 now);

    u32 createTimer(VeskSpaceHandle space); // stopped; VESK_INVALID_TIMERHANDLE without such a space
    // In units of 10 ms. Ignored unless positive; counts for a running timer from its next round on.
    void setTimerPeriodTime(VeskSpaceHandle space, u32 timer, i64 period);
    i64 getTimerPeriodTime(VeskSpaceHandle space, u32 timer) const; // milliseconds
    i64 getTimerRestTime(VeskSpaceHandle space, u32 timer) const;   // the delay of its next start, in milliseconds
    void setTimerRepeat(VeskSpaceHandle space, u32 timer, bool repeat);
    bool getTimerRepeat(VeskSpaceHandle space, u32 timer) const;
    void setTimerOnOff(VeskSpaceHandle space, u32 timer, bool on); // stays off as long as it has no period
    bool getTimerOnOff(VeskSpaceHandle space, u32 timer) const;
    void resetTimer(VeskSpaceHandle space, u32 timer); // begins its period anew
    bool delTimer(VeskSpaceHandle space);              // all timers of the space

private:
    struct VeskTimer {
        VeskSpaceHandle space;
        u32 handle;
        std::multimap<i64, VeskTimer*>::iterator place{}; // among the running ones, while on
        i64 period = 0, rest = 0;
        bool repeat = false, on = false;
    };
    struct SpaceTimers {
        u32 nextHandle = 0;
        std::map<u32, VeskTimer> timers;
    };
    VeskTimer* getTimer(VeskSpaceHandle space, u32 timer);
    const VeskTimer* getTimer(VeskSpaceHandle space, u32 timer) const;
    void start(VeskTimer& timer, i64 due); // a running one gets a new due time
    void stop(VeskTimer& timer);

    std::map<u16, SpaceTimers> bySpace;
    std::multimap<i64, VeskTimer*> running; // by due time
    i64 currentTime = 0;
};
