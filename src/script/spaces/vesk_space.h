// One script space: a Lua state with the functions of its space type, a base script, and the
// triggers and events that the scripts made in it.
//
// No failure leaves a space as an exception: it is a code and a line through veskError(). A space is
// closed until initialEmptySpace(), and again after clear(). It may be cleared while its own scripts
// run: they run on to their end, apart from the space.
#pragma once

#include "script/triggers/vesk_trigger.h"

#include <functional>
#include <initializer_list>
#include <span>
#include <variant>

struct lua_State;

// A script value: nil, boolean, number, text or light user data.
using VeskVariant = std::variant<std::monostate, bool, double, std::string, void*>;

class VeskSpace {
public:
    // Carries the arguments or the results of a call when simple values don't do.
    struct VeskValues {
        virtual ~VeskValues() = default;
        virtual int push_datas(lua_State*) const { return 0; } // how many it pushed; negative: failed
        virtual int get_datas(lua_State*) { return 0; }        // reads from the top; how many it read; negative: failed
    };

    // The arguments of a call: values, a list of them, or a carrier.
    class Arguments {
    public:
        Arguments() : carrier(nullptr) {}
        Arguments(std::span<const VeskVariant> values) : values(values), carrier(nullptr) {}
        Arguments(const std::vector<VeskVariant>& values) : values(values), carrier(nullptr) {}
        Arguments(std::initializer_list<VeskVariant> values)
            : values(values.begin(), values.size()),
              carrier(nullptr) {}
        Arguments(const VeskValues& carrier) : carrier(&carrier) {}

    private:
        friend VeskSpace;
        std::span<const VeskVariant> values;
        const VeskValues* carrier;
    };

    explicit VeskSpace(u16 index) : handle{index, 0}, triggerBank(*this) {}
    VeskSpace(const VeskSpace&) = delete;
    ~VeskSpace();

    int initialEmptySpace(const _VeskName& name, VESK_SPACETYPE type, VeskContext* hooks); // -1: it is open
    // Runs the base file, then its function "main". 1: no path, 5: it failed, 6: closed, 7: "main" failed.
    int initialFromFileForEmptySpace(const std::string& path);
    int initial(const std::string& path, const _VeskName& name, VESK_SPACETYPE type, VeskContext* hooks);
    void clear();
    bool isOpen() const { return state != nullptr; }

    int runFile(const std::string& path);       // 0, 1: no path or it failed, 5: path too long, 6: closed
    int runBuf(std::string_view text);          // the Lua status, 0 for success; 6: closed
    void onMessage(const VeskMessage& message); // may nest, to a depth of 200 over all spaces

    // Call a global function. 2: it failed or is missing, 3: a result of the wrong kind, 4: the carrier
    // failed to push, 6: closed. Numbers and numeric texts stand for each other. In a VeskVariant a
    // boolean becomes 0 or 1, and a number loses its fraction.
    int runFunction(const char* name, const Arguments& arguments = {});
    int runFunction(const char* name, const Arguments& arguments, bool& result);
    int runFunction(const char* name, const Arguments& arguments, double& result);
    int runFunction(const char* name, const Arguments& arguments, std::string& result);
    int runFunction(const char* name, const Arguments& arguments, VeskVariant& result);
    int runFunction(const char* name, const Arguments& arguments, VeskValues& results);

    // Values for the scripts that the next message sets off. The scripts read those of their own message.
    void setBoolean(const std::string& key, bool value) { prepared[key] = value; }
    void setString(const std::string& key, const std::string& value) { prepared[key] = value; }
    void setNumber(const std::string& key, int value) { prepared[key] = double(value); }
    void setUserData(const std::string& key, void* value) { prepared[key] = value; }
    const VeskVariant* getContext(const std::string& key) const; // null: absent
    bool getBoolean(const std::string& key) const;
    const std::string* getString(const std::string& key) const; // null unless a text
    int getNumber(const std::string& key) const;

    const _VeskName& getName() const { return name; }
    VESK_SPACETYPE getType() const { return type; }
    VeskSpaceHandle getHandle() const { return handle; }
    const std::string& getFileName() const { return fileName; } // of the base file; empty until one ran
    VeskContext* getContextHooks() const { return hooks; }
    VeskTriggerBank& getTriggerBank() { return triggerBank; }
    lua_State* getLuaState() const { return state.get(); } // null while closed

private:
    friend class VeskSpaceBank;
    using ContextMap = std::map<std::string, VeskVariant>;
    struct Place {
        std::string file;
        int line;
    };
    using TakeResults = std::function<int(lua_State*)>; // the results are the whole stack; answers 0 or 3

    static void* allocate(void* space, void* block, std::size_t oldSize, std::size_t newSize);
    int protectedCall(lua_State* state, int arguments, int results); // the Lua status
    std::string describeError(lua_State* state);                     // the one on top of the stack, and its place
    int doFile(const std::string& path, std::string& error);
    int call(const char* name, const Arguments& arguments, int results, const TakeResults& take);

    std::shared_ptr<lua_State> state; // running calls hold it too
    std::size_t luaBytes = 0;
    _VeskName name;
    VESK_SPACETYPE type{};
    VeskSpaceHandle handle;
    std::string fileName;
    VeskContext* hooks = nullptr;
    ContextMap prepared;
    std::vector<ContextMap> contexts; // of the messages being delivered, innermost last
    VeskTriggerBank triggerBank;
    int pendingExit = 0;
    std::vector<Place> errorPlaces; // of the last error, and of its callers; none: outside of all scripts
};

// The space whose scripts run at the moment; null outside script code.
extern VeskSpace* GVeskSpace;

VeskSpace& GetVeskSpace(lua_State* state); // whose state this is; coroutines too
std::string GetVeskPlace();                // "(line 7 of a.lua)" that calls us at the moment, or ""
void vesk_push(lua_State* state, const VeskVariant& value);

// Lines of the script system, through the sinks of the space bank.
[[gnu::format(printf, 1, 2)]] void veskLog(const char* format, ...);
[[gnu::format(printf, 1, 2)]] void veskError(const char* format, ...);
