// The player's achievements, the challenge of a chapter's level, and what a battle, a training or a production
// has brought in. A refused challenge reaches the card scripts as event 1041, an accepted one the battle as 1057.
#pragma once

#include "model/game_area.h"
#include "model/script_records.h"

#include <map>

namespace Proto {

struct QuestAchievementStatus {
    u32 quest{};
    u32 subKey{};
    i32 value{};
};

struct EngageDecisionParams {
    std::vector<u32> options; // EngageDecisionOptionTypeInfo
    std::vector<u8> bytes;
};

struct P_ZC_ChallengeChapter_Ack;

}

class Quest_Set : public GameArea<Quest_Set> {
public:
    void init() { state = {}; } // keeps the collected gains
    void forgetPlayer() { collectedGains.clear(); }
    void update(float dt);

    // Achievements. One that the server hasn't named is 0.
    void CZ_LoadAchievementStatus_Req();
    int getQuestAchievementValue(u32 quest, u32 subKey) const;
    std::vector<u32> listAchievementByTag(u32 subKey, u32 tag, int minValue, int maxValue) const; // quests, ascending
    int getChapterLevelAchievementAssessment(u32 level) const;
    int getChapterAchievementAssessment(u32 chapter) const; // that of its worst level, at most 1000
    bool getLevelAchievementIsFinished(u32 level) const;

    // The challenge. While one waits for its answer, no other is sent.
    enum class AttackState { possible, demandUnmet, costTooHigh }; // an unknown level is the second
    static AttackState getLevelAttackStateType(u32 level);
    void CZ_ChallengeChapter_Req(u32 level, const std::vector<u32>& options);
    bool isPreparingBattle() const { return state.prepareBattleSeconds > 0; } // for a moment after it is accepted

    // Gains. A notice of the server opens the collection, the answer to the request behind it ends it.
    void startCollecting(); // with nothing collected
    void stopCollecting() { state.collecting = false; }
    bool isCollecting() const { return state.collecting; }
    void clearCollectedIncomings();
    void addAwardItem(const std::vector<ResourceData>& gains); // dropped unless collecting; equal ones add up
    void addCapsuleAbsorbed(u32 type, u8 phase);
    void setChapterFinalExperience(int experience) { state.chapterFinalExperience = experience; }
    const std::vector<ResourceData>& getCollectedGains() const { return collectedGains; }
    const std::vector<AbsorbedCapsule>& getBattleAbsorbeCapsule() const { return state.battleAbsorbedCapsules; }
    int getCompetitionExp() const;

    static Handlers handlers();

private:
    void ZC_AchievementStatusUpdated_Ntf(const std::vector<Proto::QuestAchievementStatus>& statuses);
    void ZC_ChallengeChapter_Ack(const Proto::P_ZC_ChallengeChapter_Ack& ack);

    struct State {
        std::map<std::pair<u32, u32>, i32> achievements; // by quest and sub key
        bool challengePending = false;
        float prepareBattleSeconds = 0;
        bool collecting = false;
        std::vector<AbsorbedCapsule> battleAbsorbedCapsules;
        int chapterFinalExperience = 0; // what the last battle grants at least
    };
    State state;
    std::vector<ResourceData> collectedGains;
};
