/*
 * Builds the texts of script errors and lag warnings and sends printed lines through one
 * replaceable sink, shared by all states.
 */
#include "bindings/reports.h"

#include "framework/bytes/stream.h"

#include <cstdio>
#include <lua.hpp>

static std::function<void(const char*)> errorSink = [](const char* line) { std::puts(line); };

// The sink must not be empty, as calling it would throw, nor throw itself: lag warnings come from
// a destructor, where an exception ends the program.
void setScriptErrorSink(std::function<void(const char* line)> sink) { errorSink = std::move(sink); }

void printScriptError(const char* line) { errorSink(line); }

std::string VeskInputArgumentException::create_tail_call_info(lua_State* state) {
    lua_Debug caller;
    // Level 0 is the running C function, so level 1 is its caller.
    if (!lua_getstack(state, 1, &caller) || !lua_getinfo(state, "Sl", &caller))
        return "";
    return Kelm::formatText("(line %d of %s)", caller.currentline, caller.short_src);
}

void VeskInputArgumentException::appendPrefix(const std::string& prefix, bool isIndex) {
    // Names arrive from the inside out, and a dot goes in unless the text so far begins with an
    // index: "capsuleID", then "[3].capsuleID", then "arg2[3].capsuleID".
    const bool direct = prefixes == 0 || lastWasIndex;
    text.insert(0, direct ? prefix : prefix + ".");
    lastWasIndex = isIndex;
    ++prefixes;
}

VeskCourseTimeChecker::milliseconds VeskCourseTimeChecker::m_defaultLagLimit{10};
bool VeskCourseTimeChecker::lagCheck = false;

void VeskCourseTimeChecker::begin(const char* step) {
    name = step;
    start = std::chrono::steady_clock::now();
}

void VeskCourseTimeChecker::end() {
    // The cast drops fractions: with a limit of 10 ms, 9.9 ms stays silent and 10.0 ms is
    // reported.
    const auto elapsed = std::chrono::duration_cast<milliseconds>(std::chrono::steady_clock::now() - start);
    if (elapsed >= limit)
        printScriptError(Kelm::formatText("Warning: %s over %d ms.%s", name, int(elapsed.count()),
                                          VeskInputArgumentException::create_tail_call_info(state).c_str())
                             .substr(0, 1023)
                             .c_str());
}
