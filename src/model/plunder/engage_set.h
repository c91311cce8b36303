// Plunder: opponents, challenges and their records.
#pragma once

#include "model/game_area.h"

class Engage_Set : public Kelm::Singleton<Engage_Set> {
public:
    void init() {}
    void forgetPlayer() {}
    static Handlers handlers() { return {}; }
};
