// A loading transaction: waits until all its requirements have reported, or until its time-out has
// passed, and then ends, exactly once. The game areas use it through model/loading.h.
#pragma once

#include "ui/tasks/delay_task.h"

#include <functional>
#include <set>
#include <utility>
#include <vector>

class FTransactionTask;

// One awaited answer. It belongs to one transaction at most, and may die before it.
class FTransactionRequire {
public:
    FTransactionRequire() = default;
    virtual ~FTransactionRequire();
    FTransactionRequire(const FTransactionRequire&) = delete;

    void onResulted(bool ok);

    // The game itself calls none of these.

    bool isAttached() const { return task; }
    // Tells all of them, and empties the list first: an answer may start the next queries.
    template<class Require> static void cleanResultSharedList(std::vector<std::shared_ptr<Require>>& list, bool ok) {
        for (const auto& require : std::exchange(list, {}))
            require->onResulted(ok);
    }

private:
    friend FTransactionTask;
    FTransactionTask* task = nullptr;
};

class FTransactionTask : public FDelayTask {
public:
    // With failEarly the first requirement that fails ends the transaction, and so does the time-out: then(false).
    FTransactionTask(std::function<void(bool ok)> then, float timeoutSeconds, bool failEarly);
    ~FTransactionTask() override; // one that has not ended fails

    bool attachToucher(FTransactionRequire& require); // false: it waits for another transaction already
    bool detachToucher(FTransactionRequire& require); // after the last one the transaction ends with the next tick

    bool forceFinish(bool success); // false: it had ended before
    void failedForRequire(FTransactionRequire& require);

protected:
    void InitDelayTask(double clock) override;

private:
    std::function<void(bool ok)> then; // null: the transaction has ended
    const bool failEarly;
    std::set<FTransactionRequire*> requirements;
};
