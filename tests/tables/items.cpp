/*
 * Pins down the binary layout of the items in award, consume, demand and measure groups. One test
 * goes through the item codes and checks the byte length behind each, the next fills chosen items
 * with distinct values to check field order and width, and the last checks the greatest list
 * lengths. All of them put group7 in front of the item bytes, so a load succeeds only if the item
 * ends exactly where the data does.
 */
#include "tables/items.h"

#include "tables/fixture.h"
#include "tables/groups.h"

using namespace std::string_literals;

namespace {

// Record count 1, group id 7, the name with its closing zero, and the item count 1. An item's code
// must follow directly.
const std::string group7 = "\1\0\0\0\7\0\0\0name\0\1"s; // one record, which has one item

struct Layout {
    u8 code;
    std::size_t size; // of the fields behind the code, whose lists are empty
    u8 alias = 0;     // a later code with the same fields
};

// A table is whole only when its last record ends with its last byte.
template<class Reader> void expectLayouts(std::initializer_list<Layout> layouts, std::size_t codeSize, int after) {
    const auto loads = [&](u8 code, std::size_t size) {
        // The code goes into the low byte and zeros fill the rest of it, the fields and the number
        // after the item. Demand code 2, with a four-byte code and 6 bytes of fields, needs 3 + 6
        // + 0 = 9 zeros.
        return Reader::getInstance().initialFrom(group7 + char(code) + std::string(codeSize - 1 + size + after, 0));
    };
    for (const Layout& layout : layouts) {
        EXPECT_TRUE(loads(layout.code, layout.size)) << int(layout.code);
        if (layout.alias != 0) {
            EXPECT_TRUE(loads(layout.alias, layout.size)) << int(layout.alias);
            EXPECT_EQ(Reader::getInstance().size(), 1u);
        }
    }
}

}

TEST(Items, haveTheFieldsOfTheirCodes) {
    // Awards have a one-byte code and a four-byte count after the fields. Codes 25, 50 and 61,
    // which border the runs 0 to 24 and 51 to 60, still load, with no fields behind them.
    expectLayouts<AwardGroupInfoReader>(
        {{0, 2},      {1, 2},      {2, 7},       {3, 16},      {4, 12},      {5, 6},       {6, 6},
         {7, 9},      {8, 4},      {9, 6},       {10, 5},      {11, 5},      {12, 9},      {13, 9},
         {14, 11},    {15, 4, 51}, {16, 12, 52}, {17, 12, 53}, {18, 12, 54}, {19, 16, 55}, {20, 4, 56},
         {21, 8, 57}, {22, 1, 58}, {23, 1, 59},  {24, 3, 60},  {25, 0},      {50, 0},      {61, 0}},
        1, 4);
    expectLayouts<ConsumeGroupInfoReader>({{0, 2}, {1, 4}, {2, 9}, {3, 1, 50}, {4, 0}, {7, 0}, {49, 0}, {51, 0}}, 1, 4);
    // Demands have a four-byte code and nothing after the fields. Code 12 pairs with 60 while 13
    // to 21 pair with 51 to 59, so no single offset turns a code into its alias.
    expectLayouts<DemandGroupInfoReader>(
        {{0, 12},     {1, 12},     {2, 6},      {3, 16},      {4, 10},      {5, 10},      {6, 12},
         {7, 5},      {8, 5},      {9, 9},      {10, 13},     {11, 0},      {12, 5, 60},  {13, 9, 51},
         {14, 4, 52}, {15, 9, 53}, {16, 9, 54}, {17, 24, 55}, {18, 12, 56}, {19, 28, 57}, {20, 18, 58},
         {21, 5, 59}, {22, 0},     {49, 0},     {50, 13},     {61, 0}},
        4, 0);
    expectLayouts<MeasureGroupInfoReader>({{0, 4},       {1, 4},       {2, 2},       {3, 8},       {4, 2},
                                           {5, 4},       {6, 4},       {7, 12},      {8, 9},       {9, 9},
                                           {10, 28, 50}, {11, 18, 51}, {12, 28, 52}, {13, 22, 53}, {14, 27, 54},
                                           {15, 4, 55},  {16, 20, 56}, {17, 0},      {49, 0},      {57, 0}},
                                          1, 0);
}

TEST(Items, readFieldsInOrder) {
    auto& awards = AwardGroupInfoReader::getInstance();
    // In order: code 2, a four-byte type, a one-byte phase, a two-byte list length of 1, one
    // faculty with its four-byte level, and the count 6.
    ASSERT_TRUE(awards.initialFrom(group7 + "\2\1\2\0\0\3\1\0\4\5\0\0\0\x06\0\0\0"s));
    const auto& award = awards.getItem(7)->items.at(0);
    const auto* capsule = award.key.get_if<Config::item::AwardCapsule>();
    ASSERT_TRUE(capsule && capsule->faculties.size() == 1);
    // Bytes 1 and 2 with the low one first: 2 * 256 + 1 = 0x201.
    EXPECT_EQ(capsule->capsuleType, 0x201u);
    EXPECT_EQ(capsule->phase, 3);
    EXPECT_EQ(capsule->faculties[0].faculty, 4);
    EXPECT_EQ(capsule->faculties[0].level, 5);
    EXPECT_EQ(award.count, 6);

    auto& consumes = ConsumeGroupInfoReader::getInstance();
    ASSERT_TRUE(consumes.initialFrom(group7 + "\2\1\0\0\0\0\0\0\x80\2\xFF\xFF\xFF\xFF"s));
    const auto& consume = consumes.getItem(7)->items.at(0);
    // Both the lowest and the highest bit are set, so a card id cut to 32 bits would fail here.
    EXPECT_EQ(consume.key.get_if<Config::item::CardTone>()->card, 0x8000000000000001u);
    EXPECT_EQ(consume.key.get_if<Config::item::CardTone>()->tone, 2);
    EXPECT_EQ(consume.amount, -1);

    auto& demands = DemandGroupInfoReader::getInstance();
    // 0x3A is 58, the alias of code 18. Its fields take 5 + 5 + 8 = 18 bytes, as in the layout
    // list.
    ASSERT_TRUE(demands.initialFrom(group7 + "\x3A\0\0\0"s + "\1\0\0\0\2"s + "\3\0\0\0\4"s + "\5\0\0\0\6\0\0\0"s));
    const auto& demand = demands.getItem(7)->items.at(0);
    const auto* cards = demand.get_if<Config::item::DemandFormationGroup>();
    ASSERT_TRUE(cards);
    EXPECT_EQ(demand.tag, 58u); // an alias keeps its number
    EXPECT_EQ(cards->formation, (Proto::CapsuleFormationKey{1, 2}));
    EXPECT_EQ(cards->demandGroup, 3u);
    EXPECT_EQ(cards->flag, 4);
    EXPECT_EQ(cards->min, 5);
    EXPECT_EQ(cards->max, 6);

    auto& measures = MeasureGroupInfoReader::getInstance();
    // Code 13: a demand group, then two branches of nine bytes, each a constant, a signed one-byte
    // multiplier and a measure group.
    ASSERT_TRUE(measures.initialFrom(group7 + "\x0D\1\0\0\0"s + "\2\0\0\0\xFF\3\0\0\0"s + "\4\0\0\0\5\6\0\0\0"s));
    const auto* either = measures.getItem(7)->items.at(0).get_if<Config::item::MeasureIfGroup>();
    ASSERT_TRUE(either);
    EXPECT_EQ(either->demandGroup, 1u);
    EXPECT_EQ(either->a.constant, 2);
    EXPECT_EQ(either->a.multiplier, -1);
    EXPECT_EQ(either->a.measureGroup, 3u);
    EXPECT_EQ(either->b.multiplier, 5);
}

TEST(Items, listsOfAwardsAreBounded) {
    const auto loads = [](const std::string& key, std::size_t size) {
        // The key ends with the list length. The zeros supply every entry and the four-byte count,
        // so a refused load is due to the length and not to missing bytes.
        return AwardGroupInfoReader::getInstance().initialFrom(group7 + key + std::string(size + 4, 0));
    };
    // Twelve faculties of 5 bytes are the most a capsule award takes; the limits below are 120
    // entries of one byte and 4 entries of four bytes.
    EXPECT_TRUE(loads("\2\0\0\0\0\0\x0C\0"s, 12 * 5));
    EXPECT_FALSE(loads("\2\0\0\0\0\0\x0D\0"s, 13 * 5));
    EXPECT_TRUE(loads("\5\0\0\0\0\x78\0"s, 120));
    EXPECT_FALSE(loads("\5\0\0\0\0\x79\0"s, 121));
    EXPECT_TRUE(loads("\x09\0\0\0\0\4\0"s, 4 * 4));
    EXPECT_FALSE(loads("\x09\0\0\0\0\5\0"s, 5 * 4));
}
