#include "framework/frame_log.h"

#include "framework/clock.h"
#include "framework/log.h"

#include <cstdio>

using Kelm::Log;

void forceLogOverToLevel(std::string_view text, std::string_view tag, int level) {
    const int threshold = Log::getLogLevel(0);
    if (level < threshold)
        return;
    Kelm::Clock::setTime();
    char head[40];
    std::snprintf(head, sizeof head, logFrame ? "[%03d]%u," : "[%03d]", int(Kelm::Clock::getMilliseconds() % 1000),
                  logFrame.value_or(0));
    std::string line = head;
    if (!tag.empty())
        line.append("<").append(tag).append(">");
    line.append(text).append("\r\n");

    Log::setLogLevel(0, Kelm::ALL_LOG_LEVEL);
    Log::logdebug_f("%s", line.c_str());
    Log::setLogLevel(0, threshold);
}

static void writeFormatted(int level, const char* format, std::va_list arguments) {
    char text[1024];
    std::vsnprintf(text, sizeof text, format, arguments);
    forceLogOverToLevel(text, {}, level);
}

void overLevelLogExF(int level, const char* format, ...) {
    if (level < Log::getLogLevel(0))
        return;
    std::va_list arguments;
    va_start(arguments, format);
    writeFormatted(level, format, arguments);
    va_end(arguments);
}

void forceLogExF(const char* format, ...) {
    std::va_list arguments;
    va_start(arguments, format);
    writeFormatted(Kelm::OFF_LOG_LEVEL, format, arguments);
    va_end(arguments);
}
