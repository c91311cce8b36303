#include "engine/text/layout.h"
#include "engine/text/utf8.h"

#include <gtest/gtest.h>

using namespace engine;
using namespace std::literals;

TEST(Layout, readsUtf8) {
    const struct {
        const char* reason;
        std::string_view text;
        std::u32string characters;
    } cases[] = {
        {"one to four bytes", "a\xC3\xB1\xE6\xBC\xA2\xF0\x9F\x98\x80", U"añ漢\U0001F600"},
        {"a zero byte is a character", "a\0b"sv, U"a\0b"s},
        {"cut off at the end", "a\xE6\xBC", U"a\uFFFD\uFFFD"},
        {"a lost first byte", "\xA2z", U"\uFFFDz"},
        {"a slash written in two bytes", "\xC0\xAF", U"\uFFFD\uFFFD"},
        {"half a surrogate pair", "\xED\xA0\x80", U"\uFFFD\uFFFD\uFFFD"},
        {"beyond the last character", "\xF4\x90\x80\x80", U"\uFFFD\uFFFD\uFFFD\uFFFD"},
        {"no first byte at all", "\xFF!", U"\uFFFD!"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(fromUtf8(c.text), c.characters) << c.reason;
}

// Each character is 10 pixels wide.
TEST(Layout, breaksLines) {
    const struct {
        const char* reason;
        std::u32string text;
        int width;
        std::vector<std::u32string> lines;
    } cases[] = {
        {"no width, no limit", U"one two three", 0, {U"one two three"}},
        {"empty text is one line", U"", 50, {U""}},
        {"line breaks always count", U"a\n\nb\n", 0, {U"a", U"", U"b", U""}},
        {"an exact fit", U"abcde", 50, {U"abcde"}},
        {"at the last blank that helps", U"one two three", 80, {U"one two", U"three"}},
        {"the blanks of a break vanish", U"one   two", 40, {U"one", U"two"}},
        {"blanks in front stay", U"  ab", 40, {U"  ab"}},
        {"a long word begins a line, then breaks anywhere", U"a bcdefgh i", 40, {U"a", U"bcde", U"fgh", U"i"}},
        {"ideographs fill the line", U"ab 漢字漢字", 50, {U"ab 漢字", U"漢字"}},
        {"no line begins with a full stop", U"漢字漢。字", 30, {U"漢字", U"漢。字"}},
        {"narrower than a character", U"abc", 5, {U"a", U"b", U"c"}},
    };
    for (const auto& c : cases) {
        std::vector<Letter> letters;
        for (const char32_t character : c.text)
            letters.push_back({.character = character, .advance = character == U'\n' ? 0 : 10});
        std::vector<std::u32string> lines;
        for (const Line& line : breakLines(letters, c.width))
            lines.push_back(c.text.substr(line.begin, line.end - line.begin));
        EXPECT_EQ(lines, c.lines) << c.reason;
    }
}

TEST(Layout, kerningCountsWithinALineOnly) {
    const Letter letters[] = {{U'A', 10}, {U'V', 10, -2}, {U'A', 10, -2}, {U'V', 10, -2}};
    const std::vector<Line> lines = breakLines(letters, 18);
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_EQ(lines[1].begin, 2u);
}
