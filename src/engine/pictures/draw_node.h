// Dots, lines and polygons of plain colours. Shapes add up, later ones on top.
#pragma once

#include "engine/gpu/canvas.h"
#include "engine/scene/node.h"

namespace engine {

class DrawNode : public Node {
public:
    void dot(Vec2 middle, float radius, Color color);
    void segment(Vec2 from, Vec2 to, float width, Color color); // round ends
    // Convex. The border lies with its middle on the edge.
    void polygon(std::span<const Vec2> points, Color fill, float borderWidth, Color border);

protected:
    void paint(Canvas& canvas) override;

private:
    struct Mesh {
        std::vector<Vertex> vertices;
        std::vector<std::uint16_t> triangles;
    };
    Mesh& room(std::size_t vertices);
    void fan(std::span<const Vec2> points, Color color);

    std::vector<Mesh> meshes; // a new one when numbers of 16 bits no longer reach its vertices
};

} // namespace engine
