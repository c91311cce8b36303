#include "launch/patch/patch_asyn_manager.h"

#include "framework/files.h"
#include "framework/log/log.h"
#include "framework/text/text.h"
#include "launch/install/launch_initial_manager.h"
#include "launch/packages/data_package_manager.h"

#include <algorithm>
#include <cerrno>

using Kelm::formatText;
using Kelm::Log;
using Storage = StroageOperateProgress;

static constexpr const char* preloadFailed = "patch_failremotepreload";

PatchAsynManager::PatchAsynManager(LaunchInitialManager& installer, DataPackageManager& packages)
    : installer(installer),
      packages(packages) {
    publishFound();
}

bool PatchAsynManager::initialConfig(const PatchInitialConfig& newConfig) {
    if (isPatching())
        return false;
    config = newConfig;
    const PatchInitialConfig usual;
    for (const auto source : {&PatchInitialConfig::summary, &PatchInitialConfig::active, &PatchInitialConfig::bulletin,
                              &PatchInitialConfig::loginList}) {
        if ((config.*source).fileName.empty())
            (config.*source).fileName = (usual.*source).fileName;
    }
    return true;
}

bool PatchAsynManager::initialConfig(const std::string& versionUrl, const std::string& patchRoot,
                                     const std::string& baseUrl) {
    PatchInitialConfig changed = config;
    changed.versionUrl = versionUrl;
    changed.patchRoot = patchRoot;
    changed.summary.baseUrl = changed.active.baseUrl = changed.bulletin.baseUrl = changed.loginList.baseUrl = baseUrl;
    return initialConfig(changed);
}

// --- What a run has found

std::shared_ptr<const PatchAsynManager::Found> PatchAsynManager::shown() const {
    const std::lock_guard lock(worker.getMutex());
    return published;
}

void PatchAsynManager::publishFound() {
    auto copy = std::make_shared<const Found>(found);
    const std::lock_guard lock(worker.getMutex());
    published = std::move(copy);
}

std::string PatchAsynManager::getHomePageUrl() const {
    const auto now = shown();
    return now->center.updateHomePageUrl.empty() ? now->homePageUrl : now->center.updateHomePageUrl;
}

std::string PatchAsynManager::getDataPackageListUrl() const {
    const auto now = shown();
    return now->center.updateDataPackageListUrl.empty() ? now->version.dataPackageListUrl
                                                        : now->center.updateDataPackageListUrl;
}

std::string PatchAsynManager::getUpdateExpectBinaryVerion() const {
    const auto now = shown();
    return now->center.updateReleaseVer.empty() ? now->release : now->center.updateReleaseVer;
}

std::string PatchAsynManager::getVersionKeyContent(const std::string& key) const {
    const auto now = shown();
    const auto value = now->versionKeys.find(key);
    return value == now->versionKeys.end() ? "" : value->second;
}

// --- The run

bool PatchAsynManager::startAsynPatch(u32 newHoldMask, bool force, u32) {
    if (isPatching())
        return false;
    holdMask = newHoldMask;
    worker.modifyBlockingMask(~0u, false);
    worker.setHolds(holdMask);
    found.current = recorded.versions;
    found.bulletinSerial = recorded.bulletinSerial;
    found.expected = {};
    found.unpacked.clear();
    loadLastPatch();
    if (found.release != recorded.release)
        resetAsInitial();
    publishFound();

    ++runSerial;
    startTime = std::chrono::steady_clock::now();
    responseCode = 0;
    show(PATCH_LAUNCH, "patch_launch", getRecordedPatchVersion());
    if (worker.start([this, force] { run(force); }))
        return true;
    --runSerial;
    return false;
}

void PatchAsynManager::run(bool force) {
    resumeRetry(3);
    if (waitForPhaseBlock(PATCH_LAUNCH))
        update();
    if (worker.getError() == 0 && !isSystemReleaseChanged(found)) {
        const bool applies = force || found.current != recorded.versions || found.assembleCode != recorded.assembleCode;
        show(PATCH_FINISHED, applies ? "patch_apply" : "patch_skip", versionText(found.current), "", 1);
    }
    publishFound();
    const auto lasted = std::chrono::steady_clock::now() - startTime;
    worker.pause(std::min(std::chrono::duration_cast<std::chrono::milliseconds>(lasted), launchTimes().patchLinger));
    waitForPhaseBlock(PATCH_FINISHED);
}

void PatchAsynManager::update() {
    const auto isArchive = [](const std::string& name) { return name.find(".zip") != std::string::npos; };
    const bool isConfigured = !config.versionUrl.empty() && !config.summary.baseUrl.empty() &&
                              !config.active.baseUrl.empty() && isArchive(config.summary.fileName) &&
                              isArchive(config.active.fileName);
    if (isConfigured && checkUpdate() && download())
        uncompress();
}

// The configured URL, else the base with the configured name or the usual one.
static std::string parseConfigUrl(const PatchInitialConfig::Source& source, const std::string& name,
                                  const std::string& url) {
    if (!url.empty() || source.baseUrl.empty())
        return url;
    return source.baseUrl + (name.empty() ? source.fileName : name);
}

bool PatchAsynManager::checkUpdate() {
    show(PATCH_CHECK, "patch_launch", versionText(recorded.versions));
    if (!loadVersion())
        return false;
    const PatchVersionConfig& version = found.version;
    if (!version.verifyCenterUrl.empty() && !loadVerifyCenter(version.verifyCenterUrl))
        return false;
    if (isSystemReleaseChanged(found)) {
        found.current = {};
        return false;
    }
    if (!loadDataPackageGroupList(version.preloadDataPackageGroups))
        return fail(preloadFailed, -21);

    found.expected = found.current = {version.patchSummaryVer, version.patchActiveVer};
    found.bulletinSerial = version.bulletinSerial;
    summary = {parseConfigUrl(config.summary, version.patchSummaryName, version.patchSummaryUrl),
               version.patchSummaryMD5, "patch_summary_download"};
    active = {parseConfigUrl(config.active, version.patchActiveName, version.patchActiveUrl), version.patchActiveMD5,
              "patch_downloading"};
    if (isBulletinNeedUpdate(found))
        loadBulletin(parseConfigUrl(config.bulletin, "", version.bulletinUrl));
    if (isPrgoressSummary(found))
        found.current.active.clear(); // it follows in a later run

    if (!waitForPhaseBlock(PATCH_CHECK))
        return false;
    if (isPatchChanged(found)) {
        show(PATCH_CHECK, "patch_pack_connect", versionText(found.current));
        return found.release == recorded.release || found.current != Versions{};
    }
    if (version.isUseLoginList && !loadLoginList(parseConfigUrl(config.loginList, "", version.forceLoginListUrl)))
        return false;
    version.storeContent(found.versionKeys);
    return false;
}

struct PatchAsynManager::TextRequest {
    std::string url;
    std::chrono::milliseconds window; // for the connection, the whole text, and its failures
    DownloadContext::Counting counting;
    std::size_t longest;
    double ratioFrom, ratioTo;
    int lengthError = 0; // of a text that is too long; 0: that of a transfer that was ended
    bool isLoud = true;
};

bool PatchAsynManager::fetchText(const TextRequest& request, std::string& text) {
    const HttpTransfer::Request transfer{
        .url = request.url,
        .connectTimeout = request.window,
        .totalTimeout = request.window,
        // a long text over a slow line may take its time; the version has to be there at once
        .timeoutForLength =
            request.counting == DownloadContext::atOnce ? launchTimes().wholeTransfer : std::chrono::milliseconds(0),
        .onContent =
            [&](std::string_view bytes) {
                text += bytes;
                return text.size() <= request.longest;
            },
        .onProgress =
            [&](double total, double now) {
                if (total > 0)
                    worker.showRatio(request.ratioFrom + (request.ratioTo - request.ratioFrom) * now / total);
                return worker.checkContinue();
            }};
    if (!worker.checkContinue())
        return false;
    const auto attempt = [&] {
        text.clear(); // none goes on with what another has left
        HttpTransfer::Result result = http.perform(transfer);
        result.isFinal = text.size() > request.longest;
        return result;
    };
    const HttpTransfer::Result result = repeatTransfer(context, request.window, attempt, request.counting);
    if (result.curlCode == 0) {
        responseCode = result.status;
        return true;
    }
    if (!request.isLoud || !worker.checkContinue())
        return false;
    if (result.isFinal && request.lengthError)
        return fail("patch_failhost", request.lengthError);
    return failTransfer(result.isFinal ? int(HttpTransfer::aborted) : result.curlCode);
}

bool PatchAsynManager::loadVersion() {
    std::string text;
    if (!fetchText({config.versionUrl, launchTimes().versionWindow, DownloadContext::afterWindow, 4095, 0, 0.25, -6},
                   text))
        return false;

    PatchVersionConfig version;
    if (!version.load(text, sectionOrders))
        return fail("patch_failhost", -8);
    const std::string own = installer.getBinaryReleaseVersion();
    const auto compatible = Wrap::stringTrimmedToken(version.compatibleVersionList, ",;|");
    const bool isCompatible = !own.empty() && std::ranges::find(compatible, own) != compatible.end();
    const std::string release = isCompatible ? own : version.pelixBinaryRelease;
    if (release.empty())
        return fail("patch_failfile", -3);
    if (Kelm::innerPath("_" + release) != "_" + release) // it becomes a folder
        return fail("patch_failhost", -8);

    found.release = release;
    found.version = std::move(version);
    found.homePageUrl = parseConfigUrl({config.homePageUrl, ""}, "", found.version.homePageUrl);
    found.assembleCode = found.version.protocolAssembleCode;
    found.loginServers.clear();
    found.versionKeys.clear();
    found.center = {};
    found.compatibleReleases.clear();
    return true;
}

bool PatchAsynManager::loadVerifyCenter(const std::string& url) {
    show(PATCH_CHECK, "patch_center", versionText(recorded.versions));
    std::string text;
    if (!fetchText({url, launchTimes().versionWindow, DownloadContext::afterWindow, 4095, 0, 0.25, 0, false}, text) ||
        responseCode >= 400)
        return worker.checkContinue();
    VerifyCenterConfig center;
    if (!center.load(text, sectionOrders))
        return fail("patch_failhost", -8);
    found.center = std::move(center);
    const auto compatible = Wrap::stringTrimmedToken(found.center.updateCompatibleVersionList, ",;|");
    found.compatibleReleases.insert(compatible.begin(), compatible.end());
    return true;
}

bool PatchAsynManager::loadDataPackageGroupList(const std::string& text) {
    std::vector<PreloadDataPackageGroupItem> groups;
    if (const int result = parsePreloadDataPackageGroupList(text, groups))
        return fail(preloadFailed, -result);
    bool isFirstTime = false;
    for (const auto& [name, url] : groups) {
        if (!packages.appendPackageGroup(name, url)) {
            packages.dicardPackageList(name);
            if (!packages.appendPackageGroup(name, url))
                return fail(preloadFailed, -25);
        }
        isFirstTime |= !packages.getGroupAge(name);
    }
    if (groups.empty())
        return true;

    const auto start = std::chrono::steady_clock::now();
    const auto patience = isFirstTime ? launchTimes().packagesBusyAtFirst : launchTimes().packagesBusy;
    while (!packages.tryLockForProgressing()) {
        if (!worker.checkContinue())
            return false;
        if (std::chrono::steady_clock::now() - start > patience)
            return isFirstTime ? fail(preloadFailed, -24) : true;
        worker.pause(std::chrono::milliseconds(5));
    }
    const bool refreshed = refreshGroups(groups);
    packages.unlockForProgressing();
    return refreshed;
}

bool PatchAsynManager::refreshGroups(const std::vector<PreloadDataPackageGroupItem>& groups) {
    for (const auto& [name, url] : groups) {
        if (!worker.checkContinue())
            return false;
        if (!packages.appendPackageGroup(name, url))
            return fail(preloadFailed, -21);
        const auto age = packages.getGroupAge(name);
        if (age && *age <= launchTimes().preloadGroupFresh)
            continue;
        packages.clearError();
        if (!packages.updatePackageList(name, url)) {
            const int error = packages.getLastError();
            return fail(preloadFailed, error < 1 ? error - 70 : error);
        }
    }
    return true;
}

bool PatchAsynManager::fetchLongText(const std::string& url, std::string& text) {
    return !url.empty() &&
           fetchText({url, launchTimes().textWindow, DownloadContext::atOnce, 1'048'575, 0.25, 1}, text);
}

void PatchAsynManager::loadBulletin(const std::string& url) {
    static constexpr std::string_view prefix = "PelixBulletin:";
    if (found.bulletinSerial.empty()) {
        found.bulletin.clear();
        return;
    }
    std::string text;
    if (!fetchLongText(url, text) || (!text.starts_with(prefix) && responseCode != 200)) {
        found.bulletinSerial = recorded.bulletinSerial;
        return;
    }
    if (text.starts_with(prefix))
        text.erase(0, prefix.size());
    found.bulletin = text.substr(0, text.find('\0'));
}

bool PatchAsynManager::loadLoginList(const std::string& url) {
    std::string text;
    if (!fetchLongText(url, text))
        return worker.getError() ? false : fail("patch_curl", -12);
    if (const int result = parseLoginList(text, found.loginServers))
        return fail("patch_faileserverlist", -result);
    return true;
}

PatchAsynManager::Package PatchAsynManager::choosePackage() const {
    if (isPrgoressSummary(found))
        return summary;
    if (found.current.active != recorded.versions.active && !found.current.active.empty())
        return active;
    return {};
}

bool PatchAsynManager::download() {
    if (!worker.checkContinue())
        return false;
    if (!Storage::createDirectory(config.patchRoot))
        return fail("patch_failsystem", -9);
    const Package package = choosePackage();
    if (!*package.code)
        return fail("patch_failcode", nothingToFetch);
    show(PATCH_PREPARED, package.code, versionText(found.current));

    FileIncreaseDownloader downloader(http, context, launchTimes().fileWindow);
    if (holdMask & 1 << PATCH_PREPARED && !announceSizes(downloader, package))
        return false;
    const std::string extra = worker.snapshot().extra;
    show(PATCH_DOWNLOAD, package.code, extra);
    const std::string& release = found.center.updateReleaseVer.empty() ? found.release : found.center.updateReleaseVer;
    if (!downloader.progressDownload(archivePath(), briefPath(), package.url,
                                     release + "." + versionText(found.current)))
        return failDownload(downloader);

    responseCode = downloader.getLastUrlResponse();
    show(PATCH_DOWNLOAD, "patch_check", std::to_string(responseCode));
    return checkArchive(package.md5, downloader.getLastContentSize()) && waitForPhaseBlock(PATCH_DOWNLOAD);
}

bool PatchAsynManager::announceSizes(FileIncreaseDownloader& downloader, const Package& package) {
    const auto fetchSize = [&](const std::string& url) { // 0: the server doesn't tell
        return u64(std::max<i64>(downloader.fetchFileLength(url), 0));
    };
    const u64 size = fetchSize(package.url);
    u64 total = size;
    if (downloader.getLastCurlCode() == 0 && isPrgoressSummary(found) && !found.expected.active.empty())
        total += fetchSize(active.url);
    if (downloader.getLastCurlCode())
        return failDownload(downloader);
    const std::string sizeText = generateSizeString(size);
    show(PATCH_PREPARED, package.code, sizeText,
         formatText("TotalBytes=%llu|TotalSizeDesc=%s|DownloadCode=%s|CurrentBytes=%llu|CurrentSizeDesc=%s",
                    (unsigned long long)total, generateSizeString(total).c_str(), package.code,
                    (unsigned long long)size, sizeText.c_str()));
    return waitForPhaseBlock(PATCH_PREPARED);
}

bool PatchAsynManager::checkArchive(const std::string& md5, u64 size) {
    if (size == 0)
        return refuseArchive("patch_failcorrupt", -19);
    const auto start = std::chrono::steady_clock::now();
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(nullptr, &std::fclose);
    while (file.reset(std::fopen(archivePath().c_str(), "rb")), !file) {
        if (errno == ENOENT)
            return refuseArchive("patch_failread", -17);
        if (std::chrono::steady_clock::now() - start > launchTimes().archiveLocked)
            return refuseArchive("patch_faillock", -18);
        if (!worker.checkContinue())
            return false;
        worker.pause(launchTimes().betweenAttempts);
    }
    if (md5.empty()) {
        Log::logwarning_f("The patch server names no MD5 for package %s: it is taken unchecked",
                          versionText(found.current).c_str());
        return true;
    }
    const std::string digest = Wrap::GenFileLeftContentMD5Str(file.get(), [&](u64 done) {
        worker.showRatio(double(done) / double(std::max(done, size)));
        return worker.checkContinue();
    });
    if (!worker.checkContinue())
        return false;
    const bool isEqual = std::ranges::equal(digest, md5, [](char a, char b) { return std::tolower(b) == a; });
    return isEqual || refuseArchive("patch_failcorrupt", -16);
}

// Without its brief the next run fetches it anew.
bool PatchAsynManager::refuseArchive(const char* report, int error) {
    Storage::removeFile(briefPath());
    return fail(report, error);
}

void PatchAsynManager::uncompress() {
    show(PATCH_EXTRACT, "patch_check", std::to_string(responseCode),
         isPrgoressSummary(found) ? "ExtractCode=summary_uncompress" : "ExtractCode=patch_uncompress");
    const auto start = std::chrono::steady_clock::now();
    UncompressResult result;
    while (true) {
        Storage::removeDirectory(unpackedPath());
        result = Storage::uncompress(archivePath(), unpackedPath(), *this, 5);
        const auto lasted = std::chrono::steady_clock::now() - start;
        if (result != UNCOMPRESS_CANT_OPEN || lasted > launchTimes().archiveUnreadable || !worker.checkContinue())
            break;
        worker.pause(launchTimes().betweenAttempts);
    }
    if (result == UNCOMPRESS_OK) {
        // An incremental package for another full one leaves nothing of that.
        const bool isSameBase = found.release == recorded.release && found.current.summary == recorded.versions.summary;
        found.unpacked = isSameBase && !isInitial(recorded.versions) ? "active" : "summary";
        waitForPhaseBlock(PATCH_EXTRACT);
        return;
    }

    Storage::removeDirectory(unpackedPath());
    static constexpr const char* reports[] = {"",
                                              "patch_failcode",
                                              "patch_failcode",
                                              "patch_failread",
                                              "patch_failcorrupt",
                                              "patch_failfile",
                                              "patch_failfile",
                                              "patch_failfile",
                                              "patch_failread",
                                              "patch_failwrite"};
    // A whole package is kept for the next run; only this storage had no room for its files.
    if (result != UNCOMPRESS_STOPPED && result != UNCOMPRESS_NO_FOLDER && result != UNCOMPRESS_CANT_WRITE)
        Storage::removeFile(briefPath());
    fail(reports[result], -(int(result) + 50));
}

bool PatchAsynManager::waitForPhaseBlock(u32 phase) {
    publishFound();
    return worker.waitAt(phase);
}

void PatchAsynManager::show(ProgressWorkPhase phase, const std::string& code, const std::string& extra,
                            const std::string& status, double ratio) {
    worker.show({.phase = phase, .code = code, .ratio = ratio, .extra = extra, .status = status});
}

bool PatchAsynManager::fail(const char* report, int error) {
    worker.fail(report, error);
    return false;
}

bool PatchAsynManager::failTransfer(int curlCode) {
    switch (curlCode) {
    case HttpTransfer::noHost:
        return fail("patch_failhost", curlCode);
    case HttpTransfer::noConnection:
        return fail("patch_failnetwork", curlCode);
    case HttpTransfer::writeError:
        return fail("patch_failwrite", curlCode);
    case HttpTransfer::timeout:
        return fail("patch_failtimeout", curlCode);
    default:
        return worker.getError() ? false : fail("patch_failcurl", curlCode);
    }
}

bool PatchAsynManager::failDownload(const FileIncreaseDownloader& downloader) {
    if (context.hasUsedUpRetries())
        return failTransfer(downloader.getLastCurlCode());
    return worker.getError() ? false : fail("patch_failcurl", -1);
}

bool PatchAsynManager::onCurrentUncompressProgressRatio(double ratio, std::string_view) {
    worker.showRatio(ratio);
    return worker.checkContinue();
}
bool PatchAsynManager::onUncompressProgressPhaseBeginAnalyse(const std::string&) {
    show(PATCH_EXTRACT, isPrgoressSummary(found) ? "patch_summary_analyse" : "patch_analyse",
         versionText(found.current), worker.snapshot().status);
    return worker.checkContinue();
}
bool PatchAsynManager::onUncompressProgressPhaseSpreadFile(const std::string& path) {
    std::string name;
    Storage::splitPathDirectory(path, name);
    show(PATCH_EXTRACT, isPrgoressSummary(found) ? "patch_summary_writting" : "patch_writting", name,
         worker.snapshot().status);
    return worker.checkContinue();
}
