/*
 * Tests the searches that link production rules to what they give, demand and occupy, and to the
 * goods and shops that sell them. A rule names award tables, which lead through pools to award
 * groups, so those tables are loaded before the rules. Most searches on rules use an index that
 * initData builds after loading and that a reload empties. The final test uses two free functions
 * that find rules by their demands without that call.
 */
#include "tables/production.h"

#include "tables/capsules.h"
#include "tables/economy.h"
#include "tables/fixture.h"
#include "tables/groups.h"
#include "tables/shops.h"

using namespace Config;

namespace {

std::vector<u32> ids(const std::vector<ProduceRuleInfoReader::Record>& rules) {
    std::vector<u32> ids;
    for (const auto& rule : rules)
        ids.push_back(rule->produceRuleId);
    return ids;
}

struct Production : TablesTest {
    // Award table N gives award group N, through award pool N.
    void award(u32 id, std::vector<AwardGenerateItem> items) {
        // A load replaces the whole table, so the records pile up in the fixture and each call
        // loads the earlier awards again with the new one.
        groups.push_back({.groupId = id, .items = std::move(items)});
        pools.push_back({.poolId = id, .groups = {{{{.share = 1, .awardGroup = id}}}}});
        tables.push_back({.tableId = id, .items = {{0, id}}});
        load<AwardGroupInfoReader>(groups);
        load<AwardPoolInfoReader>(pools);
        load<AwardTableInfoReader>(tables);
    }
    // Every test gets a new fixture and so starts with empty lists, while the shared readers still
    // hold the tables of earlier tests.
    std::vector<AwardGroupInfo> groups;
    std::vector<AwardPoolInfo> pools;
    std::vector<AwardTableInfo> tables;
};

}

TEST_F(Production, findsRulesByWhatTheyGiveAndDemand) {
    award(1, {{{0, item::Craft{5}}, 1}});
    award(2, {{{1, item::Fund{9}}, 100}, {{2, item::AwardCapsule{70, 2}}, 1}, {{8, item::AwardCraftTrend{5, 3}}, 1}});
    load<DemandGroupInfoReader>({{.groupId = 1, .items = {{1, item::DemandCraft{5, 3, 99}}}},
                                 {.groupId = 2, .items = {{6, item::DemandCooldown{40, 0, 0}}}}});
    // Ties phase 2 of capsule 70 to appearance 700, the number by which getAwardCard finds the
    // rules that give this capsule.
    load<CapsulePhaseInfoReader>({{.id = {70, 2}, .appearanceId = 700}});
    // Rules 1, 2 and 3 give craft 5 through table 1, and rules 3 and 4 give the contents of table
    // 2. Rule 3 also names table 99, which does not exist and is passed over.
    const std::vector<ProduceRuleInfo> table = {
        {.produceRuleId = 1, .occupyTypes = {8}, .tags = {6}, .awardTables = {1}},
        {.produceRuleId = 2, .awardTables = {1}},
        {.produceRuleId = 3, .cooldownGroups = {40}, .demandGroups = {1, 1, 2}, .awardTables = {1, 2, 99}},
        {.produceRuleId = 4, .occupyTypes = {7, 8}, .tags = {6}, .awardTables = {2, 2}},
    };
    auto& rules = load<ProduceRuleInfoReader>(table);
    EXPECT_FALSE(rules.getCraftProduceRule(5, 0)); // not before initData
    rules.initData();

    EXPECT_EQ(rules.getCraftProduceRule(5, 0)->produceRuleId, 2u); // the larger id
    // The second argument is the level demanded of the craft itself: rule 3 demands craft 5 from 3
    // upwards and is found under 3, rules without such a demand under 0, and nothing under 1.
    EXPECT_EQ(rules.getCraftProduceRule(5, 3)->produceRuleId, 3u);
    EXPECT_FALSE(rules.getCraftProduceRule(5, 1));
    // Rule 1 also gives craft 5 without demanding anything, yet only rule 2 is listed.
    EXPECT_EQ(rules.getinitProduceLine(5), (std::vector<u32>{2}));
    EXPECT_TRUE(rules.getinitProduceLine(6).empty());
    // Rules 3 and 4 both give this trend; the larger id wins again.
    EXPECT_EQ(rules.getProduceByCraftTrend(5, 3)->produceRuleId, 4u);
    EXPECT_EQ(ids(rules.getAwardFund(9)), (std::vector<u32>{3, 4})); // once, though both tables of 4 name it
    EXPECT_EQ(ids(rules.getAwardCard(700)), (std::vector<u32>{3, 4}));
    EXPECT_EQ(rules.getProduceDependedCraft(5), (std::vector<u32>{3})); // once, though two groups demand it
    EXPECT_EQ(rules.getProduceDependedCooldownGroup(40), (std::vector<u32>{3}));
    EXPECT_EQ(ids(rules.getProduceUsingOccupy(8)), (std::vector<u32>{1, 4}));
    EXPECT_EQ(rules.getProduceByTag(6), (std::vector<u32>{1, 4}));
    EXPECT_TRUE(rules.getProduceByTag(5).empty());

    load<ProduceRuleInfoReader>(table);
    EXPECT_FALSE(rules.getCraftProduceRule(5, 0)); // a reload forgets ...
    rules.initData();
    EXPECT_TRUE(rules.getCraftProduceRule(5, 0)); // ... and builds again
}

TEST_F(Production, findsLinesAndOccupyTypes) {
    auto& lines = load<ProduceLineTypeInfoReader>({{3, 10}, {1, 10}});
    // Ascending by id, although 3 was loaded first.
    EXPECT_EQ(lines.revertFind(10), (std::vector<u16>{1, 3}));
    EXPECT_TRUE(lines.revertFind(11).empty());

    auto& types = load<ProduceOccupyTypeInfoReader>(
        {{.occupyTypeId = 1, .lines = {3}}, {.occupyTypeId = 2, .lines = {3, 4}}, {.occupyTypeId = 3, .lines = {3}}});
    EXPECT_EQ(types.getRulesByLine(3), (std::vector<u32>{1, 3}));
    EXPECT_TRUE(types.getRulesByLine(4).empty());
}

TEST_F(Production, sellsWhatItMakes) {
    award(1, {{{0, item::Craft{5}}, 1}});
    load<BuildingTypeInfoReader>({{20, 100}});
    load<CraftInfoReader>({{.craftId = 5, .buildingType = 20}});
    load<ProduceRuleInfoReader>({{.produceRuleId = 42, .awardTables = {1}}});
    auto& goods =
        load<commodityInfoReader>({{.commodityId = 1, .commodityType = CommodityType::Building, .target = 100},
                                   {.commodityId = 3, .commodityType = CommodityType::ProduceRule, .target = 41},
                                   {.commodityId = 2, .commodityType = CommodityType::ProduceRule, .target = 41},
                                   {.commodityId = 4, .commodityType = CommodityType::Fund4, .target = 41}});
    EXPECT_TRUE(goods.getProduceLineId(1).empty()); // the rules have no index yet
    ProduceRuleInfoReader::getInstance().initData();
    // The target 100 leads to building type 20, this to craft 5, and the craft to rule 42, which
    // gives it through award table 1. The last step needs the index from initData.
    EXPECT_EQ(goods.getProduceLineId(1), (std::vector<u32>{42}));
    // A commodity of the ProduceRule type returns its target as it stands, even though no rule 41
    // is loaded.
    EXPECT_EQ(goods.getProduceLineId(2), (std::vector<u32>{41}));
    EXPECT_TRUE(goods.getProduceLineId(4).empty());
    EXPECT_TRUE(goods.getProduceLineId(9).empty());
    // Commodity 4 has the target 41 and a larger id but is a fund, so it does not count.
    EXPECT_EQ(goods.getFromProduceLineId(41), 3); // the larger one
    // The way back knows only direct targets, so the building that leads to rule 42 is not found
    // and the result is -1.
    EXPECT_EQ(goods.getFromProduceLineId(42), -1);

    auto& shops = load<shopInfoReader>({{.shopId = 2, .commodities = {7, 7}}, {.shopId = 1, .commodities = {7}}});
    // Ascending by shop id, and shop 2 appears once although it lists the commodity twice.
    EXPECT_EQ(shops.getShopsByCommodity(7), (std::vector<u32>{1, 2}));
    EXPECT_TRUE(shops.getShopsByCommodity(8).empty());
}

TEST(ProduceRuleInfo, isFoundByItsDemands) {
    using namespace Config::item;
    load<DemandGroupInfoReader>({{1, "", {{1, DemandCraft{7, 3, 5}}}},
                                 {2, "", {{1, DemandCraft{7, 1, 1}}, {3, DemandQuest{{4, 1}, 1, 9}}}},
                                 {3, "", {{1, DemandCraft{7, 4, 6}}, {3, DemandQuest{{4, 1}, 2, 9}}}},
                                 {4, "", {{1, DemandCraft{8, 1, 3}}, {3, DemandQuest{{4, 2}, 1, 9}}}}});
    // Rule 10 names the missing group 99 and group 1 twice, yet it must appear just once in a
    // result.
    load<ProduceRuleInfoReader>({{.produceRuleId = 10, .demandGroups = {99, 1, 1}},
                                 {.produceRuleId = 11, .demandGroups = {2}},
                                 {.produceRuleId = 12, .demandGroups = {3}},
                                 {.produceRuleId = 13, .demandGroups = {4}}});
    // The range 1 to 3 finds rule 10, whose demand starts at 3, and rule 11 with 1 to 1; rule 12
    // starts at 4 and stays out.
    EXPECT_EQ(listProducesDemandByCraft(7, 1, 3), (std::vector<u32>{10, 11}));
    // An upper bound of -1 leaves the range open, so from 2 on rules 10 and 12 are found, and rule
    // 11, which ends at 1, is not.
    EXPECT_EQ(listProducesDemandByCraft(7, 2, -1), (std::vector<u32>{10, 12}));
    // The last argument is compared with the number behind the quest key, 1 in rule 11 and 2 in
    // rule 12. Rule 13 demands the key {4, 2} and is in neither list.
    EXPECT_EQ(listProducesDemandByAchivement({4, 1}, 1, 1), (std::vector<u32>{11}));
    EXPECT_EQ(listProducesDemandByAchivement({4, 1}, 5, 2), (std::vector<u32>{12}));
}
