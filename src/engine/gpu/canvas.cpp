#include "engine/gpu/canvas.h"

#include "engine/base/screen.h"
#include "engine/gpu/batch.h"
#include "engine/gpu/gpu.h"

#include <GLES2/gl2.h>
#include <algorithm>
#include <cmath>

namespace engine {

namespace {

bool drawing() { return contextNumber() != 0; }

std::uint8_t times(std::uint8_t value, std::uint8_t alpha) { return (value * alpha + 127) / 255; }

Batch::Corner transformed(const Vertex& vertex, const glm::mat4& matrix) {
    const auto [x, y] = std::pair(vertex.position.x, vertex.position.y);
    const Color c = vertex.color;
    return {matrix[0][0] * x + matrix[1][0] * y + matrix[3][0],
            matrix[0][1] * x + matrix[1][1] * y + matrix[3][1],
            matrix[0][3] * x + matrix[1][3] * y + matrix[3][3],
            vertex.texCoord.x,
            vertex.texCoord.y,
            times(c.r, c.a),
            times(c.g, c.a),
            times(c.b, c.a),
            c.a};
}

// The edges of the target that lie between it and the point. Points that share one are all
// beyond it.
unsigned edgesBefore(const Batch::Corner& p) {
    return (p.x < -p.w) | (p.x > p.w) << 1 | (p.y < -p.w) << 2 | (p.y > p.w) << 3;
}

unsigned edgesBefore(const Batch::Corner (&corners)[4]) {
    return edgesBefore(corners[0]) & edgesBefore(corners[1]) & edgesBefore(corners[2]) & edgesBefore(corners[3]);
}

std::array<Vertex, 4> cornersOf(const Rect& rect, Color color) {
    const Vec2 low = rect.origin, high = rect.origin + rect.size;
    return {Vertex{low, {0, 1}, color}, Vertex{{high.x, low.y}, {1, 1}, color}, Vertex{{low.x, high.y}, {0, 0}, color},
            Vertex{high, {1, 0}, color}};
}

void clear(GLbitfield what) {
    glDisable(GL_SCISSOR_TEST);
    glClear(what);
}

} // namespace

Canvas::Canvas() : batch(std::make_unique<Batch>()) { showWindow(); }

Canvas::~Canvas() = default;

void Canvas::showWindow() {
    const Screen& screen = Screen::get();
    state = {};
    state.projection = screen.projection();
    state.width = int(screen.frameSize.x);
    state.height = int(screen.frameSize.y);
    state.pixelsPerUnit = Vec2(screen.viewScale());
    state.pixelOrigin = screen.viewport().origin;
    state.clip = {0, 0, state.width, state.height};
    productOld = true;
}

void Canvas::beginFrame() {
    batch->flush();
    batch->calls = 0;
    showWindow();
    if (!drawing())
        return;

    glGetIntegerv(GL_STENCIL_BITS, &windowStencilBits);
    viewTarget();
    glColorMask(true, true, true, true);
    glStencilMask(~0u);
    glClearColor(0, 0, 0, 1);
    glClearStencil(0);
    clear(GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

void Canvas::endFrame() { batch->flush(); }

void Canvas::viewTarget() {
    productOld = true;
    batch->flippedHeight = state.target ? state.height : 0;
    if (drawing())
        glViewport(0, 0, state.width, state.height);
}

const glm::mat4& Canvas::toClip() const {
    if (productOld) {
        product = state.projection * state.view;
        for (int i = 0; state.target && i < 4; ++i)
            product[i][1] = -product[i][1]; // a texture's first row is the top one
        productOld = false;
    }
    return product;
}

void Canvas::quad(const std::array<Vertex, 4>& corners, const Paint& paint) {
    if (!drawing() || state.clip.left >= state.clip.right || state.clip.bottom >= state.clip.top)
        return;

    const glm::mat4& matrix = toClip();
    const Batch::Corner sent[4] = {transformed(corners[0], matrix), transformed(corners[1], matrix),
                                   transformed(corners[2], matrix), transformed(corners[3], matrix)};
    if (edgesBefore(sent))
        return;

    const Batch::Room room = batch->add(paint, state.clip, state.masking, 4, 6);
    std::copy_n(sent, 4, room.corners);
    for (int i = 0; i < 6; ++i)
        room.indices[i] = room.first + std::array{0, 1, 2, 2, 1, 3}[i];
}

void Canvas::mesh(std::span<const Vertex> vertices, std::span<const std::uint16_t> triangles, const Paint& paint) {
    if (!drawing() || triangles.empty() || state.clip.left >= state.clip.right || state.clip.bottom >= state.clip.top)
        return;
    if (vertices.size() > 65536 || std::ranges::any_of(triangles, [&](auto i) { return i >= vertices.size(); })) {
        logFault("a mesh of %zu vertices names others, or has too many", vertices.size());
        return;
    }

    const glm::mat4& matrix = toClip();
    const Batch::Room room = batch->add(paint, state.clip, state.masking, vertices.size(), triangles.size());
    std::ranges::transform(vertices, room.corners, [&](const Vertex& vertex) { return transformed(vertex, matrix); });
    std::ranges::transform(triangles, room.indices, [&](std::uint16_t index) { return room.first + index; });
}

void Canvas::fill(const Rect& rect, Color color, Blend blend) { quad(cornersOf(rect, color), {.blend = blend}); }

bool Canvas::sees(const Rect& local) const {
    const std::array<Vertex, 4> corners = cornersOf(local, {});
    const glm::mat4& matrix = toClip();
    const Batch::Corner seen[4] = {transformed(corners[0], matrix), transformed(corners[1], matrix),
                                   transformed(corners[2], matrix), transformed(corners[3], matrix)};
    return !edgesBefore(seen);
}

int Canvas::stencilBits() const { return state.target ? 0 : windowStencilBits - state.masks; }

Image Canvas::pixels() {
    Image image{state.width, state.height};
    image.rgba.resize(std::size_t(4) * image.width * image.height);
    if (!drawing())
        return image;

    batch->flush();
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, image.width, image.height, GL_RGBA, GL_UNSIGNED_BYTE, image.rgba.data());
    if (state.target)
        return image;

    const std::size_t row = std::size_t(4) * image.width;
    for (int y = 0; y < image.height / 2; ++y)
        std::swap_ranges(&image.rgba[y * row], &image.rgba[y * row] + row, &image.rgba[(image.height - 1 - y) * row]);
    for (std::size_t i = 3; i < image.rgba.size(); i += 4)
        image.rgba[i] = 255; // nothing shines through a window
    return image;
}

int Canvas::drawCalls() const { return batch->calls; }

Matrices::Matrices(Canvas& canvas, const glm::mat4& projection, const glm::mat4& view)
    : canvas(canvas),
      projection(canvas.state.projection),
      view(canvas.state.view) {
    canvas.state.projection = projection;
    canvas.state.view = view;
    canvas.productOld = true;
}

Matrices::~Matrices() {
    canvas.state.projection = projection;
    canvas.state.view = view;
    canvas.productOld = true;
}

Clip::Clip(Canvas& canvas, const Rect& world) : canvas(canvas), outer(canvas.state.clip) {
    const auto pixel = [](float edge) { return int(std::floor(std::clamp(edge, -1e6f, 1e6f) + 0.5f)); };
    const Vec2 low = canvas.state.pixelOrigin + world.origin * canvas.state.pixelsPerUnit;
    const Vec2 high = low + world.size * canvas.state.pixelsPerUnit;
    Canvas::PixelRect& clip = canvas.state.clip;
    clip.left = std::max(outer.left, pixel(low.x));
    clip.bottom = std::max(outer.bottom, pixel(low.y));
    clip.right = std::min(outer.right, pixel(high.x));
    clip.top = std::min(outer.top, pixel(high.y));
}

Clip::~Clip() { canvas.state.clip = outer; }

Target::Target(Canvas& canvas, Ref<RenderTexture> texture, Space space, Color color)
    : canvas(canvas),
      outer(canvas.state) {
    canvas.batch->flush();
    Canvas::State& state = canvas.state;
    const Vec2 size = texture->pixels();
    if (space == Space::own) {
        state.projection = pixelProjection(size);
        state.view = glm::mat4(1);
        state.pixelsPerUnit = Vec2(1);
        state.pixelOrigin = Vec2(0);
    } else { // the whole of the present target, at whatever size
        const Vec2 zoom = size / Vec2(state.width, state.height);
        state.pixelsPerUnit *= zoom;
        state.pixelOrigin *= zoom;
    }
    state.target = texture;
    state.width = int(size.x);
    state.height = int(size.y);
    state.clip = {0, 0, state.width, state.height};
    state.masking = {};
    state.masks = 0;

    if (drawing())
        glGetIntegerv(GL_FRAMEBUFFER_BINDING, &outerFramebuffer);
    const unsigned framebuffer = texture->glFramebuffer();
    if (drawing()) {
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glColorMask(true, true, true, true);
        const glm::vec4 plain = glm::vec4(color.r, color.g, color.b, color.a) / 255.0f;
        glClearColor(plain.r * plain.a, plain.g * plain.a, plain.b * plain.a, plain.a);
        clear(GL_COLOR_BUFFER_BIT);
    }
    canvas.viewTarget();
}

Target::~Target() {
    canvas.batch->flush();
    canvas.state = outer;
    if (drawing())
        glBindFramebuffer(GL_FRAMEBUFFER, outerFramebuffer);
    canvas.viewTarget();
}

// A shape that finds no bit free writes here: no stencil buffer has it.
static constexpr unsigned noBit = 0x100;

Stencil::Stencil(Canvas& canvas, bool inverted, float alphaThreshold) : canvas(canvas), outer(canvas.state.masking) {
    if (canvas.stencilBits() > 0) {
        bit = 1u << canvas.state.masks++;
        if (drawing()) {
            canvas.batch->flush();
            glStencilMask(bit);
            glClearStencil(inverted ? bit : 0);
            clear(GL_STENCIL_BUFFER_BIT);
        }
    }
    canvas.state.masking = {0, bit ? bit : noBit, !inverted, alphaThreshold};
}

void Stencil::use() {
    canvas.state.masking = outer;
    canvas.state.masking.test |= bit;
}

Stencil::~Stencil() {
    canvas.state.masking = outer;
    if (bit)
        --canvas.state.masks;
}

glm::mat4 pixelProjection(Vec2 targetPixels) {
    glm::mat4 matrix(1);
    matrix[0][0] = 2 / targetPixels.x;
    matrix[1][1] = 2 / targetPixels.y;
    matrix[2][2] = 0;
    matrix[3][0] = matrix[3][1] = -1;
    return matrix;
}

} // namespace engine
