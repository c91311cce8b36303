#include "model/cards/growth.h"

#include "card_test.h"
#include "tables/tones.h"
#include "tables/training.h"

using namespace Config;

namespace {

using CardGrowth = CardTest;

TEST_F(CardGrowth, FindsTheNextTrainingOfAKind) {
    load<ConsumeGroupInfoReader>({{1, {}, {costsFund(2, 5), costsFund(1, 7)}}, {2, {}, {costsFund(1, 7)}}});
    load<CapsuleFacultyTrainInfoReader>(
        {{4, {}, {7}, {1}, {2, 3}, {{5, 9}, {1, 2}, {1, 3}}, {{1, -20}, {5, 0}, {1, 5}}, {}, {}, {1, 2}},
         {.trainId = 5, .basicDemands = {{5, 1}}, .basicAdjusts = {{5, 10}}}});
    give({10, 1, {{1, 0, 2}}});
    give({11, 1});
    giveFund(1, 10);
    expect({
        {"{GetCardEvolutionGeneration(10), GetCardEvolutionUnitAppearance(10)}", "{2,102}"},
        {"{GetCardEvolutionGeneration(11), GetCardEvolutionUnitAppearance(11)}", "{-1,0}"},
        {"GetTrainCapsuleFacutlyResultType(10, 0)", "2"},
        {"GetTrainCapsuleFacutlyResultType(10, 2)", "1"},
        {"GetTrainCapsuleFacutlyResultType(10, 1)", "0"},
        {"GetTrainCapsuleFacutlyResultType(12, 2)", "0"},
        {"{GetTrainCapsuleFacutlyDemand(10, 0, 9), GetTrainCapsuleFacutlyDemand(10, 2, 9)}", "{2,0}"},
        {"GetTrainCapsuleFacutlyTypeExpChange(10, 0)", "-15"},
        // Each group stands alone.
        {"GetTrainCapsuleFacutlyConsume(10, 0, 5, false)",
         "{" + entry(0, 1, 7) + "," + entry(0, 2, 5) + "," + entry(0, 1, 7) + "}"},
        {"GetTrainCapsuleFacutlyConsume(10, 0, 0, true)", "{" + entry(0, 2, 5) + "}"},
    });
    run(cards, "for _, kind in ipairs{0, 1, 2} do ProcessTrainCapsuleFacutlyType(10, kind) "
               "ProcessTrainCapsuleFacutlyType(12, kind) end hear('EvCapsuleFacutlyTrainUpdate', 0)");
    EXPECT_EQ(
        asked(),
        "CZ_TRAINCAPSULEFACUTLY_REQ:0a010000000000000400000000 CZ_TRAINCAPSULEFACUTLY_REQ:0a010000000000000500000000 ");
    give({10, 1, {{1, 0, 3}}});
    EXPECT_EQ(value(cards, "GetTrainCapsuleFacutlyResultType(10, 0)"), "1") << "exactly the level that it demands";
    give({10, 2});
    say(ZC_TRAINCAPSULEFACUTLY_ACK, "0000"_hex);
    EXPECT_EQ(heard() + value(cards, "GetCardGrade(10)"), "EvCapsuleFacutlyTrainUpdate(0) 5");
}

TEST_F(CardGrowth, JudgesATrainingByTheOwnedCard) {
    load<DemandGroupInfoReader>({{1, {}, {{13, item::DemandContextFaculty{1, 2, 9}}}}});
    load<ConsumeGroupInfoReader>({{1, {}, {{{3, item::ContextTone{4}}, 6}}}, {2, {}, {costsFund(1, 10)}}});
    load<CapsuleFacultyTrainInfoReader>({{.trainId = 4,
                                          .fromPhases = {3, 2},
                                          .trendChanges = {{{{6, 2}, {7, 30}}, {2}, 1, 100}},
                                          .demandGroupIds = {1},
                                          .consumeGroupIds = {1}}});
    run(formulas, "function __weight_lock_ratio_execute(rule, more, kept, free) return kept[1] + more * #free end");
    give({10, 3, {{1, 0, 2}}});
    give({11, 1, {{1, 0, 2}}});
    expect({
        {"GetCapsuleTrainDemandForExist(10, 4, 5, false)",
         "{" + entry(4, 10, 1, 3) + "," + entry(11, 1, 2, 0, 9, 0x10a) + "}"},
        {"GetCapsuleTrainDemandForExist(10, 4, 5, true)", "{}"},
        {"GetCapsuleTrainDemandForExist(11, 4, 5, true)", "{" + entry(4, 11, 1, 2) + "}"},
        {"GetCapsuleTrainDemandForExist(11, 4, 3, false)", "{}"},
        {"GetCapsuleTrainConsumeForExist(10, 4, {263}, 5, false)",
         "{" + entry(0, 1, 1300) + "," + entry(13, 4, 6, 0, 0, 0x10a) + "}"},
        {"GetCapsuleTrainConsumeForExist(10, 4, {}, 5, false)", "{}"}, // the formula fails
    });
}

TEST_F(CardGrowth, PricesAnAbsorbByTheFirstRuleWithoutDemands) {
    load<DemandGroupInfoReader>({{1, {}, {demandsFund(1, 0)}}});
    load<ConsumeGroupInfoReader>({{1, {}, {costsFund(1, 10)}}, {2, {}, {costsFund(2, 1)}}});
    const CapsuleAbsorbGroup capped{{1}, 100, 10000, {1}, 2, 5000, {2}}, decoy{{1}, 1, 1};
    load<CapsuleAbsorbRuleReader>({{1, {{0, {1}, {}, {decoy}}, {1, {}, {}, {decoy}}, {0, {}, {}, {capped}}}}});
    give({10, 1});
    give({11, 1, {{1, 0, 3, 1}}});
    give({12, 1});
    expect({
        {"GetAbsorbeCapsuleExp(11)", "375"}, // 200 of the 250, and half of 50 + 301
        {"GetAbsorbeCapsuleCost(11)", "{" + entry(0, 1, 20) + "," + entry(0, 2, 4) + "}"},
        {"GetCardGenerateAbsorbExp(11, 1, 1, 2)", "275"},
        {"GetCardGenerateAbsorbExp(11, 1, 1, 5)", "224"}, // beyond the curve it has earned -1
        {"GetCardGenerateAbsorbExpEx(11, 1, 1, 4, 2147483647)", "1073742398"},
        {"GetCardGenerateAbsorbExp(11, 1, 5, 2)", "0"},
        {"GetAbsorbeCapsuleExp(12)", "0"},
        {"GetAbsorbeCapsuleCost(12)", "{" + entry(5, 0, 0) + "}"},
        {"GetAbsorbeCapsuleCost(13)", "{}"},
        {"{GetCardGenerateRewardExp(10, 1, 1), GetCardGenerateRewardExp(10, 1, 2)}", "{50,0}"},
        {"GetAbsorbedCapsuleEarnBaseExp({id = 10, generate = 1}, 1)", "50"},
        {"GetAbsorbedCapsuleEarnBaseExp({id = 10, generate = 1}, 2)", "-1"},
        {"{GetCardIsAbsorbed(11, 10), GetCardIsAbsorbed(11, 12), GetCardIsAbsorbed(13, 10)}", "{true,false,false}"},
        {"{GetOwnedCardExceptLevelOnEarnExp(11, 398), GetOwnedCardExceptLevelOnEarnExp(11, 399)}", "{3,4}"},
        {"GetOwnedCardExceptLevelOnEarnExp(11, 2147483647)", "4"},
        {"GetOwnedCardExceptFacultyLevelOnEarnExp(10, 5, 10)", "2"},
        {"GetOwnedCardExceptFacultyLevelOnEarnExp(13, 5, 10)", "-1"},
    });
    const CapsuleAbsorbRuleItem given{.groups = {{{1}, 1, 20000}}};
    EXPECT_EQ(getCardAbsorbeCapsuledRewardFormat({11, 1}, {1, 0, 2}, &given), 500);

    const CapsulePhaseInfo squire = *CapsulePhaseInfoReader::getInstance().findItem(11, 1);
    CapsulePhaseInfo twice = squire;
    twice.facultyCategories.push_back(squire.facultyCategories[0]);
    putRecord<CapsulePhaseInfoReader>(twice);
    expect({{"GetAbsorbeCapsuleExp(11)", "750"},
            {"GetAbsorbeCapsuleCost(11)", "{" + entry(0, 1, 40) + "," + entry(0, 2, 8) + "}"}});
    putRecord<CapsulePhaseInfoReader>(squire);

    load<CapsuleAbsorbRuleReader>({{1, {{0, {}, {}, {{{1}, 0, 0xffffffff, {1}, 0, 0xffffffff, {2}, 3}}}}}});
    expect({{"GetCardGenerateAbsorbExpEx(11, 1, 1, 4, 2147483647)", "2147483647"},
            {"GetAbsorbeCapsuleCost(11)", "{" + entry(0, 1, 2500) + "," + entry(0, 2, 3) + "}"}});
}

TEST_F(CardGrowth, TurnsASecondCardOfATypeIntoAwards) {
    const auto fund = [](int amount) { return AwardGenerateItem{{1, item::Fund{3}}, amount}; };
    load<AwardGroupInfoReader>({{1, {}, {fund(1)}}, {2, {}, {fund(2)}}});
    load<AwardPoolInfoReader>({{1, 0, {{{{1, {}, 1}}}}}, {2, 0, {{{{1, {}, 2}}}}}});
    load<AwardTableInfoReader>({{1, {}, {{0, 1}}}, {2, {}, {{0, 2}}}});
    load<CapsulePhaseInfoReader>({{.id = {11, 1}, .fixedAbsorbs = {{{2}, {2}}, {{2, 1}, {1}}}}});
    load<CapsuleAbsorbRuleReader>({{1, {{1, {}, {2}}}}});
    expect({{"GetAbsorbMappingResult(11, 5)", "{" + entry(0, 3, 1) + "," + entry(0, 3, 2) + "}"},
            {"GetAbsorbMappingResult(12, 5)", "{" + entry(4, 12, 1, 1) + "}"}});
    load<CapsuleAbsorbRuleReader>({{1, {{1, {}, {}, {{}}}}}});
    expect({{"GetAbsorbMappingResult(11, 5)", "{" + entry(4, 11, 1, 1) + "," + entry(0, 3, 1) + "}"}});
}

}
