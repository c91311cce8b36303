#include "ui/drawing/zel_render_manager.h"

#include "engine/base/screen.h"

using engine::Vec2;

ZelRenderManager::ZelRenderManager() { createNewFrame(); }

bool ZelRenderManager::createNewFrame() {
    frames.emplace_back(); // its texture is made when it is first used
    return true;
}

bool ZelRenderManager::clearTopFrame() {
    if (framesInUse >= frames.size())
        return false;
    frames.pop_back();
    return true;
}

engine::Ref<engine::RenderTexture> ZelRenderManager::take() {
    constexpr std::size_t deepest = 8; // each is as large as the screen
    if (framesInUse >= frames.size() && (frames.size() >= deepest || !createNewFrame()))
        return nullptr;
    auto& frame = frames[framesInUse++];
    const Vec2 size = engine::Screen::get().frameSize;
    if (!frame || frame->pixels() != size)
        frame = engine::make<engine::RenderTexture>(int(size.x), int(size.y));
    return frame;
}

ZelRenderFrame::ZelRenderFrame(engine::Canvas& canvas, engine::Color clear)
    : canvas(canvas),
      frame(ZelRenderManager::sharedRenderManger().take()) {
    if (frame)
        target.emplace(canvas, frame, engine::Space::screen, clear);
}

ZelRenderFrame::~ZelRenderFrame() {
    if (target)
        --ZelRenderManager::sharedRenderManger().framesInUse;
}

bool ZelRenderFrame::endForDraw(const std::array<Vec2, 4>& corners, engine::Color tint) {
    const glm::mat4 toScreen = canvas.projection() * canvas.view();
    std::array<Vec2, 4> onScreen;
    for (int i = 0; i < 4; ++i) {
        const glm::vec4 point = toScreen * glm::vec4(corners[i], 0, 1);
        onScreen[i] = Vec2(point) / point.w;
    }
    return show(onScreen, tint);
}

bool ZelRenderFrame::endForDraw(engine::Color tint) {
    return show({Vec2(-1, -1), Vec2(1, -1), Vec2(-1, 1), Vec2(1, 1)}, tint);
}

bool ZelRenderFrame::show(const std::array<Vec2, 4>& onScreen, engine::Color tint) {
    if (!target)
        return false;
    target.reset();
    --ZelRenderManager::sharedRenderManger().framesInUse;
    std::array<engine::Vertex, 4> corners;
    for (int i = 0; i < 4; ++i)
        corners[i] = {onScreen[i], {0.5f + onScreen[i].x / 2, 0.5f - onScreen[i].y / 2}, tint};
    const engine::Matrices plain(canvas, glm::mat4(1), glm::mat4(1));
    canvas.quad(corners, {frame});
    return true;
}
