#include "model/cards/formations.h"

#include "model/economy/items.h"
#include "model/economy/property_set.h"
#include "model/exchange.h"
#include "model/guide/hint_set.h"
#include "model/session/login_set.h"
#include "script/triggers/events.h"
#include "tables/formations.h"

#include <algorithm>

using Deploy = Config::CapsuleDeployPair;

namespace {

int roleProperty(u32 id) { return Property_Set::getInstance().getRoleProperty(int(id)); }

int countExactly(const Deploys& deploys, int deployTag) {
    return int(std::ranges::count_if(
        deploys, [&](const Deploy& deploy) { return getCardFormationDeployTag(deploy.capsuleID) == deployTag; }));
}

template<class Member> std::optional<Deploy> takeOut(Deploys& deploys, Member Deploy::*member, Member value) {
    const auto found = std::ranges::find(deploys, value, member);
    if (found == deploys.end())
        return {};
    const Deploy taken = *found;
    deploys.erase(found);
    return taken;
}

// A card that comes from another position changes places with the one that it meets.
std::vector<Formations::Update> place(Deploys& deploys, u8 position, int card) {
    if (card >= 0 && std::ranges::count(deploys, Deploy{u32(card), position}) != 0)
        return {};
    const auto met = takeOut(deploys, &Deploy::deployIndex, position);
    const int displaced = met ? int(met->capsuleID) : -1;
    if (card < 0)
        return {{displaced, -1, position}};

    const auto before = takeOut(deploys, &Deploy::capsuleID, u32(card));
    if (before && met)
        deploys.push_back({met->capsuleID, before->deployIndex});
    deploys.push_back({u32(card), position});
    if (before)
        return {{-1, displaced, before->deployIndex}, {-1, card, position}};
    return {{displaced, card, position}};
}

}

const Config::FormationIndexConfig* configOf(FormationKey key) {
    return FormationTypeInfoReader::getInstance().findConfig(key.typeID, key.formationIndex);
}

int countDeployTag(const Deploys& deploys, int deployTag) {
    return deployTag == 0 ? int(deploys.size()) : countExactly(deploys, deployTag);
}

int getTacticsMaxCount(FormationKey key) {
    const auto* config = configOf(key);
    return config ? roleProperty(config->tacticsMaxPropertyId) : 0;
}

std::vector<u32> filterValidTactics(FormationKey key, const std::vector<u32>& tactics) {
    const auto* config = configOf(key);
    if (!config || getTacticsMaxCount(key) < std::ssize(tactics))
        return {};
    std::vector<u32> valid;
    for (const u32 id : std::set(tactics.begin(), tactics.end())) {
        const auto info = FieldTacticsInfoReader::getInstance().getItem(id);
        if (info && std::ranges::count(config->tacticsTypes, info->tacticsType) != 0 &&
            demands(info->demandGroupIds).areMet())
            valid.push_back(id);
    }
    return valid;
}

void Formations::load(const Proto::CapsuleFormationStatus& status) {
    Deploys deploys;
    ServerDeploys atServer;
    for (const Proto::CapsuleDeployPair& pair : status.deploys)
        if (const auto* owned = cards.byServerId(pair.serverId)) {
            deploys.push_back({owned->card.type, pair.position});
            atServer.push_back(pair);
        }
    state.formations[status.key] = std::move(deploys);
    state.atServer[status.key] = std::move(atServer);
}

const Deploys* Formations::findFormation(FormationKey key) const {
    const auto found = state.formations.find(key);
    return found == state.formations.end() ? nullptr : &found->second;
}

// ----- Editing -----

const Config::FormationIndexConfig* Formations::editedConfig() const {
    return state.edit.key ? configOf(*state.edit.key) : nullptr;
}

void Formations::announce(const std::vector<Update>& updates) {
    for (const Update& next : updates) {
        kept.update = next;
        tellScripts(EvFormationUpdateMsg());
    }
}

void Formations::beginFormation(std::optional<FormationKey> key) {
    state.edit.key = key;
    if (!key)
        return;
    state.edit = {key, Kelm::listOf(state.formations, *key)};
    std::vector<Update> updates;
    for (const Deploy& deploy : state.edit.deploys)
        updates.push_back({-1, int(deploy.capsuleID), deploy.deployIndex});
    announce(updates);
}

void Formations::clearFormation() {
    std::vector<Update> updates;
    for (const Deploy& deploy : std::exchange(state.edit.deploys, {}))
        updates.push_back({int(deploy.capsuleID), -1, deploy.deployIndex});
    announce(updates);
}

void Formations::addFormationCard(u8 position, int card) {
    if (editedConfig() && (card < 0 || admits(position, u32(card))))
        announce(place(state.edit.deploys, position, card));
}

bool Formations::admits(u8 position, u32 card) const {
    const Deploys& deploys = state.edit.deploys;
    const int tag = getCardFormationDeployTag(card);
    const auto met = std::ranges::find(deploys, position, &Deploy::deployIndex);
    if (std::ranges::count(deploys, card, &Deploy::capsuleID) != 0 ||
        (met != deploys.end() && getCardFormationDeployTag(met->capsuleID) == tag))
        return true;

    const auto isBelow = [](int count, int limit, const char* hint) {
        if (count >= limit)
            Hint_Set::getInstance().processErrorhint(hint, {std::to_string(limit)});
        return count < limit;
    };
    return (met != deploys.end() || isBelow(int(deploys.size()), getFormationMax(0), "Error_001")) &&
           isBelow(countExactly(deploys, tag), getFormationMax(tag), "Error_008");
}

int Formations::getFormationMax(int deployTag) const {
    const auto* config = editedConfig();
    if (!config)
        return 0;
    const int capacity = roleProperty(config->maxCountPropertyId);
    if (deployTag == 0)
        return capacity;
    for (const Config::FormationTagLimitConfig& limit : config->tagLimits)
        if (limit.deployTag == deployTag)
            return roleProperty(limit.limitPropertyId);
    int places = 0;
    for (const Config::FormationDeployConfig& position : config->positions)
        places += int(std::ranges::count(position.deployTags, deployTag));
    return std::min(capacity, places);
}

bool Formations::getFormationHasdeployTag(u8 position, int deployTag) const {
    const auto& key = state.edit.key;
    const auto* rule =
        key ? FormationTypeInfoReader::getInstance().findRule(key->typeID, key->formationIndex, position) : nullptr;
    return rule && std::ranges::count(rule->deployTags, deployTag) != 0;
}

// ----- Submitting -----

void Formations::submitFormation(FormationKey key) { resetFormation_Req(key, state.edit.deploys); }

void Formations::submitCurFormation(const std::vector<u32>& otherTypes) {
    const Edit edit = std::exchange(state.edit, {});
    if (!edit.key)
        return;
    resetFormation_Req(*edit.key, edit.deploys);
    for (const u32 type : otherTypes)
        if (type != edit.key->typeID)
            resetFormation_Req({type, edit.key->formationIndex}, edit.deploys);
}

void Formations::submitChanges() {
    const Edit& edit = state.edit;
    const bool isTold = edit.isShown && edit.key && edit.deploys == Kelm::listOf(state.formations, *edit.key);
    if (!isTold)
        submitCurFormation({});
}

void Formations::setFormation(FormationKey key, const Deploys& deploys) {
    Deploys taken;
    for (const Deploy& deploy : deploys) {
        if (!cards.byType(deploy.capsuleID))
            continue;
        const auto rival = std::ranges::find_if(taken, [&](const Deploy& other) {
            return other.deployIndex == deploy.deployIndex || other.capsuleID == deploy.capsuleID;
        });
        if (rival != taken.end())
            taken.erase(rival);
        taken.push_back(deploy);
    }
    state.edit = {key, taken};

    if (taken.size() != deploys.size()) {
        doTraceLog("setFormation CapsuleDeployPair,conflict=" + std::to_string(key.typeID));
        return callFormationCommitOverMsg(key, Proto::ERROR_CONFLICT);
    }
    tellScripts(EvWholeFormationUpdateMsg());
    resetFormation_Req(key, taken);
}

void Formations::removeFromFormations(u32 card, const std::vector<u32>& types) {
    for (auto [key, deploys] : std::map(state.formations))
        if (std::ranges::count(types, key.typeID) != 0 &&
            std::erase_if(deploys, [&](const Deploy& deploy) { return deploy.capsuleID == card; }) != 0)
            resetFormation_Req(key, deploys);
    tellScripts(EvFormationUpdateMsg());
}

void Formations::resetFormation_Req(FormationKey key, const Deploys& deploys) {
    if (!FormationTypeInfoReader::getInstance().getItem(key.typeID))
        return;
    if (state.pending.contains(key)) {
        doTraceLog("P_CZ_ResetFormation_Req,duplicate=" + std::to_string(key.typeID));
        return callFormationCommitOverMsg(key, Proto::ERROR_PENDING);
    }
    Proto::CapsuleFormationStatus request{key, {}};
    for (const Deploy& deploy : deploys)
        if (const auto* owned = cards.byType(deploy.capsuleID))
            request.deploys.push_back({owned->serverId, deploy.deployIndex});
    if (std::ranges::is_permutation(deploys, Kelm::listOf(state.formations, key)) &&
        std::ranges::is_permutation(request.deploys, Kelm::listOf(state.atServer, key)))
        return callFormationCommitOverMsg(key, Proto::ERROR_OK);
    if (sendRequest(Proto::CZ_RESETFORMATION_REQ, request))
        state.pending[key] = {std::exchange(state.formations[key], deploys), std::move(request.deploys)};
}

void Formations::resetFormation_Ack(FormationKey key, u16 code) {
    auto submission = state.pending.extract(key);
    if (!submission)
        return;
    if (code == Proto::ERROR_OK)
        state.atServer[key] = std::move(submission.mapped().sent);
    else
        state.formations[key] = std::move(submission.mapped().before);
    callFormationCommitOverMsg(key, code);
}

// While the scripts hear of it, they find the formation that counts in the place of the edited one. That one comes
// back, unless they have begun another and not submitted it yet.
void Formations::callFormationCommitOverMsg(FormationKey key, u16 code) {
    const auto type = FormationTypeInfoReader::getInstance().getItem(key.typeID);
    if (!type)
        return;
    Edit interrupted = std::exchange(state.edit, {key, state.formations[key], true});
    Login_Set::getInstance().setLastError(code);
    for (const u32 tag : type->tags)
        tellScripts(EvFormationCommitOverMsg(i32(tag), code == Proto::ERROR_OK));
    if (state.edit.isShown || !state.edit.key)
        state.edit = std::move(interrupted);
}

void Formations::submitTactics(FormationKey key, const std::vector<u32>& ids) {
    const std::vector<u32> valid = filterValidTactics(key, ids);
    if (configOf(key) && valid.size() == ids.size())
        resetTactics_Req(key, valid);
}

void Formations::resetTactics_Req(FormationKey key, const std::vector<u32>& ids) {
    const Proto::TacticsFormationStatus status{key, ids};
    if (sendRequest(Proto::CZ_RESETTACTICS_REQ, status))
        load(status);
}

// ----- Enemies -----

void Formations::announce(Enemy unit, int position, const VeskMessage& event) {
    kept.enemy = std::move(unit);
    kept.update.position = position;
    tellScripts(event);
}

void Formations::announceDeploy(u32 deployTemplate, const VeskMessage& event) {
    const auto deploy = DeployTemplateInfoReader::getInstance().getItem(deployTemplate);
    if (!deploy)
        return;
    for (const Config::DeployUnitConfig& entry : deploy->units)
        if (const auto unit = UnitTemplateInfoReader::getInstance().getItem(entry.unitTemplateId))
            announce({u16(unit->appearanceId), int(unit->visibleLevel), {}}, int(entry.formationPos), event);
}

void Formations::scrambleChallengeAsDeploy(u32 deployTemplate) {
    announceDeploy(deployTemplate, EvScrambleChallengeEnemyFormationUpdateMsg());
}

void Formations::scrambleChallengeEnemyFormationUpdate(u16 appearance, int position, int level,
                                                       std::vector<Proto::SkillFacultyPair> skills) {
    announce({appearance, level, std::move(skills)}, position, EvScrambleChallengeEnemyFormationUpdateMsg());
}
