#include "framework/sockets/command.h"

#include "framework/service/runtime_monitor.h"
#include "framework/sockets/session.h"

namespace Kelm {

static bool onSysPingReq(Session& session, Message&) {
    session.sendMessage(CommandFactory::SYS_PING_ACK);
    return true;
}

static bool ignore(Session&, Message&) { return true; }

static bool onDummyMessage(Session&, Message& message) {
    throw UnhandledMessageException(
        formatText("unhandled msg ID:%d size:%d", message.ID(), int(message.frame().size())));
}

CommandFactory::CommandFactory() : slots(65'536), handlers{onDummyMessage} {
    registerCommand({SYS_PING_REQ, onSysPingReq});
    registerCommand({SYS_PING_ACK, ignore});
    registerCommand({PROTOCOL_VERSION_NTF, ignore});
}

void CommandFactory::registerCommand(const SessionCommand& command) {
    u16& slot = slots[command.number];
    if (slot == 0) {
        slot = static_cast<u16>(handlers.size());
        handlers.push_back(command.handler);
    } else {
        handlers[slot] = command.handler;
    }
}

void CommandFactory::registerCommands(std::span<const SessionCommand> commands) {
    for (const SessionCommand& command : commands)
        registerCommand(command);
}

bool CommandFactory::parseMessage(Session& session, std::string_view frame) const {
    Message message(frame);
    const MessageRunTimeMonitorHelper monitor(message.ID());
    if (runTimeCheck)
        runTimeCheck->before(session);
    const struct After {
        RunTimeContext<Session>* context;
        Session& session;
        ~After() {
            if (context)
                context->after(session);
        }
    } after{runTimeCheck, session};
    return handlers[slots[message.ID()]](session, message);
}

}
