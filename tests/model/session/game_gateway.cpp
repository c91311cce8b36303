#include "launch/launch_managers.h"
#include "model/model_test.h"
#include "practice/patch_server.h"

namespace {

class GameGatewayTest : public ModelTest {
protected:
    ~GameGatewayTest() override { closeLaunch(); }

    void chooseServer(const std::string& key) {
        login.doConnectServerWithKey(key);
        EXPECT_TRUE(passUntil([] { return !launchManagers().patches.isPatching(); }));
        EXPECT_EQ(launchManagers().patches.getLastError(), 0);
        login.connectOrReturnLogin();
    }
};

TEST_F(GameGatewayTest, findsTheChosenServerInTheDownloadedList) {
    practice::PatchServer patches;
    patches.put("/version", {"PelixBinaryRelease=1.0\nPatchActiveVer=\nPatchSummaryVer=\nIsUseLoginList=1\n"});
    patches.put("/serverlist", {"ServerNameList=t\ntServerName=Test\ntServerIP=127.0.0.1\ntServerPort=" +
                                std::to_string(server.port()) + "\ntPurchaseUrl=http://pay\ntPurchaseName=pay\n"});
    write("resources/login.conf", "PatchVersionUrl=" + patches.url("/version") + "\nGameBinaryVersion=1.0\n");
    ASSERT_TRUE(launchManagers().installer.initialSystemStorage(""));
    GameGateway real;
    gateway.setHost(real);

    chooseServer("other");
    expectEvents("ServiceOffline;");
    EXPECT_EQ(login.getLastErrorString(), "error_custom_serverkey");

    chooseServer("");
    expectEvents("ReturnLogin;"); // to choose from the list

    chooseServer("t");
    expectEvents("ServerConnect;");
    EXPECT_EQ(login.getServerConnectDetail().ports, std::to_string(server.port()));
    login.accountLogin("alice", "secret");
    expectEvents("SucceedEnterGame;SucceedLoadData;");
    EXPECT_EQ(application.calls, "-1,,-1,,,;7,alice,9,Al,pay,http://pay;");
    gateway.stopConnect();
}

}
