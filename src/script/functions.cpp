#include "script/functions.h"

#include "framework/numbers.h"
#include "script/spaces/vesk_space_bank.h"
#include "script/timers/vesk_timer_bank.h"

namespace {

std::vector<const ScriptTable*>& gameFunctions() {
    static std::vector<const ScriptTable*> tables;
    return tables;
}

// The functions below never complain about an argument. What is no text reads as an empty name, which
// nothing has, and what is no number as 0.
_VeskName readName(lua_State* L, int index) {
    const char* text = lua_tostring(L, index);
    return text ? _VeskName(text) : _VeskName();
}

i64 readNumber(lua_State* L, int index) {
    int exact = 0;
    const lua_Integer number = lua_tointegerx(L, index, &exact);
    return exact ? number : truncateTo<i64>(lua_tonumber(L, index));
}

std::string readKey(lua_State* L, int index) {
    const char* text = lua_tostring(L, index);
    return text ? text : "";
}

VeskTriggerBank& bankOf(lua_State* L) { return GetVeskSpace(L).getTriggerBank(); }

int veskRegisterTimeEvent(lua_State* L) {
    if (lua_isstring(L, 1) && lua_isstring(L, 2))
        addEvent(L, readName(L, 1), readName(L, 2), std::make_unique<VeskTimeEvent>(u32(readNumber(L, 3))));
    return 0;
}

int veskCreateTimer(lua_State* L) {
    const u32 timer = VeskTimerBank::getInstance().createTimer(GetVeskSpace(L).getHandle());
    if (timer == VESK_INVALID_TIMERHANDLE)
        return 0;
    lua_pushinteger(L, timer);
    return 1;
}

int veskSetTimerPeriodTime(lua_State* L) {
    VeskTimerBank::getInstance().setTimerPeriodTime(GetVeskSpace(L).getHandle(), u32(readNumber(L, 1)),
                                                    readNumber(L, 2));
    return 0;
}

int veskSetTimerRepeat(lua_State* L) {
    VeskTimerBank::getInstance().setTimerRepeat(GetVeskSpace(L).getHandle(), u32(readNumber(L, 1)),
                                                lua_toboolean(L, 2));
    return 0;
}

int veskSetTimerOnOff(lua_State* L) {
    VeskTimerBank::getInstance().setTimerOnOff(GetVeskSpace(L).getHandle(), u32(readNumber(L, 1)), lua_toboolean(L, 2));
    return 0;
}

int veskResetTimer(lua_State* L) {
    VeskTimerBank::getInstance().resetTimer(GetVeskSpace(L).getHandle(), u32(readNumber(L, 1)));
    return 0;
}

int switchAll(const std::vector<VeskEvent*>& events, bool on) {
    for (VeskEvent* event : events)
        event->setOnOff(on);
    return 0;
}

int veskSetSpaceEventOnOff(lua_State* L) { return switchAll(bankOf(L).listEvents(), lua_toboolean(L, 1)); }

int veskSetTypeEventOnOff(lua_State* L) {
    return switchAll(bankOf(L).listEventByType(u16(readNumber(L, 1))), lua_toboolean(L, 2));
}

int veskSetTriggerEventOnOff(lua_State* L) {
    const VeskTrigger* trigger = bankOf(L).getTrigger(readName(L, 1));
    return trigger ? switchAll(bankOf(L).listEventByTrigger(*trigger), lua_toboolean(L, 2)) : 0;
}

int veskSetEventOnOff(lua_State* L) {
    if (VeskEvent* event = bankOf(L).getEvent(readName(L, 1)))
        event->setOnOff(lua_toboolean(L, 2));
    return 0;
}

int veskSetTriggerOnOff(lua_State* L) {
    if (VeskTrigger* trigger = bankOf(L).getTrigger(readName(L, 1)))
        trigger->setOnOff(lua_toboolean(L, 2));
    return 0;
}

int l_getContextBool(lua_State* L) {
    lua_pushboolean(L, GetVeskSpace(L).getBoolean(readKey(L, 1)));
    return 1;
}

int l_getContextString(lua_State* L) {
    const std::string* text = GetVeskSpace(L).getString(readKey(L, 1));
    lua_pushstring(L, text ? text->c_str() : nullptr);
    return 1;
}

int l_getContextNumber(lua_State* L) {
    lua_pushinteger(L, GetVeskSpace(L).getNumber(readKey(L, 1)));
    return 1;
}

int l_getContext(lua_State* L) {
    const VeskVariant* value = GetVeskSpace(L).getContext(readKey(L, 1));
    if (!value)
        return 0;
    vesk_push(L, *value);
    return 1;
}

}

const ScriptTable baseFunctions{
    spaces(0, 1, 2, 3, 4, 5, 6, 8, 10),
    {
        {"VeskRegisterTimeEvent", veskRegisterTimeEvent, nullptr},
        {"VeskCreateTimer", veskCreateTimer, nullptr},
        {"VeskSetTimerPeriodTime", veskSetTimerPeriodTime, nullptr},
        {"VeskSetTimerRepeat", veskSetTimerRepeat, nullptr},
        {"VeskSetTimerOnOff", veskSetTimerOnOff, nullptr},
        {"VeskResetTimer", veskResetTimer, nullptr},
        {"VeskSetSpaceEventOnOff", veskSetSpaceEventOnOff, nullptr},
        {"VeskSetTypeEventOnOff", veskSetTypeEventOnOff, nullptr},
        {"VeskSetTriggerEventOnOff", veskSetTriggerEventOnOff, nullptr},
        {"VeskSetEventOnOff", veskSetEventOnOff, nullptr},
        {"VeskSetTriggerOnOff", veskSetTriggerOnOff, nullptr},
        {"getContextBool", l_getContextBool, nullptr},
        {"getContextString", l_getContextString, nullptr},
        {"getContextNumber", l_getContextNumber, nullptr},
        {"getContext", l_getContext, nullptr},
    },
};

void setScriptFunctions(std::vector<const ScriptTable*> tables) { gameFunctions() = std::move(tables); }

std::vector<const ScriptTable*> getScriptFunctions() {
    std::vector<const ScriptTable*> all = {&baseFunctions, &parameterFunctions, &hintFunctions};
    for (const ScriptTable& table : eventFunctions())
        all.push_back(&table);
    all.insert(all.end(), gameFunctions().begin(), gameFunctions().end());
    return all;
}
