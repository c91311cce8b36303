// Plunder: opponents, challenges and their records.
#pragma once

#include "framework/bytes/record.h"
#include "model/game_area.h"

namespace Proto {

struct P_ZC_CombatCauseResult_Ntf {
    u8 result{};
    i32 assessment{};
    Kelm::fields::Text<49> replayCode;
};

}

class Engage_Set : public Kelm::Singleton<Engage_Set> {
public:
    void init() {}
    void forgetPlayer() { lastResult = {}; }

    // How the last battle ended, also one of a chapter.
    const Proto::P_ZC_CombatCauseResult_Ntf& getLastEngageResultResult() const { return lastResult; }
    void clearLastEngageResult() { lastResult = {}; }

    static Handlers handlers() { return {}; }

private:
    Proto::P_ZC_CombatCauseResult_Ntf lastResult;
};
