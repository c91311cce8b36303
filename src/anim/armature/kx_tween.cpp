#include "anim/armature/kx_tween.h"

#include "framework/numbers.h"

#include <algorithm>
#include <cmath>
#include <numbers>

// Phases

void KxProcessBase::play(const Plan& newPlan) {
    plan = newPlan;
    if (plan.kind == Kind::loop)
        plan.pass = std::max(plan.pass, 1);
    complete = paused = passing = false;
    current = passes = done = 0;
}

KxProcessBase::Step KxProcessBase::advance(double frames) {
    if (complete || paused || isStuck())
        return Step::none;
    current += std::max(0.0, frames * scale);
    const int length = passing ? plan.pass : plan.transition;
    if (current < length) {
        done = float(current / length);
        return Step::within;
    }
    if (!passing)
        return beginPasses();

    passes += std::floor(current / length);
    if (plan.kind == Kind::once || (plan.count > 0 && passes >= plan.count))
        return finish();
    current = std::fmod(std::floor(current), length);
    done = 0;
    return Step::loopComplete;
}

KxProcessBase::Step KxProcessBase::beginPasses() {
    if (plan.kind == Kind::pose)
        return finish();
    passing = true;
    if (plan.kind == Kind::once) {
        if (current >= plan.pass)
            return finish();
        done = float(current / plan.pass);
    } else if (plan.delay != 0) {
        done = 1 - plan.delay;
        current = done * float(plan.pass);
    } else {
        done = 0;
        current = std::fmod(std::floor(current), plan.transition);
    }
    return Step::start;
}

KxProcessBase::Step KxProcessBase::finish() {
    complete = true;
    done = 1;
    return Step::complete;
}

// Poses

namespace {

constexpr int easeOut = 1, easeInOut = 2;

float eased(float share, int easing) {
    constexpr float pi = std::numbers::pi_v<float>;
    if (easing == 0 || share >= 1)
        return share;
    if (easing == easeInOut)
        return (1 - std::cos(share * pi)) / 2;
    return easing > 0 ? std::sin(share * pi / 2) : 1 - std::cos(share * pi / 2);
}

KxPose between(const KxPose& from, const KxPose& to, float share) {
    if (share >= 1)
        return to;
    const auto mix = [&](auto member) { return from.*member + (to.*member - from.*member) * share; };
    return {.position = mix(&KxPose::position),
            .skew = mix(&KxPose::skew),
            .scale = mix(&KxPose::scale),
            .rotation = mix(&KxPose::rotation),
            .alpha = mix(&KxPose::alpha),
            .visible = from.visible};
}

}

void KxTween::playTo(const KxFrameNodeList* newList, const KxPlay& play) {
    using Kind = KxProcessBase::Kind;
    list = newList;
    key = nullptr;
    if (!list || list->frames.empty()) {
        now.visible = false;
        return process.stop();
    }
    const Kind kind = list->frames.size() == 1 ? Kind::pose : play.loop ? Kind::loop : Kind::once;
    const int pass = truncateTo<int>(float(play.durationTween) * list->scale);
    process.play({kind, play.durationTo, pass, play.count, list->delay});
    length = list->frames.back().end - (play.loop ? 0 : 1); // only a loop goes on from the last key frame to the first
    easing = play.easing;

    const float share = seek(kind == Kind::loop && list->delay != 0 ? 1 - list->delay : 0);
    to = kind == Kind::pose ? list->frames.front().pose : between(from, to, share);
    now.rotation = std::fmod(std::trunc(now.rotation), 360.0f);
    from = now;
    key = nullptr;
}

void KxTween::update(double frames) {
    if (process.advance(frames) == KxProcessBase::Step::none)
        return;
    const float share = process.showsKeyFrames() ? seek(process.share()) : eased(process.share(), easeOut);
    now = between(from, to, share);
}

// What is equal in two key frames isn't animated between them: such a scale shows as 1, and such an alpha
// leaves the bone its own.
static void dropUnanimated(KxPose& from, KxPose& to) {
    const KxPose plain;
    const auto drop = [](float& a, float& b, float own) {
        if (a == b)
            a = b = own;
    };
    drop(from.scale.x, to.scale.x, plain.scale.x);
    drop(from.scale.y, to.scale.y, plain.scale.y);
    drop(from.alpha, to.alpha, plain.alpha);
}

// Makes the key frames around that place `from` and `to`, and answers the eased share between them.
float KxTween::seek(float shareOfPass) {
    const std::vector<KxFrameNode>& frames = list->frames;
    double place = float(length) * shareOfPass;
    if (!key || place <= key->start || place > key->end) {
        if (place >= frames.back().end)
            place = 0;
        const auto found = std::ranges::upper_bound(frames, place, {}, &KxFrameNode::end);
        key = &*found;
        from = key->pose;
        to = (found + 1 == frames.end() ? frames.front() : found[1]).pose;
        dropUnanimated(from, to);
    }
    return eased(float((place - key->start) / (key->end - key->start)), easing);
}
