#include "engine/testing/driver.h"

#include "engine/base/screen.h"
#include "engine/gpu/canvas.h"
#include "engine/input/text_entry.h"
#include "engine/input/touches.h"
#include "engine/scene/stage.h"

namespace engine {

struct Driver::EmptyScene : AppHooks {
    bool launch() override {
        Stage::get().show(make<Node>());
        return true;
    }
};

Driver::Driver(DriverOptions options) : frameSize(options.frame), emptyScene(std::make_unique<EmptyScene>()) {
    setLogSink([this](const std::string& line) { log.push_back(line); });
    surface = std::make_unique<OffscreenWindow>(options.frame, options.drawing);
    auto recorder = std::make_unique<RecordedAudio>();
    sound = recorder.get();
    engine = std::make_unique<App>(*surface, std::move(recorder), options.hooks ? *options.hooks : *emptyScene,
                                   AppSettings{options.package, options.storeFile, {}});
    Screen::get().designSize = options.design;
    engine->start(frameSize);
}

Driver::~Driver() {
    engine.reset();
    surface.reset();
    setLogSink(nullptr);
}

void Driver::step(float seconds, int frames) {
    shot.reset();
    for (int i = 0; i < frames; ++i)
        engine->frame(seconds);
}

void Driver::feed(TouchPhase phase, int finger) {
    const Vec2 pixel = Screen::get().toFrame(fingers[finger]);
    Touches::get().feed(phase, finger, {pixel.x, frameSize.y - pixel.y});
}

void Driver::press(Vec2 world, int finger) {
    fingers[finger] = world;
    feed(TouchPhase::began, finger);
}

void Driver::drag(Vec2 world, int finger) {
    fingers[finger] = world;
    feed(TouchPhase::moved, finger);
}

void Driver::release(int finger) { feed(TouchPhase::ended, finger); }

void Driver::cancel(int finger) { feed(TouchPhase::cancelled, finger); }

void Driver::tap(Vec2 world) {
    press(world);
    step();
    release();
}

void Driver::type(std::string_view text) {
    for (std::size_t end; surface->keyboardOpen && !text.empty(); text.remove_prefix(end)) {
        end = std::max<std::size_t>(1, std::min(text.find_first_of("\b\n"), text.size()));
        if (text[0] == '\b')
            TextEntry::get().feedErase();
        else if (text[0] == '\n')
            TextEntry::get().feedReturn();
        else
            TextEntry::get().feedText(text.substr(0, end));
    }
}

const Image& Driver::picture() {
    if (!shot)
        shot = Canvas::get().pixels();
    return *shot;
}

Color Driver::pixel(int x, int y) {
    const Image& image = picture();
    return image.at(x, image.height - 1 - y);
}

void Driver::loseContext() {
    shot.reset();
    surface->loseContext();
    engine->start(frameSize);
}

App& Driver::app() { return *engine; }

OffscreenWindow& Driver::window() { return *surface; }

RecordedAudio& Driver::audio() { return *sound; }

} // namespace engine
