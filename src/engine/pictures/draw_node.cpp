/*
 * Turns each shape into triangles when it is added; paint() only hands the stored meshes to the
 * canvas, in the order of adding. Dots and segments become one round-ended outline, and polygons
 * are first rid of repeated corners. Both are filled by fan(), which needs the corners of a convex
 * shape in order around it. A point that isn't finite drops the whole shape.
 */
#include "engine/pictures/draw_node.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <numbers>

namespace engine {

static constexpr float pi = std::numbers::pi_v<float>;

// A half turn counter-clockwise from `start`, both ends included.
static void halfCircle(std::vector<Vec2>& points, Vec2 middle, float radius, float start) {
    const float deviation = 0.1f; // points, of the corners from the circle
    // A chord over the angle `step` strays from the circle by radius * (1 - cos(step / 2)), solved
    // here for the step. A radius of 5 gives acos(0.98) * 2, about 0.4, and so 8 steps. Radii up
    // to 0.1 are held at acos(0) and get the least number, 4.
    const float step = std::acos(std::max(0.0f, 1 - deviation / radius)) * 2;
    const int steps = std::clamp(int(std::ceil(pi / step)), 4, 256);
    for (int i = 0; i <= steps; ++i) {
        const float angle = start + pi * float(i) / float(steps);
        points.push_back(middle + radius * Vec2(std::cos(angle), std::sin(angle)));
    }
}

void DrawNode::dot(Vec2 middle, float radius, Color color) { segment(middle, middle, radius * 2, color); }

void DrawNode::segment(Vec2 from, Vec2 to, float width, Color color) {
    if (!isFinite(from) || !isFinite(to) || !std::isfinite(width) || width <= 0)
        return;
    const float direction = std::atan2(to.y - from.y, to.x - from.x); // 0 for a dot
    std::vector<Vec2> outline;
    // The two halves join into one counter-clockwise outline, whose straight sides run from the
    // end of one half to the start of the other. As it is filled once, a translucent colour
    // doesn't double at the ends.
    halfCircle(outline, to, width / 2, direction - pi / 2);
    halfCircle(outline, from, width / 2, direction + pi / 2);
    fan(outline, color);
}

void DrawNode::polygon(std::span<const Vec2> points, Color fill, float borderWidth, Color border) {
    std::vector<Vec2> corners;
    for (const Vec2 point : points) {
        if (!isFinite(point))
            return;
        // Equal neighbours would make an edge of length zero, which has no direction to normalize
        // for the border.
        if (corners.empty() || point != corners.back())
            corners.push_back(point);
    }
    while (corners.size() > 1 && corners.front() == corners.back())
        corners.pop_back();
    const std::size_t count = corners.size();
    if (count < 3)
        return;
    fan(corners, fill);
    if (!std::isfinite(borderWidth) || borderWidth <= 0)
        return;

    // Asked for after fan(), whose own call of room() may add a mesh and so move the others in
    // memory.
    Mesh& mesh = room(2 * count);
    const std::size_t first = mesh.vertices.size();
    for (std::size_t i = 0; i < count; ++i) {
        const Vec2 before = glm::normalize(corners[i] - corners[(i + count - 1) % count]);
        const Vec2 after = glm::normalize(corners[(i + 1) % count] - corners[i]);
        // Dividing the summed normals by 1 + the cosine of the turn keeps the border's width even.
        // On a straight run that is 2 normals / 2, so half the width; at a right angle 1, so half
        // the width along both axes. The lower bound of 0.1 limits how far a sharp corner reaches
        // out.
        const float sharpness = std::max(0.1f, 1 + glm::dot(before, after)); // a needle's tip ends somewhere
        const Vec2 sideways = Vec2(before.y + after.y, -before.x - after.x) / sharpness * (borderWidth / 2);
        mesh.vertices.push_back({corners[i] - sideways, {}, border});
        mesh.vertices.push_back({corners[i] + sideways, {}, border});
        // Two vertices for each corner; the last quad joins the first, with four corners from 6
        // back to 0.
        const std::size_t here = 2 * i, next = 2 * ((i + 1) % count);
        for (const std::size_t corner : {here, here + 1, next, next, here + 1, next + 1})
            mesh.triangles.push_back(std::uint16_t(first + corner));
    }
}

DrawNode::Mesh& DrawNode::room(std::size_t vertices) {
    // The highest index of 16 bits is 65535. A shape stays within one mesh, so 600 vertices after
    // 65000 start a new one.
    if (meshes.empty() || meshes.back().vertices.size() + vertices > 65536)
        meshes.emplace_back();
    return meshes.back();
}

void DrawNode::fan(std::span<const Vec2> points, Color color) {
    Mesh& mesh = room(points.size());
    const std::size_t first = mesh.vertices.size();
    for (const Vec2 point : points)
        mesh.vertices.push_back({point, {}, color});
    // Four points give the triangles 0 1 2 and 0 2 3.
    for (std::size_t i = 2; i < points.size(); ++i)
        for (const std::size_t corner : {std::size_t(0), i - 1, i})
            mesh.triangles.push_back(std::uint16_t(first + corner));
}

void DrawNode::paint(Canvas& canvas) {
    for (const Mesh& mesh : meshes)
        canvas.mesh(mesh.vertices, mesh.triangles, {});
}

} // namespace engine
