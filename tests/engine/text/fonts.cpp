#include "engine/text/fonts.h"

#include "engine/base/screen.h"
#include "engine/box_font.h"
#include "engine/files/files.h"
#include "engine/files/image.h"
#include "engine/scratch.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

// Rows of the picture, one character for each block of 10 by 10 pixels: "#" full, "." empty,
// "?" anything else.
std::vector<std::string> blocks(const Image& image) {
    std::vector<std::string> rows;
    for (int y = 0; y < image.height; y += 10) {
        rows.emplace_back();
        for (int x = 0; x < image.width; x += 10) {
            const Color first = image.at(x, y);
            bool even = true;
            for (int at = 0; at < 100; ++at)
                even = even && image.at(x + at % 10, y + at / 10) == first;
            rows.back() += !even                                ? '?'
                           : first == Color{255, 255, 255, 255} ? '#'
                           : first == Color{0, 0, 0, 0}         ? '.'
                                                                : '?';
        }
    }
    return rows;
}

using Rows = std::vector<std::string>;

struct FontsTest : testing::Test {
    Scratch scratch;
    std::vector<std::string> log;
    const std::string latin = boxFont({{U' ', 1000}, {U'a', 1000}, {U'w', 2000}});
    const std::string chinese = boxFont({{U'漢', 3000}, {U'a', 5000}});
    Files files{scratch.zip("game.zip", {{"assets/font/box.ttf", latin}, {"assets/broken.ttf", "no font"}})};
    Fonts fonts{{scratch.path + "missing.ttf", scratch.write("chinese.ttf", chinese)}};

    FontsTest() {
        setLogSink([this](const std::string& line) { log.push_back(line); });
    }
    ~FontsTest() override { setLogSink({}); }
};

} // namespace

TEST_F(FontsTest, drawsWhatItMeasures) {
    const struct {
        const char* reason;
        std::string text;
        TextStyle style;
        Rows rows;
    } cases[] = {
        {"natural size", "a w", {"box", 10}, {"#.##"}},
        {"twice the size", "a", {"box", 20}, {"##", "##"}},
        {"lines in the middle", "www\nw", {"box", 10}, {"######", "..##.."}},
        {"lines to the left", "www\nw", {"box", 10, {}, Align::start}, {"######", "##...."}},
        {"lines to the right", "www\nw", {"box", 10, {}, Align::end}, {"######", "....##"}},
        {"broken by the box", "w w a", {"box", 10, {50, 0}, Align::start}, {"##.##", "#...."}},
        {"at the top of the box", "a", {"box", 10, {30, 30}}, {".#.", "...", "..."}},
        {"at its middle", "a", {"box", 10, {30, 30}, Align::end, Align::middle}, {"...", "..#", "..."}},
        {"at its bottom", "a", {"box", 10, {30, 30}, Align::start, Align::end}, {"...", "...", "#.."}},
        {"lines below the box are cut", "a\nw\nw", {"box", 10, {20, 20}, Align::start}, {"#.", "##"}},
        {"lines above the box are cut", "a\nw\na", {"box", 10, {20, 20}, Align::start, Align::end}, {"##", "#."}},
        {"wider than the box", "w", {"box", 10, {10, 0}, Align::start}, {"#"}},
    };
    for (const auto& c : cases) {
        const Image image = fonts.draw(c.text, c.style);
        EXPECT_EQ(blocks(image), c.rows) << c.reason;
        EXPECT_EQ(fonts.measure(c.text, c.style), Vec2(image.width, image.height)) << c.reason;
    }
    EXPECT_GT(fonts.measure("a ", {"box", 10}).x, fonts.measure("a", {"box", 10}).x) << "more text may follow";
}

TEST_F(FontsTest, emptyTextHasNoPicture) {
    EXPECT_EQ(fonts.measure("", {"box", 10}), Vec2(0, 10));
    EXPECT_EQ(fonts.measure("", {"box", 10, {50, 30}}), Vec2(50, 30)); // input fields are touched there
    EXPECT_EQ(fonts.draw("", {"box", 10, {50, 30}}).width, 0);
}

TEST_F(FontsTest, missingCharactersComeFromTheFallbackFiles) {
    EXPECT_EQ(blocks(fonts.draw("a漢a", {"box", 10})), Rows{"#####"});
    EXPECT_EQ(fonts.measure("漢", {"nofont", 10}).x, 30);
    EXPECT_GT(fonts.measure("é", {"box", 10}).x, 0); // from the font that is compiled in
}

TEST_F(FontsTest, findsFontsByName) {
    for (const char* name : {"box", "box.ttf", "font/box", "package:font/box.ttf"})
        EXPECT_EQ(fonts.measure("a", {name, 10}), Vec2(10, 10)) << name;
    EXPECT_TRUE(log.empty());

    const Vec2 builtIn = fonts.measure("a", {"", 10});
    EXPECT_NE(builtIn, Vec2(10, 10));
    for (const char* name : {"nofont", "nofont", "broken"})
        EXPECT_EQ(fonts.measure("a", {name, 10}), builtIn) << name;
    EXPECT_EQ(log.size(), 2u);
}

TEST_F(FontsTest, countsInPoints) {
    Screen screen;
    screen.contentScale = 2;
    EXPECT_EQ(fonts.measure("a", {"box", 10}), Vec2(10, 10));
    EXPECT_EQ(fonts.draw("a", {"box", 10}).width, 20);
    EXPECT_EQ(fonts.draw("a", {"box", 10, {30, 0}}).width, 60);
}

TEST_F(FontsTest, survivesAnyNumbers) {
    const float odd[] = {0, -5, 1e30f, std::numeric_limits<float>::quiet_NaN()};
    for (const float value : odd) {
        fonts.draw("a", {"box", value});
        fonts.draw("a", {"box", 10, {value, 10}});
    }
}

TEST_F(FontsTest, whatIsTooLargeIsCutOff) {
    const std::string wide = repeated("w", 200), lines = repeated("\n", 800);
    EXPECT_EQ(fonts.measure(wide + wide + wide, {"box", 10}), Vec2(8192, 10));
    EXPECT_EQ(fonts.measure(wide + lines, {"box", 10}), Vec2(4000, 1500));
    EXPECT_EQ(fonts.measure("a", {"box", 10, {5000, 5000}}), Vec2(5000, 1200));
    EXPECT_EQ(fonts.draw(wide + lines, {"box", 10}).at(3999, 0).a, 255) << "the first lines stay";
}

TEST(Fonts, aHeapOfMarksOnOneLetterIsCutOff) {
    Fonts fonts;
    const std::string accent = lettersFrom(0x301), dotBelow = lettersFrom(0x323);
    const auto ink = [&](const std::string& text) { return fonts.draw(text, {.size = 40, .box = {60, 60}}).rgba; };
    EXPECT_TRUE(ink("o" + repeated(accent, 5) + dotBelow) != ink("o" + accent));
    EXPECT_TRUE(ink("o" + repeated(accent, 5000) + dotBelow) == ink("o" + accent));
}

// The letters of a real font, with their edges smoothed.
TEST(Fonts, compiledInFontHasRealLetters) {
    Fonts fonts;
    const Image image = fonts.draw("Il", {.size = 40});
    int inked = 0, soft = 0;
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x) {
            const Color pixel = image.at(x, y);
            EXPECT_EQ(pixel, (Color{pixel.a, pixel.a, pixel.a, pixel.a}));
            inked += pixel.a > 0;
            soft += pixel.a > 0 && pixel.a < 255;
        }
    EXPECT_GT(inked, 2 * 28 * 3); // two strokes
    EXPECT_LT(inked, image.width * image.height / 2);
    EXPECT_GT(soft, 0);
}

TEST(Fonts, keepNoFileOpenForTheirSizes) {
    const Scratch scratch;
    const Files files("");
    const std::string font = scratch.write("box.ttf", boxFont({{U'a', 1000}}));
    const auto openFiles = [] { return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}); };
    Fonts fonts;
    const auto before = openFiles();
    for (int round = 0; round < 2; ++round) // sizes that were forgotten come back
        for (float size = 10; size < 100; ++size)
            ASSERT_EQ(fonts.measure("a", {font, size}).x, size);
    EXPECT_EQ(openFiles(), before);
}
