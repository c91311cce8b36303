#include "launch/packages/download_storage_manager.h"

#include "launch/game.h"
#include "practice/patch_server.h"

#include <gtest/gtest.h>

namespace {

struct DownloadStorage : testing::Test {
    DownloadStorage() {
        shortenLaunchTimes();
        downloads.initialConfig(folder.path + "download/");
    }

    // The phases that held, and the last record.
    std::string finish() {
        std::string phases;
        while (downloads.isProgressActiving()) {
            if (const u32 mask = downloads.getCurrentBlockingMask()) {
                DownloadStorageManager::ProgressDetail progress;
                downloads.stroageCurrentProgess(progress);
                phases += progress.entry.fileName + std::to_string(progress.phase) + " ";
                downloads.modifyCurrentBlockingMask(mask, false);
            }
            std::this_thread::yield();
        }
        downloads.stroageCurrentProgess(last);
        return phases;
    }

    practice::PatchServer server;
    Scratch folder;
    DownloadStorageManager downloads;
    DownloadStorageManager::ProgressDetail last;
};

}

TEST_F(DownloadStorage, LoadsOneAfterTheOther) {
    server.put("/a", {noise(100'000)});
    server.put("/b", {"small"});
    EXPECT_TRUE(downloads.forceDownloadFileForQueue("a.png", server.url("/a")));
    waitWhile([&] { return downloads.getCurrentBlockingMask() == 0; }); // it has left the queue
    EXPECT_TRUE(downloads.forceDownloadFileForQueue("b.png", server.url("/b")));
    EXPECT_FALSE(downloads.forceDownloadFileForQueue("b.png", server.url("/a")));
    EXPECT_TRUE(downloads.forceDownloadFileForQueue("c.png", server.url("/c")));
    {
        MutexAutoLocker locker;
        EXPECT_EQ(downloads.lockForReadQueueTask(locker).size(), 2u);
    }
    downloads.canncelDownloadFileFromQueue("c.png");
    EXPECT_EQ(finish(), "a.png3 a.png5 b.png3 b.png5 ");
    EXPECT_EQ(downloads.getLastError(), 0);
    EXPECT_EQ(downloads.getLastProgressSerial(), 2u);
    EXPECT_EQ(last.code, "downloadstorage_course");
    EXPECT_TRUE(folder.read("download/a.png") == noise(100'000));
    EXPECT_EQ(folder.read("download/b.png"), "small");

    downloads.forceDownloadFileForQueue("a.png", server.url("/a")); // whole: not fetched again
    finish();
    EXPECT_EQ(server.requests(), (std::vector<std::string>{"GET /a", "GET /b"}));
}

TEST_F(DownloadStorage, NeverShowsHalfAFile) {
    const std::string old = noise(100'000), fresh = noise(300'000, 2);
    server.put("/old", {old});
    downloads.forceDownloadFileForQueue("a", server.url("/old"));
    finish();
    server.put("/new", {.bytes = fresh, .cutAfter = 200'000, .ranges = false});
    downloads.forceDownloadFileForQueue("a", server.url("/new"));
    finish();
    EXPECT_NE(downloads.getLastError(), 0);
    EXPECT_TRUE(folder.read("download/a") == old);
    server.put("/new", {fresh});
    downloads.forceDownloadFileForQueue("a", server.url("/new"));
    finish();
    EXPECT_TRUE(folder.read("download/a") == fresh);
}

TEST_F(DownloadStorage, ReportsFailures) {
    server.put("/gone", {.bytes = "an error page", .status = 410});
    const struct {
        std::string name, url, report;
        int error;
    } cases[] = {{"a", server.url("/gone"), "downerr_failcode", -5},
                 {"a", "http://127.0.0.1:1/", "downerr_failcode", 7},
                 {"../a", server.url("/gone"), "downerr_file_write", 23},
                 {"no/folder", server.url("/gone"), "downerr_file_write", 23}};
    for (const auto& [name, url, report, error] : cases) {
        downloads.forceDownloadFileForQueue(name, url);
        finish();
        EXPECT_EQ(last.report, report) << url;
        EXPECT_EQ(downloads.getLastError(), error) << url;
        EXPECT_FALSE(std::filesystem::exists(folder.path + "download/" + name)) << url;
    }
    folder.write("file", "");
    downloads.initialConfig(folder.path + "file/");
    downloads.forceDownloadFileForQueue("a", server.url("/gone"));
    finish();
    EXPECT_EQ(downloads.getLastError(), -3);
}

TEST_F(DownloadStorage, KeepsItsOwnFilesInItsFolder) {
    server.put("/a", {"a"});
    downloads.forceDownloadFileForQueue("./a.png", server.url("/a"));
    finish();
    EXPECT_EQ(folder.read("download/a.png"), "a");
    EXPECT_FALSE(std::filesystem::exists(folder.path + "a.png.dtmpbrief"));
}
