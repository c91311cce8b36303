// For walks along records that name other records. A table may lead in a circle, or branch so often
// that the walk would never end: then a step is refused, and the walker gives its neutral answer.
//
//   int measure(u32 group, Kelm::CycleGuard& guard) {
//       const auto step = guard.enter(group);
//       return step ? ... measure(next, guard) ... : 0;
//   }
//
// A record that is reached on two ways, but not from itself, is entered both times.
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
        // Where this is inlined, GCC 12 misses that the destructor takes `this` back, and warns.
        [[gnu::noinline]] Step(CycleGuard& guard, u64 id) : guard(guard), before(guard.last), id(id) {
            int depth = 0;
            allowed = guard.stepsLeft > 0;
            for (const Step* step = before; step && allowed; step = step->before)
                allowed = step->id != id && ++depth < deepest;
            if (allowed)
                --guard.stepsLeft;
            guard.last = this;
        }

        CycleGuard& guard;
        const Step* const before;
        const u64 id;
        bool allowed;
    };

    Step enter(u64 id) { return Step(*this, id); }

private:
    static constexpr int deepest = 500;

    const Step* last = nullptr;
    int stepsLeft = 20'000;
};

}
