// What goes wrong between Lua and C++, and who hears of it.
#pragma once

#include "framework/types.h"

#include <chrono>
#include <exception>
#include <functional>
#include <string>
#include <utility>

extern "C" {
struct lua_State;
}

// Where the lines of script errors and warnings go; standard output until told otherwise.
void setScriptErrorSink(std::function<void(const char* line)> sink);
void printScriptError(const char* line);

// For the time of a call from a script: its state, which may be that of a coroutine.
class ScriptCall {
public:
    explicit ScriptCall(lua_State* state) : outer(std::exchange(running, state)) {}
    ScriptCall(const ScriptCall&) = delete;
    ~ScriptCall() { running = outer; }

    static lua_State* caller() { return running; } // of the innermost call; null outside of all

private:
    static inline lua_State* running = nullptr;
    lua_State* const outer;
};

// A Lua value doesn't fit the argument it was given for. On its way out each level puts its name
// in front: "arg2[3].capsuleID is not a number.(line 2 of a.lua)".
class VeskInputArgumentException : public std::exception {
public:
    VeskInputArgumentException(lua_State* state, const char* message) : text(message + create_tail_call_info(state)) {}
    void appendPrefix(const std::string& prefix, bool isIndex);
    const char* what() const noexcept override { return text.c_str(); }

    // "(line %d of %s)" of the Lua function that called the present C function; "" when there is none.
    static std::string create_tail_call_info(lua_State* state);

private:
    std::string text;
    u32 prefixes = 0;
    bool lastWasIndex = false;
};

// A script function ends the call with this text as its Lua error, as it stands.
class ScriptError : public std::exception {
public:
    explicit ScriptError(std::string text) : text(std::move(text)) {}
    const char* what() const noexcept override { return text.c_str(); }

private:
    std::string text;
};

// Reports a step that takes as long as its limit or longer. Silent, and without a look at the
// clock, unless the lag check is on or the checker is forced.
class VeskCourseTimeChecker {
public:
    using milliseconds = std::chrono::milliseconds;

    VeskCourseTimeChecker(lua_State* state, const char* name, milliseconds limit = m_defaultLagLimit,
                          bool force = false)
        : state(state),
          limit(limit) {
        if (force || lagCheck)
            begin(name);
    }
    ~VeskCourseTimeChecker() {
        if (name)
            end();
    }
    VeskCourseTimeChecker(const VeskCourseTimeChecker&) = delete;

    static void setDefaultLagLimit(milliseconds limit) { m_defaultLagLimit = limit; }
    static void setLagCheck(bool on) { lagCheck = on; }

private:
    void begin(const char* step);
    void end();

    static milliseconds m_defaultLagLimit;
    static bool lagCheck;

    lua_State* state;
    const char* name = nullptr; // null: inactive
    milliseconds limit;
    std::chrono::steady_clock::time_point start;
};
