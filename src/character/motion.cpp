#include "character/motion.h"

#include "character/json.h"
#include "character/keys.h"
#include "character/model.h"
#include "engine/scene/stage.h"

#include <climits>
#include <cmath>

namespace character {

namespace {

float eased(float share) { return share * share * (3 - 2 * share); }

// 0 at the outer end of a fade, 1 from its inner end on.
float fade(Milliseconds distance, int length) {
    return length <= 0 ? 1 : eased(std::clamp(float(distance) / float(length), 0.0f, 1.0f));
}

}

Milliseconds now() { return engine::Stage::get().milliseconds(); }

std::shared_ptr<Motion> Motion::load(std::string_view bytes, const std::string& file) {
    auto motion = std::make_shared<Motion>();
    const auto read = [&](const Json& json) {
        require(json["format"].toString() == "motion 1", "its \"format\" isn't \"motion 1\"");
        motion->length = int(readNumber(json["length"], "length"));
        require(motion->length >= 1, "\"length\" is less than 1");
        motion->smooth = json["smooth"].isTrue();
        for (const Json& member : readMembers(json["curves"], "curves")) {
            Curve curve{member.key(), {}};
            for (const Json& pair : readList(member, "curves")) {
                const Key key{readNumber(pair[0], "curves"), readNumber(pair[1], "curves")};
                require(curve.keys.empty() || curve.keys.back().at < key.at, "the times of a curve don't ascend");
                curve.keys.push_back(key);
            }
            require(!curve.keys.empty(), "a curve is empty");
            motion->curves.push_back(std::move(curve));
        }
    };
    return readDocument(bytes, file, "motion", read) ? motion : nullptr;
}

void Motion::updateParamExe(Model& model, Milliseconds inPass, float weight) const {
    for (const Curve& curve : curves) {
        const auto [from, to, share] = between(curve.keys, float(inPass));
        model.setParamFloat(curve.parameter, std::lerp(from.value, to.value, smooth ? eased(share) : share), weight);
    }
}

int MotionQueue::startMotion(std::shared_ptr<const AMotion> motion, Milliseconds time) {
    for (Entry& entry : entries) {
        const Milliseconds faded = time + std::max(entry.playback.fadeOut, 0);
        entry.end = std::min(entry.end.value_or(faded), faded);
    }
    std::erase_if(entries, [&](const Entry& entry) { return *entry.end <= time; });
    if (constexpr std::size_t mostAtOnce = 16; entries.size() == mostAtOnce)
        entries.erase(entries.begin());

    Entry entry{motion, motion->playback, time, {}};
    if (const auto pass = motion->passMsec(); pass && !entry.playback.loop)
        entry.end = time + *pass;
    entries.push_back(std::move(entry));
    return lastNumber = lastNumber % INT_MAX + 1;
}

bool MotionQueue::updateParam(Model& model, Milliseconds time) {
    const bool applied = !entries.empty();
    for (const Entry& entry : entries) {
        // One that has ended since the last frame is applied as it ended, so that its last pose is reached.
        const Milliseconds until = std::min(time, entry.end.value_or(time)), played = until - entry.start;
        const Playback& playback = entry.playback;
        const auto pass = entry.motion->passMsec();
        const Milliseconds inPass = pass && playback.loop ? played % *pass : played;
        const float in = fade(playback.loopFadeIn ? inPass : played, playback.fadeIn);
        const float out = entry.end ? fade(*entry.end - until, playback.fadeOut) : 1;
        entry.motion->updateParamExe(model, inPass, playback.weight * in * out);
    }
    std::erase_if(entries, [&](const Entry& entry) { return entry.end && *entry.end <= time; });
    return applied;
}

}
