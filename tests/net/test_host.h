// Stands for the game above the gateway session: answers what a test has set, notes what it is told.
#pragma once

#include "net/gateway_host.h"

#include <map>
#include <utility>

struct TestHost : GatewayHost {
    GatewaySettings settings() const override { return loginSettings; }
    GatewayMaskKeys maskKeys() const override { return keys; }
    ServerConnectDetail& connectDetail() override { return detail; }
    std::optional<std::string> serverKey() const override { return key; }
    bool takeReconnectRequest() override { return std::exchange(reconnect, false); }
    void serverConnected() override { events += "connected;"; }
    void serviceOffline(int error) override { events += "offline " + std::to_string(error) + ";"; }
    bool isPatching() const override { return patching; }
    bool isLoginServerListInUse() const override { return servers.has_value(); }
    std::optional<ServerConnectDetail> findLoginServer(const std::string& name) const override {
        const auto found = servers->find(name);
        return found == servers->end() ? std::nullopt : std::optional(found->second);
    }
    bool startPatchCheck(const PatchCheckConfig& config, u32 holdMask, bool force, int retryLimit) override {
        patchCheck = config;
        events += "patch " + std::to_string(holdMask) + (force ? " forced " : " ") + std::to_string(retryLimit) + ";";
        return true;
    }
    std::string operatePath() const override { return "/data/"; }
    std::string recordedVersionUrl() const override { return recordedUrl; }
    void log(int, const std::string& text) override { lines += text + "\n"; }

    GatewaySettings loginSettings;
    GatewayMaskKeys keys{"key42", "key42"};
    ServerConnectDetail detail;
    std::optional<std::string> key;
    bool reconnect = false, patching = false;
    std::optional<std::map<std::string, ServerConnectDetail>> servers;
    PatchCheckConfig patchCheck;
    std::string recordedUrl, events, lines;
};
