// What scripts see of the launch, and how they steer it: patches, data packages and downloads.
#include "framework/text/text.h"
#include "launch/launch_managers.h"
#include "launch/login_config.h"
#include "launch/shown_progress.h"
#include "scriptapi/functions.h"
#include "ui/manager/ui_manager.h"

using Texts = std::vector<std::string>;

namespace {

PatchAsynManager& patches() { return launchManagers().patches; }
DataPackageManager& packages() { return launchManagers().packages; }
DownloadStorageManager& downloads() { return launchManagers().downloads; }

// Progress

constexpr u32 heldByScripts = 1; // a bit of the blocking masks

bool r_GetPatchProgressIsBlocked() {
    return patches().isPatching() && (patches().getCurrentBlockingMask() & heldByScripts);
}
bool r_GetDataPackageProgressIsBlocked() {
    return packages().isProgressActiving() && (packages().getCurrentBlockingMask() & heldByScripts);
}
bool r_GetDownloadStorageProgressIsBlocked() {
    return downloads().isProgressActiving() && (downloads().getCurrentBlockingMask() & heldByScripts);
}

void r_PatchHoldOnNextPhase(bool hold) { patches().modifyCurrentBlockingMask(heldByScripts, hold); }
void r_DataPackageHoldOnNextPhase(bool hold) { packages().modifyCurrentBlockingMask(heldByScripts, hold); }
void r_DownloadStorageHoldOnNextPhase(bool hold) { downloads().modifyCurrentBlockingMask(heldByScripts, hold); }

int phaseOr(u32 phase, int whenNone) { return phase ? int(phase) : whenNone; }
int r_GetPatchProgressPhase() { return phaseOr(shownProgress.patch.phase, PATCH_FINISHED); }
int r_GetDataPackageProgressPhase() { return phaseOr(shownProgress.dataPackage.phase, 2); }
int r_GetDownloadStorageProgressPhase() { return phaseOr(shownProgress.download.phase, 2); }

std::string textAt(const Texts& texts, int index) {
    return index >= 0 && index < int(texts.size()) ? texts[std::size_t(index)] : "";
}

// What all three have: label, failure, status, ratio and error code.
template<class Progress> Texts statusTexts(const Progress& progress, int error) {
    return {gengerateProgressShowString(progress.code, progress.ratio, progress.extra),
            error ? gengeratePatchReportString(progress.report, error, progress.extra) : "", progress.status,
            std::to_string(progress.ratio), std::to_string(error)};
}
std::string r_GetPatchProgressStatusDesc(int kind) {
    Texts texts = statusTexts(shownProgress.patch, patches().getLastError());
    texts.push_back(shownProgress.patch.extra);
    return textAt(texts, kind);
}
// These two keep their error until the next task, but have nothing more to say of it once they rest.
template<class Manager, class Progress> Texts taskTexts(const Manager& manager, const Progress& progress) {
    return statusTexts(progress, progress.phase ? manager.getLastError() : 0);
}
std::string r_GetDataPackageProgressStatusDesc(int kind) {
    Texts texts = taskTexts(packages(), shownProgress.dataPackage);
    texts.insert(texts.begin(), shownProgress.dataPackage.target);
    texts.push_back(shownProgress.dataPackage.extra);
    return textAt(texts, kind);
}
std::string r_GetDownloadStorageProgressStatusDesc(int kind) {
    Texts texts = taskTexts(downloads(), shownProgress.download);
    texts.insert(texts.end(), {shownProgress.download.entry.fileName, shownProgress.download.entry.url});
    return textAt(texts, kind);
}

// Data packages

void r_DataPackageCheckGroupList(std::string group, std::string url) { packages().loadPackageListOfGroup(group, url); }
void r_DataPackageForceUpdateEntry(std::string entry, bool queue) {
    queue ? packages().forceUpdatePackageIfExist(entry, false) : packages().canncelUpdatePackageFromQueue(entry);
}
void r_DataPackageRemoveLocal(std::string entry) { packages().removeLocalEntryPackage(entry); }

template<class Value> Texts keysOf(const std::map<std::string, Value>& map) {
    Texts keys;
    for (const auto& [key, value] : map)
        keys.push_back(key);
    return keys;
}

Texts r_GetDataPackageQueueUpdateList() {
    MutexAutoLocker locker;
    const auto& queue = packages().lockForReadQueueTask(locker);
    return {queue.begin(), queue.end()};
}
Texts r_GetDataPackageLocalEntryList() {
    MutexAutoLocker locker;
    return keysOf(packages().lockForReadLocalEntry(locker));
}

// Null: none; else there as long as the locker lives. A copy would bring thousands of files along.
const PackageVerifyStatus* findInstalled(const std::string& name, MutexAutoLocker& locker) {
    const auto& entries = packages().lockForReadLocalEntry(locker);
    const auto found = entries.find(name);
    return found == entries.end() ? nullptr : &found->second;
}
std::optional<RemotePackageEntryBrief> findOffered(const std::string& name) {
    MutexAutoLocker locker;
    const auto& entries = packages().lockForReadRemoteEntry(locker);
    const auto found = entries.find(name);
    return found == entries.end() ? std::nullopt : std::optional(found->second);
}

Texts r_GetDataPackageLocalEntryFiles(std::string entry) {
    MutexAutoLocker locker;
    const PackageVerifyStatus* installed = findInstalled(entry, locker);
    return installed ? keysOf(installed->files) : Texts();
}

Texts r_GetDataPackageGroupEntryList(std::string group) { // "": of all groups
    MutexAutoLocker locker;
    if (!group.empty() && !packages().lockForReadGroupList(locker).contains(group))
        return {};
    locker.relock(nullptr);
    Texts names;
    for (const auto& [name, offered] : packages().lockForReadRemoteEntry(locker))
        if (group.empty() || offered.entry.groupName == group)
            names.push_back(name);
    return names;
}

std::string r_GetDataPackageLocalEntryDesc(std::string entry, int index) {
    MutexAutoLocker locker;
    const PackageVerifyStatus* installed = findInstalled(entry, locker);
    if (!installed)
        return "";
    return index == 51 ? installed->error : installed->entry.getText(index);
}

std::string r_GetDataPackageRemoteEntryDesc(std::string entry, int index) {
    const auto offered = findOffered(entry);
    if (!offered)
        return "";
    if (index == 101)
        return std::to_string(offered->size);
    if (index == 102)
        return PatchAsynManager::generateSizeString(offered->size);
    return offered->entry.getText(index);
}

std::string r_GetDataPackageLocalFileStatus(std::string entry, std::string file, int kind) {
    MutexAutoLocker locker;
    const PackageVerifyStatus* installed = findInstalled(entry, locker);
    if (!installed || !installed->files.contains(file))
        return "";
    if (kind == 0)
        return entry.substr(entry.rfind('/') + 1);
    return kind == 1 ? Wrap::digestText(installed->files.at(file)) : "";
}

int r_GetDataPackageEntryUpdateStatus(std::string entry) {
    enum { upToDate, unknown, toUpdate, damaged };
    const auto offered = findOffered(entry);
    MutexAutoLocker locker;
    const PackageVerifyStatus* installed = findInstalled(entry, locker);
    if (installed && !installed->error.empty())
        return damaged;
    if (!offered)
        return unknown;
    return installed && DataPackageManager::compareForUpToDate(installed->entry, offered->entry) ? upToDate : toUpdate;
}

// Downloads

void r_DownloadStorageForceDownloadEntry(std::string file, std::string url, bool queue) {
    queue ? downloads().forceDownloadFileForQueue(file, url) : downloads().canncelDownloadFileFromQueue(file);
}

Texts r_GetDownloadStorageQueueUpdateList(int kind) {
    MutexAutoLocker locker;
    Texts texts;
    for (const auto& entry : downloads().lockForReadQueueTask(locker))
        texts.push_back(kind == 1 ? entry.url : entry.fileName);
    return texts;
}

// Versions and settings

std::string r_GetSystemVersionCode() {
    return launchManagers().installer.getBinaryReleaseVersion() + "." + patches().getRecordedPatchVersion();
}
std::string r_GetExpectVersionCode() {
    return patches().getUpdateExpectBinaryVerion() + "." + patches().getExpectedPatchVersion();
}
bool r_GetPatchIsInExamineMode() { return patches().isInExamineMode(); }
std::string r_GetSystemBulletin() { return patches().getBulletinContent(); }
std::string r_GetHomePageUrl() { return patches().getHomePageUrl(); }
std::string r_GetUpdateApplicationUrl() { return patches().getUpdateApplicationUrl(); }
std::string r_GetUserCenterUrl() { return getLoginInfo().userCenterUrl; }

std::string r_GetPackageSepcialCustomCode() {
    const std::string &code = getLoginInfo().specialCustomCode, extension = patches().getSpecialCustomExtend();
    return code + (code.empty() || extension.empty() ? "" : "|") + extension;
}

void r_TakeOverPatchUI(bool on) { shownProgress.takeoverPatchProgress = on; }

// Where the game looks for its files. Pictures that it has loaded already may lie elsewhere now.
void r_SetPriorResourcePath(std::string path) {
    patches().changePriorSearchList({path});
    UIManager::forgetFiles();
}
void r_SetForceStorgeSearchList(Texts paths) {
    patches().changeForceStorgeSearchList(paths);
    UIManager::forgetFiles();
}
void r_SetExternStorgeSearchList(Texts paths) {
    patches().changeExternStorgeSearchList(paths);
    UIManager::forgetFiles();
}

}

const ScriptTable progressFunctions{
    spaces(0, 4, 10),
    {
        SCRIPT_FN(GetPatchProgressPhase),
        SCRIPT_FN(GetPatchProgressIsBlocked),
        SCRIPT_FN(PatchHoldOnNextPhase),
        SCRIPT_FN(GetPatchProgressStatusDesc),
        SCRIPT_FN(GetDataPackageProgressPhase),
        SCRIPT_FN(GetDataPackageProgressIsBlocked),
        SCRIPT_FN(DataPackageHoldOnNextPhase),
        SCRIPT_FN(GetDataPackageProgressStatusDesc),
        SCRIPT_FN(GetDownloadStorageProgressPhase),
        SCRIPT_FN(GetDownloadStorageProgressIsBlocked),
        SCRIPT_FN(DownloadStorageHoldOnNextPhase),
        SCRIPT_FN(GetDownloadStorageProgressStatusDesc),

        SCRIPT_FN(DataPackageCheckGroupList),
        SCRIPT_FN(DataPackageForceUpdateEntry),
        SCRIPT_FN(DataPackageRemoveLocal),
        SCRIPT_FN(GetDataPackageQueueUpdateList),
        SCRIPT_FN(GetDataPackageLocalEntryList),
        SCRIPT_FN(GetDataPackageLocalEntryFiles),
        SCRIPT_FN(GetDataPackageGroupEntryList),
        SCRIPT_FN(GetDataPackageLocalEntryDesc),
        SCRIPT_FN(GetDataPackageRemoteEntryDesc),
        SCRIPT_FN(GetDataPackageLocalFileStatus),
        SCRIPT_FN(GetDataPackageEntryUpdateStatus),
        SCRIPT_FN(DownloadStorageForceDownloadEntry),
        SCRIPT_FN(GetDownloadStorageQueueUpdateList),
    },
};

const ScriptTable versionFunctions{
    everySpace,
    {
        SCRIPT_FN(GetSystemVersionCode),
        SCRIPT_FN(GetExpectVersionCode),
        SCRIPT_FN(GetPatchIsInExamineMode),
        SCRIPT_FN(GetSystemBulletin),
        SCRIPT_FN(GetHomePageUrl),
        SCRIPT_FN(GetUpdateApplicationUrl),
        SCRIPT_FN(GetUserCenterUrl),
        SCRIPT_FN(GetPackageSepcialCustomCode),
        SCRIPT_FN(TakeOverPatchUI),
        SCRIPT_FN(SetPriorResourcePath),
        SCRIPT_FN(SetForceStorgeSearchList),
        SCRIPT_FN(SetExternStorgeSearchList),
    },
};
