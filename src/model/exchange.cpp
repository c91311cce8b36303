#include "model/exchange.h"

#include "framework/log/frame_log.h"
#include "framework/log/log.h"
#include "launch/login_config.h"
#include "net/net_message.h"

bool sendPayload(u16 number, const std::string& payload) {
    if (payload.size() > Kelm::Message::sizeMax - Kelm::Message::headerSize) {
        Kelm::Log::logecho_f(Kelm::ERROR_LOG_LEVEL, "Message[%u]:%zu bytes are too many", number, payload.size());
        return false;
    }
    return NetMessage::getInstance().sendMessage(number, payload);
}

void reportUnwritten(u16 number, const std::exception& error) {
    Kelm::Log::logecho_f(Kelm::ERROR_LOG_LEVEL, "Message[%u] is not sent:%s", number, error.what());
}

void Trace::write(const std::string& rest) const {
    if (text && getLoginInfo().enableTraceLog)
        doTraceLog((front ? front() : "") + text + rest);
}

Kelm::SessionCommand handlerRow(u16 number, const Trace& trace, void (*handle)(Kelm::Message&, const Trace&)) {
    return {number, [trace, handle](Kelm::Session&, Kelm::Message& message) {
                handle(message, trace);
                if (trace.form == Trace::afterWork)
                    trace.write();
                return true;
            }};
}
