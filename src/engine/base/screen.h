// The surface that is drawn on, and the design that covers it. The design stands in the
// middle and is as large as it takes to leave no edge free; what hangs over is cropped.
#pragma once

#include "engine/base/current.h"
#include "engine/base/types.h"

#include <glm/mat4x4.hpp>

namespace engine {

class Screen : public Current<Screen> {
public:
    Vec2 frameSize{960, 640};  // pixels
    Vec2 designSize{960, 640}; // points
    float contentScale = 1;    // picture pixels per point

    float viewScale() const;             // frame pixels per point
    float fitScale() const;              // likewise, were the whole design in sight
    Rect viewport() const;               // the whole design in frame pixels; may begin below 0
    Vec2 toFrame(Vec2 world) const;      // pixels from the lower left
    Vec2 toWorld(Vec2 framePixel) const; // likewise

    // Seen from an eye above the middle of the design. In the plane z = 0 a point lands on its
    // pixel of the frame, and the w of its clip position is the eye's distance.
    glm::mat4 projection() const;
};

} // namespace engine
