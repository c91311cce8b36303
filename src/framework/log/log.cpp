#include "framework/log/log.h"

#include "framework/bytes/stream.h"
#include "framework/service/clock.h"
#include "framework/text/date.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cstdio>
#include <iterator>
#include <mutex>
#include <sys/stat.h>
#include <unistd.h>

namespace Kelm {
namespace {

constexpr const char* LogLevelNames[] = {"TRACE", "DEBUG", "INFO", "WARN", "ERROR", "FATAL", "OFF"};
constexpr std::size_t longestMessage = 1'048'574;
constexpr std::size_t longestFileName = 639;
constexpr int statusCount = 3;

enum : int { general, netText, netBinary, vesk };
struct Channel {
    int status;  // whose threshold counts
    bool copies; // warnings, errors and fatal lines go to a file of their own, too
};
constexpr Channel channels[] = {{0, true}, {1, false}, {1, false}, {2, true}};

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

// Opens, writes and closes: a line is safe on the disk's side even when the process ends right after it.
void append(const std::string& directory, std::string name, const std::string& prefix, std::string_view bytes) {
    const std::size_t slash = name.rfind('/');
    name.insert(slash == std::string::npos ? 0 : slash + 1, prefix);
    if (std::FILE* file = openForAppending(directory, "log/" + name)) {
        std::fwrite(bytes.data(), 1, bytes.size(), file);
        std::fclose(file);
    }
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
    i64 second = -1; // for which the two texts were made
    std::string time, date;

    void updateTime() {
        const i64 now = Clock::getTime();
        if (now == second)
            return;
        second = now;
        time = "[" + toText(Time(now)) + "]: ";
        date = toText(Date(now));
    }

    std::string line(int level, std::string_view message) {
        updateTime();
        return (time + "[" + LogLevel::toString(level) + "] ").append(message);
    }

    void write(int channel, int level, const std::string& fileName, std::string_view bytes) {
        const std::string name = fileName.substr(0, longestFileName);
        append(directory, name, channel == vesk ? veskPrefix : "", bytes);
        if (const char* copy = copyPrefix(level); copy && channels[channel].copies)
            append(directory, name, copy, bytes);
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
    const std::string line = state.line(level, message);
    if (echo)
        std::fputs(line.c_str(), stdout);
    state.write(channel, level, (prefix ? prefix : state.prefix) + state.date + (suffix ? suffix : state.suffix), line);
}

void Log::_textnetlogger(int level, const std::string& fileName, std::string_view text) {
    if (!exists() || level < getLogLevel(channels[netText].status))
        return;
    State& state = *getInstance().state;
    const std::lock_guard lock(state.mutex);
    state.write(netText, level, fileName, state.line(level, text));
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
