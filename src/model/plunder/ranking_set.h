// Rankings of players and guilds.
#pragma once

#include "model/game_area.h"

class Ranking_Set : public Kelm::Singleton<Ranking_Set> {
public:
    void init() {}
    void forgetPlayer() {}
    static Handlers handlers() { return {}; }
};
