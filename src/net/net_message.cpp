#include "net/net_message.h"

#include "framework/log/log.h"
#include "framework/service/clock.h"
#include "framework/sockets/net_log.h"
#include "framework/text/text.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

using Kelm::formatText;

static constexpr int connectTimeout = 5; // seconds
static constexpr i64 retryTime = 5'000;  // milliseconds
static constexpr u32 retryPasses = 90;
static constexpr int noHostReached = -16;

// Players log in and register with these: their payload is no business of a log file.
static constexpr u16 secretNumbers[] = {324, 141};

int NetMessage::start() {
    if (!host)
        return -1;
    std::puts("EncryptClient::start");
    return 0;
}

int NetMessage::stop() {
    std::puts("NetMessage::stop");
    state = State::idle;
    return SessionC::stop();
}

bool NetMessage::startConnect() {
    if (isRunning())
        return false;
    tryPrepareForConnect(PATCH_DEFAULT_HANG_MASK, false);
    return isRunning();
}

int NetMessage::tryConnect(const std::optional<std::string>& key) {
    if (isSocketValid())
        return ALREADY_CONNECTED;
    if (const int failure = prepareHosts(key))
        return failure;

    retryStartTime = Kelm::Clock::getSteadyMilliseconds();
    retryStartPass = Kelm::Service::getInstance().getRunSerial();
    state = State::choosingHost;
    return 0;
}

int NetMessage::prepareHosts(const std::optional<std::string>& key) {
    ServerConnectDetail& detail = host->connectDetail();
    detail = {};
    if (key.has_value() != host->isLoginServerListInUse())
        return SERVER_LIST_MISMATCH;

    if (key) {
        const auto server = host->findLoginServer(*key);
        if (!server)
            return UNKNOWN_SERVER_KEY;
        detail = *server;
        detail.key = *key;
        host->log(Kelm::INFO_LOG_LEVEL, formatText("Using Forced Login IP: [%s], Port: [%s]", detail.addresses.c_str(),
                                                   detail.ports.c_str()));
    } else {
        detail = host->defaultServer();
    }

    hosts.clear();
    scanHostList(detail.addresses, detail.ports, hosts);
    if (!hosts.empty())
        hosts.push_back(hosts.front()); // the first choice gets a second try
    return 0;
}

static std::vector<std::string> splitTokens(const std::string& text) {
    static constexpr std::size_t textMax = 999;
    return Wrap::stringTrimmedToken(std::string_view(text).substr(0, textMax), "[,;]");
}

template<class List> static void shuffle(List& list) {
    for (std::size_t i = 1; i < list.size(); ++i)
        std::swap(list[i], list[lrand48() % (i + 1)]);
}

void NetMessage::scanHostList(const std::string& addresses, const std::string& ports, std::deque<HostListItem>& hosts) {
    const std::vector<std::string> portTexts = splitTokens(ports);
    std::vector<std::vector<HostListItem>> groups; // one for each address
    for (const std::string& address : splitTokens(addresses)) {
        auto& group = groups.emplace_back();
        for (const std::string& port : portTexts)
            group.push_back({address, static_cast<u16>(std::atoi(port.c_str()))});
        shuffle(group);
    }

    // Long lists: from here on each round brings just one more.
    const std::size_t enough = hosts.size() + 2 * (portTexts.size() + groups.size());
    for (std::size_t round = 0; round < portTexts.size(); ++round) {
        shuffle(groups);
        for (const auto& group : groups) {
            hosts.push_back(group[round]);
            if (hosts.size() >= enough)
                break;
        }
    }
}

int NetMessage::run() {
    if (host->takeReconnectRequest())
        tryPrepareForConnect(PATCH_DEFAULT_HANG_MASK, false);

    if (state == State::connected) {
        runConnected();
        return 0;
    }
    if (state == State::choosingHost)
        chooseHost();
    if (state == State::connecting)
        checkConnecting();
    return 0;
}

void NetMessage::runConnected() {
    if (SessionC::run() == 0)
        return;

    setDisconnectReason(getError());
    host->log(Kelm::ERROR_LOG_LEVEL, formatText("Connection Disconnected: NetMessage disconnected with errno %lld(%d)",
                                                -500'000LL - lastError, getError())); // scripts give any reason
    goOffline();
}

void NetMessage::chooseHost() {
    if (hosts.empty())
        return retryOrGiveUp();
    if (!loadMaskKeys()) {
        setDisconnectReason(noHostReached);
        host->log(Kelm::ERROR_LOG_LEVEL, "Connection Error: gateway-c2g.key or gateway-g2c.key is missing or empty");
        return goOffline();
    }

    const HostListItem next = hosts.front();
    hosts.pop_front();
    connect(next.host, next.port, connectTimeout); // a name that can't be resolved fails in the next step
    state = State::connecting;
}

void NetMessage::retryOrGiveUp() {
    const i64 time = Kelm::Clock::getSteadyMilliseconds() - retryStartTime;
    const u32 passes = Kelm::Service::getInstance().getRunSerial() - retryStartPass;
    const std::optional<std::string> key = host->serverKey();
    if (key && (time < retryTime || passes < retryPasses)) {
        host->log(Kelm::INFO_LOG_LEVEL,
                  formatText("Connection Error: NetMessage try again with errno %lld", -500'000LL - lastError));
        prepareHosts(key->empty() ? std::nullopt : key); // the time still counts from the first attempt
        return;
    }

    setDisconnectReason(noHostReached);
    host->log(Kelm::ERROR_LOG_LEVEL,
              formatText("Connection Error: NetMessage retry over with errno %lld", -500'000LL - lastError));
    goOffline();
}

void NetMessage::checkConnecting() {
    const std::string address = getPeerAddress();
    const int status = isConnectSuccess();
    if (status == 0) {
        lastError = 0;
        state = State::connected;
        hosts.clear();
        host->serverConnected();
    } else if (status < 0) {
        lastError = status;
        state = State::choosingHost;
        host->log(Kelm::WARN_LOG_LEVEL,
                  formatText("Connection %s:%d Failed with kelm errno %d", address.c_str(), getPeerPort(), status));
    }
}

void NetMessage::goOffline() {
    state = State::idle;
    host->serviceOffline(lastError);
}

bool NetMessage::stopConnect() {
    if (state == State::idle)
        return false;
    SessionC::stop();
    state = State::idle;
    return true;
}

bool NetMessage::tryPrepareForConnect(u32 holdMask, bool force) {
    return !isRunning() && !host->isPatching() && host->startPatchCheck(holdMask, force);
}

bool NetMessage::loadMaskKeys() {
    const GatewayMaskKeys keys = host->maskKeys();
    if (keys.clientToGateway.empty() || keys.gatewayToClient.empty())
        return false;
    sender = makeDesMaskStrategy(keys.clientToGateway);
    receiver = makeDesMaskStrategy(keys.gatewayToClient);
    return true;
}

bool NetMessage::open() {
    if (!SessionC::open())
        return false;
    std::printf("ServerSession connect to %s:%d\n", getPeerAddress().c_str(), getPeerPort());
    sender->open();
    receiver->open();
    return true;
}

void NetMessage::close() {
    std::printf("ServerSession disconenct from %s:%d\n", getPeerAddress().c_str(), getPeerPort());
    sender->close();
    receiver->close();
    SessionC::close();
}

void NetMessage::record(std::string_view frame, bool received) const {
    if (!host->isNetLogShown())
        return;
    const bool secret = std::any_of(std::begin(secretNumbers), std::end(secretNumbers), [&](u16 number) {
        return frame.substr(Kelm::Message::lengthSize).starts_with({reinterpret_cast<const char*>(&number), 2});
    });
    Kelm::NetLog::netlog("NetMesage_", getPeerPort(), "", getLocalPort(), frame, received, Kelm::DEBUG_LOG_LEVEL,
                         secret);
}

bool NetMessage::sendFrame(std::string_view frame) {
    record(frame, false);
    return isConnected() && SessionC::sendFrame(sender->encode(frame));
}

// A frame that can't be restored or handled is dropped; the connection goes on.
bool NetMessage::parseFrame(std::string_view frame) {
    try {
        const std::string_view message = receiver->decode(frame);
        record(message, true);
        return SessionC::parseFrame(message);
    } catch (const std::exception& failure) {
        Kelm::Log::logecho_f(Kelm::ERROR_LOG_LEVEL, "Parse Message:%s", failure.what());
        return true;
    }
}
