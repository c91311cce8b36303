// The player's guild and its members.
#pragma once

#include "model/game_area.h"

class Guild_Set : public Kelm::Singleton<Guild_Set> {
public:
    void init() {}
    static Handlers handlers() { return {}; }
};
