// A test's hands and eyes: a whole App on a window that nobody sees. Time passes only in
// step(); touches act at once, between the frames.
//
//     Driver driver;
//     Stage::get().scene()->add(something);
//     driver.step();
//     EXPECT_EQ(driver.pixel(50, 50), (Color{255, 0, 0}));
#pragma once

#include "engine/app/app.h"
#include "engine/app/offscreen_window.h"
#include "engine/audio/recorded_audio.h"
#include "engine/files/image.h"

#include <map>
#include <optional>
#include <string_view>

namespace engine {

enum class TouchPhase;

struct DriverOptions {
    Vec2 frame{960, 640}, design{960, 640};
    std::string package{}, storeFile{};
    AppHooks* hooks = nullptr; // null: an empty scene
    bool drawing = true;       // false: no GL context; all else runs
};

class Driver {
public:
    explicit Driver(DriverOptions options = {});
    ~Driver();

    void step(float seconds = 1 / 30.0f, int frames = 1);
    void press(Vec2 world, int finger = 0);
    void drag(Vec2 world, int finger = 0);
    void release(int finger = 0);
    void cancel(int finger = 0);
    void tap(Vec2 world);             // press, one frame, release
    void type(std::string_view text); // "\b" erases, "\n" returns
    const Image& picture();           // of the last frame; stays until the next step
    Color pixel(int x, int y);        // likewise, from the lower left
    void loseContext();               // a really new GL context, then App::start again
    App& app();
    OffscreenWindow& window();
    RecordedAudio& audio();

    std::vector<std::string> log; // every line since the start

private:
    struct EmptyScene;

    void feed(TouchPhase phase, int finger);

    Vec2 frameSize;
    std::unique_ptr<AppHooks> emptyScene;
    std::unique_ptr<OffscreenWindow> surface;
    RecordedAudio* sound = nullptr; // the App owns it
    std::unique_ptr<App> engine;
    std::map<int, Vec2> fingers; // where they are, in the world
    std::optional<Image> shot;   // of the last frame, once somebody asked
};

} // namespace engine
