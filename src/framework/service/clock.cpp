#include "framework/service/clock.h"

#include <algorithm>
#include <atomic>
#include <ctime>
#include <limits>
#include <sys/time.h>

namespace Kelm {
namespace {
std::atomic<i64> current = 0; // milliseconds; 0 until the first reading
std::atomic<i64> steady = 0;
std::atomic<bool> frozen = false;
std::atomic<i64> startTime = 0;

i64 readMilliseconds(clockid_t clock) {
    timespec now{};
    clock_gettime(clock, &now);
    return i64{now.tv_sec} * 1000 + now.tv_nsec / 1'000'000;
}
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

i64 Clock::getSteadyMilliseconds() {
    getMilliseconds();
    return steady;
}

void Clock::setTime() {
    if (frozen)
        return;
    steady = readMilliseconds(CLOCK_BOOTTIME);
    current = readMilliseconds(CLOCK_REALTIME);
}

void Clock::freeze(i64 milliseconds) {
    frozen = true;
    steady += milliseconds - current.exchange(milliseconds);
}

void Clock::changeDate(i64 milliseconds) { current = milliseconds; }

void Clock::unfreeze() {
    frozen = false;
    setTime();
}

int Clock::gettimeofday(timeval& now, void* zone) { return ::gettimeofday(&now, static_cast<struct timezone*>(zone)); }

int Clock::run() {
    setTime();
    return 0;
}

i64 getAge(i64 seconds) {
    const i64 age = Clock::getTime() - seconds;
    return age < 0 ? std::numeric_limits<i64>::max() : age;
}

i64 getExpiredTimeLeft(i64 expirySeconds) {
    if (expirySeconds == -1)
        return -1;
    return std::max<i64>(expirySeconds - Clock::getTime(), 0);
}

}
