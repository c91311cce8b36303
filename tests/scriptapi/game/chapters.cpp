#include "card_test.h"
#include "framework/bytes/codec.h"
#include "model/cards/quest_set.h"
#include "tables/formations.h"
#include "tables/production.h"
#include "tables/ranking.h"
#include "tables/skills.h"

using namespace Config;

namespace {

// Level N is finished and assessed by quest 100 + N; quest 200 + N counts how often it was cleared and tried.
class Chapters : public CardTest {
protected:
    Chapters() {
        load<ChapterInfoReader>(
            {{3, 0, 0, "hard", "", {4, 5}}, {1, 1, 2, "easy", "hills", {1, 2, 3}}, {2, 0, 0, "easy"}});
        for (u32 id = 1; id <= 5; ++id)
            putRecord<ChapterLevelInfoReader>(level(id));
    }
    static ChapterLevelInfo level(u32 id) {
        return {.levelId = id,
                .subNameId = 3,
                .fieldType = 9,
                .engageRule = 1,
                .deployTemplate = id,
                .demandGroups = {1},
                .consumeGroups = {1},
                .awardTables = {1},
                .formationExpenses = {2},
                .assessAwards = {{0, 0, {2}}},
                .clearAchievement = {200 + id, 1},
                .questAchievement = {100 + id, 2},
                .attemptAchievement = {200 + id, 3},
                .resources = {{1, "a"}, {1, "b"}}};
    }
    void achieve(const std::vector<Proto::QuestAchievementStatus>& values) {
        say(ZC_ACHIEVEMENTSTATUSUPDATED_NTF, Kelm::encode(values));
    }
};

TEST_F(Chapters, ListTheirLevels) {
    load<UnitTemplateInfoReader>({{1, 101}, {2, 999}});
    load<DeployTemplateInfoReader>({{1, {}, {{9, 1, 4}, {2, 1, 5}, {1, 1, 6}}}, {2, {}, {{1, 0, 6}}}});
    load<DemandGroupInfoReader>({{2, {}, {{3, item::DemandQuest{{202, 1}, 1, 99}}}}});
    load<ProduceRuleInfoReader>({{.produceRuleId = 6, .demandGroups = {2}}});
    expect({
        {"{GetChapterNum(), GetChapterLevel(3), GetChapterLevel(4), GetChapterLevelNum(1)}", "{{1,2,3},{4,5},{},3}"},
        {"{GetChapterName(1), GetChapterTitle(1), GetChapterBackground(1), GetChapterModeCode(1)}",
         "{Knight,Paladin,hills,easy}"},
        {"{GetLevelToChapter(5), GetLevelToChapter(6)}", "{3,-1}"},
        {"{GetNextLevel(1), GetNextLevel(3), GetNextLevel(5), GetNextLevel(9)}", "{2,4,5,9}"},
        {"{GetChapterLevelFromQuestId(102), GetChapterLevelFromQuestId(202)}", "{2,-1}"},
        {"{GetChapterLevelSubName(2), GetChapterLevelQuestId(2), GetChapterLevelFieldType(2), "
         "GetChapterLevelResource(2, 1)}",
         "{Slash,102,9,a}"},
        {"{GetChapterLevelSubName(6), GetChapterLevelQuestId(6), GetChapterLevelFieldType(6), "
         "GetChapterLevelResource(2, 2)}",
         "{,-1,-1,}"},
        {"{GetChapterLevelTitlePet(1), GetChapterLevelTitlePet(2), GetChapterLevelTitlePet(3)}", "{1001,-1,-1}"},
        {"{GetChapterLevelUnitTemplateList(1, {}), GetChapterLevelUnitTemplateList(1, {6, 4})}", "{{9,2,1},{9,1}}"},
        {"{GetChapterLevelClearUnlockProduceLineInfo(2), GetChapterLevelClearUnlockProduceLineInfo(1)}", "{{6},{}}"},
    });
}

TEST_F(Chapters, KnowHowFarThePlayerHasCome) {
    expect({{"{GetLastChapterLevel(), GetLastChapterLevelByCode('hard'), GetLastChapterLevelByCode('')}", "{1,4,-1}"}});
    achieve({{101, 1, 1}, {103, 1, 1}, {101, 2, 3}, {102, 2, 1}, {103, 2, 2}, {201, 1, 7}, {201, 3, 1}, {201, 4, 8}});
    expect({
        {"{GetLastChapterLevel(), GetChapterLevelOverNum(1), GetChapterLevelOverNum(4)}", "{2,1,0}"},
        {"{GetChapterLevelAchievement(1), GetChapterLevelAchievement(6)}", "{3,0}"},
        {"{GetChapterAchievement(1), GetChapterAchievement(2), GetChapterAchievement(3), GetChapterAchievement(4)}",
         "{1,1000,0,1000}"},
        {"{GetChapterLevelCompleteCount(1), GetChapterLevelAchievementAssess(1, 4), "
         "GetChapterLevelAchievementAssess(6, 4)}",
         "{7,8,0}"},
        {"{IsChapterLevelTested(1), IsChapterLevelTested(2), IsChapterLevelTested(6)}", "{true,false,false}"},
    });
    achieve({{102, 1, 1}, {104, 1, 1}, {105, 1, 1}});
    expect({{"{GetLastChapterLevel(), GetLastChapterLevelByCode('easy'), GetChapterLevelOverNum(1)}", "{5,3,3}"}});
}

TEST_F(Chapters, SayWhatALevelAsksAndGives) {
    load<DemandGroupInfoReader>({{1, {}, {demandsFund(2, 5)}}});
    load<ConsumeGroupInfoReader>({{1, {}, {costsFund(1, 10)}}});
    const auto fund = [](int amount) { return AwardGenerateItem{{1, item::Fund{1}}, amount}; };
    load<AwardGroupInfoReader>({{1, {}, {fund(1), {{54, item::AwardGroupByProperties{3, 20, 21}}, 1}}},
                                {2, {}, {fund(2)}},
                                {3, {}, {fund(3)}}});
    load<AwardPoolInfoReader>({{1, 0, {{{{1, {}, 1}}}}}, {2, 0, {{{{1, {}, 2}}}}}});
    load<AwardTableInfoReader>({{1, {}, {{0, 1}}}, {2, {}, {{0, 2}}}});
    expect({
        {"GetChapterLevelAward(1, 5)", "{" + entry(0, 1, 1) + "," + entry(0, 1, 2) + "}"},
        {"GetChapterLevelAwardRatioByProperty(1, 21, 0)", "{" + entry(0, 1, 3) + "}"},
        {"{GetChapterLevelAwardRatioByProperty(1, 22, 0), GetChapterLevelAward(6, 5)}", "{{},{}}"},
        {"GetChapterLevelDemand(1, 5, true)", "{" + entry(0, 2, 5, 0, 1'000'000) + "}"},
        {"GetChapterLevelCost(1, 5, true)", "{" + entry(0, 1, 10) + "}"},
        {"{GetLevelAttackStateType(1), GetLevelAttackStateType(6)}", "{1,1}"},
    });
    giveFund(2, 5);
    expect({{"{GetLevelAttackStateType(1), GetChapterLevelDemand(1, 5, true)}", "{2,{}}"}});
    giveFund(1, 10);
    expect({{"{GetLevelAttackStateType(1), GetChapterLevelCost(1, 5, true)}", "{0,{}}"}});
}

TEST_F(Chapters, ChargeForEachOwnedCardOfTheFormationAndItsSkills) {
    load<FormationTypeInfoReader>({{1, {}, {{.positions = {{0, {7}}, {1, {8}}}}}}});
    load<CombatEngageRuleInfoReader>({{.engageRuleId = 1,
                                       .formationTypeId = 1,
                                       .decisionOptionIds = {3, 2, 9, 1},
                                       .expenseRatios = {{4, 2}},
                                       .memberGroupIds = {1}}});
    load<EngageDecisionOptionTypeInfoReader>({{1, {}, {}, {7}}, {2, {}, {}, {8}}, {3, {}, {}, {6, 7}}});
    load<ConsumeGroupInfoReader>({{1, {}, {costsFund(1, 1)}}});
    load<FormationExpenseTypeReader>({{1, {4}, {1}}});
    load<FormationExpenseGroupReader>({{1, {{1, 1, 0, 2}}}, {2, {{1, 10}}}, {3, {{1, 100}}}});
    load<SkillGrowthTemplateInfoReader>({{503, 0, {{}, {}, {{{70, 1}}}}}}); // from level 2, which its trend reaches
    load<SkillInfoReader>({{.skillId = 70, .expenseGroupIds = {3}}});
    for (const u32 type : {10, 11, 12, 13})
        give({type, 1});
    expect(
        {{"{GetChapterFormationExpense(1, 0, 5, false), GetChapterExpenseForCapsule(1, 10, 0, 5, false)}", "{{},{}}"}});

    say(ZC_LOADCAPSULEFORMATION_ACK,
        "01 01000000 00 03 0a01000000000000 00 0b01000000000000 01 0c01000000000000 02"_hex);
    say(ZC_CAPSULEREMOVED_NTF, "01 0c01000000000000"_hex);
    giveFund(1, 100);
    expect({
        {"GetChapterFormationExpense(1, 0, 5, true)", "{" + entry(0, 1, 244) + "}"},
        {"GetChapterExpenseForCapsule(1, 13, 1, 5, false)", "{" + entry(0, 1, 26) + "}"},
        {"{GetChapterExpenseForCapsule(1, 13, 1, 5, true), GetChapterExpenseForCapsule(1, 12, 1, 5, false)}",
         "{{},{}}"},
        {"{GetChapterLevelValidOperateOnFormationPos(1, 256), GetChapterLevelValidOperateOnFormationPos(1, 2)}",
         "{{3,1},{}}"},
    });
}

TEST_F(Chapters, ListAchievementsByCodeAndOrder) {
    load<DemandGroupInfoReader>(
        {{1, {}, {demandsFund(1, 0), {3, item::DemandQuest{{44, 1}, 1, 99}}}}, {2, {}, {demandsFund(1, 5)}}});
    load<AchievementListInfoReader>({{1, 1, 2, "war", 5, {2}, {1}, "sword", 3},
                                     {2, 0, 0, "war", -1, {}, {2}},
                                     {3, 0, 0, "war", 5, {2}, {2}},
                                     {4, 0, 0, "peace"}});
    expect({
        {"{ListAchievemtProduceRules('war', false), ListAchievemtProduceRules('war', true)}", "{{2,1,3},{2}}"},
        {"{GetAchievemtProduceName(1), GetAchievemtProduceDesc(1), GetAchievemtProduceIcon(1), "
         "GetAchievemtProgressScaleType(1)}",
         "{Knight,Paladin,sword,3}"},
        {"{GetQuestIdFromAchievement(1), GetQuestIdFromAchievement(2), CheckAchievemtProduceFetched(1)}",
         "{44,0,false}"},
    });
    achieve({{44, 1, 1}});
    expect(
        {{"{ListAchievemtProduceRules('war', true), CheckAchievemtProduceFetched(1), CheckAchievemtProduceFetched(9)}",
          "{{2,1},true,false}"}});
}

}
