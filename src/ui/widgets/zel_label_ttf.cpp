#include "ui/widgets/zel_label_ttf.h"

#include "engine/base/screen.h"
#include "framework/service/check_run_time.h"
#include "ui/drawing/zel_shader_program_pool.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <glm/common.hpp>

using engine::Canvas;
using engine::Screen;
using engine::Vec2;

static constexpr float framesPerSecond = 30;
static bool hardwareEffect = false;

// Inside a character its own colour wins; around it the coverage of the neighbours paints the outline.
static constexpr const char* strokeShader = R"(
uniform float u_step_x;
uniform float u_step_y;
uniform vec3 u_color;
vec4 texel(vec2 uv) {
    vec2 inside = clamp((0.5 - abs(uv - 0.5)) * 16384.0, 0.0, 1.0);
    return texture2D(u_texture, uv) * inside.x * inside.y;
}
float near(float x, float y) {
    return texel(v_texCoord + vec2(x * u_step_x, y * u_step_y)).a;
}
float around(float x, float y) {
    return near(x, y) + near(-x, y) + near(x, -y) + near(-x, -y);
}
void main() {
    vec4 text = texel(v_texCoord);
    vec3 base = v_color.rgb * text.rgb + u_color * (1.0 - text.rgb) * v_color.a;
    float assess = text.a * text.a * text.a * 60.0;
    float alpha = assess + text.a + near(1.0, 0.0) + near(-1.0, 0.0) + near(0.0, 1.0) + near(0.0, -1.0) +
                  around(0.707, 0.707) + around(0.924, 0.383) + around(0.383, 0.924);
    alpha = clamp(alpha / (3.0 + assess), 0.0, 1.0);
    gl_FragColor = vec4(base * alpha, v_color.a * alpha);
}
)";

engine::Ref<ZelLabelTTF> ZelLabelTTF::create(std::string text, const std::string& font, float size, Vec2 dimensions,
                                             engine::Align across, engine::Align down) {
    return engine::make<ZelLabelTTF>(std::move(text), engine::TextStyle{font, size, dimensions, across, down});
}

ZelLabelTTF::~ZelLabelTTF() {
    if (!strokeSprite)
        return;
    const Kelm::CheckRunTime check("CleanRenderTexture", __FILE__, __LINE__, 3);
    distoryStrokeTexture();
}

// Of an outline, so that it is as sharp as the screen.
static float sharpness() { return std::max(Screen::get().fitScale(), 1.0f); }

void ZelLabelTTF::setStroke(float size, engine::Color color, Vec2 offset) {
    distoryStrokeTexture();
    stroke = {size, offset, sharpness()};
    strokeColor = color;
    setOutline(stroke, color);
}

void ZelLabelTTF::setOpacity(int opacity) {
    Label::setOpacity(opacity);
    if (strokeSprite)
        strokeSprite->setOpacity(opacity);
}

void ZelLabelTTF::enableHardwareEffect(bool on) {
    hardwareEffect = on;
    prepareshader();
}

void ZelLabelTTF::prepareshader() {
    if (hardwareEffect && !ZelShaderProgramPool::getInstance().findShader("ZelLableStroke"))
        ZelShaderProgramPool::getInstance().registerShader("ZelLableStroke", strokeShader,
                                                           {"u_step_x", "u_step_y", "u_color"});
}

void ZelLabelTTF::paint(Canvas& canvas) {
    const auto shader = hardwareEffect && stroke.size > 0 && hasPicture()
                            ? ZelShaderProgramPool::getInstance().findShader("ZelLableStroke")
                            : nullptr;
    if (!shader)
        return Label::paint(canvas);

    const Vec2 text = size(), edge = Vec2(stroke.size) / text; // the quad reaches beyond the text by the outline
    std::array<engine::Vertex, 4> corners = this->corners();
    for (int i = 0; i < 4; ++i) {
        const Vec2 corner(i & 1, i >> 1);
        corners[i].position = glm::mix(Vec2(-stroke.size), text + stroke.size, corner);
        corners[i].texCoord = glm::mix(-edge, 1.0f + edge, Vec2(corner.x, 1 - corner.y));
    }
    const glm::vec3 color = glm::vec3(strokeColor.r, strokeColor.g, strokeColor.b) / 255.0f;
    canvas.quad(corners, {frame().texture, blend, shader, {{{edge.x, 0, 0, 0}, {edge.y, 0, 0, 0}, {color, 0}}}});
}

void ZelLabelTTF::render(Canvas& canvas) {
    if (visible())
        tryAdjustStrokeTexture(canvas);
    Label::render(canvas);
}

float ZelLabelTTF::computeDistanceRatioFromFrame() const {
    const Screen& screen = Screen::get();
    const Vec2 size = this->size(), middle = toWorld(size / 2.0f);
    if (middle.x >= 0 && middle.y >= 0 && middle.x <= screen.designSize.x && middle.y <= screen.designSize.y)
        return -1;

    const float edge = std::abs(stroke.offset.x) + stroke.size;
    Vec2 low(INFINITY), high(-INFINITY);
    for (const Vec2 corner : {Vec2(-edge), Vec2(size.x + edge, -edge), Vec2(-edge, size.y + edge), size + edge}) {
        const Vec2 pixel = screen.toFrame(toWorld(corner));
        low = glm::min(low, pixel);
        high = glm::max(high, pixel);
    }
    const auto beyond = [](float low, float high, float length) {
        return (low >= length ? low - length : high <= 0 ? -high : -1) / length;
    };
    return std::max(beyond(low.x, high.x, screen.frameSize.x), beyond(low.y, high.y, screen.frameSize.y));
}

// Chance spreads the work over the frames: many labels come near, or go away, at once.
void ZelLabelTTF::tryAdjustStrokeTexture(Canvas& canvas) {
    const auto chance = [](float frames) { return lrand48() % int(framesPerSecond * 100) < frames * 100; };
    if (strokeSprite && (!hasPicture() || outlinedText.get() != frame().texture.get() || strokeTexture->lost()))
        distoryStrokeTexture();
    if (!strokeSprite && (!stroke.shows() || text().empty() || (hasLettering() && !hardwareEffect)))
        return;

    const float distance = computeDistanceRatioFromFrame();
    if (strokeSprite) {
        if (distance <= 1 || (distance < 3 && chance(framesPerSecond - (distance - 1) * 0.5f)))
            return;
        distoryTexture();
        distoryStrokeTexture();
    } else if (distance <= 0 || (distance <= 1 && !chance(framesPerSecond + distance - 1))) {
        makePicture();
        generateStrokeTexture(canvas);
    }
}

void ZelLabelTTF::distoryStrokeTexture() {
    if (strokeSprite)
        strokeSprite->remove();
    strokeSprite = nullptr;
    strokeTexture = nullptr;
}

float ZelLabelTTF::strokeZoom() const {
    constexpr float mostPixels = 2e6f;
    const Vec2 plain = (size() + stroke.edge() * 2.0f) * Screen::get().contentScale;
    const float most = std::sqrt(mostPixels / (plain.x * plain.y));
    return stroke.size > 0 && most >= 1 ? std::min(stroke.zoom, most) : 0;
}

Vec2 ZelLabelTTF::strokeExtent() const {
    return glm::ceil((size() + stroke.edge() * 2.0f) * (strokeZoom() * Screen::get().contentScale));
}

float ZelLabelTTF::pixelsInSight() const {
    const Vec2 text = size() * Screen::get().contentScale, outline = strokeExtent();
    return text.x * text.y + outline.x * outline.y;
}

void ZelLabelTTF::generateStrokeTexture(Canvas& canvas) {
    if (!hasPicture())
        return;
    const Kelm::CheckRunTime check("GenerateStrokeTexture", __FILE__, __LINE__, 10);
    const float zoom = strokeZoom(), pixels = zoom * Screen::get().contentScale;
    const Vec2 text = frame().texture->size(), edge = stroke.edge(), extent = strokeExtent();
    constexpr float mostPainted = 64e6f, longestSide = 4096;
    if (zoom == 0 || !(extent.x * extent.y * float(stroke.copies()) <= mostPainted) ||
        std::max(extent.x, extent.y) > longestSide)
        return; // it would stall the game
    strokeTexture = engine::make<engine::RenderTexture>(int(extent.x), int(extent.y));
    {
        const engine::Target target(canvas, strokeTexture, engine::Space::own);
        const auto draw = [&](Vec2 offset, engine::Blend blend) {
            const Vec2 low = (edge + offset) * pixels, high = low + text * pixels;
            canvas.quad(
                {engine::Vertex{low, {0, 1}}, {{high.x, low.y}, {1, 1}}, {{low.x, high.y}, {0, 0}}, {high, {1, 0}}},
                {frame().texture, blend});
        };
        for (int copy = 0; copy < stroke.copies(); ++copy)
            draw(stroke.placeOfCopy(copy), {engine::Factor::srcAlpha, engine::Factor::one});
        draw(Vec2(0), {engine::Factor::zero, engine::Factor::oneMinusSrcAlpha}); // the text itself is cut out
    }
    outlinedText = frame().texture.get();

    strokeSprite = engine::make<engine::Sprite>();
    strokeSprite->setTexture(strokeTexture);
    strokeSprite->setAnchor(Vec2(0));
    strokeSprite->setPosition(-edge);
    strokeSprite->setScale(Vec2(1 / zoom));
    strokeSprite->setColor(strokeColor);
    strokeSprite->setOpacity(opacity());
    add(strokeSprite, -1);
}
