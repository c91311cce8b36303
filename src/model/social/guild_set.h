// The player's guild, and what we know of guilds. A load raises no event: scripts look later. What is younger than
// 30 seconds isn't asked for again. A request that the player's rank doesn't allow is dropped without a word.
#pragma once

#include "model/game_area.h"
#include "model/loading.h"

#include <map>
#include <string>
#include <vector>

namespace Proto {

struct GuildMemberStatus {
    u32 playerId{};
    u8 gradation{};
    u32 carried1{};
};

struct P_SC_ListGuildMembers_Ntf;
struct P_SC_ListGuildMembers_Ack;

}

class Guild_Set : public GameArea<Guild_Set> {
public:
    using Members = std::vector<Proto::GuildMemberStatus>;
    struct Brief {
        std::string name;
        u32 memberCount = 0;
        Members members;
    };
    static constexpr u32 noGuild = 0xFFFF'FFFF;
    static constexpr u8 leader = 0, noGradation = 255;

    void init() { state = {}; }

    void synchroSelfGuildID(u32 guildId);
    int getSelfGuildID() const { return int(state.ownGuildId); } // 0: unknown; -1: in none
    bool isInGuild() const { return state.ownGuildId != 0 && state.ownGuildId != noGuild; }
    int getSelfGradation() const; // noGradation until the own guild's members are loaded

    // Null until loaded. The server's answer with the briefs has no handler, so their loads end by time-out.
    const Brief* getGuildQueryBreif(u32 guildId) const;
    const Members* getGuildMembers(u32 guildId) const;

    Requirements loadForBrief(const std::vector<u32>& guildIds);
    void doLoadGuildBriefForTrigger(const std::vector<u32>& guildIds);
    void doLoadGuildDetailForTrigger(u32 guildId); // the members, then their nicknames and crafts

    void CreateGuild_Req(const std::string& name);
    void DisbandGuild_Req();
    void RequestJoinGuild_Req(u32 guildId);
    void QuitGuild_Req();
    void InviteGuildMember_Req(u32 playerId);
    void ReplyGuildMemberInvite_Req(u32 id, bool accept);
    void ReplyGuildMemberRequest_Req(u32 id, bool accept);
    void KickGuildMember_Req(u32 playerId);
    void SetGuildMemberGradation_Req(u32 playerId, u8 gradation);

    // The game itself never calls this.
    void QueryGuildRequisitions_Req();

    static Handlers handlers();

private:
    enum Right : u32 { admits = 0x02, kicks = 0x04, promotes = 0x08 };

    template<class Data> struct Part {
        Data data;
        i64 loadedTime = 0; // seconds; 0: never
        Waiters waiters;
    };
    struct Detail {
        Part<Brief> brief;
        Part<Members> members;
    };
    struct State {
        u32 ownGuildId = 0;
        u32 listingGuildId = 0; // whose members are arriving
        std::map<u32, Detail> guilds;
    };

    const Detail* getGuildDetail(u32 guildId) const;
    bool hasRight(Right right) const;
    void onGuildDetailLoadedForPrepare(u32 guildId);

    void ListGuildMembers_Ntf(const Proto::P_SC_ListGuildMembers_Ntf& ntf);
    void GuildMemberList_Ntf(const Members& members);
    void ListGuildMembers_Ack(const Proto::P_SC_ListGuildMembers_Ack& ack);

    State state;
};
