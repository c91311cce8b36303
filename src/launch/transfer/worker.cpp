#include "launch/transfer/worker.h"

#include <system_error>
#include <utility>

bool WorkerThread::takeLocked() {
    if (active || stopRequested)
        return false;
    if (thread.joinable()) // it has let go of the mutex for good
        thread.join();
    active = true;
    error = 0;
    return true;
}

bool WorkerThread::start(std::function<void()> task, std::function<bool()> hasMore) {
    const std::lock_guard lock(mutex);
    if ((hasMore && !hasMore()) || !takeLocked())
        return false;
    try {
        thread = std::thread([this, task = std::move(task), hasMore = std::move(hasMore)] {
            do
                task();
            while (!endUnless(hasMore));
        });
    } catch (const std::system_error&) {
        active = false;
        return false;
    }
    return true;
}

bool WorkerThread::take() {
    const std::lock_guard lock(mutex);
    return takeLocked();
}

void WorkerThread::release() { endUnless(nullptr); }

bool WorkerThread::endUnless(const std::function<bool()>& hasMore) {
    const std::lock_guard lock(mutex);
    if (hasMore && !stopRequested && hasMore()) {
        error = 0;
        return false;
    }
    active = false;
    changed.notify_all();
    return true;
}

void WorkerThread::requestStop() {
    const std::lock_guard lock(mutex);
    stopRequested = true;
    changed.notify_all();
}

void WorkerThread::stop() {
    requestStop();
    {
        std::unique_lock lock(mutex);
        changed.wait(lock, [this] { return !active; });
    }
    if (thread.joinable())
        thread.join();
}

bool WorkerThread::isActive() const {
    const std::lock_guard lock(mutex);
    return active;
}

int WorkerThread::getError() const {
    const std::lock_guard lock(mutex);
    return error;
}

void WorkerThread::setError(int newError) {
    const std::lock_guard lock(mutex);
    keepFirst(newError);
}

void WorkerThread::clearError() {
    const std::lock_guard lock(mutex);
    error = 0;
}

void WorkerThread::setHolds(std::optional<u32> phases) {
    const std::lock_guard lock(mutex);
    holds = phases;
}

u32 WorkerThread::getBlockingMask() const {
    const std::lock_guard lock(mutex);
    return blockingMask;
}

void WorkerThread::modifyBlockingMask(u32 bits, bool set) {
    const std::lock_guard lock(mutex);
    blockingMask = set ? blockingMask | bits : blockingMask & ~bits;
    changed.notify_all();
}

bool WorkerThread::checkContinue() {
    const std::lock_guard lock(mutex);
    if (error)
        return false;
    if (active && !stopRequested)
        return true;
    error = active ? stopError : -1;
    return false;
}

void WorkerThread::pause(std::chrono::milliseconds duration) {
    std::unique_lock lock(mutex);
    changed.wait_for(lock, duration, [this] { return stopRequested; });
}

bool WorkerThread::waitForHolds(std::unique_lock<std::mutex>& lock, u32 phase) {
    if (!holds)
        return true;
    if (phase < 32)
        blockingMask |= (1u << phase) & *holds;
    changed.wait(lock, [this] { return blockingMask == 0 || stopRequested || !active; });
    if (!stopRequested && active)
        return true;
    keepFirst(stopError);
    return false;
}
