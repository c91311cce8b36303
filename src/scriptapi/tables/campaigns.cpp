// When a campaign that comes again and again begins and ends next. Times are the server's seconds.
#include "framework/numbers.h"
#include "model/economy/formulas.h"
#include "scriptapi/functions.h"
#include "scriptapi/tables/rows.h"
#include "tables/system.h"

namespace {

// Works out the next occurrence of the campaigns of one type. earliestPeriod asks nextPeriod about
// each schedule that has a period rule and keeps the smallest positive start. Both script
// functions take their answer from that one period, so begin and end belong together for the same
// type and time. A negative length stands for a period without end, and 0 is answered when nothing
// comes.
std::optional<Period> nextPeriod(const Config::CampaignScheduleInfo& schedule, int now) {
    const auto periodAt = [&](i64 time) {
        return computePeriodTiming(schedule.periodRule, schedule.periodParam, schedule.beginTime, time);
    };
    std::optional<Period> period = periodAt(now);
    // A period that has already begun is skipped by asking again at its end: start 100, length 50
    // and now 120 lead to the period at 150. One that starts exactly now still counts, and behind
    // an endless one nothing follows.
    if (period && period->start < now)
        period = period->length < 0 ? std::nullopt : periodAt(i64(period->start) + period->length);
    // Shortens the period to the schedule's own length, which also gives an endless period an end.
    // It comes after the step above, which needs the full length to get past the running period.
    if (period && schedule.timeLength >= 0 && (period->length < 0 || period->length > schedule.timeLength))
        period->length = schedule.timeLength;
    return period;
}

std::optional<Period> earliestPeriod(int type, int now) {
    const auto schedules = CampaignScheduleInfoReader::getInstance().listScheduleByType(u32(type));
    std::optional<Period> earliest;
    for (const auto& schedule : schedules) {
        const auto period = schedule->periodRule.empty() ? std::nullopt : nextPeriod(*schedule, now);
        if (period && period->start > 0 && (!earliest || period->start < earliest->start))
            earliest = period;
    }
    return earliest;
}

int r_GetCampaignScheduleNextBeginTime(int type, int now) {
    const auto period = earliestPeriod(type, now);
    return period ? period->start : 0;
}

int r_GetCampaignScheduleNextEndTime(int type, int now) { // -1: it will never end
    const auto period = earliestPeriod(type, now);
    if (!period)
        return 0;
    return period->length < 0 ? -1 : saturatedSum(period->start, period->length);
}

}

const ScriptTable campaignScheduleFunctions{
    everySpace, {SCRIPT_FN(GetCampaignScheduleNextBeginTime), SCRIPT_FN(GetCampaignScheduleNextEndTime)}};
