// The one session with the game gateway: it picks a host, connects, tries again within a few
// seconds, and exchanges transformed messages. Requests go out through sendMessage(number, payload);
// answers reach the handlers given to registerCommands(). Connection events go to the GatewayHost.
//
//     NetMessage::create().setHost(host);                 // before the service starts
//     NetMessage::getInstance().registerCommands(loginHandlers);
//     NetMessage::getInstance().tryConnect(std::nullopt); // then one service pass per frame
#pragma once

#include "framework/service/service.h"
#include "framework/sockets/session_client.h"
#include "net/gateway_host.h"
#include "net/transform.h"

#include <deque>

struct HostListItem {
    std::string host;
    u16 port;
    bool operator==(const HostListItem&) const = default;
};

class NetMessage : public Kelm::SessionC, public Kelm::Module<NetMessage> {
public:
    static constexpr int ALREADY_CONNECTED = 20;
    static constexpr int SERVER_LIST_MISMATCH = -500'004; // a key without a server list, or a list without a key
    static constexpr int UNKNOWN_SERVER_KEY = -500'005;
    static constexpr u32 PATCH_DEFAULT_HANG_MASK = 8;

    void setHost(GatewayHost& newHost) { host = &newHost; }

    // The hooks of the module.
    int start();
    int run();
    int stop();

    // Asks for a connection: to the server of this key, or to the configured hosts without one.
    // 0, or one of the codes above.
    int tryConnect(const std::optional<std::string>& key);
    // Starts the patch check that goes before a connection. False when it didn't start.
    bool tryPrepareForConnect(u32 holdMask, bool force);
    bool startConnect(); // the same, only when idle; answers whether the session runs, which it does after the check
    bool stopConnect();  // false when there was nothing to stop

    bool isRunning() const { return state != State::idle; } // connected or on the way
    int getLastError() const { return lastError; }
    // Ends the connection with the next pass, after what was sent before. serviceOffline() gets this
    // reason instead of the session's own; the first one counts.
    void setDisconnectReason(int code) {
        lastError = lastError ? lastError : code;
        setError(code);
    }

    bool open() override;
    void close() override;

    // Every address with one port each before any address gets its second port, in random order.
    static void scanHostList(const std::string& addresses, const std::string& ports, std::deque<HostListItem>& hosts);

protected:
    bool sendFrame(std::string_view frame) override;
    bool parseFrame(std::string_view frame) override;

private:
    enum class State { idle, choosingHost, connecting, connected };

    int prepareHosts(const std::optional<std::string>& key);
    void chooseHost();
    void checkConnecting();
    void runConnected();
    void retryOrGiveUp();
    void goOffline();
    bool loadMaskKeys();
    void record(std::string_view frame, bool received) const;

    GatewayHost* host = nullptr;
    std::unique_ptr<MessageTransStrategy> sender, receiver;
    std::deque<HostListItem> hosts; // still to be tried
    State state = State::idle;
    int lastError = 0;
    i64 retryStartTime = 0; // milliseconds
    u32 retryStartPass = 0;
};
