#include "engine/app/sdl_window.h"

#include "engine/app/app.h"
#include "engine/input/keys.h"
#include "engine/input/text_entry.h"
#include "engine/input/touches.h"

#include <SDL.h>
#include <cmath>
#include <utility>

namespace engine {

SdlWindow::SdlWindow(const std::string& title, Vec2 frameSize) : SdlWindow(title, frameSize, Kind::visible) {}

SdlWindow::SdlWindow(const std::string& title, Vec2 frameSize, Kind kind) : parts(SDL_INIT_EVENTS) {
    if (kind != Kind::none)
        parts |= SDL_INIT_VIDEO;
    if (kind == Kind::offscreen)
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    if (SDL_InitSubSystem(parts) != 0) {
        logFault("no window can be opened: %s", SDL_GetError());
        parts = 0;
        return;
    }
    SDL_StopTextInput(); // some systems begin with it
    if (kind == Kind::none)
        return;

    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, int(frameSize.x),
                              int(frameSize.y), SDL_WINDOW_OPENGL);
    if (window)
        renewContext();
    else
        logFault("no window can be opened: %s", SDL_GetError());
}

SdlWindow::~SdlWindow() {
    if (context)
        SDL_GL_DeleteContext(context);
    if (window)
        SDL_DestroyWindow(window);
    SDL_QuitSubSystem(parts);
}

void SdlWindow::renewContext() {
    if (!window)
        return;
    if (context)
        SDL_GL_DeleteContext(context);
    context = SDL_GL_CreateContext(window);
    if (context)
        SDL_GL_SetSwapInterval(0); // App::run keeps the pace
    else
        logFault("there is no GL context: %s", SDL_GetError());
}

void SdlWindow::pump(double wait) {
    for (const Box& box : std::exchange(boxes, {})) {
        if (std::exchange(pressed, false)) // its release would be lost
            Touches::get().feed(TouchPhase::cancelled, 0, {});
        if (SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_INFORMATION, box.title.c_str(), box.text.c_str(), window) != 0)
            logLine("%s: %s", box.title.c_str(), box.text.c_str());
    }

    SDL_Event event;
    bool more = wait > 0 ? SDL_WaitEventTimeout(&event, int(std::ceil(wait * 1000))) : SDL_PollEvent(&event);
    for (; more; more = SDL_PollEvent(&event))
        handle(event);
}

void SdlWindow::handle(const SDL_Event& event) {
    const auto touch = [](TouchPhase phase, int x, int y) { Touches::get().feed(phase, 0, {x, y}); };
    switch (event.type) {
    case SDL_QUIT:
        App::get().end();
        break;
    case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_MINIMIZED)
            App::get().background();
        if (event.window.event == SDL_WINDOWEVENT_RESTORED)
            App::get().foreground();
        break;
    case SDL_MOUSEBUTTONDOWN:
        if (event.button.button == SDL_BUTTON_LEFT && !std::exchange(pressed, true))
            touch(TouchPhase::began, event.button.x, event.button.y);
        break;
    case SDL_MOUSEMOTION:
        if (pressed)
            touch(TouchPhase::moved, event.motion.x, event.motion.y);
        break;
    case SDL_MOUSEBUTTONUP:
        if (event.button.button == SDL_BUTTON_LEFT && std::exchange(pressed, false))
            touch(TouchPhase::ended, event.button.x, event.button.y);
        break;
    case SDL_MOUSEWHEEL:
        Keys::get().feedWheel(120 * event.wheel.y);
        break;
    case SDL_TEXTINPUT:
        TextEntry::get().feedText(event.text.text);
        break;
    case SDL_KEYDOWN:
        handleKey(event.key.keysym.sym, event.key.repeat != 0);
        break;
    }
}

void SdlWindow::handleKey(int key, bool repeated) {
    switch (key) {
    case SDLK_BACKSPACE:
        TextEntry::get().feedErase();
        break;
    case SDLK_RETURN:
    case SDLK_KP_ENTER:
        TextEntry::get().feedReturn();
        break;
    case SDLK_ESCAPE:
        if (!repeated)
            Keys::get().feedBack();
        break;
    case SDLK_APPLICATION: // what keyboards call the Menu key
    case SDLK_MENU:
        if (!repeated)
            Keys::get().feedMenu();
        break;
    }
}

void SdlWindow::present() {
    if (window && context)
        SDL_GL_SwapWindow(window);
}

void SdlWindow::showMessage(const std::string& text, const std::string& title) { boxes.push_back({text, title}); }

void SdlWindow::openKeyboard(const std::string&, const EntryRules&) { SDL_StartTextInput(); }

void SdlWindow::closeKeyboard() { SDL_StopTextInput(); }

} // namespace engine

#ifdef __SANITIZE_ADDRESS__
#include "engine/app/leak_check.inc"
#endif
