/*
 * Turns loaded bytes into a model with its motions, expressions and hair, and rebuilds the model's
 * parameters in update(). A request to play goes from group and index to a file name in the
 * settings, from there to the preloaded motion, and then into the main queue or a layer, as its
 * priority allows. Each frame the main motion works on the restored parameters and its result is
 * saved; whatever comes later is laid on top of that and is gone with the next restoring. The
 * settings have to be loaded before motions can be found, and the model before its textures.
 */
#include "anim/live2d/l2d_module.h"

#include "engine/base/log.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

using character::Milliseconds;
using character::Motion;

namespace {

constexpr std::string_view controllerX = "PARAM_PHYSICAL_CONTROLLER_X", controllerY = "PARAM_PHYSICAL_CONTROLLER_Y";

}

// An equal priority is refused as well: while 2 plays, another 2 gets false and 3 gets true. With
// nothing playing or reserved both marks are 0, so 1 is the lowest that can be reserved.
bool L2DMotionManager::reserveMotion(int priority) {
    if (priority <= reservePriority || priority <= currentPriority)
        return false;
    reservePriority = priority;
    return true;
}

int L2DMotionManager::startMotionPrio(std::shared_ptr<const character::AMotion> motion, int priority,
                                      Milliseconds now) {
    // The start redeems its own reservation. One of another priority stays and goes on holding
    // back whatever isn't above it.
    if (priority == reservePriority)
        reservePriority = 0;
    currentPriority = priority;
    return startMotion(std::move(motion), now);
}

bool L2DMotionManager::updateParam(character::Model& model, Milliseconds now) {
    const bool applied = MotionQueue::updateParam(model, now);
    // Asked after the update, so a motion that ends in this very frame frees the queue for lower
    // priorities at once.
    if (isFinished())
        currentPriority = 0;
    return applied;
}

// Divides by the w of the node's origin, so that the result is flat and needs no perspective
// division: with s = 2 a shift of 1 becomes 0.5. The second column changes its sign because y runs
// downwards on the canvas. The other elements stay as in the identity matrix, and s must not be 0.
void ZelL2dModelMatix::reset(const glm::mat4& nodeToClip) {
    const float s = nodeToClip[3][3]; // the distance of the eye: 0.8640625 heights of the window
    for (int row = 0; row < 2; ++row) {
        elements[0][row] = nodeToClip[0][row] / s;
        elements[1][row] = nodeToClip[1][row] / -s;
        elements[3][row] = nodeToClip[3][row] / s;
    }
}

// Loading

bool L2DModule::loadModelSetting(std::string_view bytes, const std::string& file) {
    const auto read = ModelSetting::read(bytes, file);
    // Broken bytes leave empty settings behind, not those of the character before.
    setting = read.value_or(ModelSetting());
    return read.has_value();
}

void L2DModule::loadModelData(std::string_view bytes, const std::string& file) {
    model = character::Model::load(bytes, file);
}

// The texture goes to the model of this moment; without one it is dropped. A model loaded later
// needs its textures set again.
void L2DModule::loadModelTexture(std::size_t slot, engine::Ref<engine::Texture> texture) {
    if (model)
        model->setTexture(slot, std::move(texture));
}

void L2DModule::releaseExpressions() {
    // The queue is stopped along with the map, so that no expression plays on after its entry is
    // gone.
    expressionMotions.stopAllMotions();
    expressions.clear();
}

void L2DModule::loadExpression(const std::string& name, std::string_view bytes, const std::string& file) {
    expressions[name] = L2DExpressionMotion::loadJson(bytes, file);
}

void L2DModule::loadPhysics(std::string_view bytes, const std::string& file) {
    physics = L2DPhysics::load(bytes, file);
    // New hair has not settled yet, so the next update calms it and doesn't let it swing from its
    // starting position.
    physicsResetPending = true;
}

// The fade times come from the settings entry. Motions are kept by file, so when two entries name
// the same file, the one loaded later replaces the motion and its fade times. Broken bytes leave
// an earlier motion in place.
void L2DModule::preloadMotionGroup(const ModelSetting::Motion& entry, std::string_view bytes, const std::string& file) {
    const auto motion = Motion::load(bytes, file);
    if (!motion)
        return;
    motion->playback.fadeIn = entry.fadeIn;
    motion->playback.fadeOut = entry.fadeOut;
    motions[entry.file] = motion;
}

engine::Vec2 L2DModule::getCanvasSize() const { return model ? model->canvasSize() : engine::Vec2(0); }

// Motions

std::shared_ptr<Motion> L2DModule::findMotion(std::string_view group, std::size_t index) const {
    // Two steps can fail, the entry in the settings and the motion loaded for its file; both give
    // null.
    const ModelSetting::Motion* entry = setting.findMotion(group, index);
    const auto found = entry ? motions.find(entry->file) : motions.end();
    return found == motions.end() ? nullptr : found->second;
}

int L2DModule::startMotion(const std::string& group, const MotionRequest& request) {
    // The name outlasts its motion: a group that has long finished is still turned away here,
    // unless force is set or another group has started since.
    if (!request.force && group == currentMotionName)
        return 0;
    // Looked up before a queue is reserved, because reserving can stop everything or add a layer,
    // and a missing motion must do neither.
    const auto motion = findMotion(group, request.index);
    if (!motion)
        return -1;
    L2DMotionManager* queue = request.layered ? reserveLayer(request.priority) : reserveMain(request.priority);
    if (!queue)
        return -1;

    // The motion object is shared by every start of its file, so each start writes these values
    // anew; otherwise those of an earlier request would remain. The main motion takes full weight
    // whatever the request says.
    motion->playback.loop = request.loop;
    motion->playback.loopFadeIn = request.loopFadeIn;
    motion->playback.weight = request.layered ? std::clamp(request.weight, 0.0f, 1.0f) : 1;
    currentMotionName = group;
    return queue->startMotionPrio(motion, request.priority, character::now());
}

// A priority below 0 clears the main queue and the layers and then needs no reservation. Any other
// has to win one, which startMotionPrio redeems right afterwards.
L2DMotionManager* L2DModule::reserveMain(int priority) {
    if (priority < 0)
        stopAllMotions();
    return priority < 0 || mainMotions.reserveMotion(priority) ? &mainMotions : nullptr;
}

// Compares with the highest priority among the main queue and the layers. If the main motion has 1
// and a layer 2, then 3 opens a new layer, 2 goes into the existing one and 1 is refused. When the
// main queue is the highest, an equal priority lands there. The pointer holds until layerMotions
// changes, so it has to be used at once.
L2DMotionManager* L2DModule::reserveLayer(int priority) {
    L2DMotionManager* top = &mainMotions;
    for (L2DMotionManager& layer : layerMotions)
        if (layer.getCurrentPriority() > top->getCurrentPriority())
            top = &layer;
    if (priority > top->getCurrentPriority())
        return &layerMotions.emplace_back();
    return priority == top->getCurrentPriority() ? top : nullptr;
}

void L2DModule::stopMotionWithPriority(int priority) {
    // Picks the first layer with that priority; if there is none, nothing happens. The stopped
    // layer stays in the list until applyMotions finds it finished.
    const auto layer = std::ranges::find(layerMotions, priority, &L2DMotionManager::getCurrentPriority);
    if (priority == -1)
        mainMotions.stopAllMotions();
    else if (layer != layerMotions.end())
        layer->stopAllMotions();
}

void L2DModule::stopAllMotions() {
    mainMotions.stopAllMotions();
    layerMotions.clear();
}

int L2DModule::getMotionDurationMsec(std::string_view group) const {
    const auto motion = findMotion(group, 0);
    return motion ? *motion->passMsec() : 0;
}

int L2DModule::getMotionDuration(std::string_view bytes, const std::string& file) {
    const auto motion = Motion::load(bytes, file);
    return motion ? *motion->passMsec() : 0;
}

// Face and hair

void L2DModule::runExpression(const std::string& name, bool useDefaultFade, int fadeIn, int fadeOut) {
    // A character without expressions ignores the request silently; the log line is for a wrong
    // name among existing ones.
    if (expressions.empty())
        return;
    const auto found = expressions.find(name);
    if (found == expressions.end())
        return engine::logLine("expression[%s] is null ", name.c_str());

    QorMotion& expression = *found->second;
    if (useDefaultFade) {
        expression.useDefaultFadeInOut();
    } else {
        expression.setFadeIn(fadeIn);
        expression.setFadeOut(fadeOut);
    }
    expressionMotions.startMotion(found->second, character::now());
}

int L2DModule::startTempMotion(std::string_view bytes, const std::string& file) {
    // The old lip motion ends even if the new bytes turn out broken, and the length then reads 0.
    tempMotions.stopAllMotions();
    const auto motion = Motion::load(bytes, file);
    lipSyncMsec = motion ? *motion->passMsec() : 0;
    if (!motion)
        return 0;
    motion->playback = {.fadeIn = 0, .fadeOut = 0};
    return tempMotions.startMotion(motion, character::now());
}

void L2DModule::setEyeBlinkOn(bool on) {
    // Switching on what is already on must not replace the blinker, or its running pause would
    // start over.
    if (on == eyeBlink.has_value())
        return;
    eyeBlink = on ? std::optional(L2DEyeBlink()) : std::nullopt;
    // The blink may have been cut off halfway, so the eyes are opened by hand.
    if (!on && model)
        L2DEyeBlink::setEyes(*model, 1);
}

void L2DModule::setPhysicsEnable(bool on) {
    if (on == physicsEnabled)
        return;
    physicsEnabled = on;
    physicsResetPending = true;
    // Once physics is off, update() no longer adds the wind, so what it left in the controllers is
    // taken back.
    if (!on && model) {
        model->setParamFloat(controllerX, 0);
        model->setParamFloat(controllerY, 0);
    }
}

// Each frame

void L2DModule::update() {
    // Read and cleared in one step, so one request calms the hair for one frame.
    const bool resetPhysics = std::exchange(physicsResetPending, false);
    if (!model)
        return;
    const Milliseconds now = character::now();
    // The order matters: applyMotions restores the saved parameters and would wipe out breath and
    // drag if it came later, and the hair has to see the final angles of the head.
    applyMotions(now);
    applyBreathAndDrag(now);
    if (physicsEnabled) {
        model->addToParamFloat(controllerX, physicalController.x);
        model->addToParamFloat(controllerY, physicalController.y);
        if (resetPhysics)
            physics.clamParam(*model, now, 0.6f);
        else
            physics.updateParam(*model, now);
    }
    model->update();
    if (!physicsEnabled)
        physics.clamParam(*model, now, 0.2f); // unseen, it keeps up with the head for when it is switched on
}

void L2DModule::applyMotions(Milliseconds now) {
    // Goes back to what was saved last frame. Without this the additions would pile up: a drag of
    // 1 adds 30 to the head angle, which would make 60 after two frames.
    model->loadParam();
    const bool moved = mainMotions.updateParam(*model, now);
    model->saveParam();
    // Blinking comes after saveParam, so half-closed eyes don't get into the saved state. It rests
    // while a main motion moves the model, as that may move the eyes itself.
    if (!moved && eyeBlink)
        eyeBlink->setParam(*model, now);

    // Removes at most one finished layer a frame; the next one goes a frame later. The rest keep
    // their order, and so the order in which they are applied.
    if (const auto done = std::ranges::find_if(layerMotions, [](const auto& layer) { return layer.isFinished(); });
        done != layerMotions.end())
        layerMotions.erase(done);
    for (L2DMotionManager& layer : layerMotions)
        layer.updateParam(*model, now);
    expressionMotions.updateParam(*model, now);
    tempMotions.updateParam(*model, now);
}

void L2DModule::applyBreathAndDrag(Milliseconds now) {
    if (breathOn) {
        // One breath takes breathDuration seconds, which must not be 0. With 3 seconds, the value
        // is 1 at 750 ms and 0 at 2250 ms. The division is done in double, because a large clock
        // value would lose its milliseconds in a float.
        const double turns = double(now) / 1000 / breathDuration;
        model->setParamFloat("PARAM_BREATH", float(std::sin(2 * std::numbers::pi * turns)) * 0.5f + 0.5f);
    }
    // Added to what the motions set: a drag of 0.5 turns the head by 15 and the body by 5.
    model->addToParamFloat("PARAM_ANGLE_X", drag.x * 30);
    model->addToParamFloat("PARAM_ANGLE_Y", drag.y * 30);
    model->addToParamFloat("PARAM_BODY_ANGLE_X", drag.x * 10);
    model->addToParamFloat("PARAM_EYE_BALL_X", drag.x);
    model->addToParamFloat("PARAM_EYE_BALL_Y", drag.y);
}

void L2DModule::draw(engine::Canvas& canvas) const {
    if (model)
        model->draw(canvas, modelMatrix.elements);
}
