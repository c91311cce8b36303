// What the session with the game gateway asks of the folders above it, and what it tells them. The
// game model and the launch fill it at start-up.
#pragma once

#include "framework/types.h"

#include <optional>
#include <string>

// The two raw files "gateway-c2g.key" and "gateway-g2c.key" beside "login.conf". They must equal
// the gateway's; a missing file is empty.
struct GatewayMaskKeys {
    std::string clientToGateway;
    std::string gatewayToClient;
};

// The server of the present connection request: the one of "login.conf", or one of the downloaded list.
struct ServerConnectDetail {
    std::string addresses; // a list
    std::string ports;     // a list
    std::string purchaseUrl;
    std::string purchaseName;
    std::string key; // set by the session; empty for the server of "login.conf"
};

class GatewayHost {
public:
    virtual ~GatewayHost() = default;

    virtual ServerConnectDetail defaultServer() const = 0; // of "login.conf"
    virtual GatewayMaskKeys maskKeys() const = 0;
    virtual bool isNetLogShown() const = 0; // every message is recorded

    // Login
    virtual ServerConnectDetail& connectDetail() = 0;
    // The login server that the player chose. None: a failed connection isn't tried again. Empty:
    // it is, without a key.
    virtual std::optional<std::string> serverKey() const = 0;
    virtual bool takeReconnectRequest() = 0; // answers the flag and clears it
    virtual void serverConnected() = 0;
    virtual void serviceOffline(int error) = 0;

    // Patch updater
    virtual bool isPatching() const = 0; // or the result of a run has yet to be taken
    virtual bool isLoginServerListInUse() const = 0;
    virtual std::optional<ServerConnectDetail> findLoginServer(const std::string& key) const = 0;
    virtual bool startPatchCheck(u32 holdMask, bool force) = 0; // false: it didn't start

    // One line of the general log, when it takes this level.
    virtual void log(int level, const std::string& text) = 0;
};
