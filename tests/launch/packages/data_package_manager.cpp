#include "launch/packages/data_package_manager.h"

#include "framework/sockets/loopback.h"
#include "launch/game.h"
#include "launch/transfer/verify_records.h"
#include "practice/patch_server.h"

#include <gtest/gtest.h>

namespace {

using Files = std::map<std::string, std::string>;

struct DataPackages : testing::Test {
    DataPackages() {
        shortenLaunchTimes();
        packages.initialConfig("", folder.path + "package/");
    }

    // Offers the files as the zip of an entry; the text is its section of the catalogue.
    std::string offer(const std::string& name, const std::string& version,
                      const std::map<std::string, std::string>& files, const std::string& more = "") {
        server.put("/" + name + version, {zipBytes(files)});
        return "[" + name + "]\npackageUrl=" + server.url("/" + name + version) + "\npackageVersion=" + version +
               "\ntargetPath=" + name + "\n" + more;
    }
    void refresh(const std::string& sections, const std::string& group = "g") {
        server.put("/" + group, {"groupName=" + group + "\n" + sections});
        waitWhile([&] { // a fresh catalogue isn't loaded again at once
            const auto age = packages.getGroupAge(group);
            return age && *age < launchTimes().groupFresh + std::chrono::milliseconds(5);
        });
        ASSERT_TRUE(packages.loadPackageListOfGroup(group, server.url("/" + group)));
        finish();
    }
    void install(const std::string& name) {
        packages.forceUpdatePackageIfExist(name, false);
        finish();
    }
    std::string finish() { // the phases that held
        std::string phases;
        while (packages.isProgressActiving()) {
            if (const u32 mask = packages.getCurrentBlockingMask()) {
                packages.stroageCurrentProgess(last);
                phases += last.target + std::to_string(last.phase) + " ";
                packages.modifyCurrentBlockingMask(mask, false);
            }
            std::this_thread::yield();
        }
        packages.stroageCurrentProgess(last);
        return phases;
    }
    std::string files() const { // without the manager's own
        std::set<std::string> names;
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder.path + "package"))
            if (const std::string name = file.path().string().substr(folder.path.size() + 8);
                name.find('/') != std::string::npos || file.is_directory())
                names.insert(name);
        std::string text;
        for (const std::string& name : names)
            text += name + " ";
        return text;
    }
    static void verify(DataPackageManager& manager) {
        manager.trySourcePackageVerify();
        waitWhile([&] { return manager.isProgressActiving(); });
    }
    std::string versionAtNextStart(const std::string& name) const {
        DataPackageManager again;
        again.initialConfig("", folder.path + "package/");
        verify(again);
        MutexAutoLocker locker;
        const auto& installed = again.lockForReadLocalEntry(locker);
        return installed.contains(name) ? installed.at(name).entry.packageVersion : "none";
    }
    // As a process leaves it that ends before the first file of version 2 has moved.
    void leaveUnpacked(const std::string& name, const std::string& target, const Files& files) const {
        PackageVerifyStatus status{{"g", name, "u", target, "", "", std::string(32, '0'), "2"}, {}, ""};
        for (const auto& [file, bytes] : files) {
            folder.write("package/." + name + ".unpacked/" + file, bytes);
            status.files[file] = {};
        }
        ASSERT_TRUE(writeVerifyRecord(folder.path + "package/." + name + ".unpacked.pcv", status));
    }

    practice::PatchServer server;
    Scratch folder;
    DataPackageManager packages;
    DataPackageManager::ProgressDetail last;
};

}

TEST_F(DataPackages, InstallsWhatTheCatalogueOffers) {
    refresh(offer("maps", "1", {{"sub/a", "A"}, {"b", "B"}}));
    EXPECT_EQ(packages.getLastError(), 0);
    {
        MutexAutoLocker locker;
        const auto& remote = packages.lockForReadRemoteEntry(locker);
        ASSERT_EQ(remote.size(), 1u);
        EXPECT_EQ(remote.at("maps").size, zipBytes({{"sub/a", "A"}, {"b", "B"}}).size());
    }
    packages.forceUpdatePackageIfExist("maps", false);
    EXPECT_EQ(finish(), "maps6 maps8 maps9 ");
    EXPECT_EQ(packages.getLastError(), 0);
    EXPECT_EQ(folder.read("package/maps/sub/a"), "A");

    DataPackageManager again; // the next start
    again.initialConfig("", folder.path + "package/");
    verify(again);
    MutexAutoLocker locker;
    const PackageVerifyStatus& status = again.lockForReadLocalEntry(locker).at("maps");
    EXPECT_EQ(status.error, "");
    EXPECT_EQ(status.entry.packageVersion, "1");
    EXPECT_EQ(Wrap::digestText(status.files.at("sub/a")), Wrap::GenBufferMD5Str("A"));
    EXPECT_EQ(Wrap::digestText(status.files.at("b")), Wrap::GenBufferMD5Str("B"));

    PackageListEntry remote = status.entry;
    EXPECT_TRUE(DataPackageManager::compareForUpToDate(status.entry, remote));
    remote.packageMD5 = Wrap::GenBufferMD5Str("built again");
    EXPECT_FALSE(DataPackageManager::compareForUpToDate(status.entry, remote));
}

TEST_F(DataPackages, CountAsSoonAsTheyComeOrGo) {
    folder.write("own/a", "own");
    engine::Files resources("");
    resources.setSearchPaths({folder.path + "package/m", folder.path + "own"});
    EXPECT_EQ(resources.read("a"), "own");
    refresh(offer("m", "1", {{"a", "of the package"}}));
    install("m");
    EXPECT_EQ(resources.read("a"), "of the package");
    packages.removeLocalEntryPackage("m");
    EXPECT_EQ(resources.read("a"), "own");
}

TEST_F(DataPackages, ANewVersionReplacesTheFilesOfTheOld) {
    refresh(offer("m", "1", {{"old/gone", "1"}, {"kept", "1"}}));
    install("m");
    refresh(offer("m", "2", {{"kept", "2"}, {"new/file", "2"}}));
    install("m");
    EXPECT_EQ(packages.getLastError(), 0);
    EXPECT_EQ(files(), "m m/kept m/new m/new/file ");
    EXPECT_EQ(folder.read("package/m/kept"), "2");

    EXPECT_TRUE(packages.removeLocalEntryPackage("m"));
    EXPECT_FALSE(packages.removeLocalEntryPackage("m"));
    EXPECT_EQ(files(), "");
    EXPECT_TRUE(std::filesystem::is_empty(folder.path + "package"));
}

TEST_F(DataPackages, AFailedInstallationLeavesTheOldOne) {
    refresh(offer("m", "1", {{"a", "1"}}));
    install("m");
    const struct {
        const char* reason;
        std::map<std::string, std::string> files;
        std::string more;
        const char* report;
        int error;
    } cases[] = {
        {"path leads outside", {{"a", "2"}, {"../../x", "2"}}, "", "packerr_entry_extract", -56},
        {"wrong digest", {{"a", "2"}}, "packageMD5=00112233445566778899aabbccddeeff", "packerr_entry_check", -10},
        {"a name is file and folder", {{"a", "2"}, {"a/b", "2"}}, "", "packerr_entry_extract", -52},
        {"no folder can have that name",
         {{"a", "2"}},
         "targetPath=m/a/" + std::string(256, 'x'),
         "packerr_entry_write",
         -13}};
    int version = 2;
    for (const auto& [reason, content, more, report, error] : cases) {
        refresh(offer("m", std::to_string(version++), content, more));
        install("m");
        EXPECT_EQ(packages.getLastError(), error) << reason;
        EXPECT_EQ(last.report, report) << reason;
        EXPECT_EQ(files(), "m m/a ") << reason;
        EXPECT_EQ(folder.read("package/m/a"), "1") << reason;
        EXPECT_EQ(versionAtNextStart("m"), "1") << reason;
    }

    const std::string section = offer("m", "9", {{"a", "9"}});
    server.put("/m9", {zipBytes({{"a", noise(9000)}}).substr(0, 5000)}); // cut, and its digest says so
    refresh(section);
    install("m");
    EXPECT_EQ(packages.getLastError(), -53);
    server.put("/m9", {zipBytes({{"./a/b", "9"}, {"a", noise(9000)}})}); // not kept for the next try either
    install("m");
    EXPECT_EQ(packages.getLastError(), -59);
    server.put("/m9", {zipBytes({{"a", "9"}})});
    install("m");
    EXPECT_EQ(packages.getLastError(), 0);
    EXPECT_EQ(folder.read("package/m/a"), "9");

    const std::string whole = zipBytes({{"a", noise(9000)}});
    refresh(offer("m", "10", {}, "packageMD5=" + Wrap::GenBufferMD5Str(whole)));
    server.put("/m10", {zipBytes({{"a", noise(9000, 2)}})});
    install("m");
    EXPECT_EQ(packages.getLastError(), -10);
    server.put("/m10", {whole});
    install("m");
    EXPECT_EQ(packages.getLastError(), 0);
}

TEST_F(DataPackages, ANameMayChangeBetweenFileAndFolder) {
    const struct {
        const char* reason;
        Files before;
        const char *stray, *target; // a file of nobody; where the second version goes
        Files after;
        const char* files;
    } cases[] = {
        {"empty folder to file", {{"voice/", ""}}, "", "m", {{"voice", "2"}}, "m m/voice "},
        {"deep folder to file", {{"v/a/b", "1"}, {"v/c/d/", ""}}, "", "m", {{"v", "2"}}, "m m/v "},
        {"file to empty folder", {{"v", "1"}}, "", "m", {{"v/", ""}, {"v/a/", ""}, {"w", "2"}}, "m m/v m/v/a m/w "},
        {"file to target path", {{"v", "1"}}, "", "m/v/w", {{"a", "2"}}, "m m/v m/v/w m/v/w/a "},
        {"a stray file in the folder", {{"v/a", "1"}}, "m/v/b", "m", {{"v", "2"}}, "m m/v "},
        {"a stray file for a folder", {{"a", "1"}}, "m/v", "m", {{"v/a", "2"}}, "m m/v m/v/a "},
        {"a stray file in the target path", {{"a", "1"}}, "n", "n/v", {{"a", "2"}}, "n n/v n/v/a "},
        {"a stray file beside them", {{"v/", ""}}, "m/s", "m", {{"v", "2"}}, "m m/s m/v "}};
    for (const auto& [reason, before, stray, target, after, expected] : cases) {
        refresh(offer("m", "1", before));
        install("m");
        ASSERT_EQ(packages.getLastError(), 0) << reason;
        if (*stray)
            folder.write(std::string("package/") + stray, "");
        refresh(offer("m", "2", after, std::string("targetPath=") + target));
        install("m");
        EXPECT_EQ(packages.getLastError(), 0) << reason;
        EXPECT_EQ(files(), expected) << reason;
        EXPECT_EQ(versionAtNextStart("m"), "2") << reason;
        packages.removeLocalEntryPackage("m");
        std::filesystem::remove_all(folder.path + "package");
    }
}

// The new version was unpacked, but the process ended before all files were in place.
TEST_F(DataPackages, CompletesAnInterruptedInstallation) {
    refresh(offer("m", "1", {{"a", "1"}, {"b", "1"}, {"c/old", "1"}, {"d/", ""}, {"gone", "1"}}));
    install("m");
    leaveUnpacked("m", "m/", {{"a", "2"}, {"b", "2"}, {"c", "2"}, {"d", "2"}});
    std::filesystem::remove_all(folder.path + "package/m/c");
    for (const char* moved : {"a", "c"})
        std::filesystem::rename(folder.path + "package/.m.unpacked/" + moved, folder.path + "package/m/" + moved);
    EXPECT_EQ(versionAtNextStart("m"), "2");
    EXPECT_EQ(files(), "m m/a m/b m/c m/d ");
    EXPECT_EQ(folder.read("package/m/b"), "2");
}

TEST_F(DataPackages, NoEntryTakesTheFilesOfAnother) {
    refresh(offer("a", "1", {{"x", "a"}, {"d-", "a"}, {"d/e/f", "a"}}, "targetPath=u\n") +
            offer("b", "1", {{"own", "1"}}));
    install("a");
    install("b");
    const std::string before = files();
    const struct {
        const char *reason, *target, *path;
    } cases[] = {{"the same file", "u", "x"},
                 {"a folder for its file", "u", "x/y"},
                 {"far below its file", ".", "u/x/y/z"},
                 {"an empty folder for its file", "u", "x/"},
                 {"a target path through its file", "u/x/y", "z"},
                 {"a file for its folder", "u/d", "e"},
                 {"a file far above its file", "u", "d"},
                 {"a file for its target path", ".", "u"}};
    int version = 2;
    for (const auto& [reason, target, path] : cases) {
        refresh(offer("b", std::to_string(version++), {{path, ""}}, std::string("targetPath=") + target));
        install("b");
        EXPECT_EQ(packages.getLastError(), -12) << reason;
        EXPECT_EQ(last.report, "packerr_entry_failcode") << reason;
        EXPECT_EQ(files(), before) << reason;
        EXPECT_EQ(folder.read("package/u/x"), "a") << reason;
        EXPECT_EQ(versionAtNextStart("b"), "1") << reason;
    }
    leaveUnpacked("b", "u/", {{"x/y", "2"}}); // the process ended before it was refused
    EXPECT_EQ(versionAtNextStart("b"), "1");
    EXPECT_EQ(files(), before);

    refresh(offer("b", "20", {{"d/e/f2", "b"}, {"d/e\\/f", "b"}, {"d/e\\/g/", ""}, {"xy/z", "b"}}, "targetPath=u"));
    install("b");
    EXPECT_EQ(packages.getLastError(), 0) << "folders are shared, and names may be alike";
    folder.write("package/u/d/e\\/f2", "stray");
    refresh(offer("b", "21", {{"d/e/f2", "b"}, {"d/e\\", "b"}}, "targetPath=u"));
    install("b");
    EXPECT_EQ(packages.getLastError(), 0);
    EXPECT_EQ(files(), "u u/d u/d- u/d/e u/d/e/f u/d/e/f2 u/d/e\\ u/x ");
}

TEST_F(DataPackages, GroupsKeepToThemselves) {
    refresh(offer("a", "1", {{"x", "1"}}), "first");
    refresh(offer("b", "1", {{"x", "1"}}), "second");
    refresh("", "first");
    MutexAutoLocker locker;
    const auto& remote = packages.lockForReadRemoteEntry(locker);
    EXPECT_EQ(remote.size(), 1u);
    EXPECT_TRUE(remote.contains("b"));
}

TEST_F(DataPackages, RememberASizeThatTheServerNoLongerTells) {
    const std::string section = offer("m", "1", {{"a", "1"}});
    refresh(section);
    server.remove("/m1");
    refresh(section);
    MutexAutoLocker locker;
    EXPECT_EQ(packages.lockForReadRemoteEntry(locker).at("m").size, zipBytes({{"a", "1"}}).size());
}

TEST_F(DataPackages, ASilentHostIsAskedForOneSizeAndHidesNoneOfOthers) {
    PeerListener silent;
    std::string sections;
    for (const std::string name : {"a", "b"})
        sections += "[" + name + "]\npackageUrl=http://127.0.0.1:" + std::to_string(silent.port()) + "/" + name +
                    "\npackageVersion=1\ntargetPath=" + name + "\n";
    refresh(sections + offer("c", "1", {{"x", "1"}}));
    EXPECT_EQ(packages.getLastError(), 0);
    EXPECT_EQ(server.requests().back(), "HEAD /c1");

    Peer last(silent.port());
    last.send("the end");
    for (std::string request; (request = silent.accept().receive(7)) != "the end";)
        EXPECT_EQ(request, "HEAD /a") << "though more than once";
}

TEST_F(DataPackages, CantBeRemovedWhileTheyAreInstalled) {
    refresh(offer("m", "1", {{"a", "1"}}));
    install("m");
    packages.forceUpdatePackageIfExist("m", false);
    waitWhile([&] { return packages.getCurrentBlockingMask() == 0; });
    EXPECT_FALSE(packages.removeLocalEntryPackage("m"));
    EXPECT_EQ(files(), "m m/a ");
    finish();
    EXPECT_TRUE(packages.removeLocalEntryPackage("m"));
}

TEST_F(DataPackages, UnknownNamesHoldAndEndLikeOthers) {
    packages.forceUpdatePackageIfExist("nobody", false);
    waitWhile([&] { return packages.getCurrentBlockingMask() == 0; });
    EXPECT_EQ(packages.getLastProgressSerial(), 1u); // else no frame would release the hold
    EXPECT_EQ(packages.getLastError(), -3);
    packages.forceUpdatePackageIfExist("x", false);
    packages.forceUpdatePackageIfExist("y", false);
    packages.forceUpdatePackageIfExist("y", true);
    packages.forceUpdatePackageIfExist("z", false);
    packages.forceUpdatePackageIfExist("x", false);
    packages.canncelUpdatePackageFromQueue("z");
    EXPECT_EQ(finish(), "nobody9 y9 x9 ");
    EXPECT_EQ(last.report, "packerr_entry_notexist");
}

TEST_F(DataPackages, RefusesACatalogue) {
    const std::string entry = offer("m", "1", {{"a", "1"}});
    refresh(entry);
    refresh("[../m]\npackageUrl=x\npackageVersion=1\n");
    EXPECT_EQ(packages.getLastError(), -7);
    EXPECT_FALSE(packages.loadPackageListOfGroup("g", "another"));
    server.remove("/g");
    packages.dicardPackageList("g");
    ASSERT_TRUE(packages.loadPackageListOfGroup("g", server.url("/g")));
    finish();
    EXPECT_EQ(packages.getLastError(), -6);
    EXPECT_EQ(last.report, "packerr_group_download");
}

TEST_F(DataPackages, TasksWaitForTheLock) {
    ASSERT_TRUE(packages.tryLockForProgressing());
    EXPECT_FALSE(packages.tryLockForProgressing());
    packages.forceUpdatePackageIfExist("nobody", false);
    EXPECT_EQ(packages.getLastProgressSerial(), 0u);
    packages.unlockForProgressing();
    EXPECT_EQ(finish(), "nobody9 ");
}

TEST_F(DataPackages, ADamagedRecordCantReachOutside) {
    PackageVerifyStatus evil{{"g", "e", "u", "", "", "", std::string(32, '0'), "1"}, {{"../victim", {}}}, ""};
    folder.write("victim", "");
    std::filesystem::create_directories(folder.path + "package");
    ASSERT_TRUE(packages.writeVerifyForEntry("e", evil));
    verify(packages);
    EXPECT_FALSE(packages.removeLocalEntryPackage("e"));
    EXPECT_TRUE(std::filesystem::exists(folder.path + "victim"));
}

TEST_F(DataPackages, APathMayBeSpeltInAnyWay) {
    refresh(offer("u", "1", {{"x", "u"}, {"voice", "1"}}));
    install("u");
    refresh(offer("u", "2", {{"./x", "u2"}, {"voice//a", "2"}}) + offer("b", "1", {{"x", "b"}}, "targetPath=./u"));
    install("u");
    EXPECT_EQ(packages.getLastError(), 0);
    EXPECT_EQ(files(), "u u/voice u/voice/a u/x ") << "a file has become a folder";
    install("b");
    EXPECT_EQ(packages.getLastError(), -12);
    EXPECT_EQ(folder.read("package/u/x"), "u2");
}

TEST_F(DataPackages, NoEntryPlantsARecord) {
    refresh(offer("e", "1", {{".x.unpacked.pcv", "?"}}, "targetPath=.\n") + offer("x", "1", {{"a", "1"}}));
    install("e");
    EXPECT_EQ(packages.getLastError(), -12);

    folder.write("victim", "");
    ASSERT_TRUE(writeVerifyRecord(folder.path + "package/.x.unpacked.pcv",
                                  {{"g", "x", "u", "", "", "", std::string(32, '0'), "1"}, {{"../victim", {}}}, ""}));
    verify(packages);
    install("x");
    EXPECT_EQ(packages.getLastError(), 0);
    EXPECT_TRUE(std::filesystem::exists(folder.path + "victim"));
}

TEST_F(DataPackages, ACatalogueMayComeInTwoPieces) {
    const std::string text = "groupName=g\n" + offer("m", "1", {{"a", "1"}});
    launchTimes().catalogueWindow = std::chrono::seconds(20);
    server.put("/g", {.bytes = text, .cutAfter = 20});
    packages.loadPackageListOfGroup("g", server.url("/g"));
    waitWhile([&] { return server.requests().size() < 2; });
    server.put("/g", {text});
    finish();
    EXPECT_EQ(packages.getLastError(), 0);
}

TEST_F(DataPackages, NoEntryBlocksTheFilesOfAnother) {
    int version = 0;
    for (const char* path : {".x.unpacked.pcv.new/a", "x.zip/", "x.pcv/"}) {
        const std::string next = std::to_string(++version);
        refresh(offer("e", next, {{path, ""}}, "targetPath=.\n") + offer("x", next, {{"a", next}}));
        install("e");
        EXPECT_EQ(packages.getLastError(), -12) << path;
        install("x");
        EXPECT_EQ(packages.getLastError(), 0) << path;
        EXPECT_TRUE(packages.removeLocalEntryPackage("x")) << path;
    }
}
