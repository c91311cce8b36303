/*
 * Checks how a design of 960 by 640 is laid over frames of other shapes, and that the projection
 * agrees with toFrame().
 */
#include "engine/base/screen.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Screen, designCoversTheFrame) {
    Screen screen;
    screen.frameSize = {1280, 720};
    EXPECT_NEAR(screen.viewScale(), 1.3333, 0.0001);
    // The larger scale wins: 1280 / 960 = 1.3333 makes the height 853.33, and (720 - 853.33) / 2 =
    // -66.67 hangs over at each end.
    EXPECT_NEAR(screen.viewport().origin.x, 0, 0.01);
    EXPECT_NEAR(screen.viewport().origin.y, -66.67, 0.01);
    EXPECT_NEAR(screen.viewport().size.x, 1280, 0.01);
    EXPECT_NEAR(screen.viewport().size.y, 853.33, 0.01);
    EXPECT_NEAR(screen.toFrame({480, 320}).y, 360, 0.01);
    EXPECT_NEAR(screen.toWorld({0, 0}).y, 50, 0.01);
}

TEST(Screen, pointsLandOnTheirPixels) {
    for (const Vec2 frame : {Vec2{960, 640}, Vec2{1280, 720}, Vec2{2048, 1536}}) {
        Screen screen;
        screen.frameSize = frame;
        for (const Vec2 world : {Vec2{0, 0}, Vec2{480, 320}, Vec2{900, 600}}) {
            const glm::vec4 clip = screen.projection() * glm::vec4(world, 0, 1);
            EXPECT_NEAR(clip.w, 0.8640625 * 640, 0.001);
            // Divides by w, then maps -1 to 1 onto the frame's pixels.
            const Vec2 pixel = (Vec2(clip) / clip.w + 1.0f) * 0.5f * frame;
            EXPECT_NEAR(pixel.x, screen.toFrame(world).x, 0.01);
            EXPECT_NEAR(pixel.y, screen.toFrame(world).y, 0.01);
        }
    }
}
