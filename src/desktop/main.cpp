// The game in a window of the desktop, or without any.
#include "app/application_shell.h"
#include "app/assembly.h"
#include "engine/app/offscreen_window.h"
#include "engine/audio/recorded_audio.h"
#include "engine/audio/sdl_audio.h"
#include "engine/files/image.h"
#include "engine/gpu/canvas.h"
#include "engine/input/touches.h"
#include "engine/scene/stage.h"
#include "host/desktop_host.h"

#include <SDL_filesystem.h>
#include <SDL_hints.h>
#include <SDL_stdinc.h>
#include <algorithm>
#include <charconv>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <malloc.h>
#include <unistd.h>

namespace {

constexpr const char* packageName = "dev.zadudazu";
constexpr const char* usage =
    "zadudazu --package FILE.zip [options]\n"
    "\n"
    "  --package FILE.zip      the game to play\n"
    "  --storage DIR           where it keeps its files; by default a folder of the user's own\n"
    "  --size WxH              of the window, 960x640 unless given\n"
    "  --headless              without window and sound\n"
    "  --frames N              ends after so many frames; there are 30 in a second\n"
    "  --tap N:X,Y             touches this pixel, from the upper left, in frame N; any number of them\n"
    "  --screenshot FILE.png   keeps the last frame\n";

struct Tap {
    int frame = 0, x = 0, y = 0;
};

struct Options {
    std::string package, storage, screenshot;
    int width = 960, height = 640;
    int frames = 0; // 0: until the player ends the game
    bool headless = false;
    std::vector<Tap> taps;
};

bool readNumber(std::string_view text, int& number) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() && number > 0;
}

bool readSize(std::string_view text, Options& options) {
    const std::size_t cross = std::min(text.find('x'), text.size());
    return readNumber(text.substr(0, cross), options.width) &&
           readNumber(text.substr(std::min(cross + 1, text.size())), options.height);
}

bool readTap(const std::string& text, Options& options) {
    Tap& tap = options.taps.emplace_back();
    int end = 0;
    return std::sscanf(text.c_str(), "%d:%d,%d%n", &tap.frame, &tap.x, &tap.y, &end) == 3 &&
           std::size_t(end) == text.size();
}

// Answers what is wrong with the command line; nothing: "".
std::string read(int argc, char** argv, Options& options) {
    for (int i = 1; i < argc; ++i) {
        const std::string option = argv[i];
        if (option == "--headless") {
            options.headless = true;
            continue;
        }
        const std::string value = i + 1 < argc ? argv[++i] : "";
        if (value.empty())
            return option + " needs a value, or is unknown";
        const char* wanted = nullptr; // in place of a value that can't be read
        if (option == "--package")
            options.package = std::filesystem::absolute(value);
        else if (option == "--storage")
            options.storage = std::filesystem::absolute(value);
        else if (option == "--screenshot")
            options.screenshot = std::filesystem::absolute(value);
        else if (option == "--frames")
            wanted = readNumber(value, options.frames) ? nullptr : "a number above 0";
        else if (option == "--size")
            wanted = readSize(value, options) ? nullptr : "something like 960x640";
        else if (option == "--tap")
            wanted = readTap(value, options) ? nullptr : "something like 300:480,320";
        else
            return "there is no option " + option;
        if (wanted)
            return option + " needs " + wanted + ", not '" + value + "'";
    }
    if (!std::filesystem::is_regular_file(options.package))
        return options.package.empty() ? "--package is missing" : "there is no package " + options.package;
    return "";
}

std::string findStorage() {
    char* path = SDL_GetPrefPath(nullptr, "zadudazu");
    const std::string folder = path ? path : "";
    SDL_free(path);
    return folder;
}

constexpr int endSignals[] = {SIGINT, SIGTERM, SIGHUP};
volatile std::sig_atomic_t interrupted = 0;
const pid_t gameProcess = getpid();

// For handlers of signals, which may do little else.
void say(std::string_view text) {
    [[maybe_unused]] const auto written = write(STDERR_FILENO, text.data(), text.size());
}

// The game saves and ends after its frame. A script that loops for ever never gets there, so a second
// signal could be the way out; but a terminal that closes sends two at once.
void askForTheEnd(int) {
    if (getpid() != gameProcess) // SDL shows a message box in a process of its own, and the game waits for that
        _exit(1);
    if (interrupted)
        return;
    interrupted = 1;
    std::signal(SIGALRM, [](int signal) {
        say("zadudazu: the game didn't end within 10 seconds; does a script loop for ever?\n");
        std::signal(signal, SIG_DFL);
        std::raise(signal);
    });
    alarm(10);
}

// A window with a finger of its own, which ends the application when its time has come.
template<class Window> class Limited : public Window {
public:
    template<class... Rest> Limited(const Options& options, const DesktopHost& host, Rest... rest)
        : Window(rest...),
          options(options),
          host(host) {}

    void pump(double wait) override {
        Window::pump(wait);
        if (interrupted || host.exitAsked())
            engine::App::get().end();
    }
    void present() override {
        Window::present();
        ++frame;
        for (const Tap& tap : options.taps)
            if (frame == tap.frame || frame == tap.frame + tapFrames)
                engine::Touches::get().feed(frame == tap.frame ? engine::TouchPhase::began : engine::TouchPhase::ended,
                                            scriptedFinger, {tap.x, tap.y});
        if (frame == options.frames)
            engine::App::get().end();
    }

private:
    static constexpr int tapFrames = 3, scriptedFinger = 1; // the mouse is finger 0

    const Options& options;
    const DesktopHost& host;
    int frame = 0;
};

bool keepPicture(const std::string& path) {
    engine::Canvas& canvas = engine::Canvas::get();
    canvas.beginFrame(); // what a window has shown can't be read any more
    engine::Stage::get().draw(canvas);
    canvas.endFrame();
    if (canvas.pixels().savePng(path))
        return true;
    std::fprintf(stderr, "zadudazu: can't write %s\n", path.c_str());
    return false;
}

// Null when the player would see nothing.
std::unique_ptr<engine::Platform> openWindow(const Options& options, const DesktopHost& host, engine::Vec2 size) {
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"); // Ctrl+C ends what waits for a display
    if (options.headless)
        return std::make_unique<Limited<engine::OffscreenWindow>>(options, host, size);

    std::signal(SIGALRM, [](int) {
        say("zadudazu: the display doesn't answer; --headless plays without one\n");
        _exit(1);
    });
    alarm(30); // a broken line of ssh still takes the call, and then says nothing
    auto window = std::make_unique<Limited<engine::SdlWindow>>(options, host, "Zadudazu", size);
    alarm(0);
    if (window->isOpen())
        return window;
    std::fputs("zadudazu: there is no window to play in; --headless plays without one\n", stderr);
    return nullptr;
}

int play(const Options& options) {
    DesktopHost host(packageName, options.storage);
    const engine::Vec2 size(options.width, options.height);
    const std::unique_ptr<engine::Platform> window = openWindow(options, host, size);
    if (!window)
        return 1;

    sigset_t endings; // wait until we listen for them: the game's own handler would only cut the network
    sigemptyset(&endings);
    for (const int signal : endSignals)
        sigaddset(&endings, signal);
    pthread_sigmask(SIG_BLOCK, &endings, nullptr);

    std::unique_ptr<engine::Audio> audio;
    if (options.headless)
        audio = std::make_unique<engine::RecordedAudio>();
    else
        audio = std::make_unique<engine::SdlAudio>();
    assembleGame();
    for (const int signal : endSignals)
        std::signal(signal, askForTheEnd);
    pthread_sigmask(SIG_UNBLOCK, &endings, nullptr);
    ApplicationShell shell;
    engine::App app(*window, std::move(audio), shell, {options.package, options.storage + "/game.store", {}});
    if (!app.start(size)) {
        std::fprintf(stderr, "zadudazu: %s can't be started; the log below %s says why\n", options.package.c_str(),
                     options.storage.c_str());
        return 1;
    }
    app.run();
    return options.screenshot.empty() || keepPicture(options.screenshot) ? 0 : 1;
}

}

int main(int argc, char** argv) {
    std::setvbuf(stdout, nullptr, _IOLBF, 0); // for whoever reads it through a pipe
    // In bytes. The heap would keep the memory of larger blocks. Most pictures are smaller: a screen would
    // open slowly if each of them fetched new memory from the system.
    mallopt(M_MMAP_THRESHOLD, 4 << 20);
    mallopt(M_TRIM_THRESHOLD, 16 << 20); // or it gives back after each frame what the next one needs
    if (std::find(argv + 1, argv + argc, std::string_view("--help")) != argv + argc) {
        std::fputs(usage, stdout);
        return 0;
    }
    Options options;
    if (const std::string fault = read(argc, argv, options); !fault.empty()) {
        std::fprintf(stderr, "zadudazu: %s\n\n%s", fault.c_str(), usage);
        return 2;
    }
    if (options.storage.empty())
        options.storage = findStorage();
    std::error_code error;
    std::filesystem::create_directories(options.storage, error);
    if (error) {
        std::fprintf(stderr, "zadudazu: can't keep files in %s: %s\n", options.storage.c_str(),
                     error.message().c_str());
        return 1;
    }
    return play(options);
}
