/*
 * Compares how three tables choose among records that share a name but differ in language. Styles
 * accept the system and the default language, fonts the system language alone, and list frames the
 * system language with 0 as a fallback. The fixture sets both languages before a test loads its
 * table, since they decide which records can be found.
 */
#include "tables/presentation.h"

#include "tables/fixture.h"
#include "tables/language.h"

using namespace std::string_literals;

namespace {

struct Presentation : testing::Test {
    Presentation() {
        g_defaultLanguageType = 2;
        g_systemLanguageType = 1;
    }
    // The languages are globals, so they go back to 0 for the tests that follow.
    ~Presentation() override { g_defaultLanguageType = g_systemLanguageType = 0; }
};

}

TEST_F(Presentation, stylesKnowTwoLanguages) {
    auto& styles = load<UIStyleInfoReader>({{.id = {7, 1}, .name = "button", .picture = "system"},
                                            {.id = {7, 2}, .name = "button", .picture = "default"},
                                            {.id = {8, 1}, .name = "title", .picture = "system"},
                                            {.id = {9, 3}, .name = "foreign"}});
    EXPECT_EQ(styles.getItemFromName("button")->picture, "default"); // the larger language id
    EXPECT_EQ(styles.getItemFromName("title")->picture, "system");
    EXPECT_FALSE(styles.getItemFromName("foreign"));
    EXPECT_FALSE(styles.getItem({7, 1})); // by name only

    // Announces one record and then ends, so the load fails.
    EXPECT_FALSE(styles.initialFrom("\1\0\0\0"s));
    EXPECT_TRUE(styles.getItemFromName("title")); // a broken load keeps the names
}

TEST_F(Presentation, fontsKnowOneLanguage) {
    auto& fonts = load<UIFontInfoReader>(
        {{{7, 0}, "big", "A"}, {{7, 1}, "big", "B"}, {{7, 2}, "big", "C"}, {{8, 0}, "small", "D"}});
    // Only language 1 is kept, so one of the four records remains, and small, known in language 0
    // alone, is not found.
    EXPECT_EQ(fonts.getItemFromName("big")->fontName, "B");
    EXPECT_FALSE(fonts.getItemFromName("small"));
    EXPECT_TRUE(fonts.getItem({7, 1}));
    EXPECT_EQ(fonts.size(), 1u);
    EXPECT_FALSE(fonts.initialFrom("\1\0\0\0"s));
    EXPECT_TRUE(fonts.getItemFromName("big"));
}

TEST_F(Presentation, listFramesFallBackToLanguage0) {
    auto& frames = load<UIListFrameInfoReader>({{.id = {7, 0}, .name = "fire", .sheet = "any"},
                                                {.id = {7, 1}, .name = "fire", .sheet = "system"},
                                                {.id = {8, 0}, .name = "smoke"},
                                                {.id = {9, 2}, .name = "foreign"}});
    EXPECT_EQ(frames.getItemFromName("fire")->sheet, "system");
    EXPECT_TRUE(frames.getItemFromName("smoke"));
    EXPECT_FALSE(frames.getItemFromName("foreign"));
    // The record in language 1 has taken its place. Smoke has no such record and keeps language 0,
    // which leaves two frames; the default language 2 is not consulted.
    EXPECT_FALSE(frames.getItem({7, 0}));
    EXPECT_TRUE(frames.getItem({7, 1}));
    EXPECT_TRUE(frames.getItem({8, 0}));
    EXPECT_EQ(frames.size(), 2u);
}
