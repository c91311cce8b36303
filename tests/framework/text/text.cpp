#include "framework/text/text.h"

#include <gtest/gtest.h>

using namespace Wrap;
using namespace std::string_literals;

namespace {

using Texts = std::vector<std::string>;

TEST(Text, splits) {
    Texts tokens{"old"};
    Kelm::splitString(",,a, b,;c;", tokens, ",;");
    EXPECT_EQ(tokens, (Texts{"a", " b", "c"}));
    Kelm::splitString(std::string(6000, 'x'), tokens, ",");
    EXPECT_EQ(tokens, (Texts{std::string(5000, 'x')}));
    EXPECT_EQ(stringTrimmedToken(" a ;\t;b|, c d\r\n", ",;|"), (Texts{"a", "b", "c d"}));
}

TEST(Text, trimsAndReplaces) {
    std::string text = " \t a b \r\n";
    Common::trim(text);
    EXPECT_EQ(text, "a b");
    EXPECT_EQ(Common::trimmed(" \n "), "");
    text = "aXaa";
    EXPECT_EQ(Common::replace(text, "a", "aa"), 3) << "what was put in isn't searched";
    EXPECT_EQ(text, "aaXaaaa");
    EXPECT_EQ(Common::replace(text, "", "z"), 0);
    Common::strToupper(text = "aZ{\xC3\xA4");
    EXPECT_EQ(text, "AZ{\xC3\xA4");
    Common::strTolower(text = "aZ[");
    EXPECT_EQ(text, "az[");
}

TEST(Text, writesAndReadsHex) {
    EXPECT_EQ(convertDataToHexStringWithSpace("\x0A\xFF"), "0A FF");
    EXPECT_EQ(convertDataToHexString("\x0A\xFF"), "0aff");
    EXPECT_EQ(convertDataToHexString(""), "");

    struct Case {
        const char* reason;
        std::string text, bytes;
    };
    const Case cases[] = {
        {"pairs and a digit alone", "1F a", "\x1F\x0A"},
        {"three digits in a row", "abC", "\xAB\x0C"},
        {"a foreign character", "12 x", ""},
        {"nothing", "", ""},
        {"the longest blob", std::string(131'070, '0'), std::string(65'535, '\0')},
        {"one byte more", std::string(131'072, '0'), ""},
    };
    for (const Case& c : cases)
        EXPECT_EQ(convertHexStringToData(c.text).bytes(), c.bytes) << c.reason;
}

TEST(Text, knowsTheCharactersOfNames) {
    const auto passing = [](bool (*predicate)(char)) {
        std::string text;
        for (int c = 0; c < 256; ++c)
            if (predicate(static_cast<char>(c)))
                text += static_cast<char>(c);
        return text;
    };
    const std::string digits = "0123456789", upper = "ABCDEFGHIJKLMNOPQRSTUVWXYZ", lower = "abcdefghijklmnopqrstuvwxyz";
    EXPECT_EQ(passing(isCharCanUseForAccount), digits + upper + "_" + lower);
    EXPECT_EQ(passing(isCharCanUseForPassword),
              "!\"#$%&'()*+,-./" + digits + "<=>?@" + upper + "[\\]^_`" + lower + "{|}~");
    EXPECT_EQ(passing(isCharAlpha), upper + lower);
    EXPECT_EQ(passing(isCharNumerical), digits);
    EXPECT_TRUE(checkStringWithFunction("", isCharAlpha, true));
    EXPECT_FALSE(checkStringWithFunction("", isCharAlpha, false));
    EXPECT_TRUE(checkStringWithFunction("1a", isCharAlpha, false));
    EXPECT_FALSE(checkStringWithFunction("1a", isCharAlpha, true));
}

TEST(Text, cutsChatBetweenCharacters) {
    const std::pair<int, int> heads[] = {{'a', 1}, {0x80, 0}, {0xC3, 2}, {0xE4, 3}, {0xF0, 4}, {0xFF, 8}};
    for (const auto& [head, length] : heads)
        EXPECT_EQ(getCharCountOfHeadOfUtf8(static_cast<char>(head)), length) << head;

    const std::string a449(449, 'a'), euro = "\xE2\x82\xAC";
    EXPECT_EQ(splitChatText(a449 + "bc"), (Texts{a449 + "b", "c"}));
    EXPECT_EQ(splitChatText(a449 + euro), (Texts{a449, euro}));
    EXPECT_EQ(splitChatText(std::string(451, '\x80')), (Texts{std::string(442, '\x80'), std::string(9, '\x80')}));
    EXPECT_TRUE(splitChatText("").empty());
}

TEST(Text, writesNumbersOfBase36) {
    EXPECT_EQ(numberToH32String(35, 3), "00Z");
    EXPECT_EQ(numberToH32String(36 * 36 + 1, 2), "01");
    EXPECT_EQ(numberToH32String(-36, 3), "-10");
    EXPECT_EQ(numberToH32String(5, 0), "");
    setenv("TZ", "UTC", 1);
    tzset();
    EXPECT_EQ(generateH32CodeByTime(1709622489'123), "K835JTL3F"); // 2024-03-05 07:08:09
}

}
