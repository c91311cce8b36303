/*
 * Checks the script functions that read single values and lists out of the tables: funds, shops,
 * production, capsules, texts, models, campaigns and ranking rules. The tests load rows with
 * telling numbers and compare script results as text, where "t2" stands for the text with number
 * 2. Many rows are there for an edge: a repeated key, a number that doesn't fit its type, a row
 * that exists but is empty, or an unknown id with its fallback. Model and dialogue values also
 * come from encoded files, which a test has to write before it asks for them.
 */
#include "framework/bytes/codec.h"
#include "scriptapi/tables/answers.h"
#include "tables/animation.h"
#include "tables/capsules.h"
#include "tables/grades.h"
#include "tables/groups.h"
#include "tables/growth.h"
#include "tables/language.h"
#include "tables/models.h"
#include "tables/production.h"
#include "tables/ranking.h"
#include "tables/shops.h"
#include "tables/social.h"
#include "tables/system.h"

using namespace Config;
using TableValues = TableAnswers;

TEST_F(TableValues, ofFundsAndProperties) {
    load<RolePropertyInfoReader>({{1, -7, {}, 2, "icon", 3}});
    // Key 2 is there twice and the first entry wins, so the answer is "b". 0xFFFF'FFFE is read as
    // a signed number, -2, which differs from the -1 of an unknown fund. Fund 2 exists with
    // default values and must answer like one without a capsule.
    load<FundTypeInfoReader>(
        {{1, 2, 3, 0, {}, 4, "gold", {{1, "a"}, {2, "b"}, {2, "c"}}, "", 0xFFFF'FFFE, 7}, {.fundId = 2}});
    // The speed property is 6: the entry with 5 is passed over because it has fund pairs, and of
    // the two without pairs the first counts.
    load<FundChargingInfoReader>({{1, {{.property = 5, .fundPairs = {{1, 1}}}, {.property = 6}, {.property = 7}}}});
    expect({{"GetDefaultProperty(#)", "-7", "0"},
            {"GetPropertyIcon(#)", "icon", ""},
            {"GetPropertyName(#)", "t2", ""},
            {"GetFundName(#)", "t2", ""},
            {"getFundBoundProperty(#)", "3", "0"},
            {"GetFundType(#)", "4", "0"},
            {"GetFundColor(#)", "gold", ""},
            {"GetFundResource(#, 2)", "b", ""},
            {"GetFundResource(1, 3)", ""},
            {"GetFundModuleID(#)", "-2", "-1"},
            {"getEvolutionPointFundToCapsule(#)", "7", "-1"},
            {"getEvolutionPointFundToCapsule(2)", "-1"},
            {"getEvolutionPointFundToCapsuleList(#)", "{7}", "{}"},
            {"getEvolutionPointFundToCapsuleList(2)", "{}"},
            {"GetFundSpeedProperty(#)", "6", "0"}});
}

TEST_F(TableValues, ofShopsAndGuides) {
    // Shop 2 is loaded first, yet the shops come out sorted as {1,2}. The goods of a shop keep the
    // order of its row, {5,1}.
    load<shopInfoReader>({{2, 0, "", 0, {1}}, {1, 2, "stall", 3, {5, 1}}});
    load<commodityInfoReader>({{1, CommodityType::ProduceRule, {}, 4, "pie", {}, 1, 50, 5, 6}});
    // Two entries lead to shop 9. The question for its type takes the first, 4, while the list of
    // shops keeps the repetition: {8,9,9}.
    load<CapsuleGongLueReader>({{1, 7, {{3, 8}, {4, 9}, {5, 9}}}});
    load<FundGongLueReader>({{1, 8, {{6, 9}}}});
    expect({{"GetAllShop()", "{1,2}"},
            {"GetShopName(#)", "t2", ""},
            {"GetShopIcon(#)", "stall", ""},
            {"GetShopType(#)", "3", "0"},
            {"GetAllCommodity(#)", "{5,1}", "{}"},
            {"GetShopByCommodity(#)", "{1,2}", "{}"},
            {"GetCommodityName(#)", "t4", ""},
            {"GetCommodityDescription(#)", "t5", ""},
            {"GetCommodityComment(#)", "t6", ""},
            {"GetCommodityIcon(#)", "pie", ""},
            {"GetCommodityType(#)", "1", "-1"},
            {"GetCommodityRatio(#)", "50", "-1"},
            {"GetCommodityToProduceLineID(#)", "{1}", "{}"},
            {"GetCommodityIDByProduceLineID(#)", "1", "-1"},
            {"GetCapsuleGonglueText(#)", "t7", ""},
            {"GetCapsuleGonglueType(#, 9)", "4", "0"},
            {"GetCapsuleGonglueShop(#)", "{8,9,9}", "{}"},
            {"GetFundGonglueText(#)", "t8", ""},
            {"GetFundGonglueText(65537)", "t8"}, // its key has 16 bits
            {"GetFundGonglueType(#, 9)", "6", "0"},
            {"GetFundGonglueType(1, 8)", "0"},
            {"GetFundGonglueShop(#)", "{9}", "{}"}});
}

TEST_F(TableValues, ofProduction) {
    // These two rows supply the words around the numbers of a countdown. 127 seconds are 2 minutes
    // and 7 seconds, so "t1" and 2 are followed by "t2" and 7: "t12t27".
    load<ClientShowInfoReader>({{1, "format_minute", 1}, {2, "format_second", 2}});
    load<DemandGroupInfoReader>({{1, "", {{1, item::DemandCraft{1, 3, 5}}}}});
    load<AwardGroupInfoReader>({{1, "", {{{0, item::Craft{1}}, 1}, {{8, item::AwardCraftTrend{1, 6}}, 1}}}});
    // The rule finds its awards in steps: award table 1 names pool 1, the pool names group 1, and
    // the group holds the craft and its trend 6. A gap in this chain would leave the questions
    // about crafts without an answer.
    load<AwardPoolInfoReader>({{1, 0, {{{{1, {}, 1}}}}}});
    load<AwardTableInfoReader>({{1, "", {{0, 1}}}});
    // The groups, the pool and the award table that this rule points to are loaded before
    // initData() is called on its reader. The second input limit, 3'000'000'000, is above the
    // signed 32-bit range and must not turn negative. Rule 2 sets no multiple limit and answers 1,
    // while an unknown rule answers 0.
    load<ProduceRuleInfoReader>({{.produceRuleId = 1,
                                  .inputLimits = {{4}, {3'000'000'000}},
                                  .produceTime = 65,
                                  .cooldownGroups = {1},
                                  .demandGroups = {1},
                                  .awardTables = {1},
                                  .multipleLimit = 5},
                                 {.produceRuleId = 2}})
        .initData();
    // For craft 1, the 3 in the last place fits the demand {1, 3, 5}, and 2 lies just below it and
    // finds no rule.
    expect({{"countdown_timer_formater(127)", "t12t27"},
            {"GetProduceLineTime(#)", "t11t25", ""},
            {"GetProduceMultipleLimit(#)", "5", "0"},
            {"GetProduceMultipleLimit(2)", "1"},
            {"GetProduceInputChannels(#)", "{4,3000000000}", "{}"},
            {"GetCraftTrendChangeProduce(#, 6)", "{1}", "{}"},
            {"GetCraftBuildingLvUpProduceRuleEx(#, 3)", "{1}", "{}"},
            {"GetProduceDependedCraft(#)", "{1}", "{}"},
            {"GetProduceDependedCooldownGroup(#)", "{1}", "{}"},
            {"GetCraftEffectingProduceRuleList(#, 1, 3)", "{1}", "{}"},
            {"GetCraftEffectingProduceRuleList(1, 1, 2)", "{}"}});
}

TEST_F(TableValues, ofCapsulesAndTheirKinds) {
    // The key of the picture is negative, so the lookup has to keep the sign.
    load<GradeInfoReader>({{1, 2, {{-3, "star"}}}});
    load<AttackTypeReader>({{1, 3, "sword", "slash"}});
    load<RareTypeInfoReader>({{1, 4, "purple"}});
    // Race 2 exists but has no styles. The question for its first style must answer 0, as for an
    // unknown race, and not read from the empty list.
    load<RaceInfoReader>({{1, 5, {8, 9}, "elf"}, {2}});
    load<UnitAppearanceInfoReader>({{.appearanceId = 1, .arrangedStyleIds = {6, 7}}});
    // Attribute 4 is there twice and the first value, 40, wins. Attribute 5 isn't there and gives
    // -1.
    load<CapsuleTypeInfoReader>({{.typeId = 1, .attributePotentials = {{4, 40}, {4, 41}}}});
    load<CardAchievementInfoReader>({{1, {}, 6, {3}}, {2}});
    // 60000 doesn't fit into a signed 16-bit number; it must come back from the list as it is.
    load<FundAchievementInfoReader>({{1, 7, {4}}, {60000}});
    expect({{"GetGradeName(#)", "t2", ""},
            {"GetGradeResource(#, -3)", "star", ""},
            {"GetAttackTypeName(#)", "t3", ""},
            {"GetAttackTypeResource(#)", "sword", ""},
            {"GetAttackTypeBattleResource(#)", "slash", ""},
            {"GetRareColor(#)", "purple", ""},
            {"GetRaceName(#)", "t5", ""},
            {"GetRaceResource(#)", "elf", ""},
            {"GetRaceArrangedStyleId(#)", "8", "0"},
            {"GetRaceArrangedStyleId(2)", "0"},
            {"GetRaceArrangedStyleList(#)", "{8,9}", "{}"},
            {"GetAppearaceArrangedStyleId(#)", "6", "0"},
            {"GetAppearaceArrangedStyleList(#)", "{6,7}", "{}"},
            {"GetCardAttributePotential(#, 77, 4)", "40", "-1"},
            {"GetCardAttributePotential(1, 77, 5)", "-1"},
            {"GetCardGenerateTalentLevel(1)", "-1"},
            {"ListAchievementedCardList()", "{1,2}"},
            {"GetCardAchievementDescription(#)", "t6", ""},
            {"GetCardAchievementArrangedStyles(#)", "{3}", "{}"},
            {"ListAchievementedFundList()", "{1,60000}"},
            {"GetFundAchievementDescription(#)", "t7", ""},
            {"GetFundAchievementArrangedStyles(#)", "{4}", "{}"}});
}

TEST_F(TableValues, ofTexts) {
    load<TownInfoReader>({{1, 4}});
    // The text is found by its key and not by its number: "greeting" is in row 2 and leads to text
    // 3.
    load<ClientShowInfoReader>({{1, "farewell", 2}, {2, "greeting", 3}});
    expect({{"GetTownName(#)", "t4", ""},
            {"GetClientShow('greeting', {'Ann'})", "t3Ann"},
            {"GetClientShow('unknown', {'Ann'})", ""}});
}

TEST_F(TableValues, ofModels) {
    // The language is part of the name of the dialogue file, so it has to be "ja" for talk.ja.dc
    // to be found.
    g_globalCVLanguageName = "ja";
    load<RoleModelInfoReader>({{1, {}, "head", {4, 5}, "talk", "large"}, {2, {}, "", {}, "", "plain"}});
    load<charActionReader>({{1, "wave"}});
    // The 150 at the end of the armature name enlarges the model: 200 x 1000 x 100% x 150% =
    // 300000. The height would be 3'000'000'000 and stops at 2147483647.
    write("modelConfig/large.rmc",
          Kelm::encode(RoleModelConfig{
              .id = 1, .armatureName = "a__150", .pngName = "b__50", .scale = 100, .height = 2'000'000, .wide = 200}));
    // These names carry no number, so just the scale counts: 80 x 1000 x 50% = 40000.
    write("modelConfig/plain.rmc", Kelm::encode(RoleModelConfig{.id = 2, .scale = 50, .height = 80, .wide = 200}));
    // Tag 7 is in the first and the third group. The answer counts groups from zero and adds 1000,
    // so it is {1000,1002}; the tag repeated within the first group doesn't list that group twice.
    write("dialogueConfig/talk.ja.dc", Kelm::encode(DialogueConfig{1, "", {{1, {7, 7}}, {2, {8}}, {3, {8, 7}}}}));
    expect({{"GetModelHeadPic(#)", "head", ""},
            {"GetArrangeStyleIdWithModelId(#)", "4", "0"},
            {"GetArrangeStyleListWithModelId(#)", "{4,5}", "{}"},
            {"GetModelWide(#)", "300000", "0"},
            {"GetModelHeight(#)", "2147483647", "0"},
            {"GetModelHeight(2)", "40000"},
            {"GetDialogueGroupWithModelPorpertyTag(#, 7)", "{1000,1002}", "{}"},
            {"GetKeyFromActionId(#)", "wave", ""},
            {"GetAllowModelGroup()", "{1}"}});
}

TEST_F(TableValues, ofCampaignsChatAndPlunder) {
    load<CampaignTypeInfoReader>({{1, "spring", {{1, 5}}, {}, 2, 3}});
    load<LoudChatTypeInfoReader>({{1, 40, 3000}});
    // The last row has to be asked while no scramble rule is loaded: without a rule the check
    // answers true.
    expect({{"GetCampaignName(#)", "t2", ""},
            {"GetCampaignDesc(#)", "t3", ""},
            {"GetCampaignCode(#)", "spring", ""},
            {"GetCampaignListForProperty(#)", "{1}", "{}"},
            {"GetLoudLengthLimit(#)", "40", "0"},
            {"GetLoudBrdPeriodMSEL(#)", "3000", "0"},
            {"CheckScramblePhaseRevengeAssess(2)", "true"}});

    // With a rule the range from 3 to 5 decides, and both ends belong to it: 2 and 6 fail, 3 and 5
    // pass.
    load<RankingScrambleInfoReader>({{.scrambleRuleId = 1, .sequences = {{.assessLow = 3, .assessHigh = 5}, {}}}});
    run(uiSpace, "check = CheckScramblePhaseRevengeAssess");
    expect({{"{check(2), check(3), check(5), check(6)}", "{false,true,true,false}"}});
}
