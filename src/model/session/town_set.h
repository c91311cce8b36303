// Joins the town after login and waits there until the player's home base ("howff") is loaded.
#pragma once

#include "model/game_area.h"

namespace Proto {
struct P_GC_JoinTownResult_Ntf;
struct P_ZC_HowffLoaded_Ack;
}

class Town_Set : public GameArea<Town_Set> {
public:
    void joinTown();
    void howffLoaded_Req();

    static Handlers handlers();

private:
    void joinTownResult_Ntf(const Proto::P_GC_JoinTownResult_Ntf& ntf);
    void LinkHowff_Ntf();
    void howffLoaded_Ack(const Proto::P_ZC_HowffLoaded_Ack& ack);
};
