#include "model/social/social_set.h"

#include "framework/numbers.h"
#include "framework/scoped_value.h"
#include "framework/service/clock.h"
#include "framework/sockets/vector_sender.h"
#include "model/city/city_set.h"
#include "model/economy/produce_set.h"
#include "model/exchange.h"
#include "model/plunder/ranking_set.h"
#include "model/script_records.h"
#include "model/session/login_set.h"
#include "model/social/guild_set.h"
#include "script/triggers/events.h"
#include "tables/system.h"

namespace Proto {

using Kelm::fields::Flagged;

struct PlayerWithMask {
    u32 playerId{};
    u8 mask{};
};

struct PlayerSocialInfoDesc {
    u32 playerId{};
    u8 flags{};
    Flagged<briefBit, bool> brief;
    Flagged<0x02, u8> carried1;
    Flagged<nicknameBit, RoleCoreInfo> core;
    Flagged<0x20, i32> carried2;
    Flagged<0x40, u16> carried3;
    Flagged<guildBit, u32> guildId;
};

struct PlayerDetailInfoDesc {
    u32 playerId{};
    u8 flags{};
    Flagged<fundsBit, std::vector<FundPair>> funds;
    Flagged<craftsBit, std::vector<CraftPair>> crafts;
    Flagged<cardsBit, std::vector<CapsuleQueryDesc>> cards;
    Flagged<tacticsBit, std::vector<TacticsQueryDesc>> tactics;
    Flagged<questsBit, std::vector<QuestAchievementStatus>> quests;
};

struct P_SC_LoadPlayerNicknameByID_Ack {
    static constexpr std::size_t onFailure = 1;
    u16 code{};
    u32 playerId{};
    RoleCoreInfo core;
};

struct P_SC_QueryPlayerIDByNickname_Ack {
    static constexpr std::size_t onFailure = 1;
    u16 code{};
    u32 playerId{};
    Kelm::fields::Text<49> nickname;
};

}

namespace {

using PlayerQuery = Kelm::VectorSender<Proto::PlayerWithMask>;

constexpr std::size_t nicknamesPerQuery = 200;
constexpr int byIdPauseSeconds = 10;
constexpr u8 unknownCoreByte = 2;

void askForOne(u16 request, u32 playerId, u8 mask) {
    sendRequest(request, std::vector{Proto::PlayerWithMask{playerId, mask}});
}

u32 ownPlayerId() { return u32(Login_Set::getInstance().getPlayerID()); }

template<class List, class Key> auto* findIn(List& list, u32 wanted, Key key) {
    const auto entry = std::ranges::find(list, wanted, key);
    return entry == list.end() ? nullptr : &*entry;
}

}

void Social_Set::forgetPlayer() {
    nicknames.clear();
    campaignBonuses.clear();
    askedByIdTimes.clear();
}

// Loaders

Social_Set::Family Social_Set::briefFamily() { return {Proto::CS_QUERYPLAYERSOCIALDESC_REQ, {&state.briefs}}; }

Social_Set::Family Social_Set::detailFamily() {
    return {Proto::CS_QUERYPLAYERDETAILDESC_REQ, {&state.crafts, &state.cards, &state.tactics, &state.quests}};
}

void Social_Set::Family::load(const std::vector<u32>& playerIds, u8 mask, int window, Requirements& wanted) const {
    PlayerQuery query(sendPayload, request, idsPerQuery);
    for (const u32 playerId : playerIds) {
        u8 missing = 0;
        for (PlayerSocialStrategy* kind : kinds)
            if (mask & kind->getBit() && kind->checkCreateTransaction(playerId, wanted, window))
                missing |= kind->getBit();
        if (missing)
            query({playerId, missing});
    }
}

void Social_Set::Family::askAgain(u32 playerId) const {
    u8 missing = 0;
    for (const PlayerSocialStrategy* kind : kinds)
        if (kind->isAwaited(playerId))
            missing |= kind->getBit();
    if (missing)
        askForOne(request, playerId, missing);
}

void Social_Set::loadForNickName(const std::vector<u32>& playerIds, Requirements& wanted) {
    PlayerQuery query(sendPayload, Proto::CS_QUERYPLAYERSOCIALDESC_REQ, nicknamesPerQuery);
    for (const u32 playerId : playerIds)
        if (!nicknames.contains(playerId) && state.nicknameWaiters[playerId].join(wanted))
            query({playerId, briefBit | nicknameBit});
}

void Social_Set::loadForBrief(const std::vector<u32>& playerIds, u8 mask, int window, Requirements& wanted) {
    briefFamily().load(playerIds, mask, window, wanted);
}

void Social_Set::loadForDetail(const std::vector<u32>& playerIds, u8 mask, int window, Requirements& wanted) {
    detailFamily().load(playerIds, mask, window, wanted);
}

void Social_Set::loadPeople(const char* name, const std::vector<u32>& playerIds, int window,
                            std::function<void()> then) {
    Requirements wanted;
    loadForNickName(playerIds, wanted);
    loadForDetail(playerIds, craftsBit, window, wanted);
    load(name, timeOutFor(wanted.size()), wanted, std::move(then));
}

void Social_Set::QueryPlayerIDByNickname_Req(const std::string& nickname) {
    sendRequest(Proto::CS_QUERYPLAYERIDBYNICKNAME_REQ, shownText<49>(nickname));
}

// Finders

const Proto::RoleCoreInfo* Social_Set::findNickName(u32 playerId) const {
    const auto entry = nicknames.find(playerId);
    return entry == nicknames.end() ? nullptr : &entry->second;
}

const Proto::CraftPair* Social_Set::findCraftPair(u32 playerId, u16 craftId) const {
    return findIn(findCraftPairs(playerId), craftId, &Proto::CraftPair::craftId);
}

const Proto::QuestAchievementStatus* Social_Set::findQuestPair(u32 playerId, u32 achievementId, u32 subKey) const {
    for (const Proto::QuestAchievementStatus& quest : findQuestPairs(playerId))
        if (quest.quest == achievementId && quest.subKey == subKey)
            return &quest;
    return nullptr;
}

const Proto::CapsuleQueryDesc* Social_Set::findCapsuleDesc(u32 playerId, u32 cardType) const {
    return findIn(findCapsuleList(playerId), cardType, &Proto::CapsuleQueryDesc::type);
}

const Proto::TacticsQueryDesc* Social_Set::findTactics(u32 playerId, u32 tacticsId) const {
    return findIn(findTacticsList(playerId), tacticsId, &Proto::TacticsQueryDesc::tacticsId);
}

// Answers about players

void Social_Set::learnNickname(u32 playerId, const Proto::RoleCoreInfo& core) {
    nicknames[playerId] = core;
    clearIDQueryTransaction(playerId, true);
}

// The server describes only the players that it has loaded. One whose nickname has come is loaded now.
void Social_Set::clearIDQueryTransaction(u32 playerId, bool ok) {
    if (auto waiters = state.nicknameWaiters.extract(playerId))
        waiters.mapped().resolve(ok);
    detailFamily().askAgain(playerId);
    briefFamily().askAgain(playerId);
}

void Social_Set::PlayerSocialInfoDesc_Ntf(const std::vector<Proto::PlayerSocialInfoDesc>& briefs) {
    for (const Proto::PlayerSocialInfoDesc& player : briefs) {
        if (player.flags & nicknameBit)
            learnNickname(player.playerId, player.core);
        if (player.flags & guildBit && player.playerId == ownPlayerId())
            Guild_Set::getInstance().synchroSelfGuildID(player.guildId);
        state.briefs.updateFromPackage(player.playerId, player.flags, player.brief);
    }
}

void Social_Set::PlayerDetailInfoDesc_Ntf(const std::vector<Proto::PlayerDetailInfoDesc>& details) {
    for (const Proto::PlayerDetailInfoDesc& player : details) {
        state.crafts.updateFromPackage(player.playerId, player.flags, player.crafts);
        state.cards.updateFromPackage(player.playerId, player.flags, player.cards);
        state.tactics.updateFromPackage(player.playerId, player.flags, player.tactics);
        state.quests.updateFromPackage(player.playerId, player.flags, player.quests);
    }
}

// The pause keeps a player whom the server never describes from being asked for in a circle.
void Social_Set::onUndescribedPlayers(const std::vector<u32>& playerIds) {
    for (const u32 playerId : playerIds) {
        i64& asked = askedByIdTimes[playerId];
        if (Kelm::getAge(asked) > byIdPauseSeconds && sendRequest(Proto::CS_LOADPLAYERNICKNAMEBYID_REQ, playerId))
            asked = Kelm::Clock::getTime();
    }
}

void Social_Set::LoadPlayerNicknameByID_Ack(const Proto::P_SC_LoadPlayerNicknameByID_Ack& ack) {
    if (ack.code == Proto::ERROR_OK)
        learnNickname(ack.playerId, ack.core);
}

void Social_Set::QueryPlayerIDByNickname_Ack(const Proto::P_SC_QueryPlayerIDByNickname_Ack& ack) {
    if (ack.code != Proto::ERROR_OK)
        return clearIDQueryTransaction(ack.playerId, false);
    const Proto::RoleCoreInfo* known = findNickName(ack.playerId);
    learnNickname(ack.playerId, {ack.nickname, known ? known->carried1 : unknownCoreByte});
}

// Campaigns

const Proto::CampaignScheduleBrief* Social_Set::findActivingCampaign(u32 campaignId) const {
    return findIn(state.campaigns, campaignId, &Proto::CampaignScheduleBrief::campaignId);
}

int Social_Set::getCampaginEffectedProperty(u32 propertyId) const {
    const auto sum = campaignBonuses.find(propertyId);
    return sum == campaignBonuses.end() ? 0 : saturate(sum->second);
}

void Social_Set::sumCampaignBonuses() {
    campaignBonuses.clear();
    for (const Proto::CampaignScheduleBrief& campaign : state.campaigns)
        if (const auto info = CampaignTypeInfoReader::getInstance().getItem(campaign.campaignId))
            for (const auto& bonus : info->properties)
                campaignBonuses[bonus.property] += bonus.amount;
}

// The running campaigns come as notices, and their bonuses last until then. The own brief brings the own guild.
void Social_Set::SocialConnected_Ntf() {
    state.campaigns.clear();
    Ranking_Set::getInstance().onSocialConnected();
    sendRequest(Proto::CS_LISTACTIVECAMPAIGN_REQ);
    askForOne(Proto::CS_QUERYPLAYERSOCIALDESC_REQ, ownPlayerId(), guildBit);
}

void Social_Set::EnteringCampaign_Ntf(const std::vector<Proto::CampaignScheduleBrief>& campaigns) {
    for (const Proto::CampaignScheduleBrief& campaign : campaigns) {
        if (auto* running = findIn(state.campaigns, campaign.campaignId, &Proto::CampaignScheduleBrief::campaignId))
            *running = campaign;
        else
            state.campaigns.push_back(campaign);
    }
    sumCampaignBonuses();
    City_Set::getInstance().updateCallouts();
    Produce_Set::getInstance().onServerPropertyChangedForProduce();
    tellScripts(EvCampaignUpdateMsg());
}

void Social_Set::LeavedCampaign_Ntf(const std::vector<u32>& campaignIds) {
    for (const u32 id : campaignIds)
        std::erase_if(state.campaigns, [id](const auto& campaign) { return campaign.campaignId == id; });
    sumCampaignBonuses();
    City_Set::getInstance().updateCallouts();
    tellScripts(EvCampaignUpdateMsg());
}

void Social_Set::processCustomEvent(int customId, std::vector<Kelm::TinyBinary> arguments, VeskMessageParams params) {
    const Kelm::ScopedValue list(customEventArguments, std::move(arguments));
    tellScripts(EvSocialCustomEventIdMsg(customId), std::move(params));
}

Handlers Social_Set::handlers() {
    static const Kelm::SessionCommand list[] = {
        answer<&Social_Set::PlayerSocialInfoDesc_Ntf>(Proto::SC_PLAYERSOCIALINFODESC_NTF),
        answer<&Social_Set::PlayerDetailInfoDesc_Ntf>(Proto::SC_PLAYERDETAILINFODESC_NTF),
        answer<&Social_Set::onUndescribedPlayers>(Proto::SC_QUERYPLAYERSOCIALDESC_ACK),
        answer<&Social_Set::onUndescribedPlayers>(Proto::SC_QUERYPLAYEDETAILDESC_ACK),
        answer<&Social_Set::LoadPlayerNicknameByID_Ack>(Proto::SC_LOADPLAYERNICKNAMEBYID_ACK),
        answer<&Social_Set::QueryPlayerIDByNickname_Ack>(Proto::SC_QUERYPLAYERIDBYNICKNAME_ACK),
        answer<&Social_Set::SocialConnected_Ntf>(Proto::GC_SOCIALCONNECTED_NTF, {"social connected", Trace::afterWork}),
        notice(Proto::GC_SOCIALDISCONNECTED_NTF, "social disconnected"),
        notice(Proto::SC_LISTACTIVECAMPAIGN_ACK),
        answer<&Social_Set::EnteringCampaign_Ntf>(Proto::SC_ENTERINGCAMPAIGN_NTF),
        answer<&Social_Set::LeavedCampaign_Ntf>(Proto::SC_LEAVEDCAMPAIGN_NTF),
    };
    return list;
}
