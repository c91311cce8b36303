#include "model/cards/unit_set.h"

#include "engine/app/platform.h"
#include "framework/numbers.h"
#include "model/cards/growth.h"
#include "model/cards/quest_set.h"
#include "model/economy/produce_set.h"
#include "model/economy/resources.h"
#include "model/exchange.h"
#include "model/guide/hint_set.h"
#include "model/session/login_set.h"
#include "script/triggers/events.h"
#include "tables/chapters.h"
#include "tables/formations.h"
#include "tables/tones.h"

#include <algorithm>

namespace Proto {

struct CapsuleCarryTone {
    u64 serverId{};
    std::vector<CapsuleTonePair> tones;
};

struct P_ZC_Code_Ack {
    u16 code{};
};

struct P_ZC_ConvertCapsuleToneByRule_Ack {
    u64 serverId{};
    u32 rule{};
    u16 code{};
};

struct P_ZC_ResetFormation_Ack {
    CapsuleFormationKey key;
    u16 code{};
};

}

namespace {

constexpr float newCardDelaySeconds = 0.5f;
constexpr int silentlyTrainedDeployTag = 2;

Quest_Set& quests() { return Quest_Set::getInstance(); }

template<class Request> std::optional<Request> takeOldest(std::deque<Request>& queue) {
    if (queue.empty())
        return {};
    const Request oldest = queue.front();
    queue.pop_front();
    return oldest;
}

}

void Unit_Set::init() {
    state = {};
    formationsOfCards.init();
}

void Unit_Set::forgetPlayer() {
    kept = {};
    formationsOfCards.forgetPlayer();
}

void Unit_Set::update(float dt) {
    announceNewCards(dt);
    announceTones();
}

void Unit_Set::announceNewCards(float dt) {
    std::vector<u32> due;
    for (NewCardInfo& card : kept.newCards)
        if ((card.secondsLeft -= dt) < 0)
            due.push_back(card.type);
    std::erase_if(kept.newCards, [](const NewCardInfo& card) { return card.secondsLeft < 0; });
    for (const u32 type : due) {
        kept.eventCapsuleType = int(type);
        tellScripts(EvGetNewCardMsg());
    }
}

void Unit_Set::announceTones() {
    for (const UpdateToneInfo& change : std::exchange(kept.toneUpdates, {}))
        if (const Owned* owned = findCapsuleCarryStatusByServerID(change.serverId)) {
            kept.eventCapsuleType = int(owned->card.type);
            tellScripts(EvCapsuleToneUpdateMsg(change.toneType));
        }
}

// ----- The cards -----

void Unit_Set::loadPlayerCapsule_Req() {
    state.capsulesLoaded = false;
    sendRequest(Proto::CZ_LOADPLAYERCAPSULE_REQ);
}

void Unit_Set::CapsuleUpdated_Ntf(const std::vector<Owned>& cards) {
    if (!Login_Set::getInstance().isPreparedForCollectUpdate())
        return;
    std::vector<ResourceData> gains; // count only while they are being collected
    for (const Owned& fresh : cards) {
        const u32 type = fresh.card.type;
        if (const Owned* old = getCapsuleCarryStatusByType(type)) {
            if (old->serverId != fresh.serverId)
                engine::messageBox("Server Created Plural Capsule Of Type[" + std::to_string(type) + "]",
                                   "Capsule Error");
            if (const int gain = experienceBetween(old->card, fresh.card); gain > 0)
                addResourceAsCapsuleFacultyExp(gains, fresh.serverId, levelFaculty, gain);
        } else if (quests().isCollecting()) {
            addResourceAsCapsuleType(gains, type, fresh.card.phase, 0);
        } else if (state.capsulesLoaded) {
            kept.newCards.push_back({type, newCardDelaySeconds});
        }
        state.cards.put(fresh);
        tryEvolutionCapsule(type);
    }
    quests().addAwardItem(gains);
    Produce_Set::getInstance().onServerPropertyChangedForProduce();
}

void Unit_Set::CapsuleRemoved_Ntf(const std::vector<u64>& serverIds) {
    for (const u64 serverId : serverIds) {
        state.cards.remove(serverId);
        kept.tones.erase(serverId);
    }
    Produce_Set::getInstance().onServerPropertyChangedForProduce();
}

bool Unit_Set::bHasCard(u32 type, u8 phase) const {
    const Owned* owned = getCapsuleCarryStatusByType(type);
    return owned && owned->card.phase == phase;
}

int Unit_Set::getUnitAppearanceNum(int appearance) const {
    int count = 0;
    for (const auto& [type, owned] : state.cards.all())
        count += getWaiguantexingID(type, owned.card.phase) == appearance;
    return count;
}

// Level and experience are -1 when the player has no such card.
Faculty Unit_Set::levelOf(u32 type) const {
    const Owned* owned = getCapsuleCarryStatusByType(type);
    return owned ? storeCarryStatus(owned->card, levelFaculty) : Faculty{.level = -1, .experience = -1};
}

// ----- Tones -----

void Unit_Set::CapsuleTone_Ntf(const std::vector<Proto::CapsuleCarryTone>& cards) {
    for (const Proto::CapsuleCarryTone& card : cards)
        for (const Proto::CapsuleTonePair& tone : card.tones) {
            kept.tones[card.serverId][tone.toneType] = tone.value;
            kept.toneUpdates.push_back({card.serverId, tone.toneType});
        }
}

int Unit_Set::getToneValue(u64 serverId, u8 toneType) const {
    const auto tones = kept.tones.find(serverId);
    return tones == kept.tones.end() ? 0 : Kelm::valueOf(tones->second, toneType);
}

void Unit_Set::convertToneByRule_Req(u32 rule, u64 serverId, int amountA, int amountB, bool flag) {
    sendRequest(Proto::CZ_CONVERTCAPSULETONEBYRULE_REQ, serverId, rule, amountA, amountB, u8(flag));
}

void Unit_Set::convertToneOver(const Proto::P_ZC_ConvertCapsuleToneByRule_Ack& ack) {
    const auto rule = CapsuleToneConvertInfoReader::getInstance().getItem(ack.rule);
    const auto tone = rule ? CapsuleToneTypeInfoReader::getInstance().getItem(rule->toneType) : nullptr;
    if (!tone)
        return;
    const Owned* owned = findCapsuleCarryStatusByServerID(ack.serverId);
    kept.eventCapsuleType = owned ? int(owned->card.type) : -1;
    Login_Set::getInstance().setLastError(ack.code);
    const bool succeeded = ack.code == Proto::ERROR_OK;
    tellScripts(EvConvertForToneOverWithTagMsg(0, succeeded));
    for (const u32 tag : tone->tags)
        tellScripts(EvConvertForToneOverWithTagMsg(i32(tag), succeeded));
}

// ----- Training -----

void Unit_Set::TrainCapsuleFacutly_Req(const Owned& owned, u32 trainId, int kind, const std::vector<u8>& options) {
    if (sendRequest(Proto::CZ_TRAINCAPSULEFACUTLY_REQ, owned.serverId, trainId, options))
        state.trainQueue.push_back({owned.card.type, kind, trainId});
}

void Unit_Set::tryEvolutionCapsule(u32 type) {
    const Owned* owned = getCapsuleCarryStatusByType(type);
    if (!owned || CraftInfoReader::getInstance().getCraftIdFromCapsule(int(type)) < 0)
        return;
    const auto evolution = getTrainCapsuleFacutlyType(owned->card, TrainKind::evolution);
    if (evolution && !evolution->demandGroupIds.empty() &&
        std::ranges::all_of(evolution->demandGroupIds, getDemandGroupIsEnough))
        TrainCapsuleFacutly_Req(*owned, evolution->trainId, TrainKind::evolution, {});
}

void Unit_Set::TrainCapsuleFacutlyEffective_Ntf() {
    quests().startCollecting();
    state.trainingEffective = true;
}

void Unit_Set::TrainCapsuleFacutly_Ack(const Proto::P_ZC_Code_Ack& ack) {
    const bool succeeded = ack.code == Proto::ERROR_OK;
    quests().stopCollecting();
    if (!std::exchange(state.trainingEffective, false) || !succeeded)
        quests().clearCollectedIncomings();
    kept.eventCapsuleType = -1;

    const auto training = takeOldest(state.trainQueue);
    if (!training || !succeeded)
        return;
    kept.lastTrained = *training;
    if (getCardFormationDeployTag(training->type) != silentlyTrainedDeployTag)
        tellScripts(EvCapsuleFacutlyTrainUpdateMsg(training->kind));
}

// ----- Absorbing -----

void Unit_Set::beginAbsorbeCapsule(u32 receiver) {
    const Faculty before = levelOf(receiver);
    state.series = {true, int(receiver), before.level, before.experience, {}};
}

void Unit_Set::absorbeCapsule(u32 absorbedType, u32 receiverType) {
    const Owned* absorbed = getCapsuleCarryStatusByType(absorbedType);
    const Owned* receiver = getCapsuleCarryStatusByType(receiverType);
    if (!absorbed || !receiver || !sendRequest(Proto::CZ_ABSORBECAPSULE_REQ, absorbed->serverId, receiver->serverId))
        return;

    const Card& card = absorbed->card;
    if (state.series.open)
        state.series.absorbed.push_back({int(card.type), getWaiguantexingID(card.type, card.phase),
                                         levelOf(card.type).level, getGradeFromPhase(card.phase)});
    const Faculty before = levelOf(receiverType);
    state.absorbQueue.push_back({{int(card.type), card.phase},
                                 int(receiverType),
                                 before.level,
                                 before.experience,
                                 getCardAbsorbeCapsuledRewardFormat(card)});
}

void Unit_Set::endAbsorbeCapsule() {
    state.series.open = false;
    kept.lastAbsorb.receiver = state.series.receiver;
    kept.lastAbsorb.oldLevel = state.series.oldLevel;
    kept.lastAbsorb.oldExperience = state.series.oldExperience;
    tellScripts(EvMultipleAbsorbeCapsuleSucceedMsg());
}

void Unit_Set::AbsorbeCapsule_Ack(const Proto::P_ZC_Code_Ack& ack) {
    if (const auto absorb = takeOldest(state.absorbQueue)) {
        kept.lastAbsorb = *absorb; // a refused one too
        if (ack.code == Proto::ERROR_OK)
            tellScripts(EvManualAbsorbeCapsuleSucceedMsg());
    }
    if (ack.code == Proto::ERROR_WEIGHT)
        Hint_Set::getInstance().processErrorhint("Error_005");
    doTraceLog("P_ZC_AbsorbeCapsule_Ack,code=" + std::to_string(ack.code));
}

void Unit_Set::processAbsorbeCapsule(Proto::CapsulePhaseType absorbed) {
    const int type = int(absorbed.typeId), gain = getCardfacultyRewardFormat(absorbed, levelFaculty);
    const Faculty before = levelBeforeGain(absorbed.typeId, levelOf(absorbed.typeId), gain);
    kept.lastAbsorb = {{type, absorbed.phase}, type, before.level, before.experience, gain};
}

u16 Unit_Set::getAbsorbedCapsuleUnitAppearance() const {
    const AbsorbedCapsule& card = kept.lastAbsorb.absorbed;
    return getWaiguantexingID(u32(card.id), u8(card.generate));
}

void Unit_Set::CapsuleAbsorbed_Ntf(const Proto::CapsulePhaseType& absorbed) {
    state.series.absorbed = {
        {int(absorbed.typeId), getWaiguantexingID(absorbed.typeId, absorbed.phase), 1, absorbed.phase}};
    processAbsorbeCapsule(absorbed);
    if (quests().isCollecting())
        quests().addCapsuleAbsorbed(absorbed.typeId, absorbed.phase);
    else
        tellScripts(EvAutolAbsorbeCapsuleSucceedMsg());
}

// ----- Formations and chapters -----

void Unit_Set::loadAllCapsuleFormation() {
    for (const auto& type : FormationTypeInfoReader::getInstance()) {
        sendRequest(Proto::CZ_LOADCAPSULEFORMATION_REQ, type->formationTypeId);
        sendRequest(Proto::CZ_LOADFORMATIONTACTICS_REQ, type->formationTypeId);
    }
}

void Unit_Set::LoadCapsuleFormation_Ack(const std::vector<Proto::CapsuleFormationStatus>& statuses) {
    for (const auto& status : statuses)
        formationsOfCards.load(status);
}

void Unit_Set::LoadFormationTactics_Ack(const std::vector<Proto::TacticsFormationStatus>& statuses) {
    for (const auto& status : statuses)
        formationsOfCards.load(status);
}

void Unit_Set::resetFormation_Ack(const Proto::P_ZC_ResetFormation_Ack& ack) {
    formationsOfCards.resetFormation_Ack(ack.key, ack.code);
    doTraceLog("P_ZC_ResetFormation_Ack,code=" + std::to_string(ack.code));
}

std::optional<std::vector<const Unit_Set::Owned*>> Unit_Set::getCardsInFormation(FormationKey key) const {
    const Deploys* deploys = formationsOfCards.findFormation(key);
    if (!deploys)
        return {};
    std::vector<const Owned*> cards;
    for (const Config::CapsuleDeployPair& deploy : *deploys)
        if (const Owned* owned = getCapsuleCarryStatusByType(deploy.capsuleID))
            cards.push_back(owned);
    return cards;
}

void Unit_Set::enterChapterLevel(u32 level) {
    const auto info = ChapterLevelInfoReader::getInstance().getItem(level);
    if (!info)
        return;
    kept.currentChapterLevel = level;
    formationsOfCards.announceDeploy(info->deployTemplate, EvEnemyFormationUpdateMsg());
}

void Unit_Set::attackChapterLevelWithMethod(u32 level, const std::vector<u32>& methods) {
    formationsOfCards.submitChanges();
    quests().CZ_ChallengeChapter_Req(level, methods);
}

void Unit_Set::processCardCustomEvent(int customId, std::vector<Kelm::TinyBinary> arguments, VeskMessageParams params) {
    kept.cardEventArgs = std::move(arguments);
    tellScripts(EvCardCustomEventIdMsg(customId), std::move(params));
}

Handlers Unit_Set::handlers() {
    static const Kelm::SessionCommand list[] = {
        answer<&Unit_Set::LoadPlayerCapsule_Ack>(Proto::ZC_LOADPLAYERCAPSULE_ACK, "LoadPlayerCapsule over"),
        answer<&Unit_Set::CapsuleUpdated_Ntf>(Proto::ZC_CAPSULEUPDATED_NTF),
        answer<&Unit_Set::CapsuleRemoved_Ntf>(Proto::ZC_CAPSULEREMOVED_NTF),
        answer<&Unit_Set::CapsuleTone_Ntf>(Proto::ZC_CAPSULETONE_NTF),
        answer<&Unit_Set::convertToneOver>(Proto::ZC_CONVERTCAPSULETONEBYRULE_ACK),
        answer<&Unit_Set::TrainCapsuleFacutlyEffective_Ntf>(Proto::ZC_TRAINCAPSULEFACUTLYEFFECTIVE_NTF),
        answer<&Unit_Set::TrainCapsuleFacutly_Ack>(Proto::ZC_TRAINCAPSULEFACUTLY_ACK,
                                                   "P_ZC_TrainCapsuleFacutly_Ack,code="),
        answer<&Unit_Set::AbsorbeCapsule_Ack>(Proto::ZC_ABSORBECAPSULE_ACK),
        answer<&Unit_Set::CapsuleAbsorbed_Ntf>(Proto::ZC_CAPSULEABSORBED_NTF),
        answer<&Unit_Set::LoadCapsuleFormation_Ack>(Proto::ZC_LOADCAPSULEFORMATION_ACK),
        answer<&Unit_Set::LoadFormationTactics_Ack>(Proto::ZC_LOADFORMATIONTACTICS_ACK),
        answer<&Unit_Set::resetFormation_Ack>(Proto::ZC_RESETFORMATION_ACK),
    };
    return list;
}
