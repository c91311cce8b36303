// A pool of textures as large as the screen. A node draws into one, changes what it sees fit, and puts
// the result on the screen. They are used as a stack: frames within frames take the next one,
// and the pool grows with them, up to eight.
#pragma once

#include "engine/gpu/canvas.h"
#include "framework/service/service.h"

#include <optional>

class ZelRenderManager : public Kelm::Singleton<ZelRenderManager> {
public:
    static ZelRenderManager& sharedRenderManger() { return getInstance(); }
    ZelRenderManager();

    bool createNewFrame();
    int getFrameCount() const { return int(frames.size()); }
    bool clearTopFrame(); // false: all are in use

private:
    friend class ZelRenderFrame;

    engine::Ref<engine::RenderTexture> take(); // null: all are in use

    std::vector<engine::Ref<engine::RenderTexture>> frames; // null: not made yet
    std::size_t framesInUse = 0;
};

// Everything drawn from its construction to endForDraw() goes into a frame, and lands on the same
// pixels there as it would on the screen.
class ZelRenderFrame {
public:
    explicit ZelRenderFrame(engine::Canvas& canvas, engine::Color clear = {0, 0, 0, 0});
    ~ZelRenderFrame(); // without endForDraw() nothing shows
    ZelRenderFrame(const ZelRenderFrame&) = delete;

    explicit operator bool() const { return bool(frame); } // false: all are in use, it is drawn straight

    // Shows the part of the frame between these points of the present node: lower left, lower right,
    // upper left, upper right.
    bool endForDraw(const std::array<engine::Vec2, 4>& corners, engine::Color tint);
    bool endForDraw(engine::Color tint); // all of it

private:
    bool show(const std::array<engine::Vec2, 4>& onScreen, engine::Color tint); // -1 to 1 from edge to edge

    engine::Canvas& canvas;
    engine::Ref<engine::RenderTexture> frame;
    std::optional<engine::Target> target;
};
