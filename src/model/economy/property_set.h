// What the player owns and suffers: funds, crafts, mail and cooldowns.
#pragma once

#include "model/game_area.h"

class Property_Set : public Kelm::Singleton<Property_Set> {
public:
    void init() {}
    void update(float) {}

    void loadPlayerFund_Req();
    void loadCraftStatus_Req();
    void LoadCooldownStatus_Req(); // its answer ends the loading of the game's data
    void queryMailCount_Req();

    static Handlers handlers();

private:
    void LoadCooldownStatus_Ack();
};
