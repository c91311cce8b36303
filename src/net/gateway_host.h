// What the session with the game gateway asks of the folders above it, and what it tells them. The
// game model and the launch fill it at start-up.
#pragma once

#include "framework/types.h"

#include <optional>
#include <string>

// From "login.conf"; a missing text is empty.
struct GatewaySettings {
    std::string patchVersionUrl;         // "PatchVersionUrl"
    std::string homePageUrl;             // "HomePageUrl"
    std::string patchPackageDefaultUrl;  // "PatchPackageDefaultUrl"
    std::string patchBulletinDefaultUrl; // "PatchBulletinDefaultUrl"
    std::string defaultIP;               // "DefaultIP": a list of addresses
    std::string defaultPort;             // "DefaultPort": a list of ports
    std::string chargeHostKey;           // "ChargeHostKey"
    int showNetLog = 0;                  // "ShowNetLog": above 0, every message is recorded
};

// The two raw files "gateway-c2g.key" and "gateway-g2c.key" beside "login.conf". They must equal
// the gateway's; a missing file is empty.
struct GatewayMaskKeys {
    std::string clientToGateway;
    std::string gatewayToClient;
};

// The server of the present connection request, and one entry of the downloaded server list.
struct ServerConnectDetail {
    std::string addresses;
    std::string ports;
    std::string purchaseUrl;
    std::string purchaseName;
    std::string key; // set by the session; empty for the configured hosts
};

// The patch check that goes before a connection.
struct PatchCheckConfig {
    struct Source {
        std::string baseUrl;
        std::string fileName; // empty: the usual one
    };
    std::string versionUrl;
    std::string patchRoot; // local folder, ends with "/"
    std::string homePageUrl;
    Source summary; // the full package
    Source active;  // the incremental package
    Source bulletin;
    Source loginList;
};

class GatewayHost {
public:
    virtual ~GatewayHost() = default;

    virtual GatewaySettings settings() const = 0;
    virtual GatewayMaskKeys maskKeys() const = 0;

    // Login
    virtual ServerConnectDetail& connectDetail() = 0;
    // The login server that the player chose. None: a failed connection isn't tried again. Empty:
    // it is, without a key.
    virtual std::optional<std::string> serverKey() const = 0;
    virtual bool takeReconnectRequest() = 0; // answers the flag and clears it
    virtual void serverConnected() = 0;
    virtual void serviceOffline(int error) = 0;

    // Patch updater
    virtual bool isPatching() const = 0;
    virtual bool isLoginServerListInUse() const = 0;
    virtual std::optional<ServerConnectDetail> findLoginServer(const std::string& key) const = 0;
    virtual bool startPatchCheck(const PatchCheckConfig& config, u32 holdMask, bool force, int retryLimit) = 0;

    // Installer
    virtual std::string operatePath() const = 0;        // ends with "/"
    virtual std::string recordedVersionUrl() const = 0; // empty without one

    // One line of the general log, when it takes this level.
    virtual void log(int level, const std::string& text) = 0;
};
