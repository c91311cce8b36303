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

FTransactionTask::FTransactionTask(std::unique_ptr<FTransactionExecuter> executer, float timeoutSeconds, bool failEarly)
    : FDelayTask(timeoutSeconds),
      executer(std::move(executer)),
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
    // Taken out before the call: what the executer raises may come back here.
    const auto ending = std::exchange(executer, nullptr);
    if (!ending)
        return false;
    if (success)
        ending->doAction(*this);
    else
        ending->doFailed(*this);
    return true;
}

void FTransactionTask::failedForRequire(FTransactionRequire& require) {
    if (failEarly)
        forceFinish(false);
    else
        detachToucher(require);
}

void FTransactionTask::InitDelayTask(double) { forceFinish(requirements.empty() || !failEarly); }
