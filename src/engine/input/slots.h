// A dispatcher's list of targets that may come and go while it is walked through.
#pragma once

#include "engine/base/object.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace engine {

template<class Slot, class Target>
std::shared_ptr<Slot> takeSlot(std::vector<std::shared_ptr<Slot>>& slots, Target& target) {
    const auto found = std::ranges::find(slots, &target, [](const auto& slot) { return slot->target; });
    if (found == slots.end())
        return nullptr;
    auto slot = std::move(*found);
    slots.erase(found);
    return slot;
}

// Most targets are nodes, and a node may remove itself in its own call.
template<class Target> Ref<Object> hold(Target* target) { return Ref<Object>(dynamic_cast<Object*>(target)); }

} // namespace engine
