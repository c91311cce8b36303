/*
 * Checks clipping by a stencil, fading by a mask and the stack of off-screen frames by reading
 * pixels of drawn scenes. The content is a plain red square, and the shape is often a ramp whose
 * alpha equals its column, so an expected value follows from the distance to the ramp's left edge.
 * A step must draw the scene before pixels are read; several reads may then share one drawing.
 */
#include "ui/drawing/zel_clipping_node.h"
#include "engine/pictures/layer.h"
#include "ui/drawing/zel_render_manager.h"
#include "ui/drawing/zel_render_sprite.h"
#include "ui/widget_test.h"

#include <GLES2/gl2.h>

using namespace engine;

struct ClippingTest : WidgetTest {
    Color at(int x, int y) {
        driver.step();
        return driver.pixel(x, y);
    }
    static Ref<ColorLayer> red() { return make<ColorLayer>(Color{255, 0, 0}, Vec2(200, 200)); }
    // From fully transparent at the left to fully opaque at the right.
    static Ref<ZelSpriteNode> ramp() {
        return ZelSpriteNode::createWithGraySprite(
            ZelGraySprite::createWithSpriteFrame(picture(256, 100,
                                                         [](int x, int) {
                                                             const auto a = std::uint8_t(x);
                                                             return Color{a, a, a, a};
                                                         })),
            1);
    }
};

TEST_F(ClippingTest, stencilDecidesWhatShows) {
    const auto node = show(ZelClippingNode::create(), {100, 100});
    node->add(red());
    // Without a stencil nothing shows, and inverted everything does.
    expectNear(at(150, 150), {0, 0, 0});
    node->setInverted(true);
    expectNear(at(150, 150), {255, 0, 0});

    node->setStencil(make<ColorLayer>(Color{}, Vec2(100, 100)));
    // The stencil covers 100 to 200 in both directions; inverted, the content shows outside it.
    expectNear(at(150, 150), {0, 0, 0});
    expectNear(at(250, 150), {255, 0, 0});
    node->setInverted(false);
    expectNear(at(150, 150), {255, 0, 0});
    expectNear(at(250, 150), {0, 0, 0});

    const auto shape = ramp();
    shape->setAnchor(Vec2(0));
    node->add(shape);
    // Moves the child out of the list of children into the stencil's place; it keeps running there
    // until the node is removed.
    node->setChildToStencil(*shape);
    EXPECT_EQ(node->getStencil(), shape.get());
    EXPECT_EQ(node->children().size(), 1u);
    EXPECT_TRUE(shape->running());
    node->setAlphaThreshold(0.5f);
    // The ramp starts at 100, so x = 220 is its column 120. The threshold of a half lies at 127.5,
    // between the two pixels.
    expectNear(at(220, 150), {0, 0, 0});   // alpha 120
    expectNear(at(236, 150), {255, 0, 0}); // alpha 136
    shape->setVisible(false);
    // A hidden stencil lets nothing through.
    expectNear(at(236, 150), {0, 0, 0});
    node->remove();
    EXPECT_FALSE(shape->running());
}

TEST_F(ClippingTest, tellsOfAnErrorOfGl) {
    show(ZelClippingNode::create(red()), {100, 100});
    // The first step shows that ordinary drawing logs nothing.
    driver.log.clear();
    driver.step();
    // GL keeps an error until it is asked for, so the next visit finds this one and the visit
    // after it finds none: one line for two steps.
    glEnable(0); // no such switch
    driver.step();
    driver.step();
    EXPECT_EQ(driver.log, std::vector<std::string>{"OpenGL error 0x0500 in ZelClippingNode visit 211"});
}

TEST_F(ClippingTest, maskFadesItsContent) {
    const auto mask = ramp();
    const auto sprite = show(ZelRenderSprite::create(mask), {300, 300});
    const auto content = red();
    content->setPosition({-100, -100});
    sprite->add(content);
    // The mask doesn't count as a child.
    EXPECT_EQ(sprite->children().size(), 1u);

    // The mask reaches from 172 to 428 and from 250 to 350, the content from 200 to 400.
    expectNear(at(300, 300), {128, 0, 0}, 2);
    expectNear(driver.pixel(390, 300), {218, 0, 0}, 2);
    expectNear(driver.pixel(300, 240), {0, 0, 0});
    expectNear(driver.pixel(410, 300), {0, 0, 0});

    sprite->setOpacity(128);
    expectNear(at(300, 300), {64, 0, 0}, 2);
    sprite->setOpacity(255);
    sprite->setRotation(90); // clockwise: opaque at the bottom
    // After the turn, 90 below the centre is column 128 + 90. The mask is now 100 wide, from 250
    // to 350, which leaves x = 240 outside.
    expectNear(at(300, 210), {218, 0, 0}, 2);
    expectNear(driver.pixel(240, 300), {0, 0, 0});
    EXPECT_TRUE(g_NodeCliped(*content, {240, 300})) << "no touches where it doesn't show";
    EXPECT_FALSE(g_NodeCliped(*content, {300, 210}));
    driver.loseContext();
    expectNear(at(300, 210), {218, 0, 0}, 2);

    // Without a mask the content shows in full, and touches count there again.
    sprite->setMaskSprite(nullptr);
    EXPECT_FALSE(mask->running());
    EXPECT_FALSE(g_NodeCliped(*content, {240, 240}));
    expectNear(at(240, 240), {255, 0, 0});
    sprite->clear();
    expectNear(at(240, 240), {0, 0, 0});
}

// Half-transparent children that overlap fade as one picture.
TEST_F(ClippingTest, contentFadesAsOne) {
    const auto sprite = show(ZelRenderSprite::create(), {100, 100});
    sprite->add(red());
    sprite->add(red());
    sprite->setOpacity(128);
    // Faded one by one, the two squares would add up to about 191.
    expectNear(at(150, 150), {128, 0, 0});
}

TEST_F(ClippingTest, framesAreAStack) {
    ZelRenderManager& manager = ZelRenderManager::sharedRenderManger();
    EXPECT_EQ(manager.getFrameCount(), 1);
    const auto outer = show(ZelRenderSprite::create(), {100, 100});
    const auto inner = ZelRenderSprite::create(ramp());
    outer->add(inner);
    inner->add(red());
    // The inner ramp is centred on x = 100 and starts at -28, so 110 is column 138.
    expectNear(at(110, 120), {138, 0, 0}, 2);
    EXPECT_EQ(manager.getFrameCount(), 2);
    // One frame for each of the two nested sprites; a third call finds none. The next drawing
    // makes them anew.
    EXPECT_TRUE(manager.clearTopFrame());
    EXPECT_TRUE(manager.clearTopFrame());
    EXPECT_FALSE(manager.clearTopFrame());
    expectNear(at(110, 120), {138, 0, 0}, 2);
}
