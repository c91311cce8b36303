// The one "now" of a service pass: the clock reads the system's time at the start of every pass,
// and whoever asks during the pass gets that same answer. Calls work without the module too (the
// first one then reads the time) and may come from any thread.
#pragma once

#include "framework/service/service.h"
#include "framework/types.h"

struct timeval;

namespace Kelm {

class Clock : public Module<Clock> {
public:
    Clock();

    static i64 getTime();              // seconds since 1970
    static i64 getMilliseconds();      // milliseconds since 1970
    static i64 getStartMilliseconds(); // getMilliseconds() when the module was created

    // From any start. It goes on while the device sleeps, and nobody can set it.
    static i64 getSteadyMilliseconds();

    static void setTime(); // reads the system's time now, in the middle of a pass

    // For tests: the clock stands still at this moment until it is set again or let go.
    static void freeze(i64 milliseconds);
    static void changeDate(i64 milliseconds); // of a frozen clock, as a player would: no time passes
    static void unfreeze();

    static int gettimeofday(timeval& now, void* zone = nullptr);

    int run();
};

// Seconds since then. A time that lies in the future is endlessly old: somebody has set the device's clock back.
i64 getAge(i64 seconds);

// Seconds until the expiry, 0 when it has passed; -1 means "never" and stays -1.
i64 getExpiredTimeLeft(i64 expirySeconds);

}
