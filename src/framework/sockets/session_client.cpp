#include "framework/sockets/session_client.h"

#include "framework/service/clock.h"
#include "framework/sockets/resolve.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <poll.h>
#include <unistd.h>
#include <utility>

namespace Kelm {

SessionC::SessionC() : Session({1'310'720, true}, {327'680}) {}

SessionC::~SessionC() { closeConnecting(); }

int SessionC::connect(const std::string& host, u16 port, int timeoutSeconds) {
    closeConnecting();
    setPeer(host, port);
    const AddressList addresses = resolve(host, port, 0);
    if (!addresses)
        return 1;

    int failure = 0;
    for (const addrinfo* info = addresses.get(); info; info = info->ai_next) {
        const int socket = ::socket(info->ai_family, info->ai_socktype | SOCK_CLOEXEC, info->ai_protocol);
        if (socket == -1) {
            failure = std::max(failure, 2);
            continue;
        }
        if (!makeNonBlocking(socket)) {
            ::close(socket);
            failure = 3;
            continue;
        }

        std::memcpy(&address, info->ai_addr, info->ai_addrlen);
        addressSize = info->ai_addrlen;
        connecting = socket;
        deadline = Clock::getMilliseconds() + timeoutSeconds * 1000;
        ::connect(connecting, info->ai_addr, info->ai_addrlen); // its result comes from getConnectStatus()
        return 0;
    }
    return failure;
}

// Connecting once more tells how the first call gets on.
int SessionC::getConnectStatus() {
    errno = 0;
    ::connect(connecting, reinterpret_cast<const sockaddr*>(&address), addressSize);
    const bool inTime = Clock::getMilliseconds() < deadline;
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
    const int status = getConnectStatus();
    if (status > 0)
        return status;

    if (status == 0 && openForSocket(connecting, reinterpret_cast<const sockaddr*>(&address))) {
        connecting = -1; // it is the session's now
        return 0;
    }
    closeConnecting();
    return status == 0 ? -1 : status;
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
        pollfd ready{connecting, POLLOUT, 0};
        poll(&ready, 1, 100);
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
    if (connecting != -1)
        ::close(std::exchange(connecting, -1));
}

}
