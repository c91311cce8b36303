#include "anim/armature/kx_armature_animation.h"

#include "engine/base/log.h"

#include <cmath>
#include <utility>

KxArmatureAnimation::KxArmatureAnimation(std::shared_ptr<const KxArmatureData> bones,
                                         std::shared_ptr<const KxArmatureAniData> data, float secondsPerFrame)
    : bones(std::move(bones)),
      data(std::move(data)),
      tweens(this->bones->size()),
      secondsPerFrame(secondsPerFrame) {}

void KxArmatureAnimation::playTo(std::string_view name, KxPlay play) {
    using Kind = KxProcessBase::Kind;
    const KxBoneAniData* movement = data->getAnimation(name);
    if (!movement)
        return;
    movementId = name;
    loops = play.loop;
    if (play.durationTo < 0)
        play.durationTo = movement->durationTo;
    if (play.durationTween < 0)
        play.durationTween = movement->durationTween;

    const Kind kind = movement->duration == 1 ? Kind::pose : play.loop ? Kind::loop : Kind::once;
    process.play({kind, play.durationTo, play.durationTween, play.count});
    for (std::size_t i = 0; i < tweens.size(); ++i) {
        const auto list = movement->bones.find((*bones)[i].name);
        tweens[i].playTo(list == movement->bones.end() ? nullptr : &list->second, play);
    }
    restoreSpeedIfAsked();
    restoresSpeed = play.restoreSpeed;
}

void KxArmatureAnimation::playToByCount(std::string_view movement, int count, bool restoreSpeed) {
    if (!data->getAnimation(movement))
        return engine::logFault("mBoneAniData can not be null");
    playTo(movement, {.loop = true, .count = count, .restoreSpeed = restoreSpeed});
}

std::string_view KxArmatureAnimation::getPlayingAniID() const {
    return process.isComplete() ? std::string_view() : movementId;
}

void KxArmatureAnimation::setPaused(bool paused) {
    process.paused = paused;
    for (KxTween& tween : tweens)
        tween.process.paused = paused;
}

void KxArmatureAnimation::stop() {
    process.stop();
    for (KxTween& tween : tweens)
        tween.process.stop();
}

void KxArmatureAnimation::setAnimationAcceleration(float newSpeed) {
    if (std::isfinite(newSpeed))
        savedSpeed = std::exchange(speed, newSpeed);
}

void KxArmatureAnimation::restoreSpeedIfAsked() {
    if (std::exchange(restoresSpeed, false))
        returnOriginallySpeed();
}

void KxArmatureAnimation::setAnimationScale(float scale, std::string_view bone) {
    if (!std::isfinite(scale))
        return;
    if (bone.empty())
        process.scale = scale;
    for (std::size_t i = 0; i < tweens.size(); ++i)
        if (bone.empty() || bone == (*bones)[i].name)
            tweens[i].process.scale = scale;
}

void KxArmatureAnimation::update(float seconds) {
    using Step = KxProcessBase::Step;
    if (process.isStuck())
        return engine::logLine("mTotalFrames is zero!");
    const double frames = double(seconds) / secondsPerFrame * speed;
    for (KxTween& tween : tweens)
        tween.update(frames);

    switch (process.advance(frames)) {
    case Step::start:
        if (!loops)
            engine::logLine("currentPercent : %f", process.share());
        return report("start");
    case Step::loopComplete:
        return report("loopComplete");
    case Step::complete:
        restoreSpeedIfAsked();
        return report("complete");
    default:
        return;
    }
}

void KxArmatureAnimation::report(std::string_view event) {
    if (const auto call = listener) // it may replace both itself and the movement
        call(event, std::string(movementId));
}
