// The player's cards, and the formations in which they fight.
#pragma once

#include "framework/types.h"
#include "model/game_area.h"

class Unit_Set : public Kelm::Singleton<Unit_Set> {
public:
    void init() {}
    void update(float) {}
    void forgetPlayer() {}
    static Handlers handlers() { return {}; }

    void loadPlayerCapsule_Req();
    void loadCapsuleFormation_Req(u32 formationType);
    void loadFormationTactics_Req(u32 formationType);
    void loadAllCapsuleFormation(); // both for every type
};
