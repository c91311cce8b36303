// One run of the patch updater, on its thread.
#include "framework/files.h"
#include "framework/log/log.h"
#include "framework/text/text.h"
#include "launch/install/launch_initial_manager.h"
#include "launch/packages/data_package_manager.h"
#include "launch/patch/patch_asyn_manager.h"
#include "launch/transfer/storage_operate.h"

#include <algorithm>
#include <cerrno>

using Kelm::formatText;
using Kelm::Log;
using Storage = StroageOperateProgress;

static constexpr const char* preloadFailed = "patch_failremotepreload";

// Everything that it finds out is its own, until it publishes that at the ends of its phases.
class PatchRun : private UncompressProgressCallback {
public:
    PatchRun(PatchAsynManager& patches, u32 holdMask) : patches(patches), holdMask(holdMask), found(patches.found) {}

    void run(bool force);

private:
    struct Package {
        std::string url, md5;
        const char* code = ""; // a client-show key
    };
    struct TextRequest;
    enum Weight { passedOver, reported, needed }; // of a text that fails; only the last waits for a busy server

    // `false` ends the run.
    void update();
    bool checkUpdate();
    bool loadVersion();
    bool loadVerifyCenter(const std::string& url);
    bool loadDataPackageGroupList(const std::string& text);
    bool refreshGroups(const std::vector<PreloadDataPackageGroupItem>& groups);
    void loadBulletin(const std::string& url);
    bool loadLoginList(const std::string& url);
    bool fetchText(const TextRequest& request, std::string& text);
    bool fetchLongText(const std::string& url, std::string& text, Weight weight);
    bool download();
    Package choosePackage() const;
    bool announceSizes(FileIncreaseDownloader& downloader, const Package& package);
    bool checkArchive(const std::string& md5, u64 size);
    bool refuseArchive(const char* report, int error);
    void uncompress();
    bool isPrgoressSummary() const; // a full package is being installed
    bool waitForPhaseBlock(u32 phase);
    void show(ProgressWorkPhase phase, const std::string& code, const std::string& extra,
              const std::string& status = "", double ratio = 0);
    bool fail(const char* report, int error);
    bool failTransfer(int curlCode);
    bool failDownload(const FileIncreaseDownloader& downloader);

    bool onCurrentUncompressProgressRatio(double ratio, std::string_view bytes) override;
    bool onUncompressProgressPhaseBeginAnalyse(const std::string& archive) override;
    bool onUncompressProgressPhaseSpreadFile(const std::string& path) override;
    void onUncompressNameClash() override { Storage::removeFile(patches.briefPath()); } // fetch it anew

    PatchAsynManager& patches; // of whose own values none changes during a run
    const u32 holdMask;
    PatchAsynManager::Found found;
    Package summary, active; // that the server offers
    long responseCode = 0;

    const LaunchInitialManager& installer = patches.installer;
    DataPackageManager& packages = patches.packages;
    const PatchInitialConfig& config = patches.config;
    const SectionOrders& sectionOrders = patches.sectionOrders;
    const PatchAsynManager::Recorded& recorded = patches.recorded;
    HttpTransfer& http = patches.http;
    Worker<PatchAsynManager::ProgressDetail>& worker = patches.worker;
    WorkerDownload<PatchAsynManager::ProgressDetail>& context = patches.context;
};

bool PatchAsynManager::startAsynPatch(u32 holdMask, bool force, u32) {
    if (isPatching())
        return false;
    worker.modifyBlockingMask(~0u, false);
    worker.setHolds(holdMask);
    found.current = recorded.versions;
    found.bulletinSerial = recorded.bulletinSerial;
    found.expected = {};
    found.unpacked.clear();
    found.release = installer.getBinaryReleaseVersion(); // the last run may have found another one on the server
    loadLastPatch();
    if (found.release != recorded.release)
        resetAsInitial();
    publish(found);

    ++runSerial;
    startTime = std::chrono::steady_clock::now();
    worker.show({.code = "patch_launch", .extra = getRecordedPatchVersion()});
    if (worker.start([run = std::make_shared<PatchRun>(*this, holdMask), force] { run->run(force); }))
        return true;
    --runSerial;
    return false;
}

void PatchRun::run(bool force) {
    context.resumeRetry(3);
    if (waitForPhaseBlock(PATCH_LAUNCH))
        update();
    if (worker.getError() == 0 && !patches.isSystemReleaseChanged(found)) {
        const bool applies = force || found.current != recorded.versions || found.assembleCode != recorded.assembleCode;
        show(PATCH_FINISHED, applies ? "patch_apply" : "patch_skip", patches.versionText(found.current), "", 1);
    }
    patches.publish(found);
    const auto lasted = std::chrono::steady_clock::now() - patches.startTime;
    worker.pause(std::min(std::chrono::duration_cast<std::chrono::milliseconds>(lasted), launchTimes().patchLinger));
    waitForPhaseBlock(PATCH_FINISHED);
    patches.found = std::move(found); // until the next run it's the frame thread's
}

void PatchRun::update() {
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

bool PatchRun::checkUpdate() {
    show(PATCH_CHECK, "patch_launch", patches.versionText(recorded.versions));
    if (!loadVersion())
        return false;
    const PatchVersionConfig& version = found.version;
    if (!version.verifyCenterUrl.empty() && !loadVerifyCenter(version.verifyCenterUrl))
        return false;
    if (patches.isSystemReleaseChanged(found)) {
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
    if (patches.isBulletinNeedUpdate(found))
        loadBulletin(parseConfigUrl(config.bulletin, "", version.bulletinUrl));
    if (isPrgoressSummary())
        found.current.active.clear(); // it follows in a later run

    if (!waitForPhaseBlock(PATCH_CHECK))
        return false;
    if (patches.isPatchChanged(found)) {
        show(PATCH_CHECK, "patch_pack_connect", patches.versionText(found.current));
        return found.release == recorded.release || found.current != PatchAsynManager::Versions{};
    }
    if (version.isUseLoginList && !loadLoginList(parseConfigUrl(config.loginList, "", version.forceLoginListUrl)))
        return false;
    version.storeContent(found.versionKeys);
    return false;
}

struct PatchRun::TextRequest {
    std::string url;
    std::chrono::milliseconds timeout, timeoutForLength; // see HttpTransfer
    std::size_t longest;
    double ratioFrom, ratioTo;
    int lengthError = 0; // of a text that is too long; 0: that of a transfer that was ended
    Weight weight = needed;
};

bool PatchRun::fetchText(const TextRequest& request, std::string& text) {
    HttpTransfer::Request transfer{
        .url = request.url,
        .needsContent = request.weight == needed,
        .timeoutForLength = request.timeoutForLength,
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
            },
    };
    if (!worker.checkContinue())
        return false;
    const auto attempt = [&](int patience) {
        text.clear(); // none goes on with what another has left
        // What a slow line needs the second time, a long text has from the start.
        transfer.connectTimeout = transfer.totalTimeout =
            std::max(request.timeout, launchTimes().versionWindow * patience);
        HttpTransfer::Result result = http.perform(transfer);
        result.isFinal = text.size() > request.longest;
        return result;
    };
    const HttpTransfer::Result result = repeatTransfer(context, launchTimes().versionWindow, attempt);
    if (result.curlCode == 0 || result.curlCode == HttpTransfer::busy) { // the text of a busy server is empty
        responseCode = result.status;
        return true;
    }
    if (request.weight == passedOver || !worker.checkContinue())
        return false;
    if (result.isFinal && request.lengthError)
        return fail("patch_failhost", request.lengthError);
    return failTransfer(result.isFinal ? int(HttpTransfer::aborted) : result.curlCode);
}

bool PatchRun::loadVersion() {
    std::string text;
    if (!fetchText({config.versionUrl, launchTimes().versionWindow, {}, 4095, 0, 0.25, -6}, text))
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

bool PatchRun::loadVerifyCenter(const std::string& url) {
    show(PATCH_CHECK, "patch_center", patches.versionText(recorded.versions));
    std::string text;
    if (!fetchText({url, launchTimes().versionWindow, {}, 4095, 0, 0.25, 0, passedOver}, text) || responseCode >= 400)
        return worker.checkContinue();
    VerifyCenterConfig center;
    if (!center.load(text, sectionOrders))
        return fail("patch_failhost", -8);
    found.center = std::move(center);
    const auto compatible = Wrap::stringTrimmedToken(found.center.updateCompatibleVersionList, ",;|");
    found.compatibleReleases.insert(compatible.begin(), compatible.end());
    return true;
}

bool PatchRun::loadDataPackageGroupList(const std::string& text) {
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

bool PatchRun::refreshGroups(const std::vector<PreloadDataPackageGroupItem>& groups) {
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

bool PatchRun::fetchLongText(const std::string& url, std::string& text, Weight weight) {
    const LaunchTimes& times = launchTimes();
    return !url.empty() && fetchText({url, times.longText, times.wholeTransfer, 1'048'575, 0.25, 1, 0, weight}, text);
}

void PatchRun::loadBulletin(const std::string& url) {
    static constexpr std::string_view prefix = "PelixBulletin:";
    if (found.bulletinSerial.empty()) {
        found.bulletin.clear();
        return;
    }
    std::string text;
    const bool isFetched = fetchLongText(url, text, reported);
    if (text.starts_with(Common::byteOrderMark))
        text.erase(0, Common::byteOrderMark.size());
    if (!isFetched || (!text.starts_with(prefix) && responseCode != 200)) {
        found.bulletinSerial = recorded.bulletinSerial;
        return;
    }
    if (text.starts_with(prefix))
        text.erase(0, prefix.size());
    found.bulletin = text.substr(0, text.find('\0'));
}

bool PatchRun::loadLoginList(const std::string& url) {
    std::string text;
    if (!fetchLongText(url, text, needed))
        return worker.getError() ? false : fail("patch_curl", -12);
    if (const int result = parseLoginList(text, found.loginServers))
        return fail("patch_faileserverlist", -result);
    return true;
}

PatchRun::Package PatchRun::choosePackage() const {
    if (isPrgoressSummary())
        return summary;
    if (found.current.active != recorded.versions.active && !found.current.active.empty())
        return active;
    return {};
}

bool PatchRun::download() {
    if (!worker.checkContinue())
        return false;
    if (!Storage::createDirectory(config.patchRoot))
        return fail("patch_failsystem", -9);
    const Package package = choosePackage();
    if (!*package.code)
        return fail("patch_failcode", patches.nothingToFetch);
    show(PATCH_PREPARED, package.code, patches.versionText(found.current));

    FileIncreaseDownloader downloader(http, context, launchTimes().fileWindow);
    if (holdMask & 1 << PATCH_PREPARED && !announceSizes(downloader, package))
        return false;
    const std::string extra = worker.snapshot().extra;
    show(PATCH_DOWNLOAD, package.code, extra);
    const std::string& release = found.center.updateReleaseVer.empty() ? found.release : found.center.updateReleaseVer;
    if (!downloader.progressDownload(patches.archivePath(), patches.briefPath(), package.url,
                                     release + "." + patches.versionText(found.current)))
        return failDownload(downloader);

    responseCode = downloader.getLastUrlResponse();
    show(PATCH_DOWNLOAD, "patch_check", std::to_string(responseCode));
    return checkArchive(package.md5, downloader.getLastContentSize()) && waitForPhaseBlock(PATCH_DOWNLOAD);
}

bool PatchRun::announceSizes(FileIncreaseDownloader& downloader, const Package& package) {
    const auto fetchSize = [&](const std::string& url) { // 0: the server doesn't tell
        return u64(std::max<i64>(downloader.fetchFileLength(url), 0));
    };
    const u64 size = fetchSize(package.url);
    u64 total = size;
    if (downloader.getLastCurlCode() == 0 && isPrgoressSummary() && !found.expected.active.empty())
        total += fetchSize(active.url);
    if (downloader.getLastCurlCode())
        return failDownload(downloader);
    const std::string sizeText = patches.generateSizeString(size);
    show(PATCH_PREPARED, package.code, sizeText,
         formatText("TotalBytes=%llu|TotalSizeDesc=%s|DownloadCode=%s|CurrentBytes=%llu|CurrentSizeDesc=%s",
                    (unsigned long long)total, patches.generateSizeString(total).c_str(), package.code,
                    (unsigned long long)size, sizeText.c_str()));
    return waitForPhaseBlock(PATCH_PREPARED);
}

bool PatchRun::checkArchive(const std::string& md5, u64 size) {
    if (size == 0)
        return refuseArchive("patch_failcorrupt", -19);
    const auto start = std::chrono::steady_clock::now();
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(nullptr, &std::fclose);
    while (file.reset(std::fopen(patches.archivePath().c_str(), "rb")), !file) {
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
                          patches.versionText(found.current).c_str());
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
bool PatchRun::refuseArchive(const char* report, int error) {
    Storage::removeFile(patches.briefPath());
    return fail(report, error);
}

void PatchRun::uncompress() {
    show(PATCH_EXTRACT, "patch_check", std::to_string(responseCode),
         isPrgoressSummary() ? "ExtractCode=summary_uncompress" : "ExtractCode=patch_uncompress");
    const auto start = std::chrono::steady_clock::now();
    UncompressResult result;
    while (true) {
        Storage::removeDirectory(patches.unpackedPath());
        result = Storage::uncompress(patches.archivePath(), patches.unpackedPath(), *this, 5);
        const auto lasted = std::chrono::steady_clock::now() - start;
        if (result != UNCOMPRESS_CANT_OPEN || lasted > launchTimes().archiveUnreadable || !worker.checkContinue())
            break;
        worker.pause(launchTimes().betweenAttempts);
    }
    if (result == UNCOMPRESS_OK) {
        // An incremental package for another full one leaves nothing of that.
        const bool isSameBase = found.release == recorded.release && found.current.summary == recorded.versions.summary;
        found.unpacked = isSameBase && !patches.isInitial(recorded.versions) ? "active" : "summary";
        waitForPhaseBlock(PATCH_EXTRACT);
        return;
    }

    Storage::removeDirectory(patches.unpackedPath());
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
        Storage::removeFile(patches.briefPath());
    fail(reports[result], -(int(result) + 50));
}

bool PatchRun::isPrgoressSummary() const {
    return found.current.summary != recorded.versions.summary && !found.current.summary.empty();
}

bool PatchRun::waitForPhaseBlock(u32 phase) {
    patches.publish(found);
    return worker.waitAt(phase);
}

void PatchRun::show(ProgressWorkPhase phase, const std::string& code, const std::string& extra,
                    const std::string& status, double ratio) {
    worker.show({.phase = phase, .code = code, .ratio = ratio, .extra = extra, .status = status});
}

bool PatchRun::fail(const char* report, int error) {
    worker.fail(report, error);
    return false;
}

bool PatchRun::failTransfer(int curlCode) {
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

bool PatchRun::failDownload(const FileIncreaseDownloader& downloader) {
    const int code = downloader.getLastCurlCode();
    if (context.hasUsedUpRetries() || code == HttpTransfer::writeError)
        return failTransfer(code);
    return worker.getError() ? false : fail("patch_failcurl", -1);
}

bool PatchRun::onCurrentUncompressProgressRatio(double ratio, std::string_view) {
    worker.showRatio(ratio);
    return worker.checkContinue();
}
bool PatchRun::onUncompressProgressPhaseBeginAnalyse(const std::string&) {
    show(PATCH_EXTRACT, isPrgoressSummary() ? "patch_summary_analyse" : "patch_analyse",
         patches.versionText(found.current), worker.snapshot().status);
    return worker.checkContinue();
}
bool PatchRun::onUncompressProgressPhaseSpreadFile(const std::string& path) {
    std::string name;
    Storage::splitPathDirectory(path, name);
    show(PATCH_EXTRACT, isPrgoressSummary() ? "patch_summary_writting" : "patch_writting", name,
         worker.snapshot().status);
    return worker.checkContinue();
}
