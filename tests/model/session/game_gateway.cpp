/*
 * Runs the way from a chosen server key to the game with a real GameGateway: a local patch server
 * hands out the version file and server list, the launch managers read them, and the session
 * connects to the address found there. The key must be chosen and patching finished before
 * connectOrReturnLogin() is called.
 */
#include "model/session/game_gateway.h"

#include "launch/launch_managers.h"
#include "launch/login_config.h"
#include "model/session/session_test.h"
#include "net/net_message.h"
#include "practice/patch_server.h"

namespace {

class GameGatewayTest : public SessionTest {
protected:
    ~GameGatewayTest() override { closeLaunch(); }

    void chooseServer(const std::string& key) {
        session.doConnectServerWithKey(key);
        // The lists arrive over several frames, so the result is read only when patching has
        // ended.
        passUntil([] { return !launchManagers().patches.isPatching(); });
        EXPECT_EQ(launchManagers().patches.getLastError(), 0);
        launchManagers().patches.takeRun();
        session.connectOrReturnLogin();
    }
};

TEST_F(GameGatewayTest, findsTheChosenServerInTheDownloadedList) {
    practice::PatchServer patches;
    patches.put("/version", {"PelixBinaryRelease=1.0\nPatchActiveVer=\nPatchSummaryVer=\nIsUseLoginList=1\n"});
    // The name in ServerNameList is the prefix of that server's entries: "t" leads to tServerIP
    // and tServerPort.
    patches.put("/serverlist", {"ServerNameList=t\ntServerName=Test\ntServerIP=127.0.0.1\ntServerPort=" +
                                std::to_string(server.port()) + "\ntPurchaseUrl=http://pay\ntPurchaseName=pay\n"});
    write("login.conf", "PatchVersionUrl=" + patches.url("/version") + "\nGameBinaryVersion=1.0\n");
    ASSERT_TRUE(launchManagers().installer.initialSystemStorage(""));
    GameGateway real;
    NetMessage::getInstance().stopConnect();
    NetMessage::getInstance().setHost(real);
    outerCalls();

    chooseServer("other");
    EXPECT_EQ(events(), "EvServiceOffline() ");
    EXPECT_EQ(session.getLastErrorString(), "error_custom_serverkey");

    chooseServer("");
    EXPECT_EQ(events(), "EvReturnLogin() "); // to choose from the list

    // Counted first, so that only a new connection ends the wait below.
    const int before = server.connections();
    chooseServer("t");
    passUntil([&] { return server.connections() > before && NetMessage::getInstance().isConnected(); });
    EXPECT_EQ(heard(), "EvServerConnect() ");
    EXPECT_EQ(session.getServerConnectDetail().ports, std::to_string(server.port()));
    session.accountLogin("alice", "secret");
    EXPECT_EQ(events(), inTheGame);
    // The purchase name and address come from the list entry.
    EXPECT_EQ(outerCalls(), "account(-1,,-1,,,) account(7,alice,9,Al,pay,http://pay) ");
    NetMessage::getInstance().stopConnect();
}

}
