/*
 * Moves the face towards its target in steps of one frame, with limits on speed, acceleration and
 * braking distance.
 */
#include "anim/live2d/l2d_target_point.h"

#include <glm/geometric.hpp>

using engine::Vec2;

namespace {

Vec2 atMost(Vec2 vector, float limit) {
    const float length = glm::length(vector);
    return length > limit ? vector * (limit / length) : vector;
}

}

void L2DTargetPoint::update(character::Milliseconds now) {
    const auto ms = float(now - lastTime.value_or(now));
    lastTime = now;
    const Vec2 way = target - face;
    const float distance = glm::length(way);
    if (ms <= 0 || distance == 0)
        return;

    // Both limits are per frame: at 25 ms the face moves at most 0.1, which makes 4 a second.
    const float maxSpeed = ms / 1000 * 4, maxAcceleration = ms * 30 / 1000 * maxSpeed / 4.5f;
    velocity += atMost(maxSpeed * way / distance - velocity, maxAcceleration);
    const double brake = maxAcceleration;
    // The highest speed v whose braking way v * (v + brake) / (2 * brake) still fits the distance:
    // brake 0.1 and distance 0.3 give 0.2, so the face doesn't shoot past its target.
    const double speedToStopInTime = 0.5 * (std::sqrt(brake * brake + 8 * brake * distance) - brake);
    velocity = atMost(velocity, float(speedToStopInTime));
    face += velocity;
}
