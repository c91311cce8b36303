// What the player owns and suffers: funds, crafts, mail and cooldowns.
#pragma once

#include "framework/service/service.h"
#include "framework/sockets/command.h"

#include <span>

class Property_Set : public Kelm::Singleton<Property_Set> {
public:
    void loadPlayerFund_Req();
    void loadCraftStatus_Req();
    void LoadCooldownStatus_Req(); // its answer ends the loading of the game's data
    void queryMailCount_Req();

    static std::span<const Kelm::SessionCommand> handlers();

private:
    void LoadCooldownStatus_Ack();
};
