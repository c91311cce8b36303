/*
 * Looks up positions inside formation types and finds tactics by the crafts they demand. The
 * second test joins two tables: a tactic names demand groups, and the groups hold the crafts, so
 * both tables are loaded before the search.
 */
#include "tables/formations.h"

#include "tables/fixture.h"
#include "tables/groups.h"

namespace item = Config::item;

TEST(Formations, findPositions) {
    auto& types = load<FormationTypeInfoReader>(
        {{.formationTypeId = 7,
          .indexConfigs = {{.maxCountPropertyId = 1},
                           {.maxCountPropertyId = 2, .positions = {{.position = 4, .effectActiveTags = {50}}}}}}});
    // The second argument is an index into indexConfigs counted from 0, so 1 is the last of the
    // two entries and 2 is past the end.
    EXPECT_EQ(types.findConfig(7, 1)->maxCountPropertyId, 2u);
    EXPECT_FALSE(types.findConfig(7, 2));
    EXPECT_FALSE(types.findConfig(8, 0));

    const auto* position = types.findRule(7, 1, 4);
    ASSERT_TRUE(position);
    EXPECT_TRUE(FormationTypeInfoReader::checkEffectActiveTag(*position, 50));
    EXPECT_FALSE(FormationTypeInfoReader::checkEffectActiveTag(*position, 51));
    EXPECT_FALSE(types.findRule(7, 0, 4));
    EXPECT_FALSE(types.findRule(7, 2, 4));
}

TEST(Formations, tacticsAreUnlockedByCrafts) {
    load<DemandGroupInfoReader>(
        {{.groupId = 1, .items = {{1, item::DemandCraft{7, 1, 9}}, {1, item::DemandCraft{0x10007}}}},
         {.groupId = 2, .items = {{2, item::DemandCapsule{7}}, {1, item::DemandCraft{8, 0, 0}}}}});
    auto& tactics = load<FieldTacticsInfoReader>({{.tacticsId = 1, .demandGroupIds = {1, 9}},
                                                  {.tacticsId = 2, .demandGroupIds = {2}},
                                                  {.tacticsId = 3, .demandGroupIds = {2, 1}}});
    // Tactics 1 and 3 reach craft 7 through group 1, and the missing group 9 is passed over.
    // Tactics 2 stays out because its 7 belongs to a capsule demand.
    EXPECT_EQ(tactics.findDemandedByCraft(7), (std::vector<u32>{1, 3}));
    EXPECT_EQ(tactics.findDemandedByCraft(8), (std::vector<u32>{2, 3}));
    EXPECT_TRUE(tactics.findDemandedByCraft(9).empty());

    load<FieldTacticsInfoReader>({{.tacticsId = 4, .demandGroupIds = {1}}});
    // Loading again replaces the earlier tactics in the search too, so 1 and 3 are gone.
    EXPECT_EQ(tactics.findDemandedByCraft(7), std::vector<u32>{4});
}
