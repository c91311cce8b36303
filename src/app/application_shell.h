// The application as the engine sees it: starts the game, and lets it rest in the background.
#pragma once

#include "engine/app/app.h"
#include "ui/input/extra_keypad_delegate.h"

class ApplicationShell : public engine::AppHooks {
public:
    bool launch() override; // false: there is nothing to play, such as no "login.conf" in the package
    void toBackground() override;
    void toForeground() override;
    void end() override;

private:
    struct Wheel : engine::KeyTarget {
        void wheel(int delta) override;
    };

    ExtraKeyPadDelegate keys;
    Wheel wheel;
};
