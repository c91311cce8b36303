#include "tables/texts.h"

#include "tables/fixture.h"
#include "tables/formula.h"
#include "tables/language.h"

using namespace std::string_literals;

namespace {

struct TextTables : TablesTest {
    TextTables() { g_systemLanguageType = 0; }
};

}

TEST_F(TextTables, insertArguments) {
    const struct {
        std::string text;
        std::vector<std::string> args;
        std::string shown;
    } cases[] = {
        {"A#$1B#$2C", {"x", "y"}, "AxByC"},
        {"A#$1B#$2C", {"x"}, "AxBC"},
        {"A#$1B", {}, "AB"},
        {"#$0#$5#$2#$2", {"x", "y"}, "yy"},
        {"no marks", {"x"}, "no marks"},
        {"100#$", {"x"}, "100#$"}, // a mark without its number
        {"#$1#$", {"#$1"}, "#$1#$"},
        {"", {"x"}, ""},
    };
    auto& texts = StringTableInfoReader::getInstance();
    for (const auto& c : cases) {
        load<StringTableInfoReader>({{7, {c.text}}});
        EXPECT_EQ(texts.GetStringInfo(7, c.args), c.shown) << c.text;
    }
}

TEST_F(TextTables, speakTheLanguageOfTheirLoad) {
    auto& texts = load<StringTableInfoReader>({{1, {"Hello", "Hallo"}}, {2, {"Yes"}}});
    g_systemLanguageType = 1;
    EXPECT_EQ(texts.GetStringInfo(1), "Hello");
    load<StringTableInfoReader>({{1, {"Hello", "Hallo"}}, {2, {"Yes"}}});
    EXPECT_EQ(texts.GetStringInfo(1), "Hallo");
    EXPECT_EQ(texts.GetStringInfo(2), "");
    EXPECT_FALSE(texts.initialFrom("\2\0\0\0\1\0\0\0\0"s));
    EXPECT_EQ(texts.GetStringInfo(1), "");
}

TEST_F(TextTables, areAskedForByName) {
    load<StringTableInfoReader>({{1, {"Level #$1"}}, {2, {"Rank #$1"}}});
    auto& shows = load<ClientShowInfoReader>({{9, "LEVEL", 2}, {8, "LEVEL", 1}});
    EXPECT_EQ(shows.getItemFromName("LEVEL")->showId, 9u);
    EXPECT_EQ(shows.getClientShowStr("LEVEL", {"3"}), "Rank 3");
    EXPECT_EQ(shows.getClientShowStr("level", {"3"}), "");

    EXPECT_FALSE(shows.initialFrom("\2\0\0\0"s));
    EXPECT_EQ(shows.getClientShowStr("LEVEL", {"3"}), "Rank 3"); // a broken load keeps the names

    auto& hints = load<ClientHintInfoReader>({{.hintId = 1, .name = "LOST"}});
    EXPECT_FALSE(hints.initialFrom("\2\0\0\0"s));
    EXPECT_FALSE(hints.getItemFromName("LOST")); // but not those of hints
}

TEST_F(TextTables, maskForbiddenWords) {
    auto& words = load<ForbiddenStringInfoReader>({{.forbiddenId = 1, .word = "bad", .flags = 1},
                                                   {.forbiddenId = 2, .word = "worse", .flags = 2},
                                                   {.forbiddenId = 3, .flags = 3}});
    EXPECT_EQ(words.getForbidStringSet().size(), 2u); // an empty word is none
    std::string text = "Bad, worse";
    EXPECT_TRUE(words.filterForbiddenString(text, 1));
    EXPECT_EQ(text, "***, worse");
    EXPECT_FALSE(words.filterForbiddenString(text, 4));
    load<ForbiddenStringInfoReader>({});
    EXPECT_FALSE(words.filterForbiddenString(text, 2));
}

TEST_F(TextTables, computeShownValues) {
    auto& rules = load<StringTableParamModifyRuleReader>({{1, "return paramValue*2"}});
    EXPECT_EQ(rules.computeParamValue(1, 5), "<>"); // no formula scripts yet

    std::string chunk;
    Config::FormulaValue answer = 2.7;
    Config::evaluateFormula = [&](const std::string& code) {
        chunk = code;
        return answer;
    };
    EXPECT_EQ(rules.computeParamValue(1, -5), "2");
    EXPECT_EQ(chunk, "local paramValue=-5;return paramValue*2");
    answer = "two"s;
    EXPECT_EQ(rules.computeParamValue(1, 5), "two");
    answer = 1e300;
    EXPECT_EQ(rules.computeParamValue(1, 5), "2147483647");
    answer = Config::NoFormulaValue();
    EXPECT_EQ(rules.computeParamValue(1, 5), "<>");
    answer = 1.0;
    EXPECT_EQ(rules.computeParamValue(2, 5), "<>");
}

TEST(LeftTime, showsItsLargestUnits) {
    g_systemLanguageType = 0;
    load<StringTableInfoReader>({{1, {"#$1d"}}, {2, {"#$1h"}}, {3, {"#$1m"}}, {4, {"#$1s"}}});
    load<ClientShowInfoReader>(
        {{1, "format_day", 1}, {2, "format_hour", 2}, {3, "format_minute", 3}, {4, "format_second", 4}});
    EXPECT_EQ(formatLeftTime(92061, 2, ":"), "1d:1h:");
    EXPECT_EQ(formatLeftTime(92061, 4), "1d1h34m21s");
    EXPECT_EQ(formatLeftTime(3605), "1h5s");
    EXPECT_EQ(formatLeftTime(0), "");
}
