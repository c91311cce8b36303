// What guides the player: hints and the loud chat, the tutorial, and the modules that scripts call.
#include "bindings/binary_param_set.h"
#include "model/guide/hint_set.h"
#include "model/guide/invoke_set.h"
#include "model/guide/novice_set.h"
#include "scriptapi/functions.h"
#include "scriptapi/game/ids.h"

using Kelm::TinyBinary;

namespace {

using InvokeResult = std::tuple<BinaryParamSet, bool>; // what the module returns, and whether the call was valid

// Caller and module meet in this one object: the functions below that name no module act on
// whichever one it holds as current.
Invoke_Set& modules() { return Invoke_Set::getInstance(); }

// The caller

InvokeResult r_runInvokeModule(int moduleId, BinaryParamSet params) {
    // Filled by runSingleModule through its last argument, so it has to exist before the call.
    BinaryParamSet returns;
    const bool valid = modules().runSingleModule(moduleId, params, returns);
    // Both parts are returned in either case. A script has to look at the flag first, as an
    // invalid call can still come with returned values.
    return {std::move(returns), valid};
}

// The client has no custom instances.
InvokeResult r_runInvokeCustomInstance(int, BinaryParamSet) { return {}; }
void r_directRunInvokeCustomInstance(int) {}

// The module

bool r_isCurrentInvokeHaveParam(int key) { return modules().findCurrentModuleParam(u16(key)); }

// A missing key and a key without values both give an empty list; r_isCurrentInvokeHaveParam tells
// them apart.
std::vector<TinyBinary> r_getCurrentInvokeParams(int key) {
    const Proto::BinaryParam* param = modules().findCurrentModuleParam(u16(key));
    return param ? param->values : std::vector<TinyBinary>();
}

TinyBinary r_getCurrentInvokeParamPrimary(int key) {
    const Proto::BinaryParam* param = modules().findCurrentModuleParam(u16(key));
    // Both tests are needed: the key may be missing, and front() is undefined on an empty list.
    // Either case gives a default TinyBinary. With the values 4, 5 the result is 4.
    return param && !param->values.empty() ? param->values.front() : TinyBinary();
}

// Scripts can only report failure; there is no counterpart here that sets the result back to true.
void r_setCurrentInvokeValidityFailure() { modules().setCurrentModuleValidityResult(false); }

void r_setCurrentInvokeReturnKey(int key, std::vector<TinyBinary> values) {
    modules().setCurrentModuleReturnValueKey({u16(key), std::move(values)});
}

// Wraps the value in a list of one, which is the form that r_getCurrentInvokeParamPrimary unpacks
// on the reading side.
void r_setCurrentInvokeReturnKeyPrimary(int key, TinyBinary value) { r_setCurrentInvokeReturnKey(key, {value}); }

}

// The calls that run a module are open to every space, while the functions for use inside a module
// are in invokeFunctions. StartNovice is bound as deferred, so a script should not count on its
// effect in the very next step.
const ScriptTable guideFunctions{
    everySpace,
    {
        script<"SetErrorHint", on<&Hint_Set::processErrorhint>>(),

        script<"GetNoviceFinished", on<&Novice_Set::getNoviceFinished>>(),
        script<"GetNoviceStepFinished", on<&Novice_Set::getNoviceStepFinished>>(),
        script<"GetNoviceStepIsProcessing", on<&Novice_Set::getNoviceStepIsProcessing>>(),
        deferred<"StartNovice", &Novice_Set::startNovice>(),
        script<"SetNoviceBegin", on<&Novice_Set::setNoviceBegin>>(),
        script<"SetNoviceFinished", on<&Novice_Set::setNoviceFinished>>(),
        script<"ClearNoviceInfo", on<&Novice_Set::clearNoviceInfo>>(),

        SCRIPT_FN(runInvokeModule),
        SCRIPT_FN(runInvokeCustomInstance),
        SCRIPT_FN(directRunInvokeCustomInstance),
    },
};

// Binds the same method as SetErrorHint, but through deferred, so a change to processErrorhint
// affects both.
const ScriptTable laterHintFunctions{
    spaces(0, 3, 10),
    {deferred<"SetErrorHintDelay", &Hint_Set::processErrorhint>()},
};

// The getters take the hint from Hint_Set, so they show what it holds at the time of the call, not
// the hint a script has just passed in.
const ScriptTable shownHintFunctions{
    spaces(0, 4, 10),
    {
        script<"GetCurErrorHintStr", on<&Hint_Set::getHintText>>(),
        script<"GetCurHintTitle", on<&Hint_Set::getHintTitle>>(),
        script<"GetHintSourcePlayerID", on<&Hint_Set::getHintSourcePlayerID>>(),
        script<"BroadcastLoudWithType", withIds<&Hint_Set::LoudChat_Req>>(),
        script<"LoadLoudQueueStatus", withIds<&Hint_Set::LoudQueueCount_Req>>(),
        script<"GetCurLoudCount", withIds<&Hint_Set::getLoudValue>>(),
    },
};

// Bound to a single space, because these functions make sense only while a module is current.
const ScriptTable invokeFunctions{
    spaces(10),
    {
        SCRIPT_FN(isCurrentInvokeHaveParam),
        SCRIPT_FN(getCurrentInvokeParams),
        SCRIPT_FN(getCurrentInvokeParamPrimary),
        SCRIPT_FN(setCurrentInvokeValidityFailure),
        script<"setCurrentInvokeReturn", on<&Invoke_Set::setCurrentModuleReturnValue>>(),
        SCRIPT_FN(setCurrentInvokeReturnKey),
        SCRIPT_FN(setCurrentInvokeReturnKeyPrimary),
        script<"delCurrentInvokeReturnKey", withIds<&Invoke_Set::clearCurrentModuleReturnValueKey>>(),
    },
};
