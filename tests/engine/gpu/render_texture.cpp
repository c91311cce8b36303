// How nodes get drawn: order, tilt, filters, and movements that need them.
#include "engine/actions/actions.h"
#include "engine/base/screen.h"
#include "engine/gpu/canvas.h"
#include "engine/pictures/layer.h"
#include "engine/scene/stage.h"
#include "engine/testing/driver.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

// Box fills its whole size with one colour, so a single pixel tells which node was drawn last at
// that place.
constexpr Color red{255, 0, 0}, green{0, 255, 0}, blue{0, 0, 255}, black{0, 0, 0};

struct Box : Node { // its own picture, from its lower left corner
    Box(Color color, Vec2 size) : fill(color) { setSize(size); }
    void paint(Canvas& canvas) override { canvas.fill({{0, 0}, size()}, fill); }
    Color fill;
};

} // namespace

TEST(NodeDrawing, putsChildrenBelowAndAboveTheOwnPicture) {
    Driver driver;
    auto parent = make<Box>(red, Vec2{30, 30}), below = make<Box>(green, Vec2{60, 30}),
         above = make<Box>(blue, Vec2{10, 30});
    // The three boxes share the lower left corner (100, 100) and differ in width: blue reaches x
    // 110, red 130 and green 160. So 105 shows the child above, 115 the parent, 145 the child
    // below and 165 the empty scene.
    parent->setPosition({100, 100});
    parent->add(above);
    parent->add(below, -1);
    Stage::get().scene()->add(parent);
    driver.step();
    EXPECT_EQ(driver.pixel(105, 110), blue);
    EXPECT_EQ(driver.pixel(115, 110), red);
    EXPECT_EQ(driver.pixel(145, 110), green);
    EXPECT_EQ(driver.pixel(165, 110), black);

    // The pixel at 105 was the blue child's, so black there shows that the children vanish with
    // their parent.
    parent->setVisible(false);
    driver.step();
    EXPECT_EQ(driver.pixel(105, 110), black);
}

TEST(NodeDrawing, leavesItToTheFilter) {
    Driver driver;
    auto box = make<Box>(red, Vec2{30, 30});
    Stage::get().scene()->add(box);
    box->setFilter([](Canvas& canvas, const std::function<void()>& renderNode) {
        // The clip holds for as long as this object lives, so it needs a name and has to be made
        // before renderNode() draws. Ten of the box's 30 columns remain: 5 is red, 15 is black.
        const Clip left(canvas, {{0, 0}, {10, 100}});
        renderNode();
    });
    driver.step();
    EXPECT_EQ(driver.pixel(5, 5), red);
    EXPECT_EQ(driver.pixel(15, 5), black);
    box->setFilter(nullptr);
    driver.step();
    EXPECT_EQ(driver.pixel(15, 5), red);
}

// A quarter of an orbit to the right shows the node from its edge; on the way there the right
// side, which the camera comes nearer to, looks taller than the left one.
TEST(NodeDrawing, orbitsInPerspective) {
    Driver driver;
    auto box = make<Box>(red, Vec2{200, 200});
    box->setAnchor({0.5f, 0.5f});
    box->setPosition({480, 320});
    Stage::get().scene()->add(box);
    // Counts the red pixels in one column, which is the height at which the box appears there.
    const auto extent = [&](int x) {
        int rows = 0;
        for (int y = 0; y < 640; ++y)
            rows += driver.pixel(x, y) == red;
        return rows;
    };
    // The action is driven by hand with shares of its way from 0 to 1. The box is centred on 480
    // and covers x 380 to 580, so 381 and 579 lie just inside its edges.
    const auto step = orbit(1, 0, 90, 0, 0).start(*box);
    step(0);
    driver.step();
    EXPECT_EQ(extent(381), 200);
    EXPECT_EQ(extent(579), 200);
    // At 45 degrees the half width of 100 shrinks to about 71 before perspective, so column 385 is
    // empty, while 420 and 540, each 60 from the centre, still meet the box.
    step(0.5f);
    driver.step();
    EXPECT_EQ(extent(385), 0) << "it looks narrower";
    EXPECT_GT(extent(540), 205);
    EXPECT_LT(extent(420), 195);
    step(1);
    driver.step();
    EXPECT_EQ(extent(470), 0);
}

TEST(NodeDrawing, shakesAndStandsStillAgain) {
    Driver driver({.frame = {1280, 720}});
    auto box = make<Box>(Color{200, 100, 50, 128}, Vec2{400, 300});
    box->setPosition({200, 200});
    Stage::get().scene()->add(box);
    driver.step();
    const Image before = driver.picture();

    // With a fixed seed, numbers from the drand48 family come out the same in each run.
    srand48(1);
    box->run(shake(0.5f, 15, 10, 0));
    driver.step();
    EXPECT_EQ(driver.picture().rgba, before.rgba) << "a range of 0 moves nothing";
    box->stopActions();

    // The box is translucent, so a spot drawn twice or left out in its inner part would show as
    // another colour there.
    box->run(shake(0.5f, 15, 10, 10));
    driver.step();
    const Image first = driver.picture();
    EXPECT_NE(first.rgba, before.rgba);
    EXPECT_EQ(first.at(533, 260), before.at(533, 260)) << "the inner part stays filled";
    driver.step();
    EXPECT_NE(driver.picture().rgba, first.rgba) << "anew each frame";
    // A whole second outlasts the shake of 0.5 s, and the picture must come back byte for byte.
    driver.step(1);
    EXPECT_EQ(driver.picture().rgba, before.rgba);

    box->run(shake(0.5f, 15, 10, 10));
    box->run(shake(2, 15, 10, 10));
    // Two steps of a second carry the shorter shake past its end while the one of 2 s still runs.
    // Another second ends that too.
    driver.step(1, 2);
    EXPECT_NE(driver.picture().rgba, before.rgba) << "the end of the first isn't that of the second";
    driver.step(1);
    EXPECT_EQ(driver.picture().rgba, before.rgba);
}
