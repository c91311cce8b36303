#include "model/battle/competition_set.h"

#include "framework/numbers.h"
#include "model/cards/quest_set.h"
#include "model/exchange.h"
#include "script/triggers/events.h"
#include "script/triggers/vesk_message_param_manager_set.h"
#include "ui/tasks/delay_task_group_manage.h"

namespace Proto {

struct P_PC_Competition_Ack {
    u16 code{};
};

}

namespace {

float speedFactor() { return DelayTaskGroupManage::getInstance().getCurCompetitionAccelerate(); }
float secondsOf(int ms) { return float(ms) / 1000 * speedFactor(); }

VeskMessageParams preparedParams() { return VeskMessageParamManager_Set::getInstance().getCurBackList(); }

std::string traceOf(const Proto::CompetitionEffect& effect) {
    using std::to_string;
    switch (effect.kind()) {
    case Proto::EffectKind::move:
        return "   move  ";
    case Proto::EffectKind::increase: {
        const auto& change = *effect.what.get_if<Proto::AttributeEffect>();
        return "  attrib increase  " + to_string(change.type) + "  " + to_string(change.newValue) + "  " +
               to_string(change.operateValue) + " ";
    }
    case Proto::EffectKind::decrease:
        return "   attrib decrease  ";
    case Proto::EffectKind::hit:
        return "    hitresult  ";
    case Proto::EffectKind::death:
        return "    die  ";
    default:
        return " type= " + to_string(int(effect.kind())) + "  ";
    }
}

}

void Competition_Set::init() {
    state = {};
    renewPlayback();
}

void Competition_Set::update(float dt) {
    if (state.preparing && !Quest_Set::getInstance().isPreparingBattle()) {
        state.preparing = false;
        tellScripts(EvPrepareBattleEndMsg());
    }
    const auto running = playback; // its events may replace it
    running->update(dt);
}

bool Competition_Set::getSelfIsWin() const {
    const auto results = state.records.indexesOf<CompetitionRecords::Result>();
    if (results.empty())
        return false;
    const auto* victory = state.records.find<CompetitionRecords::Result>(results[0])->outcome.get_if<Proto::Victory>();
    return victory && victory->side == state.selfGroup;
}

void Competition_Set::renewPlayback() {
    if (playback)
        playback->abandon();
    playback = std::make_shared<CompetitionPlayback>(state.records, state.stage);
}

void Competition_Set::play() {
    renewPlayback();
    playback->start();
}

void Competition_Set::delayProcessNextCompetitionProto(int ms) { playback->delayNextStep(secondsOf(ms)); }

void Competition_Set::bespokeProcessCompetitionModel(int ms, int modelImplementId, Values arguments) {
    playback->bespeak(secondsOf(ms), modelImplementId, std::move(arguments), preparedParams());
}

void Competition_Set::setCompetitionCustomTime(int key, int ms) {
    float& left = state.stage.customTimers.try_emplace(key, secondsOf(ms)).first->second;
    left = std::max(left, secondsOf(ms));
}

int Competition_Set::getCompetitionCustomTime(int key) const {
    return truncateTo<int>(Kelm::valueOf(state.stage.customTimers, key) * 1000 / speedFactor());
}

void Competition_Set::setActionRecord(const std::string& name, Values values) {
    state.stage.customRecords[name] = std::move(values);
}

Competition_Set::Values Competition_Set::findActionRecord(const std::string& name) const {
    return Kelm::valueOf(state.stage.customRecords, name);
}

void Competition_Set::playCompetitionEffect(int effectId, Values arguments) {
    state.effectPlayData = std::move(arguments);
    const VeskMessageParams params = preparedParams();
    raiseScriptEvent(EvCompetitionEffectPlayingMsg(effectId), "EvCompetitionEffectPlayingMsg", competitionEffectGroup,
                     &params);
}

void Competition_Set::processCompetitionEffectCustomEvent(int customId, Values arguments, VeskMessageParams params) {
    state.effectCustomEventData = std::move(arguments);
    raiseScriptEvent(EvCompetitionEffectCustomMessageMsg(customId), "EvCompetitionEffectCustomMessageMsg",
                     competitionEffectGroup, &params);
}

void Competition_Set::competitionBegin_Ntf() {
    playback->stop();
    state.preparing = false;
    state.records.add(CompetitionRecords::Begin());
}

void Competition_Set::competitionSituation_Ntf(const CompetitionRecords::Situation& ntf) {
    state.records.add(ntf);
    state.stage.fieldType = ntf.fieldType;
}

void Competition_Set::competitionAffair_Ntf(const CompetitionRecords::Affair& ntf) {
    state.records.add(ntf);
    const auto* cast = ntf.action.get_if<Proto::SkillCast>();
    doTraceLog("callingObject=" + std::to_string(ntf.callingObject) +
               ",skill id=" + std::to_string(cast ? cast->skillId : 0));
}

void Competition_Set::competitionEffects_Ntf(const CompetitionRecords::Effects& ntf) {
    state.records.add(ntf);
    std::string line;
    for (const Proto::CompetitionEffect& effect : ntf.effects)
        line += "objectHandle=" + std::to_string(effect.handle) + traceOf(effect);
    doTraceLog(line);
}

void Competition_Set::competitionEnd_Ntf() {
    state.records.add(CompetitionRecords::End());
    state.preparing = true;
}

Handlers Competition_Set::handlers() {
    using Set = Competition_Set;
    using namespace Proto;
    const auto counted = [](const char* text) {
        return Trace([] { return std::to_string(getInstance().state.records.counter()); }, text);
    };
    static const Kelm::SessionCommand list[] = {
        answer<&Set::competitionBegin_Ntf>(PC_COMPETITIONBEGIN_NTF, counted(",P_PC_CompetitionBegin_Ntf")),
        answer<&Set::competitionSituation_Ntf>(PC_COMPETITIONSITUATION_NTF, counted(",P_PC_CompetitionSituation_Ntf")),
        answer<&Set::competitionTimeScale_Ntf>(PC_COMPETITIONTIMESCALE_NTF, counted(",P_PC_CompetitionTimeScale_Ntf")),
        answer<&Set::competitionActionBegin_Ntf>(PC_COMPETITIONACTIONBEGIN_NTF,
                                                 counted(",P_PC_CompetitionActionBegin_Ntf")),
        answer<&Set::competitionAffair_Ntf>(PC_COMPETITIONAFFAIR_NTF, counted(",P_PC_CompetitionAffair_Ntf")),
        answer<&Set::competitionEffects_Ntf>(PC_COMPETITIONEFFECTS_NTF, counted(",P_PC_CompetitionEffects_Ntf")),
        answer<&Set::competitionAffairEnd_Ntf>(PC_COMPETITIONAFFAIREND_NTF, counted(",P_PC_CompetitionAffairEnd_Ntf")),
        answer<&Set::competitionActionEnd_Ntf>(PC_COMPETITIONACTIONEND_NTF, counted(",P_PC_CompetitionActionEnd_Ntf")),
        answer<&Set::competitionResult_Ntf>(PC_COMPETITIONRESULT_NTF, counted(",P_PC_CompetitionResult_Ntf")),
        answer<&Set::competitionEnd_Ntf>(PC_COMPETITIONEND_NTF, counted(",competitionEnd_Ntf")),
        notice<P_PC_Competition_Ack>(PC_COMPETITION_ACK, "P_PC_Competition_Ack code="),
    };
    return list;
}
