#include "app/host_callbacks.h"

#include "app/game.h"
#include "model/session/login_set.h"

namespace {

TEST(HostCallbacks, tellTheScriptsHowTheSignInEnded) {
    Game game;
    std::string script = "function main()\n"
                         "TriggerRegisterEvReturnLoginEvent('Back', 'e0')\n"
                         "TriggerRegisterEvLoginSignValidateResultEvent('Yes', 'e1', true)\n"
                         "TriggerRegisterEvLoginSignValidateResultEvent('No', 'e2', false)\n"
                         "TriggerRegisterEvSignLoginSuccessEvent('Success', 'e3')\nend\n";
    for (const std::string name : {"Back", "Yes", "No", "Success"})
        script += "function " + name + "_Conditions() return true end\nfunction " + name + "_Actions() Note('" + name +
                  "') end\n";
    game.package["assets/Resources/VeskScripts/login.lua"] = script;
    ASSERT_TRUE(game.start());
    ASSERT_TRUE(game.runUntil([] { return !notes.empty(); }));

    const struct {
        std::array<std::string, 5> texts;
        int code;
        Lines notes;
    } cases[] = {
        {{"mode", "user", "third", "serial", "sign"}, 1, {"Yes", "Success"}},
        {{"", "user", "", "", "sign"}, 0, {"No"}},
        {{"", "user", "", "", "sign"}, -1, {"No"}},
        {{"mode", "", "third", "serial", "sign"}, 1, {"No"}}, // a success without a user is none
    };
    for (const auto& [texts, code, expected] : cases) {
        notes.clear();
        onSignValidateLoginCallback(texts, code);
        EXPECT_EQ(notes, expected) << code;
    }
    EXPECT_EQ(Login_Set::getInstance().getCachedSignedID(), "");
}

}
