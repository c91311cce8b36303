#include "model/areas.h"

#include "framework/sockets/command.h"
#include "game_test.h"
#include "model/cards/unit_set.h"
#include "model/messages.h"
#include "tables/texts.h"

#include <algorithm>

using GameAreas = GameTest;

TEST_F(GameAreas, HandleEachMessageOfTheServersOnce) {
    std::vector<int> handled;
    for (const Kelm::SessionCommand& row : messageHandlers())
        handled.push_back(row.number);
    for (int number = 0; number <= 0xFFFF; ++number) {
        const std::string name = messageName(number);
        const bool isFromAServer = name != std::to_string(number) && name[0] != 'C';
        EXPECT_EQ(std::ranges::count(handled, number), isFromAServer)
            << "rows for " << name << " in the handlers of src/model/";
    }
}

TEST_F(GameAreas, KeepWhatScriptsReadBackBeyondAConnectionButNotThePlayer) {
    const struct {
        const char *expression, *kept, *forgotten;
    } cases[] = {
        {"GetFormationUpdatePos()", "2", "0"},
        {"{GetEnemyFormationUpdateAppearanceID(), GetFormationUpdateLv()}", "{101,9}", "{0,0}"},
        {"GetCardCustomEventParams()", "{a}", "{}"},
        {"GetCurErrorHintStr()", "too poor", ""},
        {"{GetCurrentPlayerID(), GetCurTown(), GetLastLoginTime()}", "{9,4,1699990000}", "{0,0,0}"},
    };
    load<StringTableInfoReader>({{1, {"too poor"}}});
    load<ClientHintInfoReader>({{1, "POOR", 1}});
    enterGame();
    say(GC_LOGINREGION_NTF, "01 04000000 00000000"_hex);
    Unit_Set::getInstance().formations().scrambleChallengeEnemyFormationUpdate(101, 2, 9, {});
    run(city, "SendMessageToCard(5, {'a'}) SetErrorHint('POOR', {})");

    reconnect();
    for (const auto& c : cases)
        EXPECT_EQ(value(invoke, c.expression), c.kept) << c.expression;
    say(GC_LOGIN_ACK, "0000 08000000 00 00 00000000"_hex);
    for (const auto& c : cases)
        EXPECT_EQ(value(invoke, c.expression), c.forgotten) << c.expression;
}

TEST_F(GameAreas, ForgetThePlayerWhenAConnectionToAnotherServerStands) {
    const std::string known = "{GetCurrentPlayerID(), GetCurTown()}";
    enterGame();
    say(GC_LOGINREGION_NTF, "01 04000000 00000000"_hex);
    run(login, "ConnectServerByKey('other')");
    EXPECT_EQ(value(invoke, known), "{9,4}") << "the session goes on";
    reconnect();
    EXPECT_EQ(value(invoke, known), "{9,4}") << "the other server was only chosen";
    reconnect("other");
    EXPECT_EQ(value(invoke, known), "{0,0}");
}

TEST_F(GameAreas, ForgetThePlayerWhenAnotherFollowsOnTheSameConnection) {
    const std::string known = "{GetCraftBuildingLevel(3), getFundValue(1), IsCampaignActive(2)}";
    enterGame();
    say(ZC_PLAYERCRAFTSTATUS_NTF, "01 0300 0000 0100 00000000 00000000"_hex);
    say(ZC_PLAYERFUND_NTF, "01 0100 64000000"_hex);
    say(SC_ENTERINGCAMPAIGN_NTF, "01 02000000 00000000 00000000"_hex);
    for (const auto& [player, expected] : {std::pair('\x9', "{1,100,true}"), {'\xa', "{0,0,false}"}}) {
        say(LC_SELECTPLAYER_ACK, "0000 07000000"_hex + player + "000000"_hex);
        EXPECT_EQ(value(city, known), expected);
    }
}

TEST_F(GameAreas, KeepTheRegionThatComesBeforeTheLoginAnswer) {
    const auto sayRegion = [this](const std::string& town) {
        say(GC_LOGINREGION_NTF, "01"_hex + town + "000000 00000000"_hex);
    };
    const auto answerLogin = [this](const std::string& account) {
        say(GC_LOGIN_ACK, "0000"_hex + account + "000000 00 00 00000000"_hex);
        return value(invoke, "GetCurTown()");
    };
    sayRegion("\4");
    EXPECT_EQ(answerLogin("\7"), "4");
    EXPECT_EQ(answerLogin("\x8"), "0") << "that was the other account's";
    run(login, "AccountLogin('alice', 'secret')");
    sayRegion("\5");
    EXPECT_EQ(answerLogin("\7"), "5");
    reconnect();
    sayRegion("\6");
    EXPECT_EQ(answerLogin("\x8"), "6");
}

TEST_F(GameAreas, LeaveTheProtocolVersionToTheSession) {
    say(65532, "01000000"_hex);
    EXPECT_EQ(logged(), "");
    say(1);
    EXPECT_NE(logged().find("unhandled"), std::string::npos);
}
