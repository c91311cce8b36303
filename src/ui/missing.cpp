/*
 * Writes each distinct warning to the log once, with the place in the scripts that caused it, up
 * to a fixed number.
 */
#include "ui/missing.h"

#include "script/spaces/vesk_space.h"
#include "ui/tasks/delay_task_group_manage.h"

#include <set>

// Other players can make up names without end.
static constexpr std::size_t mostReports = 1000, longestName = 100;

void reportMissing(const char* kind, const std::string& name) {
    if (!name.empty())
        reportOnce(name.substr(0, longestName) + ": no such " + kind);
}

void reportOnce(const std::string& text) {
    static std::set<std::string> told;
    // Testing the size first keeps the set from growing further.
    if (told.size() == mostReports || !told.insert(text).second)
        return;
    // With no script running, the place is the trigger that queued the ticking task.
    const FDelayTask* command = DelayTaskGroupManage::getInstance().getTickingTask();
    veskError("%s%s", text.c_str(), (GVeskSpace || !command ? GetVeskPlace() : command->getSource()).c_str());
    if (told.size() == mostReports)
        veskError("These were %zu such warnings. The log says no more of them.", mostReports);
}
