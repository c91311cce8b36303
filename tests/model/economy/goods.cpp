#include "model/economy/goods.h"

#include <gtest/gtest.h>
#include <limits>

using namespace Config::item;
using namespace Proto;

namespace {

TEST(Goods, AwardsAreSummedAndOrderedByAllTheirFields) {
    const auto custom = [](const char* parameters) { return AwardItemKey{5, CustomInstanceAward{1, parameters}}; };
    const AwardItemKey ascending[] = {
        {0, Craft{9}},
        {1, Fund{1}},
        {1, Fund{256}},
        {2, CapsuleAward{7, 1, {}}},
        {2, CapsuleAward{7, 1, {FacultyCategoryPair{1}}}},
        {2, CapsuleAward{7, 1, {FacultyCategoryPair{2}}}},
        {2, CapsuleAward{7, 2, {}}},
        custom("a"),
        custom("ab"),
        {6, BroadcastAward{1, {1}}}, // a list that begins another comes first
        {6, BroadcastAward{1, {1, 9}}},
        {6, BroadcastAward{1, {2}}},
        {9, BroadcastAward{1, {1}}},
        {14, AwardCardTrend{0xffff'ffff, 2, 2}},
        {14, AwardCardTrend{0x1'0000'0000, 1, 1}},
    };
    std::vector<AwardItem> awards;
    for (int place = int(std::size(ascending)); place > 0; --place)
        awards.push_back({ascending[place - 1], place});
    AwardMap map;
    EXPECT_TRUE(Wrap::combineAwardToMap(awards, map));
    awards.insert(awards.begin(), {{15, {}}, 1});
    EXPECT_FALSE(Wrap::combineAwardToMap(awards, map));

    awards = {capsuleAward(1, 1, 0)};
    EXPECT_TRUE(Wrap::restoreAwardFromMap(map, awards));
    ASSERT_EQ(awards.size(), 1 + std::size(ascending));
    for (int place = 0; place < std::ssize(awards); ++place)
        EXPECT_EQ(awards[place].count, 2 * place);

    awards.clear();
    map[{15, {}}] = 1;
    EXPECT_FALSE(Wrap::restoreAwardFromMap(map, awards));
    EXPECT_EQ(awards.size(), std::size(ascending));
}

TEST(Goods, CostsAreMultipliedAndSaturateAtTheEnd) {
    constexpr i32 most = std::numeric_limits<i32>::max();
    ConsumeMap map;
    const auto amounts = [&] {
        std::vector<ConsumeItem> items;
        EXPECT_TRUE(Wrap::restoreConsumeFromMap(map, items));
        std::vector<i32> numbers;
        for (const ConsumeItem& item : items)
            numbers.push_back(item.amount);
        return numbers;
    };
    EXPECT_TRUE(Wrap::combineConsumeToMap({cooldownCost(1, 5), fundCost(2, most), fundCost(2, 1 - most)}, 3, map));
    EXPECT_FALSE(Wrap::combineConsumeToMap({{{3, {}}, 1}, fundCost(3, -1)}, map));
    EXPECT_TRUE(Wrap::combineConsumeToMap({{{3, {}}, 1}, fundCost(4, 1)}, -1, map));
    EXPECT_EQ(amounts(), (std::vector{3, -1, 15}));

    Wrap::multipleConsumeMap(map, 2);
    EXPECT_EQ(amounts(), (std::vector{6, -2, 30}));
    for (int i = 0; i < 3; ++i)
        Wrap::multipleConsumeMap(map, most);
    EXPECT_EQ(amounts(), (std::vector{most, -most - 1, most}));
    Wrap::multipleConsumeMap(map, 0);
    EXPECT_TRUE(map.empty());
}

}
