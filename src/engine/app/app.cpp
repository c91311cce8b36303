#include "engine/app/app.h"

#include "engine/app/platform.h"
#include "engine/audio/audio.h"
#include "engine/base/screen.h"
#include "engine/files/files.h"
#include "engine/files/store.h"
#include "engine/gpu/canvas.h"
#include "engine/gpu/gpu.h"
#include "engine/gpu/texture_cache.h"
#include "engine/input/keys.h"
#include "engine/input/text_entry.h"
#include "engine/input/touches.h"
#include "engine/pictures/frame_cache.h"
#include "engine/scene/stage.h"
#include "engine/text/fonts.h"

#include <algorithm>

namespace engine {

struct App::Services { // they go in the opposite order: the stage with its scene first
    Services(const AppSettings& settings, std::unique_ptr<Audio> audio)
        : files(settings.package),
          store(settings.storeFile),
          fonts(settings.fonts),
          audio(std::move(audio)) {}

    Screen screen;
    Gpu gpu;
    Files files;
    Store store;
    TextureCache textures;
    FrameCache frames;
    Fonts fonts;
    Canvas canvas;
    std::unique_ptr<Audio> audio;
    Touches touches;
    Keys keys;
    TextEntry entry;
    Stage stage;
};

App::App(Platform& platform, std::unique_ptr<Audio> audio, AppHooks& hooks, AppSettings settings)
    : platform(platform),
      hooks(hooks),
      services(std::make_unique<Services>(settings, std::move(audio))) {}

App::~App() {
    services->stage.clear();
    hooks.end();
}

bool App::start(Vec2 frameSize) {
    services->gpu.contextMade();
    if (launched || over)
        return launched;

    services->screen.frameSize = frameSize;
    if (!hooks.launch()) {
        end();
        return false;
    }
    launched = true;
    services->canvas.beginFrame(); // the launch has chosen the design, and the scene may draw as it enters
    services->canvas.endFrame();
    services->stage.update(0);
    return true;
}

void App::frame() {
    platform.pump(0);
    const double now = platform.seconds();
    const double length = lastFrame < 0 ? 0 : now - lastFrame;
    lastFrame = now;
    advance(float(length));
    if (services->stage.paused())
        lastFrame = -1;
}

void App::frame(float seconds) {
    platform.pump(0);
    advance(seconds);
}

void App::advance(float seconds) {
    if (!launched || over)
        return;
    services->stage.update(seconds);
    if (services->stage.paused())
        return; // the last frame stays on the screen
    services->canvas.beginFrame();
    services->stage.draw(services->canvas);
    services->canvas.endFrame();
    platform.present();
}

void App::run() {
    double due = platform.seconds();
    while (!over) {
        frame();
        // Counted on from frame to frame: awakenings come late, and that would add up.
        due = std::max(due + services->stage.frameInterval, platform.seconds());
        for (double left; !over && (left = due - platform.seconds()) > 0;)
            platform.pump(left);
    }
}

void App::background() {
    if (!launched || away)
        return;
    away = true;
    services->touches.cancelAll();
    hooks.toBackground();
    services->store.flush(); // the system may end the process without another word
}

void App::foreground() {
    if (!away)
        return;
    away = false;
    lastFrame = -1;
    hooks.toForeground();
}

} // namespace engine
