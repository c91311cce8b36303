// Points, rectangles, colours and blending.
#pragma once

#include <cmath>
#include <cstdint>
#include <glm/vec2.hpp>

namespace engine {

using Vec2 = glm::vec2; // points and sizes

// False as soon as one coordinate is NaN or infinite.
inline bool isFinite(Vec2 v) { return std::isfinite(v.x) && std::isfinite(v.y); }

struct Rect {
    // Compared exactly, without tolerance; a rectangle with NaN doesn't even equal itself.
    Vec2 origin{0}, size{0};

    bool operator==(const Rect&) const = default;
};

struct Color { // not premultiplied
    std::uint8_t r = 255, g = 255, b = 255, a = 255;

    bool operator==(const Color&) const = default;
};

enum class Factor {
    zero,
    one,
    srcColor,
    dstColor,
    srcAlpha,
    dstAlpha,
    oneMinusSrcColor,
    oneMinusDstColor,
    oneMinusSrcAlpha,
    oneMinusDstAlpha
};

struct Blend {
    // The default expects colours already multiplied by alpha: white at alpha 0.5 comes in as 0.5,
    // and over black gives 0.5.
    Factor src = Factor::one, dst = Factor::oneMinusSrcAlpha;

    bool operator==(const Blend&) const = default;
};

} // namespace engine
