// What the game tells its scripts. Each row of events.inc is one event: the game raises it as a
// message, a script registers for it by a Lua function, and the keys decide who hears whom.
//
//   tellScripts(EvFundUpdateMsg(fundType)); // model/game_area.h
#pragma once

#include "script/triggers/vesk_trigger.h"

#include <array>
#include <optional>

enum class VeskEventMatching { compared, labelled };

class VeskEventKeys : public Trigger::SortLable {
public:
    template<class... Keys> explicit VeskEventKeys(Keys... keys) : values{i32(keys)...} {}
    bool operator==(const VeskEventKeys& other) const { return values == other.values; }
    bool sortLableFront(const SortLable& other) const override {
        return values < static_cast<const VeskEventKeys&>(other).values;
    }

private:
    std::array<i32, 3> values;
};

// The message of a row, whatever its keys are.
class VeskKeyedMessage : public VeskMessage {
public:
    VeskKeyedMessage(u16 type, VeskEventMatching matching, const VeskEventKeys& keys)
        : VeskMessage(type),
          matching(matching),
          keys(keys) {}
    const Trigger::SortLable* getSortLable() const override {
        return matching == VeskEventMatching::labelled ? &keys : nullptr;
    }

    const VeskEventMatching matching;
    const VeskEventKeys keys;
};

template<u16 number, VeskEventMatching how, class... Keys> class VeskEventMsg : public VeskKeyedMessage {
public:
    explicit VeskEventMsg(Keys... keys) : VeskKeyedMessage(number, how, VeskEventKeys(keys...)) {}
};

#define EVENT(number, name, matching, spaceTypes, ...)                                                                 \
    using name##Msg = VeskEventMsg<number, VeskEventMatching::matching __VA_OPT__(, ) __VA_ARGS__>;
#include "script/triggers/events.inc"
#undef EVENT

namespace ENS_VeskEvent {

const char* getVeskEventNameFromEnum(u16 type); // null: no such event
std::optional<u16> getVeskEventEnumFromName(std::string_view name);

// Registers an event as a script of the space would, for the console. The arguments are Lua
// expressions. Null when the space doesn't know the event, or refuses a name or an argument.
VeskEvent* createEvent(VeskSpace& space, u16 type, const std::string& eventName,
                       const std::vector<std::string>& arguments, const std::string& triggerName);

}
