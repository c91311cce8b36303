// How a C++ value and a Lua value become each other. readLua<T> throws VeskInputArgumentException
// when the Lua value is of the wrong kind, and leaves the Lua stack as it found it.
//
//   C++                          Lua
//   int, u32, u8, u16, float     number; out of range saturates (u8 and u16 keep their low bits)
//   bool                         boolean, nothing else
//   std::string                  string up to its first zero byte, or a number
//   std::optional (result only)  its value, or nil
//   Kelm::TinyBinary             string with all its bytes
//   u64                          {low = …, high = …}
//   std::vector<T>               table with the items at 1 to n
//   a record with `fieldNames`   table with these fields; forEachField gives the members their order
//   a Choice                     {type = …, body = {name = {…}}}; the member record's `memberName` is its name
//
// A record that scripts see names its fields:
//   struct Point2D {
//       static constexpr const char* scriptKind = "Point2D";
//       static constexpr std::array fieldNames{"x", "y"};
//       float x{}, y{};
//   };
#pragma once

#include "bindings/reports.h"
#include "framework/bytes/each_field.h"
#include "framework/bytes/stream.h"
#include "framework/numbers.h"

#include <lua.hpp>
#include <optional>
#include <variant>
#include <vector>

namespace bindings {

template<class T> struct IsOptional : std::false_type {};
template<class T> struct IsOptional<std::optional<T>> : std::true_type {};

template<class T>
concept Record = requires {
    T::fieldNames;
};
template<class T>
concept Tagged = requires {
    typename T::TagType;
};

Kelm::TinyBinary readBlob(lua_State* state, int index);

[[noreturn]] inline void notA(lua_State* state, const char* text) { throw VeskInputArgumentException(state, text); }
inline void checkTable(lua_State* state, int index) {
    if (!lua_istable(state, index))
        notA(state, " is not a table.");
}

template<class T> T readLua(lua_State* state, int index);

// Puts the stack back to `height` and names the place of the error. Only for errors of the readers: one
// of Lua itself, from a metamethod, is on its way with its message on the stack.
[[noreturn]] inline void passOn(lua_State* state, int height, VeskInputArgumentException& error,
                                const std::string& place, bool isIndex = false) {
    lua_settop(state, height);
    error.appendPrefix(place, isIndex);
    throw;
}

template<class T> T readField(lua_State* state, int table, const char* name) {
    const int height = lua_gettop(state);
    try {
        lua_getfield(state, table, name);
        T value = readLua<T>(state, -1);
        lua_settop(state, height);
        return value;
    } catch (VeskInputArgumentException& error) {
        passOn(state, height, error, name);
    }
}

template<class T> T readList(lua_State* state, int table) {
    T list;
    const int height = lua_gettop(state);
    table = lua_absindex(state, table);
    int i = 1;
    try {
        for (; i <= 65'535 && lua_rawgeti(state, table, i) != LUA_TNIL; ++i) {
            list.push_back(readLua<typename T::value_type>(state, -1));
            lua_settop(state, height);
        }
    } catch (VeskInputArgumentException& error) {
        passOn(state, height, error, "[" + std::to_string(i) + "]", true);
    }
    lua_settop(state, height);
    return list;
}

// The body names the one member that the type selects; an unlisted type has an empty body.
template<class T> void readBody(lua_State* state, int table, T& value) {
    const int height = lua_gettop(state);
    try {
        lua_getfield(state, table, "body");
        checkTable(state, -1);
        std::visit(
            [&]<class Fields>(Fields& fields) {
                if constexpr (!std::is_same_v<Fields, std::monostate>)
                    fields = readField<Fields>(state, -1, Fields::memberName);
            },
            value.fields);
        lua_settop(state, height);
    } catch (VeskInputArgumentException& error) {
        passOn(state, height, error, "body");
    }
}

// One of this shape for each further kind:
//   template<> struct Kind<X> {
//       static constexpr const char* name = "X";
//       static X read(lua_State* state, int index);
//       static void push(lua_State* state, const X& value);
//   };
template<class T> struct Kind;

template<class T> T readLua(lua_State* state, int index) {
    if constexpr (requires { Kind<T>::name; }) {
        return Kind<T>::read(state, index);
    } else if constexpr (std::is_same_v<T, bool>) {
        if (!lua_isboolean(state, index))
            notA(state, " is not a boolean.");
        return lua_toboolean(state, index);
    } else if constexpr (std::is_arithmetic_v<T> && !std::is_same_v<T, u64>) {
        int isNumber;
        const double number = lua_tonumberx(state, index, &isNumber);
        if (!isNumber)
            notA(state, " is not a number.");
        if constexpr (std::is_floating_point_v<T>)
            return T(number);
        else if constexpr (std::is_signed_v<T>)
            return T(truncateTo<int>(number));
        else
            return T(truncateTo<u32>(number));
    } else if constexpr (std::is_same_v<T, std::string>) {
        const char* text = lua_tostring(state, index);
        if (!text)
            notA(state, " is not a string.");
        return text;
    } else if constexpr (std::is_same_v<T, Kelm::TinyBinary>) {
        if (!lua_isstring(state, index))
            notA(state, " is not a string.");
        return readBlob(state, index);
    } else {
        checkTable(state, index);
        if constexpr (std::is_same_v<T, u64>) {
            const u64 low = readField<u32>(state, index, "low");
            return u64(readField<u32>(state, index, "high")) << 32 | low;
        } else if constexpr (Kelm::IsVector<T>::value) {
            return readList<T>(state, index);
        } else if constexpr (Tagged<T>) {
            T value;
            index = lua_absindex(state, index);
            value.tag = readField<typename T::TagType>(state, index, "type");
            value.openFields();
            readBody(state, index, value);
            return value;
        } else {
            static_assert(Record<T>, "a record that scripts see needs fieldNames");
            T value{};
            std::size_t i = 0;
            index = lua_absindex(state, index);
            Kelm::forEachField(
                value, [&]<class Field>(Field& field) { field = readField<Field>(state, index, T::fieldNames[i++]); });
            return value;
        }
    }
}

template<class T> void pushLua(lua_State* state, const T& value) {
    if constexpr (requires { Kind<T>::name; }) {
        Kind<T>::push(state, value);
    } else if constexpr (std::is_same_v<T, bool>) {
        lua_pushboolean(state, value);
    } else if constexpr (std::is_floating_point_v<T>) {
        lua_pushnumber(state, value);
    } else if constexpr (std::is_same_v<T, u64>) {
        lua_createtable(state, 0, 2);
        lua_pushinteger(state, u32(value));
        lua_setfield(state, -2, "low");
        lua_pushinteger(state, u32(value >> 32));
        lua_setfield(state, -2, "high");
    } else if constexpr (std::is_arithmetic_v<T>) {
        lua_pushinteger(state, value);
    } else if constexpr (IsOptional<T>::value) {
        value ? pushLua(state, *value) : lua_pushnil(state);
    } else if constexpr (std::is_same_v<T, std::string>) {
        lua_pushstring(state, value.c_str());
    } else if constexpr (std::is_same_v<T, Kelm::TinyBinary>) {
        lua_pushlstring(state, value.getData(), value.getSize());
    } else if constexpr (Kelm::IsVector<T>::value) {
        luaL_checkstack(state, 4, nullptr);
        lua_createtable(state, 0, 0);
        int i = 0;
        for (const typename T::value_type& item : value) {
            pushLua(state, item);
            lua_rawseti(state, -2, ++i);
        }
    } else if constexpr (Tagged<T>) {
        luaL_checkstack(state, 4, nullptr);
        lua_createtable(state, 0, 2);
        pushLua(state, value.tag);
        lua_setfield(state, -2, "type");
        lua_createtable(state, 0, 1);
        std::visit(
            [&]<class Fields>(const Fields& fields) {
                if constexpr (!std::is_same_v<Fields, std::monostate>) {
                    pushLua(state, fields);
                    lua_setfield(state, -2, Fields::memberName);
                }
            },
            value.fields);
        lua_setfield(state, -2, "body");
    } else {
        static_assert(Record<T>, "a record that scripts see needs fieldNames");
        luaL_checkstack(state, 4, nullptr);
        lua_createtable(state, 0, int(std::size(T::fieldNames)));
        std::size_t i = 0;
        Kelm::forEachField(value, [&](const auto& field) {
            pushLua(state, field);
            lua_setfield(state, -2, T::fieldNames[i++]);
        });
    }
}

// The word for a kind in lists of functions: "int", "list of string", "ResourceData".
template<class T> std::string kindName() {
    if constexpr (requires { Kind<T>::name; })
        return Kind<T>::name;
    else if constexpr (std::is_same_v<T, bool>)
        return "bool";
    else if constexpr (std::is_floating_point_v<T>)
        return "float";
    else if constexpr (std::is_same_v<T, u8>)
        return "uchar";
    else if constexpr (std::is_same_v<T, u16>)
        return "ushort";
    else if constexpr (std::is_same_v<T, u32>)
        return "uint";
    else if constexpr (std::is_same_v<T, u64>)
        return "uint64";
    else if constexpr (std::is_arithmetic_v<T>)
        return "int";
    else if constexpr (std::is_same_v<T, std::string>)
        return "string";
    else if constexpr (std::is_same_v<T, Kelm::TinyBinary>)
        return "EncryptData";
    else if constexpr (IsOptional<T>::value)
        return kindName<typename T::value_type>();
    else if constexpr (Kelm::IsVector<T>::value)
        return "list of " + kindName<typename T::value_type>();
    else
        return T::scriptKind;
}

}
