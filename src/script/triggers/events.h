// What the game tells its scripts. Each row of events.inc is one event: the game raises it as a
// message, a script registers for it by a Lua function, and the keys decide who hears whom.
//
//   tellScripts(EvFundUpdateMsg(fundType));
#pragma once

#include "script/triggers/vesk_trigger.h"
#include "script/vesk_game.h"

#include <array>
#include <optional>

struct lua_State;

class VeskEventKeys : public Trigger::SortLable {
public:
    template<class... Keys> explicit VeskEventKeys(Keys... keys) : values{i32(keys)...} {}
    bool sortLableFront(const SortLable& other) const override {
        return values < static_cast<const VeskEventKeys&>(other).values;
    }

private:
    std::array<i32, 3> values;
};

template<u16 number, class... Keys> class VeskEventMsg : public VeskMessage {
public:
    explicit VeskEventMsg(Keys... keys) : VeskMessage(number), keys(keys...) {}
    const Trigger::SortLable* getSortLable() const override { return &keys; }

private:
    const VeskEventKeys keys;
};

#define EVENT(number, name, spaceTypes, ...) using name##Msg = VeskEventMsg<number __VA_OPT__(, ) __VA_ARGS__>;
#include "script/triggers/events.inc"
#undef EVENT

// For the functions by which scripts register an event. One whose name is taken is dropped, with a warning unless it is
// the same again: a screen may register its events at each opening.
void addEvent(lua_State* state, const _VeskName& trigger, const _VeskName& name, std::unique_ptr<VeskEvent> event);

// To all spaces of the types in its row, at once. The handlers of a custom event read `params`.
void tellScripts(const VeskMessage& message);
void tellScripts(const VeskMessage& message, VeskMessageParams params);

namespace ENS_VeskEvent {

const char* getVeskEventNameFromEnum(u16 type); // null: no such event
std::optional<u16> getVeskEventEnumFromName(std::string_view name);

// Registers an event as a script of the space would, for the console. The arguments are Lua
// expressions. Null when the space doesn't know the event, or refuses a name or an argument.
VeskEvent* createEvent(VeskSpace& space, u16 type, const std::string& eventName,
                       const std::vector<std::string>& arguments, const std::string& triggerName);

}
