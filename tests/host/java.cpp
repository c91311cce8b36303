// A real virtual machine runs a small class in place of the phone's activity.
#include "engine/app/app.h"
#include "engine/app/platform.h"
#include "engine/base/log.h"
#include "engine/input/keys.h"
#include "engine/input/text_entry.h"
#include "engine/input/touches.h"
#include "engine/scene/stage.h"
#include "framework/files.h"
#include "host/java_host.h"
#include "host/phone.h"

#include <chrono>
#include <gtest/gtest.h>
#include <regex>
#include <thread>

#ifdef __SANITIZE_ADDRESS__
// The virtual machine keeps its memory to the end, and it checks for null by way of a signal.
extern "C" const char* __asan_default_options() { return "detect_leaks=0:handle_segv=0:allow_user_segv_handler=1"; }
#endif

namespace {

using Lines = std::vector<std::string>;

struct Machine {
    Machine() {
        char classPath[] = "-Djava.class.path=" TEST_CLASSES;
        char folder[] = "-Djava.io.tmpdir=" TEST_CLASSES;
        char signals[] = "-Xrs";                       // leaves the signals of the process alone
        char attach[] = "-XX:+DisableAttachMechanism"; // its listener ends in a race that the thread checks see
        JavaVMOption options[] = {{classPath, nullptr}, {folder, nullptr}, {signals, nullptr}, {attach, nullptr}};
        JavaVMInitArgs arguments{JNI_VERSION_1_8, std::size(options), options, JNI_FALSE};
        void* env = nullptr;
        if (JNI_CreateJavaVM(&vm, &env, &arguments) != JNI_OK)
            throw std::runtime_error("no virtual machine");
    }
    JavaVM* vm = nullptr;
};

JavaVM& machine() { // a process can have only one
    static const Machine machine;
    return *machine.vm;
}

std::string textFrom(const JavaClass& type, const char* method) {
    return std::get<std::string>(type.call({method, "()Ljava/lang/String;"}).value());
}

struct Java : testing::Test {
    JavaClass activity{machine(), "dev/zadudazu/GameActivity"}, device{machine(), "dev/zadudazu/Device"};
    std::string calls() { return textFrom(activity, "takeCalls"); }
};

TEST_F(Java, answersFacts) {
    JavaHost host(activity, device, "");
    EXPECT_EQ(host.getAppDeviceModel(), "Test-1");
    EXPECT_EQ(host.getAppPackageName(), "dev.sample");
    EXPECT_EQ(host.getAppPackageVersion(), "1.5");
    EXPECT_EQ(host.getAppExternalRootPath(), "/storage/ä😀");
    EXPECT_EQ(host.getAppLoginSignValidateMode(), "") << "null";
    EXPECT_EQ(host.getSystemLocalLanguage(), "de_DE");
    EXPECT_EQ(host.parseNetworkStatus(), "LTE");
    EXPECT_EQ(host.getAppUserCenterKeyContentList(), "a:1|b:2");
    EXPECT_EQ(host.fetchUserCenterStatusWithKey("ü😀"), "status of ü😀");
    EXPECT_EQ(host.getDeviceOrientation(), 3);
    EXPECT_EQ(host.callSDKBackLayer(), 0) << "it throws";
    EXPECT_EQ(host.getDeviceOrientation(), 3) << "after an exception";
}

TEST_F(Java, carriesActionsOut) {
    JavaHost host(activity, device, "");
    host.openURLInExplore("http://a");
    host.setAppAccountValidateLevel(7);
    host.callSignValidateLoginModule();
    host.callSignValidateLogoutModule();
    host.onUserTryLogout();
    host.callUserCenterActivityWithKey("key");
    host.callBackgroundDataFeedback("x", "y");
    host.resetDeviceOrientation(-1);
    host.platformExitGame();
    host.OnAccountLoginStatusChanged({"server", 1, "account", 2, "nickname", "charge", "name"});
    host.PurchasePay({"a", "b", 3, "d", "e", 6, 7, "h"});
    EXPECT_EQ(calls(), "openURL[http://a]\nlevel[7]\nlogin[]\nlogout[]\ntryLogout[]\nuserCenter[key]\ncount[x, y]\n"
                       "orientation[-1]\nexit[]\naccount[server, 1, account, 2, nickname, charge, name]\n"
                       "pay[a, b, 3, d, e, 6, 7, h]");
}

TEST_F(Java, answersNeutrallyWithoutAMethod) {
    Lines log;
    engine::setLogSink([&](const std::string& line) { log.push_back(line); });
    const JavaClass empty(machine(), "java/lang/Object");
    JavaHost host(empty, empty, "");
    EXPECT_EQ(host.getAppExternalRootPath(), "");
    EXPECT_EQ(host.getDeviceOrientation(), 0);
    ASSERT_EQ(log.size(), 2u);
    EXPECT_TRUE(log[0].starts_with("java_host.cpp ") && log[0].ends_with(": error to get methodInfo")) << log[0];

    log.clear();
    EXPECT_EQ(host.getAppPackageName(), "");
    EXPECT_EQ(host.getAppDeviceModel(), "");
    host.callSignValidateLoginModule();
    host.PurchasePay({});
    EXPECT_EQ(log, (Lines{"jni error: Can't fetch package name", "jni error: Can't fetch device model"}));
    engine::setLogSink(nullptr);
}

// The game under the glue: notes what reaches it.
Lines seen;

struct Game : PhoneGame, engine::AppHooks, engine::TouchTarget, engine::KeyTarget, engine::EntryListener {
    Game() { EXPECT_EQ(Host::get().getAppPackageName(), "dev.sample") << "the game may ask at once"; }
    engine::AppHooks& hooks() override { return *this; }
    void onSignValidateLoginCallback(const std::array<std::string, 5>& texts, int code) override {
        seen.push_back("signed " + texts[0] + texts[4] + std::to_string(code));
    }
    void tryLogoutAccountFromServer() override {
        Host::get().platformExitGame(); // the application calls nativeEnd() at once
        Host::get().platformExitGame();
        seen.push_back("logout");
    }
    void end() override { seen.push_back("end"); }

    bool launch() override {
        seen.push_back("launch");
        engine::Touches::get().add(*this, 0, true);
        engine::Keys::get().add(*this);
        engine::Stage::get().show(engine::make<engine::Node>());
        return true;
    }
    void toBackground() override { seen.push_back("background"); }
    void toForeground() override { seen.push_back("foreground"); }
    bool touchBegan(const engine::Touch& touch) override {
        seen.push_back("touch " + std::to_string(int(touch.world.x)) + " " + std::to_string(int(touch.world.y)));
        return true;
    }
    void touchEnded(const engine::Touch&) override {
        engine::TextEntry::get().open(*this, "old", {});
        engine::messageBox("text", "title");
    }
    void backKey() override { seen.push_back("back"); }
    void menuKey() override { seen.push_back("menu"); }
    void entryBegan() override {}
    void entryChanged(const std::string& text) override { seen.push_back(text); }
    void entryReturned(const std::string&) override {}
    void entryEnded() override { seen.push_back("typed"); }
};

TEST_F(Java, drivesTheGame) {
    ASSERT_EQ(loadOnPhone(&machine(), []() -> std::unique_ptr<PhoneGame> { return std::make_unique<Game>(); }),
              JNI_VERSION_1_4);
    const auto call = [&](const char* method, const char* signature = "()V",
                          std::initializer_list<JavaValue> arguments = {}) {
        ASSERT_TRUE(activity.call({method, signature}, arguments)) << method;
    };
    call("nativeFrame"); // too early
    call("nativeInit", "(II)V", {1920, 1280});
    call("nativeFrame");

    const auto secondsOf = [&](int frames) {
        const auto begin = std::chrono::steady_clock::now();
        for (int i = 0; i < frames; ++i)
            call("nativeFrame");
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
    };
    double late = 1;
    for (int i = 0; i < 5; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(40));
        late = std::min(late, secondsOf(1));
    }
    EXPECT_LT(late, 0.02) << "it doesn't wait";
    EXPECT_GE(secondsOf(5), 0.08) << "30 in a second, whatever the display asks for";

    call("nativeInit", "(II)V", {1920, 1280}); // a lost GL context
    JNIEnv* env = nullptr;
    machine().GetEnv(reinterpret_cast<void**>(&env), JNI_VERSION_1_4);
    const jclass type = env->FindClass("dev/zadudazu/GameActivity");
    const jmethodID touch = env->GetStaticMethodID(type, "nativeTouch", "(IIFF)V");
    env->CallStaticVoidMethod(type, touch, 0, 5, 200.0, 80.0);
    env->CallStaticVoidMethod(type, touch, 2, 5, 200.0, 80.0);
    EXPECT_EQ(calls(), "keyboard[old, 0, 6, 4]\nbox[text, title]");
    call("nativeText", "(Ljava/lang/String;)V", {"né😀"});
    call("nativeReturn");
    EXPECT_EQ(calls(), "closeKeyboard[]");
    call("nativeBackKey");
    call("nativeMenuKey");
    call("nativePause");
    call("nativeResume");
    call("nativeSignValidateResult",
         "(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;I)V",
         {"a", "b", "c", "d", "e", -1});
    call("endWhenAsked");
    call("nativeLogoutRequest");
    EXPECT_EQ(calls(), "exit[]\nexit[]");
    EXPECT_FALSE(Host::find()) << "all is gone";
    call("nativeInit", "(II)V", {1920, 1280}); // too late: the process was kept
    call("nativeFrame");
    EXPECT_EQ(seen, (Lines{"launch", "touch 100 600", "né😀", "typed", "back", "menu", "background", "foreground",
                           "signed ae-1", "logout", "end"}));
    EXPECT_NE(textFrom(device, "readLog").find("nativeInit\n"), std::string::npos) << "standard output";
}

// "(ILjava/lang/String;)V" and a name: how Java declares that method.
std::regex declarationOf(const std::string& name, const std::string& signature) {
    std::string parameters, result;
    std::string* part = &parameters;
    for (const char code : std::regex_replace(signature, std::regex("Ljava/lang/String;"), "S")) {
        if (code == ')')
            part = &result;
        if (code == '(' || code == ')')
            continue;
        *part += part->empty() ? "" : ",\\s*";
        *part += code == 'S' ? "String" : code == 'I' ? "int" : code == 'F' ? "float" : "void";
        *part += part == &parameters ? " \\w+" : "";
    }
    return std::regex("static (native )?" + result + " " + name + "\\(" + parameters + "\\)");
}

TEST(GameActivity, ofTheDocsHasTheMethodsOfTheGame) {
    const auto read = [](const std::string& path) { return Kelm::readFileOfPath(PROJECT "/" + path).value_or(""); };
    const std::string activity = read("docs/GameActivity.java");
    std::string sources =
        read("src/host/java_host.cpp") + read("src/host/phone.cpp") + read("src/host/phone_output.cpp");
    sources = std::regex_replace(sources, std::regex("\"?\\s*\\bTEXT\\b\\s*\"?"), "Ljava/lang/String;");
    const std::regex method(R"re("(\w+)",\s*"?(\([^",}]*))re");
    int natives = 0;
    for (std::sregex_iterator found(sources.begin(), sources.end(), method), end; found != end; ++found) {
        const std::string name = found->str(1), signature = found->str(2);
        natives += name.starts_with("native");
        EXPECT_TRUE(std::regex_search(activity, declarationOf(name, signature))) << name << signature;
    }
    const std::regex native("static native");
    EXPECT_EQ(std::distance(std::sregex_iterator(activity.begin(), activity.end(), native), {}), natives);
    EXPECT_GT(natives, 0);
}

}
