/*
 * Checks which targets hear of a touch, in what order, and with which coordinates. Each feed
 * carries a phase, a finger and a place in the window; a target that claims the beginning hears
 * the rest of that finger's touch. The targets write what they hear into a shared log, which is
 * compared as a whole, so a call too many fails as well. Some hooks remove, destroy or add
 * targets, or cancel all touches, in the middle of a beginning.
 */
#include "engine/input/touches.h"
#include "engine/base/screen.h"
#include "engine/scene/node.h"

#include <functional>
#include <gtest/gtest.h>

using namespace engine;

namespace {

using Log = std::vector<std::string>;

struct Target : TouchTarget {
    Target(std::string name, Log& log, bool claims = true) : name(std::move(name)), log(log), claims(claims) {}
    bool touchBegan(const Touch& touch) override {
        note("began", touch);
        // Read before the hook runs, since the hook may destroy this target, as the button's does
        // further down.
        const bool answer = claims;
        if (began)
            began();
        return answer;
    }
    void touchMoved(const Touch& touch) override { note("moved", touch); }
    void touchEnded(const Touch& touch) override { note("ended", touch); }
    void touchCancelled(const Touch& touch) override { note("cancelled", touch); }
    void note(const char* what, const Touch& touch) {
        log.push_back(name + " " + what + " " + std::to_string(touch.finger));
    }

    std::string name;
    Log& log;
    bool claims;
    std::function<void()> began;
};

struct TouchesTest : testing::Test {
    void press(int finger = 0) { touches.feed(TouchPhase::began, finger, {10, 10}); }
    void move(int finger = 0) { touches.feed(TouchPhase::moved, finger, {20, 20}); }
    void release(int finger = 0) { touches.feed(TouchPhase::ended, finger, {20, 20}); }

    Screen screen;
    Touches touches;
    Log log;
};

} // namespace

TEST_F(TouchesTest, askByPriorityUntilOneSwallows) {
    struct Case {
        const char* reason;
        bool firstClaims, firstSwallows;
        Log heard;
    };
    // The lower number is asked first, so -50000 comes before -1000, and equals are asked in the
    // order they were added. The third is silent in each case because the second claims and
    // swallows.
    const Case cases[] = {
        {"swallowed", true, true, {"first began 0", "first ended 0"}},
        {"refused", false, true, {"first began 0", "second began 0", "second ended 0"}},
        {"shared", true, false, {"first began 0", "second began 0", "first ended 0", "second ended 0"}},
    };
    for (const Case& c : cases) {
        log.clear();
        // The targets live for one round and leave touches when they are destroyed, so the next
        // round starts without them.
        Target second("second", log), first("first", log, c.firstClaims), third("third", log);
        touches.add(third, -1000, true);
        touches.add(second, -1000, true);
        touches.add(third, -1000, true); // again: behind its equals
        touches.add(first, -50000, c.firstSwallows);
        press();
        release();
        EXPECT_EQ(log, c.heard) << c.reason;
    }
}

TEST_F(TouchesTest, followEachFingerByItself) {
    Target target("target", log);
    touches.add(target, 0, true);
    press(0);
    press(1);
    // Ends the touch of finger 0 alone; finger 1 goes on and still gets its move and end.
    touches.feed(TouchPhase::cancelled, 0, {0, 0});
    move(0); // over
    move(1);
    release(1);
    EXPECT_EQ(log, (Log{"target began 0", "target began 1", "target cancelled 0", "target moved 1", "target ended 1"}));

    log.clear();
    press(0);
    // A second beginning without an end between them cancels the old touch first, so the target
    // never holds two for one finger.
    press(0); // the end got lost
    press(1);
    // Cancels both held fingers, after which the release of finger 0 reaches nobody.
    touches.cancelAll();
    release(0);
    EXPECT_EQ(log, (Log{"target began 0", "target cancelled 0", "target began 0", "target began 1",
                        "target cancelled 0", "target cancelled 1"}));
}

TEST_F(TouchesTest, standInTheWorldAndInTheWindow) {
    struct Places : TouchTarget {
        // A pointer that isn't null converts to true, so this claims the touch and keeps its
        // address, which stays good while the finger is down.
        bool touchBegan(const Touch& touch) override { return (seen = &touch); }
        const Touch* seen = nullptr;
    } target;
    touches.add(target, 0, true);
    // The scale is 1280 / 960 = 4/3, and of the 100 hidden units of height 50 are at the bottom
    // and 50 at the top. The window's upper left corner is therefore at 640 - 50 = 590. A place
    // 180 pixels down is 135 units down, at 590 - 135 = 455, while inView goes on counting from
    // the top.
    screen.frameSize = {1280, 720}; // shows 960 x 540 of the design's 640
    touches.feed(TouchPhase::began, 0, {0, 0});
    EXPECT_NEAR(target.seen->world.x, 0, 1e-3);
    EXPECT_NEAR(target.seen->world.y, 590, 1e-3);
    touches.feed(TouchPhase::moved, 0, {640, 180}); // the same touch, up to date
    EXPECT_NEAR(target.seen->world.x, 480, 1e-3);
    EXPECT_NEAR(target.seen->world.y, 455, 1e-3);
    EXPECT_NEAR(target.seen->inView.x, 480, 1e-3);
    EXPECT_NEAR(target.seen->inView.y, 135, 1e-3);
}

TEST_F(TouchesTest, forgetTargetsThatLeaveInsideACall) {
    struct Button : Node, Target {
        using Target::Target;
    };
    auto parent = make<Node>();
    auto button = make<Button>("button", log);
    Target below("below", log);
    touches.add(*button, 0, false);
    touches.add(below, 1, true);
    parent->add(button);
    // The capture is a plain pointer, because a counted one would let the button keep itself
    // alive. It dies in its own call, so it hears no end, yet the next target is still asked.
    button->began = [self = button.get()] { self->remove(); }; // the last to hold it
    button = nullptr;
    press();
    release();
    EXPECT_EQ(log, (Log{"button began 0", "below began 0", "below ended 0"}));

    log.clear();
    Target late("late", log);
    // Its claim no longer counts once it has left, so it hears no end, and the newcomer isn't
    // asked about the touch already under way.
    below.began = [&] {
        touches.remove(below);
        touches.add(late, 2, true); // hears of the next touch
    };
    press();
    release();
    EXPECT_EQ(log, Log{"below began 0"});

    log.clear();
    // The cancelling comes before this target has returned its claim. It must still hear exactly
    // one cancel, and nothing of the release.
    late.began = [&] { touches.cancelAll(); }; // a box of the system came up
    press();
    release();
    EXPECT_EQ(log, (Log{"late began 0", "late cancelled 0"}));
}
