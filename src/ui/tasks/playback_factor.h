// What the times of movements are multiplied by: 0.5 while a command of a battle at 200 percent runs, and 1
// for all commands outside of battles.
#pragma once

#include "ui/tasks/delay_task_group_manage.h"

inline float playbackFactor() {
    const DelayTaskGroupManage& queue = DelayTaskGroupManage::getInstance();
    return queue.getCurIsCompetitionEffect() ? queue.getCurCompetitionAccelerate() : 1;
}
