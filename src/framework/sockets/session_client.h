// A session that connects to a server: connect(), then isConnectSuccess() once per pass until it
// doesn't answer 1, then run() once per pass.
#pragma once

#include "framework/sockets/resolve.h"
#include "framework/sockets/session.h"

#include <future>

namespace Kelm {

class SessionC : public Session, public CommandFactory {
public:
    SessionC();
    ~SessionC() override;

    // Begins to connect and answers 0; 1 when the name can't be resolved, 2 or 3 without a usable
    // socket. A slow name server delays nobody: the look-up goes on beside, and isConnectSuccess() tells
    // how it ends. Of several addresses the next one follows as soon as one fails or is slow to answer,
    // and the first connection that stands is taken.
    int connect(const std::string& host, u16 port, int timeoutSeconds);

    // 1: not yet. 0: connected. Negative: failed, one of
    //    -15 to -18      no way to the host, or no answer in time
    //    -500000 - errno what else the system says, for example -500111 for a refused connection
    int isConnectSuccess();
    bool isConnected() const { return isSocketValid(); }

    void setConnectAddress(const std::string& host, u16 port) { setPeer(host, port); }
    int start(); // connects to the connect address and waits for it; 0 when connected

    int run(); // 1 when the connection has ended by itself, else 0
    int stop();

protected:
    bool parseFrame(std::string_view frame) override { return parseMessage(*this, frame); }

private:
    struct Attempt {
        int socket; // isn't connected yet
        const addrinfo* address;
    };

    int endLookup();
    int tryNextAddress();
    int getConnectStatus(const Attempt& attempt) const;
    void closeConnecting();

    std::future<AddressList> lookup; // while it is under way
    AddressList addresses{nullptr, &freeaddrinfo};
    const addrinfo* nextAddress = nullptr; // the first that hasn't been tried
    std::vector<Attempt> attempts;
    i64 deadline = 0, nextAttemptTime = 0; // steady milliseconds
};

}
