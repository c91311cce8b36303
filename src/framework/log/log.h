// The log of the whole system: printf-style lines in day files.
//
// A line is written when its level reaches the threshold of its status (0 general, 1 network,
// 2 script). It goes to "log/" + prefix + date + suffix below the log directory; a warning, error or
// fatal line of the general and the script log goes to a second file too, whose name starts with
// "Warning_", "Error_" or "Fatal_". Missing folders are created. Lines that can't be written are
// lost in silence, and so are all lines while no Log module lives. Every call may come from any
// thread.
//
//     Kelm::Log::logerror_f("Parse Message:%s", error.what());
#pragma once

#include "framework/service/service.h"

#include <cstdarg>
#include <memory>
#include <string>
#include <string_view>

namespace Kelm {

struct LogRecord;

inline constexpr int NOT_SET_LOG_LEVEL = -1;
inline constexpr int ALL_LOG_LEVEL = 0;
inline constexpr int TRACE_LOG_LEVEL = 0;
inline constexpr int DEBUG_LOG_LEVEL = 1;
inline constexpr int INFO_LOG_LEVEL = 2;
inline constexpr int WARN_LOG_LEVEL = 3;
inline constexpr int ERROR_LOG_LEVEL = 4;
inline constexpr int FATAL_LOG_LEVEL = 5;
inline constexpr int OFF_LOG_LEVEL = 6;

struct LogLevel {
    static const char* toString(int level);       // "TRACE" to "OFF", otherwise "NOTSET"
    static int fromString(std::string_view text); // -1 when no level has exactly this name
};

class Log : public Module<Log> {
public:
    Log();
    ~Log() override;

    // The general log, under the default names.
    [[gnu::format(printf, 1, 2)]] static void logtrace_f(const char* format, ...);
    [[gnu::format(printf, 1, 2)]] static void logdebug_f(const char* format, ...);
    [[gnu::format(printf, 1, 2)]] static void loginfo_f(const char* format, ...);
    [[gnu::format(printf, 1, 2)]] static void logwarning_f(const char* format, ...);
    [[gnu::format(printf, 1, 2)]] static void logerror_f(const char* format, ...);
    [[gnu::format(printf, 1, 2)]] static void logfatal_f(const char* format, ...);
    [[gnu::format(printf, 2, 3)]] static void log_f(int level, const char* format, ...);
    [[gnu::format(printf, 2, 3)]] static void logecho_f(int level, const char* format, ...); // on standard output too
    [[gnu::format(printf, 1, 2)]] static void logforced_f(const char* format, ...); // DEBUG, whatever the threshold is

    // The general log, into the file prefix + date + suffix; flogex_f writes the default file as well.
    [[gnu::format(printf, 4, 5)]] static void flog_f(int level, const char* prefix, const char* suffix,
                                                     const char* format, ...);
    [[gnu::format(printf, 4, 5)]] static void flognoput_f(int level, const char* prefix, const char* suffix,
                                                          const char* format, ...);
    [[gnu::format(printf, 4, 5)]] static void flogex_f(int level, const char* prefix, const char* suffix,
                                                       const char* format, ...);

    // The script log. The flag changes nothing.
    [[gnu::format(printf, 3, 4)]] static void logvesk_f(int level, int flag, const char* format, ...);
    [[gnu::format(printf, 5, 6)]] static void flogvesk_f(int level, int flag, const char* prefix, const char* suffix,
                                                         const char* format, ...);

    // The network log: whole file names below "log/"; the text brings its own line feed.
    static void _textnetlogger(int level, const std::string& fileName, std::string_view text);
    static void _binnetlogger(const std::string& fileName, const void* bytes, std::size_t length, int level);

    // Thresholds. An unknown status has NOT_SET_LOG_LEVEL and can't be set; levels are clamped to
    // ALL to OFF. Without a Log module every threshold is above OFF.
    static int getLogLevel(int status);
    static void setLogLevel(int status, int level);

    // The default names ("_Undefined_Implement_", ".log") and the directory above "log/" (at first
    // the one in which the process started).
    static void setLogFix(const std::string& prefix, const std::string& suffix);
    static std::string getLogPrefix();
    static void setVeskFix(const std::string& prefix); // goes before the names of the script log
    static void setFileAbsolutePath(const std::string& directory);
    static std::string getFileAbsolutePath();
    static void resetFileAbsolutePath();

    static std::string getCurrentProcessName(std::string_view path); // its last element, or "Server"

    // Asked before a record is written to its files: true when somebody else has taken it.
    static inline bool (*handOver)(const LogRecord& record) = nullptr;

private:
    struct State;
    std::unique_ptr<State> state;

    static void writeText(int channel, int level, const char* prefix, const char* suffix, bool echo, const char* format,
                          std::va_list arguments);
};

}
