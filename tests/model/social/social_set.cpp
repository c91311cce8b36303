/*
 * Checks how scripts load descriptions of players, and how nicknames, campaigns and custom events
 * behave. A load asks for a player's name and for the wanted kinds that are neither fresh nor on
 * their way, then raises its custom event in a later frame, when everything is in or the wait has
 * run out. Kinds travel as bits, so kind 2 is asked for as 04. Answers, time and connection
 * changes are played in by hand, and asked() and heard() return only what is new since the last
 * call.
 */
#include "model/social/social_set.h"

#include "model/loading_test.h"
#include "tables/system.h"

namespace {

class SocialTest : public LoadingTest {
protected:
    SocialTest() { run(social, "hear('EvSocialCustomEventId', 1) hear('EvSocialCustomEventId', 2)"); }

    void loadPlayers(const std::string& players, const std::string& kinds, int event = 1) {
        run(social, "LoadPlayerForCustomEvent(" + players + ", " + kinds + ", " + std::to_string(event) + ", {})");
    }

    const std::string first = "EvSocialCustomEventId(1) ", second = "EvSocialCustomEventId(2) ";
};

TEST_F(SocialTest, ScriptsReadWhatWasLoaded) {
    // Player 6 brings crafts only (bit 02), player 5 all five parts (1f). A part starts with its
    // number of entries. A craft is id, trend, level, so 0300 0400 0500 is craft 3 with trend 4
    // and level 5.
    const std::string details = "02  06000000 02 01 0300 0100 0100  05000000 1f"
                                "01 0100 64000000"                                  // funds
                                "02 0300 0400 0500  0600 0700 ffff"                 // crafts
                                "02 08000000 02 01 01 0300 09000000 0a000000 00 00" // cards
                                "02 0b000000 0c000000 0b000000 01000000"            // tactics
                                "02 0d000000 01000000 02000000 0d000000 0e000000 0f000000"_hex;
    // Kinds 1 to 4 make 2 + 4 + 8 + 16 = 0x1e; 5, -1 and 40 are dropped.
    loadPlayers("{5}", "{1, 2, 3, 4, 5, -1, 40}");
    EXPECT_EQ(asked(), "CS_QUERYPLAYERSOCIALDESC_REQ:010500000005 CS_QUERYPLAYERDETAILDESC_REQ:01050000001e ");
    say(SC_PLAYERDETAILINFODESC_NTF, details);
    say(SC_PLAYERSOCIALINFODESC_NTF, "01 05000000 e7 01 02 426f00 03 04000000 0500 06000000"_hex);
    // Everything is in, but the event waits for the next frame and is not raised while the message
    // is handled.
    EXPECT_EQ(heard(), "");
    frames();
    EXPECT_EQ(heard() + asked(), first);

    // Ids are cut to their width: craft 65539 is 0x10003 and means 3, faculty 257 is 0x101 and
    // means 1. A missing entry gives -1, except that the level of a missing faculty on a known
    // card is 0. Tactics 11 stands twice, and the first entry's level, 12, is the one returned.
    const std::pair<const char*, const char*> answers[] = {
        {"GetQueriedPlayerName(5), GetQueriedPlayerName(6)", "Bo,"},
        {"GetQueriedPlayerCraftLevel(5, 65539), GetQueriedPlayerCraftTrend(5, 3)", "5,4"},
        {"GetQueriedPlayerCraftLevel(5, 6), GetQueriedPlayerCraftTrend(5, 1)", "-1,-1"},
        {"GetQueriedPlayerCraftLevel(6, 3)", "-1"}, // nobody had asked
        {"GetQueriedPlayerQuestValue(5, 13, 14), GetQueriedPlayerQuestValue(5, 14, 14)", "15,-1"},
        {"GetLoadedPlayerCardList(5), GetLoadedPlayerCardList(6)", "{8,10},{}"},
        {"GetLoadedPlayerCardGeneration(5, 8), GetLoadedPlayerCardGeneration(5, 9)", "2,-1"},
        {"GetLoadedPlayerCardFacultyLevel(5, 8, 257), GetLoadedPlayerCardFacultyTrend(5, 8, 1)", "9,3"},
        {"GetLoadedPlayerCardFacultyLevel(5, 8, 2), GetLoadedPlayerCardFacultyTrend(5, 8, 2)", "0,-1"},
        {"GetLoadedPlayerCardFacultyLevel(5, 9, 1)", "-1"},
        {"GetLoadedPlayerTacticsList(5)", "{11,11}"},
        {"GetLoadedPlayerTacticsLevel(5, 11), GetLoadedPlayerTacticsLevel(5, 12)", "12,-1"},
    };
    for (const auto& [question, answer] : answers)
        EXPECT_EQ(value(scramble, "{" + std::string(question) + "}"), "{" + std::string(answer) + "}") << question;
}

TEST_F(SocialTest, OneQueryServesAllAndStaysFreshFor30Seconds) {
    loadPlayers("{5}", "{2}");
    // Player 5 stands twice but is asked about once, and kind 2 is already on its way, so only
    // kind 3 (08) is new.
    loadPlayers("{5, 5}", "{2, 3}", 2);
    EXPECT_EQ(asked(), "CS_QUERYPLAYERSOCIALDESC_REQ:010500000005 CS_QUERYPLAYERDETAILDESC_REQ:010500000004 "
                       "CS_QUERYPLAYERDETAILDESC_REQ:010500000008 ");
    say(SC_PLAYERDETAILINFODESC_NTF, "01 05000000 04 00"_hex);
    sayNickname(5, "Bo");
    EXPECT_EQ(asked(), "CS_QUERYPLAYERDETAILDESC_REQ:010500000008 ")
        << "with the nickname, what is missing is asked for again";
    frames(1, 29);
    EXPECT_EQ(heard(), first);
    // Kind 3 arrives 29 seconds after kind 2, so each kind has to keep its own age.
    say(SC_PLAYERDETAILINFODESC_NTF, "01 05000000 08 00"_hex);

    loadPlayers("{5}", "{2}");
    EXPECT_EQ(asked() + heard(), "");
    frames(1, 1);
    EXPECT_EQ(heard(), second + first);
    // Kind 2 is 30 seconds old and stale, kind 3 is one second old and still good, so only 04 is
    // asked for.
    loadPlayers("{5}", "{2, 3}");
    EXPECT_EQ(asked(), "CS_QUERYPLAYERDETAILDESC_REQ:010500000004 ");
    setClockBack();
    loadPlayers("{5}", "{3}");
    EXPECT_EQ(asked(), "CS_QUERYPLAYERDETAILDESC_REQ:010500000008 ") << "the clock has gone back";
}

TEST_F(SocialTest, ASilentServerCostsTheTimeOutAndIsAskedAgain) {
    loadPlayers("{5}", "{0, 2}");
    const std::string queries = "CS_QUERYPLAYERSOCIALDESC_REQ:010500000005 CS_QUERYPLAYERSOCIALDESC_REQ:010500000001 "
                                "CS_QUERYPLAYERDETAILDESC_REQ:010500000004 ";
    EXPECT_EQ(asked(), queries);
    // The event comes without any data once the wait is over, so scripts can't take it as proof
    // that the player is known.
    expectAfter(5, first);
    loadPlayers("{5}", "{0, 2}");
    EXPECT_EQ(asked(), queries);
    reconnect();
    frames();
    EXPECT_EQ(heard(), first) << "a new connection ends it";

    // Names go out up to 200 at a time, kinds up to 50, so 90 players make one batch of names and
    // 50 + 40 for each kind.
    loadPlayers(upTo(90), "{0, 1}");
    EXPECT_EQ(batches(),
              "CS_QUERYPLAYERSOCIALDESC_REQ x90 CS_QUERYPLAYERSOCIALDESC_REQ x50 CS_QUERYPLAYERSOCIALDESC_REQ x40 "
              "CS_QUERYPLAYERDETAILDESC_REQ x50 CS_QUERYPLAYERDETAILDESC_REQ x40 ");
    // 90 players are waited for longer than one: 17 seconds instead of 5.
    expectAfter(17, first);
    loadPlayers(upTo(201), "{}");
    EXPECT_EQ(batches(), "CS_QUERYPLAYERSOCIALDESC_REQ x200 CS_QUERYPLAYERSOCIALDESC_REQ x1 ");
}

TEST_F(SocialTest, APlayerWhoIsNotDescribedIsLoadedById) {
    loadPlayers("{5}", "{0, 1}");
    requests();
    // Both messages say that player 5 was not described, yet only one load by id goes out, and its
    // failure with code 3 doesn't repeat it.
    say(SC_QUERYPLAYERSOCIALDESC_ACK, "01 05000000"_hex);
    say(SC_QUERYPLAYEDETAILDESC_ACK, "01 05000000"_hex);
    say(SC_LOADPLAYERNICKNAMEBYID_ACK, "0300"_hex);
    EXPECT_EQ(asked(), "CS_LOADPLAYERNICKNAMEBYID_REQ:05000000 ");
    // Once the name is known, the kinds still missing are asked for again.
    say(SC_LOADPLAYERNICKNAMEBYID_ACK, "0000 05000000 426f00 01"_hex);
    EXPECT_EQ(asked(), "CS_QUERYPLAYERDETAILDESC_REQ:010500000002 CS_QUERYPLAYERSOCIALDESC_REQ:010500000001 ");
    sayNoCrafts(5);
    say(SC_PLAYERSOCIALINFODESC_NTF, "01 05000000 01 00"_hex);
    frames(1, 10);
    EXPECT_EQ(heard() + value(city, "GetQueriedPlayerName(5)"), first + "Bo");

    // Ten seconds on, the same player is not loaded by id again; at eleven he is. A change of
    // login server or a clock set back lifts this limit at once.
    say(SC_QUERYPLAYEDETAILDESC_ACK, "01 05000000"_hex);
    EXPECT_EQ(asked(), "");
    frames(1, 1);
    say(SC_QUERYPLAYEDETAILDESC_ACK, "01 05000000"_hex);
    Social_Set::getInstance().onChangingLoginServer();
    say(SC_QUERYPLAYEDETAILDESC_ACK, "01 05000000"_hex);
    EXPECT_EQ(asked(), "CS_LOADPLAYERNICKNAMEBYID_REQ:05000000 CS_LOADPLAYERNICKNAMEBYID_REQ:05000000 ");
    setClockBack();
    say(SC_QUERYPLAYEDETAILDESC_ACK, "01 05000000"_hex);
    EXPECT_EQ(asked(), "CS_LOADPLAYERNICKNAMEBYID_REQ:05000000 ") << "the clock has gone back";
}

TEST_F(SocialTest, NicknamesLastUntilAnotherAccountComes) {
    // The two bytes of ä go together; half of it would not be valid UTF-8.
    Social_Set::getInstance().QueryPlayerIDByNickname_Req(std::string(47, 'a') + "ä");
    EXPECT_EQ(requests().at(0).payload, text(std::string(47, 'a')));
    say(SC_QUERYPLAYERIDBYNICKNAME_ACK, "0300"_hex);
    say(SC_QUERYPLAYERIDBYNICKNAME_ACK, "0000 05000000 426f00"_hex);
    reconnect();
    enterGame();
    EXPECT_EQ(value(city, "GetQueriedPlayerName(5)"), "Bo");
    // The first enterGame() keeps the name for the same account; another account id clears it.
    enterGame(accountId + 1);
    EXPECT_EQ(value(city, "GetQueriedPlayerName(5)"), "");
}

TEST_F(SocialTest, CampaignsGrantBonusesWhileTheyRun) {
    // Campaign 3 gets no row: it can run but grants nothing.
    load<CampaignTypeInfoReader>({{.campaignTypeId = 1, .properties = {{7, 10}, {8, 0x7FFF'FFFF}}},
                                  {.campaignTypeId = 2, .properties = {{7, -3}, {8, 1}}}});
    const auto bonus = [](u32 property) { return Social_Set::getInstance().getCampaginEffectedProperty(property); };
    run(city, "hear('EvCampaignUpdate') function campaign(id) return {IsCampaignActive(id), "
              "GetCampaignCurrentBeginTime(id), GetCampaignCurrentEndTime(id)} end");
    say(SC_ENTERINGCAMPAIGN_NTF,
        "03 01000000 01000000 02000000  02000000 03000000 04000000  03000000 05000000 06000000"_hex);
    // Campaign 1 gets new times and is not counted twice, so property 7 is 10 - 3 = 7.
    say(SC_ENTERINGCAMPAIGN_NTF, "01 01000000 07000000 08000000"_hex);
    EXPECT_EQ(value(city, "{campaign(1), campaign(3), campaign(4)}"), "{{true,7,8},{true,5,6},{false,0,0}}");
    EXPECT_EQ(bonus(7), 7);
    // The largest 32-bit int plus 1 would overflow, so the sum stays at the limit.
    EXPECT_EQ(bonus(8), 0x7FFF'FFFF);
    // Campaign 4 was not running; leaving it changes nothing.
    say(SC_LEAVEDCAMPAIGN_NTF, "02 01000000 04000000"_hex);
    EXPECT_EQ(bonus(7), -3);
    EXPECT_EQ(heard(), "EvCampaignUpdate() EvCampaignUpdate() EvCampaignUpdate() ");

    say(GC_SOCIALDISCONNECTED_NTF);
    say(SC_LISTACTIVECAMPAIGN_ACK);
    EXPECT_EQ(bonus(7), -3);
    say(GC_SOCIALCONNECTED_NTF);
    // After the new connection scripts see no campaign as running, while the old bonus holds on.
    EXPECT_EQ(value(city, "campaign(2)"), "{false,0,0}");
    EXPECT_EQ(bonus(7), -3) << "until the server has told what runs now";
    EXPECT_EQ(asked(), "CS_LISTACTIVECAMPAIGN_REQ: CS_QUERYPLAYERSOCIALDESC_REQ:010900000080 ");
    const std::string log = logged();
    // The inner search gives the outer one its start, so the two lines must stand in this order.
    EXPECT_NE(log.find("social connected\n", log.find("social disconnected\n")), std::string::npos);

    say(SC_ENTERINGCAMPAIGN_NTF, "01 01000000 07000000 08000000"_hex);
    reconnect();
    enterGame();
    EXPECT_EQ(bonus(7), 10);
    enterGame(accountId + 1);
    EXPECT_EQ(bonus(7), 0);
}

TEST_F(SocialTest, CustomEventsNestAndCarryWhatWasSetAtTheCall) {
    run(social, R"(
        local function tell() Note(show(GetSocialCustomEventParams()) .. GetMessageParam('who')) end
        hear('EvSocialCustomEventId', 4, tell)
        hear('EvSocialCustomEventId', 3, function()
            SetMessageParam('who', 'Al')
            SendMessageToSocial(4, {'now'})
            LoadPlayerForCustomEvent({}, {}, 4, {'loaded'})
            SetMessageParam('who', 'Bo')
            Note(show(GetSocialCustomEventParams()))
        end))");
    command(uiSpace, "SendMessageToSocialDelay(0, 3, {'outer'})");
    EXPECT_EQ(heard(),
              "EvSocialCustomEventId(3) EvSocialCustomEventId(4) {now}Al{outer}EvSocialCustomEventId(4) {loaded}Al");
    EXPECT_EQ(value(social, "GetSocialCustomEventParams()"), "{}");
}

}
