#include "framework/log/log_record.h"

#include "framework/files.h"
#include "framework/log/log.h"
#include "framework/service/clock.h"
#include "framework/text/date.h"

#include <cstdio>
#include <sys/stat.h>

namespace Kelm {

namespace {

std::FILE* openForAppending(const std::string& directory, const std::string& name) {
    const std::string path = directory.empty() ? name : directory + "/" + name;
    std::FILE* file = std::fopen(path.c_str(), "ab");
    if (file)
        return file;
    for (std::size_t slash = path.find('/', path.size() - name.size()); slash != std::string::npos;
         slash = path.find('/', slash + 1))
        mkdir(path.substr(0, slash).c_str(), 0777);
    return std::fopen(path.c_str(), "ab");
}

// Made once a second. Plain characters, since lines are written while the process ends, too.
std::string timeText() {
    thread_local i64 second = -1;
    thread_local char text[24];
    if (const i64 now = Clock::getTime(); now != second) {
        second = now;
        std::snprintf(text, sizeof text, "[%s]: ", toText(Time(now)).c_str());
    }
    return text;
}

}

std::string LogRecord::line() const {
    return kind == text ? timeText() + "[" + LogLevel::toString(level) + "] " + body : body;
}

void LogRecord::appendToFile(std::string_view prefix) const {
    std::string name = fileName;
    name.insert(name.rfind('/') + 1, prefix); // without a slash: at 0
    const auto inner = innerPath(name);
    if (!inner)
        return;
    if (std::FILE* file = openForAppending(directory, "log/" + *inner)) {
        const std::string bytes = line();
        std::fwrite(bytes.data(), 1, bytes.size(), file);
        std::fclose(file);
    }
}

}
