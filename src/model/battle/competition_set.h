// Plays a battle that the server has decided.
#pragma once

#include "model/game_area.h"

class Competition_Set : public Kelm::Singleton<Competition_Set> {
public:
    void init() {}
    void update(float) {}
    static Handlers handlers() { return {}; }
};
