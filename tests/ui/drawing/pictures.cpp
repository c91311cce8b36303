/*
 * Shows sprites in a test window and reads pixels back to check shading, scaling, slicing and the
 * handling of missing frames. Pictures are generated in memory by plain and picture, so the
 * expected colours can be computed by hand. A change to a widget becomes readable after a step of
 * the driver, which at takes before it reads.
 */
#include "engine/files/files.h"
#include "engine/gpu/texture_cache.h"
#include "engine/pictures/frame_cache.h"
#include "ui/widget_test.h"
#include "ui/widgets/zel_scale9_sprite.h"
#include "ui/widgets/zel_sprite_node.h"

using namespace engine;

struct PictureTest : WidgetTest {
    // Draws a frame before reading, so a change made just before the call is visible.
    Color at(int x, int y) {
        driver.step();
        return driver.pixel(x, y);
    }
};

TEST_F(PictureTest, grayAndHighlightComeFromTheShader) {
    const auto sprite = show(ZelGraySprite::createWithSpriteFrame(plain(40, 40, {200, 100, 0})), {100, 100});
    sprite->setColor({255, 0, 255});
    // The picture's (200, 100, 0) times the sprite's (255, 0, 255) leaves the red.
    expectNear(at(100, 100), {200, 0, 0}); // its colour counts

    const int gray = 118; // 0.299 * 200 + 0.587 * 100
    const int lit = 102;  // 0.4 * 255
    sprite->setSpriteState(2);
    // The highlight adds 102 to the picture's own colours: red stops at 255, and green is 100 +
    // 102 although the sprite's colour has no green.
    expectNear(at(100, 100), {255, 100 + lit, lit});
    sprite->setGray(true);
    // Gray is the 1 and highlight the 2 of the state, so both together make 3.
    EXPECT_EQ(sprite->getSpriteState(), 3);
    expectNear(at(100, 100), {gray + lit, gray + lit, gray + lit});
    sprite->setSpriteState(0);
    // Setting the state to 0 takes the highlight away but leaves gray on, as setGray alone
    // controls it.
    EXPECT_EQ(sprite->getSpriteState(), 1);
    expectNear(at(100, 100), {gray, gray, gray});

    sprite->setOpacity(128);
    // 118 * 128 / 255 is 59, over a black background.
    expectNear(at(100, 100), {59, 59, 59});
    // The shader has to be built again for the new context, with the same result.
    driver.loseContext();
    expectNear(at(100, 100), {59, 59, 59});

    sprite->setGray(false);
    EXPECT_EQ(sprite->getSpriteState(), 0);
    expectNear(at(100, 100), {100, 0, 0});
    sprite->setSpriteState(2);
    sprite->setGray(true);
    sprite->setGray(false);
    // Turning gray on and off again doesn't lose the highlight.
    EXPECT_EQ(sprite->getSpriteState(), 2);
}

TEST_F(PictureTest, missingFrameIsToldInABox) {
    EXPECT_FALSE(ZelGraySprite::createWithSpriteFrameName("lost.png"));
    ASSERT_EQ(driver.window().messages.size(), 1u);
    EXPECT_EQ(driver.window().messages[0].text, "Invalid spriteFrameName: lost.png");
    EXPECT_EQ(driver.window().messages[0].title, "ERROR");
}

TEST_F(PictureTest, spriteNodeTakesTheSizeOfItsPicture) {
    const auto node =
        show(ZelSpriteNode::createWithGraySprite(ZelGraySprite::createWithSpriteFrame(plain(30, 20, {0, 255, 0})), 2),
             {100, 100});
    // Twice 30 by 20, centred on (100, 100), covers 70 to 130 and 80 to 120; the pixels below lie
    // just inside and outside that.
    EXPECT_EQ(node->size(), Vec2(60, 40));
    expectNear(at(71, 81), {0, 255, 0});
    expectNear(at(128, 118), {0, 255, 0});
    expectNear(at(69, 100), {0, 0, 0});
    node->setOpacity(0);
    expectNear(at(100, 100), {0, 0, 0});
    node->setOpacity(255);
    node->setPicture(plain(50, 50, {0, 0, 255}));
    // A new picture keeps the factor 2 and changes the size.
    EXPECT_EQ(node->size(), Vec2(100, 100));
    expectNear(at(52, 52), {0, 0, 255});
}

// Red corners, green edges, blue middle.
static Color nine(int x, int y) {
    // Counts in how many directions the pixel lies in the border of 10: two make a corner, one an
    // edge.
    const int edges = (x < 10 || x >= 30) + (y < 10 || y >= 30);
    return edges == 2 ? Color{255, 0, 0} : edges == 1 ? Color{0, 255, 0} : Color{0, 0, 255};
}

TEST_F(PictureTest, nineSliceKeepsItsCorners) {
    const auto sprite = show(ZelScale9Sprite::create(), {100, 100});
    driver.step(); // shows nothing yet
    sprite->setSpriteFrame(picture(40, 40, nine), {{10, 10}, {20, 20}});
    EXPECT_EQ(sprite->size(), Vec2(40, 40));
    // The sprite now covers 100 to 300 by 100 to 200. Plain stretching by 5 and 2.5 would make the
    // corner 50 by 25, so (115, 115) would be red instead of blue.
    sprite->setSize({200, 100});

    struct {
        int x, y;
        Color color;
    } const cases[] = {
        {105, 105, {255, 0, 0}}, {295, 195, {255, 0, 0}}, {105, 195, {255, 0, 0}}, {295, 105, {255, 0, 0}},
        {200, 105, {0, 255, 0}}, {200, 195, {0, 255, 0}}, {105, 150, {0, 255, 0}}, {295, 150, {0, 255, 0}},
        {115, 115, {0, 0, 255}}, {285, 185, {0, 0, 255}}, {200, 150, {0, 0, 255}}, {200, 201, {0, 0, 0}},
    };
    driver.step();
    for (const auto& c : cases)
        EXPECT_EQ(driver.pixel(c.x, c.y), c.color) << c.x << ", " << c.y;

    sprite->setGray(true);
    expectNear(at(200, 150), {29, 29, 29}); // 0.114 * 255
    sprite->setSpriteState(2);
    EXPECT_EQ(sprite->getSpriteState(), 3);
}

TEST_F(PictureTest, nineSliceOfATurnedFrameLooksUpright) {
    const auto colors = [](int x, int y) { return Color{std::uint8_t(x * 6), std::uint8_t(y * 12), 100}; };
    Frame upright = picture(40, 20, colors);
    // Holds the upright picture turned by a quarter: its pixel (0, 0) is the upright (0, 19). The
    // colours differ along both axes, so a wrong turn or a mirrored one shows.
    Frame turned = picture(20, 40, [&](int x, int y) { return colors(y, 19 - x); });
    // The rectangle gives the size of the upright frame, not the 20 by 40 that are stored.
    turned.rect.size = {40, 20};
    turned.turned = true;
    const auto left = show(ZelScale9Sprite::create(), {0, 0}), right = show(ZelScale9Sprite::create(), {200, 0});
    left->setSpriteFrame(upright, {{10, 5}, {20, 10}});
    right->setSpriteFrame(turned, {{10, 5}, {20, 10}});
    left->setSize({100, 60});
    right->setSize({100, 60});
    driver.step();
    const Image image = driver.picture();
    // Rows of the picture count from the top, so sprites 60 high at the bottom of the window fill
    // the last 60 rows.
    for (int y = 581; y < 639; y += 3)
        for (int x = 1; x < 99; x += 3)
            expectNear(image.at(x, y), image.at(x + 200, y), 2);
    // Two empty areas would be equal as well; this proves that something was drawn.
    EXPECT_NE(image.at(5, 600), image.at(95, 600));
}

TEST_F(PictureTest, uncutPictureIsNeverStretched) {
    const auto sprite = show(ZelScale9Sprite::create(), {100, 100});
    sprite->setSpriteFrame(plain(40, 0, {255, 255, 255}));
    // A height of 0 counts as 1.
    EXPECT_EQ(sprite->size(), Vec2(40, 1));
    sprite->setSpriteFrame(plain(40, 40, {255, 255, 255}));
    // Without insets the picture stays 40 by 40 and ends at 140, whatever size is set.
    sprite->setSize({200, 100});
    expectNear(at(139, 139), {255, 255, 255});
    expectNear(at(141, 100), {0, 0, 0});
}
