#include "framework/toolbox/string_check.h"

#include "framework/log/log.h"
#include "framework/scratch_folder.h"

#include <gtest/gtest.h>

namespace {

TEST(StringCheck, readsUtf8) {
    struct Case {
        const char* reason;
        std::string text;
        int length, weight;
        bool isWhole;
        std::vector<std::string> characters;
    };
    const Case cases[] = {
        {"one and two bytes", "a\xC3\xA4", 2, 3, true, {"a", "\xC3\xA4"}},
        {"a stray following byte", "a\x80z", 1, 65'535, false, {"a", "\x80"}},
        {"a head without its rest", "\xE4\xBDz", 0, 65'535, false, {"\xE4\xBD"}},
        {"cut by the end", "a\xE4\xBD", 1, 3, false, {"a", "\xE4\xBD"}},
        {"six bytes", "\xFD\x80\x80\x80\x80\x80", 1, 2, true, {"\xFD\x80\x80\x80\x80\x80"}},
        {"no head at all", "\xFE\x80\x80\x80\x80\x80\x80", 0, 65'535, false, {"\xFE"}},
        {"nothing", "", 0, 0, true, {}},
    };
    for (const Case& c : cases) {
        std::vector<std::string> characters;
        EXPECT_EQ(StringCheck::getUtf8Len(c.text), c.length) << c.reason;
        EXPECT_EQ(StringCheck::getUtf8Weight(c.text), c.weight) << c.reason;
        EXPECT_EQ(StringCheck::checkUtf8Str(c.text), c.isWhole) << c.reason;
        EXPECT_EQ(StringCheck::getUtf8CharVec(c.text, characters), c.isWhole) << c.reason;
        EXPECT_EQ(characters, c.characters) << c.reason;
    }
}

TEST(StringCheck, knowsPlainGB2312) {
    EXPECT_TRUE(StringCheck::isGB2312NoNumberSpaceCode(""));
    EXPECT_TRUE(StringCheck::isGB2312NoNumberSpaceCode("aZ\\~`!#$^*()-_+=|{}[];:'/?.\xB0\xA0\xF7\xFE"));
    for (const char* text : {"a b", "a1", "\xB0", "\xB0z", "\xF8\xA1", "@", "%", "&", "\"", "<", ","})
        EXPECT_FALSE(StringCheck::isGB2312NoNumberSpaceCode(text)) << text;
}

TEST(StringCheck, findsWords) {
    const std::vector<std::string> words = {"Bad", "dog"};
    EXPECT_TRUE(StringCheck::hasForbiddenString("a bAD cat", words));
    EXPECT_FALSE(StringCheck::hasForbiddenString("a good cat", words));
    EXPECT_TRUE(StringCheck::hasForbiddenString("", words));
    std::string text = "Baddog bad";
    EXPECT_TRUE(StringCheck::replaceForbiddenString(text, words));
    EXPECT_EQ(text, "****** bad");
    EXPECT_FALSE(StringCheck::replaceForbiddenString(text = "", words));
    EXPECT_TRUE(StringCheck::replaceForbiddenString(text = "a*", std::vector<std::string>{"*"}));
}

TEST(StringCheck, replacesMatchesByDashes) {
    struct Case {
        const char* reason;
        std::string text;
        std::vector<std::string> patterns;
        std::string result;
    };
    const Case cases[] = {
        {"one dash for a character of two bytes", "a\xC3\xA4z", {"\xC3\xA4"}, "a-z"},
        {"every match of every pattern", "ab12ab", {"[0-9]+", "b"}, "a---a-"},
        {"a pattern that matches its own dashes", "a-b", {".|-"}, "---"},
        {"patterns after an empty one don't count", "ab", {"a", "", "b"}, "-b"},
        {"a broken pattern matches nothing", "(a", {"(", "a"}, "(-"},
        {"empty matches don't count", "aab", {"b*"}, "aa-"},
        {"malformed text is cleaned first", "a\x80z\xE4\xBDz", {}, "a-z-z"},
    };
    for (const Case& c : cases) {
        std::string result;
        StringCheck::replaceForbiddenContentRegExp(c.text, result, c.patterns);
        EXPECT_EQ(result, c.result) << c.reason;
    }
    const std::vector<std::string> patterns = {"x*", "[0-9]"};
    EXPECT_TRUE(StringCheck::hasForbiddenContentRegExp("ab1", patterns));
    EXPECT_FALSE(StringCheck::hasForbiddenContentRegExp("ab", patterns));
    EXPECT_TRUE(StringCheck::hasForbiddenContentRegExp(std::string(300'000, 'a'), std::vector<std::string>{".*"}));
}

TEST(StringCheck, logsWhereTheFaultIs) {
    const ScratchFolder folder;
    Kelm::Log::create();
    Kelm::Log::setFileAbsolutePath(folder.path);
    EXPECT_FALSE(StringCheck::checkUtf8Str("a\xFF"));
    const std::string file = std::filesystem::directory_iterator(folder / "log")->path().filename();
    EXPECT_TRUE(folder.read("log/" + file).ends_with("in pos:1, error utf8 str [97 255 ]\n"));
    Kelm::Log::destroy();
}

}
