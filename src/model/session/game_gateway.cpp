/*
 * Answers what the gateway session asks by passing it on to the login configuration, Login_Set or
 * the launch managers, and keeps no state of its own. Login_Set holds the chosen server and its
 * key and is told when the connection is made or lost. The patch manager holds the list of login
 * servers and runs the patch check.
 */
#include "model/session/game_gateway.h"

#include "engine/files/files.h"
#include "framework/log/frame_log.h"
#include "launch/launch_managers.h"
#include "launch/login_config.h"
#include "model/session/login_set.h"

ServerConnectDetail GameGateway::defaultServer() const {
    const DirectPatchListConfig& info = getLoginInfo();
    return {info.defaultIP, info.defaultPort, "<default>", info.chargeHostKey};
}

bool GameGateway::isNetLogShown() const { return getLoginInfo().showNetLog > 0; }

GatewayMaskKeys GameGateway::maskKeys() const {
    const engine::Files& files = engine::Files::get();
    // The order matters: the c2g key fills the first member and the g2c key the second.
    return {files.read("gateway-c2g.key"), files.read("gateway-g2c.key")};
}

// Hands out a reference, so a change made through it reaches the details that Login_Set holds.
ServerConnectDetail& GameGateway::connectDetail() { return Login_Set::getInstance().getServerConnectDetail(); }
std::optional<std::string> GameGateway::serverKey() const { return Login_Set::getInstance().getLoginServerKey(); }
bool GameGateway::takeReconnectRequest() { return Login_Set::getInstance().takeReLoginRequest(); }
void GameGateway::serverConnected() { Login_Set::getInstance().serverConnected(); }
void GameGateway::serviceOffline(int error) { Login_Set::getInstance().serviceOffline(error); }

bool GameGateway::isPatching() const { return launchManagers().patches.hasRun(); }
bool GameGateway::isLoginServerListInUse() const { return launchManagers().patches.isUsingLoginServerList(); }

// The first server with this key wins. Without a match the result is empty, and the caller has to
// deal with that.
std::optional<ServerConnectDetail> GameGateway::findLoginServer(const std::string& key) const {
    for (const LoginServerItem& server : launchManagers().patches.getLoginServerList())
        if (server.key == key)
            return ServerConnectDetail{server.address, server.port, server.purchaseUrl, server.purchaseName};
    return {};
}

bool GameGateway::startPatchCheck(u32 holdMask, bool force) {
    constexpr u32 retryLimit = 2;
    const LaunchInitialManager& installer = launchManagers().installer;
    PatchAsynManager& patches = launchManagers().patches;
    // The patch starts only if the configuration was accepted. False means that either step
    // failed.
    return patches.initialConfig(
               makePatchConfig(getLoginInfo(), installer.getProcessOperatePath(), installer.getOrgPatchVersionUrl())) &&
           patches.startAsynPatch(holdMask, force, retryLimit);
}

void GameGateway::log(int level, const std::string& text) { forceLogOverToLevel(text, {}, level); }
