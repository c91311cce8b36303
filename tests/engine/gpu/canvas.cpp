/*
 * Draws small scenes through a Driver and compares the resulting pixels. The callback given to
 * show() runs while driver.step() draws, and it catches local variables by reference, so a test
 * can change the scene between steps. Matrices, Clip, Target and Stencil act from their
 * construction to the end of their scope, which makes the inner braces part of what is tested.
 * driver.pixel() counts y from the bottom, whereas rows of an Image begin at the top. Later tests
 * count draw calls and log lines to see that work is shared and faults are told once.
 */
#include "engine/drawing.h"

#include "engine/base/screen.h"
#include "engine/files/files.h"
#include "engine/gpu/gpu.h"
#include "engine/gpu/texture_cache.h"
#include "engine/scratch.h"
#include "engine/testing/driver.h"

#include <GLES2/gl2.h>
#include <glm/gtc/matrix_transform.hpp>
#include <gtest/gtest.h>

using namespace engine;

namespace {

// Color{} is opaque white, and alpha is opaque if left out. Black is also what a pixel shows when
// nothing was drawn there.
constexpr Color red{255, 0, 0}, green{0, 255, 0}, blue{0, 0, 255}, white{}, black{0, 0, 0};

// Two rows of two pixels, red and green above blue and white.
Image fourPixels() { return {2, 2, {255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 255, 255, 255, 255, 255}}; }

// Gives the corners in the order lower left, lower right, upper left, upper right. The texture's v
// runs the other way from y, 1 at the bottom and 0 at the top, because the first row of a picture
// is its top.
std::array<Vertex, 4> corners(Rect rect, Color color = {}) {
    const Vec2 low = rect.origin, high = low + rect.size;
    return {Vertex{low, {0, 1}, color}, Vertex{{high.x, low.y}, {1, 1}, color}, Vertex{{low.x, high.y}, {0, 0}, color},
            Vertex{high, {1, 0}, color}};
}

// The whole design area, in the units of the canvas; windows of another size scale it.
constexpr Rect all{{0, 0}, {960, 640}};

// Crooked, so that any difference of position or rounding shows.
void drawMuch(Canvas& canvas, const Ref<Texture>& texture) {
    canvas.fill({{-100, -100}, {2000, 2000}}, {40, 80, 120});
    for (int i = 0; i < 60; ++i) {
        // The axis leans out of the plane, so the quads are foreshortened as well as turned.
        const glm::mat4 turn =
            glm::rotate(glm::translate(glm::mat4(1), {i * 15.7f, i * 9.3f + 20, 0}), 0.1f * i, glm::vec3(0.1f, 0, 1));
        // Lasts for one round only, so each turn applies to the original view and they don't add
        // up.
        const Matrices matrices(canvas, canvas.projection(), canvas.view() * turn);
        canvas.quad(corners({{-20, -10}, {77, 33}}, {255, 200, 255, 180}), {.texture = texture});
    }
    // The bounds fall between pixels on purpose: both ways of drawing have to round them alike.
    const Clip clip(canvas, {{100.2f, 100.7f}, {333.3f, 222.2f}});
    canvas.fill(all, {255, 255, 0, 100});
}

} // namespace

TEST(Canvas, blendsPlainColoursByTheirAlpha) {
    Driver driver;
    show([](Canvas& canvas) {
        canvas.fill(all, white);
        canvas.fill({{10, 20}, {30, 40}}, {255, 0, 0, 128});
    });
    driver.step();
    // The white below keeps 255 - 128 = 127 in green and blue, while red gets 128 + 127 = 255.
    EXPECT_EQ(driver.pixel(10, 20), (Color{255, 127, 127}));
    EXPECT_EQ(driver.pixel(39, 59), (Color{255, 127, 127}));
    // The rectangle covers x from 10 to 39 and y from 20 to 59. These four points lie one pixel
    // beyond each side.
    for (const auto& [x, y] : {std::pair(9, 20), {10, 19}, {40, 59}, {39, 60}})
        EXPECT_EQ(driver.pixel(x, y), white) << x << ' ' << y;
}

TEST(Canvas, picturesStandUpright) {
    Driver driver;
    auto texture = make<Texture>(fourPixels());
    // Without smoothing each of the four pixels fills a plain square of 10 by 10.
    texture->setSmooth(false);
    show([&](Canvas& canvas) { canvas.quad(corners({{100, 100}, {20, 20}}), {.texture = texture}); });
    driver.step();
    EXPECT_EQ(driver.pixel(105, 115), red);
    EXPECT_EQ(driver.pixel(115, 115), green);
    EXPECT_EQ(driver.pixel(105, 105), blue);
    EXPECT_EQ(driver.pixel(115, 105), white);
    EXPECT_EQ(driver.picture().at(105, 640 - 1 - 115), red) << "rows of a picture begin at the top";
}

TEST(Canvas, drawsTheSameThroughATextureOfTheWindowsSize) {
    // The second window has another shape than the design area, so scaling and cropping take part
    // in the comparison.
    for (const Vec2 frame : {Vec2{960, 640}, Vec2{1280, 720}}) {
        Driver driver({.frame = frame});
        auto texture = make<Texture>(fourPixels());
        show([&](Canvas& canvas) { drawMuch(canvas, texture); });
        driver.step();
        // Kept by value, to outlast the next step.
        const Image direct = driver.picture();

        auto layer = make<RenderTexture>(int(frame.x), int(frame.y));
        // A target that was never drawn into counts as lost, which tells its owner to fill it.
        EXPECT_TRUE(layer->lost());
        show([&](Canvas& canvas) {
            {
                // Space::screen keeps the window's view, so the same calls land on the same
                // pixels. The braces end the target before its texture is drawn from.
                const Target target(canvas, layer, Space::screen);
                drawMuch(canvas, texture);
            }
            // One unit is one pixel here, so the layer is copied without scaling.
            const Matrices matrices(canvas, pixelProjection(frame), glm::mat4(1));
            canvas.quad(corners({{0, 0}, frame}), {.texture = layer});
        });
        driver.step();
        EXPECT_FALSE(layer->lost());
        const Image& indirect = driver.picture();
        int different = 0;
        for (int y = 0; y < direct.height; ++y)
            for (int x = 0; x < direct.width; ++x)
                different += indirect.at(x, y) != direct.at(x, y);
        EXPECT_LE(different, 5) << frame.x << ": some drivers round a few edges otherwise";
    }
}

TEST(Canvas, targetsNestAndKeepTheirOwnSpace) {
    Driver driver;
    auto outer = make<RenderTexture>(100, 50), inner = make<RenderTexture>(10, 10);
    Image seen;
    show([&](Canvas& canvas) {
        // Must not reach into the targets below, whose pixels are checked far outside these 5 by 5
        // units, and must be in force again after them.
        const Clip unseen(canvas, {{0, 0}, {5, 5}});
        {
            const Target target(canvas, outer, Space::own, blue);
            canvas.fill({{0, 0}, {10, 10}}, red); // lower left
            {
                const Target deeper(canvas, inner, Space::own, {0, 255, 0, 128});
                // No stencil can be opened in this target.
                EXPECT_EQ(canvas.stencilBits(), 0);
            }
            // Reaches beyond the 100 pixels of the target and is cut there. Of the white fill x
            // from 50 to 99 and y from 0 to 4 remain.
            const Clip clip(canvas, {{50, 0}, {1000, 5}});
            canvas.fill({{0, 0}, {100, 50}}, white);
            // Read while the target is still active, so these are its pixels and not the window's.
            seen = canvas.pixels();
        }
        canvas.fill(all, white);
    });
    driver.step();
    ASSERT_EQ(seen.width, 100);
    EXPECT_EQ(seen.at(0, 49), red);
    EXPECT_EQ(seen.at(0, 0), blue);
    // Row 49 is the lowest one, y = 0. Row 44 is y = 5, the first above the clip.
    EXPECT_EQ(seen.at(99, 49), white);
    EXPECT_EQ(seen.at(99, 44), blue);
    EXPECT_EQ(driver.pixel(4, 4), white);
    EXPECT_EQ(driver.pixel(5, 4), black) << "the clip is back";

    show([&](Canvas& canvas) {
        canvas.fill(all, white);
        canvas.quad(corners({{0, 0}, {10, 10}}), {.texture = inner});
    });
    driver.step();
    // The clear colour has alpha 128 and is given unmultiplied. Over white it leaves 127 in red
    // and blue and fills green to 255.
    EXPECT_EQ(driver.pixel(5, 5), (Color{127, 255, 127})) << "clear colours are plain, too";
}

TEST(Canvas, clipsMeetAndLeaveNothingBehind) {
    // Twice the design size, so a unit is two pixels. A clip that forgot the scale would show at
    // once.
    Driver driver({.frame = {1920, 1280}});
    show([](Canvas& canvas) {
        {
            const Clip outer(canvas, {{100, 100}, {100, 100}});
            // Only the overlap from 150 to 200 units is left, which is pixels 300 to 399.
            const Clip inner(canvas, {{150, 150}, {100, 100}});
            canvas.fill(all, red);
            // Has nothing in common with the other two. The empty overlap must hide everything and
            // not be taken for no clip; pixel 610, 610 looks inside it.
            const Clip elsewhere(canvas, {{300, 300}, {10, 10}});
            canvas.fill(all, green);
        }
        canvas.fill({{0, 0}, {10, 10}}, blue);
    });
    driver.step();
    EXPECT_EQ(driver.pixel(300, 300), red);
    EXPECT_EQ(driver.pixel(399, 399), red);
    for (const auto& [x, y] : {std::pair(299, 300), {300, 299}, {400, 399}, {399, 400}, {610, 610}})
        EXPECT_EQ(driver.pixel(x, y), black) << x << ' ' << y;
    EXPECT_EQ(driver.pixel(5, 5), blue);
}

TEST(Canvas, stencilsMeetAndLeaveNothingBehind) {
    Driver driver;
    show([](Canvas& canvas) {
        {
            // A stencil has two stages: from here on drawing only forms the shape, and after use()
            // it is clipped by that shape. The destructor gives the bit back.
            Stencil outer(canvas, false);
            ASSERT_TRUE(outer);
            canvas.fill({{100, 100}, {100, 100}}, {0, 0, 0, 0}); // any colour is a shape
            outer.use();
            EXPECT_EQ(canvas.stencilBits(), 7);
            // The second argument inverts: drawing is let through where the shape is not.
            Stencil inner(canvas, true);
            canvas.fill({{150, 150}, {100, 100}}, red);
            inner.use();
            // Green is left where the outer square, 100 to 199, isn't covered by the inner one,
            // 150 to 249.
            canvas.fill(all, green);
        }
        // Both bits are free again, so the next scene in the frame has all eight.
        EXPECT_EQ(canvas.stencilBits(), 8);
        canvas.fill({{0, 0}, {10, 10}}, blue);
    });
    driver.step();
    EXPECT_EQ(driver.pixel(100, 100), green);
    EXPECT_EQ(driver.pixel(149, 199), green);
    EXPECT_EQ(driver.pixel(150, 150), black) << "the inner one is inverted";
    EXPECT_EQ(driver.pixel(200, 200), black) << "the shape itself doesn't show";
    EXPECT_EQ(driver.pixel(50, 50), black);
    EXPECT_EQ(driver.pixel(5, 5), blue);
}

// A shape may itself be cut out by a stencil.
TEST(Canvas, stencilsNestInTheirShapes) {
    Driver driver;
    show([](Canvas& canvas) {
        // Still forming its shape while the inner stencil is opened, used and closed.
        Stencil outer(canvas, false);
        {
            Stencil inner(canvas, false);
            canvas.fill({{100, 100}, {100, 100}}, red);
            inner.use();
            // Drawn through the inner stencil, so only x from 150 to 199 gets into the outer
            // shape.
            canvas.fill({{150, 100}, {100, 100}}, red);
        }
        // The inner stencil must be gone by now, as its scope ended; otherwise it would clip the
        // green too.
        outer.use();
        canvas.fill(all, green);
    });
    driver.step();
    EXPECT_EQ(driver.pixel(149, 150), black);
    EXPECT_EQ(driver.pixel(150, 150), green);
    EXPECT_EQ(driver.pixel(199, 150), green);
    EXPECT_EQ(driver.pixel(200, 150), black);
}

TEST(Canvas, aStencilMayLookAtTheAlpha) {
    Driver driver;
    auto shade = make<Program>("void main() { gl_FragColor = v_color; }", std::vector<std::string>{});
    show([&](Canvas& canvas) {
        // The third argument is the alpha that a pixel must exceed to count for the shape. 120 /
        // 255 is 0.47 and stays out, 140 / 255 is 0.55 and gets in.
        Stencil stencil(canvas, false, 0.5f);
        canvas.fill({{0, 0}, {10, 10}}, {255, 255, 255, 120});
        canvas.fill({{10, 0}, {10, 10}}, {255, 255, 255, 140});
        // The same two alphas through a program of its own: the threshold must hold for foreign
        // shaders, not just for the built-in one.
        canvas.quad(corners({{20, 0}, {10, 10}}, {255, 255, 255, 120}), {.program = shade});
        canvas.quad(corners({{30, 0}, {10, 10}}, {255, 255, 255, 140}), {.program = shade});
        stencil.use();
        canvas.fill(all, green);
    });
    driver.step();
    EXPECT_EQ(driver.pixel(5, 5), black);
    EXPECT_EQ(driver.pixel(15, 5), green);
    EXPECT_EQ(driver.pixel(25, 5), black);
    EXPECT_EQ(driver.pixel(35, 5), green);

    show([](Canvas& canvas) {
        // A threshold of 0 differs from none at all: without one, even a fill of alpha 0 forms a
        // shape.
        Stencil stencil(canvas, false, 0);
        canvas.fill({{0, 0}, {10, 10}}, {255, 255, 255, 0});
        canvas.fill({{10, 0}, {10, 10}}, {255, 255, 255, 1});
        stencil.use();
        canvas.fill(all, green);
    });
    driver.step();
    EXPECT_EQ(driver.pixel(5, 5), black) << "nothing at all isn't more than 0";
    EXPECT_EQ(driver.pixel(15, 5), green);
}

TEST(Canvas, clipsFitATargetOfHalfTheSize) {
    Driver driver;
    const auto half = make<RenderTexture>(480, 320);
    show([&](Canvas& canvas) {
        {
            const Target drawing(canvas, half, Space::screen);
            // Given in units of the design area. In the target of half the size it has to become
            // texels 50 to 150, so the scale must come from the target and not from the window.
            const Clip clip(canvas, {{100, 100}, {200, 200}});
            canvas.fill(all, green);
        }
        canvas.quad(corners(all), {.texture = half});
    });
    driver.step();
    EXPECT_EQ(driver.pixel(105, 105), green);
    EXPECT_EQ(driver.pixel(295, 295), green);
    EXPECT_EQ(driver.pixel(95, 200), black);
    EXPECT_EQ(driver.pixel(200, 305), black);
}

// A mask may be a node that draws itself into a texture first.
TEST(Canvas, aTargetInsideAShapeHasColours) {
    Driver driver;
    const auto target = make<RenderTexture>(10, 10);
    show([&](Canvas& canvas) {
        {
            // While a shape is formed its colours are kept off the picture. The target opened
            // inside must switch them on for itself.
            Stencil stencil(canvas, false);
            const Target drawing(canvas, target, Space::own);
            canvas.fill(all, red);
        }
        // Drawn after both scopes have ended, so neither the stencil nor the target is in force.
        canvas.quad(corners({{0, 0}, {10, 10}}), {.texture = target});
    });
    driver.step();
    EXPECT_EQ(driver.pixel(5, 5), red);
}

TEST(Canvas, withoutAStencilBitTheRestIsUnclipped) {
    Driver driver;
    show([](Canvas& canvas) {
        // Pointers, because the number of stencils is found out while running and each must stay
        // in force until it is removed.
        std::vector<std::unique_ptr<Stencil>> levels;
        while (canvas.stencilBits() > 0) {
            levels.push_back(std::make_unique<Stencil>(canvas, false));
            canvas.fill({{0, 0}, {100, 100}}, red);
            levels.back()->use();
        }
        EXPECT_EQ(levels.size(), 8u);
        {
            // All eight bits are taken, so this one converts to false. It can still be used like
            // the others: its shape stays hidden, and use() adds no clip.
            Stencil none(canvas, false);
            EXPECT_FALSE(none);
            canvas.fill({{0, 0}, {10, 10}}, red);
            none.use();
            // Spans x from 50 to 150, of which the other eight let through the part up to 100.
            canvas.fill({{50, 0}, {100, 10}}, green);
        }
        // Taken off from the back, so that the stencils end in the reverse order of their
        // beginning, as scopes would do it.
        while (!levels.empty())
            levels.pop_back();
    });
    driver.step();
    EXPECT_EQ(driver.pixel(5, 5), black) << "a shape doesn't show";
    EXPECT_EQ(driver.pixel(60, 5), green);
    EXPECT_EQ(driver.pixel(120, 5), black) << "the others clip";
}

TEST(Canvas, meshesMixWithQuads) {
    Driver driver;
    int calls = 0;
    show([&](Canvas& canvas) {
        canvas.fill({{0, 0}, {10, 10}}, red);
        const Vertex vertices[] = {{{100, 100}, {}, green}, {{200, 100}, {}, green}, {{100, 200}, {}, green}};
        // Index 3 is past the three vertices. That mesh must be left out, without spoiling the
        // good one before it.
        const std::uint16_t triangles[] = {0, 1, 2}, outside[] = {0, 1, 3};
        canvas.mesh(vertices, triangles, {});
        canvas.mesh(vertices, outside, {});
        canvas.fill({{20, 0}, {10, 10}}, blue);
        canvas.fill({{2000, 0}, {10, 10}}, blue, {Factor::one, Factor::one}); // out of sight: no call
        // Ends the frame early, so that drawing still waiting to be sent is in the count read
        // next.
        canvas.endFrame();
        calls = canvas.drawCalls();
    });
    driver.step();
    // Quads and mesh share one call. The fill with another blending would need a second, but it
    // lies outside the window.
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(driver.pixel(5, 5), red);
    EXPECT_EQ(driver.pixel(120, 120), green);
    // The triangle's long side runs along x + y = 300, so 120, 120 is inside and 190, 190 outside.
    EXPECT_EQ(driver.pixel(190, 190), black);
    EXPECT_EQ(driver.pixel(25, 5), blue);
}

TEST(Canvas, equalPicturesAreOneCall) {
    Driver driver;
    auto sheet = make<Texture>(fourPixels()), other = make<Texture>(fourPixels());
    show([&](Canvas& canvas) {
        for (int i = 0; i < 1000; ++i) {
            // A grid of 100 columns and ten rows with a gap of one unit, so no quad hides another.
            const glm::mat4 place = glm::translate(glm::mat4(1), {i % 100 * 9, i / 100 * 9, 0});
            const Matrices matrices(canvas, canvas.projection(), canvas.view() * place);
            canvas.quad(corners({{0, 0}, {8, 8}}), {.texture = sheet});
            // Has no texture and would break the run of equal ones each time. As it can't change a
            // pixel it must be dropped, or there would be far more than one call.
            canvas.fill({{0, 0}, {8, 8}}, {255, 255, 255, 0}); // a layer that only takes touches
        }
    });
    driver.step();
    EXPECT_EQ(Canvas::get().drawCalls(), 1);
    show([&](Canvas& canvas) {
        for (int i = 0; i < 10; ++i)
            canvas.quad(corners({{0, 0}, {8, 8}}), {.texture = i % 2 ? sheet : other});
    });
    driver.step();
    EXPECT_EQ(Canvas::get().drawCalls(), 10);
}

TEST(Canvas, seesWhatMayBeInTheTarget) {
    Driver driver({.frame = {1280, 720}}); // shows y from 50 to 590
    const Canvas& canvas = Canvas::get();
    // Reaches one unit into the lower left corner, to x = 1 and y = 51.
    EXPECT_TRUE(canvas.sees({{-10, 40}, {11, 11}}));
    // Has none of its corners in the window and still covers all of it, so testing corners alone
    // would not do.
    EXPECT_TRUE(canvas.sees({{-1000, -1000}, {5000, 5000}}));
    EXPECT_FALSE(canvas.sees({{-10, 300}, {9, 9}}));
    // Ends at y = 49 and so would be in sight if the crop at the bottom were forgotten.
    EXPECT_FALSE(canvas.sees({{300, 30}, {19, 19}}));
    EXPECT_FALSE(canvas.sees({{300, 591}, {19, 19}}));
}

TEST(Program, takesItsUniformsByType) {
    Driver driver;
    // Uniforms are matched by the order of the names in the list, not by that of the declarations.
    // Each value comes as a vec4, of which u_two takes the first two parts and u_on whether it is
    // zero.
    auto program = make<Program>(R"(
        uniform bool u_on;
        uniform vec4 u_four;
        uniform vec2 u_two;
        void main() {
            float shade = texture2D(u_texture, v_texCoord).a;
            gl_FragColor = u_on ? vec4(u_two, u_four.w, 1.0) * shade : vec4(1.0);
        })",
                                 std::vector<std::string>{"u_two", "u_on", "u_four"});
    EXPECT_TRUE(program->ready());
    show([&](Canvas& canvas) {
        canvas.quad(corners({{0, 0}, {10, 10}}),
                    {.program = program, .uniforms = {glm::vec4{0, 1, 0, 0}, glm::vec4{1}, glm::vec4{0, 0, 0, 1}}});
        // Gives no uniforms, so they must be zero and not left over from the quad before. u_on is
        // then false and the shader returns white.
        canvas.quad(corners({{10, 0}, {10, 10}}), {.program = program});
    });
    driver.step();
    // u_two brings 0 and 1, the w of u_four brings 1. The shade is 1, as a quad without a texture
    // is sampled as if it were opaque.
    EXPECT_EQ(driver.pixel(5, 5), (Color{0, 255, 255}));
    EXPECT_EQ(driver.pixel(15, 5), white);
}

TEST(Program, aBrokenOneDrawsLikeNone) {
    Driver driver;
    auto program = make<Program>("void main() { nonsense }", std::vector<std::string>{});
    show([&](Canvas& canvas) { canvas.quad(corners({{0, 0}, {10, 10}}, red), {.program = program}); });
    driver.step();
    EXPECT_FALSE(program->ready());
    EXPECT_EQ(driver.pixel(5, 5), red);
    // Counted after the first frame has told of the fault; the next frame tries the same program
    // again.
    const auto faults = driver.log.size();
    driver.step();
    EXPECT_EQ(driver.log.size(), faults) << "told once";
}

TEST(Texture, comesBackAfterALostContext) {
    Driver driver;
    // The first texture also gets a function that makes its pixels again; the second has only
    // those it was given.
    auto kept = make<Texture>(fourPixels(), fourPixels), gone = make<Texture>(fourPixels());
    auto target = make<RenderTexture>(10, 10);
    // Reorders red into blue, so the colour shows whether the program really ran or the plain one
    // took its place.
    auto program = make<Program>("void main() { gl_FragColor = v_color.gbra; }", std::vector<std::string>{});
    bool redraw = true;
    show([&](Canvas& canvas) {
        canvas.quad(corners({{0, 0}, {10, 10}}), {.texture = kept});
        canvas.quad(corners({{20, 0}, {10, 10}}), {.texture = gone});
        canvas.quad(corners({{40, 0}, {10, 10}}, red), {.program = program});
        // The target is opened and closed at once, which is enough to clear it to green.
        if (redraw)
            const Target drawing(canvas, target, Space::own, green);
        canvas.quad(corners({{60, 0}, {10, 10}}), {.texture = target});
    });
    driver.step();
    const Image before = driver.picture();
    // The point lies near the upper left corner, where smoothing doesn't mix in the neighbouring
    // pixels.
    EXPECT_EQ(driver.pixel(21, 8), red);

    // The serial changes with the context. Starting again with the same context must leave it
    // alone, or everything would be loaded anew for nothing.
    const int serial = Gpu::get().serial();
    redraw = false;
    driver.app().start({960, 640});
    EXPECT_EQ(Gpu::get().serial(), serial) << "a new surface for the old context";
    driver.loseContext();
    EXPECT_EQ(Gpu::get().serial(), serial + 1);
    EXPECT_TRUE(target->lost());
    // The scene has not drawn into the target again, so it shows nothing, like the texture without
    // a function. The other texture and the program came back on their own.
    driver.step();
    EXPECT_EQ(driver.pixel(21, 8), black) << "nobody can fill it again";
    EXPECT_EQ(driver.pixel(65, 5), black);
    EXPECT_EQ(driver.pixel(1, 8), red);
    EXPECT_EQ(driver.pixel(45, 5), blue);
    redraw = true;
    // The callback holds the variable by reference and draws the new texture in the next step.
    gone = make<Texture>(fourPixels());
    driver.step();
    EXPECT_TRUE(driver.picture().rgba == before.rgba);
}

// Long texts stay there on a cheap phone.
TEST(Texture, tooLargeForTheGpuIsHalvedAlongItsLongerSide) {
    Driver driver;
    GLint longest = 0;
    // The limit is asked for at run time, since it depends on the driver. Two more than that is
    // the smallest even length that doesn't fit.
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &longest);
    for (const bool wide : {true, false}) { // stripes of black and white, then green; beside both a line of red
        const int length = longest + 2;
        Image image{wide ? length : 2, wide ? 2 : length};
        for (int i = 0; i < 2 * length; ++i) {
            // Pixels are listed row by row. A wide picture has two long rows, a tall one many rows
            // of two, so the place along the longer side is i % length or i / 2.
            const int along = wide ? i % length : i / 2, across = wide ? i / length : i % 2;
            const Color c = across ? red : along > length / 2 ? green : along % 2 ? white : black;
            image.rgba.insert(image.rgba.end(), {c.r, c.g, c.b, c.a});
        }
        const auto texture = make<Texture>(std::move(image));
        texture->setSmooth(false);
        show([&](Canvas& canvas) { canvas.quad(corners({{0, 0}, {100, 100}}), {.texture = texture}); });
        driver.step();
        // Each black pixel is averaged with its white neighbour, and 127.5 is rounded up. Leaving
        // out every other pixel would give pure black or white.
        EXPECT_EQ(driver.pixel(5, 95), (Color{128, 128, 128}));
        // The far end of the longer side is on the right in the wide picture and at the bottom in
        // the tall one.
        EXPECT_EQ(driver.pixel(wide ? 95 : 5, wide ? 95 : 5), green);
        // Red stays pure only if the shorter side keeps both its pixels; halving that too would
        // mix in the line beside it.
        EXPECT_EQ(driver.pixel(wide ? 5 : 95, wide ? 5 : 95), red);
        EXPECT_EQ(driver.pixel(95, 5), red);
    }
}

TEST(TextureCache, holdsOneTextureForEachFile) {
    Driver driver;
    const Scratch scratch;
    ASSERT_TRUE(fourPixels().savePng(scratch.path + "four.pn_"));
    Files::get().setSearchPaths({scratch.path});
    TextureCache& cache = TextureCache::get();
    auto texture = cache.load("four.pn_");
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->pixels(), Vec2(2, 2));
    // The full path and the name found through the search path lead to the same entry.
    EXPECT_EQ(cache.load(scratch.path + "four.pn_"), texture);
    Screen::get().contentScale = 2;
    // The size in units is pixels divided by contentScale, and it follows a change made after
    // loading.
    EXPECT_EQ(texture->size(), Vec2(1, 1));

    // The local reference keeps the texture in use, so it must survive.
    cache.dropUnused();
    EXPECT_EQ(cache.load("four.pn_"), texture);
    cache.drop(*texture);
    // The old texture is still held here, so the new one can't lie at the same address by chance.
    EXPECT_NE(cache.load("four.pn_"), texture);

    scratch.write("empty.pn_", "");
    for (const char* name : {"missing.pn_", "empty.pn_"}) {
        const auto lines = driver.log.size();
        EXPECT_FALSE(cache.load(name));
        EXPECT_FALSE(cache.load(name));
        // Two attempts make one line: the failure is remembered like a success.
        EXPECT_EQ(driver.log.size(), lines + 1) << name;
    }
}

// A list can have a thousand pictures, and few of them in sight.
TEST(TextureCache, readsAPngWhenItIsDrawn) {
    Driver driver;
    const Scratch scratch;
    Files::get().setSearchPaths({scratch.path});
    ASSERT_TRUE(fourPixels().savePng(scratch.path + "changed.png"));
    const std::string good = scratch.read("changed.png");
    scratch.write("sheet.png", good);
    // Half a file still has its header, which is enough to learn the size, but not all of its
    // pixels.
    scratch.write("broken.png", good.substr(0, good.size() / 2));
    // Another name for the same bytes, because the cache keeps one answer for each file.
    scratch.write("broken sheet.png", good.substr(0, good.size() / 2));

    TextureCache& cache = TextureCache::get();
    const auto lines = driver.log.size();
    const auto changed = cache.load("changed.png"), broken = cache.load("broken.png"),
               sheet = cache.load("sheet.png", Decoding::atOnce);
    ASSERT_TRUE(changed && broken && sheet);
    // Loading took only the size from the header, so the damage hasn't been noticed and the log
    // hasn't grown.
    EXPECT_EQ(broken->pixels(), Vec2(2, 2));
    EXPECT_EQ(driver.log.size(), lines);
    // With Decoding::atOnce the pixels are read right away, so the same damage makes the load fail
    // here.
    EXPECT_FALSE(cache.load("broken sheet.png", Decoding::atOnce));
    EXPECT_EQ(driver.log.size(), lines + 1);

    // Entirely red, whereas the lower right pixel of the old picture is white. The colour there
    // tells which file was read.
    Image larger{4, 4}; // a patch brings them
    for (int i = 0; i < 16; ++i)
        larger.rgba.insert(larger.rgba.end(), {255, 0, 0, 255});
    for (const char* name : {"changed.png", "sheet.png"})
        ASSERT_TRUE(larger.savePng(scratch.path + name));
    show([&](Canvas& canvas) {
        canvas.fill(all, blue);
        // The addition comes before the use, so the quads start at x = 10, 20 and 30.
        for (float x = 0; const auto& texture : {changed, broken, sheet})
            canvas.quad(corners({{x += 10, 0}, {10, 10}}), {.texture = texture});
    });
    driver.step();
    EXPECT_EQ(driver.pixel(19, 1), red);
    // The picture read now is 4 by 4, but layouts were made with 2 by 2, so it is stretched over
    // the old size.
    EXPECT_EQ(changed->pixels(), Vec2(2, 2)) << "the size that its users know";
    EXPECT_EQ(driver.pixel(25, 5), blue) << "nothing shows of it";
    EXPECT_EQ(driver.pixel(39, 1), white) << "the frames of a sheet fit the picture that was there with them";
    driver.step();
    // One line came from the failed sheet, the other from the first drawing of the broken picture.
    // The second step adds none.
    EXPECT_EQ(driver.log.size(), lines + 2) << "it is told when it is drawn, once";
}

TEST(Canvas, looksAheadForOnePictureInEachFrame) {
    Driver driver;
    int made = 0;
    std::vector<Ref<Texture>> row;
    // The picture has a size but no pixels; the function delivers them when needed, and the
    // counter shows how often that happened.
    for (int i = 0; i < 3; ++i)
        row.push_back(make<Texture>(Image{2, 2}, [&made] { return ++made, fourPixels(); }));
    float y = -1000; // far below the window
    show([&](Canvas& canvas) {
        for (const auto& texture : row)
            canvas.quad(corners({{0, y}, {10, 10}}), {.texture = texture});
    });
    driver.step();
    EXPECT_EQ(made, 0);
    // Still out of sight but close to the window: pictures are prepared here, one in each frame,
    // so that scrolling doesn't have to wait for all at once.
    y = -100;
    driver.step();
    EXPECT_EQ(made, 1);
    driver.step();
    EXPECT_EQ(made, 2);
    // Now they are visible, and whatever is missing has to be made in this very frame.
    y = 0;
    driver.step();
    EXPECT_EQ(made, 3) << "only the last one was missing";
}

TEST(Canvas, runsWithoutAContext) {
    Driver driver({.drawing = false});
    int frames = 0;
    auto texture = make<Texture>(fourPixels());
    auto target = make<RenderTexture>(10, 10);
    show([&](Canvas& canvas) {
        drawMuch(canvas, texture);
        Stencil stencil(canvas, false);
        // Says yes although nothing can be drawn, so scenes take the same path as with a context.
        EXPECT_TRUE(stencil);
        const Target drawing(canvas, target, Space::own);
        ++frames;
    });
    driver.step(1, 2);
    EXPECT_EQ(frames, 2);
    // Counts as filled, or its owner would try to draw it again in every frame.
    EXPECT_FALSE(target->lost());
    EXPECT_EQ(driver.picture().width, 960);
}
