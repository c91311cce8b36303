// The game is killed again and again, at any moment. Every start must find whole resources of one
// version, and go on where the last one ended.
#include "launch/game.h"
#include "practice/patch_server.h"

#include <csignal>
#include <cstdlib>
#include <gtest/gtest.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr int fileCount = 200; // so many that unpacking them takes longer than the rest

// The version leads and the file's number seeds the rest, so a file of another version, a mixed-up
// one and a truncated one all differ from what is expected.
std::string contentOf(int file, const std::string& version) { return version + noise(1500, unsigned(file)); }

std::map<std::string, std::string> filesOf(const std::string& folder, int count, const std::string& version) {
    std::map<std::string, std::string> files;
    for (int file = 0; file < count; ++file)
        files[folder + "r" + std::to_string(file)] = contentOf(file, version);
    return files;
}

// Takes the reading as a function, so that the same check serves the game's search paths and a
// plain folder. The comparison is inside ASSERT_TRUE to keep the binary contents out of the
// message.
void expectFiles(const std::function<std::string(const std::string&)>& read, int first, int end,
                 const std::string& version) {
    for (int file = first; file < end; ++file)
        ASSERT_TRUE(read("r" + std::to_string(file)) == contentOf(file, version)) << file << " isn't of " << version;
}

// What the game would use now: the full package has all files, the incremental one the first half.
void expectOneVersion(const Game& game) {
    const std::string version = game.patches.getRecordedPatchVersion();
    const auto read = [&](const std::string& name) { return game.files.read(name); };
    // The recorded version joins the full package's and the incremental one's with a dot. For
    // "2.1" files 0 to 99 must be "more" and 100 to 199 "full". Without either package all are
    // "packed".
    const bool isFull = version.starts_with("2."), isMore = version.ends_with(".1");
    expectFiles(read, 0, fileCount / 2, isMore ? "more" : isFull ? "full" : "packed");
    expectFiles(read, fileCount / 2, fileCount, isFull ? "full" : "packed");
}

// Compares only the beginning of each request, so whatever follows the path doesn't matter.
std::size_t count(const practice::PatchServer& server, const std::string& request) {
    std::size_t number = 0;
    for (const std::string& seen : server.requests())
        number += seen.starts_with(request);
    return number;
}

}

// The process that gets killed.
TEST(Killed, DISABLED_OneStart) {
    // Both variables come from the test below, which starts this one in a process of its own. The
    // disabled name keeps it out of ordinary runs, where they would be missing.
    const std::string folder = std::getenv("GAME_FOLDER"), url = std::getenv("GAME_SERVER");
    shortenLaunchTimes();
    Game game(folder, folder + "package.zip");
    // Tells the parent that the game is constructed, and its patience counts from here. A direct
    // write isn't held back in a buffer.
    ASSERT_EQ(write(STDOUT_FILENO, "!", 1), 1);
    ASSERT_EQ(game.install(), 0);
    ASSERT_NO_FATAL_FAILURE(expectOneVersion(game));
    // Each run must succeed and leave one whole version, wherever an earlier process was killed.
    // After the third both packages must be in.
    for (int run = 0; run < 3; ++run) {
        ASSERT_EQ(game.patch(url), 0);
        ASSERT_NO_FATAL_FAILURE(expectOneVersion(game));
    }
    ASSERT_EQ(game.patches.getRecordedPatchVersion(), "2.1");

    DataPackageManager& packages = game.managers.packages;
    ASSERT_TRUE(packages.loadPackageListOfGroup("g", url + "group"));
    ASSERT_NO_FATAL_FAILURE(finish(packages));
    // The package "e" is known only once the list of its group has been loaded and that queue is
    // finished.
    packages.forceUpdatePackageIfExist("e", false);
    ASSERT_NO_FATAL_FAILURE(finish(packages));
    game.managers.downloads.forceDownloadFileForQueue("file", url + "file");
    ASSERT_NO_FATAL_FAILURE(finish(game.managers.downloads));
}

TEST(Killed, EveryStartGoesOnWhereTheLastOneEnded) {
    const Scratch folder;
    folder.zip("package.zip", packageEntries(settings("1.0"), filesOf("assets/Resources/", fileCount, "packed")));
    practice::PatchServer server;
    server.put("/version", {"PelixBinaryRelease=1.0\nPatchSummaryVer=2\nPatchActiveVer=1\n"});
    // The pause for each block stretches the transfers, so that some kills fall into the middle of
    // one.
    server.put("/summary.zip", {.bytes = zipBytes(filesOf("", fileCount, "full")), .msPerBlock = 2});
    server.put("/patch.zip", {.bytes = zipBytes(filesOf("", fileCount / 2, "more")), .msPerBlock = 2});
    server.put("/entry.zip", {.bytes = zipBytes(filesOf("", fileCount, "entry")), .msPerBlock = 2});
    server.put("/file", {.bytes = noise(500'000), .msPerBlock = 2});
    server.put("/group", {"groupName=g\n[e]\npackageUrl=" + server.url("/entry.zip") + "\npackageVersion=1\n"});

    std::string folderVariable = "GAME_FOLDER=" + folder.path, serverVariable = "GAME_SERVER=" + server.url("/");
    // These are pointers into the strings above, which must stay unchanged as long as processes
    // are started. The child gets this environment alone, not the parent's.
    char* environment[] = {folderVariable.data(), serverVariable.data(), nullptr};
    std::string program = "game", which = "--gtest_filter=Killed.DISABLED_OneStart",
                disabled = "--gtest_also_run_disabled_tests";
    char* arguments[] = {program.data(), which.data(), disabled.data(), nullptr};

    std::map<std::string, std::size_t> whenWhole; // package -> how often it had been asked for
    int status = 0, kills = 0;
    // Steps are fine at first, as 3, 4, 5 up to 25, then 27, and from 100 on they grow by a
    // quarter: 125, 156, 195. The loop ends with the first child that isn't killed, at the latest
    // when the patience reaches 3000.
    for (int patience = 3;; patience += patience < 100 ? 1 + patience / 25 : patience / 4) {
        int output[2];
        ASSERT_EQ(pipe(output), 0);
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_adddup2(&actions, output[1], STDOUT_FILENO);
        posix_spawn_file_actions_addclose(&actions, output[0]);
        pid_t child;
        ASSERT_EQ(posix_spawn(&child, "/proc/self/exe", &actions, nullptr, arguments, environment), 0);
        posix_spawn_file_actions_destroy(&actions);
        // As long as the parent kept this end open, reading would never come to an end after the
        // child's death.
        close(output[1]);

        std::string text;
        char part[1000];
        while (text.find('!') == std::string::npos) { // the game begins
            const ssize_t length = read(output[0], part, sizeof part);
            ASSERT_GT(length, 0) << text;
            text.append(part, std::size_t(length));
        }
        if (patience < 3000) { // else it gets to its end, however busy the machine is
            std::this_thread::sleep_for(std::chrono::milliseconds(patience));
            kill(child, SIGKILL);
        }
        // Emptied before waiting, or a child that runs to its end could block on a full pipe while
        // the parent waits for it.
        for (ssize_t length; (length = read(output[0], part, sizeof part)) > 0;)
            text.append(part, std::size_t(length));
        close(output[0]);
        ASSERT_EQ(waitpid(child, &status, 0), child);
        // The child may have ended by itself before the signal. Until it is waited for its number
        // isn't reused, so the signal can't hit another process.
        if (!WIFSIGNALED(status)) {
            ASSERT_EQ(WEXITSTATUS(status), 0) << text;
            break;
        }
        ASSERT_EQ(WTERMSIG(status), SIGKILL) << text;
        ++kills;

        // Once the brief names a package together with an expected size, the package counts as
        // wholly fetched. Only the first sighting is kept, so any later request for it shows up as
        // a difference at the end.
        const std::string brief = folder.read("Android/data/dev.test/patch/update-temp-package.dtempbrief");
        for (const char* package : {"/summary.zip", "/patch.zip"})
            if (brief.find("expectSize") != std::string::npos && brief.find(package) != std::string::npos)
                whenWhole.try_emplace(package, count(server, std::string("GET ") + package));
        const std::string file = folder.read("Android/data/dev.test/download/file");
        // Under its final name the download may be absent, empty or complete, but never partial.
        ASSERT_TRUE(file == "(missing)" || file.empty() || file == noise(500'000));
    }
    // Guards the test itself: the patiences from 3 to 24 alone make 22 attempts, so fewer kills
    // mean that the child got through too early to prove much.
    EXPECT_GT(kills, 20);
    for (const auto& [package, requests] : whenWhole)
        EXPECT_EQ(count(server, "GET " + package), requests) << package << " was whole, and fetched again";
    expectFiles([&](const std::string& name) { return folder.read("Android/data/dev.test/package/" + name); }, 0,
                fileCount, "entry");
    EXPECT_TRUE(folder.read("Android/data/dev.test/download/file") == noise(500'000));
    // The run that reached its end must also have cleared away what the killed ones left.
    for (const char* leftover : {"outdated", "patch/update-temp-package.zip", "patch/update-temp-folder"})
        EXPECT_FALSE(std::filesystem::exists(folder.path + "Android/data/dev.test/" + leftover)) << leftover;
}
