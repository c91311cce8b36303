/*
 * Checks what Json makes of good, odd and broken text. A text that parse refuses becomes a null
 * value, and a question that doesn't fit a value gets a default, so callers can chain lookups
 * without testing each step.
 */
#include "character/json.h"

#include <climits>
#include <gtest/gtest.h>

using character::Json;

TEST(Json, answersMembersInTheirOrderAndDefaultsForTheRest) {
    const Json json = Json::parse("\xEF\xBB\xBF"
                                  R"({"z": [1, -2.75, 1e300], "a": "\u00c4", "n": null, "t": true})");
    std::string keys;
    for (const Json& member : json.items())
        keys += member.key();
    EXPECT_EQ(keys, "zant");
    EXPECT_EQ(json["z"][1].toFloat(), -2.75f);
    // Cuts toward zero, while 1e300 below stops at the largest int.
    EXPECT_EQ(json["z"][1].toInt(), -2);
    EXPECT_EQ(json["z"][2].toInt(), INT_MAX);
    EXPECT_EQ(json["z"][3].toInt(7), 7);
    EXPECT_EQ(json["a"].toFloat(7), 7);
    EXPECT_EQ(json["a"].toString(), "Ä");
    EXPECT_EQ(json["n"].toString(), "");
    EXPECT_EQ(json["z"].toString(), "Error:type mismatch");
    EXPECT_TRUE(json["t"].isTrue());
    EXPECT_TRUE(json["none"]["deeper"][4].isNull());
    EXPECT_TRUE(json["z"][""].isNull()) << "elements have no names";
}

TEST(Json, readsNumbersOfAnyLength) {
    const std::string zeros(1000, '0');
    // Digits and exponent may each be huge while the number is ordinary: 1 with 300 zeros and
    // e-300 is 1. In the first case the decimals push the exponent below the 32-bit range.
    const std::pair<std::string, float> cases[] = {
        {"1.00000000001e-2147483639", 0},         {"-1." + zeros + "1E-99999999999999999999", 0},
        {"0." + zeros + "25e1002", 25},           {"1" + zeros.substr(700) + "e-300", 1},
        {"0.5" + zeros + "1e+" + zeros + "1", 5}, {"-18446744073709551616", -0x1p64f},
    };
    for (const auto& [text, number] : cases)
        EXPECT_EQ(Json::parse("[" + text + "]")[0].toFloat(7), number) << text.substr(0, 30);
}

TEST(Json, isNullForAnythingElse) {
    const auto nested = [](std::size_t depth) { return std::string(depth, '[') + std::string(depth, ']'); };
    // Besides broken syntax these pass a limit: the range of a double, a depth of 100, or the
    // size, with 64 MiB of blanks.
    for (const std::string& text : {std::string(), std::string("{\"a\": 1"), std::string("[1] 2"), std::string("[NaN]"),
                                    std::string("[1e999]"), std::string("[9e308]"), std::string("[0.1e2147483648]"),
                                    nested(101), nested(1'000'000), "[]" + std::string(64 << 20, ' ')})
        EXPECT_TRUE(Json::parse(text).isNull()) << text.substr(0, 20);
    EXPECT_TRUE(Json::parse(nested(100)).isArray());
}
