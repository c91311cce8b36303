// The scripts lead a player into the game, against the practice gateway.
#include "launch/login_config.h"
#include "model/session/session_test.h"
#include "net/net_message.h"
#include "tables/system.h"

namespace {

class LoginByScript : public SessionTest {
protected:
    void run(const std::string& chunk) { GameTest::run(login, chunk); }
    std::string value(const std::string& expression) { return GameTest::value(login, expression); }
};

TEST_F(LoginByScript, LeadsIntoTheGameAndOut) {
    NetMessage::getInstance().stopConnect();
    session.clearLoginServerKey();
    outerCalls();
    EXPECT_EQ(value("GetCurrentAccountID() .. GetAccount() .. GetPassword() .. GetCurrentServerLoginKey()"), "-1");
    run("ConnectServerByKey('t')");
    EXPECT_EQ(value("GetCurrentServerLoginKey()"), "t");
    run("ConnectServerByKey('')");
    EXPECT_EQ(session.getLoginServerKey(), "") << "without a key, not back to the login screen";
    EXPECT_EQ(outerCalls(), "patchCheck patchCheck ");
    connect();
    run("AccountLogin('alice', 'wrong')");
    EXPECT_EQ(events(), "EvFailedLogin() ");
    EXPECT_EQ(value("GetLastErrorString()"), "error_proto_userpass");
    run("AccountLogin('alice', 'secret')");
    EXPECT_EQ(events(), inTheGame);
    EXPECT_EQ(value("GetCurPlayerName() .. GetCurrentPlayerID() .. GetAccount() .. GetPassword()"), "Al9alicesecret");

    run("SendMessageToLogin(5, {'a', 'b'})");
    EXPECT_EQ(events(), "EvLoginCustomEventId(5) ");
    EXPECT_EQ(value("table.concat(GetLoginCustomEventParams(), ',')"), "a,b");

    run("ManualDisconnection(-500001) ManualDisconnection(-500002)");
    EXPECT_EQ(events(), "EvServiceOffline() ");
    EXPECT_EQ(value("GetLastErrorString()"), session.getErrorString(-500'001));
}

TEST_F(LoginByScript, KeepsDataOnTheServer) {
    load<ClientCustomKeyInfoReader>({{.customKey = 7, .commitToServer = 1}});
    EXPECT_EQ(value("#GetAssistantCustomData(7, 3)"), "0");
    run("SetAssistantCustomData(7, 3, {'x'})");
    EXPECT_EQ(value("#GetAssistantCustomData(7, 3)"), "0") << "nothing is loaded";

    run("AccountLogin('alice', 'secret')");
    EXPECT_EQ(events(), inTheGame);
    requests();
    run("SetAssistantCustomData(7, 3, {'xyz'}) CommitAssistantCustomData(7)");
    EXPECT_EQ(value("GetAssistantCustomData(7, 3)[1]"), "xyz");
    EXPECT_EQ(asked(), "CA_UPDATECLIENTCUSTOMDATA_REQ:0109000000070c0001000000030001030078797a ");
    run("SetAssistantCustomData(7, 3, {}) CommitAssistantCustomData(7)");
    EXPECT_EQ(value("#GetAssistantCustomData(7, 3)"), "0");
    EXPECT_EQ(asked(), "CA_UPDATECLIENTCUSTOMDATA_REQ:010900000007040000000000 ") << "no parameter is left";
}

TEST_F(LoginByScript, SignsInThroughTheApplication) {
    session.setLoginSignCompleted(0, "m", "user", "third", "serial", "secret");
    connect();
    run("LoginBySignValidate(true)");
    EXPECT_EQ(events(), "EvCreatePlayer() ");
    run("CreatePlayer('Ann')");
    EXPECT_EQ(events(), inTheGame);
    EXPECT_EQ(lastPayload(CL_CREATEPLAYER_REQ), "Ann\0\0"s);
    EXPECT_EQ(value("getSignLoginUserId()"), "user");
    outerCalls();
    run("LoginBySignValidate(false)"); // as somebody else
    EXPECT_EQ(outerCalls(), "signOut ");
    EXPECT_EQ(value("getSignLoginUserId()"), "");
}

TEST_F(LoginByScript, WritesToTheLogOnlyWhenAsked) {
    run("CommonLog('one')");
    write("login.conf", "PatchVersionUrl=u\nEnableCommonLog=1\n");
    EXPECT_TRUE(loadLoginConfig(false, true));
    run("CommonLog('two')");
    const std::string lines = logged();
    EXPECT_EQ(lines.find("one\n"), lines.npos);
    EXPECT_NE(lines.find("two\n"), lines.npos);
}

}
