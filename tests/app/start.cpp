/*
 * Starts the whole game with a package and a server made for the test, and follows the launch to
 * the login screen or to a failure. The package's scripts write into notes, and isLoginReached
 * looks there for "login" as the latest entry, while shownTexts reads what the launch itself has
 * put on the screen. A test changes the package before start(), but may change the server's
 * answers while the game runs. Time passes only as runUntil or the driver moves the game on, so
 * the state between two frames can be checked.
 */
#include "app/game.h"
#include "app/zadudazu_world.h"
#include "engine/base/screen.h"
#include "engine/files/store.h"
#include "engine/gpu/gpu.h"
#include "engine/scene/stage.h"
#include "framework/bytes/codec.h"
#include "launch/launch_managers.h"
#include "launch/launch_times.h"
#include "net/net_message.h"
#include "script/spaces/vesk_space_bank.h"
#include "tables/language.h"
#include "tables/models.h"
#include "ui/drawing/ui_pictures.h"
#include "ui/manager/ui_manager.h"
#include "ui/widgets/zel_label_ttf.h"

#include <csignal>

namespace {

using engine::Vec2;

bool isLoginReached() { return !notes.empty() && notes.back() == "login"; }

// The texts that lie on the root layer, from the top down.
Lines shownTexts() {
    // Sorted by falling height, because y grows upwards. Two labels at the same height both stay,
    // which a plain map wouldn't allow.
    std::multimap<float, std::string, std::greater<>> texts;
    for (const auto& child : ZadudazuWorld::getBase()->children())
        if (const auto* label = dynamic_cast<const ZelLabelTTF*>(child.get()))
            texts.emplace(label->position().y, label->getString());
    Lines lines;
    for (const auto& [y, text] : texts)
        lines.push_back(text);
    return lines;
}

TEST(Start, installsAndReachesTheLoginScreen) {
    Game game;
    std::string complaints; // before the scripts
    VeskSpaceBank::getInstance().setErrorFunc([&](const char* line) { complaints += line; });
    ASSERT_TRUE(game.start());
    EXPECT_TRUE(game.runUntil(isLoginReached));
    // The note and the text on the screen are looked at without a step in between.
    EXPECT_EQ(UIManager::getInstance().getLabelText("t"), "Login") << "in the same frame";
    EXPECT_EQ(notes, Lines{"login"});
    EXPECT_EQ(game.server.requests(), Lines{"GET /version"});
    EXPECT_EQ(engine::Store::get().text("initial-installed-version"), "1.0");
    const ZadudazuWorld* world = ZadudazuWorld::getBase();
    ASSERT_TRUE(world && world->getRoot("ui") && world->getRoot("loading"));
    EXPECT_EQ(world->getRoot("ui")->z(), 100);
    // The loading layer lies above the ui layer.
    EXPECT_EQ(world->getRoot("loading")->z(), 200);
    EXPECT_EQ(shownTexts(), Lines{}) << "nothing of the launch is left";
    EXPECT_EQ(complaints, "") << "a package may do without a picture for the launch";
}

// The launch picture has loaded the package's sheet before.
TEST(Start, drawsFromAFolderThatAScriptPutsFirst) {
    Game game;
    // Both sheets hold a picture of the same name, 10 wide in the package and 30 wide in the
    // festival folder, so the width tells which of them was drawn.
    for (const auto& [name, bytes] : sheetOf(10, {"logo"}))
        game.package["assets/Resources/" + name] = bytes;
    for (const auto& [name, bytes] : sheetOf(30, {"logo"}))
        game.storage.write("Android/data/dev.sample/festival/" + name, bytes);
    game.package["assets/Resources/config/UIStyle.dat"] =
        Kelm::writeTable<Config::UIStyle>({{{1, 0}, "prelaunch", "logo", "sheet", 1'000'000}});
    game.package["assets/Resources/config/roleModelInfo.dat"] =
        Kelm::writeTable<Config::roleModelInfo>({{.modelId = 1, .dialogueConfigName = "talk"}});
    // The language chooses the file: with en, the dialogue is read from talk.en.dc.
    game.package["assets/dimension.conf"] = "ForceGlobalCVLanguage=en";
    game.package["assets/Resources/dialogueConfig/talk.en.dc"] =
        Kelm::encode(Config::DialogueConfig{1, "", {{.lineId = 1, .propertyTags = {7}, .texts = {"Hello"}}}});
    // The festival folder is put first as soon as the script loads. At the login it fetches the
    // line, changes the resource path and only then asks for the text, so the "Hello" in the notes
    // shows that the change hasn't cost the game its dialogues.
    game.package["assets/Resources/VeskScripts/login.lua"] =
        script("SetForceStorgeSearchList({'festival/'}) listen('EvReturnLogin', {}, function()"
               "    local line = GetDialogueGroupWithModelPorpertyTag(1, 7)[1]"
               "    SetPriorResourcePath('autumn/') Note(GetTextWithDialogueStyleId(line)) Note('login') end)");
    ASSERT_TRUE(game.start());
    ASSERT_TRUE(game.runUntil(isLoginReached));
    UIManager::getInstance().createUINodeSpriteByResourceTag("logo", "ui", "prelaunch");
    // Widths come in thousandths: 30'000 is the festival's picture, and the package's would give
    // 10'000.
    EXPECT_EQ(UIManager::getInstance().getControlHeightWide("logo", UIManager::horizontal), 30'000);
    EXPECT_EQ(notes, (Lines{"Hello", "login"})) << "what the script knows of the characters stays";
}

TEST(Start, needsSettings) {
    Game game;
    game.package.erase("assets/Resources/login.conf");
    EXPECT_FALSE(game.start());
    // A start that fails leaves no world behind.
    EXPECT_FALSE(ZadudazuWorld::getBase());
}

TEST(Start, readsTheDimensions) {
    Game game;
    game.package["assets/dimension.conf"] = "DimensionHeight=720\nForceGlobalCVLanguage=en\n"
                                            "FontNameForceLinkList=\"A\":\"B\"|C:D|E|\"\":F";
    ASSERT_TRUE(game.start());
    EXPECT_EQ(engine::Screen::get().designSize, Vec2(960, 720));
    EXPECT_EQ(g_globalCVLanguageName, "en");
    // Entries are parted by | and the two names by a colon. Quotes around a name are dropped, E
    // without a partner stands for itself, and an empty pair of quotes stays as it is, as a key of
    // two characters.
    EXPECT_EQ(g_fontNameForceLinkMap,
              (std::map<std::string, std::string>{{"A", "B"}, {"C", "D"}, {"E", "E"}, {"\"\"", "F"}}));
}

TEST(Start, ignoresBrokenDimensions) {
    Game game;
    game.package["assets/dimension.conf"] = "DimensionHeight=720\nno value here\n";
    ASSERT_TRUE(game.start());
    // One line without a value spoils the whole file: the 720 before it doesn't count either, and
    // the height stays 640.
    EXPECT_EQ(engine::Screen::get().designSize, Vec2(960, 640));
}

// Its script begins another check as soon as the first has failed. Nobody follows that one.
struct HastyGame : Game {
    // system.lua turns phase 6 of the patch progress into message 2, and ui/main.lua answers the
    // first such message with another check. The flag tried stops it there; otherwise every
    // failure would begin a new check.
    HastyGame() {
        package["assets/Resources/config/GlobalConfigInfo.dat"] = settingsTable({{"system"}});
        package["assets/Resources/VeskScripts/system.lua"] =
            script("listen('EvPatchProgressOnPhase', {6}, function() SendMessageToUI(2, {}) end)");
        package["assets/Resources/VeskScripts/ui/main.lua"] =
            script("local tried listen('EvUICustomMessage', {2}, function()"
                   "    if not tried then tried = true ConnectServerByKey('') end end)");
    }
};

TEST(Start, offersAWayOutAfterAFailure) {
    HastyGame game;
    // With the usual window the test would wait much longer for a version that never comes.
    launchTimes().versionWindow = std::chrono::milliseconds(100);
    game.server.remove("/version");
    ASSERT_TRUE(game.start());
    EXPECT_TRUE(game.runUntil([] { return shownTexts().size() == 3; })) << "progress, failure, what a tap does";
    EXPECT_NE(shownTexts()[1].find("Error Code: "), std::string::npos) << shownTexts()[1];

    // Back from elsewhere, the player finds the check running again.
    EXPECT_EQ(launchManagers().patches.getLastPatchSerial(), 2);
    // The script's check has to end in failure first. If it were still running, it could find the
    // version that is put there next.
    ASSERT_TRUE(game.runUntil([] { return !launchManagers().patches.isPatching(); }));
    game.server.put("/version", {"PelixBinaryRelease=1.0\nPatchActiveVer=\nPatchSummaryVer=\n"});
    game.driver->app().background();
    game.driver->app().foreground();
    EXPECT_TRUE(ZadudazuWorld::getBase()->hasJustResumed());
    EXPECT_TRUE(game.runUntil(isLoginReached));
    // Six frames, a fifth of a second, are enough for the mark of the return to fade.
    game.driver->step(1 / 30.0f, 6);
    EXPECT_FALSE(ZadudazuWorld::getBase()->hasJustResumed());
    EXPECT_EQ(shownTexts(), Lines{});
    EXPECT_FALSE(game.host.exitAsked());
}

TEST(Start, followsACheckThatAScriptHasBegunAfterAFailure) {
    HastyGame game;
    game.server.put("/version", {"broken"});
    ASSERT_TRUE(game.start());
    PatchAsynManager& patches = launchManagers().patches;
    // The first check must have failed on the broken version before the server gets a good one.
    ASSERT_TRUE(game.runUntil([&] { return patches.getLastError() != 0; }));
    // The delay keeps the second check running while the failure is shown and the game goes to the
    // background and back.
    game.server.put("/version",
                    {.bytes = "PelixBinaryRelease=1.0\nPatchActiveVer=\nPatchSummaryVer=\n", .delayMs = 1500});
    ASSERT_TRUE(game.runUntil([] { return shownTexts().size() == 3; }));
    ASSERT_TRUE(patches.isPatching());
    game.driver->app().background();
    game.driver->app().foreground();
    // The game takes up the running check on its return, and with its success the texts of the
    // failure go.
    EXPECT_TRUE(game.runUntil([] { return shownTexts().empty(); }));
}

TEST(Start, aTapEndsTheGameAfterAFailure) {
    Game game;
    launchTimes().versionWindow = std::chrono::milliseconds(100);
    game.server.remove("/version");
    ASSERT_TRUE(game.start());
    ASSERT_TRUE(game.runUntil([] { return shownTexts().size() == 3; }));
    game.driver->tap({10, 10});
    game.driver->step();
    // The tap replaces the three texts with one. The exit is asked for only a frame later, so that
    // this text gets drawn.
    EXPECT_EQ(shownTexts().size(), 1u);
    EXPECT_FALSE(game.host.exitAsked()) << "the player sees the last words";
    game.driver->step();
    EXPECT_TRUE(game.host.exitAsked());
}

TEST(Start, goesOnAfterTheProcessWasStopped) {
    Game game;
    ASSERT_TRUE(game.start());
    ASSERT_TRUE(game.runUntil(isLoginReached));
    std::raise(SIGCONT);
    game.driver->step();
    // The service still answers as usual after the signal.
    EXPECT_EQ(Kelm::Service::getInstance().runOnce(), 0);
}

TEST(Start, survivesALostContextAndANewScene) {
    Game game;
    ASSERT_TRUE(game.start(true));
    ASSERT_TRUE(game.runUntil(isLoginReached));
    const ZadudazuWorld* world = ZadudazuWorld::getBase();
    // The serial rises by one with each lost context, which tells holders of pictures that theirs
    // are gone. The world itself stays the same object.
    const int serial = engine::Gpu::get().serial();
    game.driver->loseContext();
    EXPECT_EQ(engine::Gpu::get().serial(), serial + 1);
    EXPECT_EQ(ZadudazuWorld::getBase(), world);

    // The new scene hears of a patch check that began before it.
    ASSERT_TRUE(NetMessage::getInstance().tryPrepareForConnect(0, false));
    // Without this, the old "login" would satisfy the last check at once.
    notes.clear();
    // Clearing everything replaces the world. The new one has its layers right away but runs only
    // after the next frames.
    UIManager::getInstance().clearAll();
    EXPECT_NE(ZadudazuWorld::getBase(), world);
    EXPECT_TRUE(ZadudazuWorld::getBase()->getRoot("ui")) << "the scripts fill it before it is shown";
    game.driver->step(1 / 30.0f, 2);
    EXPECT_FALSE(UIManager::getInstance().rebuilding);
    EXPECT_TRUE(ZadudazuWorld::getBase()->running());
    EXPECT_EQ(Kelm::Service::getInstance().runOnce(), 0) << "the service goes on";
    EXPECT_TRUE(game.runUntil(isLoginReached));
}

}
