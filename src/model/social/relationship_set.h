// Friends and the like, by type of relationship, and the invitations to them. A type's list is loaded once for a
// connection; after that the server's notices keep it current, and scripts hear of each (1112).
#pragma once

#include "model/game_area.h"
#include "model/loading.h"

#include <map>
#include <vector>

namespace Proto {

struct PlayerRelationStatus {
    u32 playerId{};
    u32 carried1{};
    u32 carried2{};
};

struct P_SC_ListRelationship_Ack;
struct P_SC_ListRelationship_Ntf;
struct P_SC_RelationShipRefered_Ntf;
struct P_SC_RelationShipInvite_Ntf;
struct P_SC_RejectRelationship_Ntf;

}

class Relationship_Set : public GameArea<Relationship_Set> {
public:
    void init() { state = {}; }

    std::vector<u32> getMemberList(u8 type) const;
    std::vector<u32> getInviters(u8 type) const;                                // in the order of their arrival
    const std::vector<u32>& getCurrentTargets() const { return state.targets; } // whom the last notice was about

    // The members, then their nicknames and crafts; ends with event 1111.
    void doLoadRelationshipForTrigger(u8 type);

    void QueryRelationInvites_Req(u8 type);
    // These three settle an invitation from that player, whatever the server answers.
    void InviteRelationShip_Req(u8 type, u32 playerId);
    void ReplyRelationShip_Req(u8 type, u32 playerId, bool accept);
    void RejectRelationShip_Req(u8 type, u32 playerId);

    static Handlers handlers();

private:
    struct RelationshipGroup { // exists once a script has asked for its type
        std::vector<Proto::PlayerRelationStatus> members;
        bool loaded = false;
        Waiters waiters;
    };
    struct State {
        std::map<u8, RelationshipGroup> groups;
        std::map<u8, std::vector<u32>> inviters;
        std::vector<u32> targets;
    };

    RelationshipGroup* findGroup(u8 type);
    void onRelationshipLoadedForPrepare(u8 type);
    void removeInvite(u8 type, u32 playerId) { std::erase(state.inviters[type], playerId); }

    void ListRelationship_Ntf(const Proto::P_SC_ListRelationship_Ntf& ntf);
    void ListRelationship_Ack(const Proto::P_SC_ListRelationship_Ack& ack);
    void RelationShipRefered_Ntf(const Proto::P_SC_RelationShipRefered_Ntf& ntf);
    void RelationShipInvite_Ntf(const Proto::P_SC_RelationShipInvite_Ntf& ntf);
    void RejectRelationship_Ntf(const Proto::P_SC_RejectRelationship_Ntf& ntf);

    State state;
};
