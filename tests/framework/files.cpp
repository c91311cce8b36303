#include "framework/files.h"

#include "framework/bytes/digest.h"
#include "framework/scratch_folder.h"

#include <algorithm>
#include <gtest/gtest.h>

using namespace Kelm;

namespace {

using Names = std::vector<std::string>;
Names sorted(Names names) {
    std::ranges::sort(names);
    return names;
}

struct FilesTest : testing::Test {
    FilesTest() {
        folder.write("tree/a", "12345");
        folder.write("tree/sub/b", "");
        folder.write("tree/sub/deep/" + std::string(200, 'c'), "");
        folder.write("outside/kept", "");
        std::filesystem::create_directory_symlink(folder / "outside", folder / "tree/link");
    }
    ScratchFolder folder;
};

TEST_F(FilesTest, listsFilesAndFoldersButNoLinks) {
    EXPECT_EQ(sorted(listFileNames(folder / "tree")), (Names{"a"}));
    EXPECT_EQ(sorted(listDirectories(folder / "tree")), (Names{"sub"}));
    EXPECT_EQ(sorted(listFileNames(folder / "tree/", true)),
              (Names{"a", "sub/b", "sub/deep/" + std::string(200, 'c')}));
    EXPECT_TRUE(listEntriesInDirectory(folder / "missing", LIST_BOTH).empty());
}

TEST_F(FilesTest, tellsKindAndSize) {
    FILE_ENTRY_STAT stat;
    EXPECT_TRUE(statEntryOfPath(folder / "tree/a", stat));
    EXPECT_EQ(stat.kind, FILE_ENTRY_STAT::file);
    EXPECT_EQ(stat.size, 5u);
    EXPECT_GT(stat.modificationTime, 1'700'000'000);
    EXPECT_TRUE(statEntryOfPath(folder / "tree/sub", stat));
    EXPECT_EQ(stat.kind, FILE_ENTRY_STAT::directory);
    EXPECT_TRUE(statEntryOfPath(folder / "tree/link", stat));
    EXPECT_EQ(stat.kind, FILE_ENTRY_STAT::other);
    EXPECT_FALSE(statEntryOfPath(folder / "missing", stat));
}

TEST_F(FilesTest, readsFilesButNoFolders) {
    EXPECT_EQ(readFileOfPath(folder / "tree/a"), "12345");
    EXPECT_EQ(readFileOfPath(folder / "tree/a", 2), "12");
    EXPECT_EQ(readFileOfPath(folder / "tree/sub/b"), "");
    EXPECT_EQ(readFileOfPath(folder / "tree/sub"), std::nullopt);
    EXPECT_EQ(readFileOfPath(folder / "missing"), std::nullopt);

    folder.write("large", std::string(200'000, 'x'));
    EXPECT_LT(readFileOfPath(folder / "large")->capacity(), 201'000u) << "a text that grows is copied again and again";
}

TEST_F(FilesTest, removesTreesButFollowsNoLink) {
    EXPECT_EQ(truncateDirectory(folder / "tree/sub", false), 3);
    EXPECT_TRUE(std::filesystem::is_directory(folder / "tree/sub"));
    EXPECT_EQ(truncateDirectory(folder / "tree", true), 2) << "the link stays, and so does its folder";
    EXPECT_TRUE(std::filesystem::exists(folder / "outside/kept"));
    EXPECT_EQ(truncateDirectory(folder / "missing", false), 0);
    EXPECT_FALSE(removeDirectoryOfPath(folder / "outside"));
    EXPECT_TRUE(removeFileOfPath(folder / "outside/kept"));
}

TEST(Files, joinPaths) {
    EXPECT_EQ(joinRelativePath("", "a"), "a");
    EXPECT_EQ(joinRelativePath("x", "a"), "x/a");
    EXPECT_EQ(joinRelativePath("x/", "a"), "x/a");
    EXPECT_EQ(joinRelativePath("x\\", "a"), "x\\/a");
}

class DigestTest : public testing::Test {
protected:
    DigestTest() {
        std::string bytes;
        for (int i = 0; i < 200'000; ++i)
            bytes += static_cast<char>(i % 251);
        folder.write("file", bytes);
        file = std::fopen((folder / "file").c_str(), "rb");
    }
    ~DigestTest() override { std::fclose(file); }

    ScratchFolder folder;
    std::FILE* file;
};

TEST_F(DigestTest, digestsTheRestOfAFile) {
    std::fseek(file, 10, SEEK_SET);
    EXPECT_EQ(Wrap::GenFileLeftContentMD5Str(file), "e5ecf3e2fb8d633c81c80c14b099f3dc");
    EXPECT_EQ(std::ftell(file), 200'000);
}

TEST_F(DigestTest, stopsRightBehindItsLimit) {
    MD5Cumulater cumulater;
    std::vector<u64> progress;
    const auto note = [&](u64 done) {
        progress.push_back(done);
        return true;
    };
    EXPECT_EQ(Wrap::CumulateFileLeftContentMD5(file, cumulater, 100'000, note), 100'000u);
    EXPECT_EQ(progress, (std::vector<u64>{65'536, 100'000}));
    EXPECT_EQ(cumulater.calculateCurrent(), "28cb595c158e9b74e34ae9e8da710fff");
    EXPECT_EQ(std::ftell(file), 100'000);
}

TEST(Digest, goesOnAfterAnInterimResult) {
    MD5Cumulater cumulater;
    cumulater.append("hel");
    MD5Cumulater copy = cumulater;
    EXPECT_EQ(cumulater.calculateCurrent(), "46356afe55fa3cea9cbe73ad442cad47");
    cumulater.append("lo");
    copy.append("p");
    EXPECT_EQ(cumulater.calculateCurrent(), "5d41402abc4b2a76b9719d911017c592");
    EXPECT_EQ(copy.calculateCurrent(), "657f8b8da628ef83cf69101b6817150a");
    cumulater.clear();
    EXPECT_EQ(cumulater.calculateCurrent(), "d41d8cd98f00b204e9800998ecf8427e");
}

TEST(Digest, comparesWithAnExpectedText) {
    const ScratchFolder folder;
    folder.write("hello", "hello");
    std::string text = "before";
    EXPECT_FALSE(Wrap::EqualFileMD5(folder / "missing", "", text));
    EXPECT_FALSE(Wrap::EqualFileMD5(folder.path, "", text)) << "a folder";
    EXPECT_EQ(text, "before");
    EXPECT_TRUE(Wrap::EqualFileMD5(folder / "hello", "5D41402ABC4B2A76B9719D911017C592", text));
    EXPECT_EQ(text, "5d41402abc4b2a76b9719d911017c592");
    EXPECT_FALSE(Wrap::EqualFileMD5(folder / "hello", "5d41402abc4b2a76b9719d911017c593", text));
}

}

TEST(InnerPath, HasOneSpelling) {
    using namespace std::string_literals;
    const std::pair<std::string, std::string> cases[] = {
        {"a/b", "a/b"}, {"./a//b/.", "a/b/"}, {"/a/", "a/"},     {".", ""},         {"..a/b..", "..a/b.."},
        {"..", "none"}, {"a/../b", "none"},   {"a\\..", "none"}, {"..\0x"s, "none"}};
    for (const auto& [path, inner] : cases)
        EXPECT_EQ(innerPath(path).value_or("none"), inner) << path;
}
