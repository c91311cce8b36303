#include "model/cards/quest_set.h"

#include "card_test.h"
#include "tables/formations.h"

namespace {

class Quests : public CardTest {
protected:
    Quests() {
        load<FormationTypeInfoReader>({{1, {}, {{22, {{1, 22}}}}}});
        load<ChapterLevelInfoReader>({{.levelId = 3}});
        run(cards, "hear('EvChapterLevelChallengeFail', function() Note(GetLastErrorString() .. ' ') end)");
        run(scramble, "hear('EvStartPrepareBattle')");
        give({10, 1, {{1, 0, 1, 30}}});
        say(ZC_LOADPLAYERCAPSULE_ACK);
    }
    Quest_Set& quests = Quest_Set::getInstance();
};

TEST_F(Quests, ListAchievementsByTagAndValue) {
    load<QuestAchievementInfoReader>({{1, {7}}, {2, {6, 7}}, {3, {6}}, {4, {7}}});
    say(ZC_ACHIEVEMENTSTATUSUPDATED_NTF,
        "05 02000000 01000000 05000000 01000000 01000000 03000000 01000000 02000000 04000000"
        "   03000000 01000000 04000000 04000000 01000000 06000000"_hex);
    EXPECT_EQ(quests.listAchievementByTag(1, 7, 3, 5), (std::vector<u32>{1, 2}));
    expect({{"{GetQuestAchievementAssess(1, 2), GetQuestAchievementAssess(2, 2)}", "{4,0}"}});
    reconnect();
    expect({{"GetQuestAchievementAssess(1, 2)", "0"}});
}

TEST_F(Quests, AttackALevelAndCollectWhatItBrings) {
    run(cards,
        "SetCurChapterLevel(3) BeginFormation(1, 1) AddFormationCard(2, 10) AttackCurChapterLevel() fighttest(4)");
    EXPECT_EQ(asked(), "CZ_RESETFORMATION_REQ:0100000000010a0100000000000002 CZ_CHALLENGECHAPTER_REQ:03000000000000 ");

    say(ZC_COMBATCAUSERESULT_NTF, "01 03000000"_hex + "replay" + '\0');
    give({10, 1, {{1, 0, 2, 0}}});
    give({10, 1, {{1, 0, 2, 5}}});
    give({11, 1});
    quests.addAwardItem({{.type = 1, .key1 = 1, .value = 40}, {.type = 1, .key1 = 2, .value = 900}});
    EXPECT_EQ(value(cards, "GetCompetitionExp()"), "40");
    say(ZC_CHALLENGECHAPTER_ACK, "0000 07000000 64000000"_hex);
    EXPECT_EQ(heard(), "EvStartPrepareBattle() ");
    give({12, 1}); // too late
    expect({{"GetCompetitionAward(11)", "{" + entry(11, 1, 75, 0, 0, 0x10a) + "}"},
            {"GetCompetitionAward(4)", "{" + entry(4, 11, 0, 1) + "}"},
            {"#GetCompetitionAward(5)", "4"},
            {"GetCompetitionExp()", "100"},
            {"GetCurLevelQuestAssess() .. GetLastEngageChallengeReplayCode()", "3replay"}});

    run(cards, "hear('EvGetNewCard', function() Note(GetCurNewCard()) end)");
    frames(2, 0.5f);
    EXPECT_TRUE(quests.isPreparingBattle());
    frames(1, 0.5f);
    EXPECT_FALSE(quests.isPreparingBattle()) << "also when the time runs out exactly";
    EXPECT_EQ(heard(), "EvGetNewCard() 12");

    run(cards, "AttackChapterLevelWithDecsion(4, {1, 2})");
    EXPECT_EQ(asked(), "CZ_CHALLENGECHAPTER_REQ:040000000002010000000200000000 ");
    expect({{"GetCurLevelQuestAssess() .. GetLastEngageChallengeReplayCode()", "0"}});
    reconnect();
    expect({{"#GetCompetitionAward(5)", "4"}, {"GetCompetitionExp()", "40"}});
    enterGame(accountId + 1);
    expect({{"#GetCompetitionAward(5)", "0"}});
}

TEST_F(Quests, LeaveTheirTraceLinesInOrder) {
    logged();
    say(ZC_ACHIEVEMENTSTATUSUPDATED_NTF, "00"_hex);
    say(ZC_LOADACHIEVEMENTSTATUS_ACK, "ffff"_hex); // is not read
    run(cards, "fighttest(3)");
    say(ZC_CHALLENGECHAPTER_ACK, "3100"_hex);
    const std::string log = logged();
    std::size_t at = 0;
    for (const char* line :
         {"P_ZC_AchievementStatusUpdated_Ntf=", "P_ZC_LoadAchievementStatus_Ack", "CZ_ChallengeChapter_Req",
          "P_ZC_ChallengeChapter_Ack,code=49", "ZC_ChallengeChapter_Ack"}) {
        at = log.find(line, at);
        ASSERT_NE(at, std::string::npos) << line;
        at += std::string_view(line).size();
    }
}

TEST_F(Quests, MayBeChallengedAgainAfterAnyFailure) {
    run(cards, "local many = {} for i = 1, 256 do many[i] = i end AttackChapterLevelWithDecsion(3, many) fighttest(4)");
    EXPECT_EQ(asked(), "CZ_CHALLENGECHAPTER_REQ:04000000000000 ");
    say(ZC_CHALLENGECHAPTER_ACK, "3100"_hex);
    EXPECT_EQ(heard() + hint(), "EvChapterLevelChallengeFail() error_proto_insufficiency too poor");
    EXPECT_FALSE(quests.isPreparingBattle());
    run(cards, "fighttest(5)");
    EXPECT_EQ(asked(), "CZ_CHALLENGECHAPTER_REQ:05000000000000 ");
    reconnect();
    run(cards, "fighttest(6)");
    EXPECT_EQ(asked(), "CZ_CHALLENGECHAPTER_REQ:06000000000000 ");
}

}
