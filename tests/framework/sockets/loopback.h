// The other side of a connection: real sockets on this machine, plain bytes, and an end to every wait.
#pragma once

#include <arpa/inet.h>
#include <cstdint>
#include <netinet/in.h>
#include <stdexcept>
#include <string>
#include <string_view>
#include <sys/socket.h>
#include <unistd.h>
#include <utility>

class Peer {
public:
    explicit Peer(int socket) : socket(socket) { limitWaits(socket); }
    explicit Peer(std::uint16_t port) : Peer(::socket(AF_INET, SOCK_STREAM, 0)) {
        const sockaddr_in address = loopback(port);
        if (connect(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0)
            throw std::runtime_error("nobody listens");
    }
    Peer(Peer&& other) : socket(std::exchange(other.socket, -1)) {}
    ~Peer() { close(); }

    void send(std::string_view bytes) { ::send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL); }
    // Exactly so many bytes; fewer when the other side closes or stays silent.
    std::string receive(std::size_t size) {
        std::string bytes(size, 0);
        const ssize_t received = recv(socket, bytes.data(), size, MSG_WAITALL);
        bytes.resize(received > 0 ? received : 0);
        return bytes;
    }
    bool hasBytes() {
        char byte;
        return recv(socket, &byte, 1, MSG_PEEK | MSG_DONTWAIT) > 0;
    }
    void close() {
        if (socket != -1)
            ::close(std::exchange(socket, -1));
    }

    static void limitWaits(int socket) {
        const timeval patience{5, 0};
        setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    }
    static sockaddr_in loopback(std::uint16_t port) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(port);
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        return address;
    }

private:
    int socket;
};

class PeerListener {
public:
    explicit PeerListener(int backlog = 10) : socket(::socket(AF_INET, SOCK_STREAM, 0)) {
        const sockaddr_in any = Peer::loopback(0);
        if (bind(socket, reinterpret_cast<const sockaddr*>(&any), sizeof any) != 0 || listen(socket, backlog) != 0)
            throw std::runtime_error("can't listen");
        Peer::limitWaits(socket); // accept() waits like recv()
    }
    ~PeerListener() { ::close(socket); }
    PeerListener(const PeerListener&) = delete;

    std::uint16_t port() const {
        sockaddr_in address{};
        socklen_t size = sizeof address;
        getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size);
        return ntohs(address.sin_port);
    }
    Peer accept() {
        const int accepted = ::accept(socket, nullptr, nullptr);
        if (accepted == -1)
            throw std::runtime_error("nobody connects");
        return Peer(accepted);
    }

private:
    int socket;
};
