/*
 * Holds the queued commands of scripts in groups and ticks them in update(). raiseScriptEvent()
 * opens a group, the commands of the scripts that answer land in it, and closing it only ends the
 * queueing: the group stays until its tasks have finished. One group at most is open, the last in
 * the list. A ticking task may itself raise events or drop groups, so removed groups are first
 * moved out of the list and destroyed afterwards.
 */
#include "ui/tasks/delay_task_group_manage.h"

#include "engine/app/platform.h"
#include "framework/log/log.h"
#include "script/spaces/vesk_space.h"
#include "script/triggers/events.h"
#include "ui/time_checker.h"

#include <algorithm>
#include <optional>
#include <typeinfo>

namespace {

// A task without a delay that a ticking task queues is one generation further, up to 4. Tasks of
// generation 4 share 1000 links in each pass, so a chain that queues itself without end can't hold
// up the frame for ever.
constexpr int chainGeneration = 4, chainLinksPerPass = 1000;
constexpr float shortestWait = 0.0005f; // seconds; a fast playback shrinks a delay until nobody waits for it

const char* nameOf(const FDelayTask& task) {
    const auto* command = dynamic_cast<const FCommandTask*>(&task);
    return command ? command->getName() : typeid(task).name();
}

}

// True for a group without tasks as well, so an event that queued nothing leaves no group behind.
bool DelayTaskGroupManage::DelayTaskGroupInfo::finished() const {
    return std::ranges::all_of(
        tasks, [](const auto& task) { return task->GetTaskStatus() == FDelayTask::ETaskStatus::finished; });
}

bool DelayTaskGroupManage::createNewDelayTaskGroup(const std::string& name, int type) {
    if (open) {
        engine::messageBox("not create task group = " + name, "ERROR");
        return false;
    }
    groups.push_back({name, type});
    return open = true;
}

void DelayTaskGroupManage::endDelayTaskGroup() { open = false; }

void DelayTaskGroupManage::queueTask(std::unique_ptr<FDelayTask> task) {
    if (open && !groups.empty()) {
        DelayTaskGroupInfo& group = groups.back();
        // Comes before the test for the shortest wait, which has to judge the delay as it is after
        // the change.
        if (group.type == competitionEffectGroup)
            task->delay *= getCurCompetitionAccelerate();
        if (tickingTask && task->delay < shortestWait) {
            task->generation = std::min(tickingTask->generation + 1, chainGeneration);
            hasFollowUp = true;
        }
        group.tasks.push_back(std::move(task));
        return;
    }
    const std::string message = "add Task error = not task group" + task->getSource() + GetVeskPlace();
    Kelm::Log::logecho_f(Kelm::WARN_LOG_LEVEL, "%s:%s", "void DelayTaskGroupManage::queueTask(FDelayTask*)",
                         message.c_str());
}

void DelayTaskGroupManage::forceAppendCustomTask(std::unique_ptr<FDelayTask> task, const std::string& name,
                                                 unsigned id) {
    // When a group is open already, the task joins it, `name` and `id` go unused, and the group
    // stays open for its owner.
    const bool opened = !open && createNewDelayTaskGroup(name, -int(id));
    queueTask(std::move(task));
    if (opened)
        endDelayTaskGroup();
}

void DelayTaskGroupManage::update(double clock) {
    chainLinksLeft = chainLinksPerPass;
    Groups gone; // destroyed last: the end of a task may raise events, and these open groups
    for (auto group = groups.begin(); group != groups.end();) {
        tickTasks(*group, clock);
        // Steps on before the splice, which would carry the iterator over into `gone`, but after
        // the ticking, so that groups opened meanwhile at the end of the list still get their turn
        // in this pass.
        const auto ticked = group++;
        if (ticked->dropped || ticked->finished())
            gone.splice(gone.end(), groups, ticked);
    }
    competitionEffect = false;
}

void DelayTaskGroupManage::tickTasks(DelayTaskGroupInfo& group, double clock) {
    const TimeChecker check("DelayTaskGroup", group.name, int(group.tasks.size()), 30);
    competitionEffect = group.type == competitionEffectGroup;
    const bool checksTasks = VeskGame::get().isTimeOutCheckerEnabled();
    tickingGroup = &group;
    // Goes by index because a task may queue more into this group and make the vector grow. The
    // tasks themselves don't move then, so `task` stays valid.
    for (std::size_t i = 0; i < group.tasks.size() && !group.dropped; ++i) {
        FDelayTask& task = *group.tasks[i];
        const bool inChain = task.generation == chainGeneration;
        if (inChain && chainLinksLeft == 0)
            continue;
        std::optional<TimeChecker> itemCheck;
        if (checksTasks)
            itemCheck.emplace("DelayTaskItem", nameOf(task), int(group.tasks.size()), 8);
        tickingTask = &task;
        task.Tick(clock);
        tickingTask = nullptr;
        // The mark is cleared after each task, but only a task of generation 4 that queued a
        // follow-up uses up a link.
        if (std::exchange(hasFollowUp, false) && inChain)
            --chainLinksLeft;
    }
    tickingGroup = nullptr;
}

template<class Condition> void DelayTaskGroupManage::drop(Condition condition) {
    Groups gone; // destroyed after the list is whole again
    for (auto group = groups.begin(); group != groups.end();) {
        const auto next = std::next(group);
        if (!condition(*group)) {
        } else if (&*group == tickingGroup) {
            // Destroying this group would destroy the task that is running. The mark ends the loop
            // in tickTasks() after that task, and update() then removes the group.
            group->dropped = true;
        } else {
            gone.splice(gone.end(), groups, group);
        }
        group = next;
    }
}

// Only marks the tasks: Tick() ignores them from now on, and they are freed together with their
// group.
void DelayTaskGroupManage::CleanupQueuePRI(std::string_view tag) {
    for (DelayTaskGroupInfo& group : groups)
        for (const auto& task : group.tasks)
            if (task->getQueueTag() == tag)
                task->SetTaskStatus(FDelayTask::ETaskStatus::finished);
}

void DelayTaskGroupManage::CleanupQueueHandle(int type) {
    // The open group only loses its tasks: the commands that follow still need it.
    std::vector<std::unique_ptr<FDelayTask>> gone;
    if (open && groups.back().type == type)
        gone.swap(groups.back().tasks);
    // Once emptied, the open group counts as finished, and the condition below would remove it
    // without this exception.
    const DelayTaskGroupInfo* kept = open ? &groups.back() : nullptr;
    drop([&](const DelayTaskGroupInfo& group) { return &group != kept && (group.type == type || group.finished()); });
}

void DelayTaskGroupManage::clearAll() {
    open = false;
    drop([](const DelayTaskGroupInfo&) { return true; });
}

void DelayTaskGroupManage::setCurCompetitionAccelerate(int percent) {
    if (percent > 0)
        competitionPercent = percent;
}

void raiseScriptEvent(const VeskMessage& message, const std::string& groupName, int groupType,
                      const VeskMessageParams* params) {
    struct Group { // ends in the opposite order, whatever the scripts throw
        // Inside an open group no new one is made: the commands join the outer group, which the
        // destructor then leaves open. `opened` has to be declared before `outerTag`, whose value
        // depends on it.
        Group(const std::string& name, int type)
            : opened(DelayTaskGroupManage::getInstance().createNewDelayTaskGroup(name, type)),
              outerTag(opened ? std::string() : GCommandPRIString) {}
        ~Group() {
            if (opened)
                DelayTaskGroupManage::getInstance().endDelayTaskGroup();
            GCommandPRIString = outerTag;
        }
        const bool opened;
        const std::string outerTag;
    };
    const Group group(groupName, groupType);
    params ? tellScripts(message, *params) : tellScripts(message);
}
