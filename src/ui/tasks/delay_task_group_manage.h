// The queue of all deferred commands. Tasks wait in named groups, and a group lives until its last
// task has finished. Tasks are accepted only while a group is open: whoever raises an event of the
// interface opens one around the delivery, so that all commands of its triggers land there. The main
// loop ticks the queue once a frame.
//
//     raiseScriptEvent(EvLoadingBeginMsg(), "EvLoadingBeginMsg");
//
// The game areas raise theirs without a group (tellScripts), but for the effects of a battle.
//
// Tasks and groups may come and go while the queue is ticking. What a task queues without a delay runs in
// the same pass, but a chain that won't end goes on in the next one.
#pragma once

#include "framework/service/service.h"
#include "script/vesk_game.h"
#include "ui/tasks/delay_task.h"

#include <list>
#include <vector>

class VeskMessage;

enum DelayTaskGroupType : int {
    eventGroup = 0,
    competitionEffectGroup = 3, // its delays follow the speed of the battle playback
};

class DelayTaskGroupManage : public Kelm::Singleton<DelayTaskGroupManage> {
public:
    ~DelayTaskGroupManage() { clearAll(); }

    bool createNewDelayTaskGroup(const std::string& name, int type); // false: a box says that one is open
    void endDelayTaskGroup();

    void queueTask(std::unique_ptr<FDelayTask> task); // without an open group the task is lost, with a warning
    // Also without an open group: then in one of its own, of type -id.
    void forceAppendCustomTask(std::unique_ptr<FDelayTask> task, const std::string& name, unsigned id);

    void update(double clock); // seconds that the main loop has run

    void CleanupQueuePRI(std::string_view tag); // finishes the tasks with this queue tag, started or not
    void CleanupQueueHandle(int type);          // drops all groups of the type, and all that have finished
    void clearAll();

    FDelayTask* getTickingTask() const { return tickingTask; }

    void setCurCompetitionAccelerate(int percent); // above 0; counts for tasks queued from now on
    float getCurCompetitionAccelerate() const { return 100.0f / float(competitionPercent); } // factor for delays
    int getCompetitionAccelerateMultiplyValue() const { return competitionPercent; }
    bool getCurIsCompetitionEffect() const { return competitionEffect; } // a task of such a group ticks

private:
    struct DelayTaskGroupInfo {
        std::string name;
        int type;
        std::vector<std::unique_ptr<FDelayTask>> tasks{};
        bool dropped = false; // by one of its own tasks; goes when that has returned

        bool finished() const;
    };
    using Groups = std::list<DelayTaskGroupInfo>;
    template<class Condition> void drop(Condition condition);
    void tickTasks(DelayTaskGroupInfo& group, double clock);

    Groups groups; // the open one is the last
    bool open = false;
    DelayTaskGroupInfo* tickingGroup = nullptr;
    FDelayTask* tickingTask = nullptr;
    bool hasFollowUp = false; // the task that ticks
    int chainLinksLeft = 0;   // in this pass
    int competitionPercent = 100;
    bool competitionEffect = false;
};

// Queues a command of a script. `name` has to be a literal.
template<class Command>
void queueCommand(const char* name, int delayMs, Command&& command, FCommandTask::End end = FCommandTask::End::atOnce) {
    DelayTaskGroupManage::getInstance().queueTask(makeCommandTask(name, delayMs, std::forward<Command>(command), end));
}

// Tells the scripts of an event, within a task group of its own. When another event is being handled, its
// group takes the commands, and stays open. `params` are what the handlers of a custom event read.
void raiseScriptEvent(const VeskMessage& message, const std::string& groupName, int groupType = eventGroup,
                      const VeskMessageParams* params = nullptr);
