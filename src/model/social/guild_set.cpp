/*
 * Caches what the server tells about guilds by their id, finds the player's rank in it, and checks
 * membership or rank before many of the guild requests. Each guild has a brief and a member list,
 * both with their own load time and waiters, so one can be fresh while the other is asked for. The
 * messages of a member list are tied together by listingGuildId and must come in order: head,
 * pages, end. A complete list then leads to a load of its players through Social_Set.
 */
#include "model/social/guild_set.h"

#include "framework/service/clock.h"
#include "framework/sockets/vector_sender.h"
#include "model/exchange.h"
#include "model/session/login_set.h"
#include "model/social/social_set.h"
#include "tables/social.h"

namespace Proto {

struct P_SC_ListGuildMembers_Ntf {
    u32 guildId{};
    u32 carried1{};
};

struct P_SC_ListGuildMembers_Ack {
    u16 code{};
};

}

// The limit itself is too old: with 30 seconds, an age of 29 is fresh and an age of 30 isn't.
static bool isFresh(i64 loadedTime) { return Kelm::getAge(loadedTime) < freshSeconds; }

void Guild_Set::synchroSelfGuildID(u32 guildId) {
    state.ownGuildId = guildId;
    // noGuild is a marker and no real id; without this check it would get an entry in guilds and
    // be asked for.
    if (guildId != noGuild)
        loadForBrief({guildId});
}

// Looks through the member list first, then through the brief's members, because the list is
// emptied by each new head and may not hold the player until a later page. A player found in
// neither has noGradation, 255, which can't be mistaken for the leader's 0.
int Guild_Set::getSelfGradation() const {
    const Detail* own = isInGuild() ? getGuildDetail(state.ownGuildId) : nullptr;
    if (!own)
        return noGradation;
    const u32 playerId = u32(Login_Set::getInstance().getPlayerID());
    for (const Members* members : {&own->members.data, &own->brief.data.members})
        for (const Proto::GuildMemberStatus& member : *members)
            if (member.playerId == playerId)
                return member.gradation;
    return noGradation;
}

// Rights are a bit mask in the table row of the player's rank. With rights of 0x06, admits (0x02)
// and kicks (0x04) pass, but promotes (0x08) gives 0. A rank without a row has no rights.
bool Guild_Set::hasRight(Right right) const {
    const auto info = GuildGradationInfoReader::getInstance().getItem(u32(getSelfGradation()));
    return info && info->rights & right;
}

const Guild_Set::Detail* Guild_Set::getGuildDetail(u32 guildId) const {
    const auto guild = state.guilds.find(guildId);
    return guild == state.guilds.end() ? nullptr : &guild->second;
}

// An entry in guilds doesn't prove that anything was loaded, since merely asking for a guild
// creates one. The load time decides.
const Guild_Set::Brief* Guild_Set::getGuildQueryBreif(u32 guildId) const {
    const Detail* guild = getGuildDetail(guildId);
    return guild && guild->brief.loadedTime > 0 ? &guild->brief.data : nullptr;
}

// Also null while a list is arriving, because its head resets the load time. A loaded list without
// members is a pointer to an empty vector instead.
const Guild_Set::Members* Guild_Set::getGuildMembers(u32 guildId) const {
    const Detail* guild = getGuildDetail(guildId);
    return guild && guild->members.loadedTime > 0 ? &guild->members.data : nullptr;
}

// Loads

Requirements Guild_Set::loadForBrief(const std::vector<u32>& guildIds) {
    Requirements wanted;
    Kelm::VectorSender<u32> query(sendPayload, Proto::CS_QUERYGUILDINFO_REQ, idsPerQuery);
    for (const u32 guildId : guildIds) {
        // Creates the entry if the guild is new. References into a std::map stay valid when other
        // entries are added.
        Part<Brief>& brief = state.guilds[guildId].brief;
        if (isFresh(brief.loadedTime))
            continue;
        // Fresh briefs add nothing here, so the result is empty if no guild has to be asked for.
        brief.waiters.join(wanted);
        query(guildId);
    }
    return wanted;
}

void Guild_Set::doLoadGuildBriefForTrigger(const std::vector<u32>& guildIds) {
    const Requirements wanted = loadForBrief(guildIds);
    load("void Guild_Set::doLoadGuildBriefForTrigger(const std::vector<unsigned int>&)", timeOutFor(wanted.size()),
         wanted);
}

void Guild_Set::doLoadGuildDetailForTrigger(u32 guildId) {
    // The returned requirements are dropped on purpose of the wait below: this load ends with the
    // members and doesn't depend on the brief.
    loadForBrief({guildId});
    Part<Members>& members = state.guilds[guildId].members;
    if (isFresh(members.loadedTime))
        return onGuildDetailLoadedForPrepare(guildId);

    Requirements wanted;
    // ListGuildMembers_Ack resolves this waiter when the list ends, whether it succeeded or not.
    members.waiters.join(wanted);
    sendRequest(Proto::CS_LISTGUILDMEMBERS_REQ, guildId);
    load("void Guild_Set::doLoadGuildDetailForTrigger(Proto::GuildID)", shortTimeOut, wanted);
}

void Guild_Set::onGuildDetailLoadedForPrepare(u32 guildId) {
    std::vector<u32> players;
    // Falls back on the brief's members if the list is empty. An unknown guild leaves no players
    // to load.
    if (const Detail* guild = getGuildDetail(guildId))
        players = playerIdsOf(guild->members.data.empty() ? guild->brief.data.members : guild->members.data);
    Social_Set::getInstance().loadPeople("void Guild_Set::onGuildDetailLoadedForPrepare(Proto::GuildID)", players,
                                         freshSeconds);
}

// Requests

void Guild_Set::CreateGuild_Req(const std::string& name) {
    // Lets both 0 (unknown) and noGuild pass, as 0xFFFFFFFF turns into -1 when read as an int.
    if (getSelfGuildID() <= 0)
        sendRequest(Proto::CS_CREATEGUILD_REQ, shownText<97>(name));
}

void Guild_Set::DisbandGuild_Req() {
    // While the rank is unknown it is 255 and not 0, so nothing is sent.
    if (getSelfGradation() == leader)
        sendRequest(Proto::CS_DISBANDGUILD_REQ);
}

void Guild_Set::RequestJoinGuild_Req(u32 guildId) {
    if (!isInGuild())
        sendRequest(Proto::CS_REQUESTJOINGUILD_REQ, guildId);
}

void Guild_Set::QuitGuild_Req() {
    if (isInGuild() && getSelfGradation() != leader)
        sendRequest(Proto::CS_QUITGUILD_REQ);
}

void Guild_Set::InviteGuildMember_Req(u32 playerId) {
    if (hasRight(admits))
        sendRequest(Proto::CS_INVITEGUILDMEMBER_REQ, playerId);
}

void Guild_Set::ReplyGuildMemberInvite_Req(u32 id, bool accept) {
    // The player answers for himself here, so no right is needed, unlike in the reply to a request
    // below.
    sendRequest(Proto::CS_REPLYGUILDMEMBERINVITE_REQ, id, accept);
}

void Guild_Set::ReplyGuildMemberRequest_Req(u32 id, bool accept) {
    if (hasRight(admits))
        sendRequest(Proto::CS_REPLYGUILDMEMBERREQUEST_REQ, id, accept);
}

void Guild_Set::KickGuildMember_Req(u32 playerId) {
    if (hasRight(kicks))
        sendRequest(Proto::CS_KICKGUILDMEMBER_REQ, playerId);
}

void Guild_Set::SetGuildMemberGradation_Req(u32 playerId, u8 gradation) {
    if (hasRight(promotes))
        sendRequest(Proto::CS_SETGUILDMEMBERGRADATION_REQ, playerId, gradation);
}

void Guild_Set::QueryGuildRequisitions_Req() { sendRequest(Proto::CS_QUERYGUILDREQUISITIONS_REQ); }

// A list of members comes as a head that names the guild, any number of pages, and an end.

void Guild_Set::ListGuildMembers_Ntf(const Proto::P_SC_ListGuildMembers_Ntf& ntf) {
    state.listingGuildId = ntf.guildId;
    Part<Members>& members = state.guilds[ntf.guildId].members;
    // Pages are appended, so the old members must go first or they would appear twice.
    members.data.clear();
    members.loadedTime = 0;
}

void Guild_Set::GuildMemberList_Ntf(const Members& page) {
    // Without a head there is no guild to which the page could belong.
    if (state.listingGuildId == 0)
        return;
    Members& members = state.guilds[state.listingGuildId].members.data;
    members.insert(members.end(), page.begin(), page.end());
}

void Guild_Set::ListGuildMembers_Ack(const Proto::P_SC_ListGuildMembers_Ack& ack) {
    if (state.listingGuildId == 0)
        return;
    // Closes the list at once: a page or a second end that comes later without a new head is
    // ignored.
    const u32 guildId = std::exchange(state.listingGuildId, 0);
    Part<Members>& members = state.guilds[guildId].members;
    members.waiters.resolve(ack.code == Proto::ERROR_OK);
    // The load time is still 0 from the head, so getGuildMembers hides the pages that did arrive,
    // and the next load asks again.
    if (ack.code != Proto::ERROR_OK)
        return;
    members.loadedTime = Kelm::Clock::getTime();
    onGuildDetailLoadedForPrepare(guildId); // not when the load ends: by then the next list may have emptied this one
}

Handlers Guild_Set::handlers() {
    static const Kelm::SessionCommand list[] = {
        answer<&Guild_Set::ListGuildMembers_Ntf>(Proto::SC_LISTGUILDMEMBERS_NTF),
        answer<&Guild_Set::GuildMemberList_Ntf>(Proto::SC_GUILDMEMBERLIST_NTF),
        answer<&Guild_Set::ListGuildMembers_Ack>(Proto::SC_LISTGUILDMEMBERS_ACK),
    };
    return list;
}
