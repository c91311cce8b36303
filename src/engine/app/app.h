// The whole engine: one of each service, the loop of frames and the life cycle. A platform
// drives it. The first start() stores the frame size and lets the hooks show the first scene;
// each later one means that the surface is a new one, and often its GL context, and leaves the game
// as it is.
#pragma once

#include "engine/base/current.h"
#include "engine/base/types.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {

class Audio;
class Platform;

struct AppHooks {
    virtual ~AppHooks() = default;
    virtual bool launch() = 0; // shows the first scene; false: the application ends
    virtual void toBackground() {}
    virtual void toForeground() {}
    virtual void end() {} // the scene is gone, the services still live
};

struct AppSettings {
    std::string package, storeFile; // see Files and Store
    std::vector<std::string> fonts; // files for the characters that a font lacks
};

class App : public Current<App> {
public:
    App(Platform& platform, std::unique_ptr<Audio> audio, AppHooks& hooks, AppSettings settings);
    ~App(); // the scene first, then AppHooks::end(), then the services

    bool start(Vec2 frameSize); // with a GL context current; false: the launch failed
    bool started() const { return launched; }
    void frame();              // by the platform's clock
    void frame(float seconds); // of this length
    void run();                // frames until end(), each after the stage's interval
    void end() { over = true; }
    bool ended() const { return over; }
    void background(); // the platform reports them
    void foreground();

private:
    struct Services;

    void advance(float seconds);

    Platform& platform;
    AppHooks& hooks;
    std::unique_ptr<Services> services;
    double lastFrame = -1; // by the platform's clock; below 0: the next frame has no length
    bool launched = false, over = false, away = false;
};

} // namespace engine
