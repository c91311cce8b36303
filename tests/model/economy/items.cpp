#include "model/economy/items.h"

#include "model/cards/unit_set.h"
#include "model/economy/economy_test.h"
#include "model/messages.h"
#include "tables/chapters.h"
#include "tables/formations.h"
#include "tables/ranking.h"
#include "tables/system.h"
#include "tables/tones.h"

namespace {

using namespace Config;
using namespace Config::item;
using namespace Proto;

constexpr u64 unnamed = ~u64(0);
constexpr i32 most = 2147483647;

MeasureGroupPair just(i32 constant) { return {constant}; }
MeasureGroupPair ofGroup(u32 group, i32 constant = 0, i8 multiplier = 1) { return {constant, multiplier, group}; }
MeasureGenerateItem valueOf(u32 group, i8 multiplier = 1) {
    return {10, MeasureThree{ofGroup(group, 0, multiplier), just(1), just(1)}};
}
const MeasureGenerateItem endless{12, MeasureThree{just(10), just(400), just(1)}};

// The player has 100 of fund 1, craft 5 at level 3 with trend 2, cooldown 4 for 30 more seconds and 6 run out,
// the achievements (20, 1) = 5 and (21, 1) = 7, and campaign 3. Cards 70 (server id 700, level 9, trend 4, 50 of
// tone 2) and 71 stand in formation (1, 0).
class Items : public EconomyTest {
protected:
    Items() {
        load<RolePropertyInfoReader>({{.propertyId = 11, .defaultValue = 10}, {.propertyId = 12, .defaultValue = -1}});
        load<FundTypeInfoReader>({{.fundId = 1, .boundProperty = 11}, {.fundId = 2, .boundProperty = 12}});
        load<CooldownGroupInfoReader>({{.cooldownGroupId = 4, .tags = {8}}});
        load<QuestAchievementInfoReader>({{20, {8}}, {21, {8}}});
        load<CapsuleTypeInfoReader>({{.typeId = 70, .absorbRuleIds = {1}, .tags = {8, 9}}});
        load<PropertyFilterInfoReader>({{1, {7, 8, 9}}});
        load<DemandGroupInfoReader>({{1, "", {{13, DemandContextFaculty{1, 5, 99}}}}, {2, "", {craftDemand(5, 3)}}});
        setFund(1, 100);
        setCraft(5, 3, 0, 2);
        setCooldown(4, 30);
        setCooldown(6, -5);
        say(ZC_ACHIEVEMENTSTATUSUPDATED_NTF, "02 14000000 01000000 05000000 15000000 01000000 07000000"_hex);
        say(SC_ENTERINGCAMPAIGN_NTF, "01 03000000 00000000 FFFFFF7F"_hex);
        say(ZC_CAPSULEUPDATED_NTF, "02 BC02000000000000 46000000 01 01 01 0400 09000000 00000000"
                                   "   C602000000000000 47000000 01 01 01 0000 02000000 00000000"_hex);
        say(ZC_CAPSULETONE_NTF, "01 BC02000000000000 01 02 32000000"_hex);
        say(ZC_LOADCAPSULEFORMATION_ACK, "01 01000000 00 02 BC02000000000000 01 C602000000000000 02"_hex);
    }

    static TellerContext card(u32 type = 70) { return Unit_Set::getInstance().getCapsuleCarryStatusByType(type); }
};

TEST_F(Items, EachDemandHasItsCodeAndItsEntry) {
    struct Case {
        DemandGenerateItem item;
        u16 code;
        ResourceData entry; // type, key1, key2, toplimit, contextid, value
        u32 card = 0;
    };
    const Case cases[] = {
        {{0, DemandProperty{11, 10, 10}}, ERROR_OK, {3, 11, 0, 10, 0, 10}},
        {{0, DemandProperty{11, 1, 9}}, ERROR_INSUFFICIENCY, {3, 11, 0, 9, 0, 1}},
        {{0, DemandProperty{12, 5, u32(-1)}}, ERROR_OK, {3, 12, 0, -1, 0, 5}},
        {craftDemand(5, 4, 9), ERROR_INSUFFICIENCY, {1, 5, 0, 9, 0, 4}},
        {craftDemand(5, 1, 2), ERROR_OVERFLOW, {1, 5, 0, 2, 0, 1}},
        {{2, DemandCapsule{70, 1, 1}}, ERROR_OK, {4, 70, 1, 1, 0, 1}},
        {{2, DemandCapsule{70, 2, 1}}, ERROR_INSUFFICIENCY, {4, 70, 2, 1, 0, 1}},
        {{2, DemandCapsule{70, 1, 0}}, ERROR_OVERFLOW, {4, 70, 1, 0, 0, 0}},
        {{3, DemandQuest{{20, 1}, 1, 4}}, ERROR_OVERFLOW, {2, 20, 1, 4, 0, 1}},
        {{4, DemandUnchecked{1, 0, 0}}, ERROR_FAIL, {5}},
        {{5, DemandFund{1, -5, 100}}, ERROR_OK, {0, 1, 0, 100, 0, -5}},
        {{6, DemandCooldown{4, 1, 29}}, ERROR_OVERFLOW, {6, 4, 0, 1, 0, 29}},
        {{6, DemandCooldown{6, 0, 0}}, ERROR_OK, {6, 6}},
        {{7, DemandCampaign{3, 1}}, ERROR_OK, {9, 3, 0, 1, 0, 1}},
        {{7, DemandCampaign{3, 0}}, ERROR_MATCHING, {9, 3}},
        {{8, DemandCraftTrend{5, 2, 1}}, ERROR_OK, {8, 5, 2, 1, 0, 1}},
        {{8, DemandCraftTrend{6, 0, 1}}, ERROR_MATCHING, {8, 6, 0, 1, 0, 1}},
        {{9, DemandTime{startTime + 1, 5, 1}}, ERROR_PHASE, {16, startTime + 1, 5, 1, 0, 1}},
        {{9, DemandTime{startTime - 5, 5, 1}}, ERROR_EXPIRED, {16, startTime - 5, 5, 1, 0, 1}},
        {{9, DemandTime{startTime, most, 1}}, ERROR_OK, {16, startTime, most, 1, 0, 1}},
        {{9, DemandTime{0, -1, 1}}, ERROR_OK, {16, 0, -1, 1, 0, 1}},
        {{9, DemandTime{0, 5, 0}}, ERROR_OK, {16, 0, 5}},
        {{10, DemandFormation{{1, 0}, 2, 2}}, ERROR_OK, {5}},
        {{10, DemandFormation{{1, 1}, 1, 2}}, ERROR_INSUFFICIENCY, {5}},
        {{11}, ERROR_FAIL, {5}},
        {{12, DemandContextTag{8, 1}}, ERROR_FAIL, {10, 8, 0, 1, unnamed, 1}},
        {{60, DemandContextTag{8, 1}}, ERROR_OK, {10, 8, 0, 1, 700, 1}, 70},
        {{12, DemandContextTag{8, 0}}, ERROR_FAIL, {10, 8, 0, 0, 700, 0}, 70},
        {{12, DemandContextTag{8, 0}}, ERROR_FAIL, {10, 8, 0, 0, 710, 0}, 71},
        {{13, DemandContextFaculty{1, 10, 20}}, ERROR_INSUFFICIENCY, {11, 1, 0, 20, 700, 10}, 70},
        {{52, DemandContextTrend{1, 4, 1}}, ERROR_OK, {12, 1, 4, 1, 700, 1}, 70},
        {{15, DemandContextTone{2, 0, 49}}, ERROR_OVERFLOW, {13, 2, 0, 49, 700, 0}, 70},
        {{16, DemandCardGroup{72, 1}}, ERROR_CAPSULE, {4, 72, -1, 0, 0, 1}},
        {{16, DemandCardGroup{70, 9}}, ERROR_CONFIG, {4, 70, -1, 0, 0, 1}},
        {{16, DemandCardGroup{70, 1}}, ERROR_OK, {11, 1, 0, 99, 700, 5}, 71},
        {{17, DemandQuestCount{8, 1, 6, 9, 1, -1}}, ERROR_OK, {14, 8, 1, -1, 1, 1}},
        {{17, DemandQuestCount{8, 1, 0, 9, -1, -1}}, ERROR_INSUFFICIENCY, {14, 8, 1, -1, 2, -1}},
        {{18, DemandCooldownCount{8, 0, 0}}, ERROR_OVERFLOW, {18, 8, 0, 0, 1, 0}},
        {{19, DemandMeasure{ofGroup(1), just(1), just(2), 0}}, ERROR_OVERFLOW, {17, 0, 0, 2, 2, 1}},
        {{19, DemandMeasure{ofGroup(1), just(1), just(2), 1}}, ERROR_OK, {17, 0, 0, 2, 2, 1}},
        {{19, DemandMeasure{just(1), ofGroup(2), just(2), 1}}, ERROR_FAIL, {17}},
        {{19, DemandMeasure{ofGroup(3), just(1), just(2), 0}}, ERROR_OVERFLOW, {17}},
        {{20, DemandFormationGroup{{1, 0}, 1, 1, 1, 1}}, ERROR_OK, {5, 0, 0, 1, 1, 1}},
        {{20, DemandFormationGroup{{1, 0}, 2, 0, 1, 3}}, ERROR_INSUFFICIENCY, {5, 0, 0, 3, 0, 1}},
        {{20, DemandFormationGroup{{2, 0}, 1, 1, 0, 3}}, ERROR_COUNT, {5, 0, 0, 3, 0, 0}},
        {{20, DemandFormationGroup{{1, 0}, 0, 1, 2, 2}}, ERROR_OK, {5, 0, 0, 2, 2, 2}},
        {{21, DemandUncheckedFlag{}}, ERROR_FAIL, {5}},
        {{50, DemandContextTagCount{1, 1, 2, 2}}, ERROR_OK, {10, 1, 1, 2, 700, 2}, 70},
        {{50, DemandContextTagCount{0, 7, 1, 2}}, ERROR_INSUFFICIENCY, {10, 7, 0, 2, 700, 1}, 70},
    };
    load<MeasureGroupInfoReader>({{1, "", {{10, MeasureThree{just(5), just(1), just(2)}}}},
                                  {2, "", {{6, Value32{}}}},
                                  {3, "", {valueOf(4), valueOf(4, -1)}},
                                  {4, "", {endless}}});
    for (const Case& c : cases) {
        SCOPED_TRACE("case " + std::to_string(&c - cases) + ", code " + std::to_string(c.item.tag));
        const Demands checked = checkAllDemands({c.item}, card(c.card));
        ASSERT_EQ(checked.results.size(), 1u);
        EXPECT_EQ(checked.results[0].code, c.code);
        EXPECT_EQ(checked.results[0].data, c.entry);
    }
}

TEST_F(Items, DemandsAreListedUnmerged) {
    load<DemandGroupInfoReader>({{1, "", {craftDemand(5, 1), {11}, craftDemand(5, 4)}}, {2, "", {}}});
    const ResourceData met{1, 5, 0, 999, 0, 1}, unmet{1, 5, 0, 999, 0, 4};
    EXPECT_EQ(demands({9, 1}).list(5, false), (Resources{met, {5}, unmet}));
    EXPECT_EQ(demands({1, 1}).list(1, true), (Resources{unmet, unmet}));
    EXPECT_FALSE(getDemandGroupIsEnough(1));
    EXPECT_TRUE(getDemandGroupIsEnough(2));
    EXPECT_FALSE(getDemandGroupIsEnough(9));
}

TEST_F(Items, EachMeasureHasItsValue) {
    struct Case {
        MeasureGenerateItem item;
        double value;
        u16 code = ERROR_OK;
    };
    const Case cases[] = {
        {{0, MeasureConstant{-4}}, -4},
        {{1, RoleProperty{11}}, 10},
        {{2, Craft{5}}, 3},
        {{3, Quest{{21, 1}}}, 7},
        {{4, Fund{1}}, 100},
        {{5, Cooldown{9}}, -1},
        {{8, MeasureCardByte{}}, 0, ERROR_FAIL},
        {{10, MeasureThree{just(7), ofGroup(2, 5, -2), just(2), 0}}, -3.5},
        {{10, MeasureThree{just(7), just(-1), just(2), 1}}, -4},
        {{50, MeasureThree{just(7), just(-1), just(2), 2}}, -3},
        {{10, MeasureThree{ofGroup(5, -20, 10), just(1), just(1), 1}}, 13}, // 12 if sum and product were rounded once
        {{10, MeasureThree{just(7), just(1), just(0)}}, 0, ERROR_OVERFLOW},
        {{10, MeasureThree{just(7), ofGroup(3), just(1)}}, 0, ERROR_FAIL},
        {{11, MeasureRemainder{just(-7), just(4)}}, -3},
        {{11, MeasureRemainder{just(7), just(0)}}, 0},
        {{52, MeasureThree{just(9), just(3), just(2)}}, 27},
        {{12, MeasureThree{just(-2), just(3), just(1)}}, -8},
        {{12, MeasureThree{just(-2), just(4), just(2)}}, 0, ERROR_OVERFLOW},
        {{12, MeasureThree{just(-2), just(1), just(-2)}}, 0, ERROR_OVERFLOW},
        {{11, MeasureRemainder{ofGroup(4), just(2)}}, 0, ERROR_OVERFLOW},
        {{13, MeasureIfGroup{2, ofGroup(6), just(2)}}, INFINITY}, // without the item that would spoil the sum
        {{14, MeasureFormation{{1, 0}, 1, ofGroup(4), ofGroup(4, 0, -1)}}, 0, ERROR_OVERFLOW},
        {{13, MeasureIfGroup{2, ofGroup(3, 1), just(2)}}, 4},
        {{13, MeasureIfGroup{1, just(1), just(2)}}, 2},
        {{13, MeasureIfGroup{9, just(1), just(2)}}, 0, ERROR_CONFIG},
        {{14, MeasureFormation{{1, 0}, 1, just(10), just(1)}}, 11},
        {{14, MeasureFormation{{1, 0}, 1, ofGroup(3), just(1)}}, 1},
        {{14, MeasureFormation{{1, 0}, 0, just(1), just(0)}}, 2},
        {{15, MeasureContextTrait{1}}, 0, ERROR_FAIL},
        {{16, MeasureQuestSum{8, 1, 0, 9}}, 12},
    };
    for (const Case& c : cases) {
        load<MeasureGroupInfoReader>({{1, "", {c.item, {0, MeasureConstant{1000}}}},
                                      {2, "", {{2, Craft{5}}}},
                                      {3, "", {{6, Value32{}}, {2, Craft{5}}}},
                                      {4, "", {endless}},
                                      {5, "", {{10, MeasureThree{just(33), just(1), just(10)}}}},
                                      {6, "", {endless, valueOf(4, -1)}}});
        const Measured sum = caculateMeasureVec({1, 9});
        EXPECT_EQ(sum.value, 1000 + c.value) << "case " << &c - cases;
        EXPECT_EQ(sum.code, c.code) << "case " << &c - cases;
    }
}

TEST_F(Items, GroupsThatLeadInACircleEnd) {
    const MeasureGenerateItem itself{10, MeasureThree{ofGroup(1, 5), just(1), just(1)}};
    load<MeasureGroupInfoReader>({{1, "", {itself}}, {2, "", {{13, MeasureIfGroup{3, just(1), just(2)}}}}});
    load<DemandGroupInfoReader>({{1, "", {{16, DemandCardGroup{70, 1}}}},
                                 {2, "", {{20, DemandFormationGroup{{1, 0}, 2, 1, 0, 9}}}},
                                 {3, "", {{19, DemandMeasure{ofGroup(2), just(0), just(9)}}}}});
    EXPECT_EQ(caculateMeasureVec({1, 1}).value, 10);
    EXPECT_EQ(caculateMeasureGroupedList({{1, 1}, -3}).value, 7);
    for (const u32 group : {1, 2, 3})
        EXPECT_EQ(demands({group}).results.at(0).code, ERROR_CONFIG) << group;

    std::vector<MeasureGroupInfo> doubling; // no circle, but 2^60 ways down
    for (u32 id = 1; id <= 60; ++id)
        doubling.push_back({id, "", {{11, MeasureRemainder{ofGroup(id + 1), ofGroup(id + 1)}}}});
    load<MeasureGroupInfoReader>(doubling);
    EXPECT_EQ(caculateMeasureVec({1}).value, 0);
}

// Groups 1 to 9 name each other, and property 13 is measured by them. Group 10 is a plain 1.
TEST_F(Items, AWholeEvaluationHasOneBudget) {
    std::vector<MeasureGroupInfo> groups{{10, "", {{0, MeasureConstant{1}}}},
                                         {11, "", {{1, RoleProperty{13}}, valueOf(10)}},
                                         {12, "", {{1, RoleProperty{14}}, {0, MeasureConstant{1}}}}};
    for (u32 id = 1; id <= 9; ++id) {
        groups.push_back({id, "", {{1, RoleProperty{13}}}});
        for (u32 other = 1; other <= 9; ++other)
            groups.back().items.push_back(valueOf(other));
    }
    load<MeasureGroupInfoReader>(groups);
    load<CooldownGroupInfoReader>(
        {{.cooldownGroupId = 7, .volatileProperties = std::vector<VolatileProperty>{{13, {1}}, {14, {12}}}}});
    setCooldown(7, 30);
    const auto upToNine = [](u32 group) {
        return DemandGenerateItem{19, DemandMeasure{ofGroup(group), just(0), just(9)}};
    };
    load<DemandGroupInfoReader>({{1, "", {upToNine(11)}}, {2, "", {upToNine(10)}}, {3, "", {craftDemand(5, 3)}}});
    loadAwards({{1}});
    load<AwardPoolInfoReader>({{1, 0, {{{{1, {2}, 6}, {1, {1}, 7}, {1, {2}, 8}, {1, {3}, 9}}}}}});

    EXPECT_EQ(caculateMeasureVec({12}).value, 2) << "a property that is measured by the group that reads it";
    EXPECT_EQ(getAwardGroups({1}), (Groups{6, 9})) << "what needs no budget is still judged";
    const Demands checked = demands({1, 2, 3});
    ASSERT_EQ(checked.results.size(), 3u);
    EXPECT_EQ(checked.results[1].code, ERROR_CONFIG);
    EXPECT_EQ(checked.results[2].code, ERROR_OK);
    ASSERT_EQ(caculateMeasureVec({11}).code, ERROR_CONFIG) << "or the next line takes minutes";
    EXPECT_EQ(caculateMeasureVec({1}).code, ERROR_CONFIG);
    EXPECT_EQ(caculateMeasureVec({10}).value, 1) << "the next evaluation has its own";

    logged();
    load<MeasureGroupInfoReader>({{1, "", std::vector(4, valueOf(2))},
                                  {2, "", std::vector(255, valueOf(3))},
                                  {3, "", std::vector(255, endless)}});
    EXPECT_EQ(caculateMeasureVec({1}).code, ERROR_CONFIG) << "few groups, but many items";
    EXPECT_NE(logged().find("more than 200000 steps"), std::string::npos);
}

TEST_F(Items, ALargeTableStaysWithinIt) {
    load<MeasureGroupInfoReader>({{1, "", std::vector(40, MeasureGenerateItem{0, MeasureConstant{1}})}});
    load<DemandGroupInfoReader>({{1, "", {{19, DemandMeasure{ofGroup(1), just(40), just(40)}}}}});
    loadAwards({{1}});
    load<AwardPoolInfoReader>({{1, 0, std::vector(3, AwardPoolGroup{std::vector(200, AwardPoolItem{1, {1}, 6})})}});
    EXPECT_EQ(getAwardGroups({1}).size(), 600u);
}

TEST_F(Items, CostsAreMergedOrderedAndJudgedAsSums) {
    load<ConsumeGroupInfoReader>(
        {{1, "", {{{50, ContextTone{2}}, 51}, {{1, Cooldown{6}}, 9}, pay(3, most), pay(1, 60), {{7}, 1}}},
         {2, "", {{{2, CardTone{700, 1}}, 0}, {{1, Cooldown{4}}, 8}, pay(1, 50)}},
         {3, "", {pay(3, most), pay(3, -most)}}});
    const ResourceData fund1{0, 1, 0, 0, 0, 110}, fund3{0, 3, 0, 0, 0, most}, running{6, 4, 0, 0, 0, 8},
        tone{13, 2, 0, 0, 700, 51};
    EXPECT_EQ(costs({1, 9, 3, 2}, card()).list(5, false),
              (Resources{fund1, fund3, running, {6, 6, 0, 0, 0, 9}, {13, 1, 0, 0, 700, 0}, tone}));
    EXPECT_EQ(costs({1, 2}, card()).list(5, true), (Resources{fund1, fund3, running, tone}));
    EXPECT_EQ(costs({1}).list(13, false), Resources()) << "no card, no cost";
    EXPECT_EQ(costs({1, 1}).times(2).list(0, false).at(1), fund3);

    EXPECT_TRUE(getConsumeGroupIsEnough(2)) << "only its funds count";
    EXPECT_FALSE(costs({2}).canBePaid());
    EXPECT_FALSE(getConsumeGroupIsEnough(1));
    EXPECT_FALSE(getConsumeGroupIsEnough(9));
    EXPECT_EQ(getCooldownLengthFromConsumeGroups({1, 2}), 30);
    EXPECT_EQ(getCooldownLengthFromConsumeGroups({1}), 0);

    Awards back;
    EXPECT_FALSE(Wrap::reverseConsumeToAward(costs({2}).items, back.items));
    EXPECT_TRUE(Wrap::reverseConsumeToAward({fundCost(3, most)}, back.items));
    EXPECT_EQ(back.list(5), (Resources{running, {0, 1, 0, 0, 0, 50}, fund3}));
}

TEST_F(Items, ExpensesAreWeighed) {
    load<ConsumeGroupInfoReader>({{1, "", {pay(1, 10)}}, {2, "", {pay(2, 1)}}});
    load<FormationExpenseTypeReader>({{1, {5, 6}, {1}}, {2, {7}, {2}}});
    load<FormationExpenseGroupReader>({{1, {{1, 3, 100, 1}, {9, 1}, {2, most, most, 0}}}});
    const auto amounts = [](const Costs& all) {
        std::vector<int> numbers;
        for (const ConsumeItem& item : all.items)
            numbers.push_back(item.amount);
        return numbers;
    };
    EXPECT_EQ(amounts(generateExpenseConsumeList({1, 9}, {{5, 3}, {6, -1}}, 1, nullptr)), std::vector{80});
    EXPECT_EQ(amounts(generateExpenseConsumeList({1}, 0)), (std::vector{30, most}));
    EXPECT_EQ(amounts(generateExpenseConsumeList({1}, 2)), (std::vector{1030, most}));
}

TEST_F(Items, AwardsAreListedUnmergedAsFarAsTheClientKnowsThem) {
    loadAwards({{1,
                 "",
                 {gainFund(1, 5),
                  gainFund(2, 5),
                  gainFund(1, 6),
                  {{2, AwardCapsule{72, 3}}, 1},
                  {{6, AwardBroadcast{4}}, 1},
                  {{9, AwardBroadcast{5}}, 2},
                  {{8, AwardCraftTrend{5, 1}}, 1},
                  {{13, CardTone{700, 2}}, 1},
                  {{58, AwardContextFaculty{1}}, 3},
                  {{23, ContextTone{2}}, 4},
                  {{24, AwardContextTrend{1, 6}}, 5}}}});
    EXPECT_EQ(awardsOfTables({1, 9}).list(5), (Resources{{0, 1, 0, 0, 0, 5},
                                                         {0, 1, 0, 0, 0, 6},
                                                         {4, 72, 3, 0, 0, 1},
                                                         {15, 5, 0, 0, 0, 2},
                                                         {11, 1, 0, 0, unnamed, 3},
                                                         {13, 2, 0, 0, unnamed, 4},
                                                         {12, 1, 6, 0, unnamed, 5}}));

    load<AwardPoolInfoReader>({{1, 0, {{{{1, {2}, 7}, {1, {2, 1}, 8}}}}}});
    EXPECT_EQ(getAwardGroups({1, 1}), (Groups{7, 7}));
}

TEST_F(Items, ACardThatIsHeldBecomesWhatAbsorbingItYields) {
    loadAwards({{1, "", {gainCraft(5, 1), {{2, AwardCapsule{70, 1}}, 3}}},
                {2, "", {gainFund(1, 4), gainCraft(5, most), {{2, AwardCapsule{70, 1}}, 2}}}});
    load<CapsuleAbsorbRuleReader>({{1, {{.awardTableIds = {2}}}}});
    EXPECT_EQ(awards({1}).list(5),
              (Resources{{1, 5, 0, 0, 0, 1}, {0, 1, 0, 0, 0, 12}, {1, 5, 0, 0, 0, most}, {4, 70, 1, 0, 0, 6}}));
}

TEST(Resources, MergeByTypeKeysAndCard) {
    const Resources list{{0, 7, 0, 50, 0, 10}, {6, 7, 0, 0, 0, 1},  {13, 7, 0, 0, 1, most},
                         {13, 7, 0, 0, 2, 1},  {0, 7, 0, 80, 0, 5}, {13, 7, 0, 0, 1, 1}};
    EXPECT_EQ(filterResourceWithType(list, 5, false), list);
    EXPECT_EQ(filterResourceWithType(list, 5, true), (Resources{{0, 7, 0, 50, 0, 15}, list[1], list[2], list[3]}));
    EXPECT_EQ(filterResourceWithType(list, 0, false), (Resources{{0, 7, 0, 50, 0, 15}}));
}

}
