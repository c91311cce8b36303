#include "engine/base/screen.h"

#include <algorithm>

namespace engine {

static constexpr float eyeDistance = 0.8640625f; // heights of the design

float Screen::viewScale() const { return std::max(frameSize.x / designSize.x, frameSize.y / designSize.y); }

float Screen::fitScale() const { return std::min(frameSize.x / designSize.x, frameSize.y / designSize.y); }

Rect Screen::viewport() const {
    const Vec2 size = designSize * viewScale();
    return {(frameSize - size) * 0.5f, size};
}

Vec2 Screen::toFrame(Vec2 world) const { return viewport().origin + world * viewScale(); }

Vec2 Screen::toWorld(Vec2 framePixel) const { return (framePixel - viewport().origin) / viewScale(); }

glm::mat4 Screen::projection() const {
    const float distance = eyeDistance * designSize.y;
    const Vec2 middle = designSize * 0.5f;
    const Vec2 zoom = distance * 2.0f * viewScale() / frameSize; // half a frame away is the clip edge
    glm::mat4 matrix(0);
    matrix[0][0] = zoom.x;
    matrix[1][1] = zoom.y;
    matrix[3][0] = -middle.x * zoom.x;
    matrix[3][1] = -middle.y * zoom.y;
    matrix[2][3] = -1; // nearer to the eye is larger; the depth itself stays 0, so nothing is cut off
    matrix[3][3] = distance;
    return matrix;
}

} // namespace engine
