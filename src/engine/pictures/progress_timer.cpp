/*
 * Draws part of a sprite as a fan of triangles. Painting turns the percentage into a share, has
 * the visible outline built in shares of the picture, and then maps its points onto the sprite's
 * own corners, so flips, trimming and tint carry over. The sprite isn't a child; it only lends its
 * corners, texture and look.
 */
#include "engine/pictures/progress_timer.h"

#include <cmath>
#include <glm/common.hpp>
#include <numbers>

namespace engine {

namespace {

struct Outline { // of the visible part, convex about its first point; shares of the picture
    // Seven is the most a sweep needs: the midpoint, the top, four corners and the hand's end.
    // `add` doesn't check.
    std::array<Vec2, 7> points;
    int count = 0;

    void add(Vec2 point) { points[count++] = point; }
};

} // namespace

// How far the hand is turned, clockwise from the top, when it points from `middle` to `point`.
static float handAngle(Vec2 middle, Vec2 point) {
    // With x given before y, atan2 counts clockwise from the top: from the centre, the corner (1,
    // 0) lies at 135 degrees.
    const float angle = std::atan2(point.x - middle.x, point.y - middle.y);
    return angle < 0 ? angle + 2 * std::numbers::pi_v<float> : angle;
}

// Where the hand leaves the picture.
static Vec2 handEnd(Vec2 middle, float angle) {
    const Vec2 direction{std::sin(angle), std::cos(angle)};
    // Longer than the diagonal, so a side is always what cuts it. An axis the hand hardly moves
    // along is skipped, as it would divide by almost 0.
    float length = 2;
    for (int axis = 0; axis < 2; ++axis)
        if (std::abs(direction[axis]) > 1e-6f)
            length = std::min(length, ((direction[axis] > 0 ? 1 : 0) - middle[axis]) / direction[axis]);
    return middle + direction * length;
}

static Outline sweptPart(Vec2 middle, float share) {
    const float angle = share * 2 * std::numbers::pi_v<float>;
    Outline outline;
    outline.add(middle);
    outline.add({middle.x, 1});
    // The corners come in the order the hand passes them. From the centre with a share of 0.5 it
    // passes (1, 1) and (1, 0) and ends at (0.5, 0): five points.
    for (const Vec2 corner : {Vec2(1, 1), Vec2(1, 0), Vec2(0, 0), Vec2(0, 1)}) {
        // A corner under the midpoint has no angle.
        if (corner == middle)
            continue;
        // With the midpoint on the left edge the last corner lies straight above it: a whole turn.
        const bool wholeTurn = corner == Vec2(0, 1) && middle.x == 0;
        if (wholeTurn ? share >= 1 : handAngle(middle, corner) <= angle)
            outline.add(corner);
    }
    outline.add(share >= 1 ? Vec2(middle.x, 1) : handEnd(middle, angle));
    return outline;
}

static Outline barPart(Vec2 middle, Vec2 rate, float share) {
    // A rate of 1 lets an axis grow with the share, 0 keeps it full. Rate (1, 0) and share 0.3
    // give 0.3 by 1: from 0.35 to 0.65 about a midpoint of 0.5, from 0 to 0.3 about one of 0.
    const Vec2 size = glm::clamp(1.0f - rate + rate * share, 0.0f, 1.0f);
    const Vec2 low = glm::clamp(middle - size * 0.5f, Vec2(0), 1.0f - size), high = low + size;
    Outline outline;
    for (const Vec2 corner : {low, Vec2(high.x, low.y), high, Vec2(low.x, high.y)})
        outline.add(corner);
    return outline;
}

ProgressTimer::ProgressTimer(Ref<Sprite> sprite) : picture(std::move(sprite)) {
    Node::setAnchor(Vec2(0.5f));
    // Taken once; a later change of the sprite's size doesn't reach this node.
    Node::setSize(picture->size());
}

void ProgressTimer::paint(Canvas& canvas) {
    if (!picture->frame().texture)
        return;
    const float share = percentage > 0 ? std::min(percentage / 100, 1.0f) : 0;
    Outline outline;
    if (type == Type::bar) {
        outline = barPart(midpoint, barChangeRate, share);
    } else {
        const Vec2 middle = glm::clamp(midpoint, 0.0f, 1.0f);
        // The other way round is the clockwise sweep in a mirror: the midpoint is mirrored first,
        // the finished outline back again.
        outline = sweptPart(reversed ? Vec2(1 - middle.x, middle.y) : middle, share);
        if (reversed)
            for (Vec2& point : outline.points)
                point.x = 1 - point.x;
    }

    const std::array<Vertex, 4> corners = picture->corners();
    const auto& [lowerLeft, lowerRight, upperLeft, upperRight] = corners;
    std::array<Vertex, 7> vertices;
    for (int i = 0; i < outline.count; ++i) {
        const Vec2 at = outline.points[i];
        vertices[i] = {lowerLeft.position + at.x * (lowerRight.position - lowerLeft.position) +
                           at.y * (upperLeft.position - lowerLeft.position),
                       lowerLeft.texCoord + at.x * (lowerRight.texCoord - lowerLeft.texCoord) +
                           at.y * (upperLeft.texCoord - lowerLeft.texCoord),
                       lowerLeft.color};
    }
    // n points make n - 2 triangles about the first; seven need all 15 indices. Both kinds of
    // outline have at least three points.
    static constexpr std::uint16_t fan[] = {0, 1, 2, 0, 2, 3, 0, 3, 4, 0, 4, 5, 0, 5, 6};
    canvas.mesh(std::span(vertices).first(outline.count), std::span(fan).first(3 * (outline.count - 2)),
                {picture->frame().texture, picture->blend, picture->program, picture->uniforms});
}

} // namespace engine
