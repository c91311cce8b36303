/*
 * Ends a loading transaction by a single call of its callback, whichever comes first: the last
 * requirement detaches, one fails early, the time runs out or the task dies. Requirement and task
 * point at each other, and whichever dies first takes itself out of the other.
 */
#include "ui/tasks/transaction_task.h"

FTransactionRequire::~FTransactionRequire() {
    if (task)
        task->detachToucher(*this);
}

void FTransactionRequire::onResulted(bool ok) {
    if (!task)
        return;
    if (ok)
        task->detachToucher(*this);
    else
        task->failedForRequire(*this);
}

FTransactionTask::FTransactionTask(std::function<void(bool)> then, float timeoutSeconds, bool failEarly)
    : FDelayTask(timeoutSeconds),
      then(std::move(then)),
      failEarly(failEarly) {}

FTransactionTask::~FTransactionTask() {
    forceFinish(false);
    for (FTransactionRequire* require : requirements)
        require->task = nullptr;
}

bool FTransactionTask::attachToucher(FTransactionRequire& require) {
    if (require.task)
        return false;
    requirements.insert(&require);
    require.task = this;
    return true;
}

bool FTransactionTask::detachToucher(FTransactionRequire& require) {
    if (require.task != this)
        return false;
    requirements.erase(&require);
    require.task = nullptr;
    if (requirements.empty())
        delay = 0;
    return true;
}

bool FTransactionTask::forceFinish(bool success) {
    const auto end = std::exchange(then, nullptr); // before the call, which may come back here
    if (end)
        end(success);
    return end != nullptr;
}

void FTransactionTask::failedForRequire(FTransactionRequire& require) {
    if (failEarly)
        forceFinish(false);
    else
        detachToucher(require);
}

// Due at the time-out, or soon after detachToucher() has set the delay to 0. Requirements that are
// still open fail the transaction only with failEarly; without it a time-out gives then(true).
void FTransactionTask::InitDelayTask(double) { forceFinish(requirements.empty() || !failEarly); }
