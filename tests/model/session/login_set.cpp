#include "model/model_test.h"

#include <sys/stat.h>

namespace {

class LoginTest : public ModelTest {};

TEST_F(LoginTest, leadsFromTheLoginScreenIntoTheGame) {
    ClientCustomKeyInfoReader::getInstance().initialFrom(Kelm::writeTable<Config::ClientCustomKeyInfo>(
        {{.customKey = 7, .commitToServer = 1}, {.customKey = 5, .commitToServer = 1}, {.customKey = 6}}));
    FormationTypeInfoReader::getInstance().initialFrom(
        Kelm::writeTable<Config::FormationTypeInfo>({{.formationTypeId = 3}, {.formationTypeId = 2}}));

    connect();
    EXPECT_FALSE(login.isPreparedForCollectUpdate());
    login.accountLogin("alice", "secret");
    expectEvents("SucceedEnterGame;SucceedLoadData;");
    EXPECT_EQ(requestsUntil(511), "324 396 316 456 456 456 456 79 357 374 398 326 412 425 444 165 444 165 436 511 ");
    EXPECT_EQ(lastPayload(324), "\0alice\0"
                                "5ebe2294ecd0e0f08eab7690d2a6ee69\0\0"s);
    EXPECT_EQ(lastPayload(316), "\x09\0\0\0"s);
    std::string customKeys;
    for (const practice::Request& request : server.requests())
        if (request.number == 456)
            customKeys += request.payload;
    EXPECT_EQ(customKeys, "\1\x09\0\0\0\1\1\x09\0\0\0\2\1\x09\0\0\0\5\1\x09\0\0\0\7"s);
    EXPECT_EQ(lastPayload(165), "\3\0\0\0"s);

    EXPECT_TRUE(login.isLoginLoadingComplete());
    EXPECT_EQ(login.getAccountID(), 7);
    EXPECT_EQ(login.getPlayerID(), 9);
    EXPECT_EQ(login.getPlayerNickName(), "Al");
    EXPECT_EQ(application.calls, "7,alice,9,Al,,<default>;");

    ASSERT_TRUE(passUntil([] { return ClientCustoms_Set::getInstance().getLoadedCustomData(7); }));
    initGameAreas(); // for the next connection
    EXPECT_FALSE(login.isPreparedForCollectUpdate());
    EXPECT_EQ(login.getAccountID(), -1);
    EXPECT_EQ(login.getPlayerNickName(), "");
    EXPECT_FALSE(ClientCustoms_Set::getInstance().getLoadedCustomData(7));
    login.selectRoleEnterGame(); // the players stay known
    EXPECT_EQ(requestsUntil(316).substr(0, 12), "324 396 316 ");

    std::string traces = logText();
    for (const char* line :
         {"GC_LOGIN_ACK,code=0\r\n", "P_LC_ListPlayer_Ack,code=0  num=1\r\n", "P_LC_SelectPlayer_Ack,code=0\r\n",
          "P_GC_PlayerBaseInfo_Ntf\r\n", "P_GC_JoinTownResult_Ntf,code=0\r\n", "P_ZC_HowffLoaded_Ack,code=0\r\n"}) {
        const std::size_t place = traces.find(line);
        ASSERT_NE(place, traces.npos) << line;
        traces.erase(0, place);
    }
}

TEST_F(LoginTest, remembersThePasswordOnlySealed) {
    connect();
    login.accountLogin("alice", "wrong");
    expectEvents("FailedLogin;");
    EXPECT_EQ(login.getLastErrorString(), "error_proto_userpass");
    EXPECT_EQ(requestsUntil(324), "324 ");
    EXPECT_EQ(login.getRememberedAccount() + login.getRememberedPassword(), "");

    login.accountLogin("alice", "secret");
    expectEvents("SucceedEnterGame;SucceedLoadData;");
    EXPECT_EQ(login.getRememberedAccount(), "alice");
    EXPECT_EQ(login.getRememberedPassword(), "secret");
    const std::string stored = folder.read("store");
    EXPECT_NE(stored.find("alice"), stored.npos);
    EXPECT_EQ(stored.find("secret"), stored.npos);

    struct stat key;
    ASSERT_EQ(stat((folder / "storage.key").c_str(), &key), 0);
    EXPECT_EQ(key.st_mode & 0777, 0600u);

    std::string forged = store.text("password");
    forged.back() ^= 1;
    store.set("password", forged);
    EXPECT_EQ(login.getRememberedPassword(), "");

    const std::string before = application.getStorageKey();
    EXPECT_EQ(DesktopHost("", folder.path).getStorageKey(), before); // after a restart
}

TEST_F(LoginTest, asksForAPlayerWhenThereIsNone) {
    connect();
    login.accountLogin("bob", "secret");
    expectEvents("CreatePlayer;");
    login.selectRoleEnterGame(); // there is nobody to select
    login.createPlayer_Req("New", 0);
    expectEvents("SucceedEnterGame;SucceedLoadData;");
    EXPECT_EQ(requestsUntil(511), "324 396 313 316 456 456 79 357 374 398 326 412 425 436 511 ");
    EXPECT_EQ(lastPayload(313), "New\0\0"s);
    EXPECT_EQ(login.getPlayerNickName(), "New");

    server.send(325, "\x21\0"s); // the name is taken
    expectEvents("FailedCreatePlayer;");
    EXPECT_EQ(login.getLastErrorString(), "error_proto_duplicate");

    login.createAccount("emma", "secret");
    expectEvents("CreateAccountSuccess(true);");
    login.accountLogin("emma", "secret");
    expectEvents("CreatePlayer;");
    EXPECT_EQ(login.getPlayerNickName(), "") << "that was bob's";
}

TEST_F(LoginTest, tellsWhyTheConnectionEnded) {
    connect();
    login.accountLogin("alice", "secret");
    expectEvents("SucceedEnterGame;SucceedLoadData;");
    server.hangUp();
    expectEvents("ServiceOffline;");
    EXPECT_EQ(login.getLastErrorString(), "error_kelm_remote");
    EXPECT_FALSE(login.isPreparedForCollectUpdate());

    connect();
    login.accountLogin("carol", "secret");
    expectEvents("ServiceOffline;"); // the town refuses her
    EXPECT_EQ(login.getLastErrorString(), "error_proto_town");
    EXPECT_FALSE(login.getLoginServerKey());

    connect();
    server.setAnswersPings(false);
    login.accountLogin("dora", "secret");
    requestsUntil(396);
    const i64 now = Kelm::Clock::getMilliseconds();
    for (const int silence : {31, 41, 51}) {
        const std::size_t before = server.requests().size();
        Kelm::Clock::freeze(now + silence * 1000);
        passUntil([&] { return server.requests().size() > before; });
    }
    Kelm::Clock::freeze(now + 61'000);
    expectEvents("ServiceOffline;");
    EXPECT_EQ(login.getLastErrorString(), "error_kelm_pingtimeout");
    const std::string numbers = requestsUntil(0xFFFA);
    EXPECT_TRUE(numbers.ends_with(" 324 396 65530 65530 65530 ")) << numbers;
    EXPECT_EQ(application.calls.substr(application.calls.size() - 20), ";-1,,-1,,,;-1,,-1,,,;"s.substr(1));
    Kelm::Clock::unfreeze();

    connect();
    login.tryLogoutAccountFromServer();
    server.hangUp();
    expectEvents("ServiceOffline;");
    EXPECT_EQ(login.getLastErrorString(), "error_custom_logout");
    EXPECT_EQ(logText().find("Service Offline with errno -500003"), std::string::npos);
    EXPECT_NE(logText().find("Service Offline with errno -3\r\n"), std::string::npos);
}

TEST_F(LoginTest, returnsToTheSameServer) {
    login.connectOrReturnLogin();
    expectEvents("ReturnLogin;"); // no server is chosen
    connect();
    EXPECT_EQ(host.patchChecks, 1);
    login.returnReLogin();
    EXPECT_TRUE(passUntil([&] { return host.patchChecks == 2; }));
    initGameAreas();
    login.connectOrReturnLogin();
    expectEvents("ServerConnect;");
    EXPECT_TRUE(passUntil([&] { return server.connections() == 2; }));
    EXPECT_EQ(host.patchChecks, 2);
}

TEST_F(LoginTest, registersAccounts) {
    connect();
    login.createAccount("emma", "secret");
    expectEvents("CreateAccountSuccess(true);");
    EXPECT_EQ(lastPayload(141), "emma\0\0"
                                "5ebe2294ecd0e0f08eab7690d2a6ee69\0\0"s);
    EXPECT_EQ(login.getRememberedAccount() + ":" + login.getRememberedPassword(), "emma:secret");
    login.createAccount("emma", "other");
    expectEvents("CreateAccountSuccess(false);");
    EXPECT_EQ(login.getLastErrorString(), "error_proto_duplicate");
    EXPECT_EQ(login.getRememberedPassword(), "secret");
}

TEST_F(LoginTest, cutsNamesThatAreTooLong) {
    connect();
    const std::string account(128, 'a'), nickname(46, 'n');
    login.createAccount(account + "more", "secret");
    expectEvents("CreateAccountSuccess(true);");
    EXPECT_EQ(login.getRememberedAccount(), account) << "as it was sent";
    login.accountLogin(account + "other", "secret");
    expectEvents("CreatePlayer;");
    EXPECT_EQ(login.getRememberedAccount(), account);

    login.createPlayer_Req(nickname + "€", 0); // two of its three bytes would fit
    expectEvents("SucceedEnterGame;SucceedLoadData;");
    EXPECT_EQ(lastPayload(313), nickname + "\0\0"s);
}

TEST_F(LoginTest, signsInThroughTheApplication) {
    connect();
    EXPECT_FALSE(login.setLoginSignCompleted(0, "m", "", "third", "serial", "code"));
    EXPECT_EQ(login.getLastErrorString(), "error_custom_signsdk");
    EXPECT_FALSE(login.setLoginSignCompleted(25, "m", "user", "third", "serial", "code"));
    EXPECT_EQ(login.getCachedSignedID(), "");

    EXPECT_TRUE(login.setLoginSignCompleted(0, "", "user", "third", "serial", "c0de"));
    const std::string key = *login.getLoginServerKey();
    login.clearLoginServerKey();
    login.tryLoginByCachedSign(); // to no server
    login.accountLogin("alice", "secret");
    expectEvents("SucceedEnterGame;SucceedLoadData;");
    EXPECT_EQ(requestsUntil(511).find("324 324"), std::string::npos);
    EXPECT_EQ(login.getRememberedAccount(), "") << "while somebody is signed in";
    EXPECT_EQ(application.calls, "") << "without a server";
    login.doConnectServerWithKey(key);

    login.tryLoginByCachedSign();
    expectEvents("FailedLogin;"); // nobody knows this user
    EXPECT_EQ(lastPayload(324), "\2#own#user#third\0serial\0c0de\0\0"s);
    const std::string lines = logText();
    EXPECT_NE(lines.find("Cached sign[id:user;code:***;serial:***] failed\r\n"), lines.npos);
    EXPECT_NE(lines.find("Login Failed with errno 12\r\n"), lines.npos);

    login.tryLoginByCachedSign(); // the refused sign is gone
    expectEvents("ServiceOffline;");
    EXPECT_EQ(login.getLastErrorString(), "error_custom_invalid_sign");
    EXPECT_FALSE(gateway.isRunning());

    EXPECT_TRUE(login.setLoginSignCompleted(0, "m", "user", "third", "serial", "secret"));
    connect();
    login.tryLoginByCachedSign();
    expectEvents("CreatePlayer;");
    EXPECT_EQ(login.getRememberedAccount(), "");
    application.calls.clear();
    login.clearLoginSignCache();
    login.clearLoginSignCache();
    EXPECT_EQ(application.calls, "signOut;");
}

TEST_F(LoginTest, keepsTheServersTimeAndRegion) {
    connect();
    Kelm::Clock::freeze(5'000'900);
    login.accountLogin("alice", "secret");
    requestsUntil(511);
    const std::string firstLogin = store.text("originate-time");
    EXPECT_EQ(firstLogin.size(), 19u);

    server.send(362, "Al\0\0\0\xf1\x53\x65\xf0\xc9\x53\x65"s);
    passUntil([&] { return login.getLastLoginTime() == 1699990000; });
    EXPECT_EQ(login.getCurTime(), 1'700'000'000);
    EXPECT_EQ(store.text("originate-time"), firstLogin);
    Kelm::Clock::freeze(5'002'899);
    EXPECT_EQ(login.getCurTime(), 1'700'000'001);
    Kelm::Clock::changeDate(4'000'000);
    EXPECT_EQ(login.getCurTime(), 1'700'000'001) << "the player has set the device's clock back";
    server.send(362, "Al\0\0\xff\xff\xff\x7f\0\0\0\0"s);
    passUntil([&] { return login.getLastLoginTime() == 0; });
    Kelm::Clock::freeze(4'001'500);
    EXPECT_EQ(login.getCurTime(), 0x7fffffff);

    server.send(367, "\2\x2a\0\0\0\0\0\0\0"s); // a region, but no town
    server.send(367, "\1\x2b\0\0\0\0\0\0"s);   // a byte is missing
    server.send(337, "\0\0\0\0\0\0\0\0"s);
    passUntil([&] { return logText().find("P_LC_LoginQueue_Ntf") != std::string::npos; });
    EXPECT_EQ(login.getCurTown(), 0);
    EXPECT_NE(logText().find("Parse Message:Message[367]"), std::string::npos);
    server.send(367, "\1\x2b\0\0\0\0\0\0\0"s);
    EXPECT_TRUE(passUntil([&] { return login.getCurTown() == 43; }));
}

TEST_F(LoginTest, knowsNoAccountForAPlayerOfAnother) {
    connect();
    login.accountLogin("alice", "secret");
    expectEvents("SucceedEnterGame;SucceedLoadData;");
    application.calls.clear();
    server.send(312, "\0\0\x08\0\0\0\x0a\0\0\0"s);
    server.send(362, "Al\0\0\0\xf1\x53\x65\xf0\xc9\x53\x65"s);
    passUntil([&] { return login.getLastLoginTime() == 1699990000; });
    EXPECT_EQ(login.getPlayerID(), 10);
    EXPECT_EQ(login.getAccountID(), -1);
    EXPECT_EQ(application.calls, "");
}

TEST_F(LoginTest, entersAHomeBaseThatFailedToLoad) {
    connect();
    server.send(371, "\1\0"s);
    expectEvents("SucceedEnterGame;SucceedLoadData;");
}

TEST_F(LoginTest, passesCustomEventsOn) {
    login.processLoginCustomEvent(5, {Kelm::TinyBinary("a")}, {{"who", Kelm::TinyBinary("Ann")}});
    EXPECT_EQ(events(), "LoginCustomEventId(5);");
    EXPECT_EQ(login.getLoginCustomEventParams(), std::vector{Kelm::TinyBinary("a")});
}

TEST(ErrorString, namesEveryCode) {
    const std::pair<int, const char*> cases[] = {
        {0, "result_success"},       {-2, "error_kelm_remote"},           {-9, "error_kelm_remote"},
        {-17, "error_kelm_timeout"}, {87, "error_proto_unregister"},      {-500'001, "error_custom_system_release"},
        {25, "unknown_error_25"},    {-500'111, "unknown_error_-500111"},
    };
    for (const auto& [code, text] : cases)
        EXPECT_EQ(Login_Set::getErrorString(code), text);
}

}
