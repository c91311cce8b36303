// Where a face looks: it speeds up towards its target and brakes before it. Both run from -1 to 1, y goes up.
#pragma once

#include "character/motion.h"
#include "engine/base/types.h"

class L2DTargetPoint {
public:
    void set(engine::Vec2 point) { target = point; }
    void update(character::Milliseconds now); // once a frame; the first one only reads the clock
    engine::Vec2 getFace() const { return face; }

private:
    engine::Vec2 target{0}, face{0};
    engine::Vec2 velocity{0}; // in one frame
    std::optional<character::Milliseconds> lastTime;
};
