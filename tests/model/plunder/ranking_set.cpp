#include "model/loading_test.h"

namespace {

class RankingTest : public LoadingTest {
protected:
    RankingTest() { run(scramble, "hear('EvLoadFundRanking')"); }

    // Each row's value is ten times its player, who is known already.
    void sayRows(std::initializer_list<u32> players) {
        std::string payload = "0000"_hex + char(players.size());
        for (const u32 player : players) {
            payload += word(player) + word(10 * player);
            sayNickname(player, "Bo");
        }
        say(SC_LISTPLAYERFUNDRANKING_ACK, payload + word(0));
    }

    const std::string loaded = "EvLoadFundRanking() ";
};

TEST_F(RankingTest, ListsPagesFromTheFirstRankOn) {
    run(scramble, "LoadFundRankingList(2, 101, 450)");
    EXPECT_EQ(asked(), "CS_LISTPLAYERFUNDRANKING_REQ:020064000000c8 CS_LISTPLAYERFUNDRANKING_REQ:02002c010000c8 "
                       "CS_LISTPLAYERFUNDRANKING_REQ:0200f401000032 CS_QUERYSELFFUNDRANKING_REQ:0200 ");
    sayRows({5, 6});
    say(SC_LISTPLAYERFUNDRANKING_ACK, "0100"_hex);
    sayRows({playerId});
    say(SC_QUERYSELFFUNDRANKING_ACK, "0000 07000000"_hex);
    EXPECT_EQ(value(scramble, "GetSelfFundRanking(2)"), "8");
    frames();
    EXPECT_EQ(asked() + heard(), "CS_QUERYPLAYERDETAILDESC_REQ:03050000000206000000020900000002 ");
    for (const u32 player : {5, 6, playerId})
        sayNoCrafts(player);
    frames();
    EXPECT_EQ(heard(), loaded);

    const std::pair<const char*, const char*> answers[] = {
        {"GetSelfFundRanking(2)", "103"}, // the own row says more than the server's answer
        {"GetSelfFundRanking(3)", "-1"},
        {"GetFundRankingListPlayerListOrderd(65538, 102)", "{6,9}"},
        {"GetFundRankingListPlayerListOrderd(2, 100)", "{}"},
        {"GetFundRankingListPlayerListOrderd(2, 105)", "{}"},
        {"GetRankingFundInRankings(2, 101)", "50"},
        {"GetRankingFundInRankings(2, 104)", "0"},
        {"GetRankingFundInRankings(2, -2^31)", "0"},
    };
    for (const auto& [question, answer] : answers)
        EXPECT_EQ(value(scramble, question), answer) << question;
}

TEST_F(RankingTest, WhatIsFreshAndCoveredIsNotListedAgain) {
    const struct {
        const char* range;
        float age;
        bool listed;
    } cases[] = {{"2, 2", 30, false}, {"3, 1", 0, false}, {"2, 2", 31, true}, {"1, 2", 0, true}, {"3, 2", 0, true}};
    for (const auto& c : cases) {
        reconnect();
        run(scramble, "LoadFundRankingList(2, 2, 2)");
        sayRows({5, 6});
        say(SC_QUERYSELFFUNDRANKING_ACK, "0000 07000000"_hex);
        frames(1, c.age);
        requests();
        run(scramble, "LoadFundRankingList(2, " + std::string(c.range) + ")");
        EXPECT_EQ(asked().starts_with("CS_LISTPLAYERFUNDRANKING_REQ:"), c.listed) << c.range << " after " << c.age;
    }

    sayRows({5, 6});
    say(SC_QUERYSELFFUNDRANKING_ACK, "0000 07000000"_hex);
    requests();
    setClockBack();
    run(scramble, "LoadFundRankingList(2, 3, 2)");
    EXPECT_NE(asked(), "") << "the clock has gone back";
}

TEST_F(RankingTest, ALostAnswerBlocksUntilTheSocialServerIsBack) {
    run(scramble, "LoadFundRankingList(2, 1, 100)");
    run(social, "LoadGuildList(0, 0, 100)");
    requests();
    expectAfter(7, loaded + loaded);
    run(scramble, "LoadFundRankingList(3, 1, 1)");
    run(social, "LoadGuildList(0, 0, 1)");
    EXPECT_EQ(asked() + heard(), "");
    frames();
    EXPECT_EQ(heard(), loaded + loaded);

    say(GC_SOCIALCONNECTED_NTF);
    requests();
    run(scramble, "LoadFundRankingList(3, 1, 1)");
    run(social, "LoadGuildList(0, 0, 1)");
    EXPECT_EQ(
        asked(),
        "CS_LISTPLAYERFUNDRANKING_REQ:03000000000001 CS_QUERYSELFFUNDRANKING_REQ:0300 CS_LISTGUILDID_REQ:0000000001 ");
    say(SC_QUERYSELFFUNDRANKING_ACK, "0100"_hex);
    frames();
    EXPECT_EQ(heard() + value(scramble, "GetSelfFundRanking(3)"), loaded + "-1") << "a refusal ends it, too";
}

TEST_F(RankingTest, AnswersMayCrossTheNoticeOfTheSocialServer) {
    run(scramble, "LoadFundRankingList(2, 1, 1)");
    say(GC_SOCIALCONNECTED_NTF);
    sayRows({5});
    EXPECT_EQ(value(scramble, "GetRankingFundInRankings(2, 1)"), "50");
    frames(2, 10); // the last one is lost
    requests();
    const std::string listing = "CS_LISTPLAYERFUNDRANKING_REQ:02000000000001 CS_QUERYSELFFUNDRANKING_REQ:0200 ";
    run(scramble, "LoadFundRankingList(2, 1, 1)");
    EXPECT_EQ(asked(), listing);

    sayRows({5});
    say(GC_SOCIALCONNECTED_NTF);
    say(SC_QUERYSELFFUNDRANKING_ACK, "0000 00000000"_hex);
    requests();
    run(scramble, "LoadFundRankingList(2, 1, 1)");
    EXPECT_EQ(asked(), listing) << "a page may have been lost";
}

TEST_F(RankingTest, AbsurdRangesAreCutDown) {
    run(scramble, "LoadFundRankingList(2, -2^31, -5)");
    EXPECT_EQ(asked(), "CS_QUERYSELFFUNDRANKING_REQ:0200 ");
    say(SC_QUERYSELFFUNDRANKING_ACK, "0000 ffffff7f"_hex);
    EXPECT_EQ(value(scramble, "GetSelfFundRanking(2)"), "2147483647");
    run(scramble, "LoadFundRankingList(2, 2^31, 2^31)");
    EXPECT_EQ(requests().size(), 51u);
    run(social, "LoadGuildList(0, 0, 0) LoadGuildList(0, -3, 1)");
    EXPECT_EQ(asked(), "CS_LISTGUILDID_REQ:0000000001 ");
}

TEST_F(RankingTest, GuildsAreListedUntilTheLastPage) {
    run(social, "LoadGuildList(7, 1, 201)");
    EXPECT_EQ(asked(), "CS_LISTGUILDID_REQ:01000000c8 CS_LISTGUILDID_REQ:c900000001 ");
    say(SC_LISTGUILDID_ACK, "01 03000000 00000000"_hex);
    frames();
    EXPECT_EQ(asked(), "");
    say(SC_LISTGUILDID_ACK, "01 04000000 00000000"_hex);
    say(SC_LISTGUILDID_ACK, "01 05000000 00000000"_hex); // one too many
    expectAfter(5.04f, loaded);
    EXPECT_EQ(asked(), "CS_QUERYGUILDINFO_REQ:020300000004000000 ");

    reconnect();
    run(social, "LoadGuildList(0, 1, 2)");
    EXPECT_EQ(asked(), "CS_QUERYGUILDINFO_REQ:020300000004000000 ") << "they outlive a connection";
    enterGame(accountId + 1);
    run(social, "LoadGuildList(0, 1, 2)");
    EXPECT_EQ(asked(), "CS_LISTGUILDID_REQ:0100000002 ");
}

TEST_F(RankingTest, LoadsWhatItsPlayersOwn) {
    run(scramble, "hear('EvLoadPlayerCapsule') for kind = -1, 3 do hear('EvLoadPlayerSocialBrief', kind) end");
    run(scramble, "LoadPlayerCapsuleList(5)");
    EXPECT_EQ(asked(), "CS_QUERYPLAYERDETAILDESC_REQ:01050000000c ");
    expectAfter(5.4f, "EvLoadPlayerCapsule() ");

    run(scramble, "for kind = -1, 3 do LoadPlayerSocialBriefList({6}, kind) end");
    EXPECT_EQ(asked(), "CS_QUERYPLAYERDETAILDESC_REQ:010600000002 CS_QUERYPLAYERDETAILDESC_REQ:01060000000c ");
    frames();
    EXPECT_EQ(heard(), "EvLoadPlayerSocialBrief(2) ");
    say(SC_PLAYERDETAILINFODESC_NTF, "01 06000000 0e 00 00 00"_hex);
    frames();
    EXPECT_EQ(heard(), "EvLoadPlayerSocialBrief(0) EvLoadPlayerSocialBrief(1) ");
}

}
