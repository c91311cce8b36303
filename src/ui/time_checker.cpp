/*
 * Times the life of an object: the constructor takes the start, the destructor reports a cost that
 * reaches the threshold, to the log and the console. Whether it measures is settled once in the
 * constructor, so a check begun while the switch was off stays silent to its end.
 */
#include "ui/time_checker.h"

#include "engine/base/log.h"
#include "framework/log/log.h"
#include "framework/service/check_run_time.h"
#include "script/vesk_game.h"

TimeChecker::TimeChecker(const char* name, std::string_view place, int number, int threshold, std::string_view detail)
    : enabled(VeskGame::get().isTimeOutCheckerEnabled()),
      name(name),
      number(number),
      threshold(threshold) {
    if (!enabled)
        return;
    this->place = place;
    this->detail = detail;
    start = Kelm::CheckRunTime::getRunTime();
}

TimeChecker::~TimeChecker() {
    if (!enabled)
        return;
    const i64 cost = Kelm::CheckRunTime::getRunTime() - start;
    if (cost >= threshold)
        doTimeOut(cost);
}

void TimeChecker::doTimeOut(i64 cost) const {
    constexpr const char* format = "%s:%d:(%s) %s cost:%d";
    Kelm::Log::flog_f(Kelm::WARN_LOG_LEVEL, "time", ".log", format, place.c_str(), number, name, detail.c_str(),
                      int(cost));
    engine::logLine(format, place.c_str(), number, name, detail.c_str(), int(cost));
}
