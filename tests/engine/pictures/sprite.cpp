/*
 * Draws sprites and colour layers through a Driver and judges them by the pixels read back.
 * sheet() paints numbers as colours and seen() turns colours back into numbers, so that the
 * expected frames read as small pictures. The fixture puts one sprite into the scene of
 * Stage::get(); a test changes it, steps the driver and then looks, since a change shows only once
 * a frame is drawn.
 */
#include "engine/pictures/sprite.h"

#include "engine/files/files.h"
#include "engine/pictures/layer.h"
#include "engine/scene/stage.h"
#include "engine/scratch.h"
#include "engine/testing/driver.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

// Upright 3 x 2: 1 2 3
//                4 5 6
constexpr int wide = 3, high = 2;
// Works for 1 to 6, as 7 would overflow a byte: 1 gives {40, 215, 7} and 6 gives {240, 15, 7}. The
// blue of 7 keeps black from passing for a number.
Color colorOf(int number) { return {std::uint8_t(40 * number), std::uint8_t(255 - 40 * number), 7}; }

// The picture stands upright at (1, 1) and lies turned by a quarter, clockwise, at (5, 1).
Ref<Texture> sheet() {
    static const int rows[5][8] = {
        {0, 0, 0, 0, 0, 0, 0, 0}, // nothing
        {0, 1, 2, 3, 0, 4, 1, 0}, //
        {0, 4, 5, 6, 0, 5, 2, 0}, //
        {0, 0, 0, 0, 0, 6, 3, 0}, //
        {0, 0, 0, 0, 0, 0, 0, 0},
    };
    Image image{8, 5};
    for (const auto& row : rows)
        for (const int number : row) {
            const Color color = number ? colorOf(number) : Color{0, 0, 0, 0};
            image.rgba.insert(image.rgba.end(), {color.r, color.g, color.b, color.a});
        }
    auto texture = make<Texture>(image);
    // Blending neighbouring pixels would give colours that match no number.
    texture->setSmooth(false);
    return texture;
}

// Members are made in this order, so the driver stands before the sprite is made and the
// constructor asks for the scene.
struct SpriteTest : testing::Test {
    Driver driver;
    Ref<Sprite> sprite = make<Sprite>();

    SpriteTest() {
        sprite->setAnchor({0, 0});
        sprite->setPosition({100, 100});
        Stage::get().scene()->add(sprite);
    }
    // The numbers seen in a block of 5 x 4 pixels from (99, 99), rows from the top.
    std::vector<std::string> seen() {
        driver.step();
        std::vector<std::string> rows;
        // y counts upwards, so going down gives the top row first. A 3 x 2 picture with its lower
        // left corner at (100, 100) leaves a border of one pixel or more.
        for (int y = 102; y >= 99; --y) {
            std::string row;
            for (int x = 99; x < 104; ++x) {
                int number = 0;
                for (int candidate = 1; candidate <= wide * high; ++candidate)
                    if (driver.pixel(x, y) == colorOf(candidate))
                        number = candidate;
                row += number ? char('0' + number) : '.';
            }
            rows.push_back(row);
        }
        return rows;
    }
};

using Rows = std::vector<std::string>;

TEST_F(SpriteTest, turnedFramesAndTheirPartsLookUpright) {
    const auto texture = sheet();
    for (const bool turned : {false, true}) {
        SCOPED_TRACE(turned ? "turned" : "upright");
        sprite->flipX = sprite->flipY = false;
        // The size is the upright one in both passes, though the turned picture takes 2 x 3 pixels
        // of the sheet.
        sprite->setFrame(Frame{texture, {{turned ? 5 : 1, 1}, {wide, high}}, turned, {0, 0}, {wide, high}});
        EXPECT_EQ(seen(), (Rows{".....", ".123.", ".456.", "....."}));

        sprite->setPart({{1, 0}, {2, 2}});
        EXPECT_EQ(sprite->size(), Vec2(2, 2));
        EXPECT_EQ(seen(), (Rows{".....", ".23..", ".56..", "....."}));
        sprite->setPart({{0, 1}, {2, 1}}); // of the whole picture again
        EXPECT_EQ(seen(), (Rows{".....", ".....", ".45..", "....."}));
        // Unlike setPart(), this counts within the present cut: that is 4 5, and one pixel to the
        // right is the 5.
        const Frame inner = sprite->frame().part({{1, 0}, {1, 1}});
        sprite->setFrame(inner);
        EXPECT_EQ(seen(), (Rows{".....", ".....", ".5...", "....."}));
    }
}

TEST_F(SpriteTest, pictureStandsInTheUntrimmedSizeAndFlipsWithIt) {
    // Centred, the picture would begin at (1, 1) of the 5 x 4; the offset takes it one left and
    // one up, into the top left corner.
    sprite->setFrame(Frame{sheet(), {{1, 1}, {wide, high}}, false, {-1, 1}, {5, 4}});
    sprite->setPosition({99, 99});
    EXPECT_EQ(sprite->size(), Vec2(5, 4));
    EXPECT_EQ(seen(), (Rows{"123..", "456..", ".....", "....."}));
    sprite->flipX = true;
    EXPECT_EQ(seen(), (Rows{"..321", "..654", ".....", "....."}));
    sprite->flipY = true;
    EXPECT_EQ(seen(), (Rows{".....", ".....", "..654", "..321"}));
}

TEST_F(SpriteTest, missingPicturesChangeNothing) {
    const Scratch scratch;
    Files::get().setSearchPaths({scratch.path});
    scratch.write("broken.pn_", "no picture");
    ASSERT_TRUE((Image{1, 1, {255, 0, 0, 255}}.savePng(scratch.path + "red.pn_")));

    EXPECT_TRUE(sprite->setFile("red.pn_"));
    EXPECT_FALSE(sprite->setFile("broken.pn_"));
    EXPECT_FALSE(sprite->setFile("missing.pn_"));
    EXPECT_FALSE(sprite->setFrame("unknown"));
    driver.step();
    EXPECT_EQ(driver.pixel(100, 100), (Color{255, 0, 0}));

    // Without a texture nothing is drawn, but the size of the last picture stays.
    sprite->setTexture(nullptr);
    driver.step();
    EXPECT_EQ(sprite->size(), Vec2(1, 1));
    EXPECT_EQ(driver.pixel(100, 100), (Color{0, 0, 0}));
}

TEST_F(SpriteTest, colourAndOpacityAreItsOwn) {
    const auto white = make<Texture>(Image{1, 1, {255, 255, 255, 255}});
    const auto child = make<Sprite>();
    child->setAnchor({0, 0});
    child->setPosition({2, 0});
    child->setTexture(white);
    sprite->add(child);
    sprite->setTexture(white);
    sprite->setColor({200, 100, 0});
    sprite->setOpacity(300);
    EXPECT_EQ(sprite->opacity(), 255);
    // 51 of 255 is a fifth, so 200, 100, 0 becomes 40, 20, 0 over black. The child two pixels to
    // the right stays white, as it takes neither colour nor opacity from its parent.
    sprite->setOpacity(51);
    driver.step();
    EXPECT_EQ(driver.pixel(100, 100), (Color{40, 20, 0}));
    EXPECT_EQ(driver.pixel(102, 100), (Color{255, 255, 255}));

    // With both factors zero the sprite leaves black. At double width it covers pixel 101, which
    // would read 40, 20, 0 with the blending used before.
    sprite->blend = {Factor::zero, Factor::zero};
    sprite->setScale({2, 1});
    driver.step();
    EXPECT_EQ(driver.pixel(101, 100), (Color{0, 0, 0}));
}

TEST_F(SpriteTest, colourLayersArePlacedByTheirCorner) {
    const auto layer = make<ColorLayer>(Color{0, 0, 255, 51}, Vec2{20, 10});
    EXPECT_EQ(layer->opacity(), 51);
    EXPECT_EQ(make<Layer>()->size(), Vec2(960, 640));
    Stage::get().scene()->add(layer);
    layer->setPosition({300, 200});
    driver.step();
    EXPECT_EQ(driver.pixel(300, 200), (Color{0, 0, 51}));
    EXPECT_EQ(driver.pixel(319, 209), (Color{0, 0, 51}));
    EXPECT_EQ(driver.pixel(320, 209), (Color{0, 0, 0}));

    layer->setScale({2, 2}); // but they grow about their middle
    driver.step();
    // The middle is (310, 205), so the 40 x 20 pixels begin at (290, 195).
    EXPECT_EQ(driver.pixel(290, 195), (Color{0, 0, 51}));
    EXPECT_EQ(driver.pixel(289, 195), (Color{0, 0, 0}));
}

} // namespace
