// The shared library of the phone: the whole game behind one entry.
#include "app/application_shell.h"
#include "app/assembly.h"
#include "app/host_callbacks.h"
#include "host/phone.h"
#include "model/session/login_set.h"

namespace {

class Game : public PhoneGame {
public:
    Game() { assembleGame(); }
    engine::AppHooks& hooks() override { return shell; }
    void onSignValidateLoginCallback(const std::array<std::string, 5>& texts, int code) override {
        ::onSignValidateLoginCallback(texts, code);
    }
    void tryLogoutAccountFromServer() override { Login_Set::getInstance().tryLogoutAccountFromServer(); }

private:
    ApplicationShell shell;
};

}

extern "C" JNIEXPORT jint JNI_OnLoad(JavaVM* vm, void*) {
    return loadOnPhone(vm, []() -> std::unique_ptr<PhoneGame> { return std::make_unique<Game>(); });
}
