#include "framework/service/check_run_time.h"

#include "framework/log/log.h"
#include "framework/service/runtime_monitor.h"

namespace Kelm {

CheckRunTime::CheckRunTime(const char* name, const char* file, int line, int threshold, i64 start, bool enabled)
    : start(start < 0 ? getRunTime() : start),
      name(name),
      file(file),
      line(line),
      threshold(threshold),
      enabled(enabled) {}

CheckRunTime::~CheckRunTime() {
    if (enabled)
        checkTimeOut(threshold);
}

i64 CheckRunTime::getRunTime() { return RunTimeMonitor::getRunMilliseconds(); }

void CheckRunTime::checkTimeOut(int threshold, const TimeOut& callback) const {
    const i64 cost = checkCostTime();
    if (cost < threshold || (callback && callback(*this, cost) != 0))
        return;
    onTimeOut(cost);
}

void CheckRunTime::onTimeOut(i64 cost) const {
    Log::flog_f(WARN_LOG_LEVEL, "time", ".log", "%s:%d:(%s) cost:%d", file, line, name, static_cast<int>(cost));
}

}
