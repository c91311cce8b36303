#include "model/cards/quest_set.h"

#include "framework/numbers.h"
#include "model/battle/competition_set.h"
#include "model/economy/items.h"
#include "model/economy/produce_set.h"
#include "model/exchange.h"
#include "model/guide/hint_set.h"
#include "model/plunder/engage_set.h"
#include "model/session/login_set.h"
#include "script/triggers/events.h"
#include "tables/chapters.h"

#include <algorithm>

struct Proto::P_ZC_ChallengeChapter_Ack {
    static constexpr std::size_t onFailure = 1;
    u16 code{};
    u32 carried1{};
    i32 experience{};
};

void Quest_Set::update(float dt) {
    if (isPreparingBattle())
        state.prepareBattleSeconds -= dt;
}

void Quest_Set::CZ_LoadAchievementStatus_Req() { sendRequest(Proto::CZ_LOADACHIEVEMENTSTATUS_REQ); }

void Quest_Set::ZC_AchievementStatusUpdated_Ntf(const std::vector<Proto::QuestAchievementStatus>& statuses) {
    for (const Proto::QuestAchievementStatus& status : statuses)
        state.achievements[{status.quest, status.subKey}] = status.value;
    Produce_Set::getInstance().onServerPropertyChangedForProduce();
}

int Quest_Set::getQuestAchievementValue(u32 quest, u32 subKey) const {
    return Kelm::valueOf(state.achievements, std::pair(quest, subKey));
}

std::vector<u32> Quest_Set::listAchievementByTag(u32 subKey, u32 tag, int minValue, int maxValue) const {
    std::vector<u32> quests;
    for (const auto& [key, value] : state.achievements) {
        if (key.second != subKey || value < minValue || value > maxValue)
            continue;
        const auto quest = QuestAchievementInfoReader::getInstance().getItem(key.first);
        if (quest && std::ranges::count(quest->tags, tag) != 0)
            quests.push_back(key.first);
    }
    return quests;
}

int Quest_Set::getChapterLevelAchievementAssessment(u32 level) const {
    const auto info = ChapterLevelInfoReader::getInstance().getItem(level);
    return info ? getQuestAchievementValue(info->questAchievement.quest, info->questAchievement.index) : 0;
}

int Quest_Set::getChapterAchievementAssessment(u32 chapter) const {
    int worst = 1000;
    if (const auto info = ChapterInfoReader::getInstance().getItem(chapter))
        for (const u32 level : info->levels)
            worst = std::min(worst, getChapterLevelAchievementAssessment(level));
    return worst;
}

bool Quest_Set::getLevelAchievementIsFinished(u32 level) const {
    const auto info = ChapterLevelInfoReader::getInstance().getItem(level);
    return info && getQuestAchievementValue(info->questAchievement.quest, 1) > 0;
}

Quest_Set::AttackState Quest_Set::getLevelAttackStateType(u32 level) {
    const auto info = ChapterLevelInfoReader::getInstance().getItem(level);
    if (!info || !std::ranges::all_of(info->demandGroups, getDemandGroupIsEnough))
        return AttackState::demandUnmet;
    return std::ranges::all_of(info->consumeGroups, getConsumeGroupIsEnough) ? AttackState::possible
                                                                             : AttackState::costTooHigh;
}

void Quest_Set::CZ_ChallengeChapter_Req(u32 level, const std::vector<u32>& options) {
    if (state.challengePending ||
        !sendRequest(Proto::CZ_CHALLENGECHAPTER_REQ, level, u8(0), Proto::EngageDecisionParams{options, {}}))
        return;
    state.challengePending = true;
    Engage_Set::getInstance().clearLastEngageResult();
    doTraceLog("CZ_ChallengeChapter_Req");
}

void Quest_Set::ZC_ChallengeChapter_Ack(const Proto::P_ZC_ChallengeChapter_Ack& ack) {
    state.challengePending = false;
    doTraceLog("ZC_ChallengeChapter_Ack");
    stopCollecting();
    if (ack.code != Proto::ERROR_OK) {
        if (ack.code == Proto::ERROR_INSUFFICIENCY)
            Hint_Set::getInstance().processErrorhint("Error_006");
        Login_Set::getInstance().setLastError(ack.code);
        return tellScripts(EvChapterLevelChallengeFailMsg());
    }
    state.chapterFinalExperience = ack.experience;
    state.prepareBattleSeconds = 1.5f;
    Competition_Set::getInstance().setSelfGroup(0);
    tellScripts(EvStartPrepareBattleMsg());
}

void Quest_Set::startCollecting() {
    state.collecting = true;
    clearCollectedIncomings();
}

void Quest_Set::clearCollectedIncomings() {
    collectedGains.clear();
    state.battleAbsorbedCapsules.clear();
    state.chapterFinalExperience = 0;
}

void Quest_Set::addAwardItem(const std::vector<ResourceData>& gains) {
    if (state.collecting)
        for (const ResourceData& gain : gains)
            appendResourceDataArranged(collectedGains, gain);
}

void Quest_Set::addCapsuleAbsorbed(u32 type, u8 phase) { state.battleAbsorbedCapsules.push_back({i32(type), phase}); }

int Quest_Set::getCompetitionExp() const {
    constexpr int playerCraft = 1; // whose level is the player's own
    i64 collected = 0;
    for (const ResourceData& gain : collectedGains)
        if (gain.type == ResourceDataType::craft && gain.key1 == playerCraft)
            collected += gain.value;
    return std::max(state.chapterFinalExperience, saturate(collected));
}

Handlers Quest_Set::handlers() {
    static const Kelm::SessionCommand list[] = {
        answer<&Quest_Set::ZC_AchievementStatusUpdated_Ntf>(Proto::ZC_ACHIEVEMENTSTATUSUPDATED_NTF,
                                                            "P_ZC_AchievementStatusUpdated_Ntf="),
        notice(Proto::ZC_LOADACHIEVEMENTSTATUS_ACK, "P_ZC_LoadAchievementStatus_Ack"),
        answer<&Quest_Set::ZC_ChallengeChapter_Ack>(Proto::ZC_CHALLENGECHAPTER_ACK, "P_ZC_ChallengeChapter_Ack,code="),
    };
    return list;
}
