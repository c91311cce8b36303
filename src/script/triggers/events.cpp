#include "script/triggers/events.h"

#include "script/functions.h"
#include "script/spaces/lua_controller.h"
#include "script/triggers/vesk_message_param_manager_set.h"

#include <algorithm>

namespace {

class VeskKeyedEvent : public VeskEvent {
public:
    VeskKeyedEvent(u16 type, const VeskEventKeys& keys) : VeskEvent(type), keys(keys) {}
    const Trigger::SortLable* getSortLable() const override { return &keys; }

private:
    const VeskEventKeys keys;
};

bool haveSameKeys(const VeskEvent& a, const VeskEvent& b) {
    return a.type == b.type && !a.getSortLable()->sortLableFront(*b.getSortLable()) &&
           !b.getSortLable()->sortLableFront(*a.getSortLable());
}

template<u16 number, class... Keys>
void registerEvent(lua_State* L, std::string triggerName, std::string eventName, Keys... keys) {
    addEvent(L, triggerName, eventName, std::make_unique<VeskKeyedEvent>(number, VeskEventKeys(keys...)));
}

struct EventRow {
    u16 type;
    const char* name;
    SpaceTypes spaceTypes;
};
constexpr EventRow events[] = {
#define EVENT(number, name, spaceTypes, ...) {number, #name, spaceTypes},
#include "script/triggers/events.inc"
#undef EVENT
};

const EventRow* rowOf(u16 type) {
    const auto* row = std::ranges::find(events, type, &EventRow::type);
    return row == std::end(events) ? nullptr : row;
}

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
#define EVENT(number, name, spaceTypes, ...)                                                                           \
    {spaceTypes, {script<"TriggerRegister" #name "Event", &registerEvent<number __VA_OPT__(, ) __VA_ARGS__>>()}},
#include "script/triggers/events.inc"
#undef EVENT
    };
    return tables;
}

void addEvent(lua_State* L, const _VeskName& triggerName, const _VeskName& eventName,
              std::unique_ptr<VeskEvent> event) {
    VeskTriggerBank& bank = GetVeskSpace(L).getTriggerBank();
    VeskTrigger* trigger = bank.obtainTrigger(triggerName);
    if (!trigger)
        return;
    const VeskEvent* known = bank.getEvent(eventName);
    if (known && (known->getTrigger() != trigger || !haveSameKeys(*known, *event)))
        veskError("%s: this space has another event of that name%s", eventName.c_str(),
                  VeskInputArgumentException::create_tail_call_info(L).c_str());
    bank.bindEventToTrigger(eventName, std::move(event), *trigger);
}

void tellScripts(const VeskMessage& message) {
    const EventRow* row = rowOf(message.type);
    SpaceTypes hearers = row ? row->spaceTypes : 0;
    for (u8 type = 0; hearers != 0; ++type, hearers >>= 1)
        if (hearers & 1)
            CLuaController::getGlobalControler().ActiveAllMessage(VESK_SPACETYPE(type), message);
}

void tellScripts(const VeskMessage& message, VeskMessageParams params) {
    const VeskMessageParamManager_Set::Incoming incoming(std::move(params));
    tellScripts(message);
}

namespace ENS_VeskEvent {

const char* getVeskEventNameFromEnum(u16 type) {
    const EventRow* row = rowOf(type);
    return row ? row->name : nullptr;
}

std::optional<u16> getVeskEventEnumFromName(std::string_view name) {
    for (const EventRow& event : events)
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
