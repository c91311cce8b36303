#include "model/exchange.h"

#include "framework/log/frame_log.h"
#include "framework/log/log.h"
#include "launch/login_config.h"
#include "net/net_message.h"

bool sendPayload(u16 number, const std::string& payload) {
    if (payload.size() > Kelm::Message::sizeMax - Kelm::Message::headerSize) {
        Kelm::Log::logerror_f("Message[%u]:%zu bytes are too many", number, payload.size());
        return false;
    }
    return NetMessage::getInstance().sendMessage(number, payload);
}

void doTraceLog(std::string_view text) {
    if (getLoginInfo().enableTraceLog)
        forceLogOverToLevel(text, {}, Kelm::OFF_LOG_LEVEL);
}
