#include "framework/sockets/session_bank.h"

#include "framework/log/log.h"
#include "framework/sockets/resolve.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

namespace Kelm {

SessionBank::~SessionBank() {
    if (listening != -1)
        ::close(listening);
}

void SessionBank::setListenAddress(const std::string& host, u16 port) {
    if (listening != -1)
        return;
    listenHost = host;
    listenPort = port;
}

bool SessionBank::setMaxSessions(u16 count) {
    if (!active.empty())
        return false;

    clearSessions();
    for (u16 i = 0; i < count; ++i) {
        sessions.push_back(createSession());
        sessions.back()->index = i;
        sessions.back()->commands = this;
        unused.push_back(sessions.back().get());
    }
    return true;
}

struct Listening {
    int socket; // -1 when a step failed: its number and text
    int code = 0;
    std::string failure = {};
};

static Listening listenOn(const addrinfo& info, const std::string& host, u16 port) {
    const int socket = ::socket(info.ai_family, info.ai_socktype | SOCK_CLOEXEC, info.ai_protocol);
    if (socket == -1)
        return {-1, 2, "socket error"};

    const auto failed = [&](int code, std::string text) -> Listening {
        const int reason = errno;
        ::close(socket);
        errno = reason;
        return {-1, code, std::move(text)};
    };
    const int on = 1;
    if (!makeNonBlocking(socket))
        return failed(3, "nodelay error");
    if (setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on) != 0)
        return failed(4, "setsockopt error");
    if (bind(socket, info.ai_addr, info.ai_addrlen) != 0)
        return failed(5, formatText("bind error(%s:%d)", host.c_str(), port));
    if (listen(socket, 10) != 0)
        return failed(6, "listen error");
    return {socket};
}

static void reportFailure(const std::string& text) {
    std::perror(text.c_str());
    Log::loginfo_f("%s", text.c_str());
}

int SessionBank::start() {
    const AddressList addresses = resolve(listenHost, listenPort, AI_PASSIVE);
    if (!addresses) {
        reportFailure(formatText("getaddrinfo error(%s:%u)", listenHost.c_str(), listenPort));
        return 1;
    }

    int code = 0;
    std::string failure;
    for (const addrinfo* info = addresses.get(); info && listening == -1; info = info->ai_next) {
        Listening attempt = listenOn(*info, listenHost, listenPort);
        listening = attempt.socket;
        code = std::max(code, attempt.code);
        failure = std::move(attempt.failure);
    }
    if (listening == -1) {
        reportFailure(failure);
        return code;
    }

    sockaddr_storage address{};
    socklen_t size = sizeof address;
    if (listenPort == 0 && getsockname(listening, reinterpret_cast<sockaddr*>(&address), &size) == 0)
        listenPort = ntohs(reinterpret_cast<const sockaddr_in&>(address).sin_port); // where both families have it
    joinSelector(listening);
    return 0;
}

int SessionBank::run() {
    if (accepting && std::exchange(readable, false))
        acceptNext();

    for (std::size_t i = 0; i < active.size();) {
        SessionS& session = *active[i];
        if (!session.routine() || !session.isSocketValid())
            closeSession(session);
        else
            ++i;
    }
    return 0;
}

void SessionBank::acceptNext() {
    if (unused.empty())
        return;
    sockaddr_storage address{};
    socklen_t size = sizeof address;
    const int socket = accept4(listening, reinterpret_cast<sockaddr*>(&address), &size, SOCK_CLOEXEC);
    if (socket == -1)
        return;

    SessionS& session = *unused.front();
    session.serial = nextSerial;
    if (!session.openForSocket(socket, reinterpret_cast<const sockaddr*>(&address))) {
        ::close(socket);
        return;
    }
    ++nextSerial;
    unused.erase(unused.begin());
    active.push_back(&session);
}

void SessionBank::closeSession(SessionS& session) {
    const auto found = std::find(active.begin(), active.end(), &session);
    if (found == active.end())
        return;
    session.close();
    active.erase(found);
    onSessionClosed(session);
}

SessionS* SessionBank::findSession(u16 index, u32 serial) const {
    if (index >= sessions.size())
        return nullptr;
    SessionS* session = sessions[index].get();
    const bool isActive = std::find(active.begin(), active.end(), session) != active.end();
    return isActive && session->serial == serial ? session : nullptr;
}

void SessionBank::broadcast(u16 number, std::string_view payload) {
    for (SessionS* session : active)
        if (session->broadcast)
            session->sendMessage(number, payload);
}

void SessionBank::clearSessions() {
    while (!active.empty())
        closeSession(*active.back());
    unused.clear();
    sessions.clear();
}

int SessionBank::stop() {
    clearSessions();
    if (listening != -1) {
        quitSelector();
        ::close(std::exchange(listening, -1));
    }
    return 0;
}

}
