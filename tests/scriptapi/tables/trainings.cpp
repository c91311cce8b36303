/*
 * Checks the script functions that answer questions about capsule faculties, trends and training
 * offers, using small tables that the tests load themselves. A test fills the readers, then hands
 * expect() rows that pair a script expression with the text of its result; rows with # carry a
 * second result, the one for an id that the tables lack. Training rows reach capsules through
 * growth tags, and faculties reach trends through group ids, so the numbers in the tables have to
 * keep matching each other.
 */
#include "card_test.h"
#include "scriptapi/tables/answers.h"
#include "tables/faculties.h"
#include "tables/groups.h"
#include "tables/growth.h"
#include "tables/ranking.h"
#include "tables/training.h"

using namespace Config;

namespace {

struct TrainingAnswers : TableAnswers {
    TrainingAnswers() {
        // Capsules 1 and 3 share growth tag 7, so a training for that tag covers both, while 2 is
        // alone with tag 8.
        load<CapsuleTypeInfoReader>({{.typeId = 1, .growthTag = 7}, {.typeId = 2, .growthTag = 8}, {3, 7}});
    }

    static CapsuleFacultyTrainInfo evolution(u32 id, u32 growthTag, u8 from, u8 to) {
        return {.trainId = id, .growthTags = {growthTag}, .fromPhases = {from}, .toPhases = {to}};
    }
    static FacultyExtendEffect effect(std::vector<u32> properties, u32 paramRule, std::vector<u32> skills = {}) {
        return {.intensityPropertyIds = properties, .adjustEffect = {{{.paramRuleIds = {paramRule}}}, skills}};
    }
    static CapsuleFacultyCategory withTrends(u8 category, u32 group) {
        return {.faculty = category, .limit = {.trendGroupId = group}};
    }
};

}

TEST_F(TrainingAnswers, listWhatActsOnAFaculty) {
    CapsuleFacultyCategory faculty = withTrends(4, 1);
    // The repeated 12 comes out once, in the order of first appearance: {12,11}.
    faculty.limit.effectingPropertyIds = {12, 11, 12};
    // Property 90 turns up in no answer below, but rule 1 of the same effect does count: when the
    // last argument is false it adds 21, and its 11 is already listed.
    faculty.limit.extendEffects = std::vector{effect({90}, 1)};
    faculty.limit.extraMaxLevelTraitIds = {5};
    load<CapsulePhaseInfoReader>({{.id = {1, 1}, .facultyCategories = {faculty}}});
    load<FacultyAttributeParamRuleInfoReader>({{1, {0, 0, {{0, {21, 11}}}}}, {2, {0, 0, {{0, {41}}, {0, {42}}}}}});
    load<FacultyExtendLinkInfoReader>({{1, {effect({32}, 9)}}});
    // Trend 6 brings property 31 through its own effect and 32 through link 1. Rule 2 adds 41 and
    // 42; rule 9 of the link isn't loaded and adds nothing.
    load<FacultyTrendGroupReader>({{1, {{6, {effect({31}, 2)}, {1}}, {3}}}});
    expect({{"IsCardGenerateEffectedByProperty(#, 1, 11)", "true", "false"},
            {"IsCardGenerateEffectedByProperty(1, 1, 21)", "false"},
            {"GetPropertiesEffectsFaculty(#, 4)", "{12,11}", "{}"},
            {"GetPropertiesEffectsTrendFaculty(#, 4, 6, true)", "{12,11,31,32}", "{}"},
            {"GetPropertiesEffectsTrendFaculty(1, 4, 6, false)", "{12,11,21,31,41,42,32}"},
            {"GetPropertiesEffectsTrendFaculty(1, 5, 6, false)", "{}"},
            {"GetCardGenerateFacultyProbableTrends(#, 1, 4)", "{6,3}", "{}"},
            {"GetCardGenerateTalentProbableTrend(#, 1, 4)", "{6,3}", "{}"},
            {"GetTraitsEffectFacultyExtraMaxLevel(#, 1, 4)", "{5}", "{}"},
            {"{GetCardAction(1), GetCardGenerateTalentID(1, 1)}", "{0,-1}"},
            {"GetCardGenerateTalentName(1, 1) .. GetCardTalentName(1) .. GetCardTalentDescription(1) .. "
             "GetCardTalentNextLvDescription(1)",
             ""}});
}

using OwnedFaculties = CardTest;
TEST_F(OwnedFaculties, areThoseOfThePhaseOfTheCard) {
    const auto phase = [](u8 number, u32 property) {
        return CapsulePhaseInfo{.id = {10, number},
                                .facultyCategories = {{.faculty = 4, .limit = {.effectingPropertyIds = {property}}}}};
    };
    load<CapsulePhaseInfoReader>({phase(1, 11), phase(2, 22)});
    // The given card is in phase 2, so the answer is 22 from that phase and not 11 from phase 1.
    give({10, 2});
    expect({{"GetPropertiesEffectsFaculty(10, 4)", "{22}"}});
}

TEST_F(TrainingAnswers, followTheEvolution) {
    // Tag 7 leads from phase 1 over 2 to 3, so the highest phase is 3; a start at 7 finds no step
    // and stays 7. Tag 8 goes from 1 to 2 and back to 1, where the search must stop, and the
    // answer is 2.
    load<CapsuleFacultyTrainInfoReader>({evolution(1, 7, 1, 2),
                                         evolution(2, 7, 2, 3),
                                         evolution(3, 8, 1, 2),
                                         evolution(4, 8, 2, 1),
                                         {.trainId = 5, .trendChanges = {{{{6}, {4}, {5}}}}}});
    load<SkillGrowthTemplateInfoReader>({{1}});
    // Training 5 names 6, 4 and 5, so category 9 drops out. Category 5 drops out too: its group 2
    // lists skill 9, which has no growth template, before skill 1.
    load<FacultyTrendGroupReader>({{1, {{1}, {2, {effect({}, 0, {1})}}}}, {2, {{1, {effect({}, 0, {9, 1})}}}}});
    // With true, later phases count as well: capsule 1 gets 4 from phase 2 besides its 6. Capsule
    // 2 has nothing in phase 2 and gets 4 by going round to phase 1.
    load<CapsulePhaseInfoReader>(
        {{.id = {1, 1}, .facultyCategories = {withTrends(6, 1), withTrends(5, 2), withTrends(9, 1)}},
         {.id = {1, 2}, .facultyCategories = {withTrends(4, 1)}},
         {.id = {2, 1}, .facultyCategories = {withTrends(4, 1)}},
         {.id = {2, 2}},
         {.id = {3, 2}, .facultyCategories = {withTrends(4, 1)}}});
    expect({{"GetCardGenerateMaxGenerate(#, 1)", "3", "0"},
            {"GetCardGenerateMaxGenerate(1, 7)", "7"},
            {"GetCardGenerateMaxGenerate(2, 1)", "2"}, // in a circle
            {"GetCapsuleTrainForEvolution(#, 2)", "{2}", "{}"},
            {"ComputeCardTalentProbableCategory(#, 1, false)", "{6}", "{}"},
            {"ComputeCardTalentProbableCategory(1, 1, true)", "{4,6}"},
            {"ComputeCardTalentProbableCategory(2, 2, true)", "{4}"},
            {"ComputeCardTalentProbableCategory(3, 1, true)", "{}"}}); // ends at a missing phase
}

TEST_F(TrainingAnswers, describeAnOffer) {
    const auto cost = [](u16 fund, i32 amount) { return ConsumeGenerateItem{{0, item::Fund{fund}}, amount}; };
    load<DemandGroupInfoReader>({{1, "", {{1, item::DemandCraft{1, 2, 9}}}}});
    // Both groups ask for fund 1, so the basic 10 and the multiplied 100 add up in one entry of
    // the price.
    load<ConsumeGroupInfoReader>({{1, "", {cost(1, 10)}}, {2, "", {cost(1, 100)}}});
    load<AwardGroupInfoReader>({{1, "", {{{0, item::Craft{3}}, 40}}}});
    load<EngageDecisionOptionTypeInfoReader>({{1, {1}, {2}}});
    // Trend 6 stands here twice, with 2 and 1 as second numbers: its ranges join to {61,62,63},
    // but the list of trends names it once and sorted. Growth tags keep their order, so capsule 2
    // of tag 8 comes before 1 and 3 of tag 7.
    load<CapsuleFacultyTrainInfoReader>({{.trainId = 1,
                                          .growthTags = {8, 7},
                                          .basicDemands = {{1, 3}},
                                          .basicAdjusts = {{1, 1}},
                                          .trendChanges = {{{{6, 2, {61, 62}}, {4, 5, {41}}, {6, 1, {63}}}, {2}, 1, 1}},
                                          .demandGroupIds = {1},
                                          .consumeGroupIds = {1},
                                          .awardGroupIds = {1}}});
    // 262 is 256 + 6 and is cut to 8 bits, so it asks for trend 6.
    expect({{"GetCapsuleTrainFromCraft(#)", "{1}", "{}"},
            {"GetCapsuleTrainForFaculty(#, 3)", "{1}", "{}"},
            {"GetCapsuleTrainForTrend(#, 0, 262)", "{1}", "{}"},
            {"GetCapsuleTrainChangeTrends(#)", "{4,6}", "{}"},
            {"GetTrendRangeFromTrain(#, 6)", "{61,62,63}", "{}"},
            {"GetCaspuleRangeFromTrain(#)", "{2,1,3}", "{}"},
            {"rawlen(GetCapsuleTrainDemand(#, 5, true))", "1", "0"},
            {"rawlen(GetCapsuleTrainAwards(#, 5))", "1", "0"},
            {"GetCapsuleTrainAwards(1, 1)[1].value", "40"},
            {"rawlen(GetEngageOperateDemand(#, 1, true))", "1", "0"},
            {"rawlen(GetEngageOperateConsume(#, 5, true))", "1", "0"},
            {"GetEngageOperateConsume(1, 0, false)[1].value", "100"},
            {"GetCapsuleTrainConsume(#, {}, 5, false)", "{}", "{}"}}); // there is no formula yet

    // The price has to be asked once before this formula exists, so the order of the two expect()
    // calls matters. With nothing left free, the formula returns the largest 32-bit integer, which
    // pushes the price to its limit.
    run(formulas, R"(
        function __weight_lock_ratio_execute(rule, value, kept, free)
            if #free == 0 then return 2^31 - 1 end
            return (kept[1] or 0) + (kept[2] or 0)
        end)");
    // Keeping 6 holds 2 + 1, so the price is 10 + 3 x 100 = 310. 260 is cut to 4, which holds 5:
    // 10 + 5 x 100 = 510. Keeping both leaves nothing free, and the product stops at 2147483647
    // instead of wrapping.
    expect({{"GetCapsuleTrainConsume(1, {}, 5, false)[1].value", "10"},
            {"GetCapsuleTrainConsume(1, {6}, 5, false)[1].value", "310"},
            {"GetCapsuleTrainConsume(1, {260}, 5, true)[1].value", "510"},
            {"GetCapsuleTrainConsume(1, {4, 6}, 5, false)[1].value", "2147483647"}});
}
