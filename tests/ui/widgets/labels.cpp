#include "engine/box_font.h"
#include "engine/heap_peak.h"
#include "engine/scratch.h"
#include "engine/text/bitmap_font.h"
#include "ui/widget_test.h"
#include "ui/widgets/zel_label_bm_font.h"
#include "ui/widgets/zel_label_ttf.h"

using namespace engine;

struct LabelWidgetTest : WidgetTest {
    using WidgetTest::WidgetTest;

    static std::string font() {
        static const Scratch scratch;
        static const std::string path = scratch.write("box.ttf", boxFont({{U' ', 1000}, {U'a', 1000}}));
        return path;
    }
    Ref<ZelLabelTTF> label(std::string text) {
        auto label = show(ZelLabelTTF::create(std::move(text), font(), 20), {200, 200});
        label->setColor({0, 0, 255});
        return label; // a box of 20 by 20 for each character
    }
    Color at(int x, int y) {
        driver.step();
        return driver.pixel(x, y);
    }
};

TEST_F(LabelWidgetTest, anAbsurdOutlineIsLeftOut) {
    const auto text = label("a");
    for (const float size : {1000.0f, 8e6f}) {
        text->setStroke(size, {255, 0, 0}, {0, 0});
        expectNear(at(200, 200), {0, 0, 255});
        EXPECT_TRUE(text->children().empty()) << size;
    }
}

TEST_F(LabelWidgetTest, outlineLiesAroundTheTextOnly) {
    const auto text = label("a");
    text->setStroke(4, {255, 0, 0}, {0, 0});
    text->setOpacity(128);
    expectNear(at(200, 200), {0, 0, 128}, 2); // nothing of the outline shines through
    for (const Vec2 beside : {Vec2(188, 200), {211, 200}, {200, 188}, {200, 211}})
        expectNear(driver.pixel(int(beside.x), int(beside.y)), {128, 0, 0}, 2);
    expectNear(driver.pixel(216, 200), {0, 0, 0});
    EXPECT_EQ(text->size(), Vec2(20, 20));

    text->setStroke(4, {0, 255, 0}, {6, 0});
    expectNear(at(218, 200), {0, 128, 0}, 2);
    expectNear(driver.pixel(188, 200), {0, 0, 0});

    driver.loseContext();
    expectNear(at(218, 200), {0, 128, 0}, 2);
    text->setString("aa");
    expectNear(at(228, 200), {0, 128, 0}, 2);
    text->setStroke(0);
    expectNear(at(228, 200), {0, 0, 0});
}

TEST_F(LabelWidgetTest, aChangingOutlineLooksLikeAStandingOne) {
    constexpr int meeting = 64, apart = 8; // the GPU rounds after each copy of the letters
    const struct {
        const char* reason;
        const char* text;
        float stroke;
        int opacity;
        int difference; // of a pixel at most; 0: it has a picture again
        bool hidesLast = false;
        float size = 20;
    } cases[] = {
        {"outlines that meet", "Gold 1,250 illi", 2, 255, meeting},
        {"translucent ones would be darker there", "Łódź 00:59", 2.4f, 128, 0},
        {"ink far right in its box, as that of an opening bracket in Chinese", "other⢸", 0.5f, 255, apart, false, 40},
        {"two lines", "up\nhill", 2, 255, meeting},
        {"too thick", "12", 12, 255, 0},
        {"each letter has marks", "a\u0301e\u0301", 2, 255, meeting},
        {"a hidden letter", "Gold|", 2, 255, meeting, true},
    };
    for (const auto& c : cases) {
        const auto text = show(ZelLabelTTF::create(c.text, "", c.size), {200, 200});
        text->setStyle({.size = c.size, .hidesLast = c.hidesLast});
        text->setStroke(c.stroke, {255, 0, 0}, {0.6f, -0.8f});
        text->setOpacity(c.opacity);
        driver.step();
        const Image standing = driver.picture();
        text->setString("other");
        text->setString(c.text);
        driver.step();
        const Image changed = driver.picture();
        EXPECT_EQ(text->hasPicture(), c.difference == 0) << c.reason;
        EXPECT_EQ(Canvas::get().drawCalls() == 1, c.difference > 0) << c.reason;
        int difference = 0;
        for (std::size_t i = 0; i < standing.rgba.size(); ++i)
            difference = std::max(difference, std::abs(standing.rgba[i] - changed.rgba[i]));
        EXPECT_LE(difference, c.difference) << c.reason;
        text->remove();
    }
}

struct LargeScreenTest : LabelWidgetTest {
    LargeScreenTest() : LabelWidgetTest({.frame = {1920, 1280}}) {}
};

TEST_F(LargeScreenTest, noLabelCosts64Megabytes) {
    const struct {
        const char* reason;
        std::string text;
        float size, stroke;
    } cases[] = {
        {"wide and high", repeated("W", 225) + repeated("\n", 223) + "W", 24, 0},
        {"an outline as sharp as the screen", repeated("W", 75) + repeated("\n", 36) + "W", 24, 0.1f},
        {"huge letters", lettersFrom(0x100, 210), 999, 0},
        {"every letter", lettersFrom(0x800, 50'000), 8, 0},
        {"endless", repeated("a\n", 1'000'000), 24, 0},
    };
    driver.step();
    for (const auto& c : cases) {
        const HeapPeak heap;
        const auto label = show(ZelLabelTTF::create(c.text, "", c.size), {480, 320});
        label->setStroke(c.stroke);
        driver.step();
        EXPECT_LT(heap.megabytes(), 64) << c.reason;
        EXPECT_TRUE(label->hasPicture()) << c.reason;
        EXPECT_EQ(label->hasStrokeTexture(), c.stroke > 0) << c.reason;
        label->remove();
    }
}

TEST_F(LargeScreenTest, outlineIsAsSharpAsTheScreen) {
    const auto text = label("a");
    text->setStroke(4, {255, 0, 0}, {0, 0});
    driver.step();
    expectNear(driver.pixel(400 - 27, 400), {255, 0, 0}, 8); // 20 is the text's edge, 28 the outline's
    expectNear(driver.pixel(400 - 30, 400), {0, 0, 0});
    expectNear(driver.pixel(400 + 26, 400), {255, 0, 0}, 8);
    expectNear(driver.pixel(400 - 21, 400), {255, 0, 0}, 8);
    expectNear(driver.pixel(400 - 19, 400), {0, 0, 255}, 8);
}

TEST_F(LabelWidgetTest, farLabelsLetGoOfTheirTextures) {
    const auto text = label("a");
    text->setStroke(2, {255, 0, 0});
    driver.step();
    ASSERT_TRUE(text->hasStrokeTexture());
    text->setPosition({200 + 960, 200}); // less than a window away
    driver.step(1 / 30.0f, 100);
    EXPECT_TRUE(text->hasStrokeTexture());
    text->setPosition({200, -4 * 640});
    driver.step();
    EXPECT_FALSE(text->hasStrokeTexture());
    EXPECT_FALSE(text->hasPicture());
    text->setPosition({200, 200});
    driver.step();
    EXPECT_TRUE(text->hasStrokeTexture());
    EXPECT_TRUE(text->hasPicture());

    text->distoryTexture(); // as a frame with too many new labels does
    text->distoryStrokeTexture();
    expectNear(at(200, 200), {0, 0, 255});
    expectNear(driver.pixel(189, 200), {255, 0, 0}, 60);
}

TEST_F(LabelWidgetTest, shaderDrawsTheOutlineToo) {
    ZelLabelTTF::enableHardwareEffect(true);
    const auto text = label("a");
    text->setStroke(4, {255, 0, 0}, {0, 0});
    expectNear(at(200, 200), {0, 0, 255});
    expectNear(driver.pixel(188, 200), {255, 0, 0}, 2);
    text->distoryStrokeTexture();
    expectNear(driver.pixel(216, 200), {0, 0, 0});
    ZelLabelTTF::enableHardwareEffect(false);
}

TEST_F(LabelWidgetTest, bitmapCharactersWave) {
    auto font = make<BitmapFont>();
    font->texture = plain(20, 20, {255, 255, 255}).texture;
    font->lineHeight = 20;
    font->glyphs[U'1'] = {.rect = {{0, 0}, {10, 20}}, .advance = 12};
    const auto label = show(make<ZelLabelBMFont>("11\n1", font), {200, 200});
    label->setAnchor(Vec2(0));
    EXPECT_EQ(label->size(), Vec2(24, 40));
    expectNear(at(205, 239), {255, 255, 255});
    expectNear(driver.pixel(211, 230), {0, 0, 0});
    expectNear(driver.pixel(213, 239), {255, 255, 255});
    expectNear(driver.pixel(205, 201), {255, 255, 255});
    expectNear(driver.pixel(213, 210), {0, 0, 0});

    label->setString("111");
    label->setWaveShow(120, 10, 3);
    EXPECT_EQ(label->size(), Vec2(45, 20));
    expectNear(at(208, 221), {255, 255, 255}); // the first one reaches 2 beyond the line
    expectNear(driver.pixel(223, 211), {0, 0, 0});
    expectNear(driver.pixel(223, 209), {255, 255, 255}); // 10 lower
    expectNear(driver.pixel(223, 191), {255, 255, 255});
    expectNear(driver.pixel(238, 219), {255, 255, 255});

    label->setString("1x1");
    EXPECT_NE(driver.log.back().find("FontDefinition could not be found!"), std::string::npos) << driver.log.back();
    EXPECT_EQ(label->size(), Vec2(30, 20));
    EXPECT_FALSE(ZelLabelBMFont::create("1", "lost.fnt"));
}
