// Turns a typed C++ function into a Lua function. One function, one line in a table:
//
//   static int r_GetCardToneValue(u32 capsuleType, int tone) { … }
//
//   const ScriptTable cardFunctions{everySpace, {
//       SCRIPT_FN(GetCardToneValue),
//       script<"GetGradeFromPhase", &getGradeFromPhase>(),
//   }};
//
// Arguments and results are deduced from the signature (see values.h). A first parameter
// lua_State* gets the state. Several results are a std::tuple. Arguments that a function doesn't
// use stay in its signature, unnamed: scripts pass them all the same.
//
// A bad argument ends the call with one Lua error, "[Name] arg1 is not a number.(line 7 of a.lua)".
// An exception from the function is reported, and the script gets a neutral result.
#pragma once

#include "bindings/values.h"
#include "framework/literal.h"

#include <span>
#include <tuple>

// The types of script spaces, as a set of bits.
using SpaceTypes = u16;
template<class... Types> constexpr SpaceTypes spaces(Types... types) { return SpaceTypes(((1u << types) | ...)); }
constexpr SpaceTypes everySpace = spaces(0, 1, 2, 3, 4, 5, 6, 8, 9, 10); // all but the formulas'

struct ScriptFunction {
    const char* name;
    lua_CFunction function;
    std::string (*signature)(); // "int, string -> EncryptData"
};

struct ScriptTable {
    SpaceTypes spaceTypes;
    std::vector<ScriptFunction> functions;
};

// Makes the functions of all tables that are meant for this type of space globals of the state.
void installFunctions(lua_State* state, unsigned spaceType, std::span<const ScriptTable* const> tables);

namespace bindings {

void pushArgumentError(lua_State* state, const char* name, const VeskInputArgumentException& error);
void reportFailure(lua_State* state, const char* name, const std::exception& error);

template<class T> T readArgument(lua_State* state, int index) {
    try {
        return readLua<T>(state, index);
    } catch (VeskInputArgumentException& error) {
        error.appendPrefix("arg" + std::to_string(index), false);
        throw;
    }
}

// The braces keep the order, so the first bad argument is the one that is named.
template<class... A, std::size_t... i>
std::tuple<A...> readArguments([[maybe_unused]] lua_State* state, std::index_sequence<i...>) {
    return std::tuple<A...>{readArgument<A>(state, i + 1)...};
}

template<class T> struct IsTuple : std::false_type {};
template<class... T> struct IsTuple<std::tuple<T...>> : std::true_type {};

template<class R> int pushResult(lua_State* state, const R& result) {
    if constexpr (IsTuple<R>::value) {
        std::apply([&](const auto&... parts) { (pushLua(state, parts), ...); }, result);
        return std::tuple_size_v<R>;
    } else {
        pushLua(state, result);
        return 1;
    }
}

// Answers the number of results, or -1 with the error on the Lua stack. When it has returned, no
// C++ object of the call is alive: only then may lua_error jump.
template<class R, class Function, class... A> int run(lua_State* state, const char* name, Function&& function) {
    try {
        auto arguments = readArguments<A...>(state, std::index_sequence_for<A...>());
        const ScriptCall running(state);
        VeskCourseTimeChecker timer(state, name);
        try {
            if constexpr (std::is_void_v<R>) {
                std::apply(function, std::move(arguments));
                return 0;
            } else {
                return pushResult<R>(state, std::apply(function, std::move(arguments)));
            }
        } catch (const ScriptError&) {
            throw;
        } catch (const std::exception& error) {
            reportFailure(state, name, error);
            if constexpr (std::is_void_v<R>)
                return 0;
            else
                return pushResult<R>(state, R{});
        }
    } catch (const VeskInputArgumentException& error) {
        pushArgumentError(state, name, error);
    } catch (const ScriptError& error) {
        lua_pushstring(state, error.what());
    }
    return -1;
}

template<class R, class... A> int call(lua_State* state, const char* name, R (*function)(A...)) {
    const int results = run<R, R (*)(A...), std::decay_t<A>...>(state, name, std::move(function));
    return results < 0 ? lua_error(state) : results;
}
template<class R, class... A> int call(lua_State* state, const char* name, R (*function)(lua_State*, A...)) {
    auto withState = [&](auto&&... arguments) { return function(state, std::move(arguments)...); };
    const int results = run<R, decltype(withState), std::decay_t<A>...>(state, name, std::move(withState));
    return results < 0 ? lua_error(state) : results;
}

template<Kelm::Literal name, auto function> int entry(lua_State* state) { return call(state, name.text, function); }

template<class R> std::string resultKinds() {
    if constexpr (std::is_void_v<R>)
        return "none";
    else if constexpr (IsTuple<R>::value)
        return []<std::size_t... i>(std::index_sequence<i...>) {
            std::string text;
            ((text += (i ? ", " : "") + kindName<std::tuple_element_t<i, R>>()), ...);
            return text;
        }
    (std::make_index_sequence<std::tuple_size_v<R>>());
    else return kindName<R>();
}

template<class R, class... A> std::string signatureOf(R (*)(A...)) {
    std::string text;
    ((text += (text.empty() ? "" : ", ") + kindName<std::decay_t<A>>()), ...);
    return (text.empty() ? "none" : text) + " -> " + resultKinds<R>();
}
template<class R, class... A> std::string signatureOf(R (*)(lua_State*, A...)) {
    return signatureOf(static_cast<R (*)(A...)>(nullptr));
}

}

template<Kelm::Literal name, auto function> constexpr ScriptFunction script() {
    return {name.text, &bindings::entry<name, function>, [] { return bindings::signatureOf(function); }};
}

// The Lua function X, made by r_X.
#define SCRIPT_FN(X) script<#X, &r_##X>()
