// How scripts steer their deferred commands and timers, find out who called them, and write to the log.
#include "framework/log/frame_log.h"
#include "framework/log/log.h"
#include "launch/login_config.h"
#include "model/session/client_customs_set.h"
#include "model/trace_log.h"
#include "script/spaces/lua_controller.h"
#include "script/timers/wob_timer_set.h"
#include "scriptapi/commands.h"
#include "scriptapi/functions.h"

using Kelm::TinyBinary;
using Queue = DelayTaskGroupManage;

namespace {

// Deferred commands

void r_SetQueuePRI(std::string tag) { GCommandPRIString = std::move(tag); }
// Works on the tag it is given and not on the one SetQueuePRI stored last, so a script can clean
// up a tag that isn't current.
void r_CleanupQueuePRI(std::string tag) { Queue::getInstance().CleanupQueuePRI(tag); }
void r_CleanupAllCompetitionTask() { Queue::getInstance().CleanupQueueHandle(competitionEffectGroup); }

// Either pointer may be null. A trigger "Open" in the space "City" gives "Open[City]", and without
// both it reads "<Unknown Trigger><Unknown Space>", with no square brackets.
std::string describe(const VeskSpace* space, const VeskTrigger* trigger) {
    return (trigger ? trigger->getName().c_str() : std::string("<Unknown Trigger>")) +
           (space ? std::string("[") + space->getName().c_str() + "]" : "<Unknown Space>");
}

std::vector<std::string> r_getCurrentTriggerStack() { // the innermost first
    const auto& stack = CLuaController::getGlobalControler().getTriggerStack();
    // The newest trigger lies at the back of the stack, so walking backwards puts it first in the
    // answer.
    std::vector<std::string> texts;
    for (auto running = stack.rbegin(); running != stack.rend(); ++running)
        texts.push_back(describe(running->space, running->trigger));
    return texts;
}

// Empty text means that no deferred command is being run right now. A running one whose origin is
// unknown still gives the placeholders from describe.
std::string r_getCurrentTaskSourceTrigger() {
    const FDelayTask* task = Queue::getInstance().getTickingTask();
    return task ? describe(task->getContextSpace(), task->getContextTrigger()) : "";
}

// Data that the server keeps for the scripts

std::vector<TinyBinary> r_GetAssistantCustomData(int key, int id) {
    // Looks only at data that is already loaded. Data that isn't loaded and an id that isn't in it
    // both answer an empty list. The key is cut to 8 bits and the id to 16, so a key of 257 means
    // the same as 1.
    const BinaryParamSet* data = ClientCustoms_Set::getInstance().getLoadedCustomData(u8(key));
    const Proto::BinaryParam* param = data ? data->findParam(u16(id)) : nullptr;
    return param ? param->values : std::vector<TinyBinary>();
}

// Changes the loaded data and leaves the sending to CommitAssistantCustomData, so a script can set
// several ids and commit once. Without loaded data the call does nothing.
void r_SetAssistantCustomData(int key, int id, std::vector<TinyBinary> list) {
    BinaryParamSet* data = ClientCustoms_Set::getInstance().getLoadedCustomData(u8(key));
    if (!data)
        return;
    // An empty list removes the entry instead of storing it. GetAssistantCustomData answers an
    // empty list for a missing id anyway, so readers see no difference.
    if (list.empty())
        data->eraseParam(u16(id));
    else
        data->replaceParam({u16(id), std::move(list)});
}

void r_CommitAssistantCustomData(int key) { ClientCustoms_Set::getInstance().commmitCustomDataToServer(u8(key)); }

// Log

void r_CommonLog(std::string text) {
    // The switch is asked at each call, so turning it on or off takes effect with the next text.
    if (getLoginInfo().enableCommonLog)
        forceLogOverToLevel(text, {}, Kelm::OFF_LOG_LEVEL);
}

// Even with a delay of 0 the text is written when the queue reaches the command, not during this
// call. The text moves into the command, which therefore owns it until then.
void r_CommonLogIntoTaskArray(std::string text) { // in the order of the other commands
    queueCommand(
        "CommonLogIntoTaskArray", 0, [text = std::move(text)] { doTraceLog(text); }, FCommandTask::End::nextTick);
}

}

// The timer and acceleration entries bind class methods directly, without a wrapper here, so a
// changed signature there reaches the scripts. SetCurTimerPeriod is bound to a method of another
// name.
const ScriptTable taskFunctions{
    everySpace,
    {
        SCRIPT_FN(SetQueuePRI),
        SCRIPT_FN(CleanupQueuePRI),
        SCRIPT_FN(CleanupAllCompetitionTask),
        script<"SetCompetitionAccelerate", on<&Queue::setCurCompetitionAccelerate>>(),
        script<"GetCompetitionAccelerate", on<&Queue::getCompetitionAccelerateMultiplyValue>>(),
        SCRIPT_FN(getCurrentTriggerStack),
        SCRIPT_FN(getCurrentTaskSourceTrigger),

        script<"StartOneTimer", on<&WobTimer_Set::StartOneTimer>>(),
        script<"CloseOneTimer", on<&WobTimer_Set::CloseOneTimer>>(),
        script<"TimeIsExist", on<&WobTimer_Set::TimeIsExist>>(),
        script<"GetTimerLeftTime", on<&WobTimer_Set::GetTimerLeftTime>>(),
        script<"GetCurTimerName", on<&WobTimer_Set::GetCurTimerName>>(),
        script<"SetCurTimerPeriod", on<&WobTimer_Set::SetTimerPeriod>>(),
        script<"SetTimerTotalTime", on<&WobTimer_Set::SetTimerTotalTime>>(),
        script<"SetTimerMatureEventId", on<&WobTimer_Set::SetTimerMatureEventId>>(),
        script<"SetTimerProcessAtTimePoint", on<&WobTimer_Set::SetTimerProcessAtTimePoint>>(),
        script<"SetTimerCustomData", on<&WobTimer_Set::SetTimerCustomData>>(),
        script<"GetTimerCustomData", on<&WobTimer_Set::getTimerCustomData>>(),

        SCRIPT_FN(GetAssistantCustomData),
        SCRIPT_FN(SetAssistantCustomData),
        SCRIPT_FN(CommitAssistantCustomData),
        SCRIPT_FN(CommonLog),
        SCRIPT_FN(CommonLogIntoTaskArray),
    },
};
