#include "framework/text/forbidden_words.h"

#include "framework/log/log.h"
#include "framework/scratch_folder.h"

#include <gtest/gtest.h>

namespace {

using Words = std::vector<StringValidator::ForbidStringItem>;

struct Case {
    const char* reason;
    Words words;
    std::string text, masked; // the same text: nothing found
};

TEST(ForbiddenWords, areMaskedInPlace) {
    const Case cases[] = {
        {"the longest word wins", {{"ab", 1}, {"abcd", 1}}, "xABCDy", "x****y"},
        {"a word of another mode doesn't hide a shorter one", {{"ab", 1}, {"abc", 2}, {"abcd", 2}}, "abcd", "**cd"},
        {"a word of another mode is no hit", {{"ab", 2}}, "ab", "ab"},
        {"words that share a beginning", {{"a", 1}, {"abx", 1}, {"aby", 1}}, "abzaby", "*bz***"},
        {"equal words with other flags", {{"AB", 2}, {"ab", 1}, {"aB", 2}}, "ab", "**"},
        {"hits overlap", {{"aba", 1}}, "ababa-", "*****-"},
        {"bytes above 127", {{"\xE4\xBD\xA0", 1}}, "a\xE4\xBD\xA0", "a***"},
        {"a word beyond the end", {{"abc", 1}}, "ab", "ab"},
        {"no words", {}, "ab", "ab"},
    };
    for (const Case& c : cases) {
        const bool isFound = c.text != c.masked;
        const StringValidator::ForbidSet set(c.words.begin(), c.words.end());
        std::string text = c.text;
        EXPECT_EQ(StringValidator::checkForbiddenStringBySet(text, set, 1, &text), isFound) << c.reason;
        EXPECT_EQ(text, c.masked) << c.reason;
        EXPECT_EQ(StringValidator::checkForbiddenStringBySet(c.text, set, 1), isFound) << c.reason;

        StringTreeNode root;
        for (const auto& [word, flags] : c.words)
            root.appendString(word, flags);
        EXPECT_EQ(StringValidator::checkForbiddenStringByTree(text = c.text, root, 1, &text), isFound) << c.reason;
        EXPECT_EQ(text, c.masked) << c.reason;
    }
}

TEST(ForbiddenWords, ofAListCountExactly) {
    const Words list = {{"ab", 1}, {"xx", 1}, {"", 1}, {"c", 2}};
    std::string output = "12";
    EXPECT_FALSE(StringValidator::checkForbiddenStringExactFromList("ABc", list, 1, &output));
    EXPECT_EQ(output, "12") << "no hit leaves the output as it was";
    EXPECT_TRUE(StringValidator::checkForbiddenStringExactFromList("_xxxc", list, 1, &output));
    EXPECT_EQ(output, std::string("1***\0", 5));
}

TEST(ForbiddenWords, tellWhatIsNewInTheTree) {
    StringTreeNode root;
    EXPECT_TRUE(root.appendString("ab", 1));
    EXPECT_FALSE(root.appendString("ab", 1));
    EXPECT_TRUE(root.appendString("ab", 3));
    EXPECT_TRUE(root.appendString("a", 1));
}

TEST(StringTreeNode, movesABranch) {
    StringTreeNode root;
    root.appendString("bad", 1);
    root.appendString("mud", 1);
    EXPECT_EQ(root.getTrie().getMaxMatchLengthForOperate("bat").first, 2u);
    root.getTrie().changeChild('m', root.getTrie().detachChild('b'));
    std::string text = "bad mud mad";
    StringValidator::checkForbiddenStringByTree(text, root, 1, &text);
    EXPECT_EQ(text, "bad mud ***");
}

}
