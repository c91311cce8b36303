#include "framework/service/module_init.h"

#include "framework/bytes/protocol_version.h"
#include "framework/log/log.h"

int ModuleInit::start() {
    Kelm::ProtocolVersion::getInstance().setVersion(Proto::version);
    for (const int status : {0, 1, 2})
        Kelm::Log::setLogLevel(status, Kelm::ALL_LOG_LEVEL);
    Kelm::Log::logdebug_f("Log Level:%d", Kelm::Log::getLogLevel(0));
    return 0;
}
