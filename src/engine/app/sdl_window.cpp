#include "engine/app/sdl_window.h"

#include "engine/app/app.h"
#include "engine/gpu/canvas.h"
#include "engine/input/keys.h"
#include "engine/input/text_entry.h"
#include "engine/input/touches.h"

#include <GLES2/gl2.h>
#include <SDL.h>
#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

SdlWindow::SdlWindow(const std::string& title, Vec2 frameSize) : SdlWindow(title, frameSize, Kind::visible) {}

SdlWindow::SdlWindow(const std::string& title, Vec2 frameSize, Kind kind)
    : frameSize(frameSize),
      parts(SDL_INIT_EVENTS) {
    if (kind != Kind::none)
        parts |= SDL_INIT_VIDEO;
    if (kind == Kind::offscreen) // whatever the environment of a desktop says
        SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
    if (kind == Kind::visible) // where no display answers, SDL would go on to drivers that show nothing
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11,wayland");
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
    Vec2 first = frameSize;
    unsigned flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE;
    SDL_Rect room;
    if (kind == Kind::visible && SDL_GetDisplayUsableBounds(0, &room) == 0 && !SDL_RectEmpty(&room))
        first = glm::min(frameSize, Vec2(room.w, room.h));
    if (first != frameSize) // a small laptop: the desktop knows best how much its title bar leaves
        flags |= SDL_WINDOW_MAXIMIZED;
    window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, int(first.x), int(first.y),
                              flags);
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
    chooseTarget();
}

Vec2 SdlWindow::size() const {
    int width = 0, height = 0;
    SDL_GetWindowSize(window, &width, &height);
    return {width, height};
}

Rect SdlWindow::placeOfFrame() const {
    const Vec2 all = size();
    const Vec2 fitting = glm::round(frameSize * std::min(all.x / frameSize.x, all.y / frameSize.y));
    const Vec2 shown = glm::max(fitting, Vec2(1)); // touches are divided by it
    return {glm::floor((all - shown) / 2.0f), shown};
}

// The game draws all of its frame in its own size. So nothing above knows of the window, not even a clip.
void SdlWindow::chooseTarget() {
    if (!isOpen() || (!frame && size() == frameSize))
        return;
    if (size() == frameSize)
        frame = nullptr;
    else if (!frame)
        frame = make<RenderTexture>(int(frameSize.x), int(frameSize.y), RenderTexture::Masks::stencil);
    glBindFramebuffer(GL_FRAMEBUFFER, frame ? frame->glFramebuffer() : 0);
}

void SdlWindow::showFrame() {
    if (!frame)
        return;
    const Vec2 all = size();
    Rect place = placeOfFrame();
    place.origin.y = all.y - place.origin.y - place.size.y;
    Canvas::get().showFrame(frame, all, place);
}

void SdlWindow::handle(const SDL_Event& event) {
    const auto touch = [this](TouchPhase phase, int x, int y) {
        const Rect place = placeOfFrame();
        const Vec2 pixel = (Vec2(x, y) - place.origin) * frameSize / place.size;
        const bool inside = pixel.x >= 0 && pixel.y >= 0 && pixel.x < frameSize.x && pixel.y < frameSize.y;
        if (phase == TouchPhase::began && !inside)
            pressed = false; // the game may hide something there
        else
            Touches::get().feed(phase, 0, pixel);
    };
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
    if (!isOpen())
        return;
    showFrame();
    SDL_GL_SwapWindow(window);
}

void SdlWindow::showMessage(const std::string& text, const std::string& title) { boxes.push_back({text, title}); }

void SdlWindow::openKeyboard(const std::string&, const EntryRules&) { SDL_StartTextInput(); }

void SdlWindow::closeKeyboard() { SDL_StopTextInput(); }

} // namespace engine

#ifdef __SANITIZE_ADDRESS__
#include "engine/app/leak_check.inc"
#endif
