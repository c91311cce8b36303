/*
 * Checks where the content of a scroll view stands after drags, glides, pinches, wheel turns and
 * scripted moves, and where the view shows its content and answers touches. A test moves one or
 * more fingers, steps the clock, and compares the offset, or a pixel, with a value worked out
 * beforehand. The offset is the place of the content's origin within the view: across, it rests
 * between 0 and 400 - 2000 = -1600. Motion runs on from frame to frame, so the number and the
 * length of the steps are part of the expected values.
 */
#include "ui/views/zel_scroll_view.h"

#include "engine/actions/actions.h"
#include "ui/actions/widget_actions.h"
#include "ui/views/zel_city_view.h"
#include "ui/widget_test.h"
#include "ui/widgets/zel_button.h"
#include "ui/widgets/zel_label_ttf.h"

using namespace engine;

namespace {

// A view over the world's (100, 100) to (500, 400), on the middle of its red content of 2000 x 2000.
struct Scrolling : WidgetTest {
    // Initialised after the base class, whose driver and stage must exist before show() can add
    // anything.
    Ref<ZelScrollView> view = show(filledView({400, 300}), {100, 100});

    Scrolling() {
        view->setContentOffsetDirectly({-800, -800});
        driver.step();
    }

    static Ref<ZelScrollView> filledView(Vec2 size, Color color = {255, 0, 0}) {
        return make<ZelScrollView>(size, make<ColorLayer>(color, Vec2(2000)));
    }
    // The finger leaves the dead zone to the right of `from`, then makes these moves.
    void pull(std::vector<Vec2> moves, Vec2 from = {250, 250}) {
        // A drag of 21 points starts the scrolling but doesn't move the content, so the offset
        // changes by `moves` alone. From the default place the finger stands at (271, 250) before
        // the first of them.
        driver.press(from);
        driver.drag(from += Vec2(21, 0));
        for (const Vec2 move : moves)
            driver.drag(from += move);
    }
    // The default argument is evaluated where the call stands, so a failure names the line in the
    // test and not this one.
    void expectOffset(Vec2 expected, int line = __builtin_LINE()) {
        EXPECT_NEAR(view->getContentOffset().x, expected.x, 0.01) << "line " << line;
        EXPECT_NEAR(view->getContentOffset().y, expected.y, 0.01) << "line " << line;
    }
};

TEST_F(Scrolling, BeginsBeyondTheDeadZoneWithoutAJump) {
    driver.press({250, 250});
    // 19 points are still within the dead zone; the 21 of pull() are just beyond it.
    driver.drag({269, 250});
    driver.release();
    driver.step(0.1f, 5);
    expectOffset({-800, -800});

    pull({});
    expectOffset({-800, -800});
    // From (271, 250) this is a move of (5, 7), which the content follows in full.
    driver.drag({276, 257});
    expectOffset({-795, -793});
    driver.drag({600, 257}); // outside the view
    expectOffset({-471, -793});
}

TEST_F(Scrolling, KeepsToItsDirection) {
    // 0 scrolls across, 1 up and down, 2 both ways. Even for 1 the finger leaves the dead zone
    // sideways.
    const std::pair<int, Vec2> cases[] = {{0, {-790, -800}}, {1, {-800, -780}}, {2, {-790, -780}}};
    for (const auto& [direction, expected] : cases) {
        view->setContentOffsetDirectly({-800, -800});
        view->setDirection(direction);
        pull({{10, 20}});
        // A cancel leaves no glide behind that could run into the next case.
        driver.cancel();
        expectOffset(expected);
    }
}

TEST_F(Scrolling, GlidesOnAndSlowsDown) {
    pull({{20, 0}}); // 15 points a move are 450 a second
    driver.release();
    driver.step(0.1f);
    expectOffset({-780 + 38, -800}); // the brake has grown to 700
    driver.step(0.1f, 2);
    // The speed falls from 450 to 380, 282 and 144.8, and each step of 0.1 seconds covers a tenth
    // of the new speed. The losses of 70, 98 and 137.2 show the brake growing by 1.4 a step.
    expectOffset({-780 + 38 + 28.2f + 14.48f, -800});
    driver.step(0.1f, 5);
    expectOffset({-780 + 38 + 28.2f + 14.48f, -800}); // below 160 it stands
}

TEST_F(Scrolling, ALongFrameEndsTheGlideWithoutThrowingItBack) {
    pull({{20, 0}});
    driver.release();
    // 450 - 750 is -300: taken as it is, that speed would send the content backwards. The glide
    // has to end at zero.
    driver.step(0.5f, 2); // the brake takes 750 from a speed of 450
    expectOffset({-780, -800});
}

TEST_F(Scrolling, AFingerThatRestsBeforeItLeavesFlingsNothing) {
    pull({{20, 0}});
    driver.step(0.05f, 3);
    driver.release();
    driver.step(0.1f, 3);
    expectOffset({-780, -800});
}

TEST_F(Scrolling, ATouchStopsTheGlide) {
    pull({{20, 0}});
    driver.release();
    // The tap comes before any step, so the glide hasn't covered any way yet and the offset is
    // still that of the drag.
    driver.tap({250, 250});
    driver.step(0.1f, 5);
    expectOffset({-780, -800});
}

TEST_F(Scrolling, AScriptThatPlacesItEndsTheGlide) {
    const auto fling = [&] {
        pull({{-20, 0}});
        driver.release();
        driver.step(0.1f);
    };
    fling();
    view->setContentOffsetDirectly({-300, -800});
    driver.step(0.1f, 5);
    expectOffset({-300, -800});

    pull({{-20, 0}});
    view->setContentOffsetDirectly({-300, -800}); // below the finger
    driver.release();
    driver.step(0.1f, 5);
    expectOffset({-300, -800});

    fling();
    // The fling left the content near -358: 20 points from the drag and 38 from the glide,
    // starting at -300. The 1000 points are cut off at the edge, 0.
    view->run(ZelScrollViewContainerMove(0.1f, false, 1000));
    driver.step(0.1f, 5);
    expectOffset({0, -800});

    for (const bool inSteps : {false, true}) { // along the other axis it still returns from past its edge
        view->setContentOffsetDirectly({0, -800});
        // Takes the content past its left edge, so that it is on its way back across when the
        // vertical move begins. Both ways must come to their end: x at 0 again, and y from -800 to
        // 0.
        pull({{40, 0}});
        driver.release();
        driver.step();
        if (inSteps)
            view->run(ZelScrollViewContainerMove(0.1f, true, 800));
        else
            view->showZone(4);
        driver.step(0.1f, 5);
        expectOffset({0, 0});
    }
}

TEST_F(Scrolling, PastItsEdgeARubberBandHoldsIt) {
    view->setContentOffsetDirectly({0, -800});
    // Beyond the edge the content follows at half the way: 20 + 40 points move it by 30. The
    // finger is then at x = 331, so the drag to 321 takes back 10.
    pull({{20, 0}, {40, 0}});
    expectOffset({30, -800});
    driver.drag({321, 250});
    expectOffset({20, -800}); // the way back counts in full
    driver.drag({321, 251});
    driver.release();
    driver.step(0.1f, 2);
    expectOffset({10, -799});
    // A tap stops a glide for good, but content past its edge mustn't stay there. It covers the
    // remaining 10 points after the finger has gone.
    driver.tap({250, 250}); // catches it halfway
    driver.step(0.1f, 3);
    expectOffset({0, -799});
}

TEST_F(Scrolling, AGlidePastTheEdgeComesBack) {
    view->setContentOffsetDirectly({-100, -800});
    // The drag itself ends at -40, still inside, so the glide alone carries the content over the
    // edge.
    pull({{60, 0}});
    driver.release();
    float farthest = 0;
    for (int frame = 0; frame < 20; ++frame) {
        driver.step();
        farthest = std::max(farthest, view->getContentOffset().x);
    }
    EXPECT_GT(farthest, 20);
    EXPECT_LT(farthest, 100) << "a quarter of the view";
    expectOffset({0, -800});
}

TEST_F(Scrolling, TheCityNeverShowsWhatLiesBesideIt) {
    const auto city = show(make<ZelCityView>(Vec2(960, 640)), {0, 0});
    city->setContentOffsetDirectly({-100, -800});
    driver.step();
    // The finger starts to the right of x = 500, beyond the fixture's own view, which is still on
    // the stage. It leaves the city at (-40, -770); x then has to stop at 0 without a rubber band,
    // while y goes on past -700.
    pull({{60, 30}}, {700, 250});
    driver.release();
    for (int frame = 0; frame < 30; ++frame) {
        driver.step();
        EXPECT_LE(city->getContentOffset().x, 0) << "frame " << frame;
    }
    EXPECT_EQ(city->getContentOffset().x, 0);
    EXPECT_GT(city->getContentOffset().y, -700) << "along the edge it glides on";
}

TEST_F(Scrolling, ASecondFingerDisturbsNoDrag) {
    pull({{10, 0}});
    driver.press({400, 300}, 1);
    // The second finger moves far and leaves again, yet only the first one counts: its three moves
    // of 10 points lead from -800 to -770.
    driver.drag({300, 200}, 1);
    driver.drag({291, 250});
    driver.release(1);
    driver.drag({301, 250});
    expectOffset({-770, -800});
}

TEST_F(Scrolling, ACancelledTouchEndsTheDrag) {
    pull({{20, 0}});
    driver.cancel();
    driver.step(0.1f, 3);
    expectOffset({-780, -800});

    pull({{20, 0}});
    // Hidden, the view doesn't hear of the release. It must forget the finger by itself, or the
    // next one would be taken for a second.
    view->setVisible(false);
    driver.release();
    view->setVisible(true);
    driver.press({250, 250}, 1); // no second finger: the first has gone
    driver.drag({280, 250}, 1);
    // Only these 5 points count, after the 30 that leave the dead zone: -800 + 20 + 20 + 5 = -755.
    driver.drag({285, 250}, 1);
    expectOffset({-755, -800});
}

TEST_F(Scrolling, ZoomsAboutTheMiddleOfAPinchOrOfTheView) {
    view->setMaxScale(2);
    driver.press({200, 200}, 0);
    driver.press({300, 200}, 1);
    driver.press({400, 300}, 2); // one too many
    driver.drag({350, 200}, 1);
    EXPECT_NEAR(view->getZoomScale(), 1.5, 1e-4);
    // The fingers' first middle, (250, 200), is (150, 100) in the view and lies over the content's
    // point (950, 900). That point stays there while the scale grows from 100 to 150 points of
    // finger distance, which is 1.5.
    expectOffset({150 - 950 * 1.5f, 100 - 900 * 1.5f});
    // The distance of 290 points asks for 2.9; the scale stops at the maximum.
    driver.drag({490, 200}, 1);
    EXPECT_EQ(view->getZoomScale(), 2);
    for (const int finger : {0, 1, 2})
        driver.release(finger);

    // 0 is below the least scale, so the view goes to 1, from which the wheel then starts.
    view->setZoomScale(0);
    view->setContentOffsetDirectly({-800, -800});
    KeypadAdapter::getSharedAdapter().onKeyPadWheel(120);
    EXPECT_FLOAT_EQ(view->getZoomScale(), 1.1f);
    // The wheel zooms about the middle of the view, (200, 150), over the content's point (1000,
    // 950).
    expectOffset({200 - 1100, 150 - 1045});
    KeypadAdapter::getSharedAdapter().onKeyPadWheel(-240);
    EXPECT_EQ(view->getZoomScale(), 1);

    driver.press({200, 200}, 0);
    driver.press({200, 200}, 1); // a pinch without length
    // The scale comes from the ratio of two distances, and here the first is 0. Such a pinch has
    // to leave the scale alone.
    driver.drag({350, 200}, 1);
    EXPECT_EQ(view->getZoomScale(), 1);
}

TEST_F(Scrolling, APinchPastTheEdgeComesBack) {
    view->setMaxScale(2);
    view->setZoomScale(2);
    view->setContentOffsetDirectly({0, 0});
    driver.press({200, 200}, 0);
    driver.press({400, 200}, 1);
    driver.drag({300, 200}, 1);
    // The pinch halves the scale to 1. Its middle is (200, 100) in the view, over the point (100,
    // 50) of the unscaled content, so the offset becomes (200 - 100, 100 - 50).
    expectOffset({100, 50});
    driver.release(0);
    driver.release(1);
    driver.step(0.1f, 3);
    expectOffset({0, 0});
}

TEST_F(Scrolling, APinchEndsWhenTheTouchesBeginAnew) {
    view->setMaxScale(2);
    driver.press({200, 200}, 0);
    driver.press({300, 200}, 1);
    // Registering again ends the touches under way, so the releases that follow must find no pinch
    // to finish.
    ZelTouchManager::sharedTouchManager().enableDelegate(true, -1000);
    driver.release(0);
    driver.release(1);

    driver.press({200, 200}, 0); // the only finger
    driver.drag({170, 200}, 0);
    driver.drag({165, 200}, 0);
    EXPECT_EQ(view->getZoomScale(), 1);
    // 30 points to leave the dead zone, then 5 that count. Were a finger of the old pinch still
    // remembered, this would zoom instead.
    expectOffset({-805, -800});
}

TEST_F(Scrolling, SmallContentRestsAnywhereInside) {
    view->setContainerContentSize({100, 100});
    view->setContentOffsetDirectly({50, 70});
    expectOffset({50, 70});
    view->setContentOffsetDirectly({-10, 900});
    // Content smaller than the view may stand from 0 to 400 - 100 = 300 across and from 0 to 300 -
    // 100 = 200 upwards.
    expectOffset({0, 200});

    pull({{40, -40}, {40, -40}});
    expectOffset({50, 150});
    driver.release();
    driver.step(0.1f);
    driver.tap({250, 250}); // catches it halfway
    driver.step(0.1f, 3);
    // A drag doesn't place the content as the setter does: once let go, it returns to the corner
    // (0, 200) even from inside the view.
    expectOffset({0, 200});
}

TEST_F(Scrolling, AViewInsideAViewShowsAndAnswersOnlyWhereBothAre) {
    const auto inner = filledView({200, 100}, {0, 255, 0});
    inner->setPosition({1100, 900}); // (400, 200) in the world
    inner->setContentOffsetDirectly({-500, -500});
    view->add(inner);
    driver.step();
    // The inner view covers x from 400 to 600, but the outer one ends at 500. So 499 is the last
    // green column, and the row 199 below it shows the outer view's red.
    expectNear(driver.pixel(499, 200), {0, 255, 0});
    expectNear(driver.pixel(500, 200), {0, 0, 0});
    expectNear(driver.pixel(499, 199), {255, 0, 0});
    expectNear(driver.pixel(99, 200), {0, 0, 0});

    // Both places lie within the inner view, but the second is outside the outer one. The first
    // pull moves the content to -490, the second must leave it there.
    for (const Vec2 from : {Vec2(420, 250), Vec2(520, 250)}) {
        pull({{10, 0}}, from);
        driver.cancel();
        EXPECT_NEAR(inner->getContentOffset().x, -490, 0.01);
        expectOffset({-800, -800});
    }

    // Now at x = 550 in the world, the inner view lies wholly outside the outer one and nothing of
    // it may be drawn.
    inner->setPosition({1250, 900});
    driver.step();
    expectNear(driver.pixel(600, 250), {0, 0, 0});
}

TEST_F(Scrolling, AButtonOutOfSightTakesNoTouch) {
    const auto background = ZelScale9Sprite::create();
    background->setSpriteFrame(plain(40, 40, {0, 0, 255}), {});
    const auto button = make<ZelButton>(nullptr, background);
    int clicks = 0;
    button->addTarget(ZelButton::touchUpInside, [&](ZelButton&) { ++clicks; });
    button->setPosition({900, 900});
    view->add(button);
    driver.step();
    driver.tap({200, 200});
    EXPECT_EQ(clicks, 1);

    // Brings the button to x = 900 - 950 + 100 = 50 in the world, left of the view's edge at 100.
    // The tap hits its place exactly and still must not click.
    view->setContentOffsetDirectly({-950, -800});
    driver.step();
    driver.tap({50, 200});
    EXPECT_EQ(clicks, 1);
}

// The back of a card is built mirrored, and then turned over.
TEST_F(Scrolling, ItsClipFollowsMirrorsAndTilts) {
    const auto card = show(make<Node>(), {480, 0});
    card->add(view);
    card->setScale({-1, 1});
    driver.step();
    // Mirrored about x = 480, the view's left edge at 100 becomes its right edge at 380.
    expectNear(driver.pixel(379, 200), {255, 0, 0});
    expectNear(driver.pixel(381, 200), {0, 0, 0});

    card->run(orbit(0, 180, 0, 0, 0));
    driver.step();
    // Half a turn undoes the mirroring: the view now begins at 480 + 100 = 580, and its former
    // place is empty.
    expectNear(driver.pixel(582, 200), {255, 0, 0});
    expectNear(driver.pixel(578, 200), {0, 0, 0});
    expectNear(driver.pixel(379, 200), {0, 0, 0});
}

}
