#include "model/social/relationship_set.h"

#include "framework/log/log.h"
#include "model/exchange.h"
#include "model/social/social_set.h"
#include "script/triggers/events.h"
#include "tables/social.h"

namespace Proto {

struct P_SC_ListRelationship_Ack {
    u8 type{};
    u32 total{};
};

struct P_SC_ListRelationship_Ntf {
    u8 type{};
    std::vector<PlayerRelationStatus> members;
};

struct P_SC_RelationShipRefered_Ntf {
    u32 playerId{};
    u8 type{};
    u8 kind{};
};

struct P_SC_RelationShipInvite_Ntf {
    u8 type{};
    std::vector<u32> inviters;
};

struct P_SC_RejectRelationship_Ntf {
    u8 type{};
    u32 playerId{};
};

}

namespace {

enum MemberEvent { listed = 0, removed = 1, invited = 2, firstReferred = 100 };

constexpr u8 listFlag = 1; // the only one there is
constexpr int craftsFreshSeconds = 600;

using Members = std::vector<Proto::PlayerRelationStatus>;

void updateMember(Members& members, const Proto::PlayerRelationStatus& status) {
    const auto member = std::ranges::find(members, status.playerId, &Proto::PlayerRelationStatus::playerId);
    if (member == members.end())
        members.push_back(status);
    else
        *member = status;
}

// The last one takes its place.
void removeMember(Members& members, u32 playerId) {
    const auto member = std::ranges::find(members, playerId, &Proto::PlayerRelationStatus::playerId);
    if (member == members.end())
        return;
    *member = members.back();
    members.pop_back();
}

// Nothing follows this load. It lets those that come meanwhile wait for the same answers.
void fetchBriefs(const std::vector<u32>& players) {
    Social_Set& social = Social_Set::getInstance();
    Requirements wanted;
    social.loadForNickName(players, wanted);
    social.loadForBrief(players, briefBit, freshSeconds, wanted);
    load("Relationship_Set::fetchBriefs", timeOutFor(wanted.size()), wanted);
}

}

Relationship_Set::RelationshipGroup* Relationship_Set::findGroup(u8 type) {
    const auto group = state.groups.find(type);
    return group == state.groups.end() ? nullptr : &group->second;
}

std::vector<u32> Relationship_Set::getMemberList(u8 type) const {
    const auto group = state.groups.find(type);
    return group == state.groups.end() ? std::vector<u32>() : playerIdsOf(group->second.members);
}

std::vector<u32> Relationship_Set::getInviters(u8 type) const { return Kelm::listOf(state.inviters, type); }

void Relationship_Set::doLoadRelationshipForTrigger(u8 type) {
    RelationshipGroup& group = state.groups[type];
    if (group.loaded)
        return onRelationshipLoadedForPrepare(type);

    Requirements wanted;
    group.waiters.join(wanted);
    sendRequest(Proto::CS_LISTRELATIONSHIP_REQ, type, listFlag);
    load("void Relationship_Set::doLoadRelationshipForTrigger(Proto::RelationshipType)", shortTimeOut, wanted,
         [this, type] { onRelationshipLoadedForPrepare(type); });
}

void Relationship_Set::onRelationshipLoadedForPrepare(u8 type) {
    Social_Set::getInstance().loadPeople(
        "void Relationship_Set::onRelationshipLoadedForPrepare(Proto::RelationshipType, bool)", getMemberList(type),
        craftsFreshSeconds, [type] { tellScripts(EvLoadRelationshipListOverMsg(type)); });
}

void Relationship_Set::QueryRelationInvites_Req(u8 type) { sendRequest(Proto::CS_QUERYRELATIONINVITES_REQ, type); }

void Relationship_Set::InviteRelationShip_Req(u8 type, u32 playerId) {
    removeInvite(type, playerId);
    sendRequest(Proto::CS_INVITERELATIONSHIP_REQ, type, playerId);
}

void Relationship_Set::ReplyRelationShip_Req(u8 type, u32 playerId, bool accept) {
    removeInvite(type, playerId);
    sendRequest(Proto::CS_REPLYRELATIONSHIP_REQ, type, playerId, accept);
}

void Relationship_Set::RejectRelationShip_Req(u8 type, u32 playerId) {
    removeInvite(type, playerId);
    sendRequest(Proto::CS_REJECTRELATIONSHIP_REQ, type, playerId);
}

// Adds and updates, but never removes. While the list is being loaded, its pages are no news.
void Relationship_Set::ListRelationship_Ntf(const Proto::P_SC_ListRelationship_Ntf& ntf) {
    RelationshipGroup* group = findGroup(ntf.type);
    if (group)
        for (const Proto::PlayerRelationStatus& member : ntf.members)
            updateMember(group->members, member);
    state.targets = playerIdsOf(ntf.members);

    const auto info = PlayerRelationshipInfoReader::getInstance().getItem(ntf.type);
    if (info && info->loadMemberBriefs)
        fetchBriefs(state.targets);
    if (group && group->loaded)
        tellScripts(EvOnRelationshipMemberEventMsg(ntf.type, listed));
}

void Relationship_Set::ListRelationship_Ack(const Proto::P_SC_ListRelationship_Ack& ack) {
    RelationshipGroup* group = findGroup(ack.type);
    if (!group)
        return;
    group->loaded = true;
    if (group->members.size() != ack.total)
        Kelm::Log::logerror_f("%s:total count[%d] not same! local[%d]",
                              "void Relationship_Set::onMessage(const MsgDataType&) "
                              "[with MsgDataType = Proto::P_SC_ListRelationship_Ack]",
                              int(ack.total), int(group->members.size()));
    group->waiters.resolve(true);
}

void Relationship_Set::RelationShipRefered_Ntf(const Proto::P_SC_RelationShipRefered_Ntf& ntf) {
    state.targets = {ntf.playerId};
    tellScripts(EvOnRelationshipMemberEventMsg(ntf.type, firstReferred + ntf.kind));
}

void Relationship_Set::RelationShipInvite_Ntf(const Proto::P_SC_RelationShipInvite_Ntf& ntf) {
    std::vector<u32>& inviters = state.inviters[ntf.type];
    for (const u32 inviter : ntf.inviters)
        if (std::ranges::find(inviters, inviter) == inviters.end())
            inviters.push_back(inviter);
    state.targets = ntf.inviters;
    tellScripts(EvOnRelationshipMemberEventMsg(ntf.type, invited));
}

void Relationship_Set::RejectRelationship_Ntf(const Proto::P_SC_RejectRelationship_Ntf& ntf) {
    state.targets = {ntf.playerId};
    if (RelationshipGroup* group = findGroup(ntf.type)) {
        removeMember(group->members, ntf.playerId);
        tellScripts(EvOnRelationshipMemberEventMsg(ntf.type, removed));
    }
}

Handlers Relationship_Set::handlers() {
    using Code = u16;
    static const Kelm::SessionCommand list[] = {
        answer<&Relationship_Set::ListRelationship_Ntf>(Proto::SC_LISTRELATIONSHIP_NTF),
        answer<&Relationship_Set::ListRelationship_Ack>(Proto::SC_LISTRELATIONSHIP_ACK),
        answer<&Relationship_Set::RelationShipRefered_Ntf>(Proto::SC_RELATIONSHIPREFERED_NTF),
        answer<&Relationship_Set::RelationShipInvite_Ntf>(Proto::SC_RELATIONSHIPINVITE_NTF),
        answer<&Relationship_Set::RejectRelationship_Ntf>(Proto::SC_REJECTRELATIONSHIP_NTF),
        notice<Code>(Proto::SC_INVITERELATIONSHIP_ACK),
        notice<Code>(Proto::SC_REJECTRELATIONSHIP_ACK),
        notice<Code>(Proto::SC_REPLYRELATIONSHIP_ACK),
        notice<Code>(Proto::SC_QUERYRELATIONINVITES_ACK),
    };
    return list;
}
