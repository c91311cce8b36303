// Downloads single files for the scripts, one after the other, into the download folder. A file shows
// up under its name once it is whole. An interrupted download goes on when the same name and URL are
// queued again.
#pragma once

#include "launch/transfer/mutex_auto_locker.h"
#include "launch/transfer/worker_download.h"

#include <list>
#include <string>

class DownloadStorageManager {
public:
    enum Phase : u32 { beforeDownload = 3, downloading = 4, done = 5 };

    struct DownloadTargetEntry {
        std::string fileName;
        std::string url;
        std::string md5; // hexadecimal; empty: not checked
    };
    struct ProgressDetail {
        DownloadTargetEntry entry;
        u32 phase = 0;
        std::string code; // a client-show key
        double ratio = 0;
        std::string extra;
        std::string report; // a client-show key
        std::string status;
    };

    static DownloadStorageManager& getGlobalManager(); // see launch_managers.h
    ~DownloadStorageManager() { worker.stop(); }

    bool initialConfig(const std::string& downloadFolder); // ends with "/"; refused while active

    bool forceDownloadFileForQueue(const std::string& name, const std::string& url); // false: queued already
    bool canncelDownloadFileFromQueue(const std::string& name);                      // the running one goes on
    bool forceClearAllFileDownloadQueue();
    // The queue stays locked as long as the caller's locker lives.
    const std::list<DownloadTargetEntry>& lockForReadQueueTask(MutexAutoLocker& locker) const;

    bool isProgressActiving() const { return worker.isActive(); }
    int getLastError() const { return worker.getError(); }
    u32 getLastProgressSerial() const { return progressSerial; } // rises with every download
    u32 getCurrentBlockingMask() const { return worker.getBlockingMask(); }
    void modifyCurrentBlockingMask(u32 bits, bool set) { worker.modifyBlockingMask(bits, set); }
    void stroageCurrentProgess(ProgressDetail& progress) const { progress = worker.snapshot(); }
    void requestStop() { worker.requestStop(); } // for good; the destructor waits for the end

private:
    void tryDriveNextProgress();
    void runNext();
    void downloadFileEntry(const DownloadTargetEntry& entry);
    void show(Phase phase, const DownloadTargetEntry& entry);

    std::string folder;
    std::list<DownloadTargetEntry> queue; // under the worker's mutex
    std::atomic<u32> progressSerial{0};
    HttpTransfer http;

    Worker<ProgressDetail> worker{-2, Worker<ProgressDetail>::firstReport};
    WorkerDownload<ProgressDetail> context{worker};
};
