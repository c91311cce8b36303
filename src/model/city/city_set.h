// The player's city: its buildings, where they stand, and what they gather.
#pragma once

#include "model/game_area.h"

class City_Set : public Kelm::Singleton<City_Set> {
public:
    void update(float) {}
    void forgetPlayer() {}
};
