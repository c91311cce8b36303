// The scripts lead a player into the game, against the practice gateway.
#include "model/model_test.h"
#include "scriptapi/functions.h"

#include "script/functions.h"

namespace {

struct WithFunctions { // before the spaces open
    WithFunctions() { setScriptFunctions(gameScriptFunctions()); }
};
class LoginByScript : WithFunctions, public ModelTest {
protected:
    static VeskSpace& script() {
        return *CLuaController::getGlobalControler().GetPrimSpace_BySpaceType(VESK_SPACETYPE::login);
    }
    std::string value(const std::string& expression) { return ScriptTest::value(script(), expression); }
};

TEST_F(LoginByScript, LeadsIntoTheGameAndOut) {
    EXPECT_EQ(value("GetCurrentAccountID() .. GetAccount() .. GetPassword() .. GetCurrentServerLoginKey()"), "-1");
    script().runBuf("ConnectServerByKey('t')");
    EXPECT_EQ(value("GetCurrentServerLoginKey()"), "t");
    script().runBuf("ConnectServerByKey('')");
    EXPECT_EQ(login.getLoginServerKey(), "") << "without a key, not back to the login screen";
    EXPECT_EQ(host.patchChecks, 2);
    connect();
    script().runBuf("AccountLogin('alice', 'wrong')");
    expectEvents("FailedLogin;");
    EXPECT_EQ(value("GetLastErrorString()"), "error_proto_userpass");
    script().runBuf("AccountLogin('alice', 'secret')");
    expectEvents("SucceedEnterGame;SucceedLoadData;");
    requestsUntil(511);
    EXPECT_EQ(value("GetCurPlayerName() .. GetCurrentPlayerID() .. GetAccount() .. GetPassword()"), "Al9alicesecret");

    script().runBuf("SendMessageToLogin(5, {'a', 'b'})");
    expectEvents("LoginCustomEventId(5);");
    EXPECT_EQ(value("table.concat(GetLoginCustomEventParams(), ',')"), "a,b");

    script().runBuf("ManualDisconnection(-500001) ManualDisconnection(-500002)");
    expectEvents("ServiceOffline;");
    EXPECT_EQ(value("GetLastErrorString()"), login.getErrorString(-500'001));
}

TEST_F(LoginByScript, KeepsDataOnTheServer) {
    ClientCustomKeyInfoReader::getInstance().initialFrom(
        Kelm::writeTable<Config::ClientCustomKeyInfo>({{.customKey = 7, .commitToServer = 1}}));
    connect();
    EXPECT_EQ(value("#GetAssistantCustomData(7, 3)"), "0");
    script().runBuf("SetAssistantCustomData(7, 3, {'x'})");
    EXPECT_EQ(value("#GetAssistantCustomData(7, 3)"), "0") << "nothing is loaded";

    script().runBuf("AccountLogin('alice', 'secret')");
    expectEvents("SucceedEnterGame;SucceedLoadData;");
    ASSERT_TRUE(passUntil([] { return ClientCustoms_Set::getInstance().getLoadedCustomData(7); }));
    script().runBuf("SetAssistantCustomData(7, 3, {'xyz'}) CommitAssistantCustomData(7)");
    EXPECT_EQ(value("GetAssistantCustomData(7, 3)[1]"), "xyz");
    requestsUntil(457);
    EXPECT_EQ(lastPayload(457), "\1\x09\0\0\0\7\x0c\0\1\0\0\0\3\0\1\3\0xyz"s);
    script().runBuf("SetAssistantCustomData(7, 3, {}) CommitAssistantCustomData(7)");
    EXPECT_EQ(value("#GetAssistantCustomData(7, 3)"), "0");
    EXPECT_TRUE(passUntil([&] { return lastPayload(457) == "\1\x09\0\0\0\7\4\0\0\0\0\0"s; })) << "no parameter is left";
}

TEST_F(LoginByScript, SignsInThroughTheApplication) {
    login.setLoginSignCompleted(0, "m", "user", "third", "serial", "secret");
    connect();
    script().runBuf("LoginBySignValidate(true)");
    expectEvents("CreatePlayer;");
    script().runBuf("CreatePlayer('Ann')");
    expectEvents("SucceedEnterGame;SucceedLoadData;");
    EXPECT_EQ(lastPayload(313), "Ann\0\0"s);
    EXPECT_EQ(value("getSignLoginUserId()"), "user");
    application.calls.clear();
    script().runBuf("LoginBySignValidate(false)"); // as somebody else
    EXPECT_EQ(application.calls, "signOut;");
    EXPECT_EQ(value("getSignLoginUserId()"), "");
}

TEST_F(LoginByScript, WritesToTheLogOnlyWhenAsked) {
    script().runBuf("CommonLog('one')");
    write("resources/login.conf", "PatchVersionUrl=u\nEnableCommonLog=1\n");
    EXPECT_TRUE(loadLoginConfig(false, true));
    script().runBuf("CommonLog('two')");
    EXPECT_EQ(logText().find("one\r\n"), std::string::npos);
    EXPECT_NE(logText().find("two\r\n"), std::string::npos);
}

}
