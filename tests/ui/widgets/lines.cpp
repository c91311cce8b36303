#include "engine/actions/actions.h"
#include "engine/pictures/frame_cache.h"
#include "engine/pictures/layer.h"
#include "ui/widget_test.h"
#include "ui/widgets/zel_diffusion_line.h"
#include "ui/widgets/zel_routed_node.h"

#include <cmath>
#include <cstdlib>

using namespace engine;

struct LineTest : WidgetTest {
    // How many degrees around the point have ink, by quarter from the top, clockwise.
    std::array<int, 4> inkAround(Vec2 middle, float radius) {
        driver.step(0);
        std::array<int, 4> found{};
        for (int degree = 0; degree < 360; ++degree) {
            const double turn = degree * M_PI / 180;
            const Color color =
                driver.pixel(int(middle.x + radius * std::sin(turn)), int(middle.y + radius * std::cos(turn)));
            found[degree / 90] += color.r > 0;
        }
        return found;
    }
};

TEST_F(LineTest, diffusionLinesTakeTurns) {
    srand48(7);
    FrameCache::get().add("red", plain(6, 100, {255, 0, 0}));
    FrameCache::get().add("blue", plain(6, 100, {1, 0, 255}));
    const auto burst = show(
        ZelDiffusionLine::create(0.1f, 50, 0, "lost", {{20, {"red"}}, {20, {"blue"}}, {0, {"red"}}, {9, {}}}, 0, 360),
        {300, 300});
    for (const int quarter : inkAround({300, 300}, 150))
        EXPECT_GT(quarter, 3);
    EXPECT_EQ(inkAround({300, 300}, 45), (std::array<int, 4>{})) << "the middle stays free";

    const auto shown = [&] {
        int index = -1, count = 0;
        for (std::size_t i = 0; i < burst->children().size(); ++i)
            if (burst->children()[i]->visible())
                index = int(i), ++count;
        return count == 1 ? index : -1;
    };
    EXPECT_EQ(shown(), 0);
    driver.step(0.25f);
    EXPECT_EQ(shown(), 1) << "one change, the rest is kept";
    driver.step(0);
    EXPECT_EQ(shown(), 2);
    driver.step(0);
    EXPECT_EQ(shown(), 2);

    burst->remove();
    show(ZelDiffusionLine::create(1, 50, 0, "lost", {{40, {"red"}}}, 0, 90), {300, 300});
    const auto quarter = inkAround({300, 300}, 150);
    EXPECT_GT(quarter[0], 10);
    EXPECT_EQ(quarter[2], 0);
    ZelDiffusionLine::create(1, 50, 0, "lost", {}, 0, 90)->enter(); // no groups: nothing to switch
    const auto crowded = ZelDiffusionLine::create(1, 50, 0, "lost", {{INT32_MAX, {"red"}}}, 0, 361);
    EXPECT_EQ(crowded->children()[0]->children().size(), 720u);
    driver.step();
}

TEST_F(LineTest, routedNodeStampsItsChildren) {
    const auto node = show(ZelRoutedNode::create(moveBy(3, {100, 0}), 4, {0, 0}), {100, 100}); // every 20 points
    node->add(make<ColorLayer>(Color{255, 0, 0}, Vec2(4, 4)));
    const auto stamps = [&] {
        driver.step();
        std::vector<int> found;
        for (int x = 0; x <= 200; x += 10)
            if (driver.pixel(x + 1, 101).r)
                found.push_back(x);
        return found;
    };
    EXPECT_EQ(stamps(), (std::vector{100, 120, 140, 160, 180, 200}));
    node->setDisplayIndex(2, 3);
    EXPECT_EQ(stamps(), (std::vector{140, 160}));
    node->setDisplayIndex(-5, 99);
    EXPECT_EQ(stamps().size(), 6u);
    EXPECT_FALSE(ZelRoutedNode::create({}, 4, {0, 0}));
}
