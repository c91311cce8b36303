// The lasting side of the patch updater: what is installed, how a run's result gets there, and where
// the engine looks for resources.
#include "engine/files/files.h"
#include "engine/files/store.h"
#include "framework/durable.h"
#include "framework/files.h"
#include "launch/install/launch_initial_manager.h"
#include "launch/patch/patch_asyn_manager.h"

#include <algorithm>
#include <cstdio>

using engine::Store;
using Storage = StroageOperateProgress;

namespace {

constexpr const char* releaseKey = "patch-according-release";
constexpr const char* summaryKey = "patch-summary-version";
constexpr const char* activeKey = "patch-active-version";
constexpr const char* bulletinSerialKey = "patch-bulletin-serial";
constexpr const char* bulletinKey = "downloaded-bulletin-content";
constexpr const char* assembleCodeKey = "protocol-assemble-code";
constexpr const char* versionCodeKey = "downloaded-version-code";
// What the patch folder still has to become, if anything: "summary", the unpacked package and nothing
// else; "active", the same files under those of the unpacked package; "none", empty.
constexpr const char* unpackedKey = "patch-unpacked-package";

}

// --- Comparisons

std::string PatchAsynManager::versionText(const Versions& versions) {
    const auto& [summary, active] = versions;
    if (summary.empty() && active.empty())
        return "0.0";
    if (summary.empty())
        return active.find('.') == std::string::npos ? "0." + active : active;
    if (active.empty())
        return summary.find('.') == std::string::npos ? summary + ".0" : summary;
    return summary + "." + active;
}

bool PatchAsynManager::isVersionChanged(const Found& now) const {
    return recorded.release != now.release || recorded.versions != now.current;
}

bool PatchAsynManager::isPatchChanged(const Found& now) const {
    return isVersionChanged(now) && (now.current != Versions{} || recorded.release == now.release);
}

bool PatchAsynManager::isSystemReleaseChanged(const Found& now) const {
    const std::string own = installer.getBinaryReleaseVersion();
    const std::string& newest = now.center.updateReleaseVer;
    return now.release != own || (!newest.empty() && newest != own && !now.compatibleReleases.contains(own));
}

bool PatchAsynManager::isPrgoressSummary(const Found& now) const {
    return now.current.summary != recorded.versions.summary && !now.current.summary.empty();
}

bool PatchAsynManager::isBulletinNeedUpdate(const Found& now) const {
    return now.bulletinSerial != recorded.bulletinSerial || now.bulletinSerial == "<always>";
}

bool PatchAsynManager::isDefaultSummary() const { return found.current.summary == installer.getPresetSummaryVersion(); }

// --- Loading, applying, deleting

bool PatchAsynManager::loadLastPatch() {
    if (isPatching() || found.current != Versions{} || getLastError() || config.patchRoot.empty())
        return false;
    Store& store = Store::get();
    found.release = installer.getBinaryReleaseVersion();
    recorded = {.release = store.text(releaseKey),
                .versions = {store.text(summaryKey), store.text(activeKey)},
                .bulletinSerial = store.text(bulletinSerialKey),
                .assembleCode = store.text(assembleCodeKey)};
    found.bulletin = store.text(bulletinKey);
    if (recorded.release != found.release) {
        if (recorded.release.empty())
            resetProtocolAssemblies();
        else
            deletePatch();
        publishFound();
        return true;
    }
    found.current = recorded.versions;
    found.assembleCode = recorded.assembleCode;
    found.bulletinSerial = recorded.bulletinSerial;
    completeApply();
    setSearchPath();
    return true;
}

bool PatchAsynManager::applyPatch() {
    if (isPatching() || isSystemReleaseChanged(found))
        return false;
    Store& store = Store::get();
    if (isBulletinNeedUpdate(found)) {
        recorded.bulletinSerial = found.bulletinSerial;
        store.set(bulletinSerialKey, recorded.bulletinSerial);
        store.set(bulletinKey, found.bulletin);
        store.flush();
    }
    if (getLastError() == nothingToFetch) {
        // The server has taken a package back. Without this the player could never get past it.
        found.current = {found.current.summary.empty() ? "" : installer.getPresetSummaryVersion(), ""};
        recordFound();
        completeApply();
    } else if (getLastError()) {
        for (const auto version : {&Versions::summary, &Versions::active})
            if (found.current.*version != recorded.versions.*version)
                invalidate(version);
        store.flush();
    } else if (isVersionChanged(found) || recorded.assembleCode != found.assembleCode) {
        const bool isChanged = isPatchChanged(found);
        recordFound();
        if (completeApply()) {
            if (!Storage::removeFile(archivePath()) && isChanged)
                fail("patch_failcode", -4);
            Storage::removeFile(briefPath());
        }
    }
    setSearchPath();
    return true;
}

// Not a version that any server offers, so the next run fetches it again.
void PatchAsynManager::invalidate(std::string Versions::*version) {
    recorded.versions.*version = found.current.*version = "(invalid)" + found.current.*version;
    Store::get().set(version == &Versions::summary ? summaryKey : activeKey, recorded.versions.*version);
}

// One flush of the store makes the new package count. What the patch folder holds stays only under an
// incremental package for the same full one.
void PatchAsynManager::recordFound() {
    Store& store = Store::get();
    const bool isSameBase = found.release == recorded.release && found.current.summary == recorded.versions.summary;
    if (found.isUnpacked)
        store.set(unpackedKey, isSameBase ? "active" : "summary");
    else if (isVersionChanged(found))
        store.set(unpackedKey, "none");
    found.isUnpacked = false;
    store.set(assembleCodeKey, recorded.assembleCode = found.assembleCode);
    store.set(releaseKey, recorded.release = found.release);
    store.set(summaryKey, recorded.versions.summary = found.current.summary);
    store.set(activeKey, recorded.versions.active = found.current.active);
    store.set(versionCodeKey, "");
    store.flush();
}

// Every step may be repeated.
bool PatchAsynManager::completeApply() {
    Store& store = Store::get();
    const std::string content = store.text(unpackedKey);
    if (content.empty())
        return true;
    const std::string folder = patchFolder(recorded.release);
    if (content == "none")
        Storage::removeDirectory(unpackedPath());
    Kelm::FILE_ENTRY_STAT unpacked;
    const bool isWaiting = Kelm::statEntryOfPath(unpackedPath(), unpacked); // else it has moved before
    if (content == "none" || (content == "summary" && isWaiting))
        Storage::removeDirectory(folder);
    const bool isDone = !isWaiting || (content == "summary" ? std::rename(unpackedPath().c_str(), folder.c_str()) == 0
                                                            : Storage::moveOver(unpackedPath(), folder));
    if (!isDone) {
        if (content == "summary")
            invalidate(&Versions::summary);
        if (!recorded.versions.active.empty())
            invalidate(&Versions::active);
        fail("patch_failwrite", -59);
    }
    engine::syncNames(config.patchRoot); // the files themselves were on the disk before
    store.set(unpackedKey, "");
    store.flush();
    return isDone;
}

bool PatchAsynManager::deletePatch() {
    if (isPatching())
        return false;
    // The records go first: without its files a recorded patch would never be fetched again.
    const std::string folder = patchFolder(recorded.release);
    recorded.release.clear();
    recorded.versions = found.current = {};
    worker.clearError();
    Store& store = Store::get();
    for (const char* key : {releaseKey, summaryKey, activeKey, bulletinSerialKey, unpackedKey})
        store.set(key, "");
    resetProtocolAssemblies();
    Storage::removeDirectory(folder);
    Storage::removeDirectory(unpackedPath());
    publishFound();
    return true;
}

// The application's release has changed: back to what its package holds.
void PatchAsynManager::resetAsInitial() {
    loadLastPatch();
    const std::string folder = patchFolder(recorded.release);
    worker.clearError();
    found.release = installer.getBinaryReleaseVersion();
    found.center = {};
    found.compatibleReleases.clear();
    found.current = {installer.getPresetSummaryVersion(), ""};
    found.isUnpacked = false;
    applyPatch();
    Storage::removeDirectory(folder); // the records went first
}

void PatchAsynManager::resetProtocolAssemblies() {
    found.assembleCode = recorded.assembleCode = installer.getInitialProtocolAssemblies();
    Store& store = Store::get();
    store.set(assembleCodeKey, recorded.assembleCode);
    store.flush();
}

// --- Search paths

bool PatchAsynManager::changeList(SearchList& list, SearchList newList) {
    list = std::move(newList);
    if (isPatching() || isNeedApply())
        return false;
    setSearchPath();
    return true;
}

void PatchAsynManager::setSearchPath() {
    publishFound();
    const std::string patch = patchFolder(found.release);
    const std::string base = installer.getBaseResourcePath();
    const std::string storage = installer.getProcessOperatePath() + "/";
    const std::string platform = pAdditionalResourcePath + installer.getApplicationName() + "/";
    SearchList platformPaths, paths = basePathList;
    installer.appendPackageResoursePath(platformPaths);
    const auto putFirst = [&](const std::string& folder) {
        paths.insert(paths.begin(), folder);
        platformPaths.insert(platformPaths.begin(), folder + platform);
    };

    if (!config.patchRoot.empty() && (!isDefaultSummary() || !found.current.active.empty()))
        putFirst(patch);
    std::for_each(priorSearchList.rbegin(), priorSearchList.rend(), [&](std::string prior) {
        if (!prior.ends_with('/'))
            prior += '/';
        putFirst(prior);
        if (!base.empty())
            putFirst(base + "/" + prior);
        putFirst(patch + prior);
    });
    if (!base.empty()) {
        std::for_each(forceStorageSearchList.rbegin(), forceStorageSearchList.rend(),
                      [&](const std::string& entry) { paths.insert(paths.begin(), storage + entry); });
        for (const std::string& entry : externStorageSearchList)
            paths.push_back(storage + entry);
    }
    platformPaths.insert(platformPaths.end(), paths.begin(), paths.end());
    engine::Files::get().setSearchPaths(std::move(platformPaths)); // forgets the look-ups, too
}
