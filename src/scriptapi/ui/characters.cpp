// The heads of role models, and what scripts do to animated characters alone.
#include "scriptapi/commands.h"
#include "scriptapi/functions.h"
#include "tables/animation.h"
#include "ui/figures/heads.h"
#include "ui/figures/live2d_sprite.h"
#include "ui/figures/zel_role_head_view.h"

using Name = const std::string&;

namespace {

// The one way from a name to a Live2D character for the functions below. They pass lambdas that
// capture by reference, so a call must be finished before the command returns.
template<class Call> void withHead(Name name, Call call) { UIManager::getInstance().with<Live2DSprite>(name, call); }

void r_SetLive2dPhysicsOn(Name name, bool on) {
    withHead(name, [&](Live2DSprite& head) { head.getL2DModule().setPhysicsEnable(on); });
}

void r_SetLive2dPhysicsAcceleration(Name name, Seconds time, Thousandths x, Thousandths y) {
    // The order changes here: the script gives the time first, the node takes it last.
    withHead(name, [&](Live2DSprite& head) { head.getLive2DNode().setPhysicsAcceleration({x.value, y.value}, time); });
}

void r_RunLive2dExpression(Name name, int expressionId, bool useDefaultFade, int fadeInMs, int fadeOutMs) {
    // The id is looked up before the widget, so an unknown expression leaves the character
    // untouched. The fade times go on in milliseconds, without conversion.
    if (const auto row = charExpressionReader::getInstance().getItem(u32(expressionId)))
        withHead(name, [&](Live2DSprite& head) {
            head.getLive2DNode().runExpression(row->expressionName, useDefaultFade, fadeInMs, fadeOutMs);
        });
}

// The fade times are those of the character's settings; the script only says whether each pass fades in.
void r_RunLive2dMotion(Name name, int actionId, int priority, int fadeIn, int) {
    // Uses the same action table as the armatures, so one action id can serve both. An unknown id
    // starts nothing.
    if (const auto row = charActionReader::getInstance().getItem(u32(actionId)))
        withHead(name, [&](Live2DSprite& head) {
            // Each motion started by this command loops and is forced; the script can't choose
            // otherwise. Any fadeIn but 0 counts as yes. The unnamed last argument is ignored and
            // merely keeps its place in the script's call.
            head.startMotion(row->actionName,
                             {.priority = priority, .loopFadeIn = fadeIn != 0, .loop = true, .force = true});
        });
}

void r_SetLive2dEyeBlinkEnable(Name name, bool on) {
    withHead(name, [&](Live2DSprite& head) { head.getL2DModule().setEyeBlinkOn(on); });
}

void r_SetLive2dDragUseLocalSpace(Name name, bool on, Percent scaleX, Percent scaleY, Thousandths x, Thousandths y) {
    // The scale and the offset matter only when the local space is switched on. Switching it off
    // ignores them, but the script has to pass them all the same.
    withHead(name, [&](Live2DSprite& head) {
        if (on)
            head.openUseLocalSpace({scaleX.value, scaleY.value}, {x.value, y.value});
        else
            head.closeUseLocalSpace();
    });
}

}

// Rows with onWidget reach a method of the widget's class directly. The DEFERRED ones need a
// function of their own, because they look up a row, convert values or work on a part inside the
// character.
const ScriptTable characterFunctions{
    spaces(0, 3, 10),
    {
        deferred<"CreateRoleHeadUINode", &createRoleHeadUINode>(),
        deferred<"CreateHeadRole2", &createRoleHeadUINode2>(),
        deferred<"SetRoleHeadModelPos", onWidget<&ZelRoleHeadView::setRoleHeadModelPos>>(),
        script<"GetVoiceTime", &UIManager::getVoiceTime>(),

        DEFERRED(SetLive2dPhysicsOn),
        DEFERRED(SetLive2dPhysicsAcceleration),
        DEFERRED(RunLive2dExpression),
        DEFERRED(RunLive2dMotion),
        deferred<"SetLive2dFaceDragEnable", onWidget<&Live2DSprite::enableFaceDrag>>(),
        DEFERRED(SetLive2dEyeBlinkEnable),
        DEFERRED(SetLive2dDragUseLocalSpace),
    },
};
