// What the player is told: errors, broadcasts, the loud chat.
#pragma once

#include "model/game_area.h"

class Hint_Set : public Kelm::Singleton<Hint_Set> {
public:
    void init() {}
    void update(float) {}
    static Handlers handlers() { return {}; }
};
