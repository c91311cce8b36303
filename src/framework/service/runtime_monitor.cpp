#include "framework/service/runtime_monitor.h"

#include "framework/log/log.h"
#include "framework/service/clock.h"

#include <sys/time.h>

namespace Kelm {
namespace {
constexpr i64 slowPass = 10, slowModule = 5; // milliseconds
}

i64 RunTimeMonitor::getRunMilliseconds() {
    timeval now{};
    Clock::gettimeofday(now);
    return i64{now.tv_sec} * 1000 + now.tv_usec / 1000;
}

void RunTimeMonitor::setLogName(const std::string& program) { logName = program + "_"; }

void RunTimeMonitor::setCheckStartTime(i64 milliseconds) {
    if (!exists())
        return;
    getInstance().checkStart = milliseconds;
    getInstance().infos.clear();
}

void RunTimeMonitor::insertModuleInfo(const Info& info) {
    if (exists())
        getInstance().infos.push_back(info);
}

void RunTimeMonitor::logPass() {
    if (!exists())
        return;
    const RunTimeMonitor& monitor = getInstance();
    const bool isSlow = getRunMilliseconds() - monitor.checkStart >= slowPass;
    for (const Info& info : monitor.infos) {
        if (isSlow)
            Log::flog_f(WARN_LOG_LEVEL, (monitor.logName + "runtime_all_").c_str(), ".log", "%s:%d cost:%lld",
                        info.name, info.number, static_cast<long long>(info.cost));
        if (info.cost >= slowModule)
            Log::flog_f(WARN_LOG_LEVEL, (monitor.logName + "runtime_one_").c_str(), ".log", "%s:%d cost:%lld",
                        info.name, info.number, static_cast<long long>(info.cost));
    }
}

}
