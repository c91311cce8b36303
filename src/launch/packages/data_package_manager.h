// Optional data packages: groups, each with a catalogue behind a URL. The scripts queue what to
// refresh and to install; one task runs at a time, on a thread of its own, and can be held between
// its phases. An installation that is interrupted, even by the end of the process, leaves the package
// as it was before or is completed at the next start. A package never takes the place of another's
// file; whatever else stands in its way goes.
#pragma once

#include "launch/packages/package_entry.h"
#include "launch/transfer/mutex_auto_locker.h"
#include "launch/transfer/storage_operate.h"
#include "launch/transfer/worker_download.h"

#include <chrono>
#include <list>
#include <map>
#include <optional>
#include <set>
#include <string>

class DataPackageManager : private UncompressProgressCallback {
public:
    using Clock = std::chrono::steady_clock;

    enum Phase : u32 { groupDone = 4, beforeDownload = 6, downloading = 7, extracted = 8, entryDone = 9 };

    struct PackageGroupBrief {
        std::string listUrl;
        std::string groupName;
        std::optional<Clock::time_point> lastUpdate; // none: never loaded
    };
    struct ProgressDetail {
        u32 phase = 0;
        std::string target; // group or entry
        std::string code;   // a client-show key
        double ratio = 0;
        std::string extra;
        std::string report; // a client-show key
        std::string status;
    };

    static DataPackageManager& getGlobalManager(); // see launch_managers.h
    ~DataPackageManager() { worker.stop(); }

    // The folder ends with "/". Refused while active.
    bool initialConfig(const std::string& baseUrl, const std::string& packageFolder);
    void trySourcePackageVerify(); // the worker reads what is installed, and completes interrupted installations

    bool loadPackageListOfGroup(const std::string& name, const std::string& url); // queues a refresh
    bool forceUpdatePackageIfExist(const std::string& name, bool force);          // queues an installation
    bool canncelUpdatePackageFromQueue(const std::string& name);
    bool forceClearAllPackageUpdateQueue();
    bool removeLocalEntryPackage(const std::string& name); // false: not installed, or busy with it

    // The lists stay locked, and the tasks wait for them, as long as the caller's locker lives.
    const std::list<std::string>& lockForReadQueueTask(MutexAutoLocker& locker) const; // installations
    const std::map<std::string, PackageGroupBrief>& lockForReadGroupList(MutexAutoLocker& locker) const;
    const std::map<std::string, RemotePackageEntryBrief>& lockForReadRemoteEntry(MutexAutoLocker& locker) const;
    const std::map<std::string, PackageVerifyStatus>& lockForReadLocalEntry(MutexAutoLocker& locker) const;
    static bool compareForUpToDate(const PackageListEntry& installed, const PackageListEntry& remote);

    bool isProgressActiving() const { return worker.isActive(); }
    int getLastError() const { return worker.getError(); }
    u32 getLastProgressSerial() const { return progressSerial; } // rises with every task
    u32 getCurrentBlockingMask() const { return worker.getBlockingMask(); }
    void modifyCurrentBlockingMask(u32 bits, bool set) { worker.modifyBlockingMask(bits, set); }
    void stroageCurrentProgess(ProgressDetail& progress) const { progress = worker.snapshot(); }
    void requestStop() { worker.requestStop(); } // for good; the destructor waits for the end

    // For the patch updater, from its own thread. No task runs between taking and releasing the lock.
    bool tryLockForProgressing();
    void unlockForProgressing();
    bool appendPackageGroup(const std::string& name, const std::string& url);  // false: it has another URL
    std::optional<Clock::duration> getGroupAge(const std::string& name) const; // none: never loaded
    void dicardPackageList(const std::string& name);
    void clearError() { worker.clearError(); }
    bool updatePackageList(const std::string& name, const std::string& url);

    // The records of installed packages, "NAME.pcv".
    bool writeVerifyForEntry(const std::string& name, const PackageVerifyStatus& status) const;
    bool loadVerifyFromEntry(const std::string& name, PackageVerifyStatus& status) const;

private:
    using Owners = std::map<std::string, std::string>; // path of a file -> the entry that it belongs to
    enum class Outcome { installed, placeTaken, notWritten };

    void verifySourcePackages();
    void tryDriveNextProgress();
    void runNext();
    void refreshGroup(const std::string& name);
    void installEntry(const std::string& name);
    bool downloadPackageEntry(PackageListEntry& entry); // adds the digest that the catalogue doesn't name
    bool uncompressPackageEntry(const PackageListEntry& entry);
    Outcome completeInstallation(const std::string& name);
    void discardUnpacked(const std::string& name) const;
    bool removeLocalEntry(const std::string& name, const Owners& keep);
    void removeFileListAndEmptyDirectory(const std::list<std::string>& files) const;
    Owners ownersBeside(const std::string& name) const;
    void show(Phase phase, const std::string& target, const char* code, const std::string& extra = "");
    bool fail(const char* report, int error);

    std::string archivePath(const std::string& name) const { return folder + name + ".zip"; }
    std::string briefPath(const std::string& name) const { return folder + "." + name + ".dtmpbrief"; }
    std::string recordPath(const std::string& name) const { return folder + name + ".pcv"; }
    // A new version is unpacked into its own folder. With the record of what is in there it's whole,
    // and moves over the old one.
    std::string unpackedPath(const std::string& name) const { return folder + "." + name + ".unpacked/"; }
    std::string unpackedRecordPath(const std::string& name) const { return folder + "." + name + ".unpacked.pcv"; }

    bool onCurrentUncompressProgressRatio(double ratio, std::string_view bytes) override;
    bool onUncompressProgressPhaseSpreadFile(const std::string& path) override;
    bool onUncompressProgressPhaseTerminateFile(const std::string& path) override;
    void onUncompressNameClash() override;

    std::string folder;

    // Under the worker's mutex.
    std::list<std::string> groupQueue, entryQueue;
    std::string busyEntry;
    std::map<std::string, PackageGroupBrief> groups;
    std::map<std::string, RemotePackageEntryBrief> catalogue;
    std::map<std::string, PackageVerifyStatus> installed;

    // Of the task that runs.
    HttpTransfer http;
    std::set<std::string> silentHosts; // they are asked for no further size
    PackageVerifyStatus installing;
    Owners fileOwners;
    MD5Cumulater fileMD5;

    std::atomic<u32> progressSerial{0};
    Worker<ProgressDetail> worker{-2, Worker<ProgressDetail>::firstReport};
    WorkerDownload<ProgressDetail> context{worker};
};
