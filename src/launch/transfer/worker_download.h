// The part that a manager's worker takes in its downloads: it stops them, and shows their progress.
#pragma once

#include "framework/bytes/stream.h"
#include "launch/launch_times.h"
#include "launch/transfer/resumable_download.h"
#include "launch/transfer/worker.h"

#include <atomic>

template<class Progress> class WorkerDownload : public DownloadContext {
public:
    explicit WorkerDownload(Worker<Progress>& worker) : worker(worker) {}

    void resumeRetry(u32 limit) { // so many windows of failures, from now on; any thread
        retryLimit = limit;
        retryCount = 0;
    }
    bool countFailure() { return ++retryCount <= retryLimit; }
    bool isBelowLimit() const { return retryCount < retryLimit; }

    void doInitialForDownloadProgressCreate() override {
        retryCount = 0;
        furthest = 0;
    }
    bool checkRetryForDownloadProgressInterrupt(int) override { return countFailure(); }
    void onCurrentDownloadProgressRatio(double total, double now) override {
        if (now > furthest) { // else a connection that always breaks at the same place would be tried for ever
            furthest = now;
            retryCount = 0;
        }
        worker.publish([&](Progress& progress) {
            if (progress.ratio <= 0) {
                progress.extra = generateByteSizeToStringDesc(u64(total), 1);
                progress.status =
                    Kelm::formatText("DownloadCode=%s|CurrentBytes=%llu|CurrentSizeDesc=%s", progress.code.c_str(),
                                     (unsigned long long)total, progress.extra.c_str());
            }
            progress.ratio = now / total;
        });
    }
    bool checkCurrentDownloadProgressCustomInterrupt() override { return !worker.checkContinue(); }
    void waitForNextAttempt(std::chrono::milliseconds pause) override { worker.pause(pause); }

private:
    Worker<Progress>& worker;
    std::atomic<u32> retryCount{0}, retryLimit{0};
    double furthest = 0; // bytes, of the present download
};
