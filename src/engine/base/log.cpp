/*
 * Formats a line, prints it and hands it to the sink, if there is one. Both log calls end in
 * write(), which formats outside the lock and does the output under it, so lines from several
 * threads don't mix.
 */
#include "engine/base/log.h"

#include <cstdarg>
#include <cstdio>
#include <mutex>

namespace engine {

namespace {

struct Log {
    std::recursive_mutex mutex; // a sink may log
    std::function<void(const std::string&)> sink;
};

Log& theLog() {
    static Log& log = *new Log; // never destroyed: threads may log until the very end
    return log;
}

void write(std::string line, const char* format, va_list values) {
    // Measuring uses up a va_list, so it works on a copy and leaves the original for the real
    // pass.
    va_list again;
    va_copy(again, values);
    const int length = std::vsnprintf(nullptr, 0, format, again);
    va_end(again);
    if (length > 0) {
        const std::size_t start = line.size();
        // One more for the closing null that vsnprintf writes; pop_back() drops it again.
        line.resize(start + length + 1);
        std::vsnprintf(line.data() + start, length + 1, format, values);
        line.pop_back();
    }

    Log& log = theLog();
    const std::lock_guard lock(log.mutex);
    std::fprintf(stdout, "%s\n", line.c_str());
    std::fflush(stdout);
    if (const auto sink = log.sink) // a copy: the sink may replace itself
        sink(line);
}

} // namespace

void logLine(const char* format, ...) {
    va_list values;
    va_start(values, format);
    write("", format, values);
    va_end(values);
}

void logFault(const char* format, ...) {
    va_list values;
    va_start(values, format);
    write("fault: ", format, values);
    va_end(values);
}

void setLogSink(std::function<void(const std::string&)> sink) {
    Log& log = theLog();
    // Waits for a line in progress on another thread, so the old sink isn't running there once
    // this returns.
    const std::lock_guard lock(log.mutex);
    log.sink = std::move(sink);
}

} // namespace engine
