// A strand of hair as a pendulum. Parameters of the model move its root and tilt the way down; how far
// its tip swings out goes back into other parameters. Lengths are metres, y goes down.
#pragma once

#include "character/motion.h"
#include "engine/base/types.h"

namespace character {

class PhysicsHair {
public:
    enum class Source { x, y, angle };       // of the root; degrees by which the way down leans towards +x
    enum class Target { angle, angleSpeed }; // degrees towards +x; those in a second
    struct Point {
        float mass = 1;
        engine::Vec2 position{0}, velocity{0}, lastVelocity{0}, acceleration{0}, force{0};
    };

    PhysicsHair(float length, float airResistance, float mass);
    // The parameter times the scale is blended by the weight into what earlier sources of that kind gave.
    void addSrcParam(Source kind, std::string id, float scale, float weight);
    void addTargetParam(Target kind, std::string id, float scale, float weight); // set with that weight

    void update(Model& model, Milliseconds time); // the first one only hangs it up

    Point root, tip; // the tip as seen from the root

private:
    template<class Kind> struct Link {
        Kind kind;
        std::string id;
        float scale, weight;
    };

    float readSources(const Model& model, Source kind) const;
    void swing(engine::Vec2 rootPosition, engine::Vec2 down, float seconds);

    float length, airResistance;
    std::vector<Link<Source>> sources;
    std::vector<Link<Target>> targets;
    std::optional<Milliseconds> lastTime; // nothing: it isn't hung up yet
};

}
