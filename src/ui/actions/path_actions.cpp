/*
 * Turns a PathMove into an engine action. moveOnPath checks the number of points first; the
 * helpers rely on that and index without checks. Once the start position is known, begin makes the
 * points absolute, lets pathOf build a function from progress to position, and bends the progress
 * if there is a start speed. The path functions own copies of their points, so they outlive the
 * calls that made them.
 */
#include "ui/actions/path_actions.h"

#include "engine/actions/actions.h"
#include "engine/base/log.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/geometric.hpp>

using engine::Path;
using engine::Vec2;
using Points = std::vector<Vec2>;

namespace {

// Paths. Progress runs from 0 to 1, and beyond both ends when a move overshoots.

Path linePath(Vec2 start, Vec2 end) {
    return [=](float u) { return start * (1 - u) + end * u; };
}

Path bezierPath(Vec2 start, const Points& p) {
    return [=](float u) {
        const float v = 1 - u;
        return v * v * v * start + 3 * u * v * v * p[0] + 3 * u * u * v * p[1] + u * u * u * p[2];
    };
}

// Between the second point and the third. Tension 0.5 is Catmull-Rom's curve.
Vec2 splinePoint(const std::array<Vec2, 4>& points, float tension, float share) {
    // Share 0 gives points[1] and share 1 gives points[2], so neighbouring gaps join. The outer
    // two points only bend the curve; tension 1 makes s zero and leaves a straight line.
    const float s = (1 - tension) / 2, t = share, t2 = t * t, t3 = t2 * t;
    return points[0] * (-s * t3 + 2 * s * t2 - s * t) + points[1] * ((2 - s) * t3 + (s - 3) * t2 + 1) +
           points[2] * ((s - 2) * t3 + (3 - 2 * s) * t2 + s * t) + points[3] * (s * t3 - s * t2);
}

Path splinePath(const Points& points, float tension, std::size_t gaps) {
    return [=](float u) {
        const float place = u * float(gaps), gap = std::trunc(place);
        // Clamping repeats the end points where a gap has no neighbour, and keeps a negative index
        // from being cast to an unsigned one. With 3 gaps, u = 0.5 is place 1.5: points 0 to 3,
        // share 0.5.
        const auto point = [&](float index) {
            return points[std::size_t(std::clamp(index, 0.0f, points.size() - 1.0f))];
        };
        return splinePoint({point(gap - 1), point(gap), point(gap + 1), point(gap + 2)}, tension, place - gap);
    };
}

Path chordSplinePath(Points points, float tension) {
    if (points.size() == 1)
        return linePath(points[0], points[0]);
    std::vector<float> reached{0}; // the way up to each point
    for (std::size_t i = 1; i < points.size(); ++i)
        reached.push_back(reached.back() + glm::distance(points[i - 1], points[i]));
    // The curve leaves its ends as if the chords went on.
    const Vec2 before = 2.0f * points[0] - points[1], behind = 2.0f * points.back() - points[points.size() - 2];
    // Both extra points must be worked out before this, as the insertion moves every index up by
    // one.
    points.insert(points.begin(), before);
    points.push_back(behind);
    return [=](float u) {
        const float way = u * reached.back();
        // The search leaves out the first and last entries, so end[-1] exists and an overshoot
        // continues the outermost chord. With 0, 10 and 40 reached, u = 0.5 is way 20: the second
        // chord, share 1/3.
        const auto end = std::lower_bound(reached.begin() + 1, reached.end() - 1, way);
        const float chord = end[0] - end[-1];
        const Vec2* p = &points[std::size_t(end - reached.begin()) - 1];
        // Coinciding neighbours have a chord of 0, which must not divide.
        return splinePoint({p[0], p[1], p[2], p[3]}, tension, chord > 0 ? (way - end[-1]) / chord : 0);
    };
}

Path pathOf(const PathMove& move, const Points& points, Vec2 start) {
    switch (move.shape) {
    case PathMove::line:
        return linePath(start, points[0]);
    case PathMove::bezier:
        return bezierPath(start, points);
    case PathMove::spline:
        // With a start speed there is one gap more: 4 points make 4 gaps, and the last point is
        // reached at progress 0.75.
        return splinePath(points, move.tension, points.size() - (move.startSpeed ? 0 : 1));
    default:
        return chordSplinePath(points, move.tension);
    }
}

Path begin(const PathMove& move, Vec2 start) {
    Points points = move.points;
    if (!move.absolute)
        for (Vec2& point : points)
            point += start;
    Path path = pathOf(move, points, start);
    if (!move.startSpeed)
        return path;

    float speed = *move.startSpeed;
    // Progress is a fraction of the line, so a speed in points is divided by its length.
    if (move.shape == PathMove::line) {
        const float length = glm::distance(start, points[0]);
        speed = length > 0 ? speed / length : 0;
    }
    // Progress begins with slope `speed` and is 1 at t = 1 whatever the speed. Speed 3 gives 1.125
    // at t = 0.75, then falls back to 1.
    return [speed, path = std::move(path)](float t) { return path(t * t + speed * t * (1 - t)); };
}

PathMove backwards(PathMove move) {
    // Relative points 0, 10, 30 on one axis become 0, -20, -30; absolute ones are just put in
    // reverse order.
    const Vec2 shift = move.absolute ? Vec2(0) : move.points.front() + move.points.back();
    std::ranges::reverse(move.points);
    for (Vec2& point : move.points)
        point -= shift; // so that it ends where the way there was begun
    return move;
}

}

engine::Action moveOnPath(float seconds, PathMove move) {
    const bool isSpline = move.shape == PathMove::spline || move.shape == PathMove::chordSpline;
    if (move.points.empty() && move.shape == PathMove::spline && move.startSpeed) {
        engine::logFault("Invalid configuration. It must at least have one control point");
        return engine::delay(seconds);
    }
    if (move.points.empty() && move.shape == PathMove::chordSpline)
        move.points = {Vec2(0)};
    if (isSpline ? move.points.empty() : move.points.size() != (move.shape == PathMove::line ? 1 : 3))
        return {};
    engine::Action action = engine::follow(
        seconds, [move](Vec2 start) { return begin(move, start); }, !move.startSpeed);
    // The way back is made by moveOnPath too, so it can be reversed in turn.
    if (isSpline)
        action.reversed = [=] { return moveOnPath(seconds, backwards(move)); };
    return action;
}
