// Friends and invitations.
#pragma once

#include "model/game_area.h"

class Relationship_Set : public Kelm::Singleton<Relationship_Set> {
public:
    void init() {}
    static Handlers handlers() { return {}; }
};
