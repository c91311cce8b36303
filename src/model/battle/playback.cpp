#include "model/battle/playback.h"

#include "framework/numbers.h"
#include "framework/scoped_value.h"
#include "model/game_area.h"
#include "model/trace_log.h"
#include "script/triggers/events.h"
#include "tables/skills.h"
#include "ui/drawing/ui_pictures.h"
#include "ui/time_checker.h"

namespace {

using Cause = Proto::EffectedData;
using Kind = CompetitionEvent::Kind;

// What a model is asked to stage. The last two are added to the kind of the effect.
enum ActionCode { affairBegins = 0, affairEnds = 1, effectCode = 2, subEffectCode = 100 };

template<class Reader> std::vector<u32> implementsOf(int id) {
    const auto record = id == -1 ? nullptr : Reader::getInstance().getItem(u32(id));
    return record ? record->modelImplementIds : std::vector<u32>();
}

bool hasModel(int status) {
    return std::ranges::any_of(implementsOf<StatusInfoReader>(status), [](u32 implement) {
        return CompetitionModelImplementInfoReader::getInstance().getItem(implement) != nullptr;
    });
}

// With those of their parents.
void preloadFrames(const std::set<u32>& skills) {
    std::set<u32> done;
    for (u32 id : skills)
        while (const auto skill = done.insert(id).second ? SkillInfoReader::getInstance().getItem(id) : nullptr) {
            for (const std::string& name : skill->listFrameNames)
                preLoadListFramesByFrameName(name);
            if (skill->parentSkillId > 0)
                id = u32(skill->parentSkillId);
        }
}

}

void CompetitionPlayback::abandon() {
    stop();
    abandoned = true;
}

void CompetitionPlayback::update(float dt) {
    if (!playing || battle.indexesOf<Battle::End>().empty())
        return;
    if (skipping)
        skipToResult();
    for (auto& [key, seconds] : stage.customTimers)
        seconds = std::max(seconds - dt, 0.0f);

    delay -= dt;
    while (playing && delay <= 0) {
        delay = 0;
        next();
        runDueModels(dt);
    }
}

void CompetitionPlayback::skipToResult() {
    if (!playing)
        return;
    const auto ends = battle.indexesOf<Battle::End>();
    skipping = ends.empty();
    if (skipping)
        return;
    for (; cursor.protoIndex < ends.front(); cursor = {cursor.protoIndex + 1, 0}) {
        if (const auto* situation = battle.find<Battle::Situation>(cursor.protoIndex))
            enter(*situation);
        else if (const auto* scale = battle.find<Battle::TimeScale>(cursor.protoIndex))
            turn = scale->turn;
        else if (const auto* record = battle.find<Battle::Effects>(cursor.protoIndex))
            for (const Effect& effect : std::span(record->effects).subspan(cursor.innerIndex))
                field.apply(effect);
    }
    delay = 0;
}

void CompetitionPlayback::bespeak(float seconds, int implement, std::vector<Kelm::TinyBinary> arguments,
                                  VeskMessageParams params) {
    bespoken.push_back({seconds, implement, std::move(arguments), std::move(params), event.context});
}

// ----- Steps -----

void CompetitionPlayback::next() {
    const Progress step = cursor;
    if (step.protoIndex >= battle.counter())
        return stop();
    const std::string line = "process step = " + std::to_string(step.protoIndex);
    doTraceLog(line);
    const TimeChecker check("CompetitionNext", line, int(step.protoIndex), 10);

    const auto* effects = battle.find<Battle::Effects>(step.protoIndex);
    const bool staysInRecord = effects && step.innerIndex + 1u < effects->effects.size();
    if (const Battle::Record* record = battle.find(step.protoIndex))
        std::visit([this](const auto& kind) { play(kind); }, *record);
    if (cursor == step) // else a script has skipped
        cursor = staysInRecord ? Progress{step.protoIndex, u8(step.innerIndex + 1)} : Progress{step.protoIndex + 1, 0};
}

void CompetitionPlayback::enter(const Battle::Situation& situation) {
    stage.fieldType = situation.fieldType;
    turn = situation.turn;
    field.enter(situation, cursor, battle);
}

void CompetitionPlayback::play(const Battle::Situation& situation) {
    enter(situation);
    preloadFrames(field.occurringSkills());
    event.context.kind = Kind::none;
    raise(EvCompetitionStartMsg());
}

void CompetitionPlayback::play(const Battle::TimeScale& scale) {
    event.context.kind = Kind::none;
    turn = scale.turn;
    stage.customRecords.clear();
    raise(EvCompetitionTurnBeginMsg());
}

void CompetitionPlayback::play(const Battle::ActionBegin& begin) {
    event.skillPhase = 0;
    stage.customRecords.clear();
    const auto* cast = begin.action.get_if<Proto::SkillCast>();
    if (!cast)
        return doTraceLog("P_PC_CompetitionActionBegin_Ntf CA_ATTACK not process ");

    const auto* target = cast->target.get_if<Proto::TargetUnit>();
    event.context = {.kind = Kind::skill,
                     .skill = int(cast->skillId),
                     .level = cast->level,
                     .callingObject = begin.callingObject,
                     .targetUnit = target ? target->handle : -1};
    raise(EvCompetitionActionBeginMsg());
}

void CompetitionPlayback::play(const Battle::Affair& affair) {
    ++event.skillPhase;
    event.hitPhase = 0;
    if (affair.action.get_if<Proto::PlainAttack>())
        return doTraceLog("P_PC_CompetitionAffair_Ntf CA_ATTACK not process");
    const auto* cast = affair.action.get_if<Proto::SkillCast>();
    if (!cast)
        return;
    if (int(cast->skillId) != event.context.skill)
        return doTraceLog("P_PC_CompetitionAffair_Ntf skill error");

    for (const u32 implement : implementsOf<SkillInfoReader>(event.context.skill)) {
        if (!selectModel(implement))
            continue;
        event.context.kind = Kind::skill;
        event.promoter = event.context.callingObject;
        raiseModelStages(affairBegins);
    }
}

void CompetitionPlayback::play(const Battle::Effects& record) {
    if (record.effects.empty())
        return;
    const TimeChecker check("CompetitionEffects", "process step = " + std::to_string(cursor.protoIndex),
                            int(record.effects.size()), 5);
    const bool isLast = cursor.innerIndex + 1u == record.effects.size();
    const Effect effect = record.effects[cursor.innerIndex];

    takeEffect(effect);
    if (!raiseAlone(effect)) {
        raiseWithModels(effect, effectCode + int(effect.kind()));
        raiseSubEffects(effect);
    }
    if (isLast && event.context.skill == -1) // effects between the actions count as one of their own
        endAction();
}

void CompetitionPlayback::play(const Battle::AffairEnd&) {
    event.promoter = event.context.callingObject;
    raiseModelStages(affairEnds);
    event.context.kind = Kind::none;
    event.context.model = -1;
}

void CompetitionPlayback::play(const Battle::ActionEnd&) {
    event.skillPhase = 0;
    stage.customRecords.clear();
    endAction();
    event.context.skill = event.context.implement = event.effectStatus = event.context.status = -1;
}

void CompetitionPlayback::play(const Battle::End&) {
    stop();
    raise(EvCompetitionOverMsg());
}

void CompetitionPlayback::endAction() {
    raise(EvCompetitionActionEndMsg());
    if (!abandoned)
        stage.customTimers.clear();
}

// ----- Effects -----

// Changes the field, and keeps for the scripts what it was like.
void CompetitionPlayback::takeEffect(const Effect& effect) {
    const auto* unit = field.findUnit(effect.handle);
    event.promoter = effect.handle;
    event.context.status = -1;
    event.effectStatus = effect.statusId();

    if (const auto* change = effect.what.get_if<Proto::AttributeEffect>()) {
        if (!unit || !UnitAttributeInfoReader::getInstance().getItem(change->type))
            return;
        const i32 difference = saturate(i64(change->newValue) - unit->getAttribute(change->type));
        event.change = {change->type, difference, change->operateValue};
    } else if (const auto* move = effect.what.get_if<Proto::MoveEffect>(); move && unit) {
        event.movedFrom = unit->object.position;
        event.movedTo = move->position;
    } else if (const auto* hit = effect.what.get_if<Proto::HitEffect>()) {
        ++event.hitPhase;
        event.hit = *hit;
    }
    field.apply(effect);
}

// Moves and changes of attributes that no model stages have events of their own.
bool CompetitionPlayback::raiseAlone(const Effect& effect) {
    if (effect.kind() == Proto::EffectKind::move && event.context.skill == -1 && effect.cause.kind == Cause::nothing) {
        event.context.kind = Kind::none;
        raise(EvRoleCompetitionMoveMsg());
        return true;
    }
    if (effect.what.get_if<Proto::AttributeEffect>() && event.context.kind == Kind::none) {
        if (effect.kind() == Proto::EffectKind::decrease)
            event.change.operateValue = saturate(-i64(event.change.operateValue));
        raise(EvRoleCompetitionAttrAddMsg());
        return true;
    }
    return false;
}

void CompetitionPlayback::raiseWithModels(const Effect& effect, int code) {
    CompetitionEvent::Context& context = event.context;
    if (context.kind == Kind::skill && context.skill != -1 && context.model != -1)
        return raiseWithinSkill(effect, code);

    if (effect.cause.kind == Cause::status && (event.effectStatus != -1 || hasModel(int(effect.cause.id)))) {
        context.status = int(effect.cause.id);
    } else {
        raise(EvProcessCompetitionActionMsg(code));
        if (context.kind != Kind::status && event.effectStatus < 1)
            return;
        context.status = event.effectStatus;
    }
    context.kind = Kind::status;
    runModels(implementsOf<StatusInfoReader>(context.status), code);
}

// The model of the affair stages it, unless its cause is another skill or a status with models: then their last one.
// With or without a model of its own, the cause gives the name and the parameters.
void CompetitionPlayback::raiseWithinSkill(const Effect& effect, int code) {
    CompetitionEvent::Context& context = event.context;
    const int causeId = int(effect.cause.id);
    if (effect.cause.kind == Cause::status)
        context.status = causeId; // until the next effect

    const Kelm::ScopedValue restored(context, context);
    if (effect.cause.kind == Cause::skill && causeId != context.skill) {
        context.skill = causeId;
        for (const u32 implement : implementsOf<SkillInfoReader>(causeId))
            selectModel(implement);
    } else if (effect.cause.kind == Cause::status) {
        context.kind = Kind::status;
        for (const u32 implement : implementsOf<StatusInfoReader>(causeId))
            selectModel(implement);
    }
    raiseModelStages(code);
}

void CompetitionPlayback::raiseSubEffects(const Effect& effect) {
    CompetitionEvent::Context& context = event.context;
    const int code = subEffectCode + int(effect.kind());

    for (const Cause& cause : effect.subEffects) {
        const Kelm::ScopedValue restored(context, context);
        context.callingObject = cause.source;
        if (cause.kind == Cause::skill) {
            context.kind = Kind::skill;
            context.skill = int(cause.id);
            runModels(implementsOf<SkillInfoReader>(context.skill), code);
        } else if (cause.kind == Cause::status) {
            context.kind = Kind::status;
            context.status = int(cause.id);
            runModels(implementsOf<StatusInfoReader>(context.status), code);
        }
    }
}

// ----- Models -----

bool CompetitionPlayback::selectModel(u32 implement) {
    const auto record = CompetitionModelImplementInfoReader::getInstance().getItem(implement);
    if (!record)
        return false;
    event.context.implement = int(implement);
    event.context.model = int(record->templateModelId);
    return true;
}

void CompetitionPlayback::runModels(const std::vector<u32>& implements, int code) {
    for (const u32 implement : implements)
        if (selectModel(implement))
            raiseModelStages(code);
}

void CompetitionPlayback::raiseModelStages(int code) {
    if (abandoned)
        return;
    for (const int modelStage : {0, 1, 2})
        tellScripts(EvTemplateProcessCompetitionActionMsg(event.context.model, code, modelStage));
}

// What these runs bespeak waits for the next step.
void CompetitionPlayback::runDueModels(float dt) {
    for (BespokeProcessInfo& process : bespoken)
        process.delay -= dt;
    const auto firstDue = std::stable_partition(bespoken.begin(), bespoken.end(),
                                                [](const BespokeProcessInfo& process) { return process.delay >= 0; });
    std::vector<BespokeProcessInfo> due(std::make_move_iterator(firstDue), std::make_move_iterator(bespoken.end()));
    bespoken.erase(firstDue, bespoken.end());

    for (BespokeProcessInfo& process : due) {
        const Kelm::ScopedValue context(event.context, process.context);
        if (!abandoned && selectModel(u32(process.implement))) {
            event.promoter = event.context.callingObject;
            event.arguments = std::move(process.arguments);
            tellScripts(EvInitiativeProcessCompetitionModelMsg(event.context.model), std::move(process.params));
        }
    }
}

void CompetitionPlayback::raise(const VeskMessage& message) const {
    if (!abandoned)
        tellScripts(message);
}
