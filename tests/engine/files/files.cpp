/*
 * Checks how names are looked up along the search paths, in real folders and in a zip package, and
 * what a failure costs. Each test writes its files to a scratch folder and collects the log, since
 * the number of lines is part of the behaviour: a name that keeps failing is reported once. Below
 * assets/ the package's entries go by their names without that folder; others can't be reached.
 */
#include "engine/files/files.h"

#include "engine/scratch.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct FilesTest : testing::Test {
    Scratch scratch;
    std::vector<std::string> log;

    FilesTest() {
        setLogSink([this](const std::string& line) { log.push_back(line); });
    }
    ~FilesTest() override { setLogSink({}); }

    std::string package() const {
        return scratch.zip("game.zip", {{"assets/dimension.conf", "packed"},
                                        {"assets/Resources/ui/a.pn_", std::string("a\0b", 3)},
                                        {"assets/Resources/big", std::string(200000, 'x')},
                                        {"lib/outside", "no asset"}});
    }
};

// An empty entry stands for the top of the package, and a folder gets its closing "/" if it lacks
// one. In the last case Resources doesn't hold the name, so the next entry is asked. New paths
// must also drop the remembered answer.
TEST_F(FilesTest, firstEntryThatHoldsTheNameWins) {
    scratch.write("native/dimension.conf", "native");
    Files files(package());
    EXPECT_EQ(files.resolve("dimension.conf"), "package:dimension.conf");

    const std::string folder = scratch.path + "native"; // no closing "/"
    struct Case {
        std::vector<std::string> paths;
        std::string path, bytes;
    };
    const Case cases[] = {
        {{folder, ""}, folder + "/dimension.conf", "native"},
        {{"", folder + "/"}, "package:dimension.conf", "packed"},
        {{"Resources", folder}, folder + "/dimension.conf", "native"},
    };
    for (const Case& c : cases) {
        files.setSearchPaths(c.paths);
        EXPECT_EQ(files.resolve("dimension.conf"), c.path);
        EXPECT_EQ(files.read("dimension.conf"), c.bytes);
    }
}

// Doubled slashes in the search path or the name count as one; otherwise the zip's entry names
// wouldn't match.
TEST_F(FilesTest, readsPackageEntriesThatFopenCannot) {
    Files files(package());
    files.setSearchPaths({"Resources//"});
    const std::string path = files.resolve("ui//a.pn_");
    EXPECT_EQ(path, "package:Resources/ui/a.pn_");
    EXPECT_EQ(std::fopen(path.c_str(), "rb"), nullptr);
    EXPECT_EQ(files.read(path), std::string("a\0b", 3));
    EXPECT_EQ(files.read("big"), std::string(200000, 'x'));
    EXPECT_TRUE(files.exists(path));
    EXPECT_FALSE(files.exists("ui")); // a folder is no file
    EXPECT_FALSE(files.exists("outside"));
}

TEST_F(FilesTest, remembersLookupsUntilToldToForget) {
    Files files("");
    files.setSearchPaths({scratch.path});
    EXPECT_EQ(files.resolve("late.txt"), "late.txt");
    EXPECT_EQ(files.read("late.txt"), "");
    EXPECT_EQ(files.read("late.txt"), "");
    EXPECT_EQ(log.size(), 1u); // one line for a name

    const std::string path = scratch.write("late.txt", "here");
    EXPECT_FALSE(files.exists("late.txt"));
    EXPECT_EQ(files.read(path), "here"); // an absolute name needs no look-up
    files.forgetLookups();
    EXPECT_EQ(files.read("late.txt"), "here");
}

// These are 10,001 names. The last is still remembered and stays quiet, but "0" has been dropped
// and is reported again, so the memory can't grow without end.
TEST_F(FilesTest, remembersSoManyNamesAndNoMore) {
    const Files files("");
    for (int i = 0; i <= 10'000; ++i)
        files.report(std::to_string(i), "trouble");
    log.clear();
    files.report("10000", "trouble");
    EXPECT_EQ(log.size(), 0u);
    files.report("0", "trouble");
    EXPECT_EQ(log.size(), 1u);
}

TEST_F(FilesTest, missNeverMeansTheWorkingFolder) {
    const std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::current_path(scratch.path);
    scratch.write("here.txt", "of the process");
    Files files("");
    EXPECT_FALSE(files.exists("here.txt"));
    EXPECT_EQ(files.read("here.txt"), "");
    // The working folder belongs to the whole process, so later tests need it back.
    std::filesystem::current_path(before);
}

TEST_F(FilesTest, damagedPackageCostsALogLine) {
    // The comma matters: package() writes the zip first, then its bytes are read.
    std::string bytes = (package(), scratch.read("game.zip"));
    Files missing(scratch.path + "none.zip");
    EXPECT_FALSE(missing.exists("dimension.conf"));
    EXPECT_EQ(log.size(), 1u);

    // The name has 21 characters and the packed bytes follow it, so 22 is the second of them.
    bytes[bytes.find("assets/dimension.conf") + 22] ^= 0x55; // within the packed bytes
    Files damaged(scratch.write("damaged.zip", bytes));
    EXPECT_EQ(damaged.read("dimension.conf"), "");
    EXPECT_EQ(log.size(), 2u);

    // The packed bytes end well, but sooner than both headers say.
    bytes = scratch.read("game.zip");
    const std::string name = "assets/dimension.conf";
    // The first hit is in the local header, which starts 30 bytes before the name and has the
    // unpacked size at 22; the last is in the central directory, with 46 and 24. Both say 6, the
    // length of "packed", and both are raised to 60, so the headers agree with each other but not
    // with the data.
    for (const std::size_t size : {bytes.find(name) - 30 + 22, bytes.rfind(name) - 46 + 24}) {
        ASSERT_EQ(bytes[size], 6);
        bytes[size] = 60;
    }
    Files cut(scratch.write("cut.zip", bytes));
    EXPECT_EQ(cut.read("dimension.conf"), "");
    EXPECT_EQ(log.size(), 3u);
}

// "Resources/" has no such folder and "zero" only a file of that name, so "two" wins by standing
// before "one". The closing "/" stays as the caller gave it, and a name found nowhere comes back
// unchanged.
TEST_F(FilesTest, findsNativeFoldersInTheGivenOrder) {
    scratch.write("one/VeskScripts/a.lua", "");
    scratch.write("two/VeskScripts/a.lua", "");
    scratch.write("zero/VeskScripts", "a file, no folder");
    const std::string one = scratch.path + "one/", two = scratch.path + "two";
    const std::vector<std::string> paths{"Resources/", scratch.path + "zero", two, one};
    EXPECT_EQ(Files::resolveFolder("VeskScripts/", paths), two + "/VeskScripts/");
    EXPECT_EQ(Files::resolveFolder("VeskScripts", paths), two + "/VeskScripts");
    EXPECT_EQ(Files::resolveFolder("other/", paths), "other/");
}

} // namespace
