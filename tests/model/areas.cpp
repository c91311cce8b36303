#include "model/areas.h"

#include "framework/sockets/command.h"
#include "game_test.h"
#include "model/cards/unit_set.h"
#include "model/messages.h"
#include "tables/texts.h"

#include <algorithm>

using GameAreas = GameTest;

TEST_F(GameAreas, HandleEachMessageOfTheServersOnce) {
    const std::vector<int> expected{
        5,   6,   7,   14,  17,  18,  19,  59,  61,  63,  64,  76,  82,  84,  85,  90,  95,  129, 131, 134, 139, 142,
        146, 147, 148, 152, 156, 163, 172, 175, 183, 185, 203, 205, 207, 209, 210, 213, 214, 217, 218, 219, 221, 223,
        224, 229, 231, 232, 237, 256, 257, 258, 259, 260, 263, 264, 265, 301, 302, 303, 310, 312, 314, 317, 325, 331,
        335, 337, 362, 367, 368, 369, 371, 372, 376, 379, 380, 392, 400, 401, 404, 405, 406, 408, 413, 414, 426, 429,
        431, 434, 438, 442, 447, 449, 454, 458, 468, 474, 476, 477, 480, 486, 494, 495, 496, 499, 502, 505, 506, 508};
    std::vector<int> handled;
    for (const Kelm::SessionCommand& row : messageHandlers())
        handled.push_back(row.number);
    for (const int number : expected)
        EXPECT_EQ(std::ranges::count(handled, number), 1) << "rows for " << number << " in the handlers of src/model/";
    for (const int number : handled)
        EXPECT_EQ(std::ranges::count(expected, number), 1) << number << " is missing in this test's list";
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
    say(Proto::GC_LOGINREGION_NTF, "01 04000000 00000000"_hex);
    Unit_Set::getInstance().formations().scrambleChallengeEnemyFormationUpdate(101, 2, 9, {});
    run(city, "SendMessageToCard(5, {'a'}) SetErrorHint('POOR', {})");

    reconnect();
    for (const auto& c : cases)
        EXPECT_EQ(value(invoke, c.expression), c.kept) << c.expression;
    say(331, "0000 08000000 00 00 00000000"_hex);
    for (const auto& c : cases)
        EXPECT_EQ(value(invoke, c.expression), c.forgotten) << c.expression;
}

TEST_F(GameAreas, ForgetThePlayerWhenAConnectionToAnotherServerStands) {
    const std::string known = "{GetCurrentPlayerID(), GetCurTown()}";
    enterGame();
    say(Proto::GC_LOGINREGION_NTF, "01 04000000 00000000"_hex);
    run(login, "ConnectServerByKey('other')");
    EXPECT_EQ(value(invoke, known), "{9,4}") << "the session goes on";
    reconnect();
    EXPECT_EQ(value(invoke, known), "{9,4}") << "the other server was only chosen";
    reconnect("other");
    EXPECT_EQ(value(invoke, known), "{0,0}");
}

TEST_F(GameAreas, KeepTheRegionThatComesBeforeTheLoginAnswer) {
    const auto sayRegion = [this](const std::string& town) {
        say(Proto::GC_LOGINREGION_NTF, "01"_hex + town + "000000 00000000"_hex);
    };
    const auto answerLogin = [this](const std::string& account) {
        say(Proto::GC_LOGIN_ACK, "0000"_hex + account + "000000 00 00 00000000"_hex);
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
