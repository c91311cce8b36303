// The one "now" of a service pass: the clock reads the system's time at the start of every pass,
// and whoever asks during the pass gets that same answer. Calls work without the module too (the
// first one then reads the time) and may come from any thread.
#pragma once

#include "framework/service.h"

#include <cstdint>

struct timeval;

namespace Kelm {

class Clock : public Module<Clock> {
public:
    Clock();

    static std::int64_t getTime();              // seconds since 1970
    static std::int64_t getMilliseconds();      // milliseconds since 1970
    static std::int64_t getStartMilliseconds(); // getMilliseconds() when the module was created

    static void setTime(); // reads the system's time now, in the middle of a pass

    // For tests: the clock stands still at this moment until it is set again or let go.
    static void freeze(std::int64_t milliseconds);
    static void unfreeze();

    static int gettimeofday(timeval& now, void* zone = nullptr);

    int run();
};

// Seconds until the expiry, 0 when it has passed; -1 means "never" and stays -1.
std::int64_t getExpiredTimeLeft(std::int64_t expirySeconds);

}
