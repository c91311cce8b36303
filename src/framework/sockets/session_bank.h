// A listening socket and the sessions that it accepts: a fixed number of them, used again and again.
// The owner calls run() once per service pass.
#pragma once

#include "framework/sockets/session.h"

#include <memory>
#include <vector>

namespace Kelm {

class SessionBank;

// One accepted connection.
class SessionS : public Session {
public:
    using Session::Session;

    u16 getIndex() const { return index; }   // its place in the bank
    u32 getSerial() const { return serial; } // differs for every connection
    void setBroadcast(bool on) { broadcast = on; }

protected:
    bool parseFrame(std::string_view frame) override { return commands->parseMessage(*this, frame); }

private:
    friend class SessionBank;
    const CommandFactory* commands = nullptr;
    u16 index = 0;
    u32 serial = 0;
    bool broadcast = true;
};

class SessionBank : public Selectable, public CommandFactory {
public:
    virtual ~SessionBank();

    // Before start(). Port 0 leaves the choice to the system; getListenPort() tells it then.
    void setListenAddress(const std::string& host, u16 port);
    const std::string& getListenHost() const { return listenHost; }
    u16 getListenPort() const { return listenPort; }
    bool setMaxSessions(u16 count); // false while a session is active

    int start(); // 0, or 1 to 6 when it can't listen; the reason is in the log
    int run();
    int stop();
    void setAccepting(bool on) { accepting = on; }

    SessionS* findSession(u16 index, u32 serial) const; // nullptr when that connection is gone
    const std::vector<SessionS*>& getActiveSessions() const { return active; }
    void closeSession(SessionS& session);
    void broadcast(u16 number, std::string_view payload);
    void clearSessions();

protected:
    virtual std::unique_ptr<SessionS> createSession() = 0;
    virtual void onSessionClosed(SessionS& session) { reuse(session); }
    void reuse(SessionS& session) { unused.push_back(&session); }

private:
    void acceptNext();

    bool accepting = true;
    std::string listenHost;
    u16 listenPort = 0;
    int listening = -1;
    u32 nextSerial = 0;
    std::vector<std::unique_ptr<SessionS>> sessions; // by index
    std::vector<SessionS*> unused, active;
};

// A bank whose closed sessions stay out of use until their owner has finished with them.
class ReclaimSessionBank : public SessionBank {
public:
    void reclaimUnusableSession(SessionS& session) { reuse(session); }

protected:
    void onSessionClosed(SessionS&) override {}
};

}
