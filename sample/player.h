// Somebody who plays the sample as a person would, by touches on what is on the screen: the whole game in
// a window that nobody sees, with practice servers of its own. A process can have only one.
// What doesn't come about within half a minute throws std::runtime_error.
#pragma once

#include "app/application_shell.h"
#include "engine/testing/driver.h"
#include "host/desktop_host.h"
#include "practice/gateway.h"
#include "practice/patch_server.h"

#include <functional>

class Player {
public:
    using Name = const std::string&; // of a widget

    struct Options {
        std::string storage;  // an empty folder, with a closing "/"
        std::string pictures; // where look() leaves them; "": nowhere
        engine::Vec2 window{960, 640};
        bool drawing = true;
    };
    explicit Player(Options options);

    void tap(Name widget);                         // as soon as it is there
    void drag(engine::Vec2 from, engine::Vec2 to); // in the world, over a third of a second
    void fill(Name field, const std::string& text);
    void logIn(const std::string& account, const std::string& password);

    void waitFor(Name widget);
    void waitFor(Name label, const std::string& text);
    void waitUntil(const std::string& what, const std::function<bool()>& reached);
    void pause(float seconds);          // of the game's frames
    void look(const std::string& name); // leaves the picture NAME.png

    static bool sees(Name widget);
    static std::string text(Name label);
    static engine::Vec2 placeOf(Name widget);
    static void expect(bool holds, const std::string& what);

    // What the game has complained of so far: in its log, on the terminal and in message boxes.
    std::vector<std::string> complaints();

    const Options options;
    practice::PatchServer patches;
    practice::Gateway gateway;
    DesktopHost host;
    ApplicationShell shell;
    std::optional<engine::Driver> driver;
};
