/*
 * Calls the host's callbacks directly on a running game and compares the events that its login
 * script notes. One game serves all cases, so the notes are cleared before each call.
 */
#include "app/host_callbacks.h"

#include "app/game.h"
#include "model/session/login_set.h"

namespace {

TEST(HostCallbacks, tellTheLoginScripts) {
    Game game;
    game.package["assets/Resources/VeskScripts/login.lua"] =
        script("hear('EvReturnLogin') hear('EvSignLoginSuccess')"
               "hear('EvLoginSignValidateResult', true) hear('EvLoginSignValidateResult', false)"
               "hear('EvRequiredIAPInfo', true)");
    ASSERT_TRUE(game.start());
    // The first note shows that the login script is listening; a callback before that would go
    // unheard.
    ASSERT_TRUE(game.runUntil([] { return !notes.empty(); }));

    const std::string yes = "EvLoginSignValidateResult(true) ", no = "EvLoginSignValidateResult(false) ";
    const struct {
        std::array<std::string, 5> texts;
        int code;
        Lines notes;
    } cases[] = {
        {{"mode", "user", "third", "serial", "sign"}, 1, {yes, "EvSignLoginSuccess() "}},
        {{"", "user", "", "", "sign"}, 0, {no}},
        {{"", "user", "", "", "sign"}, -1, {no}},
        {{"mode", "", "third", "serial", "sign"}, 1, {no}}, // a success without a user is none
    };
    // The codes 0 and -1 both count as a refusal, which gives a single event.
    for (const auto& [texts, code, expected] : cases) {
        notes.clear();
        onSignValidateLoginCallback(texts, code);
        EXPECT_EQ(notes, expected) << code;
    }
    EXPECT_EQ(Login_Set::getInstance().getCachedSignedID(), "");

    notes.clear();
    onRequestIapInfoCallback(true);
    EXPECT_EQ(notes, Lines{"EvRequiredIAPInfo(true) "});
}

}
