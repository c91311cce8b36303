// Armatures, as the scripts make and move them. Actions are the rows of Config::charAction, which name
// movements.
#include "scriptapi/commands.h"
#include "scriptapi/functions.h"
#include "tables/animation.h"
#include "ui/figures/armature_commands.h"

using Name = UIManager::Name;

namespace {

// Takes the movement's own name, so no row of the action table is needed. The options not given
// here keep their defaults.
void r_PlayTo(Name name, Name movement, bool loop) { playTo(name, movement, {.loop = loop}); }

// The three commands that play an action by its id meet here and differ just in their options.
void playAction(Name name, int actionId, const MovementOptions& options) {
    // An id without a row does nothing, so the command has no effect on the armature. A negative
    // id turns into a large unsigned one: -1 looks for row 4294967295.
    if (const auto action = charActionReader::getInstance().getItem(u32(actionId)))
        playTo(name, action->actionName, options);
}
void r_PlayArmatureAction(Name name, int actionId, bool loop) { playAction(name, actionId, {.loop = loop}); }
// Differs from r_PlayArmatureAction in restart alone, which is turned off here.
void r_PlayArmatureActionNotReplaceSameAction(Name name, int actionId, bool loop) {
    playAction(name, actionId, {.loop = loop, .restart = false});
}
// The unnamed bool is ignored, but it has to stay, because the arguments after it are found by
// their place. Layered is set whatever the script passes.
void r_PlayArmatureActionWithPriority(Name name, int actionId, int priority, bool loop, bool restart, bool,
                                      Percent weight) {
    playAction(name, actionId,
               {.loop = loop, .restart = restart, .priority = priority, .layered = true, .weight = weight});
}

// This command and the next share one function. The last argument is their sole difference: true
// here, false for the one that doesn't replace the same action.
void r_SetArmatureAnimation(Name name, int durationMs, int actionId, int passes, bool restoreSpeed) {
    playArmatureAnimation(name, durationMs, actionId, passes, restoreSpeed, true);
}
void r_SetArmatureAnimationNotReplaceSameAction(Name name, int durationMs, int actionId, int passes,
                                                bool restoreSpeed) {
    playArmatureAnimation(name, durationMs, actionId, passes, restoreSpeed, false);
}
void r_SetArmatureAnimationVelocity(Name name, Percent velocity) { setArmatureAnimationVelocity(name, velocity); }

int r_GetArmatureActionTimeWithModelId(int modelId, int actionId) {
    // The action's row supplies the movement's name, which is then looked up for the model, so no
    // armature has to be named. An unknown action has a time of 0.
    const auto action = charActionReader::getInstance().getItem(u32(actionId));
    return action ? getArmatureTimeWithModelId(modelId, action->actionName) : 0;
}

}

// The names in quotes are what scripts call, and they needn't match the C++ names:
// GetArmatureActionTime is GetArmatureTime here. A function that returns a value to the script,
// such as r_GetArmatureActionTimeWithModelId, is registered directly and not as a deferred
// command.
const ScriptTable armatureFunctions{
    spaces(0, 3, 10),
    {
        deferred<"CreateArmature", &createArmature>(),
        DEFERRED(PlayTo),
        DEFERRED(PlayArmatureAction),
        DEFERRED(PlayArmatureActionNotReplaceSameAction),
        DEFERRED(PlayArmatureActionWithPriority),
        DEFERRED(SetArmatureAnimation),
        DEFERRED(SetArmatureAnimationNotReplaceSameAction),
        DEFERRED(SetArmatureAnimationVelocity),
        deferred<"AttachUIToBone", &attachUIToBone>(),
        deferred<"AttachUINodeToBoneAndPoint", &attachUINodeToBoneAndPoint>(),

        script<"GetArmatureActionTime", &GetArmatureTime>(),
        SCRIPT_FN(GetArmatureActionTimeWithModelId),
        script<"GetArmatureBone", &getArmatureBone>(),
    },
};
