// Plunder ("scramble"): the server matches an opponent, shows that player's defence phase by phase, and fights
// each phase that is challenged. Every raid, the player's own or another's, leaves a record with the codes of
// its replays. The scripts of the plunder hear of each step (1051 to 1061). stakes.h says what a raid may bring.
#pragma once

#include "model/cards/card.h"
#include "model/game_area.h"
#include "model/loading.h"
#include "model/plunder/stakes.h"
#include "tables/growth.h"

#include <optional>

namespace Config {
struct RankingScrambleSequence;
}

namespace Proto {

struct CapsuleDeployQueryDesc {
    CapsuleQueryDesc capsule;
    u8 position{};
};

struct P_ZC_ScramblePhaseTargetStatus_Ntf {
    u8 phase{};
    u32 leftTime{}; // until the phase changes
    u16 fieldType{};
    std::vector<CapsuleDeployQueryDesc> deploys;
    std::vector<SkillFacultyPair> faculties;
};

struct P_ZC_CombatCauseResult_Ntf {
    u8 result{};
    i32 assessment{};
    Kelm::fields::Text<49> replayCode;
};

struct ScrambleSequenceDetail { // a phase that was fought
    u8 result{};
    i32 assessment{};
    Kelm::fields::Text<49> replayCode;
    i32 lostReputation{};
    std::vector<FundPair> lostFunds;
    std::vector<CapsuleDeployQueryDesc> ownDeploys, opponentDeploys;
};

struct RankingScrambleRecord {
    u32 recordId{};
    u32 playerId{}; // the opponent
    u32 ruleId{};   // RankingScrambleInfo
    u8 revenge{};
    i32 time{}; // on the server's clock
    i32 fundValue{};
    u8 carried1{};
    u8 revenged{};
    std::vector<ScrambleSequenceDetail> sequences;
};

struct EngageDecisionParams;
struct P_ZC_DiscardScrambleTarget_Ack;
struct P_ZC_ScramblePhaseChallenge_Ack;
struct P_MC_ScrambleContendLocked_Ntf;
struct P_AC_QueryCombatReplay_Ack;

}

class Engage_Set : public GameArea<Engage_Set> {
public:
    using Phase = Proto::P_ZC_ScramblePhaseTargetStatus_Ntf;
    using Record = Proto::RankingScrambleRecord;

    void init() { state = {}; } // keeps the target, though it is no longer held, and the last result
    void forgetPlayer() { kept = {}; }

    // The opponent.
    void MatchScrambleTarget_Req(std::optional<u32> recordToRevenge); // gives up the one that is held
    void DiscardScrambleTarget_Req();
    const ScrambleTarget& getTarget() const { return kept.target; }
    const Phase& getPhase() const { return state.phase; }
    // That phase in the target's rule, or null; valid until the tables are loaded again.
    const Config::RankingScrambleSequence* getCurrentScrambleSequence() const;
    const Proto::CapsuleQueryDesc* findCapsuleDescInCurrentPhase(u8 position) const; // null: none stands there
    void updateEnemyFormationReq(); // sends nothing: the scripts hear of each unit of the defence

    // The battle. The last result may also be that of a chapter.
    void ScramblePhaseChallenge_Req(const Proto::EngageDecisionParams& params);
    const Proto::P_ZC_CombatCauseResult_Ntf& getLastEngageResultResult() const { return kept.lastResult; }
    void clearLastEngageResult() { kept.lastResult = {}; }
    void QueryCombatReplay_Req(const std::string& code);

    // The records. Once they are loaded, the server keeps them current.
    void doLoadScrambleRecordBasic();                                       // with the nicknames of the opponents
    const std::vector<Record>& getRecords() const { return state.records; } // in the order of their arrival
    const Record* findRecord(u32 id) const;

    // An event that the scripts raise themselves.
    void processCustomEvent(int customId, std::vector<Kelm::TinyBinary> arguments, VeskMessageParams params);
    const std::vector<Kelm::TinyBinary>& getCustomEventParams() const { return kept.customEventArguments; }

    static Handlers handlers();

private:
    void onScrambleRecordListedForLoad();

    void MatchScrambleTarget_Ack(const ScrambleTarget& ack);
    void DiscardScrambleTarget_Ack(const Proto::P_ZC_DiscardScrambleTarget_Ack&);
    void ScramblePhaseTargetStatus_Ntf(const Phase& phase);
    void ScramblePhaseCanceled_Ntf();
    void ScramblePhaseChallenge_Ack(const Proto::P_ZC_ScramblePhaseChallenge_Ack& ack);
    void CombatCauseResult_Ntf(const Proto::P_ZC_CombatCauseResult_Ntf& ntf);
    void QueryCombatReplay_Ack(const Proto::P_AC_QueryCombatReplay_Ack& ack);
    void LoadScrambleRecords_Ack();
    void ScrambleRecordUpdated_Ntf(const std::vector<Record>& records);
    void ScrambleRecordRemoved_Ntf(const std::vector<u32>& ids);
    void ScrambleContendLocked_Ntf(const Proto::P_MC_ScrambleContendLocked_Ntf&);

    struct State {
        bool holdsTarget = false;
        Phase phase;
        std::vector<Record> records;
        bool recordsLoaded = false;
        Waiters recordWaiters;
    };
    struct Kept {
        ScrambleTarget target;
        Proto::P_ZC_CombatCauseResult_Ntf lastResult;
        std::vector<Kelm::TinyBinary> customEventArguments;
    };
    State state;
    Kept kept;
};
