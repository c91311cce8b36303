/*
 * Drives the UI manager with small style, list frame, font and colour tables and checks what the
 * window shows and which widgets exist. The fixture writes pictures and a sheet to files and fills
 * the readers, so tests can create widgets by tag. Widgets are known by name: creating one under a
 * name in use replaces the old one, and its position must be set again. Tests that alter global
 * state, such as the font map, put it back themselves.
 */
#include "ui/drawing/ui_pictures.h"
#include "engine/pictures/frame_cache.h"
#include "tables/presentation.h"
#include "ui/drawing/zel_render_sprite.h"
#include "ui/ui_test.h"
#include "ui/widget_test.h" // prints colours
#include "ui/widgets/zel_button.h"
#include "ui/widgets/zel_label_ttf.h"

using engine::Color;
using engine::FrameCache;

namespace {

constexpr Color black{0, 0, 0}, white{255, 255, 255}, red{255, 0, 0}, blue{0, 0, 255};

class Pictures : public UITest {
protected:
    Pictures() : UITest(true) {
        writeSheet("sheet");
        writePicture("ui/white.png", 10, 10, white);
        writePicture("ui/dim.png", 10, 10, {100, 100, 100});
        // After the tag come the picture, its sheet, the scale in millionths and the additive
        // flag. With a sheet the picture is a frame in it, without one a file. The last two rows
        // point at a frame and a file that don't exist.
        UIStyleInfoReader::getInstance().initialFrom(Kelm::writeTable<Config::UIStyle>({
            {{1, 0}, "red", "red", "sheet", 2'000'000, 0},
            {{2, 0}, "blue", "blue", "sheet", 1'000'000, 0},
            {{3, 0}, "white", "white.png", "", 500'000, 0},
            {{4, 0}, "glow", "dim.png", "", 1'000'000, 1},
            {{5, 0}, "missing", "none", "sheet", 1'000'000, 0},
            {{6, 0}, "lost", "none.png", "", 1'000'000, 0},
        }));
        // The list of blink holds a frame that the sheet lacks, empty has no frames, and away
        // names a sheet that was never written.
        UIListFrameInfoReader::getInstance().initialFrom(Kelm::writeTable<Config::UIListFrame>({
            {{1, 0}, "blink", "sheet", 1'000'000, 0, {"red", "none", "blue"}},
            {{2, 0}, "empty", "sheet", 1'000'000, 0, {}},
            {{3, 0}, "away", "no sheet", 1'000'000, 0, {"gone"}},
        }));
        UIFontInfoReader::getInstance().initialFrom(
            Kelm::writeTable<Config::UIFont>({{{1, 0}, "title", "letters"}, {{2, 0}, "text", "plain"}}));
        UIColorInfoReader::getInstance().initialFrom(Kelm::writeTable<Config::UIColor>({{1, "ocean", 0, 0, 255, 128}}));
    }

    Color colorAt(int x, int y) {
        driver.step();
        return driver.pixel(x, y);
    }
};

TEST_F(Pictures, ATagIsAFrameOrAFile) {
    ui().createUINodeSpriteByResourceTag("a", "main", "red");
    ui().setUINodePostion("a", 100, 100);
    // The frame is 10 wide, so doubled and centred it covers 90 to 110.
    EXPECT_EQ(colorAt(105, 108), red) << "at twice its size";
    EXPECT_EQ(colorAt(111, 100), black);
    ui().createUINodeSpriteByResourceTag("a", "main", "white");
    ui().setUINodePostion("a", 100, 100);
    EXPECT_EQ(colorAt(101, 101), white);
    // Half of 10 reaches 2.5 to either side, from 97.5 to 102.5.
    EXPECT_EQ(colorAt(104, 100), black) << "at half its size";
    // Works on a sprite too, despite the name.
    ui().setButtonImage("a", "blue");
    EXPECT_EQ(colorAt(101, 101), blue);

    // Sizes come in thousandths of a pixel: 10 * 2 * 1000 here, 10 * 0.5 * 1000 below.
    EXPECT_EQ(getPictureWideHeight("red", false), 20'000);
    EXPECT_EQ(getPictureWideHeight("white", true), 5'000);
    // Three ways to fail: a frame that the sheet lacks, a file that isn't there and a tag without
    // a row.
    for (const char* tag : {"missing", "lost", "no tag"}) {
        ui().createUINodeSpriteByResourceTag("a", "main", "red");
        ui().createUINodeSpriteByResourceTag("a", "main", tag);
        EXPECT_FALSE(ui().getUIObjectIsExist("a")) << tag << ": the older widget has gone all the same";
        EXPECT_EQ(getPictureWideHeight(tag, false), 0);
        EXPECT_FALSE(CreateTempTexture2D(tag));
    }
}

TEST_F(Pictures, SizesAtTheirLimitsSaturate) {
    // As a float INT32_MAX rounds up to 2147483648, one more than an int32 holds, so a plain
    // conversion of the font size would overflow.
    ui().createUINodeLabelByResourceTag("a", "main", "text", "unknown", float(INT32_MAX), true);
    ui().createUINodeButtonByResourceTag("b", "main", "red", "", "unknown", float(INT32_MAX));
    EXPECT_TRUE(ui().getUIObjectIsExist("b"));

    writePicture("ui/wide.png", 1000, 1, white);
    // A width of 1000 times about 4294.97, in thousandths, is some 4.29 billion, twice what fits;
    // the result stops at INT32_MAX instead of wrapping round.
    UIStyleInfoReader::getInstance().initialFrom(
        Kelm::writeTable<Config::UIStyle>({{{1, 0}, "wide", "wide.png", "", UINT32_MAX, 0}}));
    EXPECT_EQ(getPictureWideHeight("wide", false), INT32_MAX);
}

TEST_F(Pictures, AdditiveOnesGlow) {
    for (const char* name : {"a", "b"}) {
        ui().createUINodeSpriteByResourceTag(name, "main", "glow");
        ui().setUINodePostion(name, 100, 100);
    }
    // Both sprites lie on the same spot, and their 100s add up.
    EXPECT_EQ(colorAt(100, 100), (Color{200, 200, 200}));
    ui().setSpriteBlendFunc("b", 7);
    EXPECT_EQ(colorAt(100, 100), black) << "an unknown mode wipes";
    // Unlike a bad tag, a missing parent is noticed before the older widget is removed.
    ui().createUINodeSpriteByResourceTag("b", "nowhere", "glow");
    EXPECT_EQ(colorAt(100, 100), black) << "without a parent the old sprite stays as it is";
    // A sprite made outside the manager gets the default blend here, although the row of glow has
    // the additive flag set.
    EXPECT_EQ(CreateTempSprite("glow")->blend, engine::Blend()) << "it comes from a file";
}

TEST_F(Pictures, EmptiedWidgetsKeepTheirOwnParts) {
    ui().createUINodeSpriteByResourceTag("sprite", "main", "red");
    ui().setUINodePostion("sprite", 100, 100);
    ui().createUINodeButtonByResourceTag("button", "main", "white", "", "", 0);
    ui().setUINodePostion("button", 200, 100);
    // The second value is the x of a pixel where the child hides its parent's own picture.
    for (const auto& [name, x] : {std::pair("sprite", 97), std::pair("button", 197)}) {
        ui().createUINodeSpriteByResourceTag("child", name, "blue");
        ui().setUINodePostion("child", 5, 5);
        EXPECT_EQ(colorAt(x, 98), blue);
        // With false the children go, and their names with them, but the widget stays.
        ui().removeUINode(name, false);
        EXPECT_FALSE(ui().getUIObjectIsExist("child"));
    }
    // The widgets' own pictures must outlive the clearing, though a button may hold its picture as
    // a child of its own.
    EXPECT_EQ(colorAt(97, 98), red);
    EXPECT_EQ(colorAt(197, 98), white);
}

TEST_F(Pictures, AMaskedSpriteShowsWithinItsMask) {
    ui().createMaskedSprite("masked", "main", "red", "mask"); // a square of 20
    ui().setUINodePostion("masked", 100, 100);
    ui().createUINodeSpriteByResourceTag("content", "masked", "white");
    ui().setScale("content", UIManager::horizontal, 1000);
    ui().setScale("content", UIManager::vertical, 1000);
    // Centred on (100, 100), the mask reaches to 110: 105 shows and 115 doesn't.
    EXPECT_EQ(colorAt(105, 105), white);
    EXPECT_EQ(colorAt(115, 105), black);
    EXPECT_EQ(ui().getUIObjectFather("mask"), "masked");

    // The new mask reaches to 105, so 107, which lay within the first one, is dark now. The name
    // of the old mask is given up with it.
    ui().createMask("other", "masked", "blue"); // a square of 10
    EXPECT_FALSE(ui().getUIObjectIsExist("mask")) << "a sprite has one mask";
    EXPECT_EQ(colorAt(103, 103), white);
    EXPECT_EQ(colorAt(107, 107), black);
    // A mask needs a masked sprite as its parent, and content is a plain one.
    ui().createMask("third", "content", "blue");
    EXPECT_FALSE(ui().getUIObjectIsExist("third"));
}

TEST_F(Pictures, AListFrameStandsOrPlays) {
    ui().createUINodeListFrameByResourceTag("a", "main", "blink");
    ASSERT_TRUE(ui().getUIObjectIsExist("a"));
    EXPECT_EQ(ui().getNodeInfoFromName("a")->listFrameName, "blink");
    // No frames, no sheet and no row at all; none of them leaves a widget behind.
    for (const char* name : {"empty", "away", "unknown"}) {
        ui().createUINodeListFrameByResourceTag("b", "main", name);
        EXPECT_FALSE(ui().getUIObjectIsExist("b")) << name;
        EXPECT_FALSE(CreateTempListFrame(name, 100, 0)) << name;
    }

    // Each frame stands for 1000 milliseconds, and the list plays twice.
    const auto sprite = CreateTempListFrame("blink", 1000, 2);
    sprite->setPosition({200, 200});
    mainLayer->add(sprite);
    std::string shown;
    for (int i = 0; i < 7; ++i) {
        // The first step only starts the animation, so the samples fall at 0, 0.75, 1.5, 2.25, 3,
        // 3.75 and 4.5 seconds. Red shows from 0 to 1 and from 2 to 3, blue in between and from 3
        // on, where it stays after the end.
        driver.step(0.75f);
        shown += driver.pixel(200, 200) == red ? 'r' : driver.pixel(200, 200) == blue ? 'b' : '?';
    }
    EXPECT_EQ(shown, "rrbrbbb") << "twice, and what the sheet lacks is left out";
}

TEST_F(Pictures, SheetsComeAndGo) {
    EXPECT_FALSE(loadUIListFrame("late"));
    writeSheet("late");
    EXPECT_TRUE(loadUIListFrame("late")) << "missing once isn't missing for ever";
    // Loads the sheet that the row of blink names.
    preLoadListFramesByFrameName("blink");
    EXPECT_TRUE(FrameCache::get().holdsSheet("ui/sheet.plist"));
    removeAllListFrames();
    EXPECT_FALSE(FrameCache::get().holdsSheet("ui/sheet.plist"));
    // The sheet of a list frame has gone, while the one loaded by its own name stays.
    EXPECT_TRUE(FrameCache::get().holdsSheet("ui/late.plist"));
}

TEST_F(Pictures, RecolouredCharactersShareAPropertyList) {
    // The smallest property list with one frame, 10 by 5 at the origin, under the given name.
    const auto list = [](const std::string& frame) {
        return "<plist><dict><key>frames</key><dict><key>" + frame +
               "</key><dict><key>x</key><real>0</real><key>y</key><real>0</real><key>width</key><real>10</real>"
               "<key>height</key><real>5</real><key>originalWidth</key><integer>10</integer>"
               "<key>originalHeight</key><integer>5</integer></dict></dict></dict></plist>";
    };
    write("char/hero/hero.plist", list("a.png"));
    write("char/hero/hero__120.plist", list("b.png"));
    for (const char* picture : {"hero", "hero-red__120"})
        writePicture(std::string("char/hero/") + picture + ".pn_", 10, 10, red);
    addSpriteFramesWithFile("hero", "hero", "hero");
    // There is no property list called hero-red__120; the part from the dash to the underscores is
    // dropped, which leads to hero__120.
    addSpriteFramesWithFile("hero", "hero", "hero-red__120");
    addSpriteFramesWithFile("hero", "hero", "hero-lost__120");
    ASSERT_TRUE(FrameCache::get().find("hero_a.png"));
    EXPECT_EQ(FrameCache::get().find("hero_a.png")->rect.size, engine::Vec2(10, 5));
    // Frames are stored with the name of the picture in front, so recoloured ones don't overwrite
    // each other.
    EXPECT_TRUE(FrameCache::get().find("hero-red__120_b.png"));
    // The shared list exists, but the picture doesn't, so no frames are added.
    EXPECT_FALSE(FrameCache::get().find("hero-lost__120_b.png"));
}

TEST_F(Pictures, StylesNameFonts) {
    // Replaces a font name after the style has been looked up: title gives letters, and letters
    // gives other letters.
    g_fontNameForceLinkMap = {{"letters", "other letters"}};
    EXPECT_EQ(getFontNameByStyle("title", "unused"), "other letters");
    EXPECT_EQ(getFontNameByStyle("text"), "plain");
    EXPECT_EQ(getFontNameByStyle("unknown"), "arial");
    EXPECT_EQ(getFontNameByStyle("unknown", "given"), "given");
    // The map is global and would change the fonts of later tests.
    g_fontNameForceLinkMap.clear();

    ui().createUINodeLabelByResourceTag("a", "main", "text", "unknown", 20, true);
    EXPECT_FALSE(ui().getUIObjectIsExist("a"));
    ui().createUINodeButtonByResourceTag("a", "main", "red", "title", "unknown", 20);
    EXPECT_FALSE(ui().getUIObjectIsExist("a"));
    ui().createUINodeButtonByResourceTag("a", "main", "red", "", "unknown", 20);
    EXPECT_TRUE(ui().getUIObjectIsExist("a")) << "without a title it needs no font";
    ui().createUINodeButtonByResourceTag("a", "main", "white", "title", "title", 20);
    EXPECT_TRUE(ui().with<ZelButton>("a", [](ZelButton& button) { EXPECT_TRUE(button.getTitle()); }));
}

TEST_F(Pictures, LabelsGetTheDefaultOutline) {
    const auto label = ZelLabelTTF::create("text", "", 20);
    setStrokeAsDefault(*label);
    // The default outline applies up to 299 characters; from 300 on there is none.
    EXPECT_FLOAT_EQ(label->getStrokeSize(), 1.8f);
    label->setString(std::string(299, 'a'));
    setStrokeAsDefault(*label);
    EXPECT_FLOAT_EQ(label->getStrokeSize(), 1.8f);
    label->setString(std::string(300, 'a'));
    setStrokeAsDefault(*label);
    EXPECT_EQ(label->getStrokeSize(), 0);

    for (const auto& [outlined, size] : {std::pair(false, 0.0f), std::pair(true, 1.8f)}) {
        ui().createUINodeLabelByResourceTag("label", "main", "text", "text", 20, outlined);
        ui().with<ZelLabelTTF>("label",
                               [size = size](ZelLabelTTF& made) { EXPECT_FLOAT_EQ(made.getStrokeSize(), size); });
    }
    // Starts a new count of pushed labels, so nothing from the labels above is included.
    ui().update(0);

    label->makePicture();
    // The count is of pushes, not of different labels, so one label is enough to reach the limit
    // of 41.
    for (int i = 1; i <= 41; ++i)
        ui().pushZelLabelTTF(*label);
    EXPECT_TRUE(label->hasPicture());
    ui().pushZelLabelTTF(*label);
    EXPECT_FALSE(label->hasPicture()) << "the 42nd of a frame";
    label->makePicture();
    // The next update resets the count, and the label keeps its picture again.
    ui().update(0);
    ui().pushZelLabelTTF(*label);
    EXPECT_TRUE(label->hasPicture());
}

TEST_F(Pictures, LayersTakeTheirColourFromTheTable) {
    ui().createLayer("layer", "main", "ocean", 50'000, 20'000);
    // Blue 255 with an alpha of 128 over black gives 128.
    EXPECT_EQ(colorAt(5, 5), (Color{0, 0, 128}));
    ui().createLayer("layer", "main", "unknown", 50'000, 20'000);
    // The earlier layer of that name has gone as well.
    EXPECT_FALSE(ui().getUIObjectIsExist("layer"));
}

}
