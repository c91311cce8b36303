/*
 * Feeds literal texts to the parsers of the downloaded configs and checks both the answer and what
 * is left in the output. Several tests pass the same container to call after call, so that they
 * also show what a refused text does to the results of an earlier one. The order of the calls
 * within a test therefore matters.
 */
#include "launch/downloaded_configs.h"

#include <gtest/gtest.h>

TEST(DownloadedConfigs, TheFirstNamedSectionWins) {
    PatchVersionConfig version;
    // The order of the names decides, not the order in the text. "missing" is passed over, "first"
    // gives "1st" although "second" stands earlier, and "homePageUrl" comes from "second" because
    // "first" lacks it. "bulletinSerial" falls back to the lines above the sections, since "other"
    // isn't asked for.
    ASSERT_TRUE(version.load("PelixBinaryRelease=1\nPatchActiveVer=top\nPatchSummaryVer=\nBulletinSerial=b\n"
                             "[second]\nPatchActiveVer=2nd\nHomePageUrl=h2\n[first]\nPatchActiveVer=1st\n"
                             "[other]\nBulletinSerial=no\nIsUseLoginList=1\n",
                             {"missing", "first", "second"}));
    EXPECT_EQ(version.patchActiveVer, "1st");
    EXPECT_EQ(version.homePageUrl, "h2");
    EXPECT_EQ(version.bulletinSerial, "b");
    EXPECT_EQ(version.isUseLoginList, 0);
    EXPECT_EQ(version.pelixBinaryRelease, "1");

    // A key without a value counts as given, as "PatchSummaryVer=" above shows, but here the key
    // itself is absent.
    EXPECT_FALSE(version.load("PelixBinaryRelease=1\nPatchActiveVer=\n", {}));
    EXPECT_FALSE(version.load("PelixBinaryRelease=1\nPatchActiveVer=\nPatchSummaryVer=\nrubbish\n", {}));
    VerifyCenterConfig center;
    EXPECT_TRUE(center.load("UpdateReleaseVer=2\n", {}));
    EXPECT_FALSE(center.load("UpdateHomePageUrl=2\n", {}));
}

TEST(DownloadedConfigs, LoginServers) {
    const std::string one = "aServerName=A\naServerIP=1.1.1.1\naServerPort=9\naPurchaseName=P\n";
    std::vector<LoginServerItem> list;
    EXPECT_EQ(parseLoginList("ServerNameList= a , ,b\n" + one + "bServerName=B\nbServerIP=2\nbServerPort=3\n", list),
              0);
    ASSERT_EQ(list.size(), 2u);
    EXPECT_EQ(list[0].purchaseName, "P");
    EXPECT_EQ(list[1].port, "3");
    EXPECT_EQ(parseLoginList("rubbish", list), 13);
    EXPECT_EQ(parseLoginList("ServerNameList=,\n", list), 14);
    EXPECT_EQ(list.size(), 2u);
    // "b" has no port. The list is filled anew up to the faulty server, so "a" stays, whereas
    // error 14 above left the earlier two in place.
    EXPECT_EQ(parseLoginList("ServerNameList=a,b\n" + one + "bServerName=B\nbServerIP=2\n", list), 15);
    ASSERT_EQ(list.size(), 1u);
    EXPECT_EQ(list[0].key, "a");
}

TEST(DownloadedConfigs, PreloadGroups) {
    // A faulty group doesn't end the parsing: "a|b@u" reports 22 and still yields "b". The last
    // two cases mark the limit: 1022 + 2 = 1024 characters are refused, 1023 pass.
    const struct {
        std::string text;
        int result;
        std::size_t good;
    } cases[] = {{"", 0, 0},
                 {" a @ http://x@y | b@u|", 0, 2},
                 {"a@|b@u", 22, 1},
                 {"@u", 22, 0},
                 {"a|b@u", 22, 1},
                 {std::string(1022, 'a') + "@u", 23, 0},
                 {std::string(1021, 'a') + "@u", 0, 1}};
    for (const auto& [text, result, good] : cases) {
        std::vector<PreloadDataPackageGroupItem> list;
        EXPECT_EQ(parsePreloadDataPackageGroupList(text, list), result) << text;
        EXPECT_EQ(list.size(), good) << text;
    }
}

TEST(DownloadedConfigs, Catalogue) {
    std::map<std::string, PackageListEntry> entries;
    ASSERT_TRUE(loadDataPackageList("groupName=g\nentryList=a;b\npackageUrl-a=ua\npackageVersion-a=1\ntargetPath-a=t\n"
                                    "packageUrl-b=ub\npackageVersion-b=2\n[b]\npackageUrl=us\npackageVersion=3\n",
                                    "g", entries));
    ASSERT_EQ(entries.size(), 2u);
    EXPECT_EQ(entries["a"].targetPath, "t/");
    EXPECT_EQ(entries["a"].groupName, "g");
    EXPECT_EQ(entries["b"].packageUrl, "us"); // a section replaces an earlier entry

    // The last target goes one folder down and three up, so it ends two above its start.
    const std::pair<const char*, const char*> refused[] = {
        {"of another group", "groupName=h\n"},
        {"of no group", "[a]\npackageUrl=u\npackageVersion=1\n"},
        {"without version", "groupName=g\n[a]\npackageUrl=u\n"},
        {"name leads out", "groupName=g\n[../a]\npackageUrl=u\npackageVersion=1\n"},
        {"target leads out", "groupName=g\n[a]\npackageUrl=u\npackageVersion=1\ntargetPath=x/../../..\n"}};
    for (const auto& [reason, text] : refused)
        EXPECT_FALSE(loadDataPackageList(text, "g", entries)) << reason;
    EXPECT_EQ(entries.size(), 2u);
}
