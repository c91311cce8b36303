#include "model/session/game_gateway.h"

#include "engine/files/files.h"
#include "framework/log/frame_log.h"
#include "launch/launch_managers.h"
#include "launch/login_config.h"
#include "model/session/login_set.h"

GatewaySettings GameGateway::settings() const {
    const DirectPatchListConfig& info = getLoginInfo();
    return {.patchVersionUrl = info.patchVersionUrl,
            .homePageUrl = info.homePageUrl,
            .patchPackageDefaultUrl = info.patchPackageDefaultUrl,
            .patchBulletinDefaultUrl = info.patchBulletinDefaultUrl,
            .defaultIP = info.defaultIP,
            .defaultPort = info.defaultPort,
            .chargeHostKey = info.chargeHostKey,
            .showNetLog = info.showNetLog};
}

GatewayMaskKeys GameGateway::maskKeys() const {
    const engine::Files& files = engine::Files::get();
    return {files.read("gateway-c2g.key"), files.read("gateway-g2c.key")};
}

ServerConnectDetail& GameGateway::connectDetail() { return Login_Set::getInstance().getServerConnectDetail(); }
std::optional<std::string> GameGateway::serverKey() const { return Login_Set::getInstance().getLoginServerKey(); }
bool GameGateway::takeReconnectRequest() { return Login_Set::getInstance().takeReLoginRequest(); }
void GameGateway::serverConnected() { Login_Set::getInstance().serverConnected(); }
void GameGateway::serviceOffline(int error) { Login_Set::getInstance().serviceOffline(error); }

bool GameGateway::isPatching() const { return launchManagers().patches.isPatching(); }
bool GameGateway::isLoginServerListInUse() const { return launchManagers().patches.isUsingLoginServerList(); }

std::optional<ServerConnectDetail> GameGateway::findLoginServer(const std::string& key) const {
    for (const LoginServerItem& server : launchManagers().patches.getLoginServerList())
        if (server.key == key)
            return ServerConnectDetail{server.address, server.port, server.purchaseUrl, server.purchaseName};
    return {};
}

bool GameGateway::startPatchCheck(const PatchCheckConfig& config, u32 holdMask, bool force, int retryLimit) {
    PatchInitialConfig patch;
    patch.versionUrl = config.versionUrl;
    patch.patchRoot = config.patchRoot;
    patch.homePageUrl = config.homePageUrl;
    const auto set = [](PatchInitialConfig::Source& to, const PatchCheckConfig::Source& from) {
        to.baseUrl = from.baseUrl;
        if (!from.fileName.empty())
            to.fileName = from.fileName;
    };
    set(patch.summary, config.summary);
    set(patch.active, config.active);
    set(patch.bulletin, config.bulletin);
    set(patch.loginList, config.loginList);

    PatchAsynManager& patches = launchManagers().patches;
    return patches.initialConfig(patch) && patches.startAsynPatch(holdMask, force, u32(retryLimit));
}

std::string GameGateway::operatePath() const { return launchManagers().installer.getProcessOperatePath(); }
std::string GameGateway::recordedVersionUrl() const { return launchManagers().installer.getOrgPatchVersionUrl(); }

void GameGateway::log(int level, const std::string& text) { forceLogOverToLevel(text, {}, level); }
