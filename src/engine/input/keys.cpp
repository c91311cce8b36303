/*
 * Passes the back key, the menu key and the wheel to the added targets, all through tell(). Each
 * target has a shared slot whose pointer remove() sets to null, so a walk that is under way sees
 * that the target has left.
 */
#include "engine/input/keys.h"

#include "engine/input/slots.h"
#include "engine/input/text_entry.h"

namespace engine {

struct Keys::Slot {
    KeyTarget* target; // null: it has left
};

KeyTarget::~KeyTarget() {
    if (Keys* keys = Keys::find())
        keys->remove(*this);
}

Keys::Keys() = default;
Keys::~Keys() = default;

void Keys::add(KeyTarget& target) {
    // A target that is added again keeps its slot but moves to the end.
    auto slot = takeSlot(slots, target);
    slots.push_back(slot ? slot : std::make_shared<Slot>(Slot{&target}));
}

void Keys::remove(KeyTarget& target) {
    if (const auto slot = takeSlot(slots, target))
        slot->target = nullptr;
}

void Keys::tell(const std::function<void(KeyTarget&)>& call) {
    // Walks over a copy, as a call may add or remove targets; one added meanwhile isn't told until
    // the next event.
    for (const auto& slot : std::vector(slots)) {
        const auto held = hold(slot->target);
        if (slot->target)
            call(*slot->target);
    }
}

void Keys::feedBack() {
    if (TextEntry* entry = TextEntry::find(); entry && entry->listener())
        return entry->close();
    tell([](KeyTarget& target) { target.backKey(); });
}

void Keys::feedMenu() {
    tell([](KeyTarget& target) { target.menuKey(); });
}

void Keys::feedWheel(int delta) {
    tell([delta](KeyTarget& target) { target.wheel(delta); });
}

} // namespace engine
