#include "engine/gpu/canvas.h"

#include "engine/base/screen.h"
#include "engine/gpu/batch.h"
#include "engine/gpu/gpu.h"

#include <GLES2/gl2.h>
#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

namespace {

bool drawing() { return contextNumber() != 0; }

Color premultiplied(Color c) {
    if (c.a == 255)
        return c;
    const auto times = [&](int value) { return std::uint8_t((value * c.a + 127) / 255); };
    return {times(c.r), times(c.g), times(c.b), c.a};
}

glm::vec4 placeOf(Vec2 point, const glm::mat4& matrix) { return matrix[0] * point.x + matrix[1] * point.y + matrix[3]; }

Batch::Corner cornerAt(const glm::vec4& place, const Vertex& vertex) {
    const Color c = premultiplied(vertex.color);
    return {place.x, place.y, place.w, vertex.texCoord.x, vertex.texCoord.y, c.r, c.g, c.b, c.a};
}

// The edges of the target, or of what is `reach` times as large, that lie between it and the point.
unsigned edgesBefore(const glm::vec4& p, float reach) {
    const float edge = p.w * reach;
    return (p.x < -edge) | (p.x > edge) << 1 | (p.y < -edge) << 2 | (p.y > edge) << 3;
}

bool liesOutside(const std::array<glm::vec4, 4>& places, float reach = 1) { // surely, when all share an edge
    unsigned edges = ~0u;
    for (int i = 0; i < 4 && edges; ++i)
        edges &= edgesBefore(places[i], reach);
    return edges;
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
    hasLookedAhead = false;
    showWindow();
    if (!drawing())
        return;

    glGetIntegerv(GL_STENCIL_BITS, &windowStencilBits);
    clearWindow();
}

void Canvas::clearWindow() {
    viewTarget();
    glColorMask(true, true, true, true);
    glStencilMask(~0u);
    glClearColor(0, 0, 0, 1);
    glClearStencil(0);
    clear(GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

void Canvas::endFrame() { batch->flush(); }

void Canvas::showFrame(const Ref<RenderTexture>& frame, Vec2 window, const Rect& place) {
    if (!drawing())
        return;
    const State outer = std::exchange(state, {});
    state.projection = pixelProjection(window);
    state.width = int(window.x);
    state.height = int(window.y);
    state.clip = {0, 0, state.width, state.height};
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    clearWindow();
    std::array<Vertex, 4> corners = cornersOf(place, {});
    for (Vertex& corner : corners)
        corner.texCoord.y = 1 - corner.texCoord.y; // its first row is the lowest one, as on a window
    quad(corners, {.texture = frame, .blend = {Factor::one, Factor::zero}});
    batch->flush();

    state = outer;
    glBindFramebuffer(GL_FRAMEBUFFER, frame->glFramebuffer());
    viewTarget();
}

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
    const std::array places = {placeOf(corners[0].position, matrix), placeOf(corners[1].position, matrix),
                               placeOf(corners[2].position, matrix), placeOf(corners[3].position, matrix)};
    if (liesOutside(places)) {
        if (!hasLookedAhead && paint.texture && !paint.texture->isReady() && !liesOutside(places, 2)) {
            paint.texture->glName();
            hasLookedAhead = true;
        }
        return;
    }

    const Batch::Room room = batch->add(paint, state.clip, state.masking, 4, 6);
    for (int i = 0; i < 4; ++i)
        room.corners[i] = cornerAt(places[i], corners[i]);
    const auto index = [&](int corner) { return std::uint16_t(room.first + corner); };
    std::ranges::copy(std::array{index(0), index(1), index(2), index(2), index(1), index(3)}, room.indices);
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
    std::ranges::transform(vertices, room.corners,
                           [&](const Vertex& vertex) { return cornerAt(placeOf(vertex.position, matrix), vertex); });
    std::ranges::transform(triangles, room.indices, [&](std::uint16_t index) { return room.first + index; });
}

void Canvas::fill(const Rect& rect, Color color, Blend blend) {
    if (color.a == 0 && blend == Blend() && state.masking.write == 0)
        return; // it would only part the calls before it from those behind
    quad(cornersOf(rect, color), {.blend = blend});
}

bool Canvas::sees(const Rect& local) const {
    const glm::mat4& matrix = toClip();
    const Vec2 low = local.origin, high = local.origin + local.size;
    return !liesOutside({placeOf(low, matrix), placeOf({high.x, low.y}, matrix), placeOf({low.x, high.y}, matrix),
                         placeOf(high, matrix)});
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

View::View(Canvas& canvas, const glm::mat4& place) : canvas(canvas), outer(canvas.state.view) {
    glm::mat4& view = canvas.state.view; // times `place`, but for its many zeros
    view[0] = outer[0] * place[0][0] + outer[1] * place[0][1];
    view[1] = outer[0] * place[1][0] + outer[1] * place[1][1];
    view[3] = outer[0] * place[3][0] + outer[1] * place[3][1] + outer[3];
    canvas.productOld = true;
}

View::~View() {
    canvas.state.view = outer;
    canvas.productOld = true;
}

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
