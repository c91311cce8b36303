#include "framework/toolbox/work_flow.h"

#include "framework/service/clock.h"

#include <utility>

namespace Kelm {

void WorkFlow::insert(std::unique_ptr<WorkUnit> unit, i64 dueMilliseconds) {
    units.emplace(dueMilliseconds, std::move(unit));
}

void WorkFlow::delay(std::unique_ptr<WorkUnit> unit, i64 milliseconds) {
    insert(std::move(unit), Clock::getMilliseconds() + milliseconds);
}

void WorkFlow::routine() {
    const auto end = units.upper_bound(Clock::getMilliseconds());
    std::multimap<i64, std::unique_ptr<WorkUnit>> due;
    while (units.begin() != end)
        due.insert(due.end(), units.extract(units.begin()));
    for (const auto& [time, unit] : due) {
        unit->run();
        unit->release();
    }
}

void WorkFlow::clear() {
    for (const auto& [time, unit] : std::exchange(units, {}))
        unit->release();
}

}
