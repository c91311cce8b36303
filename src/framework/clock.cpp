/*
 * Keeps one time in atomics that all callers share, so the static calls need no module. The first
 * question reads the system's time, and later ones get the stored value until setTime() replaces
 * it, as each run() does unless the clock is frozen.
 */
#include "framework/clock.h"

#include <algorithm>
#include <atomic>
#include <sys/time.h>

namespace Kelm {
namespace {
std::atomic<std::int64_t> current = 0; // milliseconds; 0 until the first reading
std::atomic<bool> frozen = false;
std::atomic<std::int64_t> startTime = 0;
}

Clock::Clock() {
    setTime();
    startTime = current.load();
}

std::int64_t Clock::getMilliseconds() {
    if (current == 0)
        setTime();
    return current;
}

std::int64_t Clock::getTime() { return getMilliseconds() / 1000; }

std::int64_t Clock::getStartMilliseconds() { return startTime != 0 ? startTime.load() : getMilliseconds(); }

void Clock::setTime() {
    if (frozen)
        return;
    timeval now{};
    gettimeofday(now);
    // 5 seconds and 250,999 microseconds make 5,250 milliseconds; the rest is cut.
    current = std::int64_t{now.tv_sec} * 1000 + now.tv_usec / 1000;
}

void Clock::freeze(std::int64_t milliseconds) {
    // Comes first, so that a setTime() starting from here on leaves the moment alone.
    frozen = true;
    current = milliseconds;
}

void Clock::unfreeze() {
    // Must come before setTime(), which does nothing while frozen.
    frozen = false;
    setTime();
}

int Clock::gettimeofday(timeval& now, void* zone) { return ::gettimeofday(&now, static_cast<struct timezone*>(zone)); }

int Clock::run() {
    setTime();
    return 0;
}

std::int64_t getExpiredTimeLeft(std::int64_t expirySeconds) {
    if (expirySeconds == -1)
        return -1;
    return std::max<std::int64_t>(expirySeconds - Clock::getTime(), 0);
}

}
