/*
 * Gives scripts access to the parameter lists on top of two stacks, and sends custom events to the
 * hints. A script fills the top outgoing list; sending copies that list and hands it to
 * tellScripts, and a handler reads its parameters from the top incoming list. Outside a delivery a
 * stack may be empty, so each access checks for that first.
 */
#include "script/triggers/vesk_message_param_manager_set.h"

#include "script/functions.h"
#include "script/triggers/events.h"

const Kelm::TinyBinary* VeskMessageParamManager_Set::findMessageParam(const std::string& name) const {
    // Only the innermost list is searched: a name absent there isn't looked for in the outer ones.
    // The pointer leads into that list and is good only while the list stays on the stack.
    if (incoming.empty())
        return nullptr;
    const auto found = incoming.back().find(name);
    return found == incoming.back().end() ? nullptr : &found->second;
}

Kelm::TinyBinary VeskMessageParamManager_Set::getMessageParam(const std::string& name) const {
    if (const Kelm::TinyBinary* value = findMessageParam(name))
        return *value;
    VeskGame::get().traceLog("ERROR  key = " + name +
                             (incoming.empty() ? " VeskMessageParamManager_Set Empty" : " has not param"));
    return {};
}

void VeskMessageParamManager_Set::setMessageParam(const std::string& name, const Kelm::TinyBinary& value) {
    if (!outgoing.empty())
        outgoing.back()[name] = value;
}

void VeskMessageParamManager_Set::cloneAllMessageParam() {
    if (incoming.empty() || outgoing.empty())
        return;
    // Equal names are overwritten: with a=1 outgoing and a=2 incoming, 2 is sent. A script that
    // wants its own value must set it after cloning.
    for (const auto& [name, value] : incoming.back())
        outgoing.back()[name] = value;
}

namespace {

VeskMessageParamManager_Set& parameters() { return VeskMessageParamManager_Set::getInstance(); }

void r_SetMessageParam(std::string name, Kelm::TinyBinary value) { parameters().setMessageParam(name, value); }
Kelm::TinyBinary r_GetMessageParam(std::string name) { return parameters().getMessageParam(name); }
bool r_HasMessageParam(std::string name) { return parameters().findMessageParam(name) != nullptr; }
void r_CloneAllMessageParam() { parameters().cloneAllMessageParam(); }

// The hints have no use for the list that comes with the events of other areas.
void r_SendMessageToHint(int id, std::vector<Kelm::TinyBinary>) {
    tellScripts(EvHintCustomEventIdMsg(id), parameters().getCurBackList());
}
void r_SendMessageToHintDelay(int delay, int id, std::vector<Kelm::TinyBinary>) {
    // The parameters are copied now, because the outgoing list of this delivery will be gone when
    // the task runs.
    VeskGame::get().queueTask(std::chrono::milliseconds(delay), [id, params = parameters().getCurBackList()] {
        tellScripts(EvHintCustomEventIdMsg(id), params);
    });
}

}

const ScriptTable parameterFunctions{
    everySpace,
    {
        SCRIPT_FN(SetMessageParam),
        SCRIPT_FN(GetMessageParam),
        SCRIPT_FN(HasMessageParam),
        SCRIPT_FN(CloneAllMessageParam),
    },
};

const ScriptTable hintFunctions{
    spaces(0, 4, 10),
    {
        SCRIPT_FN(SendMessageToHint),
        SCRIPT_FN(SendMessageToHintDelay),
    },
};
