// Queues of timers, one for each group of individuals. An individual whose timers fire too often is
// isolated: its timers wait in a queue of their own, which drains slowly.
#pragma once

#include "framework/toolbox/ordmere.h"
#include "framework/types.h"

#include <compare>
#include <functional>
#include <vector>

namespace Kelm {

struct TimeAxisOrderedTimeType {
    i64 time = 0;
    u64 sequence = 0; // timers of one time fire in the order in which they were queued
    auto operator<=>(const TimeAxisOrderedTimeType&) const = default;
};

class TimeAxisOrdered;

// Leaves its axis when it ends. An axis must outlive its timers.
class TimeAxisOrderedTimer {
public:
    TimeAxisOrderedTimer() = default;
    TimeAxisOrderedTimer(const TimeAxisOrderedTimer&) = delete;
    TimeAxisOrderedTimer& operator=(const TimeAxisOrderedTimer&) = delete;
    virtual ~TimeAxisOrderedTimer() { stop(); }

    void stop();
    i64 getTime() const { return at.time; }

private:
    friend class TimeAxisOrdered;
    TimeAxisOrdered* axis = nullptr;
    TimeAxisOrderedTimeType at;
    std::size_t handle = 0;
};

class TimeAxisOrdered {
public:
    bool insert(TimeAxisOrderedTimer& timer, i64 time); // takes it off its old axis; false when full
    void remove(TimeAxisOrderedTimer& timer);
    TimeAxisOrderedTimer* getEarliest() const { return heap.empty() ? nullptr : heap.top(); }
    bool isDue(i64 now) const { return !heap.empty() && heap.top()->getTime() <= now; }
    bool empty() const { return heap.empty(); }

private:
    struct Earlier {
        bool operator()(const TimeAxisOrderedTimer* a, const TimeAxisOrderedTimer* b) const { return a->at < b->at; }
    };
    Ordmere::BinaryHeapWithIterator<TimeAxisOrderedTimer*, Earlier> heap{32, 16'777'216};
    u64 sequence = 0;
};

class GroupingAxisGroupControl;

struct GroupingAxisIndividual {
    GroupingAxisGroupControl* control = nullptr;
    std::size_t groupIndex = 0;
    u32 serial = 0; // of the service pass in which the weight was updated
    u32 weight = 0;
    u32 isolated = 0; // how many of its timers are
};

class GroupingAxisTimer : public TimeAxisOrderedTimer {
public:
    virtual GroupingAxisIndividual* getIndividual() = 0; // nullptr: never isolated
    virtual void onTime(i64 time) = 0;                   // may queue the timer again, or destroy it

    bool resetGroupingTimer(i64 time); // false without an individual or its group
    void stopGroupingTimer() { stop(); }
};

// Missing functions answer -1: no limit, no recovery.
struct GroupRule {
    std::function<int()> timersPerRoutine;
    std::function<int()> weightLimit;
    std::function<int()> recoverSpeed; // hundredths of a weight per service pass
};
using RoutineRule = std::function<int()>; // isolated timers per routine; missing: 1

class GroupingAxisGroupControl {
public:
    GroupingAxisGroupControl(std::size_t groupCount, std::vector<GroupRule> groupRules = {},
                             RoutineRule routineRule = nullptr);

    TimeAxisOrdered* getGroupAxis(std::size_t index) { return index < axes.size() ? &axes[index] : nullptr; }
    TimeAxisOrdered& getIsolateAxis() { return isolation; }
    std::size_t getGroupCount() const { return axes.size(); }

    int routine(i64 now); // how many timers fired

private:
    int routineCommon(std::size_t group, i64 now);
    int routineIsolate(i64 now);
    void updateWeight(GroupingAxisIndividual& individual, int speed) const;
    bool countWeightCheckOverWeight(GroupingAxisIndividual& individual, int limit, int speed) const;

    std::vector<TimeAxisOrdered> axes;
    TimeAxisOrdered isolation;
    std::vector<GroupRule> groupRules;
    RoutineRule routineRule;
};

}
