// An outline around letters: copies of them, shown all around a circle, without the letters themselves.
#pragma once

#include "engine/files/image.h"

namespace engine {

struct Outline {
    float size = 0; // points
    Vec2 offset{0}; // of the circle against the letters
    float zoom = 1; // pixels of its picture beside those of the letters

    bool operator==(const Outline&) const = default;

    bool shows() const { return size > 0.01f; }
    Vec2 edge() const;                // points that it reaches beyond the letters, on each side
    int copies() const;               // a thick one has more
    Vec2 placeOfCopy(int copy) const; // from the letters

    // Its picture for one letter, white like that. It reaches beyond the letter's picture by edge(), and above and
    // on the right to the next whole pixel. Where the letter's has a clear edge, so has this.
    Image draw(const Image& letter, float pixelsPerPoint) const;
};

} // namespace engine
