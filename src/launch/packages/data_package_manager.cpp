#include "launch/packages/data_package_manager.h"

#include "engine/files/files.h"
#include "framework/durable.h"
#include "framework/files.h"
#include "launch/downloaded_configs.h"
#include "launch/transfer/verify_records.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <climits>
#include <cstdio>
#include <set>
#include <unistd.h>
#include <vector>

using Storage = StroageOperateProgress;

static constexpr const char* groupCourse = "datapack_group_course";
static constexpr const char* entryCourse = "datapack_entry_course";

// Archives, briefs, records and what is being unpacked lie at the top of the folder.
static bool isOwnFile(std::string_view path) {
    const std::string_view top = path.substr(0, path.find('/'));
    return std::ranges::any_of(std::array{".zip", ".pcv", ".pcv.new", ".dtmpbrief", ".dtmpbrief.new", ".unpacked"},
                               [&](const char* ending) { return top.ends_with(ending); });
}

// A place is a path below the package folder. That of a folder ends with "/".
using Places = std::vector<std::string>;

static Places placesDownTo(const std::string& targetPath) {
    Places places;
    for (std::size_t end = 0; (end = targetPath.find('/', end)) != std::string::npos;)
        places.push_back(targetPath.substr(0, ++end));
    return places;
}

static void addPlacesOfContent(const std::string& source, const std::string& target, Places& places) {
    for (const auto& [isFile, name] : Kelm::listEntriesInDirectory(source, Kelm::LIST_BOTH)) {
        places.push_back(target + name + (isFile ? "" : "/"));
        if (!isFile)
            addPlacesOfContent(source + name + "/", target + name + "/", places);
    }
}

// Folders are shared. But none may replace an owned file, and no file a folder that holds one.
static bool isTaken(const std::string& place, const std::map<std::string, std::string>& owners) {
    if (isOwnFile(place))
        return true;
    if (place.ends_with('/'))
        return owners.contains(place.substr(0, place.size() - 1));
    const auto below = owners.lower_bound(place + "/");
    return owners.contains(place) || (below != owners.end() && below->first.starts_with(place + "/"));
}

// Whether the storage will take it, once the way is clear.
static bool isWritable(const std::string& path) {
    const bool isFolder = path.ends_with('/');
    std::string name;
    Storage::splitPathDirectory(path.substr(0, path.size() - isFolder), name);
    return name.size() <= NAME_MAX &&
           (access(path.c_str(), isFolder ? W_OK : F_OK) == 0 || errno == ENOENT || errno == ENOTDIR);
}

// Whoever wrote it, a record names only files that an entry may have.
static bool loadRecord(const std::string& path, const std::string& name, PackageVerifyStatus& status) {
    PackageVerifyStatus read;
    if (!loadVerifyRecord(path, read) || read.entry.entryName != name || !read.entry.confine())
        return false;
    for (const auto& [file, digest] : std::exchange(read.files, {})) {
        const auto inner = Kelm::innerPath(file);
        if (!inner || isOwnFile(read.entry.targetPath + *inner))
            return false;
        read.files[*inner] = digest;
    }
    status = std::move(read);
    return true;
}

bool DataPackageManager::initialConfig(const std::string&, const std::string& packageFolder) {
    if (worker.isActive())
        return false;
    folder = packageFolder;
    return true;
}

// --- Queues

bool DataPackageManager::loadPackageListOfGroup(const std::string& name, const std::string& url) {
    if (!appendPackageGroup(name, url))
        return false;
    {
        const std::lock_guard lock(worker.getMutex());
        if (std::ranges::find(groupQueue, name) == groupQueue.end())
            groupQueue.push_back(name);
    }
    tryDriveNextProgress();
    return true;
}

bool DataPackageManager::forceUpdatePackageIfExist(const std::string& name, bool force) {
    {
        const std::lock_guard lock(worker.getMutex());
        const auto queued = std::ranges::find(entryQueue, name);
        if (queued == entryQueue.end())
            entryQueue.insert(force ? entryQueue.begin() : entryQueue.end(), name);
        else if (force)
            entryQueue.splice(entryQueue.begin(), entryQueue, queued);
    }
    tryDriveNextProgress();
    return true;
}

bool DataPackageManager::canncelUpdatePackageFromQueue(const std::string& name) {
    {
        const std::lock_guard lock(worker.getMutex());
        entryQueue.remove(name);
    }
    tryDriveNextProgress();
    return true;
}

bool DataPackageManager::forceClearAllPackageUpdateQueue() {
    {
        const std::lock_guard lock(worker.getMutex());
        entryQueue.clear();
    }
    tryDriveNextProgress();
    return true;
}

void DataPackageManager::tryDriveNextProgress() {
    worker.start([this] { runNext(); }, [this] { return !groupQueue.empty() || !entryQueue.empty(); });
}

bool DataPackageManager::tryLockForProgressing() {
    if (!worker.take())
        return false;
    worker.setHolds({});
    silentHosts.clear();
    return true;
}

void DataPackageManager::unlockForProgressing() {
    worker.release();
    tryDriveNextProgress();
}

// --- Lists

const std::list<std::string>& DataPackageManager::lockForReadQueueTask(MutexAutoLocker& locker) const {
    locker.relock(&worker.getMutex());
    return entryQueue;
}
const std::map<std::string, DataPackageManager::PackageGroupBrief>&
DataPackageManager::lockForReadGroupList(MutexAutoLocker& locker) const {
    locker.relock(&worker.getMutex());
    return groups;
}
const std::map<std::string, RemotePackageEntryBrief>&
DataPackageManager::lockForReadRemoteEntry(MutexAutoLocker& locker) const {
    locker.relock(&worker.getMutex());
    return catalogue;
}
const std::map<std::string, PackageVerifyStatus>&
DataPackageManager::lockForReadLocalEntry(MutexAutoLocker& locker) const {
    locker.relock(&worker.getMutex());
    return installed;
}

bool DataPackageManager::compareForUpToDate(const PackageListEntry& installed, const PackageListEntry& remote) {
    return !installed.entryName.empty() && installed.entryName == remote.entryName &&
           installed.groupName == remote.groupName && installed.packageVersion == remote.packageVersion &&
           installed.targetPath == remote.targetPath &&
           (installed.packageMD5 == remote.packageMD5 || remote.packageMD5.empty());
}

// --- Tasks

bool DataPackageManager::fail(const char* report, int error) {
    worker.fail(report, error);
    return false;
}

void DataPackageManager::show(Phase phase, const std::string& target, const char* code, const std::string& extra) {
    worker.show({.phase = phase, .target = target, .code = code, .extra = extra});
}

void DataPackageManager::runNext() {
    std::string group, entry;
    {
        const std::lock_guard lock(worker.getMutex());
        if (!groupQueue.empty()) {
            group = groupQueue.front();
            groupQueue.pop_front();
        } else if (!entryQueue.empty()) {
            busyEntry = entry = entryQueue.front();
            entryQueue.pop_front();
        } else { // cancelled meanwhile
            return;
        }
    }
    ++progressSerial; // the frame thread releases holds only while the serial is new to it
    worker.setHolds(~0u);
    silentHosts.clear();
    if (!group.empty()) {
        refreshGroup(group);
        return;
    }
    installEntry(entry);
    const std::lock_guard lock(worker.getMutex());
    busyEntry.clear();
}

void DataPackageManager::refreshGroup(const std::string& name) {
    std::optional<PackageGroupBrief> group;
    {
        const std::lock_guard lock(worker.getMutex());
        if (const auto found = groups.find(name); found != groups.end())
            group = found->second;
    }
    if (!group) {
        show(groupDone, name, groupCourse);
        fail("packerr_group_notexist", -3);
        worker.waitAt(groupDone);
        return;
    }
    if (!group->lastUpdate || Clock::now() - *group->lastUpdate > launchTimes().groupFresh) {
        verifySourcePackages();
        if (worker.checkContinue())
            updatePackageList(name, group->listUrl);
    }
    show(groupDone, name, groupCourse);
    worker.waitAt(groupDone);
}

void DataPackageManager::installEntry(const std::string& name) {
    std::optional<PackageListEntry> entry;
    {
        const std::lock_guard lock(worker.getMutex());
        if (const auto found = catalogue.find(name); found != catalogue.end())
            entry = found->second.entry;
    }
    if (!entry) {
        show(entryDone, name, entryCourse);
        fail("packerr_entry_notexist", -3);
    } else {
        if (downloadPackageEntry(*entry))
            uncompressPackageEntry(*entry);
        show(entryDone, name, entryCourse, entry->packageVersion);
    }
    worker.waitAt(entryDone);
}

// --- Catalogues

bool DataPackageManager::appendPackageGroup(const std::string& name, const std::string& url) {
    const std::lock_guard lock(worker.getMutex());
    return groups.try_emplace(name, PackageGroupBrief{url, name, {}}).first->second.listUrl == url;
}

std::optional<DataPackageManager::Clock::duration> DataPackageManager::getGroupAge(const std::string& name) const {
    const std::lock_guard lock(worker.getMutex());
    const auto group = groups.find(name);
    if (group == groups.end() || !group->second.lastUpdate)
        return {};
    return Clock::now() - *group->second.lastUpdate;
}

void DataPackageManager::dicardPackageList(const std::string& name) {
    const std::lock_guard lock(worker.getMutex());
    catalogue.clear();
    groups.erase(name);
}

bool DataPackageManager::updatePackageList(const std::string& name, const std::string& url) {
    if (!appendPackageGroup(name, url))
        return fail("packerr_group_failcode", -5);
    PageContentDownloader page(http, context, launchTimes().catalogueWindow);
    std::string text;
    if (!page.progressDownload(url, text) || (page.getLastUrlResponse() != 200 && page.getLastUrlResponse() != 206))
        return fail("packerr_group_download", -6);
    std::map<std::string, PackageListEntry> entries;
    if (!loadDataPackageList(text, name, entries))
        return fail("packerr_group_failcode", -7);

    std::map<std::string, RemotePackageEntryBrief> before, after;
    {
        const std::lock_guard lock(worker.getMutex());
        before = catalogue;
    }
    FileIncreaseDownloader sizes(http, context, launchTimes().fileWindow);
    for (const auto& [entryName, entry] : entries) {
        RemotePackageEntryBrief brief{entry};
        if (const auto old = before.find(entryName);
            old != before.end() && old->second.entry.packageUrl == entry.packageUrl &&
            old->second.entry.groupName == entry.groupName && old->second.entry.packageMD5 == entry.packageMD5)
            brief.size = old->second.size;
        const std::string& url = entry.packageUrl;
        const std::string host = url.substr(0, url.find('/', url.find("//") + 2));
        if (!silentHosts.contains(host)) {
            const i64 length = sizes.fetchFileLength(url);
            if (sizes.getLastCurlCode() != 0)
                silentHosts.insert(host);
            if (length >= 0)
                brief.size = u32(std::min<i64>(length, UINT32_MAX));
        }
        after[entryName] = std::move(brief);
    }

    const std::lock_guard lock(worker.getMutex());
    for (auto& [entryName, brief] : catalogue) {
        if (brief.entry.groupName != name)
            after.try_emplace(entryName, std::move(brief));
    }
    catalogue = std::move(after);
    if (const auto group = groups.find(name); group != groups.end())
        group->second.lastUpdate = Clock::now();
    return true;
}

// --- Installation

bool DataPackageManager::downloadPackageEntry(PackageListEntry& entry) {
    const std::string& name = entry.entryName;
    show(beforeDownload, name, entryCourse, entry.packageVersion);
    if (!Storage::createDirectory(folder))
        return fail("packerr_entry_failcode", -8);
    if (!worker.waitAt(beforeDownload))
        return false;

    show(downloading, name, entryCourse, entry.packageVersion);
    FileIncreaseDownloader downloader(http, context, launchTimes().fileWindow);
    if (!downloader.progressDownload(archivePath(name), briefPath(name), entry.packageUrl, entry.packageVersion)) {
        const int code = downloader.getLastCurlCode();
        const char* report = code == HttpTransfer::noHost       ? "packerr_network"
                             : code == HttpTransfer::writeError ? "packerr_entry_write"
                                                                : "packerr_entry_download";
        return fail(report, code ? code : -9);
    }
    if (entry.packageMD5.empty())
        entry.packageMD5 = downloader.getLastContentMD5();
    if (downloader.getLastContentMD5() != entry.packageMD5) {
        Storage::removeFile(briefPath(name)); // else the wrong file would count as whole for ever
        return fail("packerr_entry_check", -10);
    }
    return true;
}

bool DataPackageManager::uncompressPackageEntry(const PackageListEntry& entry) {
    const std::string& name = entry.entryName;
    show(extracted, name, entryCourse, entry.packageVersion);
    fileOwners = ownersBeside(name);
    installing = {.entry = entry};
    discardUnpacked(name);
    const UncompressResult result = Storage::uncompress(archivePath(name), unpackedPath(name), *this, 5);
    if (result != UNCOMPRESS_OK) {
        discardUnpacked(name);
        if (result == UNCOMPRESS_CANT_WRITE)
            return fail("packerr_entry_write", -59);
        if (result == UNCOMPRESS_STOPPED && worker.getError() == -2)
            return fail("packerr_entry_write", -2);
        Storage::removeFile(briefPath(name));
        return worker.getError() ? false : fail("packerr_entry_extract", -(int(result) + 50));
    }
    if (!writeVerifyRecord(unpackedRecordPath(name), installing)) {
        discardUnpacked(name);
        return fail("packerr_entry_write", -13);
    }
    const Outcome outcome = completeInstallation(name);
    if (outcome == Outcome::notWritten)
        return fail("packerr_entry_write", -13);
    Storage::removeFile(briefPath(name));
    return outcome == Outcome::placeTaken ? fail("packerr_entry_failcode", -12) : worker.waitAt(extracted);
}

// The record of the unpacked files is there, so they are whole. Nothing installed is touched before all
// of them are known to have a place. Every step may be repeated.
DataPackageManager::Outcome DataPackageManager::completeInstallation(const std::string& name) {
    PackageVerifyStatus status;
    bool moved = loadRecord(unpackedRecordPath(name), name, status);
    if (moved) {
        const std::string& target = status.entry.targetPath;
        Owners keep = ownersBeside(name);
        Places places = placesDownTo(target);
        addPlacesOfContent(unpackedPath(name), target, places);
        const bool taken = std::ranges::any_of(places, [&](const auto& place) { return isTaken(place, keep); });
        if (taken || !std::ranges::all_of(places, [&](const auto& place) { return isWritable(folder + place); })) {
            discardUnpacked(name);
            return taken ? Outcome::placeTaken : Outcome::notWritten;
        }

        for (const auto& [file, digest] : status.files)
            keep[target + file] = name;
        removeLocalEntry(name, keep); // first: where the storage ignores case, an old name may mean a new file
        for (const std::string& place : placesDownTo(target)) {
            Storage::makeWayFor(folder + place);
            Storage::createDirectory(folder + place);
        }
        moved = Storage::moveOver(unpackedPath(name), folder + target,
                                  [this](double ratio) { return onCurrentUncompressProgressRatio(ratio, {}); });
        engine::Files::forgetLookups();
        if (!moved && !worker.checkContinue())
            return Outcome::notWritten; // the next start goes on
    }
    if (!moved || std::rename(unpackedRecordPath(name).c_str(), recordPath(name).c_str()) != 0) {
        // Some files may be new and some old: the entry doesn't count as installed any more.
        Kelm::removeForGood(recordPath(name));
        discardUnpacked(name);
        const std::lock_guard lock(worker.getMutex());
        installed.erase(name);
        return Outcome::notWritten;
    }
    const std::lock_guard lock(worker.getMutex());
    installed[name] = std::move(status);
    return Outcome::installed;
}

void DataPackageManager::discardUnpacked(const std::string& name) const {
    Kelm::removeForGood(unpackedRecordPath(name)); // first: it says that the files are whole
    Storage::removeDirectory(unpackedPath(name));
}

void DataPackageManager::trySourcePackageVerify() {
    worker.start([this] { verifySourcePackages(); });
}

void DataPackageManager::verifySourcePackages() {
    static constexpr std::string_view suffix = ".pcv", unpackedSuffix = ".unpacked.pcv";
    std::vector<std::string> interrupted;
    for (const std::string& file : Kelm::listFileNames(folder)) {
        if (file.starts_with('.') && file.ends_with(unpackedSuffix)) {
            interrupted.push_back(file.substr(1, file.size() - 1 - unpackedSuffix.size()));
            continue;
        }
        if (file.size() <= suffix.size() || !file.ends_with(suffix))
            continue;
        const std::string name = file.substr(0, file.size() - suffix.size());
        {
            const std::lock_guard lock(worker.getMutex());
            if (installed.contains(name))
                continue;
        }
        PackageVerifyStatus status;
        if (!loadVerifyFromEntry(name, status))
            continue;
        const std::lock_guard lock(worker.getMutex());
        installed[name] = std::move(status);
    }
    for (const std::string& name : interrupted)
        completeInstallation(name);
}

DataPackageManager::Owners DataPackageManager::ownersBeside(const std::string& name) const {
    const std::lock_guard lock(worker.getMutex());
    Owners owners;
    for (const auto& [other, status] : installed) {
        if (other == name)
            continue;
        for (const auto& [file, digest] : status.files)
            owners[status.entry.targetPath + file] = other;
    }
    return owners;
}

bool DataPackageManager::onCurrentUncompressProgressRatio(double ratio, std::string_view bytes) {
    fileMD5.append(bytes);
    worker.showRatio(ratio);
    return worker.checkContinue();
}

bool DataPackageManager::onUncompressProgressPhaseSpreadFile(const std::string& path) {
    fileMD5.clear();
    std::string name;
    Storage::splitPathDirectory(path, name);
    const std::string& self = installing.entry.entryName;
    show(extracted, self, "datapack_entry_writting", name);
    if (isTaken(installing.entry.targetPath + path, fileOwners))
        return fail("packerr_entry_failcode", -12);
    return worker.checkContinue();
}

bool DataPackageManager::onUncompressProgressPhaseTerminateFile(const std::string& path) {
    fileMD5.calculateCurrent(installing.files[path]);
    return worker.checkContinue();
}

void DataPackageManager::onUncompressNameClash() {
    Storage::removeFile(briefPath(installing.entry.entryName)); // else a mended archive would never be fetched
}

// --- Removal

bool DataPackageManager::removeLocalEntryPackage(const std::string& name) {
    {
        const std::lock_guard lock(worker.getMutex());
        if (busyEntry == name)
            return false;
    }
    if (!PackageListEntry::isEntryName(name))
        return false;
    Storage::removeFile(archivePath(name));
    Storage::removeFile(briefPath(name));
    Kelm::removeForGood(recordPath(name));
    const bool isRemoved = removeLocalEntry(name, {});
    engine::Files::forgetLookups();
    return isRemoved;
}

// Its record stays: an interrupted installation needs it again.
bool DataPackageManager::removeLocalEntry(const std::string& name, const Owners& keep) {
    PackageVerifyStatus status;
    {
        const std::lock_guard lock(worker.getMutex());
        const auto found = installed.find(name);
        if (found == installed.end())
            return false;
        status = std::move(found->second);
        installed.erase(found);
    }
    std::list<std::string> files;
    for (const auto& [file, digest] : status.files) {
        if (std::string path = status.entry.targetPath + file; !keep.contains(path))
            files.push_back(std::move(path));
    }
    removeFileListAndEmptyDirectory(files);
    return true;
}

void DataPackageManager::removeFileListAndEmptyDirectory(const std::list<std::string>& files) const {
    std::set<std::string, std::greater<>> directories; // what is deeper comes first
    for (const std::string& file : files) {
        Storage::removeFile(folder + file);
        for (std::size_t slash = file.rfind('/'); slash != std::string::npos && slash > 0;
             slash = file.rfind('/', slash - 1))
            directories.insert(file.substr(0, slash));
    }
    for (const std::string& directory : directories)
        Kelm::removeDirectoryOfPath(folder + directory); // refused unless it is empty
}

// --- Records

bool DataPackageManager::writeVerifyForEntry(const std::string& name, const PackageVerifyStatus& status) const {
    return status.entry.entryName == name && writeVerifyRecord(recordPath(name), status);
}

bool DataPackageManager::loadVerifyFromEntry(const std::string& name, PackageVerifyStatus& status) const {
    return loadRecord(recordPath(name), name, status);
}
