// Plays a battle that the server has decided.
#pragma once

#include "model/game_area.h"

class Competition_Set : public Kelm::Singleton<Competition_Set> {
public:
    void init() {}
    void update(float) {}
    void setSelfGroup(int side) { selfGroup = side; }
    static Handlers handlers() { return {}; }

private:
    int selfGroup = 0;
};
