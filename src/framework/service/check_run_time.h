// Reports a step that takes too long: a warning in the log "time", with its name and place.
//
//     const Kelm::CheckRunTime check("ZadudazuWorldUpdate", __FILE__, __LINE__, 100);
#pragma once

#include "framework/types.h"

#include <functional>

namespace Kelm {

class CheckRunTime {
public:
    // Hears of the step's cost first; any answer but 0 suppresses the report.
    using TimeOut = std::function<int(const CheckRunTime& check, i64 cost)>;

    // Times are in milliseconds of the system, not of the clock; a negative start means now.
    CheckRunTime(const char* name, const char* file, int line, int threshold, i64 start = -1, bool enabled = true);
    ~CheckRunTime(); // reports, when enabled
    CheckRunTime(const CheckRunTime&) = delete;
    CheckRunTime& operator=(const CheckRunTime&) = delete;

    static i64 getRunTime();
    i64 checkCostTime() const { return getRunTime() - start; }
    void checkTimeOut(int threshold, const TimeOut& callback = nullptr) const; // from `threshold` on
    void onTimeOut(i64 cost) const;                                            // the report

    const char* getName() const { return name; }

private:
    i64 start;
    const char* name;
    const char* file;
    int line;
    int threshold;
    bool enabled;
};

}
