/*
 * Links each step to the one before it, and refuses a step whose id is already in that chain, that
 * lies too deep, or that finds the budget spent.
 */
#include "framework/containers/cycle_guard.h"

#include "framework/log/log.h"

namespace Kelm {

CycleGuard::Step::Step(CycleGuard& guard, u64 id, int cost) : guard(guard), before(guard.last), id(id) {
    int depth = 0;
    allowed = !isSpent();
    for (const Step* step = before; step && allowed; step = step->before)
        allowed = step->id != id && ++depth < deepest;
    if (allowed) {
        stepsLeft -= cost;
        if (isSpent())
            Log::logerror_f("A walk through the tables was ended after more than %d steps, at record %u", budget,
                            u32(id));
    }
    // A refused step is linked as well, because its destructor puts the previous one back in
    // either case.
    guard.last = this;
}

}
