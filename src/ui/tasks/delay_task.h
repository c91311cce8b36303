// One deferred command: made when a script calls, carried out on a later frame, once its delay has
// passed. It remembers the script trigger that asked for it.
#pragma once

#include "script/vesk_name.h"

#include <functional>
#include <memory>
#include <string>

class VeskSpace;
class VeskTrigger;

// The queue tag of the tasks that are made from now on; CleanupQueuePRI() finds them by it.
extern std::string GCommandPRIString;

class FDelayTask {
public:
    enum class ETaskStatus { fresh, waiting, starting, running, finished, switchable };

    explicit FDelayTask(float delaySeconds);
    virtual ~FDelayTask() = default;
    FDelayTask(const FDelayTask&) = delete;

    void Tick(double clock); // seconds; the delay counts from the first call

    ETaskStatus GetTaskStatus() const { return status; }
    void SetTaskStatus(ETaskStatus value) { status = value; }

    // Null when no trigger ran as the task was made, or when its space is gone by now.
    VeskSpace* getContextSpace() const;
    VeskTrigger* getContextTrigger() const;
    std::string getSource() const; // "(space:trigger)", or "" without them

    const std::string& getQueueTag() const { return queueTag; }

    // The game itself never calls this.
    void Switch(ETaskStatus value); // only out of `switchable`

protected:
    // Does the work. A task that leaves its status alone gets UpdateDelayTask() from the next tick on.
    virtual void InitDelayTask(double clock) = 0;
    virtual void UpdateDelayTask(double /*clock*/) { status = ETaskStatus::finished; }

    float delay; // seconds

private:
    friend class DelayTaskGroupManage;

    double startTime = 0;
    int generation = 0; // how many tasks without a delay have led to this one
    ETaskStatus status = ETaskStatus::fresh;
    VeskSpaceHandle contextSpace;
    u16 contextTrigger = 0xFFFF;
    const std::string queueTag;
};

// A command of a script.
class FCommandTask : public FDelayTask {
public:
    enum class End { atOnce, nextTick };

    const char* getName() const { return name; }

    // Thousands may come and go in each frame: they use the same memory again and again.
    static void* operator new(std::size_t size);
    static void operator delete(void* memory, std::size_t size);

protected:
    // `name` is the command's, for reports; it has to be a literal.
    FCommandTask(const char* name, int delayMs, End end);

private:
    void InitDelayTask(double clock) override;
    virtual void run() = 0;

    const char* const name;
    const End end;
};

// Any command, as a function that holds copies of its arguments.
template<class Command> std::unique_ptr<FDelayTask> makeCommandTask(const char* name, int delayMs, Command&& command,
                                                                    FCommandTask::End end = FCommandTask::End::atOnce) {
    struct Task final : FCommandTask {
        Task(const char* name, int delayMs, Command&& command, End end)
            : FCommandTask(name, delayMs, end),
              command(std::forward<Command>(command)) {}
        void run() override { command(); }
        std::decay_t<Command> command;
    };
    return std::unique_ptr<FDelayTask>(new Task(name, delayMs, std::forward<Command>(command), end));
}
