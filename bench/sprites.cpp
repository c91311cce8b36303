// bench: engine
// 10,000 moving sprites of one sheet, beside the bare GL calls that draw the same quads from one
// ready buffer. `calls` and `allocations` are those of a frame.
// limit: movedByTheirParent allocations 0
// limit: movedByActions allocations 0
#include "engine/actions/actions.h"
#include "engine/pictures/sprite.h"
#include "engine/scene/stage.h"
#include "frames.h"

#include <GLES2/gl2.h>

using namespace engine;

namespace {

// 125 columns make 80 rows.
constexpr int count = 10000, columns = 125;
constexpr float side = 8;

// The integer division gives the row: sprite 126 is in column 1 of row 1, at (11.5, 11.5). The
// last, 9999, is at (934, 596.5), still inside the 960 by 640 view.
Vec2 placeOf(int i) { return Vec2(i % columns, i / columns) * 7.5f + 4.0f; }

Ref<Texture> sheet() { return make<Texture>(Image{64, 64, std::vector<std::uint8_t>(64 * 64 * 4, 200)}); }

struct Mover : Node { // moves all its children in each frame
    Mover() { setTicking(true); }
    void tick(float seconds) override {
        time += seconds;
        // Places are worked out anew from the start and the total time, so rounding errors don't
        // add up from frame to frame. The children must keep the order in which they were added,
        // as `i` stands for the sprite's number.
        for (int i = 0; const auto& child : children())
            child->setPosition(placeOf(i++) + Vec2(time, -time));
    }
    float time = 0;
};

void frames(benchmark::State& state, bool byActions) {
    Driver driver;
    const auto texture = sheet();
    // Ref<Node> gives both branches the same type.
    const auto scene = byActions ? make<Node>() : Ref<Node>(make<Mover>());
    for (int i = 0; i < count; ++i) {
        const auto sprite = make<Sprite>();
        sprite->setTexture(texture);
        // The sheet is 8 by 8 parts of 8 pixels, used in turn: sprite 13 takes column 5 of row 1,
        // which starts at (40, 8).
        sprite->setPart({Vec2(i % 8, i / 8 % 8) * side, Vec2(side)});
        sprite->setPosition(placeOf(i));
        if (byActions)
            sprite->run(moveBy(1000, {100, 50}));
        scene->add(sprite);
    }
    Stage::get().scene()->add(scene);
    measureFrames(state, driver);
}

void movedByTheirParent(benchmark::State& state) { frames(state, false); }

void movedByActions(benchmark::State& state) { frames(state, true); }

void bareCalls(benchmark::State& state) {
    Driver driver;
    const auto texture = sheet();
    Program program("void main() { gl_FragColor = texture2D(u_texture, v_texCoord) * v_color; }", {});
    std::vector<float> corners; // x, y, w, u, v, and white
    std::vector<std::uint16_t> indices;
    for (int i = 0; i < count; ++i) {
        // Two triangles that share the edge from corner 1 to corner 2. The highest index is 4 *
        // 9999 + 3 = 39,999, which fits 16 bits.
        for (const int index : {0, 1, 2, 2, 1, 3})
            indices.push_back(std::uint16_t(4 * i + index));
        for (const Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(0, 1), Vec2(1, 1)}) {
            // From pixels to GL's range of -1 to 1, by half the view's size. Corner (0, 0) of
            // sprite 0 lies at pixel (0, 0) and becomes (-1, -1).
            const Vec2 place = (placeOf(i) + (corner - 0.5f) * side) / Vec2(480, 320) - 1.0f;
            // The v coordinate runs against y: the lower corners of sprite 0 get v = 0.125, the
            // upper ones 0.
            const Vec2 inSheet = (Vec2(i % 8, i / 8 % 8) + Vec2(corner.x, 1 - corner.y)) / 8.0f;
            corners.insert(corners.end(), {place.x, place.y, 1, inSheet.x, inSheet.y, 1, 1, 1, 1});
        }
    }
    GLuint buffers[2];
    glGenBuffers(2, buffers);
    glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    glBufferData(GL_ARRAY_BUFFER, corners.size() * sizeof(float), corners.data(), GL_STATIC_DRAW);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, indices.size() * 2, indices.data(), GL_STATIC_DRAW);
    // Describes the nine floats of a corner, 36 bytes, in the order in which they were inserted:
    // position at byte 0, sheet coordinates at 12, colour at 20.
    for (int i = 0, offset = 0; const int size : {3, 2, 4}) {
        glEnableVertexAttribArray(i);
        glVertexAttribPointer(i++, size, GL_FLOAT, false, 36, reinterpret_cast<const void*>(offset * sizeof(float)));
        offset += size;
    }
    program.use({}, 1);
    glBindTexture(GL_TEXTURE_2D, texture->glName());
    glViewport(0, 0, 960, 640);
    glDisable(GL_SCISSOR_TEST);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);

    for (auto _ : state) {
        glClear(GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
        // With an element buffer bound, the null pointer means an offset of 0 in it.
        glDrawElements(GL_TRIANGLES, GLsizei(indices.size()), GL_UNSIGNED_SHORT, nullptr);
        // Waits until the drawing is done; otherwise the loop could measure no more than handing
        // over the commands.
        glFinish();
    }
    state.counters["calls"] = 1;
}

} // namespace

BENCHMARK(bareCalls)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(movedByTheirParent)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(movedByActions)->UseRealTime()->Unit(benchmark::kMillisecond);
