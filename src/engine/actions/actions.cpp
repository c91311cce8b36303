#include "engine/actions/actions.h"

#include "engine/pictures/progress_timer.h"

#include <algorithm>
#include <cmath>
#include <glm/vec3.hpp>

namespace engine {

// --- Changes of one value ---

// From what `get` answers at the start to what `aim` makes of it, through `set`.
template<class Get, class Aim, class Set> static Action change(float seconds, Get get, Aim aim, Set set) {
    return {.seconds = seconds, .start = [=](Node& node) -> Action::Step {
                const auto from = get(node);
                const decltype(from) to = aim(from);
                return [=, &node](float share) { set(node, share < 1 ? from + (to - from) * share : to); };
            }};
}

static Action backBy(Action action, std::function<Action()> reversed) {
    action.reversed = std::move(reversed);
    return action;
}

static Vec2 getScale(Node& node) { return node.scale(); }
static void setScale(Node& node, Vec2 scale) { node.setScale(scale); }
static Vec2 getSkew(Node& node) { return node.skew(); }
static void setSkew(Node& node, Vec2 degrees) { node.setSkew(degrees); }
static float getRotation(Node& node) { return node.rotation(); }
static void setRotation(Node& node, float degrees) { node.setRotation(degrees); }
static float getOpacity(Node& node) { return float(node.opacity()); }
static void setOpacity(Node& node, float opacity) { node.setOpacity(int(std::clamp(opacity, 0.0f, 255.0f))); }
static glm::vec3 getColor(Node& node) {
    const Color color = node.color();
    return {color.r, color.g, color.b};
}
static void setColor(Node& node, glm::vec3 color) {
    const auto whole = [](float part) { return std::uint8_t(std::clamp(part, 0.0f, 255.0f)); };
    node.setColor({whole(color.r), whole(color.g), whole(color.b), node.color().a});
}

Action rotateTo(float seconds, float degrees) {
    return {.seconds = seconds, .start = [=](Node& node) -> Action::Step {
                const float way = std::remainder(degrees - node.rotation(), 360.0f);
                return [=, &node](float share) { node.setRotation(degrees - way * (1 - share)); };
            }};
}

Action rotateBy(float seconds, float degrees) {
    return backBy(change(
                      seconds, getRotation, [=](float from) { return from + degrees; }, setRotation),
                  [=] { return rotateBy(seconds, -degrees); });
}

Action skewTo(float seconds, Vec2 degrees) {
    return change(
        seconds, getSkew, [=](Vec2) { return degrees; }, setSkew);
}

Action skewBy(float seconds, Vec2 degrees) {
    return backBy(change(
                      seconds, getSkew, [=](Vec2 from) { return from + degrees; }, setSkew),
                  [=] { return skewBy(seconds, -degrees); });
}

Action scaleTo(float seconds, Vec2 scale) {
    return change(
        seconds, getScale, [=](Vec2) { return scale; }, setScale);
}

Action scaleBy(float seconds, Vec2 factor) {
    const auto inverse = [](float f) { return f != 0 ? 1 / f : 1; }; // from nothing there is no way back
    return backBy(change(
                      seconds, getScale, [=](Vec2 from) { return from * factor; }, setScale),
                  [=] {
                      return scaleBy(seconds, {inverse(factor.x), inverse(factor.y)});
                  });
}

Action tintTo(float seconds, Color color) {
    return change(
        seconds, getColor, [=](glm::vec3) { return glm::vec3(color.r, color.g, color.b); }, setColor);
}

Action tintBy(float seconds, std::array<int, 3> delta) {
    const auto [r, g, b] = delta;
    return backBy(change(
                      seconds, getColor, [by = glm::vec3(r, g, b)](glm::vec3 from) { return from + by; }, setColor),
                  [seconds, back = std::array{-r, -g, -b}] { return tintBy(seconds, back); });
}

Action fadeTo(float seconds, int opacity) {
    return change(
        seconds, getOpacity, [=](float) { return float(opacity); }, setOpacity);
}

Action fadeIn(float seconds) {
    return backBy(change(
                      seconds, [](Node&) { return 0.0f; }, [](float) { return 255.0f; }, setOpacity),
                  [=] { return fadeOut(seconds); });
}

Action fadeOut(float seconds) {
    return backBy(change(
                      seconds, [](Node&) { return 255.0f; }, [](float) { return 0.0f; }, setOpacity),
                  [=] { return fadeIn(seconds); });
}

Action progress(float seconds, float from, float to) {
    const auto set = [](Node& node, float percentage) {
        if (auto* timer = dynamic_cast<ProgressTimer*>(&node))
            timer->percentage = percentage;
    };
    return backBy(change(
                      seconds, [=](Node&) { return from; }, [=](float) { return to; }, set),
                  [=] { return progress(seconds, to, from); });
}

Action playFrames(std::vector<Frame> frames, float secondsPerFrame) {
    if (frames.empty())
        return delay(0);
    const auto film = std::make_shared<const std::vector<Frame>>(std::move(frames));
    const auto start = [film](Node& node) -> Action::Step {
        auto* sprite = dynamic_cast<Sprite*>(&node);
        if (!sprite)
            return [](float) {};
        return [film, sprite, shown = film->size()](float share) mutable {
            constexpr float rounding = 1e-3f; // of a frame
            const auto now = std::min(std::size_t(share * film->size() + rounding), film->size() - 1);
            if (now != std::exchange(shown, now))
                sprite->setFrame((*film)[now]);
        };
    };
    return {.seconds = secondsPerFrame * film->size(), .start = start, .reversed = [=] {
                return playFrames({film->rbegin(), film->rend()}, secondsPerFrame);
            }};
}

// --- One after the other ---

Action delay(float seconds) {
    return {
        .seconds = seconds, .start = [](Node&) { return [](float) {}; }, .reversed = [=] { return delay(seconds); }};
}

static Action instant(std::function<void(Node&)> function) {
    return {.start = [=](Node& node) -> Action::Step {
                return [=, &node](float share) {
                    if (share >= 1)
                        function(node);
                };
            },
            .reversed = [=] { return instant(function); }};
}

Action call(std::function<void()> function) {
    return instant([function = std::move(function)](Node&) {
        if (function)
            function();
    });
}

Action removeSelf() {
    return instant([](Node& node) { node.remove(); });
}

namespace {

struct Sequence { // on its way through a node's parts
    using Parts = std::shared_ptr<const std::vector<Action>>;

    Sequence(Node& node, Parts parts) : node(node), parts(std::move(parts)), play(this->parts->front().start(node)) {}

    void step(float share, float seconds) {
        while (index < parts->size()) {
            const Action& part = (*parts)[index];
            if (!begun)
                play = part.start(node);
            begun = true;
            const float partShare = share < 1 && part.seconds > 0 ? (share * seconds - passed) / part.seconds : 1;
            if (play)
                play(std::clamp(partShare, 0.0f, 1.0f));
            if (partShare < 1 || stoppedInside())
                return;
            play = nullptr; // tidies up before the next part reads the node
            begun = false;
            passed += part.seconds;
            ++index;
        }
    }

    Node& node;
    Parts parts;
    Action::Step play;
    bool begun = true;
    std::size_t index = 0;
    float passed = 0; // seconds of the parts before this one
};

} // namespace

Action sequence(std::vector<Action> actions) {
    std::erase_if(actions, [](const Action& part) { return !part; });
    if (actions.empty())
        return {};
    float seconds = 0;
    bool hasWayBack = true;
    for (Action& part : actions) {
        if (!(part.seconds > 0 && std::isfinite(part.seconds)))
            part.seconds = 0;
        seconds += part.seconds;
        hasWayBack = hasWayBack && part.reversed;
    }

    const auto parts = std::make_shared<const std::vector<Action>>(std::move(actions));
    Action all{.seconds = seconds, .start = [=](Node& node) -> Action::Step {
                   return [seconds, state = std::make_shared<Sequence>(node, parts)](float share) {
                       state->step(share, seconds);
                   };
               }};
    if (hasWayBack)
        all.reversed = [parts] {
            std::vector<Action> back;
            for (auto part = parts->rbegin(); part != parts->rend(); ++part)
                back.push_back(part->reversed());
            return sequence(std::move(back));
        };
    return all;
}

// --- Other shares of the same movement ---

template<class Curve> static Action ease(Action action, Curve curve) {
    if (!action)
        return action;
    Action eased{.seconds = action.seconds, .start = [start = action.start, curve](Node& node) -> Action::Step {
                     auto step = start(node);
                     if (!step)
                         return step;
                     return [step = std::move(step), curve](float share) { step(share < 1 ? curve(share) : 1); };
                 }};
    if (action.reversed)
        eased.reversed = [reversed = action.reversed, curve] { return ease(reversed(), curve); };
    return eased;
}

static bool isRate(float rate) { return rate > 0 && std::isfinite(rate); }

Action easeOut(Action action, float rate) {
    if (!isRate(rate))
        return action;
    return ease(std::move(action), [rate](float share) { return std::pow(share, 1 / rate); });
}

Action easeInOut(Action action, float rate) {
    if (!isRate(rate))
        return action;
    return ease(std::move(action), [rate](float share) {
        return share < 0.5f ? std::pow(2 * share, rate) / 2 : 1 - std::pow(2 - 2 * share, rate) / 2;
    });
}

} // namespace engine
