// The thread of a manager of the launch, and what both sides know about it. The frame thread starts
// it, reads snapshots of its progress and holds it between two phases; the thread publishes what it
// does, keeps its first error, and looks at checkContinue() wherever it may end early.
//
//     struct Progress { u32 phase{}; std::string code; double ratio{}; std::string report; };
//     Worker<Progress> worker(-2);
//     worker.start([&] {
//         worker.show({.phase = 3, .code = "unpacking"});
//         if (worker.waitAt(3) && !unpack())
//             worker.fail("cant_unpack", -5);
//     });
//
// The destructor stops the thread and joins it. A manager whose tasks use its other members calls
// stop() in its own destructor, while they all live. Stopping is for good: what is queued or held by
// the frame thread would otherwise keep a closing game waiting.
#pragma once

#include "framework/types.h"

#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <thread>

class WorkerThread {
public:
    explicit WorkerThread(int stopError) : stopError(stopError) {} // the error of a run that was stopped
    ~WorkerThread() { stop(); }
    WorkerThread(const WorkerThread&) = delete;
    WorkerThread& operator=(const WorkerThread&) = delete;

    // A manager keeps what it shares between the threads under the same mutex.
    std::mutex& getMutex() const { return mutex; }

    // Whoever starts or takes the worker has it until the end of the task, or until release(). With
    // hasMore, which is asked under the mutex, the task runs again and again, each time without its old
    // error, as long as the answer is true. False: active or stopped already, nothing to do, or no thread
    // to be had.
    bool start(std::function<void()> task, std::function<bool()> hasMore = nullptr);
    bool take(); // for work on a thread of one's own
    void release();
    void requestStop(); // nobody can start or take it any more, and the task ends soon
    void stop();        // also waits for the end
    bool isActive() const;

    int getError() const;
    void setError(int error); // the first one stays
    void clearError();

    // Bits of the phases at which the task waits for the frame thread: waitAt() sets the bit of its
    // phase if `phases` has it, and goes on once the whole mask is 0. Bit 0 belongs to the scripts,
    // who may set it at any time. Without a value waitAt() never waits.
    void setHolds(std::optional<u32> phases);
    u32 getBlockingMask() const;
    void modifyBlockingMask(u32 bits, bool set);

    bool checkContinue();                           // false, with an error: stopped, failed, or not active
    void pause(std::chrono::milliseconds duration); // ends early when the worker is stopped

protected:
    bool waitForHolds(std::unique_lock<std::mutex>& lock, u32 phase);
    void keepFirst(int newError) { error = error ? error : newError; }

    mutable std::mutex mutex;
    int error = 0;

private:
    bool takeLocked();
    bool endUnless(const std::function<bool()>& hasMore);

    const int stopError;
    std::condition_variable changed; // a hold, or the wish to stop
    std::optional<u32> holds;
    u32 blockingMask = 0;
    bool active = false;
    bool stopRequested = false;
    std::thread thread;
};

template<class Progress> class Worker : public WorkerThread {
public:
    // With firstReport an error that came without a report keeps later reports out.
    enum Reports { lastReport, firstReport };
    explicit Worker(int stopError, Reports reports = lastReport) : WorkerThread(stopError), reports(reports) {}
    ~Worker() { stop(); } // while the progress is still there

    Progress snapshot() const {
        const std::lock_guard lock(mutex);
        return progress;
    }
    template<class Change> void publish(Change&& change) {
        const std::lock_guard lock(mutex);
        change(progress);
    }
    void show(Progress next) { // in place of the present one, whose report stays
        const std::lock_guard lock(mutex);
        next.report = std::move(progress.report);
        progress = std::move(next);
    }
    void showRatio(double ratio) {
        const std::lock_guard lock(mutex);
        progress.ratio = ratio;
    }
    void fail(const std::string& report, int newError) {
        const std::lock_guard lock(mutex);
        if (reports == firstReport && error && progress.report.empty())
            return;
        progress.report = report;
        keepFirst(newError);
    }
    bool waitAt(u32 phase) { // false: stopped, or the progress stands at another phase
        std::unique_lock lock(mutex);
        return progress.phase == phase && waitForHolds(lock, phase);
    }

private:
    const Reports reports;
    Progress progress;
};
