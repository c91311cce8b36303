/*
 * Builds actions that drive a progress bar or a scroll view directly. Each has a start function,
 * which casts the node and captures what the movement begins with, and returns a step that is
 * called with the share done so far. A node of the wrong class gets a step that does nothing, so a
 * sequence keeps its timing.
 */
#include "ui/actions/widget_actions.h"

#include "ui/views/zel_scroll_view.h"
#include "ui/widgets/zel_progress_bar.h"

#include <algorithm>

using engine::Action;

Action ZelProgressbarValueChangeAction(float seconds, float from, float to, std::function<void(float)> changed) {
    return {.seconds = seconds, .start = [=](engine::Node& node) -> Action::Step {
                return [=, bar = dynamic_cast<ZelProgressBar*>(&node)](float share) {
                    if (!bar)
                        return;
                    // From 20 to 80 percent, share 0.5 is 50 percent and sets 0.5. The bar has the
                    // value before `changed` hears it.
                    const float value = (from + (to - from) * share) / 100;
                    bar->setValue(value);
                    if (changed)
                        changed(value);
                };
            }};
}

Action ZelScrollViewContainerMove(float seconds, bool vertical, float distance) {
    return {.seconds = seconds, .start = [=](engine::Node& node) -> Action::Step {
                auto* view = dynamic_cast<ZelScrollView*>(&node);
                if (!view)
                    return [](float) {};
                // The start offset is read once and each step counts from it, so rounding doesn't
                // add up. Axis 0 is x, 1 is y.
                return [=, axis = int(vertical), start = view->restingOffset()](float share) {
                    // Asked anew at each step, so the limit follows content that changes its size
                    // meanwhile.
                    const float lowest = view->minContainerOffset()[axis];
                    if (lowest >= 0)
                        return; // all of it is in sight
                    engine::Vec2 offset = start;
                    // Offsets run from `lowest`, which is negative here, up to 0. From -50 by -100
                    // with lowest -120, share 0.5 gives -100 and share 1 stops at -120. The other
                    // axis keeps its start value.
                    offset[axis] = std::clamp(start[axis] + distance * share, lowest, 0.0f);
                    view->placeAt(offset);
                };
            }};
}
