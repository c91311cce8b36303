#include "framework/log/frame_log.h"

#include "framework/bytes/stream.h"
#include "framework/log/log.h"
#include "framework/service/clock.h"

using Kelm::Log;

void forceLogOverToLevel(std::string_view text, std::string_view tag, int level) {
    if (level < Log::getLogLevel(0))
        return;
    Kelm::Clock::setTime();
    std::string line = Kelm::formatText("[%03d]", int(Kelm::Clock::getMilliseconds() % 1000));
    if (logFrame)
        line.append(std::to_string(*logFrame)).append(",");
    if (!tag.empty())
        line.append("<").append(tag).append(">");
    line.append(text).append("\r\n");

    Log::logforced_f("%s", line.c_str());
}

static constexpr std::size_t longestText = 1023;

void overLevelLogExF(int level, const char* format, ...) {
    if (level < Log::getLogLevel(0))
        return;
    std::va_list arguments;
    va_start(arguments, format);
    forceLogOverToLevel(Kelm::formatList(longestText, format, arguments), {}, level);
    va_end(arguments);
}

void forceLogExF(const char* format, ...) {
    std::va_list arguments;
    va_start(arguments, format);
    forceLogOverToLevel(Kelm::formatList(longestText, format, arguments), {}, Kelm::OFF_LOG_LEVEL);
    va_end(arguments);
}
