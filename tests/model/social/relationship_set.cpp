/*
 * Checks how relationship lists are loaded, kept current by notices and announced to scripts. A
 * list arrives as member notices closed by an ACK with the total, and a load is announced once the
 * members' descriptions are in or the wait is over. Later notices change the loaded list and raise
 * member events.
 */
#include "model/loading_test.h"
#include "tables/social.h"

namespace {

class RelationshipTest : public LoadingTest {
protected:
    RelationshipTest() {
        // The targets are read inside the handler, because they belong to the event being told.
        run(social, R"(hear('EvLoadRelationshipListOver', 1)
            for _, kind in ipairs{0, 1, 2, 103} do
                hear('EvOnRelationshipMemberEvent', 1, kind, function() Note(show(getCurrentRelationshipTargets())) end)
            end)");
    }

    // Kind 1 and a count byte, then for each player the id and two words that stay 0 here.
    void sayMembers(std::initializer_list<u32> players) {
        std::string payload = "01"_hex + char(players.size());
        for (const u32 player : players)
            payload += word(player) + word(0) + word(0);
        say(SC_LISTRELATIONSHIP_NTF, payload);
    }
    // 257 is 0x101; only its low byte counts, so this is kind 1 again.
    std::string friends() { return value(social, "getRelationshipList(257)"); }

    const std::string loaded = "EvLoadRelationshipListOver(1) ";
};

TEST_F(RelationshipTest, LoadsTheListOnceAndCraftsEveryTenMinutes) {
    run(social, "LoadRelationshipList(1) LoadRelationshipList(1)");
    EXPECT_EQ(asked(), "CS_LISTRELATIONSHIP_REQ:0101 CS_LISTRELATIONSHIP_REQ:0101 ");
    sayMembers({5});
    say(SC_LISTRELATIONSHIP_ACK, "01 01000000"_hex);
    // The list is whole, but nothing is announced while player 5's name and crafts are
    // outstanding.
    frames(1, 0);
    EXPECT_EQ(asked() + heard() + logged(),
              "CS_QUERYPLAYERSOCIALDESC_REQ:010500000005 CS_QUERYPLAYERDETAILDESC_REQ:010500000002 ");
    sayNoCrafts(5);
    sayNickname(5, "Bo");
    frames(1, 599);
    EXPECT_EQ(heard() + friends(), loaded + loaded + "{5}");

    run(social, "LoadRelationshipList(1)");
    EXPECT_EQ(asked() + heard(), "");
    // 599 + 1 = 600 seconds: the crafts are now stale and asked for again, while the list itself
    // is not.
    frames(1, 1);
    EXPECT_EQ(heard(), loaded);
    run(social, "LoadRelationshipList(1)");
    EXPECT_EQ(asked(), "CS_QUERYPLAYERDETAILDESC_REQ:010500000002 ");
    expectAfter(5.02f, loaded);
}

TEST_F(RelationshipTest, ASilentServerCostsFiveSeconds) {
    run(social, "LoadRelationshipList(1)");
    expectAfter(5, loaded);
    sayMembers({5});
    EXPECT_EQ(heard(), "") << "the list is not whole yet";
    // The ACK claims 2 members and only one has come, which is logged.
    say(SC_LISTRELATIONSHIP_ACK, "01 02000000"_hex);
    EXPECT_NE(logged().find("P_SC_ListRelationship_Ack]:total count[2] not same! local[1]\n"), std::string::npos);
}

TEST_F(RelationshipTest, NoticesKeepALoadedListCurrent) {
    sayMembers({4});
    say(SC_REJECTRELATIONSHIP_NTF, "01 04000000"_hex);
    say(SC_LISTRELATIONSHIP_ACK, "01 00000000"_hex);
    EXPECT_EQ(heard() + friends(), "{}") << "no script has asked for this list";

    run(social, "LoadRelationshipList(1)");
    sayMembers({5, 6});
    say(SC_LISTRELATIONSHIP_ACK, "01 02000000"_hex);
    // The event names all three as sent, but 5 is already in the list, so only 7 and 8 are added.
    sayMembers({7, 5, 8});
    EXPECT_EQ(heard() + friends(), "EvOnRelationshipMemberEvent(1,0) {7,5,8}{5,6,7,8}");
    // Removal doesn't keep the order: the last entry takes the free place, so {5,6,7,8} becomes
    // {5,8,7}.
    say(SC_REJECTRELATIONSHIP_NTF, "01 06000000"_hex);
    EXPECT_EQ(heard() + friends(), "EvOnRelationshipMemberEvent(1,1) {6}{5,8,7}");
    // The last byte, 3, is told as event 103, and the list stays as it is.
    say(SC_RELATIONSHIPREFERED_NTF, "04000000 01 03"_hex);
    EXPECT_EQ(heard() + friends(), "EvOnRelationshipMemberEvent(1,103) {4}{5,8,7}");
    reconnect();
    EXPECT_EQ(friends(), "{}");
}

TEST_F(RelationshipTest, SomeListsBringTheirBriefs) {
    load<PlayerRelationshipInfoReader>({{.relationshipKind = 1, .loadMemberBriefs = 1}});
    sayMembers({5});
    EXPECT_EQ(asked(), "CS_QUERYPLAYERSOCIALDESC_REQ:010500000005 CS_QUERYPLAYERSOCIALDESC_REQ:010500000001 ");
    run(social, "LoadPlayerForCustomEvent({5}, {0}, 1, {})");
    EXPECT_EQ(asked(), "") << "they are on their way";
}

TEST_F(RelationshipTest, AnyAnswerSettlesAnInvitation) {
    // The event repeats player 5 as sent, while the list of inviters holds each player once.
    say(SC_RELATIONSHIPINVITE_NTF, "01 05 05000000 06000000 05000000 07000000 08000000"_hex);
    say(SC_RELATIONSHIPINVITE_NTF, "02 01 05000000"_hex);
    EXPECT_EQ(heard(), "EvOnRelationshipMemberEvent(1,2) {5,6,5,7,8}");
    EXPECT_EQ(value(social, "getRelationshipInviters(1)"), "{5,6,7,8}");
    run(social, "ReplyRelationship(1, 5, true) RejectRelationship(1, 6) InviteRelationship(1, 8) "
                "RefreshRelationshipInvites(1)");
    EXPECT_EQ(asked(), "CS_REPLYRELATIONSHIP_REQ:010500000001 CS_REJECTRELATIONSHIP_REQ:0106000000 "
                       "CS_INVITERELATIONSHIP_REQ:0108000000 CS_QUERYRELATIONINVITES_REQ:01 ");
    // The answers carry code 1, a failure, and still 5, 6 and 8 are gone. 7 was not answered, and
    // the 5 of kind 2 is another invitation.
    for (const int answer :
         {SC_INVITERELATIONSHIP_ACK, SC_REJECTRELATIONSHIP_ACK, SC_REPLYRELATIONSHIP_ACK, SC_QUERYRELATIONINVITES_ACK})
        say(answer, "0100"_hex);
    EXPECT_EQ(value(social, "{getRelationshipInviters(1), getRelationshipInviters(2)}") + logged(), "{{7},{5}}");
}

}
