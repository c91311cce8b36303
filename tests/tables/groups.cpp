/*
 * Covers the tables of award and demand groups and the search that runs from an award table
 * through its pools to the award groups. Items are compared by their counts or group ids, which
 * keeps order and repeats visible. The readers are shared instances, so each test loads the
 * records it asks for.
 */
#include "tables/groups.h"

#include "tables/fixture.h"

using namespace std::string_literals;

namespace {

Config::DemandGenerateItem craftDemand(u32 craft) { return {1, Config::item::DemandCraft{craft, 1, 9}}; }

std::vector<i32> countsOf(const std::vector<Config::AwardGenerateItem>& items) {
    std::vector<i32> counts;
    for (const auto& item : items)
        counts.push_back(item.count);
    return counts;
}

}

TEST(Groups, listItemsInTheOrderOfTheIds) {
    auto& awards = load<AwardGroupInfoReader>(
        {{.groupId = 7, .items = {{{0}, 1}, {{0}, 2}}}, {.groupId = 8, .items = {{{1}, 3}}}});
    // Group 8 gives 3, the missing 5 gives nothing, and 7 gives 1 and 2 each time it is named.
    EXPECT_EQ(countsOf(awards.getAwardItemVec({8, 5, 7, 7})), (std::vector<i32>{3, 1, 2, 1, 2}));
}

TEST(Groups, namesHoldFewerThan24Characters) {
    auto& towns = DemandGroupInfoReader::getInstance();
    // One record with id 7: the name, its closing zero, then an item count of 0.
    EXPECT_TRUE(towns.initialFrom("\1\0\0\0\7\0\0\0"s + std::string(23, 'x') + "\0\0"s));
    EXPECT_FALSE(towns.initialFrom("\1\0\0\0\7\0\0\0"s + std::string(24, 'x') + "\0\0"s));
}

TEST(Groups, knowTheirCraftDemands) {
    auto& demands = load<DemandGroupInfoReader>(
        {{.groupId = 7,
          .items = {craftDemand(3), {2, Config::item::DemandCapsule{4}}, {0, Config::item::DemandProperty{5}}}}});
    EXPECT_TRUE(demands.demandGroupIsHasCraftDemand(7, 3));
    // The 4 belongs to a capsule demand, which counts here as a craft demand does; the property
    // demand for 5 does not.
    EXPECT_TRUE(demands.demandGroupIsHasCraftDemand(7, 4));
    EXPECT_FALSE(demands.demandGroupIsHasCraftDemand(7, 5));
    EXPECT_FALSE(demands.demandGroupIsHasCraftDemand(8, 3));
}

TEST(Groups, awardTablesListWhatTheyCanGive) {
    load<DemandGroupInfoReader>(
        {{.groupId = 1, .items = {craftDemand(10)}}, {.groupId = 2, .items = {craftDemand(20)}}});
    load<AwardPoolInfoReader>(
        {{.poolId = 1,
          .groups = {{{{.share = 5, .demandGroups = {1}, .awardGroup = 100}, {.share = 0, .awardGroup = 101}}},
                     {{{.share = 1, .demandGroups = {1, 2}, .awardGroup = 102}}}}},
         {.poolId = 2, .groups = {{{{.share = 1, .awardGroup = 100}}}}}});
    auto& tables = load<AwardTableInfoReader>({{.tableId = 7, .items = {{0, 1}, {0, 9}, {0, 2}}}});

    // Pool 1 gives 100 and 102, as 101 has share 0; the missing pool 9 gives nothing, and pool 2
    // gives 100 again.
    EXPECT_EQ(tables.getAwardGroup(7), (std::vector<u32>{100, 102, 100}));
    const auto isCraft10Only = [](const std::vector<Config::DemandGenerateItem>& demands) {
        return demands.size() == 1 && demands[0].get_if<Config::item::DemandCraft>()->craft == 10;
    };
    // Award group 102 drops out because its two demand groups hand the filter two demands, 10 and
    // 20.
    EXPECT_EQ(tables.getAwardGroup(7, isCraft10Only), (std::vector<u32>{100, 100}));
    EXPECT_EQ(tables.getAwardGroup(7, [](const auto&) { return false; }), std::vector<u32>{100}); // demands nothing
    EXPECT_EQ(tables.getAwardGroup(8), std::vector<u32>());
}
