// The lasting side of the patch updater: what is installed, how a run's result gets there, and where
// the engine looks for resources.
#include "engine/files/files.h"
#include "engine/files/store.h"
#include "framework/durable.h"
#include "framework/files.h"
#include "launch/install/launch_initial_manager.h"
#include "launch/patch/patch_asyn_manager.h"
#include "launch/transfer/storage_operate.h"

#include <algorithm>
#include <cstdio>
#include <utility>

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
// A package that was unpacked and counts, but may not be in place yet: Found::unpacked.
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

bool PatchAsynManager::isBulletinNeedUpdate(const Found& now) const {
    return now.bulletinSerial != recorded.bulletinSerial || now.bulletinSerial == "<always>";
}

bool PatchAsynManager::isInitial(const Versions& versions) const {
    return versions.active.empty() &&
           (versions.summary.empty() || versions.summary == installer.getPresetSummaryVersion());
}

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
    for (const std::string& name : Kelm::listDirectories(config.patchRoot)) {
        const bool counts = name == "_" + recorded.release && !isInitial(recorded.versions);
        if (name.starts_with('_') && !counts) // the game ended before it was gone
            installer.putAside(config.patchRoot + name + "/");
    }
    if (recorded.release != found.release) {
        if (recorded.release.empty())
            resetProtocolAssemblies();
        else
            deletePatch();
        publish(found);
        return true;
    }
    found.current = recorded.versions;
    found.assembleCode = recorded.assembleCode;
    found.bulletinSerial = recorded.bulletinSerial;
    if (!isInitial(recorded.versions))
        found.unpacked = store.text(unpackedKey);
    if (!found.unpacked.empty()) // the game ended before these versions were in place: they are still to be applied
        recorded.versions = {found.unpacked == "active" ? found.current.summary : "", ""};
    setSearchPath();
    return true;
}

bool PatchAsynManager::putInPlace() {
    if (isPatching())
        return false;
    if (found.unpacked.empty() || getLastError())
        return true;
    storeFound();
    if (worker.start([this, kind = std::exchange(found.unpacked, "")] { movePackage(kind); }))
        return false;
    worker.fail("patch_failwrite", -59);
    return true;
}

// Every step may be repeated.
void PatchAsynManager::movePackage(const std::string& kind) {
    const bool isSummary = kind == "summary";
    const std::string folder = patchFolder(found.release);
    worker.show({.phase = PATCH_EXTRACT,
                 .code = isSummary ? "patch_summary_writting" : "patch_writting",
                 .extra = versionText(found.current)});
    const auto replaceFolder = [&] {
        Kelm::FILE_ENTRY_STAT unpacked;
        if (!Kelm::statEntryOfPath(unpackedPath(), unpacked)) // it has moved before
            return true;
        installer.putAside(folder);
        return std::rename(unpackedPath().c_str(), folder.c_str()) == 0;
    };
    const auto goesOn = [this](double ratio) {
        worker.showRatio(ratio);
        return worker.checkContinue();
    };
    const bool isDone = isSummary ? replaceFolder() && Kelm::syncStorage(config.patchRoot)
                                  : Storage::moveOver(unpackedPath(), folder, goesOn);
    engine::Files::forgetLookups();
    if (!isDone) {
        worker.fail("patch_failwrite", -59);
        return;
    }
    Storage::removeFile(archivePath());
    Storage::removeFile(briefPath());
    worker.show({.phase = PATCH_FINISHED, .code = "patch_apply", .ratio = 1, .extra = versionText(found.current)});
}

bool PatchAsynManager::applyPatch() {
    if (isPatching() || isSystemReleaseChanged(found) || !putInPlace())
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
        takeFound();
    } else if (getLastError()) {
        for (const auto version : {&Versions::summary, &Versions::active})
            if (found.current.*version != recorded.versions.*version)
                invalidate(version);
        store.set(unpackedKey, "");
        store.flush();
    } else if (isVersionChanged(found) || recorded.assembleCode != found.assembleCode) {
        const bool isChanged = isPatchChanged(found);
        takeFound();
        if (!Storage::removeFile(archivePath()) && isChanged)
            worker.fail("patch_failcode", -4);
    }
    setSearchPath();
    return true;
}

// Not a version that any server offers, so the next run fetches it again.
void PatchAsynManager::invalidate(std::string Versions::*version) {
    recorded.versions.*version = found.current.*version = "(invalid)" + found.current.*version;
    Store::get().set(version == &Versions::summary ? summaryKey : activeKey, recorded.versions.*version);
}

// One flush makes the new package count.
void PatchAsynManager::storeFound() {
    Store& store = Store::get();
    store.set(unpackedKey, found.unpacked);
    store.set(assembleCodeKey, found.assembleCode);
    store.set(releaseKey, found.release);
    store.set(summaryKey, found.current.summary);
    store.set(activeKey, found.current.active);
    store.set(versionCodeKey, "");
    store.flush();
}

// It is in place.
void PatchAsynManager::takeFound() {
    storeFound();
    recorded.assembleCode = found.assembleCode;
    recorded.release = found.release;
    recorded.versions = found.current;
    if (isInitial(recorded.versions))
        installer.putAside(patchFolder(recorded.release));
    installer.startDeleting();
}

bool PatchAsynManager::deletePatch() {
    if (isPatching())
        return false;
    // The records go first: without its files a recorded patch would never be fetched again.
    const std::string folder = patchFolder(recorded.release);
    recorded.release.clear();
    recorded.versions = found.current = {};
    found.unpacked.clear();
    worker.clearError();
    Store& store = Store::get();
    for (const char* key : {releaseKey, summaryKey, activeKey, bulletinSerialKey, unpackedKey})
        store.set(key, "");
    resetProtocolAssemblies();
    installer.putAside(folder);
    installer.putAside(unpackedPath());
    publish(found);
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
    found.unpacked.clear();
    applyPatch();
    installer.putAside(folder); // the records went first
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
    publish(found);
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

    const bool isDefaultSummary = found.current.summary == installer.getPresetSummaryVersion();
    if (!config.patchRoot.empty() && (!isDefaultSummary || !found.current.active.empty()))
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
