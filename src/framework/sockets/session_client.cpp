#include "framework/sockets/session_client.h"

#include "framework/service/clock.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <system_error>
#include <thread>
#include <unistd.h>
#include <utility>

namespace Kelm {

static constexpr i64 slowAnswer = 500; // milliseconds
static constexpr std::chrono::milliseconds quickLookup{20};

// On a thread of its own, since a name server may keep silent for minutes. It shares only its result, and
// outlives whoever no longer wants that. Nothing when there can be no thread.
static std::future<AddressList> lookUp(const std::string& host, u16 port) {
    std::packaged_task<AddressList()> lookup([=] { return resolve(host, port, 0); });
    std::future<AddressList> addresses = lookup.get_future();
    try {
        std::thread(std::move(lookup)).detach();
    } catch (const std::system_error&) {
        return {};
    }
    return addresses;
}

SessionC::SessionC() : Session({1'310'720, true}, {327'680}) {}

SessionC::~SessionC() { closeConnecting(); }

int SessionC::connect(const std::string& host, u16 port, int timeoutSeconds) {
    closeConnecting();
    setPeer(host, port);
    deadline = Clock::getSteadyMilliseconds() + timeoutSeconds * 1000;
    lookup = lookUp(host, port);
    if (!lookup.valid())
        return 1;
    return lookup.wait_for(quickLookup) == std::future_status::ready ? endLookup() : 0;
}

int SessionC::endLookup() {
    addresses = lookup.get();
    nextAddress = addresses.get();
    return addresses ? tryNextAddress() : 1;
}

// 0, or 2 or 3 when none of the remaining ones gives a usable socket.
int SessionC::tryNextAddress() {
    int failure = 0;
    while (const addrinfo* address = nextAddress) {
        nextAddress = address->ai_next;
        const int socket = ::socket(address->ai_family, address->ai_socktype | SOCK_CLOEXEC, address->ai_protocol);
        if (socket == -1) {
            failure = std::max(failure, 2);
            continue;
        }
        if (!makeNonBlocking(socket)) {
            ::close(socket);
            failure = 3;
            continue;
        }

        attempts.push_back({socket, address});
        nextAttemptTime = Clock::getSteadyMilliseconds() + slowAnswer;
        ::connect(socket, address->ai_addr, address->ai_addrlen); // its result comes from getConnectStatus()
        return 0;
    }
    return failure;
}

// Connecting once more tells how the first call gets on.
int SessionC::getConnectStatus(const Attempt& attempt) const {
    errno = 0;
    ::connect(attempt.socket, attempt.address->ai_addr, attempt.address->ai_addrlen);
    const bool inTime = Clock::getSteadyMilliseconds() < deadline;
    switch (errno) {
    case 0:
    case EISCONN:
        return 0;
    case EINPROGRESS:
    case EALREADY:
    case ETIMEDOUT:
    case EINVAL:
        return inTime ? 1 : -17;
    case ENOENT:
        return inTime ? 1 : -18;
    case EAGAIN:
        return -15;
    case EHOSTDOWN:
    case EHOSTUNREACH:
        return -16;
    default:
        return -500'000 - errno;
    }
}

int SessionC::isConnectSuccess() {
    if (lookup.valid()) {
        if (lookup.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
            return Clock::getSteadyMilliseconds() < deadline ? 1 : (closeConnecting(), -17);
        endLookup();
    }

    int failure = -500'000 - EBADF; // nothing has begun
    for (auto attempt = attempts.begin(); attempt != attempts.end();) {
        const int status = getConnectStatus(*attempt);
        if (status > 0) {
            ++attempt;
            continue;
        }
        if (status == 0 && openForSocket(attempt->socket, attempt->address->ai_addr)) {
            attempts.erase(attempt); // it is the session's now
            closeConnecting();
            return 0;
        }
        ::close(attempt->socket);
        attempt = attempts.erase(attempt);
        failure = status == 0 ? -1 : status;
    }

    if (attempts.empty() || Clock::getSteadyMilliseconds() >= nextAttemptTime)
        tryNextAddress();
    return attempts.empty() ? failure : 1;
}

int SessionC::start() {
    Clock::setTime();
    const std::string host = getPeerAddress();
    if (const int failure = connect(host, getPeerPort(), 5))
        return failure;

    while (true) {
        Clock::setTime();
        const int status = isConnectSuccess();
        if (status <= 0)
            return status == 0 ? 0 : 5;
        usleep(1000);
    }
}

int SessionC::run() {
    if (isInUnpack() || routine())
        return 0;
    close();
    return 1;
}

int SessionC::stop() {
    if (isConnected())
        close();
    closeConnecting();
    return 0;
}

void SessionC::closeConnecting() {
    for (const Attempt& attempt : std::exchange(attempts, {}))
        ::close(attempt.socket);
    lookup = {};
    addresses.reset();
    nextAddress = nullptr;
}

}
