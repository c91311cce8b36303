#include "host/phone.h"

#include "engine/app/app.h"
#include "engine/app/platform.h"
#include "engine/audio/sdl_audio.h"
#include "engine/base/log.h"
#include "engine/input/keys.h"
#include "engine/input/text_entry.h"
#include "engine/input/touches.h"
#include "engine/scene/stage.h"
#include "host/java_host.h"
#include "host/phone_output.h"

#include <algorithm>
#include <chrono>
#include <thread>
#include <utility>

using engine::Keys;
using engine::TextEntry;

namespace {

constexpr const char* activityClass = "dev/zadudazu/GameActivity";
constexpr const char* deviceClass = "dev/zadudazu/Device";

// What the device class has to offer, beside the model of the device.
#define TEXT "Ljava/lang/String;"
constexpr JavaMethod getPackagePath{"getPackagePath", "()" TEXT};   // the installed package, a zip file
constexpr JavaMethod getWritablePath{"getWritablePath", "()" TEXT}; // a folder of the application's own
constexpr JavaMethod showBox{"showMessage", "(" TEXT TEXT ")V"};    // text and title; returns at once
constexpr JavaMethod openEditLine{"openKeyboard", "(" TEXT "III)V"};
constexpr JavaMethod closeEditLine{"closeKeyboard", "()V"};
#undef TEXT

// Of every phone; for the characters that the game's own fonts lack.
const std::vector<std::string> systemFonts = {"/system/fonts/NotoSansCJK-Regular.ttc",
                                              "/system/fonts/DroidSansFallback.ttf"};

class PhonePlatform : public engine::Platform {
public:
    explicit PhonePlatform(const JavaClass& device) : device(device) {}

    void showMessage(const std::string& text, const std::string& title) override {
        device.call(showBox, {text, title});
    }
    void openKeyboard(const std::string& text, const engine::EntryRules& rules) override {
        device.call(openEditLine, {text, rules.maxCharacters, rules.mode, rules.flag});
    }
    void closeKeyboard() override { device.call(closeEditLine); }

private:
    const JavaClass& device;
};

struct Classes {
    explicit Classes(JavaVM& vm) : activity(vm, activityClass), device(vm, deviceClass), output(vm, device) {}
    JavaClass activity, device;
    PhoneOutput output;
};

// The parts of a running game, in the order in which they need each other.
struct Phone {
    Phone(const Classes& classes, std::unique_ptr<PhoneGame> (*makeGame)())
        : folder(pathOf(classes.device, getWritablePath)),
          platform(classes.device),
          host(classes.activity, classes.device, folder),
          game(makeGame()),
          app(platform, std::make_unique<engine::SdlAudio>(), game->hooks(),
              {pathOf(classes.device, getPackagePath), folder + "/game.store", systemFonts}) {}

    static std::string pathOf(const JavaClass& device, const JavaMethod& method) {
        const auto answer = device.call(method);
        return answer ? std::get<std::string>(*answer) : "";
    }

    const std::string folder;
    PhonePlatform platform;
    JavaHost host;
    std::unique_ptr<PhoneGame> game;
    engine::App app;
    double nextFrame = 0; // by the platform's clock
};

// Plain pointers: when the system ends the process, nothing of this may be touched any more.
std::unique_ptr<PhoneGame> (*makeGame)() = nullptr;
Classes* classes = nullptr;
Phone* phone = nullptr;
bool ended = false; // nativeEnd() was called
int depth = 0;      // native calls under way, each inside the one before

// The application may end the game while the game calls it: all goes when the outermost call is over.
struct NativeCall {
    NativeCall() { ++depth; }
    ~NativeCall() {
        if (--depth > 0 || !ended)
            return;
        delete std::exchange(phone, nullptr);
        delete std::exchange(classes, nullptr);
    }
};

void nativeInit(JNIEnv*, jclass, jint width, jint height) {
    if (ended) // and the process was kept
        return;
    const NativeCall call;
    engine::logLine("nativeInit");
    if (!phone)
        phone = new Phone(*classes, makeGame);
    if (!phone->app.start({width, height}))
        phone->host.platformExitGame();
}

void nativeEnd(JNIEnv*, jclass) {
    const NativeCall call;
    ended = true;
}

// The other methods do nothing before the first and after the last.
template<auto call, class... A> void whileRunning(JNIEnv* env, jclass, A... arguments) {
    if (ended || !phone || !phone->app.started())
        return;
    const NativeCall running;
    call(*env, arguments...);
}

// A display may ask for 120 frames a second, but the game has a pace of its own. Who asks at about the
// right time sets it, and so stays in step with the display. A late frame delays only itself.
void frame(JNIEnv&) {
    const double interval = engine::Stage::get().frameInterval, now = phone->platform.seconds();
    if (const double early = phone->nextFrame - now; early > interval / 8)
        std::this_thread::sleep_for(std::chrono::duration<double>(early));
    else
        phone->nextFrame = std::clamp(phone->nextFrame, now - interval, now);
    phone->nextFrame += interval;
    phone->app.frame();
}
void toBackground(JNIEnv&) { phone->app.background(); }
void toForeground(JNIEnv&) { phone->app.foreground(); }
void touch(JNIEnv&, jint phase, jint finger, jfloat x, jfloat y) {
    engine::Touches::get().feed(engine::TouchPhase(phase), finger, {x, y});
}
void backKey(JNIEnv&) { Keys::get().feedBack(); }
void menuKey(JNIEnv&) { Keys::get().feedMenu(); }
void typed(JNIEnv& env, jstring whole) { TextEntry::get().feedWhole(textOf(env, whole)); }
void typedReturn(JNIEnv&) { TextEntry::get().feedReturn(); }
void keyboardClosed(JNIEnv&) { TextEntry::get().feedClosed(); }
void signValidated(JNIEnv& env, jstring a, jstring b, jstring c, jstring d, jstring e, jint code) {
    phone->game->onSignValidateLoginCallback(
        {textOf(env, a), textOf(env, b), textOf(env, c), textOf(env, d), textOf(env, e)}, code);
}
void logoutRequested(JNIEnv&) { phone->game->tryLogoutAccountFromServer(); }

template<class... A>
JNINativeMethod native(const char* name, const char* signature, void (*call)(JNIEnv*, jclass, A...)) {
    return {const_cast<char*>(name), const_cast<char*>(signature), reinterpret_cast<void*>(call)};
}

}

jint loadOnPhone(JavaVM* vm, std::unique_ptr<PhoneGame> (*newMakeGame)()) {
    makeGame = newMakeGame;
    classes = new Classes(*vm);
    ended = false;
    const bool complete = classes->activity.registerNatives({
        native("nativeInit", "(II)V", nativeInit),
        native("nativeFrame", "()V", whileRunning<frame>),
        native("nativePause", "()V", whileRunning<toBackground>),
        native("nativeResume", "()V", whileRunning<toForeground>),
        native("nativeEnd", "()V", nativeEnd),
        native("nativeTouch", "(IIFF)V", whileRunning<touch, jint, jint, jfloat, jfloat>),
        native("nativeBackKey", "()V", whileRunning<backKey>),
        native("nativeMenuKey", "()V", whileRunning<menuKey>),
        native("nativeText", "(Ljava/lang/String;)V", whileRunning<typed, jstring>),
        native("nativeReturn", "()V", whileRunning<typedReturn>),
        native("nativeKeyboardClosed", "()V", whileRunning<keyboardClosed>),
        native("nativeSignValidateResult",
               "(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;I)V",
               whileRunning<signValidated, jstring, jstring, jstring, jstring, jstring, jint>),
        native("nativeLogoutRequest", "()V", whileRunning<logoutRequested>),
    });
    return complete ? JNI_VERSION_1_4 : JNI_ERR;
}
