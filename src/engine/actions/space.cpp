#include "engine/actions/actions.h"
#include "engine/base/screen.h"
#include "engine/gpu/canvas.h"
#include "engine/scene/node.h"

#include <algorithm>
#include <cstdlib>
#include <glm/ext/matrix_transform.hpp>
#include <glm/trigonometric.hpp>

namespace engine {

Action orbit(float seconds, float angleZ, float deltaZ, float angleX, float deltaX) {
    return {.seconds = seconds,
            .start = [=](Node& node) -> Action::Step {
                return [=, &node](float share) {
                    const float z = glm::radians(angleZ + deltaZ * share), x = glm::radians(angleX + deltaX * share);
                    node.setTilt(glm::rotate(glm::mat4(1), z, glm::vec3(std::sin(x), -std::cos(x), 0)));
                };
            },
            .reversed = [=] { return orbit(seconds, angleZ + deltaZ, -deltaZ, angleX + deltaX, -deltaX); }};
}

namespace {

// A picture of the node, as large as the window, drawn through a mesh. Its corners count in clip
// space: that is the same for the window and for any target that the node may be drawn into.
struct Mesh {
    Mesh(int columns, int rows) : columns(columns), rows(rows), vertices((columns + 1) * (rows + 1)) {
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column) {
                const int a = row * (columns + 1) + column, b = a + columns + 1;
                for (const int corner : {a, a + 1, b, b, a + 1, b + 1})
                    triangles.push_back(std::uint16_t(corner));
            }
    }

    void jump(float range) {
        const Screen& screen = Screen::get();
        const Vec2 reach = range * screen.viewScale() * 2.0f / screen.frameSize;
        const auto chance = [] { return float(lrand48()) / float(1u << 30) - 1; }; // -1 to 1
        for (std::size_t i = 0; i < vertices.size(); ++i) {
            const Vec2 share(float(i % (columns + 1)) / columns, float(i / (columns + 1)) / rows);
            const float x = chance(), y = chance();
            vertices[i] = {.position = share * 2.0f - 1.0f + reach * Vec2(x, y), .texCoord = {share.x, 1 - share.y}};
        }
    }

    void draw(Canvas& canvas, const std::function<void()>& renderNode) {
        const Vec2 frame = Screen::get().frameSize;
        if (!picture)
            picture = make<RenderTexture>(int(frame.x), int(frame.y));
        {
            const Target target(canvas, picture, Space::screen);
            renderNode();
        }
        const Matrices clipSpace(canvas, glm::mat4(1), glm::mat4(1));
        canvas.mesh(vertices, triangles, {.texture = picture});
    }

    int columns, rows;
    std::vector<Vertex> vertices;
    std::vector<std::uint16_t> triangles;
    Ref<RenderTexture> picture;
};

// As long as it lives, the node is drawn through the mesh. The filter alone owns that: once
// another one has taken its place, the mesh is gone and nothing is left to tidy up.
struct Shaken {
    Shaken(Node& node, std::shared_ptr<Mesh> mesh) : node(node), mesh(mesh) {
        node.setFilter([mesh = std::move(mesh)](Canvas& canvas, const std::function<void()>& renderNode) {
            mesh->draw(canvas, renderNode);
        });
    }
    ~Shaken() {
        if (!mesh.expired())
            node.setFilter(nullptr);
    }
    Shaken(const Shaken&) = delete;
    Node& node;
    std::weak_ptr<Mesh> mesh;
};

} // namespace

Action shake(float seconds, int columns, int rows, float range) {
    constexpr int most = 250; // all corners have 16-bit numbers
    columns = std::clamp(columns, 1, most);
    rows = std::clamp(rows, 1, most);
    return {.seconds = seconds,
            .start = [=](Node& node) -> Action::Step {
                auto mesh = std::make_shared<Mesh>(columns, rows);
                mesh->jump(0);
                const auto shaken = std::make_shared<Shaken>(node, std::move(mesh));
                return [shaken, range](float) {
                    if (const auto mesh = shaken->mesh.lock())
                        mesh->jump(range);
                };
            },
            .reversed = [=] { return shake(seconds, columns, rows, range); }};
}

} // namespace engine
