#include "model/trace_log.h"

#include "framework/log/frame_log.h"
#include "launch/login_config.h"

void doTraceLog(std::string_view text) {
    if (getLoginInfo().enableTraceLog)
        forceLogOverToLevel(text, {}, Kelm::OFF_LOG_LEVEL);
}
