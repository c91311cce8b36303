/*
 * Plays the server's side of guild loading, the player's own guild and rank, and the costs of
 * founding, then checks what scripts can read and which requests go out. Messages are given as
 * little-endian hex, so 03000000 is guild 3. asked() and requests() empty the record of requests,
 * so their place among the steps matters, and a bare requests() throws away what the setup caused.
 */
#include "model/social/guild_set.h"

#include "model/loading_test.h"
#include "tables/groups.h"
#include "tables/social.h"
#include "tables/system.h"

namespace {

class GuildTest : public LoadingTest {
protected:
    void sayGuildOf(u32 player, u32 guild) {
        // One player with only bit 0x80 set, so the guild id is the one field that follows.
        say(SC_PLAYERSOCIALINFODESC_NTF, "01"_hex + word(player) + "80"_hex + word(guild));
    }
    std::string members() { return value(social, "getLoadedGuildMemberList(3, false)"); }
};

TEST_F(GuildTest, LoadsMembersAndThenWhoTheyAre) {
    say(SC_GUILDMEMBERLIST_NTF, "01 04000000 01 00000000"_hex); // of no guild
    run(social, "LoadGuildMembers(3)");
    EXPECT_EQ(asked(), "CS_QUERYGUILDINFO_REQ:0103000000 CS_LISTGUILDMEMBERS_REQ:03000000 ");
    say(SC_LISTGUILDMEMBERS_NTF, "03000000 02000000"_hex);
    say(SC_GUILDMEMBERLIST_NTF, "01 05000000 00 00000000"_hex);
    say(SC_GUILDMEMBERLIST_NTF, "01 06000000 02 00000000"_hex);
    // Members stay hidden until the closing ACK brings code 0. Player 4 came before a list was
    // opened and is not in it.
    EXPECT_EQ(members(), "{}");
    say(SC_LISTGUILDMEMBERS_ACK, "0000"_hex);
    EXPECT_EQ(members(), "{5,6}");
    EXPECT_EQ(
        asked(),
        "CS_QUERYPLAYERSOCIALDESC_REQ:0205000000050600000005 CS_QUERYPLAYERDETAILDESC_REQ:0205000000020600000002 ");
    EXPECT_EQ(value(social, "{getLoadedGuildMemberList(3, true), getLoadedGuildName(3), getLoadedGuildMemberCount(3)}"),
              "{{},,0}");

    for (const u32 member : {5, 6}) {
        sayNoCrafts(member);
        sayNickname(member, "Bo");
    }
    // After 29 seconds the list is still fresh, after 29 + 1 = 30 it is asked for again. The
    // unanswered brief is asked for both times.
    frames(1, 29);
    run(social, "LoadGuildMembers(3)");
    EXPECT_EQ(asked(), "CS_QUERYGUILDINFO_REQ:0103000000 ");
    frames(1, 1);
    run(social, "LoadGuildMembers(3)");
    EXPECT_EQ(asked(), "CS_QUERYGUILDINFO_REQ:0103000000 CS_LISTGUILDMEMBERS_REQ:03000000 ");
    say(SC_LISTGUILDMEMBERS_NTF, "03000000 00000000"_hex);
    say(SC_GUILDMEMBERLIST_NTF, "01 07000000 00 00000000"_hex);
    // Code 1 means failure: neither 7 nor the earlier 5 and 6 are left.
    say(SC_LISTGUILDMEMBERS_ACK, "0100"_hex);
    EXPECT_EQ(members(), "{}") << "a list that failed doesn't count";

    run(social, "LoadGuildMembers(3)");
    requests();
    say(SC_LISTGUILDMEMBERS_NTF, "03000000 00000000"_hex);
    say(SC_LISTGUILDMEMBERS_ACK, "0000"_hex);
    // A list stamped later than the present would look fresh until the clock caught up, so it has
    // to count as stale.
    setClockBack();
    run(social, "LoadGuildMembers(3)");
    EXPECT_EQ(asked(), "CS_QUERYGUILDINFO_REQ:0103000000 CS_LISTGUILDMEMBERS_REQ:03000000 ")
        << "the clock has gone back";
}

TEST_F(GuildTest, AsksWhoTheMembersAreWhereverAFrameEnds) {
    const std::pair<int, std::string> list[] = {{SC_LISTGUILDMEMBERS_NTF, "03000000 01000000"_hex},
                                                {SC_GUILDMEMBERLIST_NTF, "01 05000000 00 00000000"_hex},
                                                {SC_LISTGUILDMEMBERS_ACK, "0000"_hex}};
    // Two loads get two answers of three messages each, and one frame runs behind message number
    // last. With last = 3 it falls between the second list's header and its member, yet player 5
    // may be asked about only once.
    for (int last = 0; last < 6; ++last) {
        reconnect();
        run(social, "LoadGuildMembers(3) LoadGuildMembers(3)");
        requests();
        for (int i = 0; i < 6; ++i) {
            say(list[i % 3].first, list[i % 3].second);
            frames(i == last);
        }
        frames(2);
        EXPECT_EQ(asked(), "CS_QUERYPLAYERSOCIALDESC_REQ:010500000005 CS_QUERYPLAYERDETAILDESC_REQ:010500000002 ")
            << "a frame ends behind message " << last;
    }
}

TEST_F(GuildTest, AsksForBriefsInBatches) {
    // 61 ids make 50 + 11, and exactly 50 must not leave an empty second batch.
    run(social, "LoadGuildInfo(" + upTo(61) + ")");
    EXPECT_EQ(batches(), "CS_QUERYGUILDINFO_REQ x50 CS_QUERYGUILDINFO_REQ x11 ");
    run(social, "LoadGuildInfo(" + upTo(50) + ")");
    EXPECT_EQ(batches(), "CS_QUERYGUILDINFO_REQ x50 ");
}

TEST_F(GuildTest, KnowsTheOwnGuild) {
    const auto own = [&] { return value(social, "{getSelfGuildID(), getSelfGuildGradation()}") + asked(); };
    // Another player's guild leaves 0, which stands for not yet known; noGuild reaches scripts as
    // -1.
    sayGuildOf(5, 3);
    EXPECT_EQ(own(), "{0,255}");
    sayGuildOf(playerId, Guild_Set::noGuild);
    EXPECT_EQ(own(), "{-1,255}");
    sayGuildOf(playerId, 3);
    EXPECT_EQ(own(), "{3,255}CS_QUERYGUILDINFO_REQ:0103000000 ");
    reconnect();
    EXPECT_EQ(own(), "{0,255}");
}

TEST_F(GuildTest, SendsOnlyWhatTheRankAllows) {
    // The third number holds rights as bits: 2 admits, 4 kicks, 8 promotes, and 0x0E is all three.
    // Rank 4 has no row and so none of them.
    load<GuildGradationInfoReader>({{0, 0, 0x0E}, {1, 0, 0x02}, {2, 0, 0x04}, {3, 0, 0x08}});
    const std::string admitting = "CS_INVITEGUILDMEMBER_REQ:01000000 CS_REPLYGUILDMEMBERREQUEST_REQ:0200000001 ",
                      kicking = "CS_KICKGUILDMEMBER_REQ:03000000 ",
                      promoting = "CS_SETGUILDMEMBERGRADATION_REQ:0400000005 ";
    const struct {
        u32 guild;
        char gradation;
        std::string sent;
    } cases[] = {
        {Guild_Set::noGuild, 0, "CS_CREATEGUILD_REQ:6100 CS_REQUESTJOINGUILD_REQ:06000000 "},
        {3, 0, admitting + kicking + promoting + "CS_DISBANDGUILD_REQ: "},
        {3, 1, admitting + "CS_QUITGUILD_REQ: "},
        {3, 2, kicking + "CS_QUITGUILD_REQ: "},
        {3, 3, promoting + "CS_QUITGUILD_REQ: "},
        {3, 4, "CS_QUITGUILD_REQ: "},
    };
    for (const auto& c : cases) {
        sayGuildOf(playerId, c.guild);
        say(SC_LISTGUILDMEMBERS_NTF, "03000000 00000000"_hex);
        // Player 9 is the player's own entry and carries the rank, which counts without a closing
        // ACK. In the noGuild case rank 0 must open nothing.
        say(SC_GUILDMEMBERLIST_NTF, "02 05000000 00 00000000 09000000"_hex + c.gradation + word(0));
        requests();
        // The same nine requests are tried in each case. Rank 261 is 0x105 and leaves as the byte
        // 05.
        run(social, "InviteGuildMember(1) ReplyGuildMemberRequest(2, true) KickGuildMember(3) "
                    "SetGuildMemberGradation(4, 261) CreateGuild('a') RequestJoinGuild(6) DisbandGuild() QuitGuild() "
                    "ReplyGuildMemberInvite(7, false)");
        EXPECT_EQ(asked(), c.sent + "CS_REPLYGUILDMEMBERINVITE_REQ:0700000000 ") << int(c.gradation);
    }
}

TEST_F(GuildTest, AsksWhoWantsToJoin) {
    Guild_Set::getInstance().QueryGuildRequisitions_Req();
    EXPECT_EQ(asked(), "CS_QUERYGUILDREQUISITIONS_REQ: ");
}

TEST_F(GuildTest, CutsALongNameBetweenCharacters) {
    // In UTF-8 ä takes two bytes: 95 + 2 = 97 is over 96, and a cut at 96 would leave half of it.
    run(social, "CreateGuild(('a'):rep(120)) CreateGuild(('a'):rep(95) .. 'ä')");
    const auto sent = requests();
    EXPECT_EQ(sent.at(0).payload, text(std::string(96, 'a')));
    EXPECT_EQ(sent.at(1).payload, text(std::string(95, 'a')));
}

TEST_F(GuildTest, TheCostsOfFoundingAreJudgedGroupByGroup) {
    const auto costs = [&](const std::string& failedOnly) {
        return value(social, "(function() local t = {} for i, cost in ipairs(getGuildCreateConsumes(5, " + failedOnly +
                                 ")) do t[i] = cost.key1 .. 'x' .. cost.value end return t end)()");
    };
    EXPECT_EQ(costs("false"), "{}");
    const Config::item::Fund gold{1};
    load<ConsumeGroupInfoReader>({{1, "", {{{0, gold}, 60}}}, {2, "", {{{0, gold}, 120}}}});
    // Group 7 has no row and is passed over; group 1 stands twice and is listed twice.
    load<GlobalConfigInfoReader>({{.configId = 1, .guildCreateConsumeGroups = {1, 7, 2, 1}}});
    say(ZC_PLAYERFUND_NTF, "01 0100 64000000"_hex);
    EXPECT_EQ(costs("false"), "{1x60,1x120,1x60}");
    // Each group is held against the full 100 (0x64): 60 passes both times and 120 fails, though
    // 240 are needed in all.
    EXPECT_EQ(costs("true"), "{1x120}");
}

}
