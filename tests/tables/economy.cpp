/*
 * Checks lookups that go backwards, from a property, tag, capsule or building to the funds,
 * filters and crafts that name it. Lists come in the order of ids and hold each owner once, while
 * lookups of a single id answer -1 when they find none. The readers are shared and a load replaces
 * their records, so a test sees what it loaded last.
 */
#include "tables/economy.h"

#include "framework/bytes/protocol_version.h"
#include "tables/fixture.h"

using namespace std::string_literals;

TEST(FundTypeInfo, knowsWhatAPropertyBounds) {
    auto& funds = load<FundTypeInfoReader>({{.fundId = 3, .boundProperty = 10, .fundType = 2},
                                            {.fundId = 1, .boundProperty = 10},
                                            {.fundId = 2, .boundProperty = 11, .fundType = 2}});
    EXPECT_EQ(funds.getLimitedFund(10), (std::vector<u16>{1, 3}));
    EXPECT_EQ(funds.getFundFromBound(10), -1); // two of them
    EXPECT_EQ(funds.getFundFromBound(11), 2);
    EXPECT_EQ(funds.getFundFromBound(12), -1);
    const u16 third = 3, second = 2;
    // Null asks whether the property bounds any fund at all, a pointer whether it bounds that one.
    EXPECT_TRUE(funds.isLimit(10, nullptr));
    EXPECT_TRUE(funds.isLimit(10, &third));
    EXPECT_FALSE(funds.isLimit(10, &second));
    EXPECT_FALSE(funds.isLimit(12, nullptr));
    EXPECT_EQ(funds.getAllFundByType(2), (std::vector<u32>{2, 3}));

    load<FundTypeInfoReader>({});
    EXPECT_TRUE(funds.getLimitedFund(10).empty()); // a reload forgets
}

TEST(FundChargingInfo, listsEachFundOnceForAProperty) {
    auto& charging = load<FundChargingInfoReader>({{.fundId = 1, .chargeRules = {{.property = 7}, {.property = 7}}},
                                                   {.fundId = 2, .chargeRules = {{.property = 8}, {.property = 7}}}});
    EXPECT_EQ(charging.getBoostedFund(7), (std::vector<u16>{1, 2}));
    EXPECT_EQ(charging.getFund(8), 2);
    EXPECT_EQ(charging.getFund(9), -1);
    EXPECT_TRUE(charging.isSpeed(8));
    EXPECT_FALSE(charging.isSpeed(9));

    // 70000 does not fit the u16 ids that getBoostedFund() lists, where 16 bits would leave 4464;
    // getFund() gives it whole.
    load<FundChargingInfoReader>({{.fundId = 70000, .chargeRules = {{.property = 7}}}});
    EXPECT_EQ(charging.getFund(7), 70000);
}

TEST(FundConvertInfo, findsTheFirstRuleOfAFund) {
    // The lowest rule id is the first, not the one loaded first, so fund 1 gets rule 4.
    auto& rules = load<FundConvertInfoReader>({{.convertRuleId = 5, .sourceFund = 1, .targetFund = 2},
                                               {.convertRuleId = 4, .sourceFund = 1, .targetFund = 3}});
    EXPECT_EQ(rules.getFundConvertRuleId(1), 4);
    EXPECT_EQ(rules.getFundConvertRuleId(2), -1);
    EXPECT_EQ(rules.getFundConvertItemFromSourceFund(1)->targetFund, 3u);
    EXPECT_EQ(rules.getFundConvertItemFromFund(1, 2)->convertRuleId, 5u);
    EXPECT_FALSE(rules.getFundConvertItemFromFund(2, 1));
}

TEST(PropertyFilterInfo, findsTheFiltersOfATag) {
    // Filter 2 has tag 7 twice but is listed once. The largest u32 is a tag like others, not a
    // mark for none.
    auto& filters = load<PropertyFilterInfoReader>({{1, {7, 8}}, {2, {7, 7, 4294967295}}});
    EXPECT_EQ(filters.reverseFromPropertyTag(7), (std::vector<u32>{1, 2}));
    EXPECT_EQ(filters.reverseFromPropertyTag(4294967295), (std::vector<u32>{2}));
    EXPECT_TRUE(filters.reverseFromPropertyTag(9).empty());
}

TEST(CraftInfo, knowsTheEffectsOfItsHighestLevelOnly) {
    const Config::CraftLevelConfig low{.effects = {{.property = 1}}},
        high{.effects = {{.property = 2}, {.property = 2}}};
    auto& crafts = load<CraftInfoReader>({{.craftId = 1, .buildingType = 20, .levels = {low, high}, .capsuleId = 9},
                                          {.craftId = 2, .buildingType = 21, .levels = {high}, .capsuleId = 9},
                                          {.craftId = 3, .buildingType = 22}});
    // The last level in the list is the highest; property 1 is only in the one before it.
    EXPECT_TRUE(crafts.getCraftsForProperty(1).empty());
    EXPECT_EQ(crafts.getCraftsForProperty(2), (std::vector<u32>{1, 2}));
    EXPECT_EQ(crafts.getCraftIdFromCapsule(9), 2); // the later one
    // Craft 3 names no capsule, and 0 does not find it.
    EXPECT_EQ(crafts.getCraftIdFromCapsule(0), -1);

    // Crafts name a building type, and this table leads from types 20 and 21 to building 100. Type
    // 22 has no record, so craft 3 is not found, not even under 0.
    load<BuildingTypeInfoReader>({{20, 100}, {21, 100}});
    EXPECT_EQ(crafts.getCraftIdFromBuildingId(100), (std::vector<u32>{1, 2}));
    EXPECT_TRUE(crafts.getCraftIdFromBuildingId(0).empty());
}

TEST(CraftTrendCategoryInfo, hasNoTagsUnderTheOldLayout) {
    auto& trends = CraftTrendCategoryInfoReader::getInstance();
    // The present layout has a counted list of tags after the id. Read that way, the old bytes
    // announce 3 tags of four bytes with only 3 bytes left, so the load fails.
    const std::string old = "\1\0\0\0\5\0\3\0\1\0"s, present = "\1\0\0\0\5\0\1\7\0\0\0\3\0\0"s;
    EXPECT_TRUE(trends.initialFrom(present));
    EXPECT_EQ(trends.getItem(5)->tags, (std::vector<u32>{7}));
    EXPECT_EQ(trends.getItem(5)->baseLevel, 3);
    EXPECT_FALSE(trends.initialFrom(old));

    Kelm::ProtocolVersion::create().addAssembleCode("OLDCRAFTTREND");
    // Checked with EXPECT, so that the test reaches clearAssemblies() even when this fails.
    EXPECT_TRUE(trends.initialFrom(old));
    EXPECT_TRUE(trends.getItem(5)->tags.empty());
    EXPECT_EQ(trends.getItem(5)->baseLevel, 3);
    EXPECT_EQ(trends.getItem(5)->bonusEffects.size(), 1u);
    Kelm::ProtocolVersion::getInstance().clearAssemblies();
}
