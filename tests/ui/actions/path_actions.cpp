/*
 * Runs spline moves on a bare node and compares its place at chosen shares of the duration with
 * points worked out beforehand. Starting a move yields a step function that takes a share from 0
 * to 1, and expectAt then reads the node.
 */
#include "ui/actions/path_actions.h"

#include "ui/widget_test.h"

#include <algorithm>

using engine::Vec2;

namespace {

struct Splines : WidgetTest {
    const engine::Ref<engine::Node> node = engine::make<engine::Node>();

    void expectAt(Vec2 expected, const char* reason) {
        EXPECT_NEAR(node->position().x, expected.x, 1e-3f) << reason;
        EXPECT_NEAR(node->position().y, expected.y, 1e-3f) << reason;
    }
};

TEST_F(Splines, GoThroughTheirPoints) {
    const std::vector<Vec2> corner{{0, 0}, {100, 0}, {100, 100}};
    const struct {
        const char* reason;
        PathMove move;
        std::array<Vec2, 4> places; // at the start, after a quarter (worked out by hand), halfway, at the end
    } cases[] = {
        {"begins at its first point",
         {PathMove::spline, corner, true},
         {{{0, 0}, {50, -3.125f}, {100, 0}, {100, 100}}}},
        {"without tension", {PathMove::spline, corner, true, 0}, {{{0, 0}, {50, -6.25f}, {100, 0}, {100, 100}}}},
        {"from where the node is", {PathMove::spline, corner}, {{{9, 9}, {59, 5.875f}, {109, 9}, {109, 109}}}},
        {"accelerated, no points", {.shape = PathMove::spline, .startSpeed = 1}, {{{9, 9}, {9, 9}, {9, 9}, {9, 9}}}},
        {"by chords, no points",
         {.shape = PathMove::chordSpline, .absolute = true},
         {{{0, 0}, {0, 0}, {0, 0}, {0, 0}}}},
    };
    for (const auto& [reason, move, places] : cases) {
        // Relative moves count from here, so the place is set before start: 9 - 3.125 gives the
        // 5.875 above.
        node->setPosition({9, 9});
        const auto step = moveOnPath(1, move).start(*node);
        for (std::size_t i = 0; const float share : {0.0f, 0.25f, 0.5f, 1.0f}) {
            step(share);
            expectAt(places[i++], reason);
        }
    }
    // Two cases have no points, but the fault is logged once.
    EXPECT_EQ(std::ranges::count(driver.log, "fault: Invalid configuration. It must at least have one control point"),
              1);
}

TEST_F(Splines, RetraceTheirPoints) {
    const auto there = moveOnPath(1, {PathMove::spline, {{5, 0}, {100, 0}, {100, 100}}});
    // Runs the move to its end first, because the way back starts from where the node then is.
    there.start (*node)(1);
    const auto back = there.reversed().start(*node);
    back(0.5f);
    // The way back is relative too: it passes (95, 0) rather than the middle point (100, 0), and
    // ends at the node's old place rather than at the first point (5, 0).
    expectAt({95, 0}, "halfway");
    back(1);
    expectAt({0, 0}, "where the node was before");
}

}
