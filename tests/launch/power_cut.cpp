// The power goes right after something was installed. What nobody has synced is lost then: on a phone the
// files have their names, but are empty. Its shared storage is a layer above the disk, and syncs single files
// only.
#include <sys/vfs.h> // first: the headers of minizip rename what it declares

#include "launch/game.h"
#include "practice/patch_server.h"

#include <ctime>
#include <gtest/gtest.h>
#include <mutex>
#include <sys/stat.h>
#include <unistd.h>

namespace {

using Time = std::pair<time_t, long>;

std::mutex mutex;
Time lastSync;                   // of everything
std::map<ino_t, Time> fileSyncs; // of single files
std::vector<off_t> syncedSizes;  // of files that were synced as they grew
bool isLayer = false;
const std::thread::id frameThread = std::this_thread::get_id();
bool hasFrameThreadWaited = false;

Time now() { // never before the times of files that are written already
    timespec time;
    clock_gettime(CLOCK_REALTIME, &time);
    return {time.tv_sec, time.tv_nsec};
}

void syncEverything() { // takes seconds
    const std::lock_guard lock(mutex);
    hasFrameThreadWaited |= std::this_thread::get_id() == frameThread;
    lastSync = now();
}

bool isSynced(const std::string& path) { // a folder: its names
    struct stat status {};
    EXPECT_EQ(lstat(path.c_str(), &status), 0);
    const std::lock_guard lock(mutex);
    return Time(status.st_mtim.tv_sec, status.st_mtim.tv_nsec) <= std::max(lastSync, fileSyncs[status.st_ino]);
}

void cutPower(const std::string& folder) {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.is_regular_file() && !isSynced(entry.path()))
            std::filesystem::resize_file(entry.path(), 0);
}

}

// In place of the system's, for all tests of this program: none of them needs the disk.
extern "C" void sync() noexcept { syncEverything(); }
extern "C" int syncfs(int) noexcept {
    if (!isLayer)
        syncEverything();
    return 0;
}
extern "C" int fstatfs(int, struct statfs* storage) noexcept {
    storage->f_type = isLayer ? 0x65735546 : 0xef53;
    return 0;
}
extern "C" int fsync(int file) {
    struct stat status;
    if (fstat(file, &status) != 0)
        return -1;
    const std::lock_guard lock(mutex);
    fileSyncs[status.st_ino] = now();
    return 0;
}
extern "C" int fdatasync(int file) {
    struct stat status;
    if (fstat(file, &status) != 0)
        return -1;
    {
        const std::lock_guard lock(mutex);
        syncedSizes.push_back(status.st_size);
    }
    return fsync(file);
}

static void expectNothingLost() {
    shortenLaunchTimes();
    const Scratch folder;
    folder.zip("package.zip", packageEntries(settings("1.0"), {{"assets/Resources/a", "packed"}}));
    syncEverything();
    hasFrameThreadWaited = false;
    practice::PatchServer server;
    server.put("/version", {"PelixBinaryRelease=1.0\nPatchSummaryVer=2\nPatchActiveVer=1\n"});
    server.put("/summary.zip", {zipBytes({{"a", "full"}, {"b", "full"}})});
    server.put("/patch.zip", {zipBytes({{"b", "more"}})});
    server.put("/entry.zip", {zipBytes({{"map", "entry"}})});
    server.put("/group", {"groupName=g\n[e]\npackageUrl=" + server.url("/entry.zip") + "\npackageVersion=1\n"});

    const auto install = [](Game&) {};
    const auto patch = [&](Game& game) { ASSERT_EQ(game.patch(server.url("/")), 0); };
    const auto installEntry = [&](Game& game) {
        DataPackageManager& packages = game.managers.packages;
        ASSERT_TRUE(packages.loadPackageListOfGroup("g", server.url("/group")));
        finish(packages);
        packages.forceUpdatePackageIfExist("e", false);
        finish(packages);
    };
    const struct {
        const char* reason;
        std::function<void(Game&)> step;
        const char *version, *resources, *entry;
    } cases[] = {{"installation", install, "0.0", "packed ", "(missing)"},
                 {"full patch", patch, "2.0", "full full", "(missing)"},
                 {"incremental patch", patch, "2.1", "full more", "(missing)"},
                 {"data package", installEntry, "2.1", "full more", "entry"}};
    const std::string operatePath = "Android/data/dev.test/";
    for (const auto& [reason, step, version, resources, entry] : cases) {
        {
            Game game(folder.path, folder.path + "package.zip");
            ASSERT_EQ(game.install(), 0);
            step(game);
        }
        cutPower(folder.path);
        folder.write(operatePath + "Resources/mark", "");
        Game game(folder.path, folder.path + "package.zip");
        ASSERT_EQ(game.install(), 0);
        EXPECT_NE(folder.read(operatePath + "Resources/mark"), "(missing)") << reason << ": installed again";
        EXPECT_EQ(game.patches.getRecordedPatchVersion(), version) << reason;
        EXPECT_EQ(game.files.read("a") + " " + game.files.read("b"), resources) << reason;
        EXPECT_EQ(folder.read(operatePath + "package/map"), entry) << reason;
        MutexAutoLocker locker;
        EXPECT_EQ(game.managers.packages.lockForReadLocalEntry(locker).contains("e"), entry == std::string("entry"));
    }
    EXPECT_FALSE(hasFrameThreadWaited);
}

TEST(PowerCut, LosesNothingThatCountsAsInstalled) { expectNothingLost(); }

TEST(PowerCut, LosesNothingOnTheSharedStorageOfAPhone) {
    isLayer = true;
    expectNothingLost();
    isLayer = false;
}

TEST(PowerCut, LeavesADownloadWhole) {
    shortenLaunchTimes();
    const Scratch folder;
    practice::PatchServer server;
    const std::string content(20'000'000, 'x');
    server.put("/file", {content});
    DownloadStorageManager downloads;
    downloads.initialConfig(folder.path);
    syncedSizes.clear();
    downloads.forceDownloadFileForQueue("file", server.url("/file"));
    finish(downloads);
    EXPECT_EQ(syncedSizes, (std::vector<off_t>{245 * 65'536, 20'000'000})); // never much at once
    cutPower(folder.path);
    EXPECT_TRUE(folder.read("file") == content);
}

// Some storages have no journal: there each folder loses the names that it got last.
TEST(PowerCut, LeavesMovedFilesTheirNames) {
    const Scratch folder;
    folder.write("from/a/b", "new");
    folder.write("from/c/d", "new");
    folder.write("to/a/e", "old");
    ASSERT_TRUE(
        StroageOperateProgress::moveOver(folder.path + "from/", folder.path + "to/", [](double) { return true; }));
    for (const char* moved : {"to", "to/a", "to/c"})
        EXPECT_TRUE(isSynced(folder.path + moved)) << moved;
}
