// Achievements and chapters.
#pragma once

#include "model/game_area.h"

class Quest_Set : public Kelm::Singleton<Quest_Set> {
public:
    void init() {}
    void update(float) {}
    static Handlers handlers() { return {}; }

    void CZ_LoadAchievementStatus_Req();
};
