// Progress of the tutorial.
#pragma once

#include "model/game_area.h"

class Novice_Set : public Kelm::Singleton<Novice_Set> {
public:
    void init() {}
    void update(float) {}
    void forgetPlayer() {}
};
