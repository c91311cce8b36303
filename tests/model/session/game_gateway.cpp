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
        passUntil([] { return !launchManagers().patches.isPatching(); });
        EXPECT_EQ(launchManagers().patches.getLastError(), 0);
        session.connectOrReturnLogin();
    }
};

TEST_F(GameGatewayTest, findsTheChosenServerInTheDownloadedList) {
    practice::PatchServer patches;
    patches.put("/version", {"PelixBinaryRelease=1.0\nPatchActiveVer=\nPatchSummaryVer=\nIsUseLoginList=1\n"});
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

    const int before = server.connections();
    chooseServer("t");
    passUntil([&] { return server.connections() > before && NetMessage::getInstance().isConnected(); });
    EXPECT_EQ(heard(), "EvServerConnect() ");
    EXPECT_EQ(session.getServerConnectDetail().ports, std::to_string(server.port()));
    session.accountLogin("alice", "secret");
    EXPECT_EQ(events(), inTheGame);
    EXPECT_EQ(outerCalls(), "account(-1,,-1,,,) account(7,alice,9,Al,pay,http://pay) ");
    NetMessage::getInstance().stopConnect();
}

TEST(PatchConfig, FollowsTheSettingsAndTheInstallation) {
    const struct {
        const char *reason, *version, *package, *bulletin, *recorded; // what is set
        const char *versionUrl, *sources;
    } cases[] = {
        {"only what must be there", "p/version", "", "", "", //
         "p/version", "p/summary.zip p/patch.zip p/bulletin.htm p/serverlist "},
        {"installed from the same folder", "p/version", "", "", "p/old", //
         "p/version", "p/summary.zip p/patch.zip p/bulletin.htm p/serverlist "},
        {"installed from another one", "p/version", "f/all.zip", "", "old/version", //
         "old/version", "f/all.zip f/all.zip old/bulletin.htm old/serverlist "},
        {"folders of their own", "", "f/", "b/", "", //
         "http://127.0.0.1/version", "f/summary.zip f/patch.zip b/bulletin.htm b/serverlist "},
    };
    for (const auto& c : cases) {
        DirectPatchListConfig info;
        info.patchVersionUrl = c.version;
        info.patchPackageDefaultUrl = c.package;
        info.patchBulletinDefaultUrl = c.bulletin;
        const PatchInitialConfig config = makePatchConfig(info, "/data/", c.recorded);
        EXPECT_EQ(config.versionUrl, c.versionUrl) << c.reason;
        EXPECT_EQ(config.patchRoot, "/data/patch/") << c.reason;
        std::string sources;
        for (const auto* source : {&config.summary, &config.active, &config.bulletin, &config.loginList})
            sources += source->baseUrl + source->fileName + " ";
        EXPECT_EQ(sources, c.sources) << c.reason;
    }
}

}
