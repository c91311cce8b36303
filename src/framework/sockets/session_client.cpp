#include "framework/sockets/session_client.h"

#include "framework/service/clock.h"

#include <algorithm>
#include <cerrno>
#include <unistd.h>
#include <utility>

namespace Kelm {

static constexpr i64 slowAnswer = 500; // milliseconds

SessionC::SessionC() : Session({1'310'720, true}, {327'680}) {}

SessionC::~SessionC() { closeConnecting(); }

int SessionC::connect(const std::string& host, u16 port, int timeoutSeconds) {
    closeConnecting();
    setPeer(host, port);
    addresses = resolve(host, port, 0);
    if (!addresses)
        return 1;

    nextAddress = addresses.get();
    deadline = Clock::getSteadyMilliseconds() + timeoutSeconds * 1000;
    return tryNextAddress();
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
    addresses.reset();
    nextAddress = nullptr;
}

}
