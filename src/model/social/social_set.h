// What we know of other players, and the campaigns.
#pragma once

#include "model/game_area.h"

class Social_Set : public Kelm::Singleton<Social_Set> {
public:
    void init() {}
    void forgetPlayer() {}
    static Handlers handlers() { return {}; }

    void onChangingLoginServer() {} // nothing is kept yet that belongs to the old server
};
