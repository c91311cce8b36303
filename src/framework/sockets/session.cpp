#include "framework/sockets/session.h"

#include "framework/bytes/protocol_version.h"
#include "framework/log/log.h"
#include "framework/service/clock.h"
#include "framework/sockets/resolve.h"

#include <algorithm>
#include <arpa/inet.h>
#include <cerrno>
#include <cstring>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

namespace Kelm {

DataBuffer::DataBuffer(const BufferRule& rule) : rule(rule) { this->rule.size = std::max(rule.size, Message::sizeMax); }

void DataBuffer::open() {
    if (bytes)
        return;
    bytes = std::make_unique_for_overwrite<char[]>(rule.size);
    capacity = rule.size;
}

void DataBuffer::close() {
    offset = size = 0;
    if (capacity != rule.size) {
        bytes.reset();
        capacity = 0;
    }
}

void DataBuffer::consume(std::size_t count) {
    offset += count;
    size -= count;
}

std::span<char> DataBuffer::room() {
    if (offset > 0)
        std::memmove(bytes.get(), bytes.get() + offset, size);
    offset = 0;
    return {bytes.get() + size, capacity - size};
}

bool DataBuffer::push(std::string_view source) {
    while (capacity - size < source.size())
        if (!grow())
            return false;

    if (capacity - offset - size < source.size())
        room();
    std::memcpy(bytes.get() + offset + size, source.data(), source.size());
    size += source.size();
    return true;
}

bool DataBuffer::grow() {
    if (!rule.growable || capacity >= rule.sizeMax)
        return false;

    const std::size_t newCapacity = std::min(2 * capacity, rule.sizeMax);
    auto larger = std::make_unique_for_overwrite<char[]>(newCapacity);
    std::memcpy(larger.get(), bytes.get() + offset, size);
    bytes = std::move(larger);
    capacity = newCapacity;
    offset = 0;
    return true;
}

// Address text and port. Only the two internet families have them.
static bool describeAddress(const sockaddr* address, std::string& text, u16& port) {
    char buffer[INET6_ADDRSTRLEN];
    if (address->sa_family == AF_INET) {
        const auto* v4 = reinterpret_cast<const sockaddr_in*>(address);
        text = inet_ntop(AF_INET, &v4->sin_addr, buffer, sizeof buffer);
        port = ntohs(v4->sin_port);
        return true;
    }
    if (address->sa_family == AF_INET6) {
        const auto* v6 = reinterpret_cast<const sockaddr_in6*>(address);
        text = inet_ntop(AF_INET6, &v6->sin6_addr, buffer, sizeof buffer);
        port = ntohs(v6->sin6_port);
        return true;
    }
    return false;
}

Session::Session(const BufferRule& sendRule, const BufferRule& receiveRule)
    : sendBuffer(sendRule),
      receiveBuffer(receiveRule) {}

Session::~Session() { Session::close(); }

bool Session::openForSocket(int newSocket, const sockaddr* address) {
    if (isSocketValid() || inUnpack || !describeAddress(address, peerAddress, peerPort))
        return false;

    socket = newSocket;
    if (open())
        return true;

    quitSelector();
    socket = -1;
    return false;
}

bool Session::open() {
    if (!makeNonBlocking(socket))
        return false;

    sockaddr_storage local{};
    socklen_t localSize = sizeof local;
    if (getsockname(socket, reinterpret_cast<sockaddr*>(&local), &localSize) != 0 ||
        !describeAddress(reinterpret_cast<sockaddr*>(&local), localAddress, localPort)) {
        localAddress.clear();
        localPort = 0;
    }

    error = lastErrno = 0;
    sendBuffer.open();
    receiveBuffer.open();
    pingStage = 0;
    lastReceiveTime = Clock::getSteadyMilliseconds();
    readable = writable = true;
    joinSelector(socket);

    const int on = 1;
    if (setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on) != 0)
        Log::logwarning_f("[%s]: setsockopt with TCP_NODELAY failed on %s:%d", "virtual bool Kelm::Session::open()",
                          peerAddress.c_str(), peerPort);
    return true;
}

void Session::close() {
    if (isSocketValid()) {
        flush();
        quitSelector();
        if (::close(socket) != 0)
            Log::logerror_f("Session: close socket failed %d(%d)", socket, errno);
        socket = -1;
    }
    ++connectionSerial;
    sendBuffer.close();
    if (!inUnpack) // a handler still reads from it
        receiveBuffer.close();
}

bool Session::routine() {
    if (inUnpack)
        return true;

    if (std::exchange(readable, false))
        receiveOnce();
    checkPing();
    if (std::exchange(writable, false))
        flush();
    unpack();

    if (error == 0 || !isSocketValid())
        return true;
    flush(); // the last words
    return false;
}

void Session::receiveOnce() {
    std::span<char> window = receiveBuffer.room();
    const std::size_t half = receiveBuffer.getCapacity() / 2;
    if (receiveBuffer.hasDoubled() && window.size() > half)
        window = window.first(half);
    if (window.empty())
        return setError(RECEIVE_BUFFER_FULL);

    const ssize_t received = recv(socket, window.data(), window.size(), 0);
    if (received > 0) {
        receiveBuffer.commit(received);
        if (static_cast<std::size_t>(received) == window.size())
            receiveBuffer.grow();
        pingStage = 0;
        lastReceiveTime = Clock::getSteadyMilliseconds();
    } else if (received == 0) {
        setError(PEER_CLOSED);
    } else if (errno != EAGAIN) {
        lastErrno = errno;
        setError(RECEIVE_FAILED);
    }
}

void Session::checkPing() {
    const i64 now = Clock::getSteadyMilliseconds();
    if (pingStage >= pingIntervals.size() || now - lastReceiveTime < pingIntervals[pingStage])
        return;

    if (++pingStage == pingIntervals.size())
        return setError(PING_TIMEOUT);
    requestPing();
    if (pingStage + 1 == pingIntervals.size()) // after a pause of the game the last ping still gets its time
        lastReceiveTime = now - pingIntervals[pingStage - 1];
}

void Session::flush() {
    const std::string_view waiting = sendBuffer.data();
    if (waiting.empty())
        return;

    const ssize_t sent = send(socket, waiting.data(), waiting.size(), MSG_NOSIGNAL);
    if (sent > 0) {
        sendBuffer.consume(sent);
    } else if (sent == 0) {
        setError(SENT_NOTHING);
    } else if (errno != EAGAIN) {
        lastErrno = errno;
        setError(SEND_FAILED);
    }
}

// Handlers run while it lives. On every way out the session is ready for the next pass.
class Session::Unpacking {
public:
    explicit Unpacking(Session& session) : session(session), serial(session.connectionSerial) {
        session.inUnpack = true;
    }
    ~Unpacking() {
        session.inUnpack = false;
        if (connectionChanged())
            session.receiveBuffer.close();
    }
    bool connectionChanged() const { return session.connectionSerial != serial; }

private:
    Session& session;
    const u32 serial;
};

void Session::unpack() {
    const Unpacking unpacking(*this);
    for (std::size_t consumed = 0; unpackLimit == 0 || consumed < unpackLimit || error != 0;) {
        const std::string_view received = receiveBuffer.data();
        u16 length;
        if (received.size() < sizeof length)
            return;
        std::memcpy(&length, received.data(), sizeof length);
        if (length < Message::lengthSize || length > Message::sizeMax)
            return setError(BAD_MESSAGE_LENGTH);
        if (received.size() < length)
            return;

        receiveBuffer.consume(length); // first: a frame whose handler throws must not come again
        consumed += length;
        const bool handled = parseFrame(received.substr(0, length));
        if (unpacking.connectionChanged())
            return;
        if (!handled)
            return setError(HANDLER_FAILED);
    }
}

bool Session::sendMessage(u16 number, std::string_view payload) {
    try {
        return sendFrame(MessageFrame(number, payload));
    } catch (const Exception& failure) {
        Log::logerror_f("%s", failure.what());
        return false;
    }
}

bool Session::sendFrame(std::string_view frame) {
    if (error != 0 || !isSocketValid())
        return false;
    if (sendBuffer.push(frame))
        return true;

    setError(SEND_BUFFER_FULL);
    return false;
}

bool Session::requestPing() { return sendMessage(CommandFactory::SYS_PING_REQ); }

bool Session::checkVersion() {
    const u32 version = ProtocolVersion::getInstance().getVersion();
    return sendMessage(CommandFactory::PROTOCOL_VERSION_NTF, {reinterpret_cast<const char*>(&version), sizeof version});
}

}
