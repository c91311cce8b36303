// An outline around letters: copies of them, shown all around a circle, without the letters themselves.
#pragma once

#include "engine/files/image.h"

namespace engine {

struct Outline {
    float size = 0; // points; none unless above 0.01
    Vec2 offset{0}; // of the circle against the letters
    float zoom = 1; // pixels of its picture beside those of the letters

    bool operator==(const Outline&) const = default;

    Vec2 edge() const;                // points that it reaches beyond the letters, on each side
    int copies() const;               // a thick one has more
    Vec2 placeOfCopy(int copy) const; // from the letters

    // Its picture, white like that of the letters. `corner` is its upper left among their pixels.
    Image draw(const Image& letters, Vec2 corner, glm::ivec2 extent, float pixelsPerPoint) const;
};

} // namespace engine
