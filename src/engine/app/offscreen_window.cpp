#include "engine/app/offscreen_window.h"

#include "engine/gpu/gpu.h"

#include <GLES2/gl2.h>

namespace engine {

OffscreenWindow::OffscreenWindow(Vec2 frameSize, bool drawing)
    : SdlWindow("", frameSize, drawing ? Kind::offscreen : Kind::none),
      shape(frameSize) {}

void OffscreenWindow::present() {
    showFrame();
    if (contextNumber() != 0)
        glFinish(); // or else the driver gathers the work of many frames, and a later one waits for them all
}

void OffscreenWindow::showMessage(const std::string& text, const std::string& title) {
    messages.push_back({text, title});
    logLine("%s: %s", title.c_str(), text.c_str());
}

void OffscreenWindow::openKeyboard(const std::string&, const EntryRules&) { keyboardOpen = true; }

void OffscreenWindow::closeKeyboard() { keyboardOpen = false; }

} // namespace engine
