#include "model/cards/unit_set.h"

#include "model/exchange.h"
#include "tables/formations.h"

void Unit_Set::init() {
    state = {};
    formationsOfCards.init();
}

void Unit_Set::forgetPlayer() {
    kept = {};
    formationsOfCards.forgetTactics();
    eventCapsuleType = -1;
    lastTrained = {};
    lastAbsorb = {};
    currentChapterLevel = 0;
}

void Unit_Set::loadPlayerCapsule_Req() {
    state.capsulesLoaded = false;
    sendRequest(Proto::CZ_LOADPLAYERCAPSULE_REQ);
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

int Unit_Set::getToneValue(u64 serverId, u8 toneType) const {
    const auto tones = kept.tones.find(serverId);
    return tones == kept.tones.end() ? 0 : Kelm::valueOf(tones->second, toneType);
}

void Unit_Set::loadAllCapsuleFormation() {
    for (const auto& type : FormationTypeInfoReader::getInstance()) {
        sendRequest(Proto::CZ_LOADCAPSULEFORMATION_REQ, type->formationTypeId);
        sendRequest(Proto::CZ_LOADFORMATIONTACTICS_REQ, type->formationTypeId);
    }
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

void Unit_Set::update(float) {}
void Unit_Set::tryEvolutionCapsule(u32) {}
Handlers Unit_Set::handlers() { return {}; }
