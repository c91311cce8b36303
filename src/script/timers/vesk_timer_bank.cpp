#include "script/timers/vesk_timer_bank.h"

#include "script/spaces/vesk_space_bank.h"

#include <algorithm>
#include <limits>

namespace {

constexpr i64 farthest = std::numeric_limits<i64>::max();
constexpr i64 longestPause = 24 * 60 * 60 * 1000; // milliseconds

// Scripts may ask for any period.
i64 add(i64 time, i64 delay) { return time > farthest - delay ? farthest : time + delay; }

}

void VeskTimerBank::initCurrentTime(i64 now) {
    const i64 shift = now - currentTime;
    currentTime = now;
    for (const auto& [due, timer] : std::exchange(running, {}))
        timer->place = running.emplace_hint(running.end(), shift > 0 ? add(due, shift) : due + shift, timer);
}

void VeskTimerBank::routine(i64 now) {
    if (now < currentTime) // the player has set the clock back
        initCurrentTime(now);
    currentTime = now;
    while (!running.empty() && running.begin()->first <= now) {
        VeskTimer& timer = *running.begin()->second;
        const VeskSpaceHandle handle = timer.space;
        const VeskTimeMessage message(timer.handle);
        if (timer.repeat && timer.period > 0)
            start(timer,
                  std::max(add(timer.place->first, timer.period), now - longestPause)); // the clock may leap by years
        else
            stop(timer);
        // From here on the scripts may delete the timer.
        if (VeskSpace* space = VeskSpaceBank::getInstance().getLuaSpace(handle))
            space->onMessage(message);
    }
}

u32 VeskTimerBank::createTimer(VeskSpaceHandle space) {
    if (!VeskSpaceBank::getInstance().getLuaSpace(space))
        return VESK_INVALID_TIMERHANDLE;
    SpaceTimers& owner = bySpace[space.index];
    const u32 handle = owner.nextHandle++;
    owner.timers[handle] = {.space = space, .handle = handle};
    return handle;
}

const VeskTimerBank::VeskTimer* VeskTimerBank::getTimer(VeskSpaceHandle space, u32 timer) const {
    const auto owner = bySpace.find(space.index);
    if (owner == bySpace.end() || !VeskSpaceBank::getInstance().getLuaSpace(space))
        return nullptr;
    const auto found = owner->second.timers.find(timer);
    return found == owner->second.timers.end() ? nullptr : &found->second;
}

VeskTimerBank::VeskTimer* VeskTimerBank::getTimer(VeskSpaceHandle space, u32 timer) {
    return const_cast<VeskTimer*>(std::as_const(*this).getTimer(space, timer));
}

void VeskTimerBank::setTimerPeriodTime(VeskSpaceHandle space, u32 timer, i64 period) {
    VeskTimer* found = getTimer(space, timer);
    if (found && period > 0)
        found->period = found->rest = period > farthest / 10 ? farthest : period * 10;
}

i64 VeskTimerBank::getTimerPeriodTime(VeskSpaceHandle space, u32 timer) const {
    const VeskTimer* found = getTimer(space, timer);
    return found ? found->period : 0;
}

i64 VeskTimerBank::getTimerRestTime(VeskSpaceHandle space, u32 timer) const {
    const VeskTimer* found = getTimer(space, timer);
    return found ? found->rest : 0;
}

void VeskTimerBank::setTimerRepeat(VeskSpaceHandle space, u32 timer, bool repeat) {
    if (VeskTimer* found = getTimer(space, timer))
        found->repeat = repeat;
}

bool VeskTimerBank::getTimerRepeat(VeskSpaceHandle space, u32 timer) const {
    const VeskTimer* found = getTimer(space, timer);
    return found && found->repeat;
}

void VeskTimerBank::setTimerOnOff(VeskSpaceHandle space, u32 timer, bool on) {
    VeskTimer* found = getTimer(space, timer);
    if (!found || found->on == on)
        return;
    if (!on)
        return stop(*found);
    const i64 delay = found->rest > 0 ? found->rest : found->period;
    if (delay > 0)
        start(*found, add(currentTime, delay));
}

bool VeskTimerBank::getTimerOnOff(VeskSpaceHandle space, u32 timer) const {
    const VeskTimer* found = getTimer(space, timer);
    return found && found->on;
}

void VeskTimerBank::resetTimer(VeskSpaceHandle space, u32 timer) {
    VeskTimer* found = getTimer(space, timer);
    if (!found)
        return;
    if (found->on)
        start(*found, add(currentTime, found->period));
    else
        found->rest = found->period;
}

bool VeskTimerBank::delTimer(VeskSpaceHandle space) {
    const auto owner = bySpace.find(space.index);
    if (owner == bySpace.end() || !VeskSpaceBank::getInstance().getLuaSpace(space))
        return false;
    for (auto& [handle, timer] : owner->second.timers)
        if (timer.on)
            stop(timer);
    bySpace.erase(owner);
    return true;
}

void VeskTimerBank::start(VeskTimer& timer, i64 due) {
    if (timer.on)
        running.erase(timer.place);
    timer.on = true;
    timer.place = running.emplace(due, &timer);
}

void VeskTimerBank::stop(VeskTimer& timer) {
    running.erase(timer.place);
    timer.on = false;
    timer.rest = 0; // the next start waits a full period
}
