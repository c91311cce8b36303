// Reports a step that takes too long, in the log "time" and on the console: with the name and place
// of Kelm::CheckRunTime and one more detail. It costs nothing while the lag check is off.
//
//     const TimeChecker check("RemoveUINode", nodeName, serial, 5);
#pragma once

#include "framework/types.h"

#include <string>
#include <string_view>

class TimeChecker {
public:
    // `place` stands where other reports have a source file; the threshold is in milliseconds.
    TimeChecker(const char* name, std::string_view place, int number, int threshold, std::string_view detail = {});
    ~TimeChecker();
    TimeChecker(const TimeChecker&) = delete;

private:
    void doTimeOut(i64 cost) const;

    const bool enabled;
    const char* const name;
    const int number, threshold;
    i64 start = 0;
    std::string place, detail; // copies: what they name may go within the step
};
