#include "launch/patch/patch_asyn_manager.h"

#include "launch/game.h"
#include "practice/patch_server.h"

#include <gtest/gtest.h>

namespace {

using Requests = std::vector<std::string>;

struct Patches : testing::Test {
    Patches() {
        shortenLaunchTimes();
        folder.zip("package.zip", packageEntries(settings("1.0"),
                                                 {{"assets/Resources/a", "packed"}, {"assets/Resources/b", "packed"}}));
        restart();
    }
    void restart() {
        game.reset();
        game = std::make_unique<Game>(folder.path, folder.path + "package.zip");
        ASSERT_EQ(game->install(), 0);
    }
    void offer(const std::string& summary, const std::string& active, const std::string& more = "") {
        server.put("/version",
                   {"PelixBinaryRelease=1.0\nPatchSummaryVer=" + summary + "\nPatchActiveVer=" + active + "\n" + more});
    }
    int run(u32 holds = 0) {
        const int error = game->patch(server.url("/"), holds);
        game->patches.stroageCurrentProgess(last);
        return error;
    }
    std::string resources() const { return game->files.read("a") + " " + game->files.read("b"); }
    PatchAsynManager& patches() const { return game->patches; }

    practice::PatchServer server;
    Scratch folder;
    std::unique_ptr<Game> game;
    PatchAsynManager::ProgressDetail last;
};

}

TEST_F(Patches, FetchesFullAndThenIncrementalPackages) {
    offer("", "");
    EXPECT_EQ(run(), 0);
    EXPECT_EQ(last.phase, PATCH_FINISHED);
    EXPECT_EQ(last.code, "patch_skip");
    EXPECT_EQ(server.requests(), Requests{"GET /version"});

    server.put("/summary.zip", {zipBytes({{"a", "full"}, {"b", "full"}})});
    server.put("/patch.zip", {zipBytes({{"b", "more"}})});
    offer("2", "1");
    EXPECT_EQ(run(), 0);
    EXPECT_EQ(last.code, "patch_apply");
    EXPECT_EQ(patches().getRecordedPatchVersion(), "2.0");
    EXPECT_EQ(patches().getExpectedPatchVersion(), "2.1");
    EXPECT_EQ(resources(), "full full");
    EXPECT_EQ(run(), 0);
    EXPECT_EQ(patches().getRecordedPatchVersion(), "2.1");
    EXPECT_EQ(resources(), "full more");
    EXPECT_EQ(run(), 0);
    EXPECT_EQ(server.requests().size(), 6u); // four versions, two packages
    EXPECT_FALSE(std::filesystem::exists(game->operatePath() + "patch/update-temp-package.zip"));

    restart();
    EXPECT_EQ(resources(), "full more");
    EXPECT_EQ(game->store.text("patch-summary-version"), "2");
    EXPECT_EQ(game->store.text("patch-active-version"), "1");
    EXPECT_EQ(game->store.text("patch-according-release"), "1.0");

    server.put("/summary.zip", {zipBytes({{"b", "next"}})}); // a full package leaves nothing of the old one
    offer("3", "");
    EXPECT_EQ(run(), 0);
    EXPECT_EQ(resources(), "packed next");
    EXPECT_EQ(patches().getRecordedPatchVersion(), "3.0");
}

TEST_F(Patches, ANameMayChangeBetweenFileAndFolder) {
    server.put("/patch.zip", {zipBytes({{"a", "stays"}})});
    offer("", "0");
    ASSERT_EQ(run(), 0);
    int version = 0;
    for (const bool isFull : {false, true}) {
        for (const char* path : {"voice", "voice/a", "voice/a/b/c", "voice/a", "voice/odd\\/a", "voice"}) {
            const std::string next = std::to_string(++version);
            server.put(isFull ? "/summary.zip" : "/patch.zip", {zipBytes({{path, next}})});
            offer(isFull ? next : "", isFull ? "" : next);
            EXPECT_EQ(run(), 0) << next;
            EXPECT_EQ(patches().getLastError(), 0) << next;
            EXPECT_EQ(folder.read(std::string("Android/data/dev.test/patch/_1.0/") + path), next);
            EXPECT_EQ(resources(), isFull ? "packed packed" : "stays packed") << next;
        }
    }
}

TEST_F(Patches, AFailedRunLeavesTheOldPatch) {
    const std::string first = zipBytes({{"a", "first"}}), next = zipBytes({{"a", "next"}, {"c", noise(9000)}});
    server.put("/summary.zip", {first});
    offer("1", "", "PatchSummaryMD5=" + Wrap::GenBufferMD5Str(first));
    ASSERT_EQ(run(), 0);
    ASSERT_EQ(resources(), "first packed");

    const std::string md5 = "PatchSummaryMD5=" + Wrap::GenBufferMD5Str(next);
    std::string damaged = next;
    damaged[8000] ^= 1;
    const struct {
        const char* reason;
        practice::Page page;
        std::string more;
        int error;
        const char* report;
    } cases[] = {
        {"wrong digest", {first}, md5, -16, "patch_failcorrupt"},
        {"cut archive", {next.substr(0, 5000)}, "", -53, "patch_failread"},
        {"no archive", {"nonsense"}, "", -54, "patch_failcorrupt"},
        {"missing package", {.bytes = "not found", .status = 404}, md5, -16, "patch_failcorrupt"},
        {"always breaks at the same place", {.bytes = next, .cutAfter = 5000}, md5, 18, "patch_failcurl"},
        {"empty package", {""}, "", -19, "patch_failcorrupt"},
        {"a file, then a folder", {zipBytes({{"a", noise(9000)}, {"a/b", "2"}})}, "", -52, "patch_failcode"},
        {"a folder, then a file", {zipBytes({{"./a/b", "2"}, {"a", noise(9000)}})}, "", -59, "patch_failwrite"},
        {"path leads outside", {zipBytes({{"a", "evil"}, {"../../evil", "x"}})}, "", -56, "patch_failfile"},
        {"damaged package", {damaged}, md5, -16, "patch_failcorrupt"}}; // last: the next try fetches it anew
    for (const auto& [reason, page, more, error, report] : cases) {
        server.put("/summary.zip", page);
        offer("2", "", more);
        EXPECT_EQ(run(), error) << reason;
        EXPECT_EQ(last.report, report) << reason;
        EXPECT_EQ(resources(), "first packed") << reason;
        EXPECT_EQ(game->store.text("patch-summary-version"), "(invalid)2") << reason;
    }
    server.put("/summary.zip", {next});
    offer("2", "", md5);
    EXPECT_EQ(run(), 0);
    EXPECT_EQ(resources(), "next packed");
}

TEST_F(Patches, KeepsAWholePackageWhenTheStorageIsFull) {
    server.put("/summary.zip", {zipBytes({{"a", std::string(3'000'000, 'x')}, {"b", noise(9000)}})});
    offer("1", "");
    {
        const FullStorage full(10); // not even for what is known of the package
        EXPECT_EQ(run(), 23);
        EXPECT_EQ(last.report, "patch_failwrite");
    }
    {
        const FullStorage full(1'000'000);
        EXPECT_EQ(run(), -59);
        EXPECT_EQ(last.report, "patch_failwrite");
        EXPECT_EQ(resources(), "packed packed");
    }
    EXPECT_EQ(run(), 0);
    EXPECT_EQ(game->files.read("a").size(), 3'000'000u);
    EXPECT_EQ(server.requests(), (Requests{"GET /version", "GET /version", "GET /summary.zip", "GET /version"}));
}

TEST_F(Patches, KeepsAWholePackageThatCantBePutInPlace) {
    server.put("/summary.zip", {zipBytes({{"a", "full"}, {"c", noise(9000)}})});
    offer("1", "");
    const std::string inTheWay = "Android/data/dev.test/patch/_1.0";
    folder.write(inTheWay, "no folder");
    EXPECT_EQ(run(), 0);
    EXPECT_EQ(patches().getLastError(), -59) << "found while it was applied";
    EXPECT_EQ(resources(), "packed packed");
    std::filesystem::remove(folder.path + inTheWay);
    EXPECT_EQ(run(), 0);
    EXPECT_EQ(resources(), "full packed");
    EXPECT_EQ(server.requests(), (Requests{"GET /version", "GET /summary.zip", "GET /version"}));
}

TEST_F(Patches, CantLockThePlayerOutByBadSettings) {
    server.put("/summary.zip", {zipBytes({{"a", "full"}, {"login.conf", "rubbish"}})});
    offer("1", "");
    ASSERT_EQ(run(), 0);
    restart(); // installs again, without the patch
    EXPECT_EQ(resources(), "packed packed");
    EXPECT_EQ(patches().getRecordedPatchVersion(), "0.0");
}

TEST_F(Patches, GoesOnAfterThePatchWasTakenBack) {
    server.put("/summary.zip", {zipBytes({{"a", "full"}, {"b", "full"}})});
    server.put("/patch.zip", {zipBytes({{"b", "more"}})});
    const struct {
        const char *reason, *summary, *resources;
    } cases[] = {{"the incremental package", "2", "full full"}, {"all of it", "", "packed packed"}};
    for (const auto& [reason, summary, resources] : cases) {
        offer("2", "1");
        EXPECT_EQ(run(), 0);
        EXPECT_EQ(run(), 0);
        ASSERT_EQ(this->resources(), "full more") << reason;
        offer(summary, "");
        EXPECT_EQ(run(), -7) << reason;
        EXPECT_EQ(run(), 0) << reason;
        EXPECT_EQ(this->resources(), resources) << reason;
    }
}

TEST_F(Patches, AnIncrementalPackageLiesOnNoOther) {
    server.put("/summary.zip", {zipBytes({{"a", "full"}, {"b", "full"}})});
    server.put("/patch.zip", {zipBytes({{"b", "more"}})});
    offer("2", "");
    ASSERT_EQ(run(), 0);
    offer("", "1"); // the full package was taken back
    EXPECT_EQ(run(), 0);
    EXPECT_EQ(patches().getRecordedPatchVersion(), "0.1");
    EXPECT_EQ(resources(), "packed more");

    game.reset();
    folder.write("store", "can't be read"); // nobody knows any more to what the files belong
    folder.write("Android/data/dev.test/patch/_1.0/a", "old");
    restart();
    EXPECT_EQ(run(), 0);
    EXPECT_EQ(patches().getRecordedPatchVersion(), "0.1");
    EXPECT_EQ(resources(), "packed more");
}

TEST_F(Patches, GoesOnWhenTheServerHasLessThanThePackage) {
    game.reset();
    folder.zip("package.zip", packageEntries(settings("2.0", "PatchPresetSummary=2\n")));
    restart();
    server.put("/version", {"PelixBinaryRelease=2.0\nPatchSummaryVer=\nPatchActiveVer=\n"});
    EXPECT_EQ(run(), -7);
    restart();
    EXPECT_EQ(run(), 0);
}

TEST_F(Patches, WaitForABusyServerWhereTheyMust) {
    const practice::Page busy{.bytes = "PelixBinaryRelease=sorry", .status = 503, .ranges = false};
    const std::string more = "IsUseLoginList=1\nBulletinSerial=1\nVerifyCenterUrl=" + server.url("/center");
    const std::map<std::string, practice::Page> pages = {
        {"/version", {"PelixBinaryRelease=1.0\nPatchSummaryVer=1\nPatchActiveVer=\n" + more}},
        {"/summary.zip", {zipBytes({{"a", "full"}})}},
        {"/serverlist", {"ServerNameList=a\naServerName=A\naServerIP=1\naServerPort=2\n"}}};
    for (const char* path : {"/version", "/summary.zip", "/serverlist", "/center", "/bulletin.htm"})
        server.put(path, busy);
    const std::jthread relief([&](const std::stop_token& isOver) {
        for (const char* path : {"/version", "/summary.zip", "/serverlist"}) {
            const auto asked = [&] { return std::ranges::count(server.requests(), std::string("GET ") + path); };
            waitWhile([&] { return asked() < 2 && !isOver.stop_requested(); });
            server.put(path, pages.at(path));
        }
    });
    EXPECT_EQ(run(), 0);
    EXPECT_EQ(resources(), "full packed");
    EXPECT_EQ(run(), 0);
    EXPECT_EQ(patches().getLoginServerList().size(), 1u);
    for (const char* path : {"/center", "/bulletin.htm"})
        EXPECT_EQ(std::ranges::count(server.requests(), std::string("GET ") + path), 2) << "once in each run";

    server.put("/version", busy);
    EXPECT_EQ(run(), -8);
}

TEST_F(Patches, GetOverASlowLine) {
    server.put("/version", {.bytes = "PelixBinaryRelease=1.0\nPatchSummaryVer=\nPatchActiveVer=\n",
                            .delayMs = 450}); // the first try has 300 ms
    EXPECT_EQ(run(), 0);

    launchTimes().longText = launchTimes().versionWindow * 2; // a long text has all its time from the start
    server.put("/serverlist", {.bytes = "ServerNameList=", .delayMs = 900});
    offer("", "", "IsUseLoginList=1");
    EXPECT_EQ(run(), 28);
}

TEST_F(Patches, EndsWithTheGame) {
    server.put("/summary.zip", {.bytes = noise(3'000'000), .msPerBlock = 50}); // about 10 s
    offer("1", "", "PreloadDataPackageGroups=g@" + server.url("/group"));
    for (const char* request : {"GET /summary.zip", "GET /group"}) {
        server.put("/group", {.bytes = "groupName=g\n", .delayMs = request == std::string("GET /group") ? 3000 : 0});
        patches().initialConfig(game->patchConfig(server.url("/")));
        ASSERT_TRUE(patches().startAsynPatch(0, false, 2));
        waitWhile([&] { return server.requests().empty() || server.requests().back() != request; });
        game->managers.packages.forceUpdatePackageIfExist("queued", false); // it holds as soon as it runs
        const auto start = std::chrono::steady_clock::now();
        game.reset();
        EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(2)) << request;
        restart();
    }
}

// The store has the new versions, but the process ended before all files were in place, or gone.
TEST_F(Patches, CompletesAnInterruptedApply) {
    offer("", "");
    ASSERT_EQ(run(), 0); // the patches belong to this release
    const std::string patch = "Android/data/dev.test/patch/";
    const struct {
        const char *kind, *summary, *active, *resources, *c;
    } cases[] = {{"active", "2", "3", "new old", "new"},
                 {"summary", "2", "", "new packed", "new"},
                 {"", "", "", "packed packed", ""}};
    for (const auto& [kind, summary, active, resources, c] : cases) {
        folder.write(patch + "_1.0/a", "old");
        folder.write(patch + "_1.0/b", "old");
        folder.write(patch + "_1.0/c/half-gone", "old");
        if (*kind) {
            folder.write(patch + "update-temp-folder/a", "new");
            folder.write(patch + "update-temp-folder/c", "new");
        }
        folder.write(patch + "update-temp-package.zip", "");
        folder.write("Android/data/dev.test/outdated/0/file", "half gone");
        folder.write(patch + "_0.9/a", "of an older release");
        game->store.set("patch-unpacked-package", kind);
        game->store.set("patch-summary-version", summary);
        game->store.set("patch-active-version", active);
        restart();
        EXPECT_EQ(this->resources(), resources) << kind;
        EXPECT_EQ(game->store.text("patch-unpacked-package"), "");
        EXPECT_EQ(game->files.read("c"), c) << kind;
        EXPECT_FALSE(std::filesystem::exists(folder.path + patch + "update-temp-folder"));
        EXPECT_FALSE(std::filesystem::exists(folder.path + patch + "_0.9"));
        EXPECT_EQ(std::filesystem::exists(folder.path + patch + "update-temp-package.zip"), !*kind);
        waitWhile([&] { return std::filesystem::exists(folder.path + "Android/data/dev.test/outdated"); });
        std::filesystem::remove_all(folder.path + patch + "_1.0");
    }
}

TEST_F(Patches, ReportsTheFaultsOfTheServer) {
    const std::string version = "PelixBinaryRelease=1.0\nPatchSummaryVer=\nPatchActiveVer=\n";
    const struct {
        const char* reason;
        std::string version;
        int error;
        const char* report;
    } cases[] = {
        {"no configuration", "rubbish", -8, "patch_failhost"},
        {"a key is missing", "PelixBinaryRelease=1.0\nPatchSummaryVer=\n", -8, "patch_failhost"},
        {"no release", "PelixBinaryRelease=\nPatchSummaryVer=\nPatchActiveVer=\n", -3, "patch_failfile"},
        {"release leads outside", "PelixBinaryRelease=x/../..\nPatchSummaryVer=\nPatchActiveVer=\n", -8,
         "patch_failhost"},
        {"too long", version + "X=" + std::string(4096 - version.size() - 2, 'x'), -6, "patch_failhost"},
        {"no server list", version + "IsUseLoginList=1\nForceLoginListUrl=http://127.0.0.1:1/", 7, "patch_failnetwork"},
        {"bad server list", version + "IsUseLoginList=1\nForceLoginListUrl=" + server.url("/rubbish"), -13,
         "patch_faileserverlist"},
        {"bad preload list", version + "PreloadDataPackageGroups=g", -22, "patch_failremotepreload"},
        {"no catalogue", version + "PreloadDataPackageGroups=g@" + server.url("/rubbish"), -77,
         "patch_failremotepreload"}};
    server.put("/rubbish", {"rubbish"});
    for (const auto& [reason, text, error, report] : cases) {
        server.put("/version", {text});
        EXPECT_EQ(run(), error) << reason;
        EXPECT_EQ(last.report, report) << reason;
    }
    EXPECT_EQ(game->patch("http://127.0.0.1:1/"), 7);
    offer("", "");
    EXPECT_EQ(run(), 0);
}

TEST_F(Patches, HoldsAtThePhasesOfItsMask) {
    const std::string zip = zipBytes({{"a", "full"}});
    server.put("/summary.zip", {zip});
    server.put("/patch.zip", {std::string(2000, 'x')});
    offer("2", "1");
    patches().initialConfig(game->patchConfig(server.url("/")));
    ASSERT_TRUE(patches().startAsynPatch(0b1111110, false, 2));
    EXPECT_FALSE(patches().startAsynPatch(0, false, 2));
    EXPECT_FALSE(patches().applyPatch());
    std::string phases;
    for (u32 mask = 0; patches().isPatching(); std::this_thread::yield()) {
        if (!(mask = patches().getCurrentBlockingMask()))
            continue;
        patches().stroageCurrentProgess(last);
        EXPECT_EQ(mask, 1u << last.phase);
        phases += std::to_string(last.phase);
        if (last.phase == PATCH_CHECK) {
            EXPECT_TRUE(patches().isPatchChanged());
            EXPECT_EQ(patches().getCurrentPatchVersion(), "2.0");
        }
        if (last.phase == PATCH_PREPARED) {
            const std::string size = std::to_string(zip.size()), total = std::to_string(zip.size() + 2000);
            EXPECT_EQ(last.status, "TotalBytes=" + total + "|TotalSizeDesc=2.1K|DownloadCode=patch_summary_download|" +
                                       "CurrentBytes=" + size + "|CurrentSizeDesc=" + size + "B");
            EXPECT_EQ(last.extra, size + "B");
        }
        patches().modifyCurrentBlockingMask(mask, false);
    }
    EXPECT_EQ(phases, "123456");
    EXPECT_EQ(server.requests(),
              (Requests{"GET /version", "HEAD /summary.zip", "HEAD /patch.zip", "GET /summary.zip"}));
}

TEST_F(Patches, NeedsNoSizes) {
    server.put("/summary.zip", {.bytes = zipBytes({{"a", "full"}}), .length = false});
    offer("1", "");
    EXPECT_EQ(run(1 << PATCH_PREPARED), 0);
    EXPECT_EQ(resources(), "full packed");
}

TEST_F(Patches, CloseTheGameBeforeTheyAreInPlace) {
    server.put("/summary.zip", {zipBytes({{"a", "full"}, {"b", "full"}})});
    server.put("/patch.zip", {zipBytes({{"b", "more"}})});
    offer("2", "1");
    for (const char* resources : {"full full", "full more"}) {
        patches().initialConfig(game->patchConfig(server.url("/")));
        ASSERT_TRUE(patches().startAsynPatch(0, false, 2));
        waitWhile([&] { return patches().isPatching(); });
        EXPECT_FALSE(patches().applyPatch()) << "the frame thread would move the files";
        restart();
        EXPECT_EQ(this->resources(), resources);
    }
}

TEST_F(Patches, LoadsBulletinServersAndCatalogues) {
    server.put("/bulletin.htm", {"PelixBulletin:Hello\0hidden"});
    server.put("/serverlist", {"ServerNameList=a\naServerName=A\naServerIP=1\naServerPort=2\n"});
    server.put("/group", {"groupName=g\n"});
    server.put("/center", {"UpdateReleaseVer=1.1\nUpdateCompatibleVersionList=0.9;1.0\nUpdateHomePageUrl=home\n"});
    const std::string more = "IsUseLoginList=1\nPreloadDataPackageGroups=g@" + server.url("/group") +
                             "\nVerifyCenterUrl=" + server.url("/center") + "\nHomePageUrl=other\nCustom=x\n" +
                             "ProtocolAssembleCode=NEW\n";
    offer("", "", more + "BulletinSerial=7\n");
    EXPECT_EQ(run(), 0);
    EXPECT_EQ(patches().getBulletinContent(), "Hello");
    ASSERT_EQ(patches().getLoginServerList().size(), 1u);
    EXPECT_EQ(patches().getLoginServerList()[0].address, "1");
    EXPECT_EQ(patches().getHomePageUrl(), "home");
    EXPECT_EQ(patches().getUpdateExpectBinaryVerion(), "1.1");
    EXPECT_EQ(patches().getVersionKeyContent("Custom"), "x");
    EXPECT_EQ(game->store.text("protocol-assemble-code"), "NEW");
    EXPECT_EQ(server.requests(),
              (Requests{"GET /version", "GET /center", "GET /group", "GET /bulletin.htm", "GET /serverlist"}));

    server.remove("/bulletin.htm"); // the same serial: not asked for again, and kept over a restart
    restart();
    EXPECT_EQ(run(), 0);
    EXPECT_EQ(patches().getBulletinContent(), "Hello");
    for (const std::string serial : {"8", "<always>"}) {
        const std::string before = patches().getBulletinContent();
        offer("", "", "BulletinSerial=" + serial);
        EXPECT_EQ(run(), 0); // an error page is no bulletin ...
        EXPECT_EQ(patches().getBulletinContent(), before);
        server.put("/bulletin.htm", {serial});
        EXPECT_EQ(run(), 0); // ... and doesn't count as read
        EXPECT_EQ(patches().getBulletinContent(), serial);
        server.remove("/bulletin.htm");
    }
    server.put("/bulletin.htm", {"\xEF\xBB\xBFPelixBulletin:again"}); // what Notepad writes
    EXPECT_EQ(run(), 0);
    EXPECT_EQ(patches().getBulletinContent(), "again");
    offer("", "");
    EXPECT_EQ(run(), 0);
    EXPECT_EQ(patches().getBulletinContent(), "");
}

TEST_F(Patches, KnowsWhenTheApplicationIsTooOld) {
    const struct {
        const char* reason;
        std::string version, center;
        bool isTooOld;
    } cases[] = {{"another release", "PelixBinaryRelease=2.0", "", true},
                 {"a compatible one", "PelixBinaryRelease=2.0\nCompatibleVersionList=0.9|1.0", "", false},
                 {"by the centre", "PelixBinaryRelease=1.0", "UpdateReleaseVer=2.0", true},
                 {"compatible by the centre", "PelixBinaryRelease=1.0",
                  "UpdateReleaseVer=2.0\nUpdateCompatibleVersionList=1.0", false},
                 {"no centre", "PelixBinaryRelease=1.0", "", false}};
    for (const auto& [reason, version, center, isTooOld] : cases) {
        server.remove("/center");
        if (!center.empty())
            server.put("/center", {center});
        server.put("/version", {version + "\nPatchSummaryVer=\nPatchActiveVer=\n" +
                                (center.empty() ? "" : "VerifyCenterUrl=" + server.url("/center"))});
        EXPECT_EQ(run(), 0) << reason;
        EXPECT_EQ(patches().isSystemReleaseChanged(), isTooOld) << reason;
        EXPECT_EQ(patches().applyPatch(), !isTooOld) << reason;
    }
}

TEST_F(Patches, KeepsItsPatchWhenTheServerHasGoneToAnotherRelease) {
    server.put("/summary.zip", {zipBytes({{"a", "full"}})});
    offer("1", "");
    ASSERT_EQ(run(), 0);
    const std::string next = "PelixBinaryRelease=2.0\nPatchSummaryVer=\nPatchActiveVer=\n";
    server.put("/rubbish", {"rubbish"});
    server.put("/version", {next + "VerifyCenterUrl=" + server.url("/rubbish")});
    EXPECT_EQ(run(), -8);
    server.put("/version", {next});
    for (int tap = 1; tap <= 2; ++tap) {
        EXPECT_EQ(run(), 0);
        EXPECT_TRUE(patches().isSystemReleaseChanged());
        EXPECT_EQ(resources(), "full packed") << "tap " << tap;
    }
    offer("", "");
    EXPECT_EQ(run(), -7) << "taken back, it goes";
    EXPECT_EQ(resources(), "packed packed");
    EXPECT_FALSE(std::filesystem::exists(game->operatePath() + "patch/_1.0"));
}

TEST_F(Patches, OrdersTheSearchPaths) {
    offer("", "");
    ASSERT_EQ(run(), 0);
    const std::vector<std::string> base = patches().getBasePathList();
    EXPECT_TRUE(patches().changePriorSearchList({"hd", "sd/"}));
    EXPECT_TRUE(patches().changeForceStorgeSearchList({"f1", "f2"}));
    EXPECT_TRUE(patches().changeExternStorgeSearchList({"e1", "e2"}));
    const std::string O = game->operatePath(), S = O + "patch/_1.0/", A = "platforms/dev.test/";
    std::vector<std::string> expected = {S + "hd/" + A,
                                         "Resources/hd/" + A,
                                         "hd/" + A, // what the platform needs comes first
                                         S + "sd/" + A,
                                         "Resources/sd/" + A,
                                         "sd/" + A,                      //
                                         "Resources/platforms/dev.test", //
                                         O + "/f1",
                                         O + "/f2", //
                                         S + "hd/",
                                         "Resources/hd/",
                                         "hd/", //
                                         S + "sd/",
                                         "Resources/sd/",
                                         "sd/"};
    expected.insert(expected.end(), base.begin(), base.end());
    expected.insert(expected.end(), {O + "/e1", O + "/e2"});
    EXPECT_EQ(game->files.searchPaths(), expected);
}

TEST_F(Patches, DoesNothingWithoutAddresses) {
    ASSERT_TRUE(patches().initialConfig("", game->operatePath() + "patch/", ""));
    for (const bool force : {false, true}) {
        ASSERT_TRUE(patches().startAsynPatch(0, force, 2));
        waitWhile([&] { return patches().isPatching(); });
        patches().stroageCurrentProgess(last);
        EXPECT_EQ(last.code, force ? "patch_apply" : "patch_skip");
        EXPECT_EQ(patches().getLastError(), 0);
    }
}

TEST(PatchConfig, FollowsTheSettingsAndTheInstallation) {
    const struct {
        const char *reason, *version, *package, *bulletin, *recorded; // what is set
        const char *versionUrl, *sources;
    } cases[] = {
        {"only what must be there", "p/version", "", "", "", //
         "p/version", "p/summary.zip p/patch.zip p/bulletin.htm p/serverlist "},
        {"installed from the same folder", "p/version", "", "", "p/old", //
         "p/version", "p/summary.zip p/patch.zip p/bulletin.htm p/serverlist "},
        {"installed from another one", "p/version", "f/all.zip", "", "old/version", //
         "old/version", "f/all.zip f/all.zip old/bulletin.htm old/serverlist "},
        {"folders of their own", "", "f/", "b/", "", //
         "http://127.0.0.1/version", "f/summary.zip f/patch.zip b/bulletin.htm b/serverlist "},
    };
    for (const auto& c : cases) {
        DirectPatchListConfig info;
        info.patchVersionUrl = c.version;
        info.patchPackageDefaultUrl = c.package;
        info.patchBulletinDefaultUrl = c.bulletin;
        const PatchInitialConfig config = makePatchConfig(info, "/data/", c.recorded);
        EXPECT_EQ(config.versionUrl, c.versionUrl) << c.reason;
        EXPECT_EQ(config.patchRoot, "/data/patch/") << c.reason;
        std::string sources;
        for (const auto* source : {&config.summary, &config.active, &config.bulletin, &config.loginList})
            sources += source->baseUrl + source->fileName + " ";
        EXPECT_EQ(sources, c.sources) << c.reason;
    }
}
