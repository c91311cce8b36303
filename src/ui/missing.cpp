#include "ui/missing.h"

#include "script/spaces/vesk_space.h"
#include "ui/tasks/delay_task_group_manage.h"

#include <set>

void reportMissing(const char* kind, const std::string& name) {
    constexpr std::size_t mostNames = 1000, longestName = 100; // other players can make up names without end
    static std::set<std::string> told;
    if (name.empty() || told.size() == mostNames)
        return;
    const std::string text = name.substr(0, longestName) + ": no such " + kind;
    if (!told.insert(text).second)
        return;
    const FDelayTask* command = DelayTaskGroupManage::getInstance().getTickingTask();
    veskError("%s%s", text.c_str(), (GVeskSpace || !command ? GetVeskPlace() : command->getSource()).c_str());
}
