#include "framework/log/log.h"

#include "framework/bytes/stream.h"
#include "framework/log/log_record.h"
#include "framework/service/clock.h"
#include "framework/text/date.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cstdio>
#include <iterator>
#include <mutex>
#include <unistd.h>

namespace Kelm {
namespace {

constexpr const char* LogLevelNames[] = {"TRACE", "DEBUG", "INFO", "WARN", "ERROR", "FATAL", "OFF"};
constexpr std::size_t longestMessage = 1'048'574;
constexpr std::size_t longestFileName = 639;
constexpr int statusCount = 3;

enum : int { general, netText, netBinary, vesk, forced };
struct Channel {
    int status;  // whose threshold counts; -1: none
    bool copies; // warnings, errors and fatal lines go to a file of their own, too
};
constexpr Channel channels[] = {{0, true}, {1, false}, {1, false}, {2, true}, {-1, false}};

const char* copyPrefix(int level) {
    switch (level) {
    case WARN_LOG_LEVEL:
        return "Warning_";
    case ERROR_LOG_LEVEL:
        return "Error_";
    case FATAL_LOG_LEVEL:
        return "Fatal_";
    default:
        return nullptr;
    }
}

std::string currentDirectory() {
    char* path = getcwd(nullptr, 0);
    std::string directory = path ? path : "";
    free(path);
    return directory;
}

}

struct Log::State {
    std::array<std::atomic<int>, statusCount> thresholds{};

    std::mutex mutex; // guards everything below, and keeps the lines of several threads apart
    std::string prefix = "_Undefined_Implement_";
    std::string suffix = ".log";
    std::string veskPrefix;
    const std::string processDirectory = currentDirectory();
    std::string directory = processDirectory;
    i64 second = -1; // for which the date was made
    std::string date;

    const std::string& today() {
        if (const i64 now = Clock::getTime(); now != second) {
            second = now;
            date = toText(Date(now));
        }
        return date;
    }

    void write(int channel, int level, const std::string& fileName, std::string_view body, bool echo = false) {
        const LogRecord record{channel == netBinary ? LogRecord::binary : LogRecord::text,
                               fileName.substr(0, longestFileName), directory, level, std::string(body)};
        if (echo)
            std::fputs(record.line().c_str(), stdout);
        if (handOver && handOver(record))
            return;
        record.appendToFile(channel == vesk ? veskPrefix : "");
        if (const char* copy = copyPrefix(level); copy && channels[channel].copies)
            record.appendToFile(copy);
    }
};

const char* LogLevel::toString(int level) {
    return level >= 0 && level < std::ssize(LogLevelNames) ? LogLevelNames[level] : "NOTSET";
}

int LogLevel::fromString(std::string_view text) {
    const auto found = std::ranges::find(LogLevelNames, text);
    return found == std::end(LogLevelNames) ? -1 : static_cast<int>(found - std::begin(LogLevelNames));
}

Log::Log() : state(std::make_unique<State>()) {}
Log::~Log() = default;

int Log::getLogLevel(int status) {
    if (status < 0 || status >= statusCount)
        return NOT_SET_LOG_LEVEL;
    return exists() ? getInstance().state->thresholds[status].load() : OFF_LOG_LEVEL + 1;
}

void Log::setLogLevel(int status, int level) {
    if (exists() && status >= 0 && status < statusCount)
        getInstance().state->thresholds[status] = std::clamp(level, ALL_LOG_LEVEL, OFF_LOG_LEVEL);
}

void Log::writeText(int channel, int level, const char* prefix, const char* suffix, bool echo, const char* format,
                    std::va_list arguments) {
    if (!exists() || level < getLogLevel(channels[channel].status))
        return;
    const std::string message = formatList(longestMessage, format, arguments) + "\n";

    State& state = *getInstance().state;
    const std::lock_guard lock(state.mutex);
    const std::string& date = state.today();
    state.write(channel, level, (prefix ? prefix : state.prefix) + date + (suffix ? suffix : state.suffix), message,
                echo);
}

void Log::_textnetlogger(int level, const std::string& fileName, std::string_view text) {
    if (!exists() || level < getLogLevel(channels[netText].status))
        return;
    State& state = *getInstance().state;
    const std::lock_guard lock(state.mutex);
    state.write(netText, level, fileName, text);
}

void Log::_binnetlogger(const std::string& fileName, const void* bytes, std::size_t length, int level) {
    if (!exists() || level < getLogLevel(channels[netBinary].status))
        return;
    State& state = *getInstance().state;
    const std::lock_guard lock(state.mutex);
    state.write(netBinary, level, fileName, {static_cast<const char*>(bytes), length});
}

// nullptr stands for the default prefix and suffix.
#define WRITE_TEXT(channel, level, prefix, suffix, echo)                                                               \
    std::va_list arguments;                                                                                            \
    va_start(arguments, format);                                                                                       \
    writeText(channel, level, prefix, suffix, echo, format, arguments);                                                \
    va_end(arguments)

void Log::logtrace_f(const char* format, ...) { WRITE_TEXT(general, TRACE_LOG_LEVEL, nullptr, nullptr, false); }
void Log::logdebug_f(const char* format, ...) { WRITE_TEXT(general, DEBUG_LOG_LEVEL, nullptr, nullptr, false); }
void Log::loginfo_f(const char* format, ...) { WRITE_TEXT(general, INFO_LOG_LEVEL, nullptr, nullptr, false); }
void Log::logwarning_f(const char* format, ...) { WRITE_TEXT(general, WARN_LOG_LEVEL, nullptr, nullptr, false); }
void Log::logerror_f(const char* format, ...) { WRITE_TEXT(general, ERROR_LOG_LEVEL, nullptr, nullptr, false); }
void Log::logfatal_f(const char* format, ...) { WRITE_TEXT(general, FATAL_LOG_LEVEL, nullptr, nullptr, false); }
void Log::log_f(int level, const char* format, ...) { WRITE_TEXT(general, level, nullptr, nullptr, false); }
void Log::logecho_f(int level, const char* format, ...) { WRITE_TEXT(general, level, nullptr, nullptr, true); }

void Log::logforced_f(const char* format, ...) { WRITE_TEXT(forced, DEBUG_LOG_LEVEL, nullptr, nullptr, false); }

void Log::flog_f(int level, const char* prefix, const char* suffix, const char* format, ...) {
    WRITE_TEXT(general, level, prefix, suffix, false);
}

void Log::flognoput_f(int level, const char* prefix, const char* suffix, const char* format, ...) {
    WRITE_TEXT(general, level, prefix, suffix, false);
}

void Log::flogex_f(int level, const char* prefix, const char* suffix, const char* format, ...) {
    { WRITE_TEXT(general, level, nullptr, nullptr, false); }
    WRITE_TEXT(general, level, prefix, suffix, false);
}

void Log::logvesk_f(int level, int, const char* format, ...) { WRITE_TEXT(vesk, level, nullptr, nullptr, false); }

void Log::flogvesk_f(int level, int, const char* prefix, const char* suffix, const char* format, ...) {
    WRITE_TEXT(vesk, level, prefix, suffix, false);
}

#undef WRITE_TEXT

std::string Log::getLogPrefix() {
    if (!exists())
        return "";
    State& state = *getInstance().state;
    const std::lock_guard lock(state.mutex);
    return state.prefix;
}

void Log::setLogFix(const std::string& prefix, const std::string& suffix) {
    State& state = *getInstance().state;
    const std::lock_guard lock(state.mutex);
    state.prefix = prefix;
    state.suffix = suffix;
}

void Log::setVeskFix(const std::string& prefix) {
    State& state = *getInstance().state;
    const std::lock_guard lock(state.mutex);
    state.veskPrefix = prefix;
}

void Log::setFileAbsolutePath(const std::string& directory) {
    State& state = *getInstance().state;
    const std::lock_guard lock(state.mutex);
    state.directory = directory;
}

std::string Log::getFileAbsolutePath() {
    State& state = *getInstance().state;
    const std::lock_guard lock(state.mutex);
    return state.directory;
}

void Log::resetFileAbsolutePath() { setFileAbsolutePath(getInstance().state->processDirectory); }

std::string Log::getCurrentProcessName(std::string_view path) {
    const std::size_t slash = path.find_last_of("/\\");
    const std::string_view name = slash == std::string_view::npos ? path : path.substr(slash + 1);
    return std::string(name.empty() ? "Server" : name);
}

}
