// What the social server tells: the nicknames and records of other players, and the campaigns that are running.
// The loaders ask for what is missing or stale and add what a load (model/loading.h) has to wait for.
#pragma once

#include "framework/bytes/record.h"
#include "model/cards/card.h"
#include "model/cards/quest_set.h"
#include "model/game_area.h"
#include "model/social/player_records.h"

namespace Proto {

struct RoleCoreInfo {
    Kelm::fields::Text<49> nickname;
    u8 carried1{};
};

struct CraftPair {
    u16 craftId{};
    u16 trend{};
    i16 level{};
};

struct TacticsQueryDesc {
    u32 tacticsId{};
    i32 level{};
};

struct CampaignScheduleBrief {
    u32 campaignId{};
    i32 beginTime{}; // of the present period
    i32 endTime{};
};

struct PlayerSocialInfoDesc;
struct PlayerDetailInfoDesc;
struct P_SC_LoadPlayerNicknameByID_Ack;
struct P_SC_QueryPlayerIDByNickname_Ack;

}

class Social_Set : public GameArea<Social_Set> {
public:
    void init() { state = {}; } // keeps the nicknames and the bonuses
    void forgetPlayer();
    void onChangingLoginServer() { askedByIdTimes.clear(); }

    // Other players. The masks have the bits of player_records.h; `window` is in seconds.
    void loadForNickName(const std::vector<u32>& playerIds, Requirements& wanted);
    void loadForBrief(const std::vector<u32>& playerIds, u8 mask, int window, Requirements& wanted);
    void loadForDetail(const std::vector<u32>& playerIds, u8 mask, int window, Requirements& wanted);
    // A whole load of what lists of players show: nicknames and crafts.
    void loadPeople(const char* name, const std::vector<u32>& playerIds, int window, std::function<void()> then = {});
    void QueryPlayerIDByNickname_Req(const std::string& nickname);

    // Null or empty until loaded.
    const Proto::RoleCoreInfo* findNickName(u32 playerId) const;
    const std::vector<Proto::CraftPair>& findCraftPairs(u32 playerId) const { return state.crafts.of(playerId); }
    const Proto::CraftPair* findCraftPair(u32 playerId, u16 craftId) const;
    const std::vector<Proto::QuestAchievementStatus>& findQuestPairs(u32 playerId) const {
        return state.quests.of(playerId);
    }
    const Proto::QuestAchievementStatus* findQuestPair(u32 playerId, u32 achievementId, u32 subKey) const;
    const std::vector<Proto::CapsuleQueryDesc>& findCapsuleList(u32 playerId) const { return state.cards.of(playerId); }
    const Proto::CapsuleQueryDesc* findCapsuleDesc(u32 playerId, u32 cardType) const;
    const std::vector<Proto::TacticsQueryDesc>& findTacticsList(u32 playerId) const {
        return state.tactics.of(playerId);
    }
    const Proto::TacticsQueryDesc* findTactics(u32 playerId, u32 tacticsId) const;

    // Campaigns.
    const Proto::CampaignScheduleBrief* findActivingCampaign(u32 campaignId) const; // null: it isn't running
    int getCampaginEffectedProperty(u32 propertyId) const; // what all that ran at the last notice add to it

    // An event that the scripts raise themselves. Its list can be read only while it is handled.
    void processCustomEvent(int customId, std::vector<Kelm::TinyBinary> arguments, VeskMessageParams params);
    const std::vector<Kelm::TinyBinary>& getCustomEventParams() const { return customEventArguments; }

    static Handlers handlers();

private:
    struct State {
        std::map<u32, Waiters> nicknameWaiters;
        PlayerSocialRecords<bool> briefs{briefBit};
        PlayerSocialRecords<std::vector<Proto::CraftPair>> crafts{craftsBit};
        PlayerSocialRecords<std::vector<Proto::CapsuleQueryDesc>> cards{cardsBit};
        PlayerSocialRecords<std::vector<Proto::TacticsQueryDesc>> tactics{tacticsBit};
        PlayerSocialRecords<std::vector<Proto::QuestAchievementStatus>> quests{questsBit};
        std::vector<Proto::CampaignScheduleBrief> campaigns;
    };
    struct Family { // the kinds of record that one message asks for
        u16 request;
        std::vector<PlayerSocialStrategy*> kinds;

        void load(const std::vector<u32>& playerIds, u8 mask, int window, Requirements& wanted) const;
        void askAgain(u32 playerId) const; // for the kinds that somebody waits for
    };

    Family briefFamily();
    Family detailFamily();
    void sumCampaignBonuses();
    void learnNickname(u32 playerId, const Proto::RoleCoreInfo& core);
    void clearIDQueryTransaction(u32 playerId, bool ok);

    void PlayerSocialInfoDesc_Ntf(const std::vector<Proto::PlayerSocialInfoDesc>& briefs);
    void PlayerDetailInfoDesc_Ntf(const std::vector<Proto::PlayerDetailInfoDesc>& details);
    void onUndescribedPlayers(const std::vector<u32>& playerIds);
    void LoadPlayerNicknameByID_Ack(const Proto::P_SC_LoadPlayerNicknameByID_Ack& ack);
    void QueryPlayerIDByNickname_Ack(const Proto::P_SC_QueryPlayerIDByNickname_Ack& ack);
    void SocialConnected_Ntf();
    void EnteringCampaign_Ntf(const std::vector<Proto::CampaignScheduleBrief>& campaigns);
    void LeavedCampaign_Ntf(const std::vector<u32>& campaignIds);

    State state;
    std::map<u32, Proto::RoleCoreInfo> nicknames;
    std::map<u32, i64> campaignBonuses; // by property, until the next notice
    std::map<u32, i64> askedByIdTimes;  // seconds
    std::vector<Kelm::TinyBinary> customEventArguments;
};
