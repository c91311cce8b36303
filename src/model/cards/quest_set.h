// Achievements and chapters.
#pragma once

#include "framework/service/service.h"

class Quest_Set : public Kelm::Singleton<Quest_Set> {
public:
    void CZ_LoadAchievementStatus_Req();
};
