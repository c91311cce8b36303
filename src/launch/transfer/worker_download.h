// The part that a manager's worker takes in its downloads: it stops them, and shows their progress.
#pragma once

#include "framework/bytes/stream.h"
#include "launch/launch_times.h"
#include "launch/transfer/resumable_download.h"
#include "launch/transfer/worker.h"

template<class Progress> class WorkerDownload : public DownloadContext {
public:
    explicit WorkerDownload(Worker<Progress>& worker) : worker(worker) {}

    void onCurrentDownloadProgressRatio(double total, double now) override {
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
    void waitForNextAttempt(ms pause) override { worker.pause(pause); }

private:
    Worker<Progress>& worker;
};
