/*
 * Feeds one handwritten race record to the reader and checks each field against its bytes.
 */
#include "tables/grades.h"

#include "tables/fixture.h"

using namespace std::string_literals;

TEST(Grades, readRaces) {
    auto& races = RaceInfoReader::getInstance();
    // The s suffix keeps the zero bytes. Numbers start with their low byte, lists with a one-byte
    // count, and texts end with a zero.
    ASSERT_TRUE(races.initialFrom("\1\0\0\0"s + "\xFE\xFF\xFF\xFF" + "\3\0\0\0"s + "\1\4\0\0\0"s + "a\0b\0c\0"s +
                                  "\1\5\0\0\0d\0"s));
    const auto race = races.getItem(u32(-2));
    ASSERT_TRUE(race);
    EXPECT_EQ(race->nameTextId, 3);
    EXPECT_EQ(race->arrangedStyleIds, std::vector<u32>{4});
    EXPECT_EQ(race->resource + race->eggResource + race->nameResource, "abc");
    EXPECT_EQ(race->backgrounds.at(0).gradeId, 5);
    EXPECT_EQ(race->backgrounds.at(0).background, "d");
}
