#include "framework/service/clock.h"

#include "framework/service/runtime_monitor.h"

#include <algorithm>
#include <atomic>
#include <sys/time.h>

namespace Kelm {
namespace {
std::atomic<i64> current = 0; // milliseconds; 0 until the first reading
std::atomic<bool> frozen = false;
std::atomic<i64> startTime = 0;
}

Clock::Clock() {
    setTime();
    startTime = current.load();
}

i64 Clock::getMilliseconds() {
    if (current == 0)
        setTime();
    return current;
}

i64 Clock::getTime() { return getMilliseconds() / 1000; }

i64 Clock::getStartMilliseconds() { return startTime != 0 ? startTime.load() : getMilliseconds(); }

void Clock::setTime() {
    if (!frozen)
        current = RunTimeMonitor::getRunMilliseconds();
}

void Clock::freeze(i64 milliseconds) {
    frozen = true;
    current = milliseconds;
}

void Clock::unfreeze() {
    frozen = false;
    setTime();
}

int Clock::gettimeofday(timeval& now, void* zone) { return ::gettimeofday(&now, static_cast<struct timezone*>(zone)); }

int Clock::run() {
    setTime();
    return 0;
}

i64 getExpiredTimeLeft(i64 expirySeconds) {
    if (expirySeconds == -1)
        return -1;
    return std::max<i64>(expirySeconds - Clock::getTime(), 0);
}

}
