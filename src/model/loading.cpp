#include "model/loading.h"

#include "ui/tasks/delay_task_group_manage.h"
#include "ui/tasks/transaction_task.h"

#include <algorithm>

namespace {

constexpr unsigned loadGroupId = 1;

void start(const char* name, float timeOut, bool failEarly, const Requirements& requirements,
           std::function<void(bool)> then) {
    auto end = [requirements = requirements, then = std::move(then)](bool ok) mutable {
        if (!DelayTaskGroupManage::exists()) // the process ends, and the scripts are gone
            return;
        requirements.clear(); // first: a script that tries again must cause a new query
        then(ok);
    };
    auto task = std::make_unique<FTransactionTask>(std::move(end), timeOut, failEarly);
    for (const auto& requirement : requirements)
        task->attachToucher(*requirement);
    DelayTaskGroupManage::getInstance().forceAppendCustomTask(std::move(task), name, loadGroupId);
}

}

Waiters& Waiters::operator=(Waiters&& other) {
    const Waiters old(std::move(*this));
    list = std::move(other.list);
    asker = std::move(other.asker);
    return *this;
}

bool Waiters::join(Requirements& requirements) {
    if (list.size() == list.capacity()) // seldom enough for long lists
        std::erase_if(list, [](const auto& waiter) { return waiter.expired(); });
    list.push_back(requirements.emplace_back(std::make_shared<FTransactionRequire>()));
    if (!asker.expired())
        return false;
    asker = list.back();
    return true;
}

bool Waiters::empty() const {
    return std::all_of(list.rbegin(), list.rend(), [](const auto& waiter) { return waiter.expired(); });
}

void Waiters::resolve(bool ok) {
    forgetQuery();
    for (const auto& waiter : std::exchange(list, {}))
        if (const auto requirement = waiter.lock())
            requirement->onResulted(ok);
}

float timeOutFor(std::size_t items) { return items ? float(items) / g_normalLoadingSpeedPerSec + shortTimeOut : 0; }

void load(const char* name, float timeOut, Requirements requirements, std::function<void()> then) {
    start(name, timeOut, false, requirements, [then = std::move(then)](bool ok) {
        if (ok && then)
            then();
    });
}

void loadOrFail(const char* name, float timeOut, Requirements requirements, std::function<void(bool)> then) {
    start(name, timeOut, true, requirements, std::move(then));
}
