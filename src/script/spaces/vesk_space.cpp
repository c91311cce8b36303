#include "script/spaces/vesk_space.h"

#include "framework/numbers.h"
#include "script/functions.h"
#include "script/spaces/vesk_space_bank.h"
#include "script/timers/vesk_timer_bank.h"

#include <cstdarg>
#include <cstdlib>
#include <lua.hpp>

VeskSpace* GVeskSpace = nullptr;

namespace {

constexpr std::size_t memoryLimit = 256u << 20; // bytes of one space; far above what a phone could bear
constexpr std::size_t pathLimit = 2000;
constexpr std::size_t mostPlaces = 5;             // of an error and its callers; Lua takes long to find those far away
constexpr int nestingLimit = 200;                 // deliveries within deliveries
constexpr std::uintptr_t stackLimit = 512u << 10; // bytes that they may take; a phone's drawing thread has 1 MiB

// For the time that scripts of a space run.
class Running {
public:
    Running(VeskSpace& space, std::shared_ptr<lua_State> state)
        : state(std::move(state)),
          top(lua_gettop(this->state.get())),
          outer(std::exchange(GVeskSpace, &space)) {}
    Running(const Running&) = delete;
    ~Running() {
        lua_settop(state.get(), top);
        GVeskSpace = outer;
    }

private:
    std::shared_ptr<lua_State> state; // a script may close its own space
    int top;
    VeskSpace* outer;
};

// Calls `work` with the topmost values as its whole stack, and answers the Lua status. Whatever may
// raise a Lua error belongs in here: outside of a script nobody else catches it, and the process ends.
template<class Work> int protect(lua_State* L, int arguments, int results, Work work) {
    lua_pushcfunction(L, [](lua_State* inner) {
        Work& work = *static_cast<Work*>(lua_touserdata(inner, -1));
        lua_pop(inner, 1);
        return int(work(inner));
    });
    lua_insert(L, -1 - arguments);
    lua_pushlightuserdata(L, &work);
    return lua_pcall(L, arguments + 1, results, 0);
}

// Of the error value on top of the stack.
std::string errorText(lua_State* L) {
    std::size_t size = 0;
    if (lua_type(L, -1) == LUA_TSTRING) {
        const char* text = lua_tolstring(L, -1, &size);
        return {text, size};
    }
    std::string text = std::string("(error object is a ") + luaL_typename(L, -1) + " value)";
    lua_pushvalue(L, -1);
    protect(L, 1, 0, [&](lua_State* inner) {
        if (const char* known = lua_tolstring(inner, 1, &size)) // of a number
            text.assign(known, size);
        return 0;
    });
    return text;
}

int getn(lua_State* L) {
    luaL_checktype(L, 1, LUA_TTABLE);
    lua_pushinteger(L, luaL_len(L, 1));
    return 1;
}

int fail(const char* format, const char* name) {
    char text[400];
    std::snprintf(text, sizeof text, format, name);
    veskError("%s", text);
    return 3;
}

}

VeskSpace::~VeskSpace() { state.reset(); }

std::string GetVeskPlace() {
    lua_State* state = ScriptCall::caller();
    return state ? VeskInputArgumentException::create_tail_call_info(state) : "";
}

// Like lua_pcall, and notes where an error is raised.
int VeskSpace::protectedCall(lua_State* L, int arguments, int results) {
    errorPlaces.clear();
    const int handler = lua_gettop(L) - arguments;
    lua_checkstack(L, 1);
    lua_pushcfunction(L, [](lua_State* inner) {
        std::vector<Place>& places = GetVeskSpace(inner).errorPlaces;
        places.clear();
        lua_Debug place;
        for (int level = 1; places.size() < mostPlaces && lua_getstack(inner, level, &place); ++level)
            if (lua_getinfo(inner, "Sl", &place) && place.currentline > 0)
                places.push_back({place.short_src, place.currentline});
        return 1;
    });
    lua_insert(L, handler);
    const int status = lua_pcall(L, arguments, results, handler);
    lua_remove(L, handler);
    return status;
}

// Lua's own texts begin with the place.
std::string VeskSpace::describeError(lua_State* L) {
    std::string text = errorText(L);
    if (errorPlaces.empty())
        return text.find(name.c_str()) == text.npos ? text + "(" + name.c_str() + ")" : text;
    const auto& [file, line] = errorPlaces.front();
    if (text.find(file) == text.npos)
        text += "(line " + std::to_string(line) + " of " + file + ")";
    for (std::size_t i = 1; i < errorPlaces.size(); ++i)
        text += (i == 1 ? ", called from " : ", ") + errorPlaces[i].file + ":" + std::to_string(errorPlaces[i].line);
    return text;
}

// Lua's memory. The user data is the space, which is how a state finds its way back to it.
void* VeskSpace::allocate(void* space, void* block, std::size_t oldSize, std::size_t newSize) {
    std::size_t& used = static_cast<VeskSpace*>(space)->luaBytes;
    if (!block)
        oldSize = 0; // it was the kind of the new object
    if (newSize == 0) {
        std::free(block);
        used -= oldSize;
        return nullptr;
    }
    if (newSize > oldSize && used + (newSize - oldSize) > memoryLimit)
        return nullptr; // an error in the script, after a last attempt to collect garbage
    void* moved = std::realloc(block, newSize);
    if (moved)
        used += newSize - oldSize;
    return moved;
}

VeskSpace& GetVeskSpace(lua_State* state) {
    void* space = nullptr;
    lua_getallocf(state, &space);
    return *static_cast<VeskSpace*>(space);
}

int VeskSpace::initialEmptySpace(const _VeskName& newName, VESK_SPACETYPE newType, VeskContext* newHooks) {
    if (state)
        return -1;
    std::shared_ptr<lua_State> fresh(lua_newstate(&VeskSpace::allocate, this), [](lua_State* L) {
        if (L)
            lua_close(L);
    });
    if (!fresh)
        return -1;
    const int status = protect(fresh.get(), 0, 0, [&](lua_State* L) {
        luaL_openlibs(L);
        lua_getglobal(L, "table");
        lua_pushcfunction(L, getn);
        lua_setfield(L, -2, "getn");
        installFunctions(L, unsigned(newType), getScriptFunctions());
        return 0;
    });
    if (status != LUA_OK)
        return -1;
    state = std::move(fresh);
    name = newName;
    type = newType;
    hooks = newHooks;
    fileName.clear();
    pendingExit = 0;
    return 0;
}

int VeskSpace::initialFromFileForEmptySpace(const std::string& path) {
    if (!state)
        return 6;
    if (path.empty())
        return 1;
    std::string error;
    if (const int code = doFile(path, error)) {
        if (code == 1)
            veskError("cannot run configuration file: %s", error.c_str());
        return 5;
    }
    if (!state) // the file closed its own space
        return 6;
    lua_State* L = state.get();
    Running running(*this, state);
    int status = protect(L, 0, 1, [](lua_State* inner) {
        lua_getglobal(inner, "main");
        return 1;
    });
    if (status == LUA_OK)
        status = protectedCall(L, 0, 0);
    if (status != LUA_OK) {
        veskError("error running function 'main': %s", describeError(L).c_str());
        return 7;
    }
    fileName = path;
    return 0;
}

int VeskSpace::initial(const std::string& path, const _VeskName& newName, VESK_SPACETYPE newType,
                       VeskContext* newHooks) {
    if (const int code = initialEmptySpace(newName, newType, newHooks))
        return code;
    const int code = initialFromFileForEmptySpace(path);
    if (code)
        clear();
    return code;
}

void VeskSpace::clear() {
    if (!state)
        return;
    state.reset(); // first: a finalizer can't leave anything behind in a closed space
    triggerBank.clear();
    VeskTimerBank::getInstance().delTimer(handle);
}

// 0, 1 with the error, or 5 when the path is too long.
int VeskSpace::doFile(const std::string& path, std::string& error) {
    if (path.size() > pathLimit) {
        veskError("Filename(%s) is too long. It shouldn't lengther than 2000.", path.c_str());
        return 5;
    }
    lua_State* L = state.get();
    Running running(*this, state);
    int status = protect(L, 0, 2, [&](lua_State* inner) {
        lua_getglobal(inner, "dofile");
        lua_pushlstring(inner, path.data(), path.size());
        return 2;
    });
    if (status == LUA_OK)
        status = protectedCall(L, 1, 0);
    if (status == LUA_OK)
        return 0;
    error = describeError(L);
    return 1;
}

int VeskSpace::runFile(const std::string& path) {
    if (!state)
        return 6;
    if (path.empty())
        return 1;
    std::string error;
    const int code = doFile(path, error);
    if (code == 1)
        veskError("cannot run file(%s): %s", path.c_str(), error.c_str());
    return code;
}

int VeskSpace::runBuf(std::string_view text) {
    if (!state)
        return 6;
    lua_State* L = state.get();
    Running running(*this, state);
    int status = luaL_loadbuffer(L, text.data(), text.size(), name.c_str());
    if (status == LUA_OK)
        status = lua_pcall(L, 0, 0, 0);
    if (status != LUA_OK)
        veskError("running script error: %s\n:\nScript content: %.*s", errorText(L).c_str(), int(text.size()),
                  text.data());
    return status;
}

int VeskSpace::call(const char* function, const Arguments& arguments, int results, const TakeResults& take) {
    if (!state)
        return 6;
    lua_State* L = state.get();
    Running running(*this, state);
    const int top = lua_gettop(L);

    bool pushed = true;
    int status = protect(L, 0, LUA_MULTRET, [&](lua_State* inner) {
        lua_getglobal(inner, function);
        if (arguments.carrier) {
            pushed = arguments.carrier->push_datas(inner) >= 0;
        } else {
            luaL_checkstack(inner, int(arguments.values.size()), nullptr);
            for (const VeskVariant& value : arguments.values)
                vesk_push(inner, value);
        }
        return lua_gettop(inner);
    });
    if (!pushed)
        return 4;
    if (status == LUA_OK)
        status = protectedCall(L, lua_gettop(L) - top - 1, results);
    if (status != LUA_OK) {
        VeskSpaceBank::getInstance().setSpaceExit(handle, 2);
        veskError("error running function '%s': %s", function, describeError(L).c_str());
        return 2;
    }
    if (!take)
        return 0;
    int code = 3;
    status = protect(L, lua_gettop(L) - top, 0, [&](lua_State* inner) {
        code = take(inner);
        return 0;
    });
    return status == LUA_OK ? code : fail("function %s return data failed", function);
}

int VeskSpace::runFunction(const char* function, const Arguments& arguments) {
    return call(function, arguments, 0, {});
}

int VeskSpace::runFunction(const char* function, const Arguments& arguments, bool& result) {
    return call(function, arguments, 1, [&](lua_State* L) {
        if (!lua_isboolean(L, 1))
            return fail(arguments.carrier ? "function %s must return a bool" : "function %s must return a boolean",
                        function);
        result = lua_toboolean(L, 1);
        return 0;
    });
}

int VeskSpace::runFunction(const char* function, const Arguments& arguments, double& result) {
    return call(function, arguments, 1, [&](lua_State* L) {
        if (!lua_isnumber(L, 1))
            return fail("function %s must return a number", function);
        result = lua_tonumber(L, 1);
        return 0;
    });
}

int VeskSpace::runFunction(const char* function, const Arguments& arguments, std::string& result) {
    return call(function, arguments, 1, [&](lua_State* L) {
        std::size_t size = 0;
        const char* text = lua_tolstring(L, 1, &size);
        if (!text)
            return fail("function %s must return a string", function);
        result.assign(text, size);
        return 0;
    });
}

int VeskSpace::runFunction(const char* function, const Arguments& arguments, VeskVariant& result) {
    return call(function, arguments, 1, [&](lua_State* L) {
        std::size_t size = 0;
        switch (lua_type(L, 1)) {
        case LUA_TNIL:
            result = std::monostate();
            return 0;
        case LUA_TBOOLEAN:
            result = double(lua_toboolean(L, 1));
            return 0;
        case LUA_TNUMBER:
            result = double(truncateTo<i32>(lua_tonumber(L, 1)));
            return 0;
        case LUA_TSTRING: {
            const char* text = lua_tolstring(L, 1, &size);
            result = std::string(text, size);
            return 0;
        }
        default:
            return fail("function %s must return simple type", function);
        }
    });
}

int VeskSpace::runFunction(const char* function, const Arguments& arguments, VeskValues& results) {
    return call(function, arguments, LUA_MULTRET, [&](lua_State* L) {
        return results.get_datas(L) < 0 ? fail("function %s return data failed", function) : 0;
    });
}

void VeskSpace::onMessage(const VeskMessage& message) {
    static int depth = 0;
    static bool runaway = false; // until the outermost delivery ends, or its branches would run on for ever
    static std::uintptr_t outermost = 0;
    const auto here = reinterpret_cast<std::uintptr_t>(__builtin_frame_address(0)); // stacks grow downwards
    if (depth == 0) {
        runaway = false;
        outermost = here;
    }
    if (runaway)
        return;
    if (depth == nestingLimit || outermost - here > stackLimit) {
        runaway = true;
        veskError("Message(%d) to Space [%s] dropped: scripts answer each other without end.", message.type,
                  name.c_str());
        return;
    }
    struct Delivery {
        explicit Delivery(VeskSpace& space) : space(space) {
            space.contexts.push_back(std::exchange(space.prepared, {}));
            ++depth;
        }
        Delivery(const Delivery&) = delete;
        ~Delivery() {
            --depth;
            space.contexts.pop_back();
            space.prepared.clear();
        }
        VeskSpace& space;
    } delivery(*this);
    triggerBank.onMessage(message);
}

const VeskVariant* VeskSpace::getContext(const std::string& key) const {
    if (contexts.empty())
        return nullptr;
    const auto found = contexts.back().find(key);
    return found == contexts.back().end() ? nullptr : &found->second;
}

bool VeskSpace::getBoolean(const std::string& key) const {
    const bool* value = std::get_if<bool>(getContext(key));
    return value && *value;
}

const std::string* VeskSpace::getString(const std::string& key) const {
    return std::get_if<std::string>(getContext(key));
}

int VeskSpace::getNumber(const std::string& key) const {
    const double* value = std::get_if<double>(getContext(key));
    return value ? truncateTo<i32>(*value) : 0;
}

void vesk_push(lua_State* L, const VeskVariant& value) {
    struct {
        lua_State* L;
        void operator()(std::monostate) const { lua_pushnil(L); }
        void operator()(bool value) const { lua_pushboolean(L, value); }
        void operator()(double value) const { lua_pushnumber(L, value); }
        void operator()(const std::string& value) const { lua_pushlstring(L, value.data(), value.size()); }
        void operator()(void* value) const { lua_pushlightuserdata(L, value); }
    } push{L};
    std::visit(push, value);
}

static constexpr std::size_t longestLine = 1'048'575;

void veskLog(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const std::string text = Kelm::formatList(longestLine, format, arguments);
    va_end(arguments);
    VeskSpaceBank::getInstance().printLog(text.c_str());
}

void veskError(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const std::string text = Kelm::formatList(longestLine, format, arguments);
    va_end(arguments);
    VeskSpaceBank::getInstance().printError(text.c_str());
}
