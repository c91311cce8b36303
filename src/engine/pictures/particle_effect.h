// The description of a particle effect. Its file is a property list whose keys are the names of
// the members; a Spread has a second key, its name + "Variance". Lengths are points, angles
// degrees, counter-clockwise from the right; spins are clockwise.
#pragma once

#include "engine/base/types.h"

#include <glm/vec4.hpp>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

struct Spread { // value + variance * (-1 to 1)
    float value = 0, variance = 0;
};

struct SpreadColor { // red, green, blue, alpha from 0 to 1; a list of four numbers in the file
    glm::vec4 value{1}, variance{0};
};

struct ParticleEffect {
    std::string texture;           // in the file: its name beside it; "": plain squares
    int total = 0;                 // most particles alive
    float rate = 0, duration = -1; // particles a second; seconds, -1: endless
    Spread life, angle, speed, startSize, endSize, startSpin, endSpin; // a negative endSize: as at the start
    SpreadColor startColor, endColor;
    Vec2 area{0}; // variance of the start position

    // Gravity mode. The pulls act along and across the line from the start point.
    Vec2 gravity{0};
    Spread radialPull, tangentialPull;

    // Radius mode: circles the start point.
    bool radiusMode = false;
    Spread startRadius, endRadius, turnPerSecond;

    Blend blend; // in the file: two numbers, in the order of Factor

    static std::optional<ParticleEffect> load(std::string_view name);
};

} // namespace engine
