// Lines of text for whoever reads the output. Both calls may come from any thread.
#pragma once

#include <functional>
#include <string>

namespace engine {

[[gnu::format(printf, 1, 2)]] void logLine(const char* format, ...);  // standard output
[[gnu::format(printf, 1, 2)]] void logFault(const char* format, ...); // a broken promise: logs it and goes on

// Hears every line as well, on the thread that logs, one at a time. Null: nobody does.
void setLogSink(std::function<void(const std::string& line)> sink);

} // namespace engine
