// For walks along records that name other records. A table may lead in a circle, or branch so often
// that the walk would never end: then a step is refused, and the walker gives its neutral answer.
//
//   int measure(u32 group, Kelm::CycleGuard& guard) {
//       const auto step = guard.enter(group);
//       return step ? ... measure(next, guard) ... : 0;
//   }
//
// A record that is reached on two ways, but not from itself, is entered both times.
// Guards that live at the same time share one budget: a walk within a walk has circles of its own, but no new steps.
// No sound table comes near its end, which is logged.
#pragma once

#include "framework/types.h"

namespace Kelm {

class CycleGuard {
public:
    class [[nodiscard]] Step { // the record counts as entered while this lives
    public:
        Step(const Step&) = delete;
        ~Step() { guard.last = before; }
        explicit operator bool() const { return allowed; }

    private:
        friend CycleGuard;
        Step(CycleGuard& guard, u64 id, int cost);

        CycleGuard& guard;
        const Step* const before;
        const u64 id;
        bool allowed;
    };

    CycleGuard() {
        if (living++ == 0)
            stepsLeft = budget;
    }
    CycleGuard(const CycleGuard&) = delete;
    ~CycleGuard() { --living; }

    Step enter(u64 id, int items = 0) { return Step(*this, id, 1 + items); } // each item of the record is a step too
    static bool isSpent() { return stepsLeft <= 0; }

private:
    static constexpr int deepest = 500, budget = 200'000;
    static inline thread_local int living = 0, stepsLeft = 0;

    const Step* last = nullptr;
};

}
