/*
 * Turns raw finger events into calls on the targets that claimed the touch. feed() looks the
 * finger up among the active touches: a new one goes to begin(), which offers it to the slots in
 * order and collects the claimers, and later events go to those claimers alone. Slots are shared
 * between the list and the claimers, so setting a slot's target to null silences it in both. Each
 * touch ends through finish().
 */
#include "engine/input/touches.h"

#include "engine/base/screen.h"
#include "engine/input/slots.h"

namespace engine {

struct Touches::Slot {
    TouchTarget* target; // null: it has left
    int priority;
    bool swallows;
};

struct Touches::Active {
    Touch touch;
    std::vector<std::shared_ptr<Slot>> claimers{};
    bool over = false;

    void move(Vec2 framePixel) {
        const Screen& screen = Screen::get();
        // toWorld() gets y counted from the bottom: in a frame 720 high, a y of 20 becomes 700.
        touch.world = screen.toWorld({framePixel.x, screen.frameSize.y - framePixel.y});
        touch.inView = framePixel / screen.viewScale();
    }
    void tell(void (TouchTarget::*call)(const Touch&)) {
        for (std::size_t i = 0; i < claimers.size(); ++i) {
            const auto slot = claimers[i];
            const auto held = hold(slot->target);
            if (slot->target)
                (slot->target->*call)(touch);
        }
    }
};

TouchTarget::~TouchTarget() {
    if (Touches* touches = Touches::find())
        touches->remove(*this);
}

Touches::Touches() = default;
Touches::~Touches() = default;

void Touches::add(TouchTarget& target, int priority, bool swallows) {
    // The old slot is used again because running touches hold it among their claimers; a fresh one
    // would cut the target off from them.
    auto slot = takeSlot(slots, target);
    if (!slot)
        slot = std::make_shared<Slot>();
    *slot = {&target, priority, swallows};
    // Goes behind its equals: among priorities 0, 1, 1, 2 a new 1 lands at index 3.
    slots.insert(std::ranges::upper_bound(slots, priority, {}, [](const auto& other) { return other->priority; }),
                 slot);
}

void Touches::remove(TouchTarget& target) {
    if (const auto slot = takeSlot(slots, target))
        slot->target = nullptr;
}

void Touches::clear() {
    for (const auto& slot : std::exchange(slots, {}))
        slot->target = nullptr;
}

void Touches::feed(TouchPhase phase, int finger, Vec2 framePixel) {
    if (!isFinite(framePixel))
        return;
    const auto found = std::ranges::find(active, finger, [](const auto& touch) { return touch->touch.finger; });
    const auto known = found != active.end() ? *found : nullptr;
    if (phase == TouchPhase::began) {
        if (known) // its end got lost
            finish(known, &TouchTarget::touchCancelled);
        return begin(finger, framePixel);
    }
    if (!known)
        return;

    known->move(framePixel);
    if (phase == TouchPhase::moved)
        known->tell(&TouchTarget::touchMoved);
    else
        finish(known, phase == TouchPhase::ended ? &TouchTarget::touchEnded : &TouchTarget::touchCancelled);
}

void Touches::begin(int finger, Vec2 framePixel) {
    const auto touch = std::make_shared<Active>(Active{.touch = {finger, {}, {}}});
    touch->move(framePixel);
    active.push_back(touch);
    for (const auto& slot : std::vector(slots)) {
        const auto held = hold(slot->target);
        // The target is checked twice, as it may have left before its turn or during its own
        // touchBegan().
        if (!slot->target || !slot->target->touchBegan(touch->touch) || !slot->target)
            continue;
        if (touch->over) { // cancelled from inside, so the claimer hasn't heard of it
            slot->target->touchCancelled(touch->touch);
            return;
        }
        touch->claimers.push_back(slot);
        if (slot->swallows)
            return;
    }
}

void Touches::finish(std::shared_ptr<Active> touch, void (TouchTarget::*call)(const Touch&)) {
    // The mark and the removal both come before the calls. A listener that calls cancelAll() or
    // feeds the same finger from inside no longer finds this touch, so its claimers hear one end
    // only.
    if (std::exchange(touch->over, true))
        return;
    std::erase(active, touch);
    touch->tell(call);
}

void Touches::cancelAll() {
    // A copy, since finish() erases from the list.
    for (const auto& touch : std::vector(active))
        finish(touch, &TouchTarget::touchCancelled);
}

} // namespace engine
