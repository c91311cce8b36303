#include "script/timers/wob_timer_set.h"

#include "framework/numbers.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float WOBTIME_PRECISION = 1000; // milliseconds per second

float seconds(int ms) { return float(ms) / WOBTIME_PRECISION; }

}

void WobTimer_Set::StartOneTimer(const std::string& name, bool /*flag*/, int periodMs) {
    started.emplace(name, WobTimerInfo{.name = name, .period = seconds(periodMs), .countdown = seconds(periodMs)});
    if (const auto close = closing.find(name); close != closing.end())
        closing.erase(close);
}

void WobTimer_Set::CloseOneTimer(const std::string& name) {
    closing.insert(name);
    if (const auto [first, last] = started.equal_range(name); first != last)
        started.erase(first);
}

template<class F> void WobTimer_Set::change(const std::string& name, F f) {
    if (const auto timer = running.find(name); timer != running.end())
        f(timer->second);
    for (auto [timer, last] = started.equal_range(name); timer != last; ++timer)
        f(timer->second);
}

void WobTimer_Set::SetTimerPeriod(const std::string& name, int ms) {
    change(name, [&](WobTimerInfo& timer) { timer.period = timer.countdown = seconds(ms); });
}
void WobTimer_Set::SetTimerTotalTime(const std::string& name, int ms) {
    change(name, [&](WobTimerInfo& timer) { timer.total = seconds(ms); });
}
void WobTimer_Set::SetTimerMatureEventId(const std::string& name, int id) {
    change(name, [&](WobTimerInfo& timer) { timer.eventId = id; });
}
void WobTimer_Set::SetTimerProcessAtTimePoint(const std::string& name, int ms) {
    change(name, [&](WobTimerInfo& timer) { timer.processPoint = ms; });
}
void WobTimer_Set::SetTimerCustomData(const std::string& name, const std::string& key, const Kelm::TinyBinary& value) {
    change(name, [&](WobTimerInfo& timer) { timer.data[key] = value; });
}

Kelm::TinyBinary WobTimer_Set::getTimerCustomData(const std::string& name, const std::string& key) const {
    if (const auto timer = running.find(name); timer != running.end())
        if (const auto value = timer->second.data.find(key); value != timer->second.data.end())
            return value->second;
    VeskGame::get().traceLog(name + "   timer has not custom data, key = " + key);
    return {};
}

int WobTimer_Set::GetTimerLeftTime(const std::string& name) const {
    const auto timer = running.find(name);
    return timer == running.end() ? -1 : truncateTo<int>(timer->second.total * WOBTIME_PRECISION);
}

bool WobTimer_Set::TimeIsExist(const std::string& name) const {
    return running.contains(name) || started.contains(name);
}

void WobTimer_Set::Init() { running.clear(); }

void WobTimer_Set::Tick(float dt) {
    for (auto& [name, timer] : std::exchange(started, {}))
        running[name] = std::move(timer);
    for (const std::string& name : std::exchange(closing, {}))
        running.erase(name);

    fireEach([dt](WobTimerInfo& timer) { return passTotalTime(timer, dt); }, dt);
    fireEach([dt](WobTimerInfo& timer) { return passPeriod(timer, dt) ? Due::now : Due::no; }, 0);
}

WobTimer_Set::Due WobTimer_Set::passTotalTime(WobTimerInfo& timer, float dt) {
    if (!(timer.total > 0))
        return Due::no;
    const float left = timer.total - dt;
    if (timer.processPoint > 0) {
        const int before = truncateTo<int>(timer.total * WOBTIME_PRECISION);
        const int after = truncateTo<int>(left * WOBTIME_PRECISION);
        if (after >= 0 && after / timer.processPoint != before / timer.processPoint)
            return Due::now;
    }
    timer.total = left;
    if (timer.total > 0 || timer.processPoint > 0)
        return Due::no;
    timer.total = 0;
    return Due::lastTime;
}

bool WobTimer_Set::passPeriod(WobTimerInfo& timer, float dt) {
    if (timer.processPoint >= 0)
        return false;
    timer.countdown -= dt;
    if (!(timer.countdown < 0))
        return false;
    if (timer.period > 0) { // one firing for all periods that have passed
        timer.countdown = std::fmod(timer.countdown, timer.period);
        if (timer.countdown < 0)
            timer.countdown += timer.period;
    }
    return true;
}

// The scripts may start, change and remove any timer while one fires: the walk goes on by name.
template<class Step> void WobTimer_Set::fireEach(Step step, float passed) {
    for (auto timer = running.begin(); timer != running.end();) {
        const Due due = step(timer->second);
        if (due == Due::no) {
            ++timer;
            continue;
        }
        const WobTimerInfo fired = timer->second;
        current = fired.name;
        VeskGame::get().triggerTimer(fired.eventId, fired.data);
        // The time counts only now, so that a countdown reads "3" when 3 s are left. The scripts may have set it anew.
        if (due == Due::lastTime)
            running.erase(fired.name);
        else if (const auto same = running.find(fired.name); same != running.end() && same->second.total == fired.total)
            same->second.total -= passed;
        timer = running.upper_bound(fired.name);
    }
}
