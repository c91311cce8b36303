#include "launch/transfer/storage_operate.h"

#include "engine/scratch.h"
#include "launch/game.h"

#include <gtest/gtest.h>

using Storage = StroageOperateProgress;

namespace {

struct Recorder : UncompressProgressCallback {
    std::vector<std::string> calls;
    std::string stopAt;

    bool call(const std::string& name) {
        calls.push_back(name);
        return name != stopAt;
    }
    std::optional<std::string> checkFilterUncompressPath(const std::string& entry) override {
        return entry == "skipped" ? std::optional<std::string>() : entry;
    }
    bool onCurrentUncompressProgressRatio(double ratio, std::string_view bytes) override {
        char text[50];
        std::snprintf(text, sizeof text, "ratio %.2f %zu", ratio, bytes.size());
        return call(text);
    }
    bool onUncompressProgressPhaseBeginAnalyse(const std::string&) override { return call("begin"); }
    bool onUncompressProgressPhaseFinishAnalyse(u64 count) override { return call("count " + std::to_string(count)); }
    bool onUncompressProgressPhaseSpreadFile(const std::string& path) override { return call("file " + path); }
    bool onUncompressProgressPhaseTerminateFile(const std::string& path) override { return call("end " + path); }
};

}

TEST(Uncompress, TellsWhatItDoes) {
    const Scratch folder;
    folder.zip("a.zip", {{"a/b/", ""}, {"a/empty", ""}, {"c", std::string(8193, 'x')}, {"skipped", "?"}});
    Recorder recorder;
    EXPECT_EQ(Storage::uncompress(folder.path + "a.zip", folder.path + "out", recorder, 0), UNCOMPRESS_OK);
    const std::vector<std::string> expected = {
        "begin",  "ratio 1.00 0", "count 4",         "file a/empty", "ratio 0.00 0", "ratio 1.00 0", "end a/empty",
        "file c", "ratio 0.00 0", "ratio 1.00 8192", "ratio 1.00 1", "ratio 1.00 0", "end c"};
    EXPECT_EQ(recorder.calls, expected);
    EXPECT_TRUE(std::filesystem::is_directory(folder.path + "out/a/b"));
    EXPECT_EQ(folder.read("out/c"), std::string(8193, 'x'));
    EXPECT_FALSE(std::filesystem::exists(folder.path + "out/skipped"));

    for (const char* call : {"begin", "ratio 1.00 0", "count 4", "file c", "ratio 1.00 8192", "end c"}) {
        Recorder stopping;
        stopping.stopAt = call;
        EXPECT_EQ(Storage::uncompress(folder.path + "a.zip", folder.path + "out", stopping, 0), UNCOMPRESS_STOPPED)
            << call;
        EXPECT_EQ(stopping.calls.back(), call);
    }
}

TEST(Uncompress, WritesNothingWhenAPathLeadsOutside) {
    for (const char* name : {"../evil", "a/../../evil", "a\\..\\..\\evil", ".."}) {
        const Scratch folder;
        folder.zip("a.zip", {{"0-first", "good"}, {name, "bad"}});
        UncompressProgressCallback callback;
        EXPECT_EQ(Storage::uncompress(folder.path + "a.zip", folder.path + "out", callback, 0), UNCOMPRESS_BAD_ENTRY)
            << name;
        EXPECT_FALSE(std::filesystem::exists(folder.path + "out")) << name;
    }
    const Scratch folder; // harmless ones
    folder.zip("a.zip", {{"/rooted", "1"}, {"a..b/..c", "2"}});
    UncompressProgressCallback callback;
    EXPECT_EQ(Storage::uncompress(folder.path + "a.zip", folder.path + "out", callback, 0), UNCOMPRESS_OK);
    EXPECT_EQ(folder.read("out/rooted"), "1");
    EXPECT_EQ(folder.read("out/a..b/..c"), "2");
}

TEST(Uncompress, NamesTheFaultOfAnArchive) {
    const Scratch folder;
    const std::string whole = zipBytes({{"a", noise(20'000)}});
    std::string damaged = whole;
    damaged[10'000] ^= 1;
    const auto withoutLength = [](std::string archive) { // as "zip -fz" leaves it
        archive.replace(22, 4, "\xFF\xFF\xFF\xFF");
        return archive.replace(archive.find("PK\1\2") + 24, 4, "\xFF\xFF\xFF\xFF");
    };
    folder.write("cut", whole.substr(0, whole.size() / 2));
    folder.write("long", withoutLength(whole));
    folder.write("long-damaged", withoutLength(damaged));
    folder.write("text", "no archive");
    folder.write("damaged", damaged);
    folder.write("whole", whole);
    folder.write("file", "");
    const struct {
        const char *archive, *target;
        int result;
    } cases[] = {{"missing", "out", UNCOMPRESS_CANT_OPEN}, {"cut", "out", UNCOMPRESS_CANT_OPEN},
                 {"text", "out", UNCOMPRESS_NO_ARCHIVE},   {"damaged", "out", UNCOMPRESS_CANT_READ},
                 {"long", "out", UNCOMPRESS_OK},           {"long-damaged", "out", UNCOMPRESS_CANT_READ},
                 {"whole", "file", UNCOMPRESS_NO_FOLDER},  {"whole", "missing/out", UNCOMPRESS_NO_FOLDER}};
    for (const auto& [archive, target, result] : cases) {
        UncompressProgressCallback callback;
        EXPECT_EQ(Storage::uncompress(folder.path + archive, folder.path + target, callback, 0), result) << archive;
    }
}

TEST(Uncompress, ReportsAFullStorage) {
    const Scratch folder;
    folder.zip("a.zip", {{"a", std::string(500'000, 'x')}});
    const FullStorage full(100'000);
    UncompressProgressCallback callback;
    EXPECT_EQ(Storage::uncompress(folder.path + "a.zip", folder.path + "out", callback, 0), UNCOMPRESS_CANT_WRITE);
}

TEST(StorageOperate, SplitsAndCreatesPaths) {
    const Scratch folder;
    std::string name;
    EXPECT_EQ(Storage::splitPathDirectory("a/b/c", name), "a/b/");
    EXPECT_EQ(name, "c");
    EXPECT_EQ(Storage::splitPathDirectory("c", name), "");
    EXPECT_EQ(name, "c");
    EXPECT_TRUE(Storage::createDirectoriesForFile(folder.path, "x//y/file"));
    EXPECT_TRUE(std::filesystem::is_directory(folder.path + "x/y"));
    EXPECT_FALSE(std::filesystem::exists(folder.path + "x/y/file"));
    EXPECT_TRUE(Storage::createDirectoriesForFile(folder.path, ""));
    folder.write("plain", "");
    EXPECT_FALSE(Storage::createDirectoriesForFile(folder.path, "plain/z/"));
    EXPECT_TRUE(Storage::removeFile(folder.path + "never there"));
}

TEST(Uncompress, WaitsForAFileThatCantBeOpenedAtOnce) {
    const Scratch folder;
    folder.zip("a.zip", {{"a", "1"}});
    std::filesystem::create_directories(folder.path + "out/a");
    UncompressProgressCallback quiet;
    EXPECT_EQ(Storage::uncompress(folder.path + "a.zip", folder.path + "out", quiet, 0), UNCOMPRESS_CANT_WRITE);
    const std::jthread other([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(150));
        std::filesystem::remove(folder.path + "out/a");
    });
    EXPECT_EQ(Storage::uncompress(folder.path + "a.zip", folder.path + "out", quiet, 100), UNCOMPRESS_OK);
}
