/*
 * Runs timers by due time on one axis per group and slows down individuals whose timers fire too
 * often. routine() serves the groups first; a timer whose individual is over its weight limit
 * moves to a shared isolation axis, which is drained afterwards under an allowance of its own.
 * Weight rises with each due timer and falls with the service's run serial. A timer sits on one
 * axis at most, and it is taken off before its callback runs.
 */
#include "framework/toolbox/grouping_axis.h"

#include "framework/log/log.h"
#include "framework/service/service.h"

namespace Kelm {

// A group rule that isn't set gives -1, which means no limit, or no recovery in the case of the
// speed.
static int ask(const std::function<int()>& rule, int otherwise = -1) { return rule ? rule() : otherwise; }

void TimeAxisOrderedTimer::stop() {
    if (axis)
        axis->remove(*this);
}

bool TimeAxisOrdered::insert(TimeAxisOrderedTimer& timer, i64 time) {
    // The timer must be off its old axis before its key changes. If the insertion fails, it stays
    // off.
    timer.stop();
    // The growing sequence number tells timers with the same time apart.
    timer.at = {time, sequence++};
    const auto [handle, isInserted] = heap.insert(&timer);
    if (isInserted) {
        timer.axis = this;
        timer.handle = handle;
    }
    return isInserted;
}

void TimeAxisOrdered::remove(TimeAxisOrderedTimer& timer) {
    if (timer.axis != this)
        return;
    heap.erase(timer.handle);
    timer.axis = nullptr;
}

bool GroupingAxisTimer::resetGroupingTimer(i64 time) {
    // The old timing ends even if no axis is found for a new one.
    stop();
    const GroupingAxisIndividual* individual = getIndividual();
    TimeAxisOrdered* axis =
        individual && individual->control ? individual->control->getGroupAxis(individual->groupIndex) : nullptr;
    return axis && axis->insert(*this, time);
}

GroupingAxisGroupControl::GroupingAxisGroupControl(std::size_t groupCount, std::vector<GroupRule> rules,
                                                   RoutineRule routineRule)
    : axes(groupCount),
      groupRules(std::move(rules)),
      routineRule(std::move(routineRule)) {
    // Groups without a rule get an empty one, so that each group index is valid in both lists.
    groupRules.resize(groupCount);
}

int GroupingAxisGroupControl::routine(i64 now) {
    int fired = 0;
    for (std::size_t group = 0; group < axes.size(); ++group)
        fired += routineCommon(group, now);
    return fired + routineIsolate(now);
}

void GroupingAxisGroupControl::updateWeight(GroupingAxisIndividual& individual, int speed) const {
    const u32 serial = Service::getInstance().getRunSerial();
    if (individual.serial < serial && speed >= 0) {
        // Subtracts two rounded totals instead of rounding the difference, so small steps lose
        // nothing. At speed 50, serial 1 to 2 recovers 1 and 2 to 3 recovers 0; rounding each step
        // would give 0 forever. The cap at the weight keeps the unsigned value from wrapping.
        const u64 recovered = u64{serial} * speed / 100 - u64{individual.serial} * speed / 100;
        individual.weight -= static_cast<u32>(std::min<u64>(recovered, individual.weight));
    }
    individual.serial = serial;
    // A timer stopped while isolated leaves without lowering the count. An empty axis proves that
    // nobody is isolated, so the count starts afresh.
    if (isolation.empty())
        individual.isolated = 0;
}

bool GroupingAxisGroupControl::countWeightCheckOverWeight(GroupingAxisIndividual& individual, int limit,
                                                          int speed) const {
    updateWeight(individual, speed);
    if (limit < 0)
        return false;
    // The weight stops at twice the limit plus 1, so recovery takes a bounded time. With limit 3
    // it is over from 4 on and stops at 7.
    if (individual.weight <= 2 * static_cast<u64>(limit))
        ++individual.weight;
    return individual.weight > static_cast<u32>(limit);
}

int GroupingAxisGroupControl::routineCommon(std::size_t group, i64 now) {
    TimeAxisOrdered& axis = axes[group];
    if (!axis.isDue(now))
        return 0;
    const GroupRule& rule = groupRules[group];
    const int allowed = ask(rule.timersPerRoutine), limit = ask(rule.weightLimit), speed = ask(rule.recoverSpeed);
    int fired = 0;
    while ((allowed < 0 || fired < allowed) && axis.isDue(now)) {
        auto& timer = static_cast<GroupingAxisTimer&>(*axis.getEarliest());
        // Off the axis before the callback, which may then start the timer again.
        axis.remove(timer);
        GroupingAxisIndividual* individual = timer.getIndividual();
        // The weight is counted even for an isolated individual. While any of its timers wait in
        // isolation, new ones follow them there, even below the limit. A timer without an
        // individual fires at once.
        if (!individual || (!countWeightCheckOverWeight(*individual, limit, speed) && individual->isolated == 0)) {
            ++fired;
            timer.onTime(timer.getTime());
            continue;
        }
        // Keeps its original time, so it is due there already. Moving it doesn't use up the
        // group's allowance.
        isolation.insert(timer, timer.getTime());
        if (individual->isolated++ == 0)
            Log::logerror_f("GroupingAxisGroupControl[Serial%u]::routineCommon: groupIndex %lu Individual "
                            "Isolated(overWeight:%lu,by limit %lu,recover speed %lu/100)!",
                            individual->serial, static_cast<unsigned long>(group),
                            static_cast<unsigned long>(individual->weight), static_cast<unsigned long>(limit),
                            static_cast<unsigned long>(speed));
    }
    return fired;
}

int GroupingAxisGroupControl::routineIsolate(i64 now) {
    if (!isolation.isDue(now))
        return 0;
    int fired = 0;
    // One timer per routine unless the rule says otherwise. Unlike in the groups, a negative
    // number allows none.
    for (const int allowed = ask(routineRule, 1); fired < allowed && !isolation.empty(); ++fired) {
        if (!isolation.isDue(now)) {
            Log::logwarning_f("routineBlackList!!!");
            break;
        }
        auto& timer = static_cast<GroupingAxisTimer&>(*isolation.getEarliest());
        isolation.remove(timer);
        if (GroupingAxisIndividual* individual = timer.getIndividual(); individual && individual->isolated > 0)
            --individual->isolated;
        timer.onTime(timer.getTime());
    }
    if (fired > 0 && isolation.empty())
        Log::logerror_f("GroupingAxisGroupControl::routineIsolate:Isolate All Clear(That is not an error,but it was "
                        "caused by some error).");
    return fired;
}

}
