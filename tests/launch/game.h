// One start of the game, as far as the launch goes: a device with its storage, an application package,
// and the four managers. Frames are polls.
#pragma once

#include "engine/files/files.h"
#include "engine/files/store.h"
#include "engine/scratch.h"
#include "framework/log/log.h"
#include "host/host.h"
#include "launch/launch_managers.h"
#include "launch/launch_times.h"
#include "tables/system.h"

#include <csignal>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <thread>

struct Device : Host {
    explicit Device(std::string storage) : storage(std::move(storage)) {}
    std::string getAppPackageName() override { return "dev.test"; }
    std::string getAppPackageVersion() override { return packageVersion; }
    std::string getAppExternalRootPath() override { return storage; }
    std::string getAppDeviceModel() override { return "model"; }
    std::string getAppUserCenterKeyContentList() override { return "help:Help"; }

    std::string storage, packageVersion = "7.7";
};

inline void shortenLaunchTimes() {
    using ms = std::chrono::milliseconds;
    launchTimes() = {.betweenAttempts = ms(2),
                     .afterRefusal = ms(20),
                     .versionWindow = ms(300),
                     .fileWindow = ms(300),
                     .catalogueWindow = ms(300),
                     .longText = ms(300),
                     .installLinger = ms(1),
                     .patchLinger = ms(1),
                     .archiveLocked = ms(50),
                     .archiveUnreadable = ms(50),
                     .preloadGroupFresh = ms(0),
                     .packagesBusy = ms(30),
                     .packagesBusyAtFirst = ms(30)};
}

template<class Condition> void waitWhile(Condition condition) {
    while (condition())
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

// Of the data packages or the downloads: releases every phase that holds, to the end of the queue.
template<class Manager> void finish(Manager& manager) {
    waitWhile([&] {
        manager.modifyCurrentBlockingMask(~0u, false);
        return manager.isProgressActiving();
    });
    ASSERT_EQ(manager.getLastError(), 0);
}

// As long as it lives, no file grows beyond the size.
struct FullStorage {
    explicit FullStorage(rlim_t size) {
        getrlimit(RLIMIT_FSIZE, &before);
        const rlimit small{size, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
    }
    ~FullStorage() {
        setrlimit(RLIMIT_FSIZE, &before);
        std::signal(SIGXFSZ, handler);
    }
    rlimit before;
    void (*handler)(int) = std::signal(SIGXFSZ, SIG_IGN);
};

struct Game {
    Kelm::Log& log = Kelm::Log::create();
    Device device;
    engine::Files files;
    engine::Store store;
    LaunchManagers& managers = launchManagers();
    LaunchInitialManager& installer = managers.installer;
    PatchAsynManager& patches = managers.patches;

    // The storage is a folder with a closing "/".
    Game(const std::string& storage, const std::string& package)
        : device(storage),
          files(package),
          store(std::filesystem::path(storage) / "store") {}
    ~Game() { closeLaunch(); }

    std::string operatePath() const { return device.storage + "Android/data/dev.test/"; }

    int install() { // the error
        if (!installer.initialSystemStorage("Resources") || !installer.startAsynInitial())
            return -1'000'000;
        waitWhile([&] { return installer.isInitialing(); });
        const int error = installer.getLastError();
        installer.applyInitial();
        return error;
    }

    PatchInitialConfig patchConfig(const std::string& serverUrl) const {
        PatchInitialConfig config;
        config.versionUrl = serverUrl + "version";
        config.patchRoot = operatePath() + "patch/";
        for (PatchInitialConfig::Source* source :
             {&config.summary, &config.active, &config.bulletin, &config.loginList})
            source->baseUrl = serverUrl;
        return config;
    }
    // Runs to the end, releases every phase that holds, and applies. The error.
    int patch(const std::string& serverUrl, u32 holds = 0) {
        patches.initialConfig(patchConfig(serverUrl));
        if (!patches.startAsynPatch(holds, false, 2))
            return -1'000'000;
        waitWhile([&] {
            patches.modifyCurrentBlockingMask(~1u, false);
            return patches.isPatching();
        });
        const int error = patches.getLastError();
        waitWhile([&] { return !patches.putInPlace(); });
        patches.applyPatch();
        return error;
    }
};

inline std::string settings(const std::string& release, const std::string& more = "") {
    return "PatchVersionUrl=http://127.0.0.1/version\nGameBinaryVersion=" + release + "\n" + more;
}

// The smallest package that can be installed, and whatever else is asked for.
inline std::map<std::string, std::string> packageEntries(const std::string& loginConf,
                                                         std::map<std::string, std::string> more = {}) {
    Config::GlobalConfigInfo global{.configId = 1, .allowedLanguages = {0}};
    global.custom.scriptLists[0] = {{"left/"}};
    for (const char* table : {"LanguageConfigInfo", "StringTableInfo", "ClientShowInfo", "UIFont", "UIStyle"})
        more[std::string("assets/Resources/config/") + table + ".dat"] = std::string(4, '\0');
    more["assets/Resources/login.conf"] = loginConf;
    more["assets/Resources/config/GlobalConfigInfo.dat"] = Kelm::writeTable<Config::GlobalConfigInfo>({global});
    return more;
}

// The bytes of a zip file.
inline std::string zipBytes(const std::map<std::string, std::string>& entries) {
    const Scratch folder;
    folder.zip("archive.zip", entries);
    return folder.read("archive.zip");
}

// Bytes that no compression shortens, the same at every start.
inline std::string noise(std::size_t length, unsigned seed = 1) {
    std::string bytes(length, '\0');
    for (char& byte : bytes)
        byte = char((seed = seed * 1'664'525 + 1'013'904'223) >> 24);
    return bytes;
}
