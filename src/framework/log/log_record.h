// One message on its way into a log file.
#pragma once

#include "framework/types.h"

#include <string>
#include <string_view>

namespace Kelm {

struct LogRecord {
    enum Kind : u8 { text = 1, binary = 2 };

    Kind kind = text;
    std::string fileName; // below "log/"
    std::string directory;
    i32 level = 0;
    std::string body;

    // Opens, appends and closes: the line is safe even when the process ends right after it. A text gets
    // the present time and its level in front. The prefix goes before the last element of the name.
    // A name that climbs with ".." is written nowhere.
    void appendToFile(std::string_view prefix = {}) const;
    std::string line() const;
};

}
