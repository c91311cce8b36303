/*
 * Follows a session from the login screen into the game and out again, against a practice server
 * that answers real requests. Accounts, passwords or a cached sign lead to a login, then to the
 * list of players, the choice or creation of one, and the loading of game data, with each outcome
 * seen through events, requests, log lines and calls to the application. Further tests cover the
 * reasons for a lost connection, the remembered account, the server's clock, and messages that
 * arrive broken or for another account. Several tests freeze the clock to step through time
 * exactly.
 */
#include "model/session/login_set.h"

#include "engine/files/store.h"
#include "framework/service/clock.h"
#include "host/desktop_host.h"
#include "model/areas.h"
#include "model/session/client_customs_set.h"
#include "model/session/session_test.h"
#include "net/net_message.h"
#include "tables/formations.h"
#include "tables/system.h"

#include <sys/stat.h>

namespace {

using LoginTest = SessionTest;

TEST_F(LoginTest, leadsFromTheLoginScreenIntoTheGame) {
    load<ClientCustomKeyInfoReader>(
        {{.customKey = 7, .commitToServer = 1}, {.customKey = 5, .commitToServer = 1}, {.customKey = 6}});
    load<FormationTypeInfoReader>({{.formationTypeId = 3}, {.formationTypeId = 2}});

    connect();
    outerCalls();
    EXPECT_FALSE(session.isPreparedForCollectUpdate());
    session.accountLogin("alice", "secret");
    EXPECT_EQ(events(), inTheGame);
    EXPECT_EQ(
        askedNames(),
        "CG_LOGIN_REQ CL_LISTPLAYER_REQ CL_SELECTPLAYER_REQ CA_QUERYCLIENTCUSTOMDATA_REQ CA_QUERYCLIENTCUSTOMDATA_REQ "
        "CA_QUERYCLIENTCUSTOMDATA_REQ CA_QUERYCLIENTCUSTOMDATA_REQ CM_QUERYMAILCOUNT_REQ CG_JOINTOWN_NTF "
        "CZ_HOWFFLOADED_REQ CZ_LOADCRAFTSTATUS_REQ CZ_LOADPLAYERFUND_REQ CZ_LOADPRODUCELINE_REQ "
        "CZ_LOADPLAYERCAPSULE_REQ CZ_LOADCAPSULEFORMATION_REQ CZ_LOADFORMATIONTACTICS_REQ CZ_LOADCAPSULEFORMATION_REQ "
        "CZ_LOADFORMATIONTACTICS_REQ CZ_LOADACHIEVEMENTSTATUS_REQ CZ_LOADCOOLDOWNSTATUS_REQ ");
    // The password itself is not sent. The 32 digits are the same that createAccount() sends for
    // it.
    EXPECT_EQ(lastPayload(CG_LOGIN_REQ), "\0alice\0"
                                         "5ebe2294ecd0e0f08eab7690d2a6ee69\0\0"s);
    EXPECT_EQ(lastPayload(CL_SELECTPLAYER_REQ), "\x09\0\0\0"s);
    std::string customKeys;
    for (const practice::Request& request : server.requests())
        if (request.number == CA_QUERYCLIENTCUSTOMDATA_REQ)
            customKeys += request.payload;
    // Keys 1 and 2 are asked for though the table lacks them, then 5 and 7 in rising order, not in
    // that of the table. Key 6 is left out, as it is not committed to the server.
    EXPECT_EQ(customKeys, "\1\x09\0\0\0\1\1\x09\0\0\0\2\1\x09\0\0\0\5\1\x09\0\0\0\7"s);
    // Formations are loaded in rising order too, each with two requests, so 3 comes last although
    // the table names it first.
    EXPECT_EQ(lastPayload(CZ_LOADFORMATIONTACTICS_REQ), "\3\0\0\0"s);

    EXPECT_TRUE(session.isLoginLoadingComplete());
    EXPECT_EQ(session.getAccountID(), 7);
    EXPECT_EQ(session.getPlayerID(), 9);
    EXPECT_EQ(session.getPlayerNickName(), "Al");
    EXPECT_EQ(outerCalls(), "account(7,alice,9,Al,,<default>) ");

    ASSERT_TRUE(ClientCustoms_Set::getInstance().getLoadedCustomData(7));
    initGameAreas(); // for the next connection
    EXPECT_FALSE(session.isPreparedForCollectUpdate());
    EXPECT_EQ(session.getAccountID(), -1);
    EXPECT_EQ(session.getPlayerNickName(), "");
    EXPECT_FALSE(ClientCustoms_Set::getInstance().getLoadedCustomData(7));
    // initGameAreas() clears the account and the nickname but not the list of players, so one can
    // be selected without asking for the list again.
    session.selectRoleEnterGame(); // the players stay known
    EXPECT_EQ(requests().at(0).number, CL_SELECTPLAYER_REQ);

    std::string traces = logged();
    for (const char* line :
         {"GC_LOGIN_ACK,code=0\n", "P_LC_ListPlayer_Ack,code=0  num=1\n", "P_LC_SelectPlayer_Ack,code=0\n",
          "P_GC_PlayerBaseInfo_Ntf\n", "P_GC_JoinTownResult_Ntf,code=0\n", "P_ZC_HowffLoaded_Ack,code=0\n"}) {
        const std::size_t place = traces.find(line);
        ASSERT_NE(place, traces.npos) << line;
        // Cutting off what comes before the found line makes the loop check the order of the
        // lines, not just that they are there.
        traces.erase(0, place);
    }
}

TEST_F(LoginTest, remembersThePasswordOnlySealed) {
    engine::Store store(scratch / "store");
    connect();
    session.accountLogin("alice", "wrong");
    EXPECT_EQ(events(), "EvFailedLogin() ");
    EXPECT_EQ(session.getLastErrorString(), "error_proto_userpass");
    EXPECT_EQ(askedNames(), "CG_LOGIN_REQ ");
    // Account and password are remembered only after the server has accepted them.
    EXPECT_EQ(session.getRememberedAccount() + session.getRememberedPassword(), "");

    session.accountLogin("alice", "secret");
    EXPECT_EQ(events(), inTheGame);
    EXPECT_EQ(session.getRememberedAccount(), "alice");
    EXPECT_EQ(session.getRememberedPassword(), "secret");
    const std::string stored = scratch.read("store");
    EXPECT_NE(stored.find("alice"), stored.npos);
    EXPECT_EQ(stored.find("secret"), stored.npos);

    struct stat key;
    // The key lies in a file of its own that only its owner may read and write.
    ASSERT_EQ(stat((scratch / "storage.key").c_str(), &key), 0);
    EXPECT_EQ(key.st_mode & 0777, 0600u);

    std::string forged = store.text("password");
    // Flipping one bit of the sealed text must give an empty password, not a garbled one.
    forged.back() ^= 1;
    store.set("password", forged);
    EXPECT_EQ(session.getRememberedPassword(), "");

    const std::string before = Host::get().getStorageKey();
    // A second host on the same directory must read the same key, or passwords sealed before a
    // restart could not be opened.
    EXPECT_EQ(DesktopHost("", scratch.path).getStorageKey(), before); // after a restart
}

TEST_F(LoginTest, asksForAPlayerWhenThereIsNone) {
    connect();
    session.accountLogin("bob", "secret");
    EXPECT_EQ(events(), "EvCreatePlayer() ");
    // With an empty list this sends nothing: the requests below hold just one CL_SELECTPLAYER_REQ,
    // which follows the creation.
    session.selectRoleEnterGame(); // there is nobody to select
    session.createPlayer_Req("New", 0);
    EXPECT_EQ(events(), inTheGame);
    EXPECT_EQ(askedNames(),
              "CG_LOGIN_REQ CL_LISTPLAYER_REQ CL_CREATEPLAYER_REQ CL_SELECTPLAYER_REQ CA_QUERYCLIENTCUSTOMDATA_REQ "
              "CA_QUERYCLIENTCUSTOMDATA_REQ CM_QUERYMAILCOUNT_REQ CG_JOINTOWN_NTF CZ_HOWFFLOADED_REQ "
              "CZ_LOADCRAFTSTATUS_REQ CZ_LOADPLAYERFUND_REQ CZ_LOADPRODUCELINE_REQ CZ_LOADPLAYERCAPSULE_REQ "
              "CZ_LOADACHIEVEMENTSTATUS_REQ CZ_LOADCOOLDOWNSTATUS_REQ ");
    // The name with its closing zero, then the second argument as one byte.
    EXPECT_EQ(lastPayload(CL_CREATEPLAYER_REQ), "New\0\0"s);
    EXPECT_EQ(session.getPlayerNickName(), "New");

    // The two bytes are the result code, low byte first: 0x21 is 33.
    say(LC_CREATEPLAYER_ACK, "\x21\0"s); // the name is taken
    EXPECT_EQ(events(), "EvFailedCreatePlayer() ");
    EXPECT_EQ(session.getLastErrorString(), "error_proto_duplicate");

    session.createAccount("emma", "secret");
    EXPECT_EQ(events(), "EvCreateAccountSuccess(true) ");
    session.accountLogin("emma", "secret");
    EXPECT_EQ(events(), "EvCreatePlayer() ");
    EXPECT_EQ(session.getPlayerNickName(), "") << "that was bob's";
}

TEST_F(LoginTest, tellsWhyTheConnectionEnded) {
    connect();
    session.accountLogin("alice", "secret");
    EXPECT_EQ(events(), inTheGame);
    server.hangUp();
    EXPECT_EQ(events(), "EvServiceOffline() ");
    EXPECT_EQ(session.getLastErrorString(), "error_kelm_remote");
    EXPECT_FALSE(session.isPreparedForCollectUpdate());

    connect();
    outerCalls();
    session.accountLogin("carol", "secret");
    EXPECT_EQ(events(), "EvServiceOffline() "); // the town refuses her
    EXPECT_EQ(session.getLastErrorString(), "error_proto_town");
    EXPECT_FALSE(session.getLoginServerKey());
    // The account is announced before the town refuses, and must be withdrawn again with -1.
    EXPECT_EQ(outerCalls(), "account(9,carol,11,carol,,<default>) account(-1,,-1,,,) ");

    connect();
    outerCalls();
    requests();
    server.setAnswersPings(false);
    session.accountLogin("dora", "secret");
    EXPECT_EQ(askedNames(), "CG_LOGIN_REQ CL_LISTPLAYER_REQ ");
    const i64 now = Kelm::Clock::getMilliseconds();
    const std::size_t before = server.requests().size();
    for (const std::size_t pings : {1, 2, 3}) {
        // The clock stands at 31, 41 and 51 seconds in turn, and each step brings one more ping.
        // Waiting for each request keeps a jump from skipping one.
        Kelm::Clock::freeze(now + i64(21 + 10 * pings) * 1000);
        passUntil([&] { return server.requests().size() >= before + pings; });
    }
    // At 61 seconds, with three pings unanswered, the client gives up without sending a fourth.
    Kelm::Clock::freeze(now + 61'000);
    passUntil([] { return !NetMessage::getInstance().isConnected(); });
    EXPECT_EQ(heard(), "EvServiceOffline() ");
    EXPECT_EQ(session.getLastErrorString(), "error_kelm_pingtimeout");
    EXPECT_EQ(server.requests().size(), before + 3);
    EXPECT_EQ(server.requests().back().number, Kelm::CommandFactory::SYS_PING_REQ);
    EXPECT_EQ(outerCalls(), "account(-1,,-1,,,) ");
    // Puts the time back, so that the next connection does not start a minute ahead.
    Kelm::Clock::freeze(now);

    connect();
    // The client asked to leave, so the server's hanging up is put down to the logout and not to
    // the remote side as above.
    session.tryLogoutAccountFromServer();
    server.hangUp();
    EXPECT_EQ(events(), "EvServiceOffline() ");
    EXPECT_EQ(session.getLastErrorString(), "error_custom_logout");
    const std::string lines = logged();
    EXPECT_EQ(lines.find("Service Offline with errno -500003"), lines.npos);
    EXPECT_NE(lines.find("Service Offline with errno -3\n"), lines.npos);
}

TEST_F(LoginTest, returnsToTheSameServer) {
    session.clearLoginServerKey();
    session.connectOrReturnLogin();
    EXPECT_EQ(heard(), "EvReturnLogin() ") << "no server is chosen";
    outerCalls();
    connect();
    EXPECT_EQ(outerCalls(), "patchCheck ");
    const int before = server.connections();
    session.returnReLogin();
    frames();
    // Returning to the login checks for patches once more, as choosing a server did.
    EXPECT_EQ(outerCalls(), "patchCheck ");
    // The chosen server outlives this reset, so the session reconnects without another choice or
    // patch check.
    initGameAreas();
    session.connectOrReturnLogin();
    passUntil([&] { return server.connections() > before && NetMessage::getInstance().isConnected(); });
    EXPECT_EQ(heard(), "EvServerConnect() ");
    EXPECT_EQ(outerCalls(), "");
}

TEST_F(LoginTest, registersAccounts) {
    connect();
    session.createAccount("emma", "secret");
    EXPECT_EQ(events(), "EvCreateAccountSuccess(true) ");
    EXPECT_EQ(lastPayload(CG_REGISTERACCOUNT_REQ), "emma\0\0"
                                                   "5ebe2294ecd0e0f08eab7690d2a6ee69\0\0"s);
    EXPECT_EQ(session.getRememberedAccount() + ":" + session.getRememberedPassword(), "emma:secret");
    session.createAccount("emma", "other");
    EXPECT_EQ(events(), "EvCreateAccountSuccess(false) ");
    EXPECT_EQ(session.getLastErrorString(), "error_proto_duplicate");
    // A refused registration must not replace the password that works.
    EXPECT_EQ(session.getRememberedPassword(), "secret");
}

TEST_F(LoginTest, cutsNamesThatAreTooLong) {
    connect();
    const std::string account(128, 'a'), nickname(46, 'n');
    session.createAccount(account + "more", "secret");
    EXPECT_EQ(events(), "EvCreateAccountSuccess(true) ");
    EXPECT_EQ(session.getRememberedAccount(), account) << "as it was sent";
    // Both long names are cut to the same 128 characters, so this logs in to the account created
    // above.
    session.accountLogin(account + "other", "secret");
    EXPECT_EQ(events(), "EvCreatePlayer() ");
    EXPECT_EQ(session.getRememberedAccount(), account);

    // 46 + 3 is one byte over the limit of 48. The cut drops the whole character, as half of one
    // would be invalid UTF-8.
    session.createPlayer_Req(nickname + "€", 0); // two of its three bytes would fit
    EXPECT_EQ(events(), inTheGame);
    EXPECT_EQ(lastPayload(CL_CREATEPLAYER_REQ), nickname + "\0\0"s);
}

TEST_F(LoginTest, signsInThroughTheApplication) {
    connect();
    outerCalls();
    // A sign needs both code 0 and a user. The first call lacks the user, the second brings code
    // 25, and neither leaves anything in the cache.
    EXPECT_FALSE(session.setLoginSignCompleted(0, "m", "", "third", "serial", "code"));
    EXPECT_EQ(session.getLastErrorString(), "error_custom_signsdk");
    EXPECT_FALSE(session.setLoginSignCompleted(25, "m", "user", "third", "serial", "code"));
    EXPECT_EQ(session.getCachedSignedID(), "");

    EXPECT_TRUE(session.setLoginSignCompleted(0, "", "user", "third", "serial", "c0de"));
    // Copied before the key is cleared, to choose the same server again below.
    const std::string key = *session.getLoginServerKey();
    session.clearLoginServerKey();
    session.tryLoginByCachedSign(); // to no server
    session.accountLogin("alice", "secret");
    EXPECT_EQ(events(), inTheGame);
    // rfind() gives the last place of the name, so 0 means that the cached sign without a server
    // has sent no login of its own.
    EXPECT_EQ(askedNames().rfind("CG_LOGIN_REQ "), 0u) << "only once";
    EXPECT_EQ(session.getRememberedAccount(), "") << "while somebody is signed in";
    EXPECT_EQ(outerCalls(), "") << "without a server";
    session.doConnectServerWithKey(key);

    session.tryLoginByCachedSign();
    EXPECT_EQ(events(), "EvFailedLogin() "); // nobody knows this user
    // The account is put together from the user and the third party's name, followed by the serial
    // and the code. The first byte is 2, where a login by password has 0.
    EXPECT_EQ(lastPayload(CG_LOGIN_REQ), "\2#own#user#third\0serial\0c0de\0\0"s);
    const std::string lines = logged();
    // The log names the user but masks code and serial.
    EXPECT_NE(lines.find("Cached sign[id:user;code:***;serial:***] failed\n"), lines.npos);
    EXPECT_NE(lines.find("Login Failed with errno 12\n"), lines.npos);

    // A refused sign is dropped from the cache, so the second try ends before any login and stops
    // the connection.
    session.tryLoginByCachedSign(); // the refused sign is gone
    EXPECT_EQ(events(), "EvServiceOffline() ");
    EXPECT_EQ(session.getLastErrorString(), "error_custom_invalid_sign");
    EXPECT_FALSE(NetMessage::getInstance().isRunning());

    EXPECT_TRUE(session.setLoginSignCompleted(0, "m", "user", "third", "serial", "secret"));
    connect();
    session.tryLoginByCachedSign();
    EXPECT_EQ(events(), "EvCreatePlayer() ");
    EXPECT_EQ(session.getRememberedAccount(), "");
    outerCalls();
    session.clearLoginSignCache();
    // The second call finds no sign and must not sign out again.
    session.clearLoginSignCache();
    EXPECT_EQ(outerCalls(), "signOut ");
}

TEST_F(LoginTest, keepsTheServersTimeAndRegion) {
    connect();
    Kelm::Clock::freeze(5'000'900);
    session.accountLogin("alice", "secret");
    requests();
    const std::string firstLogin = engine::Store::get().text("originate-time");
    EXPECT_EQ(firstLogin.size(), 19u);

    // After the name and one more byte come the server's time and the last login, low byte first:
    // 00 f1 53 65 is 0x6553f100, or 1'700'000'000.
    say(GC_PLAYERBASEINFO_NTF, "Al\0\0\0\xf1\x53\x65\xf0\xc9\x53\x65"s);
    EXPECT_EQ(session.getLastLoginTime(), 1'699'990'000);
    EXPECT_EQ(session.getCurTime(), 1'700'000'000);
    EXPECT_EQ(engine::Store::get().text("originate-time"), firstLogin);
    Kelm::Clock::freeze(5'002'899);
    // 5'002'899 - 5'000'900 is 1'999 milliseconds, which counts as one whole second.
    EXPECT_EQ(session.getCurTime(), 1'700'000'001);
    Kelm::Clock::changeDate(4'000'000);
    EXPECT_EQ(session.getCurTime(), 1'700'000'001) << "the player has set the device's clock back";
    say(GC_PLAYERBASEINFO_NTF, "Al\0\0\xff\xff\xff\x7f\0\0\0\0"s);
    EXPECT_EQ(session.getLastLoginTime(), 0);
    Kelm::Clock::freeze(4'001'500);
    // The server's time is already the largest 32-bit value, so the 1.5 seconds since then must
    // not make it overflow.
    EXPECT_EQ(session.getCurTime(), 0x7fffffff);

    say(GC_LOGINREGION_NTF, "\2\x2a\0\0\0\0\0\0\0"s); // a region, but no town
    // The short message is logged as a parse error and leaves the town at 0. The full one below,
    // with its ninth byte, sets it to 0x2b, or 43.
    say(GC_LOGINREGION_NTF, "\1\x2b\0\0\0\0\0\0"s);   // a byte is missing
    say(LC_LOGINQUEUE_NTF, "\0\0\0\0\0\0\0\0"s);
    EXPECT_EQ(session.getCurTown(), 0);
    const std::string lines = logged();
    EXPECT_NE(lines.find("Parse Message:Message[367]"), lines.npos);
    EXPECT_NE(lines.find("P_LC_LoginQueue_Ntf"), lines.npos);
    say(GC_LOGINREGION_NTF, "\1\x2b\0\0\0\0\0\0\0"s);
    EXPECT_EQ(session.getCurTown(), 43);
}

TEST_F(LoginTest, knowsNoAccountForAPlayerOfAnother) {
    connect();
    session.accountLogin("alice", "secret");
    EXPECT_EQ(events(), inTheGame);
    outerCalls();
    // The answer names account 8 and player 10, while alice is account 7. The player is taken, but
    // the account becomes unknown and the application is told nothing.
    say(LC_SELECTPLAYER_ACK, "\0\0\x08\0\0\0\x0a\0\0\0"s);
    say(GC_PLAYERBASEINFO_NTF, "Al\0\0\0\xf1\x53\x65\xf0\xc9\x53\x65"s);
    EXPECT_EQ(session.getLastLoginTime(), 1'699'990'000);
    EXPECT_EQ(session.getPlayerID(), 10);
    EXPECT_EQ(session.getAccountID(), -1);
    EXPECT_EQ(outerCalls(), "");
}

TEST_F(LoginTest, entersAHomeBaseThatFailedToLoad) {
    // Code 1 reports a failure, yet the game is entered as after a success.
    say(ZC_HOWFFLOADED_ACK, "\1\0"s);
    EXPECT_EQ(events(), inTheGame);
}

TEST_F(LoginTest, passesCustomEventsOn) {
    session.processLoginCustomEvent(5, {Kelm::TinyBinary("a")}, {{"who", Kelm::TinyBinary("Ann")}});
    EXPECT_EQ(heard(), "EvLoginCustomEventId(5) ");
    EXPECT_EQ(session.getLoginCustomEventParams(), std::vector{Kelm::TinyBinary("a")});
}

TEST(ErrorString, namesEveryCode) {
    // Several codes may share a name, as -2 and -9 do. A code without a name yields a text with
    // its number, so it can still be told from others.
    const std::pair<int, const char*> cases[] = {
        {0, "result_success"},       {-2, "error_kelm_remote"},           {-9, "error_kelm_remote"},
        {-17, "error_kelm_timeout"}, {87, "error_proto_unregister"},      {-500'001, "error_custom_system_release"},
        {25, "unknown_error_25"},    {-500'111, "unknown_error_-500111"},
    };
    for (const auto& [code, text] : cases)
        EXPECT_EQ(Login_Set::getErrorString(code), text);
}

}
