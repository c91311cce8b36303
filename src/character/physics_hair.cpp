#include "character/physics_hair.h"

#include "character/model.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

using engine::Vec2;

namespace character {

namespace {

constexpr float gravity = 9.8f;
constexpr float least = 0.01f;              // of length and mass
constexpr float longestFrame = 0.1f;        // seconds; a longer pause doesn't fling the hair about
constexpr Milliseconds longestPause = 1000; // after it, how the root came to its place counts no more
constexpr float longestStep = 1 / 240.0f;

}

PhysicsHair::PhysicsHair(float length, float airResistance, float mass)
    : length(std::max(length, least)),
      airResistance(std::max(airResistance, 0.0f)) {
    root.mass = tip.mass = std::max(mass, least);
}

void PhysicsHair::addSrcParam(Source kind, std::string id, float scale, float weight) {
    sources.push_back({kind, std::move(id), scale, weight});
}

void PhysicsHair::addTargetParam(Target kind, std::string id, float scale, float weight) {
    targets.push_back({kind, std::move(id), scale, weight});
}

float PhysicsHair::readSources(const Model& model, Source kind) const {
    float value = 0;
    for (const Link<Source>& source : sources)
        if (source.kind == kind)
            value += (model.getParamFloat(source.id) * source.scale - value) * source.weight;
    return value;
}

void PhysicsHair::update(Model& model, Milliseconds time) {
    const Vec2 rootPosition(readSources(model, Source::x), readSources(model, Source::y));
    const float lean = glm::radians(readSources(model, Source::angle));
    const Vec2 down(std::sin(lean), std::cos(lean));
    if (lastTime && time > *lastTime) {
        if (time - *lastTime >= longestPause)
            root = {.mass = root.mass, .position = rootPosition};
        swing(rootPosition, down, float(time - *lastTime) / 1000);
    }
    if (!lastTime || !engine::isFinite(tip.position + tip.velocity)) { // absurd numbers get a new chance
        root = {.mass = root.mass, .position = rootPosition};
        tip = {.mass = tip.mass, .position = down * length};
    }
    lastTime = time;

    const float angle = std::atan2(tip.position.x, tip.position.y);
    const float speed = glm::dot(tip.velocity, Vec2(std::cos(angle), -std::sin(angle))) / length;
    for (const Link<Target>& target : targets)
        model.setParamFloat(target.id, glm::degrees(target.kind == Target::angle ? angle : speed) * target.scale,
                            target.weight);
}

void PhysicsHair::swing(Vec2 rootPosition, Vec2 down, float seconds) {
    root.velocity = (rootPosition - root.position) / seconds;
    root.acceleration = (root.velocity - root.lastVelocity) / seconds;
    root.position = rootPosition;
    root.lastVelocity = root.velocity;

    const float swung = std::min(seconds, longestFrame);
    const int steps = int(std::ceil(swung / longestStep));
    const float step = swung / float(steps);
    const float drag = std::min(airResistance, tip.mass / step); // the air stops it at most, never pushes it back
    for (int i = 0; i < steps; ++i) {
        tip.force = tip.mass * (down * gravity - root.acceleration) - drag * tip.velocity;
        tip.acceleration = tip.force / tip.mass;
        tip.lastVelocity = tip.velocity;
        const Vec2 unbound = tip.position + (tip.lastVelocity + tip.acceleration * step) * step;
        const Vec2 bound = glm::normalize(unbound) * length;
        tip.velocity = (bound - tip.position) / step;
        tip.position = bound;
    }
}

}
