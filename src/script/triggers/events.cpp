#include "script/triggers/events.h"

#include "script/functions.h"
#include "script/spaces/vesk_space.h"

namespace {

class VeskKeyedEvent : public VeskEvent {
public:
    VeskKeyedEvent(u16 type, VeskEventMatching matching, const VeskEventKeys& keys)
        : VeskEvent(type),
          matching(matching),
          keys(keys) {}
    const Trigger::SortLable* getSortLable() const override {
        return matching == VeskEventMatching::labelled ? &keys : nullptr;
    }
    bool preValidate(const VeskMessage& message) const override {
        return VeskEvent::preValidate(message) && static_cast<const VeskKeyedMessage&>(message).keys == keys;
    }

private:
    const VeskEventMatching matching;
    const VeskEventKeys keys;
};

void addEvent(lua_State* L, const std::string& triggerName, const std::string& eventName,
              std::unique_ptr<VeskEvent> event) {
    VeskTriggerBank& bank = GetVeskSpace(L).getTriggerBank();
    if (VeskTrigger* trigger = bank.obtainTrigger(triggerName))
        bank.bindEventToTrigger(eventName, std::move(event), *trigger);
}

template<u16 number, VeskEventMatching matching, class... Keys>
void registerEvent(lua_State* L, std::string triggerName, std::string eventName, Keys... keys) {
    addEvent(L, triggerName, eventName, std::make_unique<VeskKeyedEvent>(number, matching, VeskEventKeys(keys...)));
}

struct EventName {
    u16 type;
    const char* name;
};
constexpr EventName eventNames[] = {
#define EVENT(number, name, ...) {number, #name},
#include "script/triggers/events.inc"
#undef EVENT
};

std::string quoted(const std::string& text) {
    std::string lua = "\"";
    for (const char c : text) {
        if (c == '"' || c == '\\' || c == '\n')
            lua += '\\';
        if (c == '\r')
            lua += "\\r";
        else
            lua += c;
    }
    return lua + '"';
}

}

const std::vector<ScriptTable>& eventFunctions() {
    static const std::vector<ScriptTable> tables = {
#define EVENT(number, name, matching, spaceTypes, ...)                                                                 \
    {spaceTypes,                                                                                                       \
     {script<"TriggerRegister" #name "Event",                                                                          \
             &registerEvent<number, VeskEventMatching::matching __VA_OPT__(, ) __VA_ARGS__>>()}},
#include "script/triggers/events.inc"
#undef EVENT
    };
    return tables;
}

namespace ENS_VeskEvent {

const char* getVeskEventNameFromEnum(u16 type) {
    for (const EventName& event : eventNames)
        if (event.type == type)
            return event.name;
    return nullptr;
}

std::optional<u16> getVeskEventEnumFromName(std::string_view name) {
    for (const EventName& event : eventNames)
        if (event.name == name)
            return event.type;
    return {};
}

VeskEvent* createEvent(VeskSpace& space, u16 type, const std::string& eventName,
                       const std::vector<std::string>& arguments, const std::string& triggerName) {
    constexpr std::size_t textLimit = 2048; // with its closing zero
    const char* typeName = getVeskEventNameFromEnum(type);
    if (!typeName)
        return nullptr;
    std::string text =
        std::string("TriggerRegister") + typeName + "Event(" + quoted(triggerName) + ", " + quoted(eventName);
    for (const std::string& argument : arguments)
        text += ", " + argument;
    text += " )\n";
    if (text.size() >= textLimit)
        return nullptr;

    struct EventCreateHook : VeskFeedback { // catches the event that the text adds
        explicit EventCreateHook(VeskTriggerBank& bank) : bank(bank), before(bank.getHook()) { bank.setHook(this); }
        ~EventCreateHook() override { bank.setHook(before); }
        void onEventAdded(VeskEvent& event) override { added = &event; }
        void onEventRemoved(VeskEvent& event) override { added = added == &event ? nullptr : added; }
        VeskTriggerBank& bank;
        VeskFeedback* before;
        VeskEvent* added = nullptr;
    } hook(space.getTriggerBank());
    space.runBuf(text);
    return hook.added;
}

}
