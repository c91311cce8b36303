// Keeps the installed resources current. A run looks at the version that the patch server offers,
// loads bulletin, login servers and data-package catalogues, and fetches and unpacks a full package
// ("summary") or an incremental one ("active"). The run has a thread of its own; the frame thread
// follows its progress, may hold it between two phases, and applies its result.
//
//     patches.initialConfig(config);
//     patches.startAsynPatch(1 << PATCH_PREPARED, false, 2); // holds before it downloads a package
//     while (patches.isPatching() || !patches.putInPlace()) // in every frame
//         showProgress();                                   // and release the phases that hold the run
//     patches.applyPatch();
//
// A new package is unpacked beside the resources in use. putInPlace() records it in the store, and
// from that moment on it counts: if the process ends before it is in place, the next start completes
// that.
//
//   patch_asyn_manager.cpp   settings, and what others may ask and change
//   patch_records.cpp        what is installed, how a run's result gets there, and the search paths
//   patch_run.cpp            a run, on its thread
//
// Everything is called on the frame thread. While a run is active, the values that it changes appear
// at the ends of its phases.
#pragma once

#include "launch/downloaded_configs.h"
#include "launch/transfer/verify_records.h"
#include "launch/transfer/worker_download.h"

#include <chrono>
#include <memory>
#include <set>
#include <string>
#include <vector>

class DataPackageManager;
class LaunchInitialManager;
struct DirectPatchListConfig;

enum ProgressWorkPhase : u32 {
    PATCH_LAUNCH = 1,
    PATCH_CHECK = 2,
    PATCH_PREPARED = 3,
    PATCH_DOWNLOAD = 4,
    PATCH_EXTRACT = 5,
    PATCH_FINISHED = 6,
};

struct PatchInitialConfig {
    struct Source {
        std::string baseUrl;
        std::string fileName; // empty: the usual one, as below
    };
    std::string versionUrl;
    std::string patchRoot; // local folder, ends with "/"
    Source summary{"", "summary.zip"};
    Source active{"", "patch.zip"};
    Source bulletin{"", "bulletin.htm"};
    Source loginList{"", "serverlist"};
    std::string homePageUrl;
};

// By "login.conf". The recorded URL is the one that the game was installed from, or empty; it wins over that
// of the file when it leads to another folder.
PatchInitialConfig makePatchConfig(const DirectPatchListConfig& info, const std::string& operatePath,
                                   const std::string& recordedVersionUrl);

class PatchAsynManager {
public:
    using SearchList = std::vector<std::string>;

    struct ProgressDetail {
        u32 phase = PATCH_LAUNCH;
        std::string code; // a client-show key
        double ratio = 0;
        std::string extra;  // version, size or file name
        std::string report; // a client-show key
        std::string status; // "DownloadCode=…|CurrentBytes=…"
    };

    static PatchAsynManager& getGlobalManager(); // see launch_managers.h

    PatchAsynManager(LaunchInitialManager& installer, DataPackageManager& packages);
    ~PatchAsynManager() { worker.stop(); }

    // Refused while a run is active.
    bool initialConfig(const PatchInitialConfig& newConfig);
    bool initialConfig(const std::string& versionUrl, const std::string& patchRoot, const std::string& baseUrl);
    void setConfigSectionOrders(SectionOrders orders) { sectionOrders = std::move(orders); }
    void setBasicPathList(SearchList list) { basePathList = std::move(list); }
    const SearchList& getBasePathList() const { return basePathList; }

    // Holds: bit n for the end of phase n. False: a run is active already, or can't start. Each run has 3
    // retries, whatever limit is asked for.
    bool startAsynPatch(u32 holdMask, bool force, u32 retryLimit);
    void resumeRetry(u32 limit) { context.resumeRetry(limit); }

    bool isPatching() const { return worker.isActive(); }
    int getLastError() const { return worker.getError(); }
    int getLastPatchSerial() const { return runSerial; } // rises with every run
    // Whoever follows the runs takes each one when it is over. Another one would throw away what it has found.
    bool hasRun() const { return runSerial != takenRun; } // one is under way, or hasn't been taken yet
    void takeRun() { takenRun = runSerial; }
    std::chrono::steady_clock::time_point getLastStartTime() const { return startTime; }
    u32 getCurrentBlockingMask() const { return worker.getBlockingMask(); }
    void modifyCurrentBlockingMask(u32 bits, bool set) { worker.modifyBlockingMask(bits, set); }
    void stroageCurrentProgess(ProgressDetail& progress) const { progress = worker.snapshot(); }
    void requestStop() { worker.requestStop(); } // for good; the destructor waits for the end

    // What the patch server said.
    bool isInExamineMode() const { return shown()->version.isExamineMode; }
    bool isForbidUITakeOver() const { return shown()->version.forbidPatchUITakeOver; }
    bool isUsingLoginServerList() const { return shown()->version.isUseLoginList; }
    std::vector<LoginServerItem> getLoginServerList() const { return shown()->loginServers; }
    std::string getBulletinContent() const { return shown()->bulletin; }
    std::string getClientLanderName() const { return shown()->version.clientLanderName; }
    std::string getSpecialCustomExtend() const { return shown()->version.specialCustomExtend; }
    std::string getProtocolAssembleCode() const { return shown()->assembleCode; }
    std::string getHomePageUrl() const;
    std::string getDataPackageListUrl() const;
    std::string getUpdateExpectBinaryVerion() const;
    std::string getUpdateApplicationUrl() const { return shown()->center.updateApplicationUrl; }
    std::string getVersionKeyContent(const std::string& key) const; // of the whole version text

    std::string getRecordedPatchVersion() const { return versionText(recorded.versions); }
    std::string getCurrentPatchVersion() const { return versionText(shown()->current); }
    std::string getExpectedPatchVersion() const { return versionText(shown()->expected); }
    static std::string generateSizeString(u64 bytes) { return generateByteSizeToStringDesc(bytes, 1); }

    // What the last run has found, against what is installed.
    bool isVersionChanged() const { return isVersionChanged(*shown()); }
    bool isAssembliesChanged() const { return recorded.assembleCode != shown()->assembleCode; }
    bool isNeedApply() const { return isVersionChanged() || isAssembliesChanged(); }
    bool isPatchChanged() const { return isPatchChanged(*shown()); }                 // there are other resources
    bool isSystemReleaseChanged() const { return isSystemReleaseChanged(*shown()); } // the application is too old
    // False: there is a package that counts, but putInPlace() hasn't moved it yet.
    bool isInPlace() const { return found.unpacked.empty(); }

    // All of these refuse while a run is active.
    bool loadLastPatch(); // what the store has recorded
    bool putInPlace();    // false: the worker is at it, and may leave an error
    bool applyPatch();    // false: it isn't in place, or the application itself must be updated
    bool deletePatch();

    // More folders to search. False: the list counts only from the next rebuild on.
    bool changePriorSearchList(SearchList list) { return changeList(priorSearchList, std::move(list)); }
    bool changeForceStorgeSearchList(SearchList list) { return changeList(forceStorageSearchList, std::move(list)); }
    bool changeExternStorgeSearchList(SearchList list) { return changeList(externStorageSearchList, std::move(list)); }
    void setSearchPath();

    // A record of the files of the present patch, "patchverify.pev", for tools.
    bool writeVerify(const PatchExternalVerifyStatus& status) const {
        return writeVerifyRecord(patchFolder(shown()->release) + "patchverify.pev", status);
    }
    bool loadVerify(PatchExternalVerifyStatus& status) const {
        return loadVerifyRecord(patchFolder(shown()->release) + "patchverify.pev", status);
    }

private:
    friend class PatchRun; // patch_run.cpp

    struct Versions {
        std::string summary, active;
        bool operator==(const Versions&) const = default;
    };
    static std::string versionText(const Versions& versions);

    // What is installed, as the store has it. Changes only while no run is active.
    struct Recorded {
        std::string release;
        Versions versions;
        std::string bulletinSerial;
        std::string assembleCode;
    };
    // What a run has found out.
    struct Found {
        std::string release; // that the patch belongs to
        Versions expected;   // that the server offers
        Versions current;    // that the run aims at
        std::string bulletinSerial, bulletin;
        std::string assembleCode;
        PatchVersionConfig version;
        VerifyCenterConfig center;
        std::set<std::string> compatibleReleases; // by the verify centre
        std::vector<LoginServerItem> loginServers;
        Kelm::ConfigMap versionKeys;
        std::string homePageUrl;
        // Whether a new package waits in its folder for putInPlace(). "summary": in place of all that the
        // patch folder has; "active": over it; "": no.
        std::string unpacked;
    };
    static constexpr int nothingToFetch = -7;

    std::shared_ptr<const Found> shown() const;
    void publish(const Found& found);

    bool isVersionChanged(const Found& found) const;
    bool isPatchChanged(const Found& found) const;
    bool isSystemReleaseChanged(const Found& found) const;
    bool isInitial(const Versions& versions) const; // nothing but what the package of the application has
    bool isBulletinNeedUpdate(const Found& found) const;

    void resetAsInitial();
    void resetProtocolAssemblies();
    void invalidate(std::string Versions::*version);
    void storeFound();
    void takeFound();
    void movePackage(const std::string& kind);
    bool changeList(SearchList& list, SearchList newList);
    std::string patchFolder(const std::string& release) const { return config.patchRoot + "_" + release + "/"; }
    std::string archivePath() const { return config.patchRoot + "update-temp-package.zip"; }
    std::string briefPath() const { return config.patchRoot + "update-temp-package.dtempbrief"; }
    std::string unpackedPath() const { return config.patchRoot + "update-temp-folder/"; }

    LaunchInitialManager& installer;
    DataPackageManager& packages;

    PatchInitialConfig config;
    SectionOrders sectionOrders;
    SearchList basePathList, priorSearchList, forceStorageSearchList, externStorageSearchList;
    Recorded recorded;
    int runSerial = 0, takenRun = 0;
    std::chrono::steady_clock::time_point startTime;

    Found found;                            // by the last run; one that is active has its own
    std::shared_ptr<const Found> published; // so far; under the worker's mutex
    HttpTransfer http;

    Worker<ProgressDetail> worker{-20};
    WorkerDownload<ProgressDetail> context{worker};
};
