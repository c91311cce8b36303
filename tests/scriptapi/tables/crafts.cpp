/*
 * Checks what scripts learn about crafts, their trends, production lines and building models. One
 * craft with three uneven levels is loaded beside small tables that refer to its properties, and
 * one list of calls covers values, sums and limits.
 */
#include "scriptapi/tables/answers.h"
#include "tables/economy.h"
#include "tables/production.h"

using CraftTables = TableAnswers;

TEST_F(CraftTables, tellWhatEachLevelIsWorth) {
    // Each level has its experience and pairs of property and value. Levels 0 and 1 add up to 30;
    // with the third the sum passes 32 bits and is capped at 2147483647.
    load<CraftInfoReader>({{.craftId = 1,
                            .nameId = 2,
                            .icon = "mill",
                            .experienceIcon = "flour",
                            .baseLevel = 1,
                            .levels = {{10, {{9, 0}, {5, 1}, {5, 2}, {6, 3}, {8, 1}}},
                                       {20, {{7, 4}, {4, 0}, {5, 2}, {6, 3}, {6, 4}, {7, 4}}},
                                       {4'000'000'000, {{1, 1}}}}}});
    // A level outside of a trend's own uses the nearest one: craft level 0 gives 1 + 2 for
    // property 5, plus 100 from the trend's first level.
    load<CraftTrendCategoryInfoReader>({{1, {}, 1, {{{{5, 100}}}}}, {2, {}, 0, {{{{5, 100}}}, {{{5, 200}, {1, 30}}}}}});
    load<ProduceLineTypeInfoReader>({{3, 7}, {2, 9}, {4, 50}});
    load<BuildingInfoReader>({{.buildingId = 1, .levels = {{11}, {12}}}});
    // From level 0 to 1, property 7 is new and listed once, 6 gains the value 4, and 8 and 9
    // vanish; the new 4 has the value 0 and is no change. Building levels count from 1, so -2^31
    // minus 1 would overflow.
    expect({{"GetCraftName(#)", "t2", ""},
            {"GetCraftIcon(#)", "mill", ""},
            {"GetCraftExperienceIcon(#)", "flour", ""},
            {"GetCraftMaxLv(#)", "3", "-1"},
            {"GetCraftTotalExp(#, 1)", "30", "-1"},
            {"GetCraftTotalExp(#, -1)", "0", "-1"},
            {"GetCraftTotalExp(1, 2)", "2147483647"},
            {"GetCraftTotalExp(1, 3)", "-1"},
            {"GetCraftLevelForProperty(#, 6, 4)", "2", "-1"},
            {"GetCraftLevelForProperty(1, 6, 5)", "-1"},
            {"GetPropertyValueByCraft(5, #, 0)", "1", "0"}, // the first entry
            {"GetPropertyValueByCraft(5, 1, -1)", "0"},
            {"GetPropertyValueByCraftTrend(5, #, 99, 0)", "3", "0"}, // all entries
            {"GetPropertyValueByCraftTrend(5, 1, 1, 0)", "103"},     // below the trend's levels
            {"GetPropertyValueByCraftTrend(5, 1, 2, 1)", "202"},
            {"GetPropertyValueByCraftTrend(1, 1, 2, 2)", "31"}, // above them
            {"GetPropertyValueByCraftTrend(5, 1, 2, -1)", "0"},
            {"GetPropertyChangesByCraft(#, 0, 1)", "{7,6,8,9}", "{}"},
            {"GetPropertyChangesByCraft(1, 1, 1)", "{}"},
            {"GetPropertyChangesByCraft(1, -1, 1)", "{}"},
            {"GetPropertyChangesByCraft(1, 0, 3)", "{}"},
            {"GetCraftsCanChangeProperty(#)", "{1}", "{}"},
            {"GetCraftSupportsProduceLineType(#)", "{2,3}", "{}"},
            {"GetModelFromBuildingId(#, 2)", "12", "-1"},
            {"GetModelFromBuildingId(1, 0)", "-1"},
            {"GetModelFromBuildingId(1, -2^31)", "-1"}});
}
