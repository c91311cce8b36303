#include "model/plunder/engage_set.h"

#include "model/battle/competition_set.h"
#include "model/cards/effects.h"
#include "model/cards/quest_set.h"
#include "model/cards/unit_set.h"
#include "model/exchange.h"
#include "model/guide/hint_set.h"
#include "model/session/login_set.h"
#include "model/social/social_set.h"
#include "script/triggers/events.h"
#include "tables/ranking.h"

namespace Proto {

struct P_ZC_DiscardScrambleTarget_Ack {
    u16 code{};
};

struct P_ZC_ScramblePhaseChallenge_Ack {
    static constexpr std::size_t onFailure = 1;
    u16 code{};
    i32 carried1{};
    i32 carried2{};
};

struct P_MC_ScrambleContendLocked_Ntf {
    u32 carried1{};
    u32 carried2{};
};

struct P_AC_QueryCombatReplay_Ack {
    u16 code{};
};

}

void Engage_Set::MatchScrambleTarget_Req(std::optional<u32> recordToRevenge) {
    if (state.holdsTarget)
        DiscardScrambleTarget_Req();
    sendRequest(Proto::CZ_MATCHSCRAMBLETARGET_REQ, ownScrambleRule,
                recordToRevenge ? std::vector{*recordToRevenge} : std::vector<u32>());
}

void Engage_Set::DiscardScrambleTarget_Req() { sendRequest(Proto::CZ_DISCARDSCRAMBLETARGET_REQ, ownScrambleRule); }

const Config::RankingScrambleSequence* Engage_Set::getCurrentScrambleSequence() const {
    const auto rule = RankingScrambleInfoReader::getInstance().getItem(kept.target.ruleId);
    return rule && state.phase.phase < rule->sequences.size() ? &rule->sequences[state.phase.phase] : nullptr;
}

const Proto::CapsuleQueryDesc* Engage_Set::findCapsuleDescInCurrentPhase(u8 position) const {
    const auto found = std::ranges::find(state.phase.deploys, position, &Proto::CapsuleDeployQueryDesc::position);
    return found == state.phase.deploys.end() ? nullptr : &found->capsule;
}

// A phase without cards of the opponent is defended by the units that the table names.
void Engage_Set::updateEnemyFormationReq() {
    const Phase phase = state.phase;
    Formations& formations = Unit_Set::getInstance().formations();

    const auto rule = RankingScrambleInfoReader::getInstance().getItem(ownScrambleRule);
    if (phase.deploys.empty() && rule && phase.phase < rule->sequences.size())
        for (const u32 deployTemplate : rule->sequences[phase.phase].enemyDeployIds)
            formations.scrambleChallengeAsDeploy(deployTemplate);

    for (const auto& [capsule, position] : phase.deploys)
        formations.scrambleChallengeEnemyFormationUpdate(getWaiguantexingID(capsule.type, capsule.phase), position,
                                                         getFacultyLevelFrom(capsule, levelFaculty),
                                                         storeFacultyPairWithoutDefault(capsule.card(), Traits::with));
}

void Engage_Set::ScramblePhaseChallenge_Req(const Proto::EngageDecisionParams& params) {
    if (!sendRequest(Proto::CZ_SCRAMBLEPHASECHALLENGE_REQ, params))
        return;
    Quest_Set::getInstance().setChapterFinalExperience(0);
    clearLastEngageResult();
    doTraceLog("ScramblePhaseChallenge_Req");
}

void Engage_Set::QueryCombatReplay_Req(const std::string& code) {
    sendRequest(Proto::CA_QUERYCOMBATREPLAY_REQ, Kelm::fields::Text<49>(code.substr(0, 48)));
}

void Engage_Set::doLoadScrambleRecordBasic() {
    if (state.recordsLoaded)
        return onScrambleRecordListedForLoad();
    Requirements wanted;
    if (state.recordWaiters.join(wanted))
        sendRequest(Proto::CZ_LOADSCRAMBLERECORDS_REQ);
    load("void Engage_Set::doLoadScrambleRecordBasic()", shortTimeOut, std::move(wanted),
         [this] { onScrambleRecordListedForLoad(); });
}

void Engage_Set::onScrambleRecordListedForLoad() {
    std::set<u32> opponents;
    for (const Record& record : state.records)
        opponents.insert(record.playerId);
    Requirements wanted;
    Social_Set::getInstance().loadForNickName({opponents.begin(), opponents.end()}, wanted);
    const float timeOut = wanted.empty() ? 0 : 8;
    load("void Engage_Set::onScrambleRecordListedForLoad()", timeOut, std::move(wanted),
         [] { tellScripts(EvLoadScrambleRecordMsg()); });
}

const Engage_Set::Record* Engage_Set::findRecord(u32 id) const {
    const auto found = std::ranges::find(state.records, id, &Record::recordId);
    return found == state.records.end() ? nullptr : &*found;
}

void Engage_Set::processCustomEvent(int customId, std::vector<Kelm::TinyBinary> arguments, VeskMessageParams params) {
    kept.customEventArguments = std::move(arguments);
    tellScripts(EvScrambleChallengeCustomEventIdMsg(customId), std::move(params));
}

void Engage_Set::MatchScrambleTarget_Ack(const ScrambleTarget& ack) {
    kept.target = ack;
    if (ack.code == Proto::ERROR_OK) {
        state.holdsTarget = true;
        for (Record& record : state.records)
            if (std::ranges::count(ack.revengedRecords, record.recordId))
                record.revenged = 1;
        return tellScripts(EvMatchScrambleTargetSucceedMsg());
    }

    Login_Set::getInstance().setLastError(ack.code);
    tellScripts(EvMatchScrambleTargetFailedMsg());
    static constexpr std::pair<u16, const char*> hints[] = {{Proto::ERROR_INSUFFICIENCY, "Error_006"},
                                                            {Proto::ERROR_COUNT, "Error_007"},
                                                            {Proto::ERROR_ASSISTANT, "Error_008"}};
    for (const auto& [code, hint] : hints)
        if (code == ack.code)
            Hint_Set::getInstance().processErrorhint(hint);
}

void Engage_Set::DiscardScrambleTarget_Ack(const Proto::P_ZC_DiscardScrambleTarget_Ack&) { state.holdsTarget = false; }

void Engage_Set::ScramblePhaseTargetStatus_Ntf(const Phase& phase) {
    state.phase = phase;
    tellScripts(EvScramblePhaseTargetStatusUpdateMsg());
}

void Engage_Set::ScramblePhaseCanceled_Ntf() { tellScripts(EvDiscardScrambleTargetMsg()); }

void Engage_Set::ScramblePhaseChallenge_Ack(const Proto::P_ZC_ScramblePhaseChallenge_Ack& ack) {
    Quest_Set::getInstance().stopCollecting();
    Competition_Set::getInstance().setSelfGroup(0);
    if (ack.code == Proto::ERROR_OK)
        return tellScripts(EvStartPrepareBattleMsg());
    Login_Set::getInstance().setLastError(ack.code);
    tellScripts(EvFailedChallengeForBattleMsg());
}

// What comes in from now on are the gains of that battle.
void Engage_Set::CombatCauseResult_Ntf(const Proto::P_ZC_CombatCauseResult_Ntf& ntf) {
    kept.lastResult = ntf;
    Quest_Set::getInstance().startCollecting();
}

void Engage_Set::QueryCombatReplay_Ack(const Proto::P_AC_QueryCombatReplay_Ack& ack) {
    if (ack.code != Proto::ERROR_OK)
        Login_Set::getInstance().setLastError(ack.code);
    tellScripts(EvLoadReplayResultMsg(ack.code == Proto::ERROR_OK));
}

void Engage_Set::LoadScrambleRecords_Ack() {
    state.recordsLoaded = true;
    state.recordWaiters.resolve(true);
}

void Engage_Set::ScrambleRecordUpdated_Ntf(const std::vector<Record>& records) {
    for (const Record& record : records) {
        const auto found = std::ranges::find(state.records, record.recordId, &Record::recordId);
        if (found == state.records.end())
            state.records.push_back(record);
        else
            *found = record;
    }
}

void Engage_Set::ScrambleRecordRemoved_Ntf(const std::vector<u32>& ids) {
    std::erase_if(state.records, [&](const Record& record) { return std::ranges::count(ids, record.recordId); });
}

void Engage_Set::ScrambleContendLocked_Ntf(const Proto::P_MC_ScrambleContendLocked_Ntf&) {
    Login_Set::getInstance().scrambleContendLocked();
}

Handlers Engage_Set::handlers() {
    using Set = Engage_Set;
    using namespace Proto;
    static const Kelm::SessionCommand list[] = {
        answer<&Set::MatchScrambleTarget_Ack>(ZC_MATCHSCRAMBLETARGET_ACK, "P_ZC_MatchScrambleTarget_Ack code ="),
        answer<&Set::DiscardScrambleTarget_Ack>(ZC_DISCARDSCRAMBLETARGET_ACK, "P_ZC_DiscardScrambleTarget_Ack code="),
        answer<&Set::ScramblePhaseTargetStatus_Ntf>(ZC_SCRAMBLEPHASETARGETSTATUS_NTF,
                                                    "P_ZC_ScramblePhaseTargetStatus_Ntf"),
        answer<&Set::ScramblePhaseCanceled_Ntf>(ZC_SCRAMBLEPHASECANCELED_NTF, "P_ZC_ScramblePhaseCanceled_Ntf "),
        answer<&Set::ScramblePhaseChallenge_Ack>(ZC_SCRAMBLEPHASECHALLENGE_ACK,
                                                 "P_ZC_ScramblePhaseChallenge_Ack code ="),
        answer<&Set::CombatCauseResult_Ntf>(ZC_COMBATCAUSERESULT_NTF, "P_ZC_CombatCauseResult_Ntf"),
        answer<&Set::QueryCombatReplay_Ack>(AC_QUERYCOMBATREPLAY_ACK,
                                            {"P_AC_QueryCombatReplay_Ack", Trace::withoutCode}),
        answer<&Set::LoadScrambleRecords_Ack>(ZC_LOADSCRAMBLERECORDS_ACK, "P_ZC_LoadScrambleRecords_Ack"),
        answer<&Set::ScrambleRecordUpdated_Ntf>(ZC_SCRAMBLERECORDUPDATED_NTF, "P_ZC_ScrambleRecordUpdated_Ntf"),
        answer<&Set::ScrambleRecordRemoved_Ntf>(ZC_SCRAMBLERECORDREMOVED_NTF, "P_ZC_ScrambleRecordRemoved_Ntf"),
        answer<&Set::ScrambleContendLocked_Ntf>(MC_SCRAMBLECONTENDLOCKED_NTF, "P_MC_ScrambleContendLocked_Ntf "),
    };
    return list;
}
