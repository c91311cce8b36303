/*
 * Takes a deferred task through its states: Tick() lets the delay pass, calls InitDelayTask() once
 * to do the work, and calls UpdateDelayTask() on later ticks until the task is finished. The
 * constructor keeps a handle and an id of the running space and trigger, not pointers, and these
 * are looked up anew at each use. Script commands do their work in run(), and their memory goes
 * through free lists, one for each size.
 */
#include "ui/tasks/delay_task.h"

#include "script/spaces/lua_controller.h"
#include "script/spaces/vesk_space_bank.h"

#include <array>
#include <utility>

std::string GCommandPRIString;

namespace {

constexpr float WOBTIME_PRECISION = 1000; // script times are in milliseconds
constexpr float WOBTIME_EPSILON = 0.0001f;

#ifdef __SANITIZE_ADDRESS__ // its checks see each command
constexpr std::size_t largestKept = 0;
#else
constexpr std::size_t largestKept = 512;
#endif

struct Spare { // the memory of a command that has gone
    Spare* next;
};
std::array<Spare*, largestKept / sizeof(Spare) + 1> spares; // the last that went, by its size in words

}

FDelayTask::FDelayTask(float delaySeconds) : delay(delaySeconds), queueTag(GCommandPRIString) {
    const auto& running = CLuaController::getGlobalControler().getTriggerStack();
    if (running.empty())
        return;
    contextSpace = running.back().space->getHandle();
    contextTrigger = running.back().trigger->getId();
}

void FDelayTask::Tick(double clock) {
    switch (status) {
    case ETaskStatus::fresh:
        startTime = clock;
        status = ETaskStatus::waiting;
        [[fallthrough]];
    case ETaskStatus::waiting:
        // The wait ends once the time passed exceeds the delay by 0.0001: for 0.5 a tick at 0.5
        // still waits, one at 0.51 starts. Delays below 0.0001 start at the first tick.
        if (delay >= WOBTIME_EPSILON && clock - startTime - double(delay) < double(WOBTIME_EPSILON))
            return;
        // Set before the call, so that InitDelayTask() can finish the task by setting another
        // status.
        status = ETaskStatus::starting;
        InitDelayTask(clock);
        return;
    case ETaskStatus::starting:
        status = ETaskStatus::running;
        [[fallthrough]];
    case ETaskStatus::running:
    case ETaskStatus::switchable:
        UpdateDelayTask(clock);
        return;
    case ETaskStatus::finished:
        return;
    }
}

void FDelayTask::Switch(ETaskStatus value) {
    if (status == ETaskStatus::switchable)
        status = value;
}

VeskSpace* FDelayTask::getContextSpace() const { return VeskSpaceBank::getInstance().getLuaSpace(contextSpace); }

VeskTrigger* FDelayTask::getContextTrigger() const {
    VeskSpace* space = getContextSpace();
    return space ? space->getTriggerBank().getTrigger(contextTrigger) : nullptr;
}

std::string FDelayTask::getSource() const {
    const VeskSpace* space = getContextSpace();
    const VeskTrigger* trigger = getContextTrigger();
    return trigger ? std::string("(") + space->getName().c_str() + ":" + trigger->getName().c_str() + ")" : "";
}

FCommandTask::FCommandTask(const char* name, int delayMs, End end)
    : FDelayTask(float(delayMs) / WOBTIME_PRECISION),
      name(name),
      end(end) {}

void* FCommandTask::operator new(std::size_t size) {
    if (size <= largestKept)
        if (Spare*& first = spares[size / sizeof(Spare)])
            return std::exchange(first, first->next);
    return ::operator new(size);
}

// The virtual destructor makes `size` that of the actual class, so a block returns to the list
// from which operator new serves this size.
void FCommandTask::operator delete(void* memory, std::size_t size) {
    if (size > largestKept)
        return ::operator delete(memory);
    Spare*& first = spares[size / sizeof(Spare)];
    first = new (memory) Spare{first};
}

// With End::nextTick the status stays `starting`, and the inherited UpdateDelayTask() finishes the
// task one tick later.
void FCommandTask::InitDelayTask(double) {
    run();
    if (end == End::atOnce)
        SetTaskStatus(ETaskStatus::finished);
}
