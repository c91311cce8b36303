// Work that is done when its time has come.
#pragma once

#include "framework/types.h"

#include <map>
#include <memory>

namespace Kelm {

struct WorkUnit {
    virtual ~WorkUnit() = default;
    virtual void run() = 0;
    virtual void release() {} // after run(), or instead of it when the flow is cleared
};

class WorkFlow {
public:
    ~WorkFlow() { clear(); }

    void insert(std::unique_ptr<WorkUnit> unit, i64 dueMilliseconds);
    void delay(std::unique_ptr<WorkUnit> unit, i64 milliseconds); // from now on, by the clock
    void routine(); // runs what is due, in the order of time; units may insert new ones
    void clear();

private:
    std::multimap<i64, std::unique_ptr<WorkUnit>> units;
};

}
