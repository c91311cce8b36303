// Widgets that a script makes, as the player sees and touches them.
#pragma once

#include "game_test.h"
#include "tables/presentation.h"
#include "ui/input/zel_touch_manager.h"

// The tags "red", "green", "blue" and "white" are pictures of 100 x 20 in the files "ui/red.png" and so on.
// "halves" is red on the left and blue on the right.
class DrawnWidgets : public GameTest {
protected:
    DrawnWidgets() : GameTest(true) {
        ZelTouchManager::sharedTouchManager().enableDelegate(true, -1000);
        addPicture("red", "R");
        addPicture("green", "G");
        addPicture("blue", "B");
        addPicture("white", "W");
        addPicture("halves", "RB");
    }

    // Of upright stripes, with letters as colorsAt() has them; "." is clear.
    void addPicture(const std::string& tag, const std::string& stripes) {
        engine::Image image{100, 20};
        for (std::size_t i = 0; i < 100 * 20; ++i) {
            const char stripe = stripes[i % 100 * stripes.size() / 100];
            for (const char channel : {'R', 'G', 'B'})
                image.rgba.push_back(stripe == channel || stripe == 'W' ? 255 : 0);
            image.rgba.push_back(stripe == '.' ? 0 : 255);
        }
        write("ui/" + tag + ".png", "");
        image.savePng(scratch.path + "ui/" + tag + ".png");
        styles.push_back({{u32(styles.size() + 1), 0}, tag, tag + ".png", "", 1'000'000, 0});
        load<UIStyleInfoReader>(styles);
    }

    void script(const std::string& chunk) { command(uiSpace, chunk); }
    std::string value(const std::string& expression) { return GameTest::value(uiSpace, expression); }

    // One letter for each pixel: R, G, B, W, "." for black and "?" for a mixture.
    std::string colorsAt(const std::vector<engine::Vec2>& pixels) {
        std::string letters;
        for (const engine::Vec2 pixel : pixels) {
            const engine::Color color = driver.pixel(int(pixel.x), int(pixel.y));
            letters += ".RG?B??W"[(color.r > 127) + 2 * (color.g > 127) + 4 * (color.b > 127)];
        }
        return letters;
    }
    std::string row(int y, const std::vector<int>& columns) {
        std::vector<engine::Vec2> pixels;
        for (const int x : columns)
            pixels.emplace_back(x, y);
        return colorsAt(pixels);
    }

    void expectSameAfterLostContext() {
        const engine::Image before = driver.picture();
        driver.loseContext();
        frames(2);
        EXPECT_TRUE(driver.picture().rgba == before.rgba);
    }

private:
    std::vector<Config::UIStyle> styles;
};
