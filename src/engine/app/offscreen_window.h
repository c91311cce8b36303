// A window that nobody sees, with a real GL context. Message boxes are listed and logged,
// the keyboard is a flag.
#pragma once

#include "engine/app/sdl_window.h"

namespace engine {

struct MessageBox {
    std::string text, title;
};

class OffscreenWindow : public SdlWindow {
public:
    explicit OffscreenWindow(Vec2 frameSize, bool drawing = true); // false: no GL context

    void present() override; // the frame stays where it is, to be read
    void showMessage(const std::string& text, const std::string& title) override;
    void openKeyboard(const std::string& text, const EntryRules& rules) override;
    void closeKeyboard() override;
    void loseContext() { renewContext(); } // App::start has to follow

    Vec2 shape; // its pixels; a desktop may choose others than those of the frame
    std::vector<MessageBox> messages;
    bool keyboardOpen = false;

protected:
    Vec2 size() const override { return shape; }
};

} // namespace engine
