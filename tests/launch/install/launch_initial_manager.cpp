/*
 * Runs whole starts of the game against a scratch folder that serves as the device's storage, and
 * checks what the installer leaves there. A test packs an application package, starts a game and
 * looks at the error, the last progress and the files. Each game is closed before the next one
 * begins, so only the storage and the store carry anything from start to start. Many tests put an
 * additional file "mark" among the installed ones: a new installation clears it away, so its
 * survival proves that nothing was installed again.
 */
#include "launch/install/launch_initial_manager.h"

#include "launch/game.h"
#include "launch/login_config.h"
#include "launch/transfer/verify_records.h"
#include "practice/patch_server.h"

#include <cerrno>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <linux/capability.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

// While this is false, new folders fail as on a full storage. It is global, so a test must set it
// back before anything else needs a folder.
static bool isRoomForFolders = true;
// Defined in the program itself, this takes the place of the C library's function for the whole
// process. It passes calls on through mkdirat(), because calling mkdir() would lead back here.
extern "C" int mkdir(const char* path, mode_t mode) noexcept {
    // A path that exists still goes to the system, so that the caller gets the usual EEXIST
    // instead of ENOSPC.
    if (isRoomForFolders || access(path, F_OK) == 0)
        return mkdirat(AT_FDCWD, path, mode);
    errno = ENOSPC;
    return -1;
}

namespace {

struct Installer : testing::Test {
    Installer() { shortenLaunchTimes(); }

    void pack(const std::string& loginConf, std::map<std::string, std::string> more = {}) {
        folder.zip("package.zip", packageEntries(loginConf, std::move(more)));
    }
    // The error is -1'000'000 if the installation couldn't even begin.
    int start() { // the error
        Game game(folder.path, folder.path + "package.zip");
        const int error = game.install();
        // The game ends with this function, so the progress is copied out for the test to read
        // afterwards.
        game.installer.stroageCurrentProgess(last);
        return error;
    }

    Scratch folder;
    const std::string installed = "Android/data/dev.test/Resources/";
    LaunchInitialManager::ProgressDetail last;
};

void setWritable(const std::string& folder, bool isWritable) {
    using namespace std::filesystem;
    // Only the owner's write permission changes, so files stay readable and folders can still be
    // entered.
    const auto change = isWritable ? perm_options::add : perm_options::remove;
    permissions(folder, perms::owner_write, change);
    for (const auto& entry : recursive_directory_iterator(folder))
        permissions(entry, perms::owner_write, change);
}

// Root may write everywhere, until a thread gives that up: for good, and for the threads that it starts.
void withReadOnly(const std::string& folder, const std::function<void()>& step) {
    setWritable(folder, false);
    // Linux keeps capabilities per thread, and this system call changes those of the calling one.
    // A thread of its own therefore leaves the test's thread with its rights, while the workers
    // that a game starts within the step inherit the loss.
    std::thread([&] {
        __user_cap_header_struct header{_LINUX_CAPABILITY_VERSION_3, 0};
        // Version 3 of the interface splits the sets into two 32-bit halves, hence an array. All
        // zero means no capability at all.
        const __user_cap_data_struct none[_LINUX_CAPABILITY_U32S_3]{};
        ASSERT_EQ(syscall(SYS_capset, &header, none), 0);
        // Without this check a step could pass although the storage was writable. A failed
        // assertion leaves only this thread's function, so the permissions are restored below in
        // any case.
        ASSERT_NE(access(folder.c_str(), W_OK), 0);
        step();
    }).join();
    setWritable(folder, true);
}

}

TEST_F(Installer, InstallsOnceForEachRelease) {
    pack(settings("1.0"), {{"assets/Resources/a/b.png", "1"},
                           {"assets/Resources/left/c.png", "stays in the package"},
                           {"assets/other", "is none of ours"}});
    ASSERT_EQ(start(), 0);
    EXPECT_EQ(last.code, "install_complete");
    EXPECT_EQ(folder.read(installed + "a/b.png"), "1");
    EXPECT_FALSE(std::filesystem::exists(folder.path + installed + "left"));
    EXPECT_FALSE(std::filesystem::exists(folder.path + installed + "other"));

    folder.write(installed + "mark", "");
    ASSERT_EQ(start(), 0);
    EXPECT_TRUE(std::filesystem::exists(folder.path + installed + "mark")); // nothing was installed

    // The second round keeps release "2.0" and adds only a custom code, which must be enough for a
    // new installation.
    for (const std::string& changed : {settings("2.0"), settings("2.0", "SpecialCustomCode=x\n")}) {
        folder.write(installed + "mark", "");
        folder.write("Android/data/dev.test/patch/_1.0/old", "");
        folder.write(installed + "b\\/old", ""); // a folder that becomes a file
        pack(changed, {{"assets/Resources/a/b.png", "2"}, {"assets/Resources/b\\", "2"}});
        ASSERT_EQ(start(), 0);
        EXPECT_FALSE(std::filesystem::exists(folder.path + installed + "mark")) << changed;
        EXPECT_EQ(folder.read(installed + "a/b.png"), "2");
        // Besides proving that the file was there, this makes room: the next round needs a folder
        // of the same name again.
        EXPECT_TRUE(std::filesystem::remove(folder.path + installed + "b\\"));
    }
}

// On the frame thread that would take seconds. A full storage has no room for a new folder.
TEST_F(Installer, LeavesTheOldFilesToItsWorker) {
    pack(settings("1.0"));
    ASSERT_EQ(start(), 0);
    folder.write(installed + "mark", "");
    pack(settings("2.0"));
    Game game(folder.path, folder.path + "package.zip");
    // Only the preparation runs without room for folders. The game is constructed before, as its
    // own setup may need some.
    isRoomForFolders = false;
    ASSERT_TRUE(game.installer.initialSystemStorage("Resources"));
    isRoomForFolders = true;
    EXPECT_FALSE(std::filesystem::exists(folder.path + installed));
    const std::filesystem::recursive_directory_iterator files(folder.path);
    // The old folder has left its place, yet its file still exists somewhere in the storage. So it
    // was moved aside, not deleted, during the call.
    EXPECT_TRUE(std::any_of(begin(files), end(files), [](auto& file) { return file.path().filename() == "mark"; }));
}

TEST_F(Installer, AcceptsALongCommentFromTheStorageToo) {
    // The second start has an installation to compare with. If the long line spoiled the reading
    // of the installed settings, "mark" would be gone.
    pack(settings("1.0", "# " + std::string(1500, 'x') + "\n"));
    ASSERT_EQ(start(), 0);
    folder.write(installed + "mark", "");
    ASSERT_EQ(start(), 0);
    EXPECT_TRUE(std::filesystem::exists(folder.path + installed + "mark")) << "it was installed again";
}

TEST_F(Installer, KnowsTheLayoutOfItsStorage) {
    // The release is left empty on purpose, so that the application's own "7.7" has to step in.
    pack(settings("", "PatchPresetSummary=5\nInitialProtocolAssemblies=A;B\nForceLogLevel=2\n"));
    // Passed without its closing "/", which the installer has to add: the root path below is
    // expected with one.
    Game game(folder.path.substr(0, folder.path.size() - 1), folder.path + "package.zip");
    ASSERT_TRUE(game.installer.initialSystemStorage("Resources"));
    EXPECT_FALSE(game.installer.initialSystemStorage("Resources"));
    const LaunchInitialManager& installer = game.installer;
    const std::string operate = folder.path + "Android/data/dev.test/";
    EXPECT_EQ(installer.getWritableRootPath(), folder.path);
    EXPECT_EQ(installer.getProcessOperatePath(), operate);
    EXPECT_EQ(installer.getInstallPath(), operate + "Resources/");
    EXPECT_TRUE(std::filesystem::equivalent(".", operate)) << "for scripts that name files without a folder";
    EXPECT_EQ(installer.getBinaryReleaseVersion(), "7.7"); // of the application
    EXPECT_EQ(installer.getPresetSummaryVersion(), "5");
    EXPECT_EQ(installer.getOrgPatchVersionUrl(), "http://127.0.0.1/version");
    EXPECT_EQ(installer.getSpecialDeviceModel(), "model");
    EXPECT_EQ(installer.getUserCenterMenus().at("help"), "Help");
    EXPECT_EQ(game.patches.getProtocolAssembleCode(), "A;B");
    EXPECT_EQ(Kelm::Log::getLogLevel(0), Kelm::INFO_LOG_LEVEL);
    // The order is the order of precedence: installed files come before those in the package, and
    // within each the platform's folder comes first.
    EXPECT_EQ(game.files.searchPaths(),
              (std::vector<std::string>{operate + "Resources/platforms/dev.test", operate + "Resources/",
                                        "Resources/platforms/dev.test", "Resources", ""}));
}

TEST_F(Installer, FindsTheDataPackagesOfEarlierStarts) {
    pack(settings("1.0"));
    folder.write("Android/data/dev.test/package/maps/a", "");
    // The record lies beside the folder it describes, "maps.pcv" next to "maps/", and lists the
    // one file written above.
    const PackageVerifyStatus status{{"g", "maps", "u", "maps/", "", "", std::string(32, '0'), "1"}, {{"a", {}}}, ""};
    ASSERT_TRUE(writeVerifyRecord(folder.path + "Android/data/dev.test/package/maps.pcv", status));
    Game game(folder.path, folder.path + "package.zip");
    ASSERT_EQ(game.install(), 0);
    // Declared before the lookup, so that it outlives the use of the returned entries.
    MutexAutoLocker locker;
    EXPECT_TRUE(game.managers.packages.lockForReadLocalEntry(locker).contains("maps"));
}

TEST_F(Installer, ReportsWhatWentWrong) {
    const struct {
        const char* reason;
        std::map<std::string, std::string> more;
        int error;
        const char* report;
    } cases[] = {{"path leads outside", {{"assets/Resources/../../../evil", "x"}}, -56, "install_failcode"},
                 {"no room", {{"assets/Resources/large", std::string(3'000'000, 'x')}}, -59, "install_failstorage"}};
    for (const auto& [reason, more, error, report] : cases) {
        // Packed before the limit applies, which would otherwise hold for the package file as
        // well.
        pack(settings("1.0"), more);
        const FullStorage full(1'000'000);
        EXPECT_EQ(start(), error) << reason;
        EXPECT_EQ(last.report, report) << reason;
    }
    // The package is still the one of the last case. What the failed attempt left behind mustn't
    // keep this one from completing.
    EXPECT_EQ(start(), 0); // there is room again
    EXPECT_EQ(folder.read(installed + "large").size(), 3'000'000u);

    folder.zip("package.zip", {{"assets/Resources/else", ""}});
    EXPECT_EQ(start(), -1'000'000); // without "login.conf" nothing starts
}

TEST_F(Installer, LosesNothingWhenTheStorageIsAbsentForOneStart) {
    pack(settings("1.0"));
    ASSERT_EQ(start(), 0);
    folder.write(installed + "mark", "");
    // With a plain file in place of the folder, nothing beneath it can be created or found. The
    // store lies outside "Android" and stays reachable, so a start could wrongly note there that
    // the installation is gone.
    std::filesystem::rename(folder.path + "Android", folder.path + "card");
    folder.write("Android", "not mounted yet");
    EXPECT_EQ(start(), -9);
    EXPECT_EQ(last.report, "install_failstorage");
    std::filesystem::remove(folder.path + "Android");
    std::filesystem::rename(folder.path + "card", folder.path + "Android");
    EXPECT_EQ(start(), 0);
    EXPECT_TRUE(std::filesystem::exists(folder.path + installed + "mark")) << "it was installed again";
}

// As phones remount a card after an error.
TEST_F(Installer, PlaysFromAReadOnlyStorage) {
    const std::string storage = folder.path + "Android";
    practice::PatchServer server;
    // Each version has its own content under the same address, so what the game reads from "a"
    // tells which patch is in use.
    const auto offer = [&](const std::string& version) {
        server.put("/version", {"PelixBinaryRelease=1.0\nPatchActiveVer=\nPatchSummaryVer=" + version + "\n"});
        server.put("/summary.zip", {zipBytes({{"a", "patch " + version}})});
    };
    // Reads the file even after a failed patch, because the game must then go on with the former
    // one.
    const auto play = [&](bool isPatched) { // answers with what
        Game game(folder.path, folder.path + "package.zip");
        EXPECT_EQ(game.install(), 0);
        EXPECT_EQ(game.patch(server.url("/")) == 0, isPatched);
        return game.files.read("a");
    };

    pack(settings("1.0"));
    // Made beforehand, since there must be a folder to take the write permission from.
    std::filesystem::create_directory(storage);
    withReadOnly(storage, [&] {
        EXPECT_EQ(start(), -9) << "there is something to install";
        EXPECT_EQ(last.report, "install_failstorage");
    });
    offer("2");
    EXPECT_EQ(play(true), "patch 2");
    folder.write(installed + "mark", "");
    withReadOnly(storage, [&] {
        EXPECT_EQ(play(true), "patch 2");
        offer("3");
        EXPECT_EQ(play(false), "patch 2") << "there is no place for the new one";
        EXPECT_EQ(play(false), "patch 2");
        pack(settings("1.1"));
        EXPECT_EQ(start(), -9) << "another release";
        // With the old package back, the refused start of "1.1" must not have cost the
        // installation or its patch.
        pack(settings("1.0"));
        EXPECT_EQ(play(false), "patch 2") << "nothing was forgotten";
    });
    EXPECT_EQ(play(true), "patch 3");

    offer("4");
    // Imitates a start that ended after the patch was unpacked and recorded, but before its files
    // were moved into place. The text differs from the server's "patch 4", so the last play shows
    // that this folder was used and nothing was fetched anew.
    folder.write("Android/data/dev.test/patch/update-temp-folder/a", "unpacked 4");
    {
        // The inner block closes this store before the next game opens its own.
        engine::Store store(folder.path + "store");
        store.set("patch-summary-version", "4");
        store.set("patch-unpacked-package", "summary");
    }
    withReadOnly(storage, [&] { EXPECT_EQ(start(), -9) << "a patch that counts isn't in place yet"; });
    EXPECT_EQ(play(true), "unpacked 4");
    EXPECT_TRUE(std::filesystem::exists(folder.path + installed + "mark")) << "it was installed again";
}

TEST_F(Installer, StopsWithTheGame) {
    // Noise can't be compressed, so the worker has a large entry to handle when the game is closed
    // right after the start.
    pack(settings("1.0"), {{"assets/Resources/large", noise(3'000'000)}});
    {
        Game game(folder.path, folder.path + "package.zip");
        ASSERT_TRUE(game.installer.initialSystemStorage("Resources"));
        ASSERT_TRUE(game.installer.startAsynInitial());
    }
    EXPECT_EQ(start(), 0);
    EXPECT_EQ(folder.read(installed + "large").size(), 3'000'000u);
}

TEST(KeySource, SplitsPairs) {
    // Only the first colon splits, so "d:2:3" gives "2:3". A lone "b" or ":c" serves as both key
    // and value, empty pieces are skipped, and the later of two equal keys wins.
    const struct {
        const char* text;
        std::map<std::string, std::string> map;
    } cases[] = {
        {"a:1|b|:c||d:2:3", {{"a", "1"}, {"b", "b"}, {"c", "c"}, {"d", "2:3"}}}, {"a:1|a:2", {{"a", "2"}}}, {"", {}}};
    for (const auto& [text, expected] : cases) {
        std::map<std::string, std::string> map;
        LaunchInitialManager::parseListToMap(text, map);
        EXPECT_EQ(map, expected) << text;
    }
    std::map<std::string, std::string> map;
    // A text of 1024 characters is refused as a whole.
    LaunchInitialManager::parseListToMap(std::string(1024, 'a'), map);
    EXPECT_TRUE(map.empty());
}

TEST_F(Installer, MakesTheFolderOfTheLogs) {
    pack(settings("1.0", "LogPath=logs\n"));
    Game game(folder.path, folder.path + "package.zip");
    ASSERT_EQ(game.install(), 0);
    Kelm::Log::_textnetlogger(Kelm::ERROR_LOG_LEVEL, "a", "line");
    EXPECT_TRUE(folder.read("Android/data/dev.test/logs/log/a").ends_with("line"));
}
