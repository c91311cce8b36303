/*
 * Checks the pixels of shapes drawn by DrawNode and of the part of a sprite that ProgressTimer
 * shows. Each test puts a node into the scene, steps the driver and compares chosen points, mostly
 * a pixel or a few to either side of an expected edge. Translucent colours serve to find overlaps,
 * since a pixel covered twice would come out brighter. The timer test runs a table of cases
 * through a single node and names the failing case by its reason.
 */
#include "engine/pictures/draw_node.h"
#include "engine/pictures/progress_timer.h"
#include "engine/scene/stage.h"
#include "engine/testing/driver.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

const Color red{255, 0, 0}, blue{0, 0, 255}, nothing{0, 0, 0};

struct At {
    int x, y;
    Color color;
};

// Draws one frame first, so shapes have to be added before the call.
void expectPixels(Driver& driver, std::initializer_list<At> pixels) {
    driver.step();
    for (const At& at : pixels)
        EXPECT_EQ(driver.pixel(at.x, at.y), at.color) << at.x << ", " << at.y;
}

TEST(DrawNode, shapesAddUp) {
    Driver driver;
    const auto shapes = make<DrawNode>();
    Stage::get().scene()->add(shapes);
    shapes->dot({50, 50}, 10, red);
    // A width of 20 reaches 10 to each side, and the ends are half circles of radius 10. The point
    // (92, 58) is 8 away from the end both ways, about 11.3 in all, and so outside; (58, 58)
    // misses the dot in the same way.
    shapes->segment({100, 50}, {200, 50}, 20, blue);
    const Vec2 square[] = {{300, 100}, {400, 100}, {400, 200}, {300, 200}, {300, 100}};
    // The last point repeats the first and must not spoil that corner. The border of 10 lies half
    // inside and half outside: at the upper edge of 200 it runs from 195 to 205.
    shapes->polygon(square, red, 10, blue);
    expectPixels(driver, {
                             {50, 50, red},
                             {59, 50, red},
                             {61, 50, nothing},
                             {58, 58, nothing}, // it is round
                             {150, 59, blue},
                             {150, 61, nothing},
                             {92, 50, blue}, // round ends reach beyond
                             {92, 58, nothing},
                             {208, 50, blue},
                             {350, 150, red},
                             {350, 194, red},
                             {350, 196, blue},
                             {350, 204, blue},
                             {350, 206, nothing},
                             {296, 96, blue}, // pointed corners
                             {404, 204, blue},
                         });
}

TEST(DrawNode, translucentShapesHaveOneTone) {
    Driver driver;
    const auto shapes = make<DrawNode>();
    Stage::get().scene()->add(shapes);
    // An alpha of 51 is a fifth, which gives 51 on black. If the round ends overlapped the middle
    // part, pixels near 100 and 200 would reach about 92.
    shapes->segment({100, 50}, {200, 50}, 20, {255, 0, 0, 51});
    expectPixels(driver, {{95, 50, {51, 0, 0}}, {101, 50, {51, 0, 0}}, {150, 50, {51, 0, 0}}, {199, 45, {51, 0, 0}}});
}

TEST(DrawNode, takesMoreThanOneMeshHolds) {
    Driver driver;
    const auto shapes = make<DrawNode>();
    Stage::get().scene()->add(shapes);
    // So many dots don't fit into one mesh, yet the red dot added after them must still appear.
    for (int i = 0; i < 20000; ++i)
        shapes->dot({float(i % 100), 50}, 2, blue);
    shapes->dot({500, 50}, 10, red);
    // A position that isn't a number must not disturb the shapes drawn before it.
    shapes->dot({NAN, 50}, 10, red);
    expectPixels(driver, {{50, 50, blue}, {500, 50, red}});
}

// A white picture of 100 x 100 from (100, 100). Each row names points of it that show, and others that don't.
TEST(ProgressTimer, showsAShare) {
    using Type = ProgressTimer::Type;
    // The points count from the picture's lower left corner, and the midpoint is a share of the
    // picture's size.
    struct Case {
        const char* reason;
        Type type;
        float percentage;
        Vec2 midpoint, rate;
        bool reversed;
        std::vector<Vec2> shown, hidden;
    };
    const Vec2 middle{0.5f}, both{1};
    // Radial shares start straight up from the midpoint and turn clockwise, or the other way when
    // reversed. So 25 about the middle is the upper right quarter, and 12.5 is 45 degrees, which
    // ends in the corner: (90, 95) shows, (95, 90) doesn't. Percentages beyond the range count as
    // 0 or 100.
    const Case cases[] = {
        {"a quarter", Type::radial, 25, middle, both, false, {{52, 98}, {98, 52}}, {{48, 98}, {98, 48}, {25, 25}}},
        {"the other way", Type::radial, 25, middle, both, true, {{48, 98}, {2, 52}}, {{52, 98}, {2, 48}, {75, 25}}},
        {"an eighth ends in the corner", Type::radial, 12.5f, middle, both, false, {{90, 95}}, {{95, 90}}},
        {"nearly all", Type::radial, 99, middle, both, false, {{2, 2}, {2, 98}, {40, 98}}, {{49, 98}}},
        {"all", Type::radial, 150, middle, both, false, {{2, 2}, {2, 98}, {49, 98}, {98, 2}}, {}},
        {"nothing", Type::radial, -5, middle, both, false, {}, {{2, 2}, {52, 98}, {49, 98}, {98, 2}}},
        {"about a corner", Type::radial, 12.5f, {0, 0}, both, false, {{10, 90}}, {{90, 10}}},
        {"about the left edge", Type::radial, 49, {0, 0.5f}, both, false, {{2, 98}, {98, 2}}, {{0, 10}}},
        {"about a corner, the other way", Type::radial, 12.5f, {1, 0}, both, true, {{90, 90}}, {{10, 10}}},
        {"grows from the left", Type::bar, 25, {0, 0.5f}, {1, 0}, false, {{2, 2}, {23, 98}}, {{27, 50}}},
        {"grows from the top", Type::bar, 25, {0.5f, 1}, {0, 1}, false, {{2, 98}, {98, 77}}, {{50, 73}}},
        {"grows from its middle", Type::bar, 50, middle, both, false, {{27, 27}, {73, 73}}, {{23, 50}, {50, 77}}},
        {"half the rate", Type::bar, 0, {0, 0}, {0.5f, 0}, false, {{48, 98}}, {{52, 50}}},
    };

    Driver driver;
    const auto sprite = make<Sprite>();
    // 100 x 100 pixels of 4 bytes, all 255, are opaque white, so the timer's red comes out
    // unchanged.
    sprite->setTexture(make<Texture>(Image{100, 100, std::vector<std::uint8_t>(40000, 255)}));
    const auto timer = make<ProgressTimer>(sprite);
    // The timer is centred on its position, so the picture covers 100 to 200 both ways.
    timer->setPosition({150, 150});
    timer->setColor(red);
    Stage::get().scene()->add(timer);
    // One timer serves all cases, so each case sets all five values and nothing is left over from
    // the one before.
    for (const Case& c : cases) {
        timer->type = c.type;
        timer->percentage = c.percentage;
        timer->midpoint = c.midpoint;
        // Along each axis a bar shows 1 - rate + rate * share. A rate of 0 keeps the full length,
        // and a rate of 0.5 at 0 percent leaves 50 of the 100 columns, so 48 shows and 52 doesn't.
        timer->barChangeRate = c.rate;
        timer->reversed = c.reversed;
        driver.step();
        for (const Vec2 point : c.shown)
            EXPECT_EQ(driver.pixel(int(100 + point.x), int(100 + point.y)), red)
                << c.reason << ": " << point.x << ", " << point.y;
        for (const Vec2 point : c.hidden)
            EXPECT_EQ(driver.pixel(int(100 + point.x), int(100 + point.y)), nothing)
                << c.reason << ": " << point.x << ", " << point.y;
    }

    timer->type = Type::radial;
    timer->reversed = false;
    timer->midpoint = {0, 0.5f};
    timer->percentage = 40;
    // Half opaque red gives 128 on black. Where two triangles of the fan overlapped, it would be
    // about 192.
    timer->setOpacity(128);
    driver.step();
    EXPECT_EQ(driver.pixel(110, 175), (Color{128, 0, 0})) << "no pixel is drawn twice";
}

} // namespace
