/*
 * Checks what actions do to a node, both when stepped by hand and when a stage runs them. Starting
 * an action on a node gives a step function that takes the share done, from 0 to 1; the first
 * tests call it directly and compare the node's state. The others run actions through Scene, where
 * time comes from the updates of the stage, and check loops, calls and what happens when an action
 * is stopped midway.
 */
#include "engine/actions/actions.h"
#include "engine/pictures/progress_timer.h"
#include "engine/scene/stage.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct State { // what an action may have changed
    Vec2 position{0}, scale{1}, skew{0};
    float rotation = 0;
    int opacity = 255;
    Color color{};
};

// Lets a failed comparison print both states in readable form.
std::ostream& operator<<(std::ostream& out, const State& s) {
    return out << "position " << s.position.x << " " << s.position.y << ", scale " << s.scale.x << " " << s.scale.y
               << ", skew " << s.skew.x << " " << s.skew.y << ", rotation " << s.rotation << ", opacity " << s.opacity
               << ", colour " << int(s.color.r) << " " << int(s.color.g) << " " << int(s.color.b);
}

bool near(Vec2 a, Vec2 b) { return glm::all(glm::lessThan(glm::abs(a - b), Vec2(1e-3f))); }

// Fractions may differ by less than a thousandth, but opacity and colour are whole numbers and
// must match exactly.
bool operator==(const State& a, const State& b) {
    return near(a.position, b.position) && near(a.scale, b.scale) && near(a.skew, b.skew) &&
           near({a.rotation, 0}, {b.rotation, 0}) && a.opacity == b.opacity && a.color == b.color;
}

State stateOf(const Node& node) {
    // The order must be that of the fields in State.
    return {node.position(), node.scale(), node.skew(), node.rotation(), node.opacity(), node.color()};
}

void put(Node& node, const State& state) {
    node.setPosition(state.position);
    node.setScale(state.scale);
    node.setSkew(state.skew);
    node.setRotation(state.rotation);
    node.setOpacity(state.opacity);
    node.setColor(state.color);
}

struct Scene { // one that runs
    Scene() {
        // The update of no length makes the new node the running scene before a test adds actions
        // to it.
        stage.show(make<Node>());
        stage.update(0);
    }
    Node& node() { return *stage.scene(); }
    Stage stage;
};

} // namespace

TEST(Actions, standWhereTheirShareSays) {
    struct Case {
        const char* reason;
        Action action;
        // The state at share 0 can differ from the one before: fadeIn jumps from 77 to 0, and
        // rotateTo turns 10 into the equal angle 370 to reach 350 by 20 degrees instead of 340.
        State from, atStart, half, end;
    };
    // Halves of whole numbers are cut, 77 to 38. tintBy holds its result in range: 100 + 300 ends
    // at 255. easeOut at rate 2 takes the root of the share, 0.7071 at one half. The sequence
    // lasts 1 + 0 + 3 seconds, so at its half, after 2 seconds, the second move has done 10 of 30.
    const Case cases[] = {
        {"moveTo",
         moveTo(1, {11, 2}),
         {.position = {1, 2}},
         {.position = {1, 2}},
         {.position = {6, 2}},
         {.position = {11, 2}}},
        {"moveBy",
         moveBy(1, {10, 0}),
         {.position = {1, 2}},
         {.position = {1, 2}},
         {.position = {6, 2}},
         {.position = {11, 2}}},
        {"rotateTo, the shorter way",
         rotateTo(1, 350),
         {.rotation = 10},
         {.rotation = 370},
         {.rotation = 360},
         {.rotation = 350}},
        {"rotateBy", rotateBy(1, 720), {.rotation = 10}, {.rotation = 10}, {.rotation = 370}, {.rotation = 730}},
        {"skewTo", skewTo(1, {10, 20}), {.skew = {20, 0}}, {.skew = {20, 0}}, {.skew = {15, 10}}, {.skew = {10, 20}}},
        {"skewBy", skewBy(1, {10, 20}), {.skew = {20, 0}}, {.skew = {20, 0}}, {.skew = {25, 10}}, {.skew = {30, 20}}},
        {"scaleTo", scaleTo(1, {4, 1}), {.scale = {2, 2}}, {.scale = {2, 2}}, {.scale = {3, 1.5f}}, {.scale = {4, 1}}},
        {"scaleBy multiplies",
         scaleBy(1, {4, 1}),
         {.scale = {2, 2}},
         {.scale = {2, 2}},
         {.scale = {5, 2}},
         {.scale = {8, 2}}},
        {"tintTo",
         tintTo(1, {0, 101, 255}),
         {.color = {255, 0, 255}},
         {.color = {255, 0, 255}},
         {.color = {127, 50, 255}},
         {.color = {0, 101, 255}}},
        {"tintBy stays in range",
         tintBy(1, {-200, 300, 0}),
         {.color = {100, 100, 9}},
         {.color = {100, 100, 9}},
         {.color = {0, 250, 9}},
         {.color = {0, 255, 9}}},
        {"fadeIn", fadeIn(1), {.opacity = 77}, {.opacity = 0}, {.opacity = 127}, {.opacity = 255}},
        {"fadeOut", fadeOut(1), {.opacity = 77}, {.opacity = 255}, {.opacity = 127}, {.opacity = 0}},
        {"fadeTo", fadeTo(1, 0), {.opacity = 77}, {.opacity = 77}, {.opacity = 38}, {.opacity = 0}},
        {"easeOut", easeOut(moveBy(1, {100, 0}), 2), {}, {}, {.position = {70.7107f, 0}}, {.position = {100, 0}}},
        {"easeInOut", easeInOut(moveBy(1, {100, 0}), 2), {}, {}, {.position = {50, 0}}, {.position = {100, 0}}},
        {"easing at no rate", easeOut(moveBy(1, {100, 0}), 0), {}, {}, {.position = {50, 0}}, {.position = {100, 0}}},
        {"sequence",
         sequence({moveBy(1, {10, 0}), {}, moveBy(3, {0, 30})}),
         {},
         {},
         {.position = {10, 10}},
         {.position = {10, 30}}},
        {"another kind of node", playFrames({Frame{}}, 1), {}, {}, {}, {}},
        {"another kind of node", progress(1, 0, 100), {}, {}, {}, {}},
    };
    for (const Case& c : cases) {
        const auto node = make<Tinted<Node>>();
        // Has to come before start, because relative actions begin from what the node holds then.
        put(*node, c.from);
        const auto step = c.action.start(*node);
        step(0);
        EXPECT_EQ(stateOf(*node), c.atStart) << c.reason;
        step(0.5f);
        EXPECT_EQ(stateOf(*node), c.half) << c.reason;
        step(1);
        EXPECT_EQ(stateOf(*node), c.end) << c.reason;
    }
}

TEST(Actions, findTheirWayBack) {
    // Opacity is 255 because the way back from fadeOut ends there, whatever it was before. The
    // colour leaves room for tintBy, since a value cut at 0 or 255 couldn't be restored.
    const State from{
        .position = {1, 2}, .scale = {2, 3}, .skew = {5, 6}, .rotation = 10, .opacity = 255, .color = {50, 60, 70}};
    const std::pair<const char*, Action> there[] = {
        {"moveBy", moveBy(1, {10, 0})},
        {"rotateBy", rotateBy(1, 90)},
        {"skewBy", skewBy(1, {10, 20})},
        {"scaleBy", scaleBy(1, {4, 0.5f})},
        {"tintBy", tintBy(1, {10, -20, 30})},
        {"fadeOut", fadeOut(1)},
        {"sequence", sequence({scaleBy(1, {2, 2}), easeInOut(moveBy(1, {10, 0}), 3), delay(1)})},
    };
    for (const auto& [name, action] : there) {
        const auto node = make<Tinted<Node>>();
        put(*node, from);
        action.start (*node)(1);
        // Without this an action that does nothing would pass.
        EXPECT_FALSE(stateOf(*node) == from) << name;
        // Starts on the node as the action left it, and goes straight to its end.
        action.reversed().start (*node)(1);
        EXPECT_EQ(stateOf(*node), from) << name;
    }
    // An action with a fixed goal can't know where it will start, so it has no way back, and
    // neither has a sequence that contains one.
    for (const Action& action :
         {moveTo(1, {}), rotateTo(1, 0), scaleTo(1, {}), fadeTo(1, 0), sequence({moveTo(1, {}), delay(1)})})
        EXPECT_FALSE(action.reversed);
}

TEST(Actions, moveForeverWithoutLosingTime) {
    Scene scene;
    scene.node().run(moveBy(0.5f, {100, 0}), noTag, {.forever = true});
    // The first update starts the action without using up time, hence the 0. After that x grows by
    // 50 a quarter second, also across the end of a round at 100.
    for (const float x : {0, 50, 100, 150, 200}) {
        scene.stage.update(0.25f);
        EXPECT_FLOAT_EQ(scene.node().position().x, x);
    }
}

TEST(Actions, addWhatElseMovesTheNode) {
    const auto path = [](Vec2 start) { return [start](float share) { return start + Vec2(100, 0) * share; }; };
    // The node is pushed by 7 halfway. moveBy and follow keep the push and end at 107; moveTo, and
    // follow with false, set the place outright and end at 100.
    for (const auto& [action, x] : {std::pair{moveBy(1, {100, 0}), 107.0f},
                                    {follow(1, path), 107.0f},
                                    {follow(1, path, false), 100.0f},
                                    {moveTo(1, {100, 0}), 100.0f}}) {
        const auto node = make<Node>();
        const auto step = action.start(*node);
        step(0.5f);
        node->setPosition(node->position() + Vec2(7, 0));
        step(1);
        EXPECT_FLOAT_EQ(node->position().x, x);
    }
}

TEST(Actions, goThroughTheWidgetsSetters) {
    struct Halved : Node {
        // Halves what it is given, so 1.1 arrives as 0.55 only if the action calls the virtual
        // setter.
        void setScale(Vec2 scale) override { Node::setScale(scale * 0.5f); }
    };
    const auto node = make<Halved>();
    scaleTo(1, {1.1f, 1.1f}).start (*node)(1);
    EXPECT_FLOAT_EQ(node->scale().x, 0.55f);
}

TEST(Actions, callEachPartOfASequenceOnce) {
    Scene scene;
    std::string calls;
    const auto note = [&](char c) { return call([&calls, c] { calls += c; }); };
    scene.node().run(sequence({note('a'), delay(1), note('b'), note('c'), delay(1), note('d')}));
    scene.stage.update(0.5f);
    EXPECT_EQ(calls, "a");
    scene.stage.update(0.5f);
    EXPECT_EQ(calls, "a");
    // The time is now 1.25 seconds, past the first delay, and both calls that wait there come in
    // one update.
    scene.stage.update(0.75f);
    EXPECT_EQ(calls, "abc");
    scene.stage.update(10);
    // A second long update shows that the finished sequence doesn't call again.
    scene.stage.update(10);
    EXPECT_EQ(calls, "abcd");

    // Whoever stops the action, or removes the node, hears nothing more of it.
    calls.clear();
    // This pointer keeps the child alive after it removes itself, so its parent can still be
    // asked.
    auto child = make<Node>();
    scene.node().add(child);
    child->run(sequence({note('a'), removeSelf(), note('b')}));
    // The action stops itself by its tag 5 from within its own call, and the note behind it must
    // stay unheard.
    scene.node().run(sequence({call([&] { scene.node().stop(5); }), note('c')}), 5);
    scene.stage.update(1);
    EXPECT_EQ(calls, "a");
    EXPECT_EQ(child->parent(), nullptr);
}

TEST(Actions, playFramesAndProgress) {
    const auto sprite = make<Sprite>();
    std::vector<Frame> frames(3);
    for (int i = 0; i < 3; ++i)
        frames[i].rect.size = frames[i].untrimmed = Vec2(i + 1);
    const Action film = playFrames(frames, 0.1f);
    EXPECT_FLOAT_EQ(film.seconds, 0.3f);
    for (const auto& [action, widths] : {std::pair{film, std::array{1, 2, 3, 3}}, {film.reversed(), {3, 2, 1, 1}}}) {
        const auto step = action.start(*sprite);
        for (int i = 0; i < 4; ++i) {
            // The shares are 0, 1/3, 2/3 and 1. At 1 the film holds its last frame instead of
            // running past it, so that width comes twice.
            step(i / 3.0f);
            EXPECT_EQ(sprite->frame().rect.size.x, widths[i]) << i;
        }
    }

    const auto timer = make<ProgressTimer>(sprite);
    // Halfway from 20 to 80 is 50.
    progress(1, 20, 80).start (*timer)(0.5f);
    EXPECT_FLOAT_EQ(timer->percentage, 50);
}
