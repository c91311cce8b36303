// Actions for one kind of widget. On any other node they only take their time.
#pragma once

#include "engine/scene/action.h"

// Of a progress bar, in percent. `changed` hears each value as a share of the bar.
engine::Action ZelProgressbarValueChangeAction(float seconds, float from, float to,
                                               std::function<void(float value)> changed = {});

// Scrolls by so many points, and no further than the content reaches.
engine::Action ZelScrollViewContainerMove(float seconds, bool vertical, float distance);
