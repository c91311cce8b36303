// Moves along lines and curves. Each is a path, a way of making progress on it, and a place where its points
// count from. Lengths are points of the node's parent.
#pragma once

#include "engine/base/types.h"
#include "engine/scene/action.h"

#include <optional>
#include <vector>

struct PathMove {
    enum Shape {
        line,        // from where the node is to one point
        bezier,      // likewise: two control points, then the end
        spline,      // through all points from the first on, with the same time for each gap
        chordSpline, // the same with time for each gap by its length
    };
    Shape shape = line;
    std::vector<engine::Vec2> points{};
    bool absolute = false; // else they count from where the node is at the start
    float tension = 0.5f;  // of a spline

    // Without it the node goes evenly, and what else moves it meanwhile is added. With it the path alone
    // counts, and the speed changes evenly from this one: in points for the whole time on a line, in
    // multiples of the even speed on a curve. Above twice that, the node overshoots and comes back. A spline
    // then lingers at its last point for as long as a gap takes.
    std::optional<float> startSpeed{};
};

// No action when the points don't suit the shape. But without any, a spline with a start speed reports the fault
// and only takes its time, and a chord spline has the one point (0, 0). Splines have a way back.
engine::Action moveOnPath(float seconds, PathMove move);
