// Which function handles which message.
#pragma once

#include "framework/sockets/message.h"

#include <functional>
#include <span>
#include <vector>

namespace Kelm {

class Session;

// One row of a list of handlers. A handler that answers false ends the connection. It may throw
// when the message is shorter than what it reads.
struct SessionCommand {
    u16 number;
    std::function<bool(Session&, Message&)> handler;
};

// Is told before and after each handler, also of one that throws.
template<class Subject> struct RunTimeContext {
    virtual ~RunTimeContext() = default;
    virtual void before(Subject& subject) = 0;
    virtual void after(Subject& subject) noexcept = 0;
};

// The handlers of one class of sessions. Those of the framework (pings, the protocol version) are
// always there; a later registration replaces an earlier one.
class CommandFactory {
public:
    static constexpr u16 SYS_PING_REQ = 0xfffa, SYS_PING_ACK = 0xfffb, PROTOCOL_VERSION_NTF = 0xfffc;

    CommandFactory();
    void registerCommands(std::span<const SessionCommand> commands);
    void registerCommand(const SessionCommand& command);
    void registerRunTimeCheck(RunTimeContext<Session>* context) { runTimeCheck = context; } // borrowed; nullptr: none

    // Answers what the handler answers. Throws UnhandledMessageException when there is none, and
    // OutOfBoundException when the frame is too short for a number.
    bool parseMessage(Session& session, std::string_view frame) const;

private:
    std::vector<u16> slots; // by message number: the place in `handlers`, 0 for none
    std::vector<std::function<bool(Session&, Message&)>> handlers;
    RunTimeContext<Session>* runTimeCheck = nullptr;
};

}
