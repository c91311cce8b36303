#include "launch/install/launch_initial_manager.h"

#include "engine/files/files.h"
#include "engine/files/store.h"
#include "framework/files.h"
#include "framework/log/log.h"
#include "framework/sockets/net_log.h"
#include "host/host.h"
#include "launch/launch_times.h"
#include "launch/login_config.h"
#include "launch/packages/data_package_manager.h"
#include "launch/packages/download_storage_manager.h"
#include "launch/patch/patch_asyn_manager.h"
#include "tables/presentation.h"
#include "tables/system.h"
#include "tables/texts.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <unistd.h>

using engine::Files;
using engine::Store;
using Kelm::Log;
using Storage = StroageOperateProgress;

static constexpr const char* installedVersionKey = "initial-installed-version";
static constexpr std::string_view packagePrefix = "assets/Resources/"; // the part of the package that is installed

namespace {

// The given search paths, as long as it lives.
class SearchPathsForNow {
public:
    explicit SearchPathsForNow(std::vector<std::string> paths) : before(Files::get().searchPaths()) {
        Files::get().setSearchPaths(std::move(paths));
    }
    ~SearchPathsForNow() { Files::get().setSearchPaths(std::move(before)); }
    SearchPathsForNow(const SearchPathsForNow&) = delete;
    SearchPathsForNow& operator=(const SearchPathsForNow&) = delete;

private:
    std::vector<std::string> before;
};

}

// --- Preparation

bool LaunchInitialManager::initialSystemStorage(const std::string& resourceRoot) {
    if (state != notPrepared)
        return false;
    baseResourcePath = resourceRoot;
    preparePaths();
    if (!readPackage())
        return false;
    findInstallation();
    preloadStorageConfig();
    state = prepared;
    return true;
}

void LaunchInitialManager::preparePaths() {
    applicationName = Host::get().getAppPackageName();
    writableRoot = Host::get().getAppExternalRootPath();
    if (writableRoot.empty())
        writableRoot = "/mnt/sdcard/";
    if (!writableRoot.ends_with('/'))
        writableRoot += '/';
    const std::string folder = "Android/data/" + applicationName + "/";
    operatePath = writableRoot + folder;

    systemOrgSearchPath = Files::get().searchPaths();
    SearchPaths paths = packagePaths();
    paths.insert(paths.begin(), {getInstallPath() + pAdditionalResourcePath + applicationName, getInstallPath()});
    Files::get().setSearchPaths(std::move(paths));

    if (!applicationName.empty()) {
        Log::setLogFix(applicationName + "_", ".log");
        if (Kelm::NetLog::exists())
            Kelm::NetLog::getInstance().config(applicationName, "", "");
    }
    isStorageWritable =
        Storage::createDirectoriesForFile(writableRoot, folder) && access(operatePath.c_str(), W_OK) == 0;
    Log::setFileAbsolutePath(operatePath);
    for (int status = 0; status < 3; ++status)
        Log::setLogLevel(status, Kelm::WARN_LOG_LEVEL);
}

// What this release of the application is, by its package and its host.
bool LaunchInitialManager::readPackage() {
    const SearchPathsForNow onlyPackage(packagePaths());
    if (!loadLoginConfig(true, true)) {
        Log::log_f(Kelm::OFF_LOG_LEVEL, "Deep load \"login.conf\" Failed!");
        return false;
    }
    packaged = getLoginInfo();
    configureLogs();
    askHost();
    return true;
}

// Whether that release is installed, whole and with its patches. What is of another one goes.
void LaunchInitialManager::findInstallation() {
    loadLoginConfig(false, false); // the installed copy, if there is one
    const DirectPatchListConfig& installed = getLoginInfo();
    const bool isSame = installed.gameBinaryVersion == packaged.gameBinaryVersion &&
                        installed.specialCustomCode == packaged.specialCustomCode;
    if (isSame)
        installedVersion = Store::get().text(installedVersionKey);
    const bool isInstalled = !installedVersion.empty() && installedVersion == binaryReleaseVersion;
    if (!isInstalled && !isStorageWritable)
        return; // a card may be missing for one start, or read-only: what the store knows of it stays true
    configureManagers();
    if (!isInstalled) {
        PatchAsynManager& patches = PatchAsynManager::getGlobalManager();
        patches.deletePatch();
        patches.loadLastPatch();
        forgetInstallation();
        putAside(getInstallPath());
    }
    if (!loadLoginConfig(false, false)) // now the patched copy, if there is one
        installedVersion.clear();
    if (isNeedInitial())
        Log::log_f(Kelm::OFF_LOG_LEVEL, "Need Initial From %s to %s(%s)", installedVersion.c_str(),
                   targetVersion.c_str(), binaryReleaseVersion.c_str());
}

void LaunchInitialManager::configureLogs() const {
    for (int status = 0; status < 3; ++status)
        Log::setLogLevel(status, std::min(Log::getLogLevel(status), int(packaged.forceLogLevel)));
    if (!packaged.logPath.empty() && Storage::createDirectoriesForFile(operatePath, packaged.logPath + "/"))
        Log::setFileAbsolutePath(operatePath + packaged.logPath);
    std::error_code ignored; // scripts find files of relative names beside the logs
    std::filesystem::current_path(Log::getFileAbsolutePath(), ignored);
}

void LaunchInitialManager::askHost() {
    Host& host = Host::get();
    binaryReleaseVersion = packaged.gameBinaryVersion;
    if (binaryReleaseVersion.empty())
        binaryReleaseVersion = host.getAppPackageVersion();
    targetVersion = binaryReleaseVersion.empty() ? "<Initial>" : binaryReleaseVersion;
    specialDeviceModel = host.getAppDeviceModel();
    loginSignValidateMode = host.getAppLoginSignValidateMode();
    userCenterMenus.clear();
    parseListToMap(host.getAppUserCenterKeyContentList(), userCenterMenus);
}

void LaunchInitialManager::configureManagers() const {
    PatchAsynManager& patches = PatchAsynManager::getGlobalManager();
    patches.setBasicPathList(Files::get().searchPaths());
    SectionOrders orders{applicationName};
    if (!packaged.patchPriorSection.empty())
        orders.insert(orders.begin(), packaged.patchPriorSection);
    patches.setConfigSectionOrders(std::move(orders));
    patches.initialConfig("", operatePath + "patch/", "");
    patches.loadLastPatch();
    DataPackageManager::getGlobalManager().initialConfig("", operatePath + "package/");
    DownloadStorageManager::getGlobalManager().initialConfig(operatePath + "download/");
}

// The launch screens need these tables before all tables are loaded.
void LaunchInitialManager::preloadStorageConfig() {
    const SearchPathsForNow paths(isNeedInitial() ? packagePaths() : Files::get().searchPaths());
    const int level = Log::getLogLevel(0);
    Log::setLogLevel(0, Kelm::OFF_LOG_LEVEL);
    GlobalConfigInfoReader::getInstance().extendedInitial(true);
    LanguageConfigInfoReader::getInstance().extendedInitial(true);
    StringTableInfoReader::getInstance().extendedInitial(true);
    ClientShowInfoReader::getInstance().extendedInitial(true);
    UIFontInfoReader::getInstance().extendedInitial(true);
    UIStyleInfoReader::getInstance().extendedInitial(true);
    Log::setLogLevel(0, level);
    if (const auto global = GlobalConfigInfoReader::getInstance().getItem(1))
        uncompressExclusions.assign(global->custom.scriptLists[0].begin(), global->custom.scriptLists[0].end());
}

LaunchInitialManager::SearchPaths LaunchInitialManager::packagePaths() const {
    SearchPaths paths = systemOrgSearchPath;
    appendBaseResourceSearchPath(paths);
    return paths;
}

void LaunchInitialManager::appendPackageResoursePath(SearchPaths& list) const {
    if (!applicationName.empty())
        list.insert(list.begin(), Kelm::joinRelativePath(baseResourcePath, pAdditionalResourcePath + applicationName));
}

void LaunchInitialManager::appendBaseResourceSearchPath(SearchPaths& list) const {
    if (!baseResourcePath.empty())
        list.insert(list.begin(), baseResourcePath);
    appendPackageResoursePath(list);
}

// --- Installation

class LaunchInitialManager::Installation : public UncompressProgressCallback {
public:
    Installation(Worker<ProgressDetail>& worker, const std::string& version, const std::vector<std::string>& exclusions)
        : worker(worker),
          version(version),
          exclusions(exclusions) {}

    std::optional<std::string> checkFilterUncompressPath(const std::string& entry) override {
        if (!entry.starts_with(packagePrefix))
            return {};
        std::string path = entry.substr(packagePrefix.size());
        const bool isExcluded =
            std::ranges::any_of(exclusions, [&](const std::string& prefix) { return path.starts_with(prefix); });
        return isExcluded ? std::optional<std::string>() : std::move(path);
    }
    bool onCurrentUncompressProgressRatio(double ratio, std::string_view) override {
        worker.showRatio(ratio);
        return worker.checkContinue();
    }
    bool onUncompressProgressPhaseBeginAnalyse(const std::string&) override {
        show("install_analyse", 0, version);
        return worker.checkContinue();
    }
    bool onUncompressProgressPhaseSpreadFile(const std::string& path) override {
        std::string name;
        Storage::splitPathDirectory(path, name);
        show("install_writting", 0, name);
        return worker.checkContinue();
    }

    void show(const char* code, double ratio, const std::string& extra) {
        worker.show({.code = code, .ratio = ratio, .extra = extra});
    }

private:
    Worker<ProgressDetail>& worker;
    const std::string& version;
    const std::vector<std::string>& exclusions;
};

bool LaunchInitialManager::startAsynInitial() {
    if (state != prepared || worker.isActive())
        return false;
    PatchAsynManager& patches = PatchAsynManager::getGlobalManager();
    if (!isStorageWritable && (isNeedInitial() || !patches.isInPlace())) {
        failStorage();
        return true;
    }
    worker.show({.code = "install_launch", .extra = binaryReleaseVersion});
    if (binaryReleaseVersion.empty()) {
        worker.fail("install_failcode", -500001);
        return true;
    }
    DataPackageManager::getGlobalManager().trySourcePackageVerify();
    if (!isNeedInitial()) {
        patches.putInPlace();
        return true;
    }
    patches.deletePatch();
    forgetInstallation();
    return worker.start(
        [this, package = Files::get().packagePath(), version = targetVersion] { install(package, version); });
}

// From here on the installed files count for nothing, whatever happens to them.
void LaunchInitialManager::forgetInstallation() {
    Store& store = Store::get();
    store.set(installedVersionKey, "");
    store.flush();
    Files::forgetLookups();
}

void LaunchInitialManager::install(const std::string& package, const std::string& version) {
    Installation installation(worker, version, uncompressExclusions);
    const std::string folder = getInstallPath();
    putAside(folder);
    deleteOutdated(); // first: there may be no room for both
    if (!Storage::createDirectoriesForFile(writableRoot, folder.substr(writableRoot.size()))) {
        failStorage();
    } else if (const UncompressResult result = Storage::uncompress(package, folder, installation, 0)) {
        const bool isStorage = result == UNCOMPRESS_NO_FOLDER || result == UNCOMPRESS_CANT_WRITE;
        worker.fail(isStorage ? "install_failstorage" : "install_failcode", -(50 + int(result)));
    } else {
        installation.show("install_complete", 1, version);
    }
    worker.pause(launchTimes().installLinger);
}

void LaunchInitialManager::failStorage() {
    worker.show({.code = "install_storage", .extra = getInstallPath()});
    worker.fail("install_failstorage", -9);
}

bool LaunchInitialManager::isInitialing() const {
    return state == prepared && (worker.isActive() || PatchAsynManager::getGlobalManager().isPatching() ||
                                 DataPackageManager::getGlobalManager().isProgressActiving());
}

void LaunchInitialManager::stroageCurrentProgess(ProgressDetail& progress) const {
    progress = worker.snapshot();
    const PatchAsynManager& patches = PatchAsynManager::getGlobalManager();
    if (state != prepared || !patches.isPatching())
        return;
    PatchAsynManager::ProgressDetail patch;
    patches.stroageCurrentProgess(patch);
    progress = {patch.code, patch.ratio, patch.extra, ""};
}

bool LaunchInitialManager::applyInitial() {
    if (!isPreparedForInitial())
        return false;
    if (getLastError())
        return true;
    Files::forgetLookups();
    if (installedVersion != targetVersion) {
        installedVersion = targetVersion;
        Store& store = Store::get();
        store.set(installedVersionKey, installedVersion);
        store.flush();
    }
    if (PatchAsynManager& patches = PatchAsynManager::getGlobalManager(); patches.isPatchChanged())
        patches.applyPatch(); // the last start was interrupted before that
    state = applied;
    startDeleting();
    return true;
}

// --- Outdated folders

// The first one becomes the folder of the others: a full storage has no room for a new one.
void LaunchInitialManager::putAside(const std::string& folder) const {
    Kelm::FILE_ENTRY_STAT there;
    if (!Kelm::statEntryOfPath(folder, there))
        return;
    std::string place = outdatedPath();
    for (int number = 0; std::rename(folder.c_str(), place.c_str()) != 0; ++number) {
        if (errno != ENOTEMPTY && errno != EEXIST) { // else the place is taken
            Storage::removeDirectory(folder);
            return;
        }
        place = outdatedPath() + std::to_string(number);
    }
}

void LaunchInitialManager::startDeleting() {
    if (state == applied)
        worker.start([this] { deleteOutdated(); });
}

void LaunchInitialManager::deleteOutdated() {
    for (const std::string& file : Kelm::listFileNames(outdatedPath(), true)) {
        if (!worker.checkContinue())
            return; // the next start goes on
        Storage::removeFile(outdatedPath() + file);
    }
    Storage::removeDirectory(outdatedPath());
}

// --- Texts

void LaunchInitialManager::parseKeySourceToMap(std::string_view text, std::string_view pairSeparators,
                                               std::string_view keyValueSeparators,
                                               std::map<std::string, std::string>& map) {
    while (!text.empty()) {
        const std::size_t end = std::min(text.find_first_of(pairSeparators), text.size());
        std::string_view piece = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        piece.remove_prefix(std::min(piece.find_first_not_of(keyValueSeparators), piece.size()));
        if (piece.empty())
            continue;
        const std::size_t separator = std::min(piece.find_first_of(keyValueSeparators), piece.size());
        const std::string_view key = piece.substr(0, separator);
        const std::string_view value = piece.substr(std::min(separator + 1, piece.size()));
        map.insert_or_assign(std::string(key), std::string(value.empty() ? key : value));
    }
}

void LaunchInitialManager::parseListToMap(std::string_view text, std::map<std::string, std::string>& map) {
    if (text.size() < 1024)
        parseKeySourceToMap(text, "|", ":", map);
}
