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

static std::string folderOf(const std::string& url) { return url.substr(0, url.rfind('/') + 1); }

PatchInitialConfig makePatchConfig(const DirectPatchListConfig& info, const std::string& operatePath,
                                   const std::string& recordedVersionUrl) {
    PatchInitialConfig config;
    config.versionUrl = info.patchVersionUrl.empty() ? "http://127.0.0.1/version" : info.patchVersionUrl;
    if (!recordedVersionUrl.empty() && folderOf(recordedVersionUrl) != folderOf(config.versionUrl))
        config.versionUrl = recordedVersionUrl;
    config.patchRoot = operatePath + "patch/";
    config.homePageUrl = info.homePageUrl;

    const auto set = [&](PatchInitialConfig::Source& source, const std::string& url) {
        source.baseUrl = folderOf(url.empty() ? config.versionUrl : url);
        if (const std::string name = url.substr(folderOf(url).size()); !name.empty())
            source.fileName = name;
    };
    set(config.summary, info.patchPackageDefaultUrl);
    set(config.active, info.patchPackageDefaultUrl);
    set(config.bulletin, info.patchBulletinDefaultUrl);
    set(config.loginList, info.patchBulletinDefaultUrl);
    return config;
}

bool GameGateway::startPatchCheck(u32 holdMask, bool force) {
    constexpr u32 retryLimit = 2;
    const LaunchInitialManager& installer = launchManagers().installer;
    PatchAsynManager& patches = launchManagers().patches;
    return patches.initialConfig(
               makePatchConfig(getLoginInfo(), installer.getProcessOperatePath(), installer.getOrgPatchVersionUrl())) &&
           patches.startAsynPatch(holdMask, force, retryLimit);
}

void GameGateway::log(int level, const std::string& text) { forceLogOverToLevel(text, {}, level); }
