#include "app/game.h"
#include "app/zadudazu_world.h"
#include "framework/bytes/digest.h"
#include "launch/shown_progress.h"

namespace {

// A script of the hints that reports every phase of the patch runs; "hold" keeps the last one.
std::string phaseScript() {
    std::string script = "function main()\n";
    for (int phase = 0; phase <= 7; ++phase)
        script += "TriggerRegisterEvPatchProgressOnPhaseEvent('P" + std::to_string(phase) + "', 'e" +
                  std::to_string(phase) + "', " + std::to_string(phase) + ")\n";
    script += "Note('scripts') end\n";
    for (int phase = 0; phase <= 7; ++phase) {
        const std::string name = "P" + std::to_string(phase);
        script += "function " + name + "_Conditions() return true end\nfunction " + name + "_Actions() Note('" + name +
                  "') end\n";
    }
    return script;
}

std::string loginScript(const std::string& note) {
    return "function main() TriggerRegisterEvReturnLoginEvent('Back', 'evBack') end\n"
           "function Back_Conditions() return true end\n"
           "function Back_Actions() Note('" +
           note + "') end\n";
}

Lines without(Lines lines, const std::string& line) {
    std::erase(lines, line);
    return lines;
}

// A game whose server offers a full package with another login script.
struct PatchedGame : Game {
    explicit PatchedGame(const std::string& moreSettings = "") {
        package["assets/Resources/config/GlobalConfigInfo.dat"] = settingsTable({{"system"}});
        package["assets/Resources/VeskScripts/system.lua"] = phaseScript();
        storage.zip("summary.zip", {{"VeskScripts/login.lua", loginScript("patched")}});
        const std::string bytes = storage.read("summary.zip");
        server.put("/summary.zip", {bytes});
        server.put("/version", {"PelixBinaryRelease=1.0\nPatchActiveVer=\nPatchSummaryVer=5\nPatchSummaryMD5=" +
                                Wrap::GenBufferMD5Str(bytes) + "\n" + moreSettings});
    }
    bool runUntilNoted(const std::string& note) {
        return runUntil([&] { return !notes.empty() && notes.back() == note; });
    }
};

TEST(Patch, changesScriptsBeforeTheLogin) {
    PatchedGame game;
    ASSERT_TRUE(game.start());
    EXPECT_TRUE(game.runUntilNoted("patched"));
    EXPECT_EQ(without(notes, "P0"), (Lines{"scripts", "P1", "P3", "P7", "P7", "P6", "scripts", "patched"}))
        << "one run changes them, and a second one finds nothing left to do";
    EXPECT_EQ(shownProgress.patch.phase, 0u);
}

TEST(Patch, waitsForTheScriptsThatStillUseTheOldResources) {
    PatchedGame game;
    ASSERT_TRUE(game.start());
    ASSERT_TRUE(game.runUntilNoted("P7"));
    PatchAsynManager& patches = PatchAsynManager::getGlobalManager();
    patches.modifyCurrentBlockingMask(1, true);
    const int run = patches.getLastPatchSerial();
    game.driver->step(1 / 30.0f, 50);
    EXPECT_EQ(notes.back(), "P7");
    EXPECT_EQ(patches.getLastPatchSerial(), run);
    patches.modifyCurrentBlockingMask(1, false);
    EXPECT_TRUE(game.runUntilNoted("patched"));
}

TEST(Patch, stopsWhenItCantBePutInPlace) {
    PatchedGame game;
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
    game.server.put("/version",
                    {.bytes = "PelixBinaryRelease=1.0\nPatchActiveVer=\nPatchSummaryVer=\n", .delayMs = 200});
    ASSERT_TRUE(game.start());
    const auto network = [] { return ZadudazuWorld::getBase()->tagged(networkTag); };
    ASSERT_TRUE(game.runUntil(network));
    const engine::Node* shown = network();
    ASSERT_TRUE(game.runUntil([] { return !PatchAsynManager::getGlobalManager().isPatching(); }));
    EXPECT_EQ(network(), shown);
    game.driver->step(1, 2);
    EXPECT_EQ(network(), shown);
    game.driver->step(1, 3);
    EXPECT_FALSE(network());
}

TEST(Patch, sendsThePlayerAwayWhenTheApplicationIsTooOld) {
    Game game;
    game.package["assets/Resources/VeskScripts/login.lua"] =
        "function main() TriggerRegisterEvServiceOfflineEvent('Off', 'evOff') end\n"
        "function Off_Conditions() return true end\n"
        "function Off_Actions() Note('offline') end\n";
    game.server.put("/version", {"PelixBinaryRelease=2.0\nPatchActiveVer=\nPatchSummaryVer=\n"});
    ASSERT_TRUE(game.start());
    EXPECT_TRUE(game.runUntil([] { return !notes.empty(); }));
    EXPECT_EQ(notes, Lines{"offline"});
}

}
