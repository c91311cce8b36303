/*
 * Follows a Stage through single frames and compares what its scene wrote down. Scene and noting()
 * log entries, ticks and action steps, and both can call a function from inside a frame to start
 * work or change scenes. A frame runs actions, then timers, then ticks, and changes the scene
 * last.
 */
#include "engine/scene/stage.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

using Log = std::vector<std::string>;

struct Scene : Node {
    Scene(std::string name, Log& log) : name(std::move(name)), log(log) {}
    void entered() override { log.push_back(name + " enters"); }
    void leaving() override { log.push_back(name + " leaves"); }
    void tick(float seconds) override {
        log.push_back(name + " ticks " + std::to_string(int(seconds * 100)));
        // Emptied before the call, so it acts in one tick only.
        if (const auto call = std::exchange(ticked, nullptr))
            call();
    }

    std::string name;
    Log& log;
    std::function<void()> ticked;
};

Action noting(Log& log, std::string name, std::function<void()> also = {}) {
    return {.seconds = 1, .start = [=, &log](Node&) {
                return [=, &log](float share) {
                    log.push_back(name + " " + std::to_string(int(share * 100)));
                    if (also)
                        also();
                };
            }};
}

} // namespace

TEST(Stage, worksThroughAFrameInOrder) {
    Log log;
    Stage stage;
    auto first = make<Scene>("first", log), second = make<Scene>("second", log);
    second->setTicking(true); // waits for its entry
    second->run(noting(log, "new action"));
    stage.show(first);
    stage.update(0);
    EXPECT_EQ(log, Log{"first enters"});

    // As if input had begun them: first steps in this very frame.
    log.clear();
    first->every("timer", 0, [&](float) { log.push_back("timer"); });
    first->setTicking(true);
    // The timer begun inside this step must wait, so "late" is missing from the log. A plain
    // pointer is captured, as a Ref kept in the scene's own action would keep the scene alive.
    first->run(
        noting(log, "a", [&, first = first.get()] { first->every("late", 0, [&](float) { log.push_back("late"); }); }));
    first->run(noting(log, "b"));
    first->ticked = [&, first = first.get()] {
        // Replaced by the next call in the same frame, so it never enters.
        stage.show(make<Scene>("overruled", log));
        stage.show(second);
        first->run(noting(log, "too late"));
    };
    Weak<Node> old = first.get();
    first = nullptr;
    stage.update(0.5f);
    EXPECT_EQ(log, (Log{"a 0", "b 0", "timer", "first ticks 50", "first leaves", "second enters"}));
    EXPECT_EQ(old.get(), nullptr) << "let go";
    EXPECT_EQ(stage.scene(), second.get());

    log.clear();
    stage.update(0.25f);
    EXPECT_EQ(log, (Log{"new action 0", "second ticks 25"}));
}

TEST(Stage, keepsStillWhilePaused) {
    Log log;
    Stage stage;
    auto scene = make<Scene>("scene", log);
    scene->setTicking(true);
    stage.show(scene);
    stage.update(0);
    stage.update(1 / 30.0f);
    log.clear();
    stage.pause();
    stage.update(1);
    EXPECT_EQ(log, Log{});
    EXPECT_EQ(stage.milliseconds(), 33);
    stage.resume();
    // With the frame before the pause this makes 30 thirtieths. Adding up whole milliseconds would
    // give 30 * 33 = 990, so fractions must be kept.
    for (int i = 0; i < 29; ++i)
        stage.update(1 / 30.0f);
    EXPECT_EQ(log.size(), 29u);
    EXPECT_EQ(stage.milliseconds(), 1000);
}
