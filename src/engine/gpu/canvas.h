// Drawing calls, and guards for everything that changes how they work. Calls of equal state
// become one call of the GPU, whatever nodes they come from: equal paint, clip, stencil and
// target. Vertices are transformed here, so shaders know no matrix.
//
// Without a GL context everything runs the same way, and nothing is drawn.
#pragma once

#include "engine/base/current.h"
#include "engine/gpu/program.h"
#include "engine/gpu/render_texture.h"

#include <glm/mat4x4.hpp>
#include <memory>
#include <span>

namespace engine {

class Batch;

struct Vertex {
    Vec2 position{0}, texCoord{0}; // texCoord 0 to 1, from the picture's top left
    Color color{};
};

struct Paint {
    Ref<Texture> texture{}; // null: the colour alone
    Blend blend{};
    Ref<Program> program{}; // null: texture times colour
    Uniforms uniforms{};
};

enum class Space {
    own,   // one unit is one pixel of the target, from its lower left
    screen // as on the window
};

class Canvas : public Current<Canvas> {
public:
    Canvas();
    ~Canvas();

    void beginFrame(); // App::frame calls them
    void endFrame();
    // Shows a frame that was drawn into this texture in place of the window, and goes on drawing there.
    // The place is in pixels of the window, from its lower left; all around is black.
    void showFrame(const Ref<RenderTexture>& frame, Vec2 window, const Rect& place);
    const glm::mat4& projection() const { return state.projection; }
    const glm::mat4& view() const { return state.view; } // present node to world

    // Corners: lower left, lower right, upper left, upper right.
    void quad(const std::array<Vertex, 4>& corners, const Paint& paint);
    void mesh(std::span<const Vertex> vertices, std::span<const std::uint16_t> triangles, const Paint& paint);
    void fill(const Rect& rect, Color color, Blend blend = {});

    bool sees(const Rect& local) const; // false: surely outside the target
    int stencilBits() const;            // free ones of the present target
    Image pixels();                     // what the present target holds
    int drawCalls() const;              // since beginFrame()

private:
    friend class Batch;
    friend struct View;
    friend struct Matrices;
    friend struct Clip;
    friend struct Target;
    friend struct Stencil;

    struct PixelRect { // of the target, from the lower left
        int left = 0, bottom = 0, right = 0, top = 0;
        bool operator==(const PixelRect&) const = default;
    };
    struct Masking {
        unsigned test = 0;        // bits that must be set where something is to appear
        unsigned write = 0;       // the bit that a shape is drawn into, instead of the colours
        bool value = false;       // what a shape writes there
        float alphaThreshold = 1; // below 1: only pixels of a larger alpha count
        bool operator==(const Masking&) const = default;
    };
    struct State {
        glm::mat4 projection{1}, view{1};
        Ref<RenderTexture> target;             // null: the window
        int width = 0, height = 0;             // of the target
        Vec2 pixelsPerUnit{1}, pixelOrigin{0}; // from the units of clips to pixels of the target
        PixelRect clip;
        Masking masking;
        int masks = 0; // stencil bits in use
    };

    const glm::mat4& toClip() const; // present node to clip space
    void showWindow();
    void viewTarget();
    void clearWindow();

    State state;
    mutable glm::mat4 product{1};
    mutable bool productOld = true;
    int windowStencilBits = 8;
    // One picture in each frame is made ready while it is only near the target. The next row of a list would
    // otherwise hold up the frame in which it comes into sight.
    bool hasLookedAhead = false;
    std::unique_ptr<Batch> batch;
};

// Guards: each changes the canvas and puts it back when it dies.

// Draws in the space of what stands at this place. The place is flat: its matrix leaves the third axis alone.
struct View {
    View(Canvas& canvas, const glm::mat4& place);
    ~View();
    View(const View&) = delete;

private:
    Canvas& canvas;
    glm::mat4 outer;
};

struct Matrices {
    Matrices(Canvas& canvas, const glm::mat4& projection, const glm::mat4& view);
    ~Matrices();
    Matrices(const Matrices&) = delete;

private:
    Canvas& canvas;
    glm::mat4 projection, view;
};

// Takes world points; in a target with its own space, that space's units. The edges are
// rounded to whole pixels. Inside another clip, what both let through shows.
struct Clip {
    Clip(Canvas& canvas, const Rect& world);
    ~Clip();
    Clip(const Clip&) = delete;

private:
    Canvas& canvas;
    Canvas::PixelRect outer;
};

// Draws into a texture, which is cleared first. No clip or stencil of outside counts there.
struct Target {
    Target(Canvas& canvas, Ref<RenderTexture> texture, Space space, Color clear = {0, 0, 0, 0});
    ~Target();
    Target(const Target&) = delete;

private:
    Canvas& canvas;
    Canvas::State outer;
    int outerFramebuffer = 0;
};

// What is drawn before use() is a shape and doesn't show; what is drawn after it shows only
// within the shape (inverted: only outside). With an alpha threshold below 1 only pixels of a
// larger alpha belong to the shape.
struct Stencil {
    Stencil(Canvas& canvas, bool inverted, float alphaThreshold = 1);
    ~Stencil();
    Stencil(const Stencil&) = delete;

    explicit operator bool() const { return bit != 0; } // false: no bit free, nothing is clipped
    void use();                                         // the shape is drawn; now what it lets through

private:
    Canvas& canvas;
    Canvas::Masking outer;
    unsigned bit = 0;
};

glm::mat4 pixelProjection(Vec2 targetPixels); // one unit a pixel, from the lower left

} // namespace engine
