// A small city economy. Line type 1 (a builder) is free once, type 2 (workbenches) twice.
//
//   rule  occupy types   time  demands           costs          yields
//   10    1              100   -                 50 of fund 1   craft 5, from level 0
//   11    1              200   craft 5 at 1      80 of fund 1   craft 5
//   12    1              60    -                 -              craft 6, from level 0
//   20    2, 3, 4        30    -                 cooldown 4     7 of fund 1
//
// Occupy type 1 takes line 1. Type 2 takes line 2 and needs craft 5, 3 takes line 3 and needs craft 6, 4 takes
// lines 1 and 2.
#pragma once

#include "model/economy/economy_test.h"
#include "tables/texts.h"

class ProductionTest : public EconomyTest {
protected:
    ProductionTest() {
        load<RolePropertyInfoReader>({{.propertyId = 11, .defaultValue = 1000},
                                      {.propertyId = 31, .defaultValue = 1},
                                      {.propertyId = 32, .defaultValue = 2}});
        load<FundTypeInfoReader>({{.fundId = 1, .boundProperty = 11, .fundType = 3}});
        load<ProduceLineTypeInfoReader>({{1, 31}, {2, 32}, {3, 32}});
        load<ProduceOccupyTypeInfoReader>(
            {{1, {1}, {}, {}, {1}}, {2, {2}, {5}, {}, {7, 1}}, {3, {3}, {6}, {}, {1, 9}}, {4, {1, 2}}, {5, {9}}});
        load<ProduceAccelerateRuleInfoReader>({{1, 0, 2, {3}}, {7, 0, 3, {3}}});
        load<DemandGroupInfoReader>(
            {{1, "", {craftDemand(5, 1, 1)}}, {5, "", {craftDemand(5, 1)}}, {6, "", {craftDemand(6, 1)}}});
        load<ConsumeGroupInfoReader>({{1, "", {pay(1, 50)}}, {2, "", {pay(1, 80)}}, {3, "", {pay(1000, 2)}}});
        loadAwards({{5, "", {gainCraft(5, 1)}}, {6, "", {gainCraft(6, 1)}}, {7, "", {gainFund(1, 7)}}});
        load<CraftInfoReader>({{.craftId = 5, .nameId = 1, .buildingType = 1}, {.craftId = 6, .buildingType = 1}});
        load<StringTableInfoReader>({{1, {"Mill"}}, {2, {"#$1 needs level #$2"}}, {3, {"#$1m"}}, {4, {"#$1s"}}});
        load<ClientShowInfoReader>({{1, "format_minute", 3}, {2, "format_second", 4}});
        loadRules();
        run(formulas, "function __time_accelerate_execute(id, seconds) return seconds, seconds * id / 60 end");
    }

    void loadRules() { load<ProduceRuleInfoReader>(rules).initData(); }

    std::vector<Config::ProduceRuleInfo> rules{
        {.produceRuleId = 10,
         .occupyTypes = {1},
         .produceTime = 100,
         .tags = {3},
         .consumeGroups = {1},
         .awardTables = {5}},
        {.produceRuleId = 11,
         .occupyTypes = {1},
         .produceTime = 200,
         .tags = {3},
         .demandGroups = {1},
         .consumeGroups = {2},
         .awardTables = {5}},
        {.produceRuleId = 12, .occupyTypes = {1}, .produceTime = 60, .tags = {3}, .awardTables = {6}},
        {.produceRuleId = 20,
         .occupyTypes = {2, 3, 4},
         .produceTime = 30,
         .tags = {4, 3},
         .cooldownGroups = {4},
         .cooldownLength = 600,
         .awardTables = {7},
         .continueLimitProperty = 32}};
};
