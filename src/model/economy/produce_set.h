// Production lines.
#pragma once

#include "model/game_area.h"

class Produce_Set : public Kelm::Singleton<Produce_Set> {
public:
    void init() {}
    void update(float) {}
    static Handlers handlers() { return {}; }

    void loadProduceLine_Req();
};
