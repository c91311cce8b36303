// What the session with the gateway asks for: "login.conf" and the keys beside it, the login of the
// player, and the patch updater. One for the game:
//
//     static GameGateway gateway;
//     NetMessage::create().setHost(gateway);
#pragma once

#include "net/gateway_host.h"

class GameGateway : public GatewayHost {
public:
    ServerConnectDetail defaultServer() const override;
    GatewayMaskKeys maskKeys() const override;
    bool isNetLogShown() const override;

    ServerConnectDetail& connectDetail() override;
    std::optional<std::string> serverKey() const override;
    bool takeReconnectRequest() override;
    void serverConnected() override;
    void serviceOffline(int error) override;

    bool isPatching() const override;
    bool isLoginServerListInUse() const override;
    std::optional<ServerConnectDetail> findLoginServer(const std::string& key) const override;
    bool startPatchCheck(u32 holdMask, bool force) override;

    void log(int level, const std::string& text) override;
};
