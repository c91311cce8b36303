/*
 * Runs the app, the test driver and the SDL window and compares what they call with lists of
 * strings. Hooks and its Scene write to one story, so an expected list also fixes the order
 * between the app's calls and the scene's, down to the teardown. The app tests take their time
 * from Clock, which moves only when a test or a wait moves it. The other tests go through a
 * Driver, with listeners that keep stories of their own, and the window tests read pixels or hand
 * in SDL events.
 */
#include "engine/drawing.h"

#include "engine/app/app.h"
#include "engine/base/screen.h"
#include "engine/files/store.h"
#include "engine/input/keys.h"
#include "engine/input/text_entry.h"
#include "engine/input/touches.h"
#include "engine/scratch.h"
#include "engine/testing/driver.h"

#include <GLES2/gl2.h>
#include <SDL.h>
#include <cstring>
#include <fstream>
#include <gtest/gtest.h>

using namespace engine;

namespace {

// Writes to a story it doesn't own, even from its destructor, so the story must outlive the scene.
// That is why the tests declare Hooks before the App.
struct Scene : Node {
    std::vector<std::string>& story;
    explicit Scene(std::vector<std::string>& story) : story(story) { setTicking(true); }
    ~Scene() override { story.push_back("gone"); }
    void entered() override { story.push_back("entered"); }
    void leaving() override {
        story.push_back("left");
        EXPECT_TRUE(Touches::find() && TextEntry::find() && Store::find()) << "the scene goes before the services";
    }
    // Whole milliseconds, rounded by the added half: 0.15625 seconds become 156.75 and are cut to
    // 156.
    void tick(float seconds) override { story.push_back("tick " + std::to_string(int(seconds * 1000 + 0.5f))); }
};

struct Hooks : AppHooks {
    std::vector<std::string> story;
    bool works = true;
    bool launch() override {
        story.push_back("launch");
        Stage::get().show(make<Scene>(story));
        return works;
    }
    void toBackground() override {
        story.push_back("background");
        Store::get().set("here", "no");
        Stage::get().pause();
    }
    void toForeground() override {
        story.push_back("foreground");
        Stage::get().resume();
    }
    void end() override {
        story.push_back("end");
        EXPECT_TRUE(Stage::find() && Store::find());
    }
};

// Time stands still here until someone moves it. A pump that has to wait moves now by the wait
// plus late, and the third such wait ends the app, which lets run() return. So app must be set
// before a test gets that far.
struct Clock : Platform {
    double now = 100;
    int shown = 0;
    App* app = nullptr;
    int waits = 0;
    double late = 0; // it wakes up so much later than asked
    double seconds() const override { return now; }
    void pump(double wait) override {
        if (wait <= 0)
            return;
        now += wait + late;
        if (++waits == 3)
            app->end();
    }
    void present() override { ++shown; }
    void showMessage(const std::string&, const std::string&) override {}
};

using Story = std::vector<std::string>;

} // namespace

// The first frame and the first one after a pause get a length of 0, so the 5, 10 and 5 seconds
// before such frames are lost and the stage counts 250 + 500 = 750 milliseconds. Of the seven
// calls of frame(), the two made during a pause present nothing, which leaves 5 shown.
TEST(App, countsTimeByTheClockButNotInTheBackground) {
    Clock clock;
    Hooks hooks;
    const Scratch scratch;
    const std::string file = scratch.path + "app.store";
    {
        App app(clock, std::make_unique<RecordedAudio>(), hooks, {.storeFile = file});
        EXPECT_TRUE(app.start({960, 640}));
        EXPECT_EQ(hooks.story, (Story{"launch", "entered"}));
        hooks.story.clear();

        clock.now += 5;
        app.frame(); // the first one has no length
        clock.now += 0.25;
        app.frame();
        struct Finger : TouchTarget {
            bool cancelled = false;
            bool touchBegan(const Touch&) override { return true; }
            void touchCancelled(const Touch&) override { cancelled = true; }
        } finger;
        Touches::get().add(finger, 0, true);
        Touches::get().feed(TouchPhase::began, 0, {1, 1});
        app.background();
        app.background();
        EXPECT_TRUE(finger.cancelled);
        EXPECT_TRUE(std::ifstream(file)) << "stored at once";
        clock.now += 10;
        app.frame(); // paused
        app.foreground();
        app.frame();
        clock.now += 0.5;
        app.frame();
        EXPECT_EQ(hooks.story, (Story{"tick 0", "tick 250", "background", "foreground", "tick 0", "tick 500"}));
        Stage::get().pause();
        app.frame();
        clock.now += 5;
        Stage::get().resume();
        app.frame();
        EXPECT_EQ(hooks.story.back(), "tick 0");
        EXPECT_EQ(clock.shown, 5);
        EXPECT_EQ(Stage::get().milliseconds(), 750);
        EXPECT_TRUE(app.start({1, 1})) << "a new context, nothing else";
        EXPECT_EQ(Screen::get().frameSize, Vec2(960, 640));
        hooks.story.clear();
    }
    // The App went at the brace above, while hooks and clock still live. The scene leaves and dies
    // first; then the hooks hear of the end, with stage and store still there.
    EXPECT_EQ(hooks.story, (Story{"left", "gone", "end"}));
}

// Frames are due at fixed times, not one interval after the last. The one due at 100.125 comes at
// 100.15625, 156 milliseconds after the first. The one due at 100.25 comes at 100.28125, only 125
// later, as its wait was just 0.09375. The third wait ends the app before another tick. Binary
// fractions keep all this exact.
TEST(App, runsAtTheStagesIntervalUntilItsEnd) {
    Clock clock;
    Hooks hooks;
    App app(clock, std::make_unique<RecordedAudio>(), hooks, {});
    clock.app = &app;
    app.start({960, 640});
    hooks.story.clear();
    Stage::get().frameInterval = 0.125;
    clock.late = 1 / 32.0;
    app.run();
    EXPECT_EQ(hooks.story, (Story{"tick 0", "tick 156", "tick 125"})) << "being late doesn't add up";
    EXPECT_TRUE(app.ended());
    app.end();
    app.frame();
    EXPECT_EQ(hooks.story.size(), 3u) << "nothing happens after the end";
}

// The scene that launch() gave to the stage isn't entered, a second start() doesn't launch again,
// and run() must return before a third wait, which would use the clock's app, null here.
TEST(App, aFailedLaunchEndsIt) {
    Clock clock;
    Hooks hooks;
    hooks.works = false;
    App app(clock, std::make_unique<RecordedAudio>(), hooks, {});
    EXPECT_FALSE(app.start({960, 640}));
    EXPECT_FALSE(app.started());
    EXPECT_TRUE(app.ended());
    EXPECT_FALSE(app.start({960, 640}));
    app.run();
    EXPECT_EQ(hooks.story, (Story{"launch"}));
}

// Positions go in and come back as places in the world, though the frame is larger; note() rounds,
// since scaling may leave fractions. release() and cancel() take no position and report the
// finger's last one.
TEST(Driver, feedsFingersAndTyping) {
    struct Listener : TouchTarget, EntryListener {
        Story story;
        void note(const char* what, const Touch& touch) {
            story.push_back(what + std::to_string(touch.finger) + ' ' + std::to_string(int(touch.world.x + 0.5f)) +
                            ' ' + std::to_string(int(touch.world.y + 0.5f)));
        }
        bool touchBegan(const Touch& touch) override { return note("began ", touch), true; }
        void touchMoved(const Touch& touch) override { note("moved ", touch); }
        void touchEnded(const Touch& touch) override { note("ended ", touch); }
        void touchCancelled(const Touch& touch) override { note("cancelled ", touch); }
        void entryBegan() override {}
        void entryChanged(const std::string& text) override { story.push_back(text); }
        void entryReturned(const std::string& text) override { story.push_back(text + '!'); }
        void entryEnded() override {}
    };
    Driver driver({.frame = {1280, 720}, .drawing = false});
    Listener listener;
    Touches::get().add(listener, 0, true);
    driver.press({100, 200});
    driver.press({300, 400}, 1);
    driver.drag({101, 202});
    driver.release();
    driver.cancel(1);
    EXPECT_EQ(listener.story, (Story{"began 0 100 200", "began 1 300 400", "moved 0 101 202", "ended 0 101 202",
                                     "cancelled 1 300 400"}));

    listener.story.clear();
    driver.type("unheard");
    TextEntry::get().open(listener, "", {});
    EXPECT_TRUE(driver.window().keyboardOpen);
    // One call, three effects: "abc" arrives as a single change, the backspace cuts it to "ab",
    // and the line break returns the text and closes the keyboard.
    driver.type("abc\b\n");
    EXPECT_FALSE(driver.window().keyboardOpen);
    EXPECT_EQ(listener.story, (Story{"abc", "ab", "ab!"}));
}

TEST(Driver, listsMessageBoxes) {
    Driver driver({.drawing = false});
    messageBox("No room", "Warning");
    ASSERT_EQ(driver.window().messages.size(), 1u);
    EXPECT_EQ(driver.window().messages[0].text, "No room");
    EXPECT_EQ(driver.window().messages[0].title, "Warning");
}

TEST(SdlWindow, showsTheWholeFrameInAnotherSize) {
    setenv("SDL_VIDEODRIVER", "wayland", 1); // a desktop's environment: nothing to us
    Driver driver;
    unsetenv("SDL_VIDEODRIVER");
    show([](Canvas& canvas) { // red, and green in the lower right quarter
        canvas.fill({{0, 0}, {960, 640}}, {255, 0, 0});
        const Clip lower(canvas, {{0, 0}, {960, 320}});
        Stencil right(canvas, false);
        canvas.fill({{480, 0}, {480, 640}}, {});
        right.use();
        canvas.fill({{0, 0}, {960, 640}}, {0, 255, 0});
    });
    driver.step();
    const Image frame = driver.picture();
    const auto shown = [](int x, int y) { // on the window, from the lower left
        // glReadPixels reads the bound framebuffer, and the window is number 0. The one bound
        // before is put back, so that looking doesn't disturb later steps.
        GLint target = 0;
        glGetIntegerv(GL_FRAMEBUFFER_BINDING, &target);
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        Color color;
        glReadPixels(x, y, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, &color);
        glBindFramebuffer(GL_FRAMEBUFFER, target);
        return color;
    };
    constexpr Color red{255, 0, 0}, green{0, 255, 0}, black{0, 0, 0};
    // The frame of 960 by 640 shrinks to 480 by 320, which leaves 160 black rows below and above
    // it. So the picture fills rows 160 to 479, and green starts at column 240 and stops below row
    // 320. picture() still gives the full frame.
    driver.window().shape = {480, 640};
    driver.step();
    EXPECT_EQ(driver.picture().rgba, frame.rgba);
    for (const auto& [x, y, color] : {std::tuple(0, 159, black),
                                      {0, 160, red},
                                      {239, 160, red},
                                      {240, 160, green},
                                      {479, 319, green},
                                      {479, 320, red},
                                      {479, 480, black}})
        EXPECT_EQ(shown(x, y), color) << x << ' ' << y;
    driver.window().shape = {960, 640};
    driver.step();
    EXPECT_EQ(driver.picture().rgba, frame.rgba);
    EXPECT_EQ(shown(0, 0), red);
}

// SDL counts y from the top, the world from the bottom: the press at 10, 40 begins at 640 - 40 =
// 600. In the second shape one window pixel is two of the world, so the press at 10, 160 lands on
// the picture's top edge, 20 640, and the release ten pixels higher gives 660. Presses at 159 and
// 480 hit the bars and begin nothing.
TEST(SdlWindow, theMouseIsAFingerAndKeysAreKeys) {
    struct Listener : TouchTarget, KeyTarget, EntryListener {
        Story story;
        bool note(const char* what, const Touch& touch) {
            story.push_back(what + std::to_string(int(touch.world.x)) + ' ' + std::to_string(int(touch.world.y)));
            return true;
        }
        bool touchBegan(const Touch& touch) override { return note("began ", touch); }
        void touchMoved(const Touch& touch) override { note("moved ", touch); }
        void touchEnded(const Touch& touch) override { note("ended ", touch); }
        void backKey() override { story.push_back("back"); }
        void menuKey() override { story.push_back("menu"); }
        void wheel(int delta) override { story.push_back("wheel " + std::to_string(delta)); }
        void entryBegan() override {}
        void entryChanged(const std::string& text) override { story.push_back(text); }
        void entryReturned(const std::string& text) override { story.push_back(text + '!'); }
        void entryEnded() override { story.push_back("closed"); }
    };
    Driver driver({.drawing = false});
    Listener listener;
    Touches::get().add(listener, 0, true);
    Keys::get().add(listener);

    // Not by SDL's queue: some releases change or refuse such events of a program.
    SdlWindow& window = driver.window();
    const auto mouse = [&](Uint32 type, Uint8 button, int x, int y) {
        SDL_Event event{};
        event.type = type;
        // SDL_Event is a union, and motion and button events keep x and y in different places, so
        // each kind fills its own member.
        if (type == SDL_MOUSEMOTION) {
            event.motion.x = x;
            event.motion.y = y;
        } else {
            event.button.button = button;
            event.button.x = x;
            event.button.y = y;
        }
        window.handle(event);
    };
    const auto key = [&](SDL_Keycode code) {
        SDL_Event event{};
        event.type = SDL_KEYDOWN;
        event.key.keysym.sym = code;
        window.handle(event);
    };
    mouse(SDL_MOUSEMOTION, 0, 5, 5); // no finger yet
    mouse(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_RIGHT, 5, 5);
    mouse(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, 10, 40);
    mouse(SDL_MOUSEMOTION, 0, 20, 50);
    mouse(SDL_MOUSEBUTTONUP, SDL_BUTTON_LEFT, 20, 50);
    driver.window().shape = {480, 640}; // half the frame's size, with 160 pixels above and below it
    mouse(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, 10, 480);
    mouse(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, 10, 159);
    mouse(SDL_MOUSEMOTION, 0, 10, 160);
    mouse(SDL_MOUSEBUTTONUP, SDL_BUTTON_LEFT, 10, 160);
    mouse(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, 10, 160);
    mouse(SDL_MOUSEBUTTONUP, SDL_BUTTON_LEFT, 10, 150); // what began inside goes on outside
    SDL_Event wheel{};
    wheel.type = SDL_MOUSEWHEEL;
    // A step of the wheel counts as 120, so -2 arrives as -240.
    wheel.wheel.y = -2;
    window.handle(wheel);
    key(SDLK_ESCAPE);
    key(SDLK_APPLICATION);
    EXPECT_EQ(listener.story, (Story{"began 10 600", "moved 20 590", "ended 20 590", "began 20 640", "ended 20 660",
                                     "wheel -240", "back", "menu"}));

    listener.story.clear();
    TextEntry::get().open(listener, "", {});
    SDL_Event typed{};
    typed.type = SDL_TEXTINPUT;
    std::strcpy(typed.text.text, "\u00f1o");
    window.handle(typed);
    key(SDLK_BACKSPACE);
    key(SDLK_ESCAPE); // closes the entry and goes no further
    // Unlike the events above, this one goes through SDL's queue, and step() has to fetch it
    // before the app can end.
    SDL_Event quit{};
    quit.type = SDL_QUIT;
    SDL_PushEvent(&quit);
    driver.step();
    EXPECT_EQ(listener.story, (Story{"\u00f1o", "\u00f1", "closed"}));
    EXPECT_TRUE(driver.app().ended());
}
