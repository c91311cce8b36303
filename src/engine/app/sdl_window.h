// A desktop window with its GL context. The mouse is finger 0, Escape the back key, the Menu
// key the menu key. Minimising it is going to the background, closing it ends the application.
//
// The desktop may give it another size than the frame. The frame then lies in its middle, as large as
// fits, and a press beside it reaches nothing.
#pragma once

#include "engine/app/platform.h"
#include "engine/gpu/render_texture.h"

#include <vector>

struct SDL_Window;
union SDL_Event;

namespace engine {

class SdlWindow : public Platform {
public:
    SdlWindow(const std::string& title, Vec2 frameSize); // failures end in the log, and nothing is drawn
    ~SdlWindow() override;

    bool isOpen() const { return window && context; }
    void pump(double wait) override; // handles what has happened
    void handle(const SDL_Event& event);
    void present() override;
    void showMessage(const std::string& text, const std::string& title) override; // between two frames
    void openKeyboard(const std::string& text, const EntryRules& rules) override;
    void closeKeyboard() override;

protected:
    enum class Kind { visible, offscreen, none };
    SdlWindow(const std::string& title, Vec2 frameSize, Kind kind);

    void renewContext(); // the old one goes first: everything on the GPU is lost
    void showFrame();    // on a window of another size
    virtual Vec2 size() const;

private:
    struct Box {
        std::string text, title;
    };

    void handleKey(int key, bool repeated);
    void chooseTarget();
    Rect placeOfFrame() const; // on the window, from its upper left

    const Vec2 frameSize;
    Ref<RenderTexture> frame; // stands for the window while that has another size
    SDL_Window* window = nullptr;
    void* context = nullptr;
    std::vector<Box> boxes; // not shown yet
    unsigned parts;         // of SDL, in use
    bool pressed = false;   // the mouse button
};

} // namespace engine
