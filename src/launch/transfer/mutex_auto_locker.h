// Holds a mutex that somebody else chose: a manager locks its own mutex through the locker of the
// caller, who then reads the manager's lists until the locker goes.
#pragma once

#include <mutex>

class MutexAutoLocker {
public:
    explicit MutexAutoLocker(std::mutex* mutex = nullptr) { relock(mutex); }
    void relock(std::mutex* mutex) { // lets go of the one held before
        lock = {};
        if (mutex)
            lock = std::unique_lock(*mutex);
    }

private:
    std::unique_lock<std::mutex> lock;
};
