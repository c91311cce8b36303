/*
 * Builds strands of hair from JSON and moves them with the model. The sources of a strand are
 * parameters that drive it, its targets are parameters it drives. Both kinds of update end in the
 * same hair.update(); the calming one changes the two end points of the strand beforehand.
 */
#include "anim/live2d/l2d_physics.h"

#include "character/json.h"
#include "engine/base/log.h"

#include <algorithm>

using character::Json;
using character::PhysicsHair;

namespace {

// The names stand in the order of the enumeration. An unknown one is reported and counts as the first.
template<class Kind> Kind readKind(const Json& link, std::initializer_list<std::string_view> names, const char* what) {
    // The position in the list becomes the value of the enumeration, so "y" gives 1. A list in
    // another order would silently swap the kinds.
    const auto found = std::ranges::find(names, link["ptype"].toString());
    if (found != names.end())
        return Kind(found - names.begin());
    engine::logLine("live2d %s", what);
    return Kind{};
}

PhysicsHair readHair(const Json& json) {
    const Json& setup = json["setup"];
    PhysicsHair hair(setup["length"].toFloat(), setup["regist"].toFloat(), setup["mass"].toFloat());
    for (const Json& link : json["src"].items())
        hair.addSrcParam(readKind<PhysicsHair::Source>(link, {"x", "y", "angle"}, "PhysicsHair.Src"),
                         link["id"].toString(), link["scale"].toFloat(), link["weight"].toFloat());
    for (const Json& link : json["targets"].items())
        hair.addTargetParam(readKind<PhysicsHair::Target>(link, {"angle", "angle_v"}, "PhysicsHair.Target"),
                            link["id"].toString(), link["scale"].toFloat(), link["weight"].toFloat());
    return hair;
}

void calm(PhysicsHair::Point& point, float massFactor) {
    // Built anew, so any member not named here falls back to its default. The sideways speed is
    // dropped and the vertical one stays.
    point = {.mass = point.mass * massFactor, .position = point.position, .velocity = {0, point.velocity.y}};
}

}

L2DPhysics L2DPhysics::load(std::string_view bytes, const std::string& file) {
    L2DPhysics physics;
    character::readDocument(bytes, file, "physics", [&](const Json& json) {
        for (const Json& hair : json["physics_hair"].items())
            physics.hairs.push_back(readHair(hair));
    });
    return physics;
}

void L2DPhysics::updateParam(character::Model& model, character::Milliseconds now) {
    for (PhysicsHair& hair : hairs)
        hair.update(model, now);
}

void L2DPhysics::clamParam(character::Model& model, character::Milliseconds now, float massFactor) {
    for (PhysicsHair& hair : hairs) {
        // The masses are put back after the update. Otherwise the factor would build up over the
        // frames: 0.2 would become 0.04 after two calls.
        const float rootMass = hair.root.mass, tipMass = hair.tip.mass;
        calm(hair.root, massFactor);
        calm(hair.tip, massFactor);
        hair.update(model, now);
        hair.root.mass = rootMass;
        hair.tip.mass = tipMass;
    }
}
