// Stands for the game above the gateway session: answers what a test has set, notes what it is told.
#pragma once

#include "net/gateway_host.h"

#include <map>
#include <utility>

struct TestHost : GatewayHost {
    ServerConnectDetail defaultServer() const override { return configured; }
    GatewayMaskKeys maskKeys() const override { return keys; }
    bool isNetLogShown() const override { return recording; }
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
    bool startPatchCheck(u32 holdMask, bool force) override {
        events += "patch " + std::to_string(holdMask) + (force ? " forced;" : ";");
        return true;
    }
    void log(int, const std::string& text) override { lines += text + "\n"; }

    GatewayMaskKeys keys{"key42", "key42"};
    ServerConnectDetail configured, detail;
    std::optional<std::string> key;
    bool reconnect = false, patching = false, recording = false;
    std::optional<std::map<std::string, ServerConnectDetail>> servers;
    std::string events, lines;
};
