/*
 * Runs whole games against a patch server and checks that a patch replaces what is already loaded:
 * scripts, fonts, armatures, pictures, tables and layers. A PatchedGame starts from the smallest
 * package, while the server offers version 5 with a login script that notes 'patched'. A hint
 * script notes the phases, and the tests wait for such notes to act at a known point of the run.
 * Other tests cover failure, waiting, a run hidden from the scripts and an application that is too
 * old.
 */
#include "anim/armature/armature_data.h"
#include "app/game.h"
#include "app/zadudazu_world.h"
#include "engine/box_font.h"
#include "engine/files/image.h"
#include "engine/gpu/texture_cache.h"
#include "engine/text/fonts.h"
#include "framework/bytes/codec.h"
#include "framework/bytes/digest.h"
#include "launch/shown_progress.h"
#include "model/session/login_set.h"
#include "tables/models.h"
#include "ui/actions/ui_actions.h"
#include "ui/widgets/zel_sprite_node.h"

namespace {

// A script of the hints that reports every phase of the patch runs; "hold" keeps the last one.
std::string phaseScript() {
    // 'scripts' is noted each time main runs, so a second one in the notes means that the scripts
    // were loaded again.
    return script("for phase = 0, 7 do"
                  "    listen('EvPatchProgressOnPhase', {phase}, function() Note('P' .. phase) end) "
                  "end Note('scripts')");
}

std::string loginScript(const std::string& note) {
    return script("listen('EvReturnLogin', {}, function() Note('" + note + "') end)");
}

Lines without(Lines lines, const std::string& line) {
    std::erase(lines, line);
    return lines;
}

// A game whose server offers a full package with another login script.
struct PatchedGame : Game {
    // Has to fill the package and the server before start(), which packs the one and asks the
    // other.
    explicit PatchedGame(const std::string& moreSettings = "", Entries patch = {}) {
        package["assets/Resources/config/GlobalConfigInfo.dat"] = settingsTable({{"system"}});
        package["assets/Resources/VeskScripts/system.lua"] = phaseScript();
        offer(5, patch, moreSettings);
    }
    void offer(int version, Entries patch, const std::string& moreSettings = "") {
        patch["VeskScripts/login.lua"] = loginScript("patched");
        storage.zip("summary.zip", patch);
        // The checksum has to belong to the very bytes that the server sends, so both come from
        // one read.
        const std::string bytes = storage.read("summary.zip");
        server.put("/summary.zip", {bytes});
        server.put("/version", {"PelixBinaryRelease=1.0\nPatchActiveVer=\nPatchSummaryVer=" + std::to_string(version) +
                                "\nPatchSummaryMD5=" + Wrap::GenBufferMD5Str(bytes) + "\n" + moreSettings});
    }
    bool runUntilNoted(const std::string& note) {
        // Looks at the last note only, so a note that another one follows in the same frame is
        // missed.
        return runUntil([&] { return !notes.empty() && notes.back() == note; });
    }
};

TEST(Patch, changesScriptsBeforeTheLogin) {
    PatchedGame game;
    ASSERT_TRUE(game.start());
    EXPECT_TRUE(game.runUntilNoted("patched"));
    // P0 is left out, however often it came. The second 'scripts' stands before 'patched': hints
    // and login are both loaded anew.
    EXPECT_EQ(without(notes, "P0"), (Lines{"scripts", "P1", "P3", "P7", "P7", "P6", "scripts", "patched"}))
        << "one run changes them, and a second one finds nothing left to do";
    EXPECT_EQ(shownProgress.patch.phase, 0u);
}

TEST(Patch, changesFontsAndArmaturesThatWereInUse) {
    const auto heroWhoCan = [](const std::string& movement) {
        return "<skeleton><animations><animation name='hero'><mov name='" + movement +
               "'/></animation></animations></skeleton>";
    };
    const auto canHero = [](const std::string& movement) {
        // Asks the loader afresh each time, so a stale copy in its cache would still answer walk.
        KxConnectionData& loader = KxConnectionData::sharedConnectionData();
        loader.addData("hero.xml");
        const auto hero = loader.getAnimationData("hero");
        return hero && hero->getAnimation(movement);
    };
    const auto width = [] { return engine::Fonts::get().measure("aaa", {.font = "box"}).x; };

    PatchedGame game("", {{"hero.xml", heroWhoCan("run")}, {"font/box.ttf", boxFont({{U'a', 2000}})}});
    game.package["assets/Resources/hero.xml"] = heroWhoCan("walk");
    game.package["assets/Resources/font/box.ttf"] = boxFont({{U'a', 1000}});
    ASSERT_TRUE(game.start());
    ASSERT_TRUE(game.runUntil([] { return !notes.empty(); }));
    // The old data must have been used by now, or there would be no cached copy for the patch to
    // replace.
    ASSERT_TRUE(canHero("walk"));
    const float narrow = width();

    ASSERT_TRUE(game.runUntilNoted("patched"));
    EXPECT_TRUE(canHero("run"));
    // The advance of the letter goes from 1000 to 2000; 1.5 leaves room for rounding.
    EXPECT_GT(width(), narrow * 1.5f);
}

TEST(Patch, changesPicturesOfThePatchBefore) {
    const Scratch scratch;
    const auto picture = [&](int width) {
        engine::Image{width, 1, std::vector<std::uint8_t>(4 * width, 255)}.savePng(scratch.path + "picture");
        return scratch.read("picture");
    };
    const auto width = [] { return engine::TextureCache::get().load("logo.pn_")->size().x; };

    PatchedGame game("", {{"logo.pn_", picture(2)}});
    ASSERT_TRUE(game.start());
    ASSERT_TRUE(game.runUntilNoted("patched"));
    const float narrow = width();
    game.offer(6, {{"logo.pn_", picture(4)}});
    // The last note is still 'patched', which would end the wait below at once.
    notes.clear();
    Login_Set::getInstance().doConnectServerWithKey("");
    ASSERT_TRUE(game.runUntilNoted("patched"));
    EXPECT_EQ(width(), 2 * narrow);
}

// Pictures and a role model of that width, and the layers.
Entries lookOf(int width, const Lines& pictures, const std::vector<Config::defaultLayer>& layers) {
    Entries look = sheetOf(width, pictures);
    look["modelConfig/hero.rmc"] = Kelm::encode(Config::RoleModelConfig{.id = 1, .wide = width});
    look["config/defaultLayer.dat"] = Kelm::writeTable(layers);
    return look;
}

TEST(Patch, changesWhatTheLoginScreenIsMadeOf) {
    // The patch doubles the width from 10 to 20, adds the picture button and slips the layer back
    // under ui, which moves from 100 to 101.
    PatchedGame game("", lookOf(20, {"logo", "button"}, {{100, "back"}, {101, "ui"}, {200, "loading"}}));
    Entries installed = lookOf(10, {"logo"}, {{100, "ui"}, {200, "loading"}});
    // The style of the button names a picture that only the patched sheet has, so the button at
    // the end needs both.
    installed["config/UIStyle.dat"] = Kelm::writeTable<Config::UIStyle>(
        {{{1, 0}, "prelaunch", "logo", "sheet", 1'000'000}, {{2, 0}, "button", "button", "sheet", 1'000'000}});
    installed["config/UIListFrame.dat"] =
        Kelm::writeTable<Config::UIListFrame>({{{1, 0}, "film", "sheet", 1'000'000, 0, {"logo"}}});
    installed["config/roleModelInfo.dat"] =
        Kelm::writeTable<Config::roleModelInfo>({{.modelId = 1, .modelConfigName = "hero"}});
    for (const auto& [name, bytes] : installed)
        game.package["assets/Resources/" + name] = bytes;

    UIManager& ui = UIManager::getInstance();
    const auto filmWidth = [&] {
        float width = 0;
        ui.with<ZelSpriteNode>("film", [&](auto& film) { width = film.getGraySprite()->frame().rect.size.x; });
        return width;
    };
    const auto heroWidth = [] { return RoleModelCacheManager::sharedManager().getRoleModelConfig(1)->wide; };
    ASSERT_TRUE(game.start());
    // P7 comes before the new scripts, when the old resources are still in use, so the film is
    // built from the old sheet.
    ASSERT_TRUE(game.runUntilNoted("P7"));
    ui.createUINodeListFrameByResourceTag("film", "ui", "film");
    EXPECT_EQ(filmWidth(), 10);
    EXPECT_EQ(heroWidth(), 10);

    ASSERT_TRUE(game.runUntilNoted("patched"));
    EXPECT_EQ(filmWidth(), 10) << "what is on the screen stays as it is";
    EXPECT_EQ(ui.getNode("film")->parent(), ui.getNode("ui"));
    EXPECT_LT(ui.getNode("back")->z(), ui.getNode("ui")->z()) << "it would cover the login screen";
    // Playing the list looks its pictures up again, so the film takes the new width without being
    // created anew.
    playListFrame("film", 100, 1, false);
    game.driver->step();
    EXPECT_EQ(filmWidth(), 20);
    EXPECT_EQ(heroWidth(), 20);
    ui.createUINodeButtonByResourceTag("button", "back", "button", "", "", 0);
    // The result is in thousandths: 20 wide gives 20'000.
    EXPECT_EQ(ui.getControlHeightWide("button", UIManager::horizontal), 20'000);
}

TEST(Patch, waitsForTheScriptsThatStillUseTheOldResources) {
    PatchedGame game;
    ASSERT_TRUE(game.start());
    ASSERT_TRUE(game.runUntilNoted("P7"));
    PatchAsynManager& patches = PatchAsynManager::getGlobalManager();
    // Set while P7 is the last note, the mask keeps the run from going on until it is cleared.
    patches.modifyCurrentBlockingMask(1, true);
    const int run = patches.getLastPatchSerial();
    Login_Set::getInstance().doConnectServerWithKey(""); // a tap: another run would throw the new resources away
    game.driver->step(1 / 30.0f, 50);
    EXPECT_EQ(notes.back(), "P7");
    EXPECT_EQ(patches.getLastPatchSerial(), run);
    patches.modifyCurrentBlockingMask(1, false);
    EXPECT_TRUE(game.runUntilNoted("patched"));
}

TEST(Patch, stopsWhenItCantBePutInPlace) {
    PatchedGame game;
    // A file stands where the patch wants a folder. It must be there before the game starts.
    game.storage.write("Android/data/dev.sample/patch/_1.0", "no folder");
    ASSERT_TRUE(game.start());
    ASSERT_TRUE(game.runUntilNoted("P6"));
    const PatchAsynManager& patches = PatchAsynManager::getGlobalManager();
    const int run = patches.getLastPatchSerial();
    game.driver->step(1 / 30.0f, 20);
    EXPECT_EQ(patches.getLastError(), -59);
    EXPECT_EQ(patches.getLastPatchSerial(), run) << "else it would be fetched again and again";
}

TEST(Patch, canBeKeptFromTheScripts) {
    PatchedGame game("ForbidPatchUITakeOver=1\n");
    ASSERT_TRUE(game.start());
    EXPECT_TRUE(game.runUntilNoted("patched"));
    EXPECT_EQ(std::ranges::count(notes, "P3"), 0) << "nobody hears of its holds, and it goes on all the same";
}

TEST(Patch, showsTheNetworkAWhileLonger) {
    constexpr int networkTag = 1100;
    Game game;
    game.host.network = "WIFI";
    // The delay keeps the check for a patch going long enough for the network to be seen.
    game.server.put("/version",
                    {.bytes = "PelixBinaryRelease=1.0\nPatchActiveVer=\nPatchSummaryVer=\n", .delayMs = 200});
    ASSERT_TRUE(game.start());
    const auto network = [] { return ZadudazuWorld::getBase()->tagged(networkTag); };
    ASSERT_TRUE(game.runUntil(network));
    // Kept to compare the address: the same node stays, and isn't removed and made again.
    const engine::Node* shown = network();
    ASSERT_TRUE(game.runUntil([] { return !PatchAsynManager::getGlobalManager().isPatching(); }));
    EXPECT_EQ(network(), shown);
    // Still there after 2 s and gone after 5.
    game.driver->step(1, 2);
    EXPECT_EQ(network(), shown);
    game.driver->step(1, 3);
    EXPECT_FALSE(network());
}

TEST(Patch, sendsThePlayerAwayWhenTheApplicationIsTooOld) {
    Game game;
    game.package["assets/Resources/VeskScripts/login.lua"] =
        script("listen('EvServiceOffline', {}, function() Note('offline') end)");
    // The package is release 1.0 and the server asks for 2.0, so the script hears that the service
    // is offline.
    game.server.put("/version", {"PelixBinaryRelease=2.0\nPatchActiveVer=\nPatchSummaryVer=\n"});
    ASSERT_TRUE(game.start());
    EXPECT_TRUE(game.runUntil([] { return !notes.empty(); }));
    EXPECT_EQ(notes, Lines{"offline"});
}

}
