// Other players, campaigns, guilds and friends.
#include "model/economy/items.h"
#include "model/social/guild_set.h"
#include "model/social/relationship_set.h"
#include "model/social/social_set.h"
#include "scriptapi/custom_events.h"
#include "scriptapi/functions.h"
#include "scriptapi/game/ids.h"
#include "scriptapi/tables/rows.h"
#include "tables/system.h"

namespace {

// Holds what has been loaded about other players and campaigns. The getters below only look things
// up in it: they load nothing, and a player not loaded yet gives an empty text or -1.
Social_Set& social() { return Social_Set::getInstance(); }
// The same goes for guilds, where a missing one gives an empty text, 0 or an empty list.
Guild_Set& guilds() { return Guild_Set::getInstance(); }

// Other players

// A kind is the number of its bit: 0 that of the brief, 1 to 4 those of the details.
void r_LoadPlayerForCustomEvent(const std::vector<u32>& players, const std::vector<int>& kinds, int eventId,
                                const std::vector<Kelm::TinyBinary>& list) {
    // Kinds 0 and 2 give 1 | 4 = 5. Kinds outside 0 to 4 are skipped, which also keeps the shift
    // within its legal range, and a repeated kind changes nothing.
    u8 mask = 0;
    for (const int kind : kinds)
        if (kind >= 0 && kind <= 4)
            mask |= u8(1 << kind);

    // Gathers what the three calls below have to wait for, so that one load covers them all.
    Requirements wanted;
    // Names are asked for whatever the kinds. This call must come first, as the next line takes
    // the size at that moment for the number of names.
    social().loadForNickName(players, wanted);
    const std::size_t nicknames = wanted.size(); // they count twice
    // The mask is split in two: of 5, the brief gets bit 0 and the details get the 4 that is left.
    social().loadForBrief(players, mask & briefBit, freshSeconds, wanted);
    social().loadForDetail(players, mask & ~briefBit, freshSeconds, wanted);

    constexpr std::size_t itemsPerSecond = 30;
    // The time limit grows with the work, in whole seconds, as both numbers are integers. With 45
    // items, 10 of them names, it is (45 + 10) / 30 = 1 second on top of the short time-out. With
    // nothing to wait for it is 0.
    load("void r_LoadPlayerForCustomEvent(VeskState, const VEC_TYPE&, const VEC_TYPE&, const TYPE&, const VEC_TYPE&)",
         wanted.empty() ? 0 : float((wanted.size() + nicknames) / itemsPerSecond) + shortTimeOut, wanted,
         [eventId, list, params = VeskMessageParamManager_Set::getInstance().getCurBackList()] {
             // The event is sent when the load ends, and the references passed in may be gone by
             // then. So the lambda owns copies of the id and the list, and the script's parameters
             // are read when the load starts, not here.
             social().processCustomEvent(eventId, list, params);
         });
}

// The player id is cast back to unsigned, which restores large ids that scripts see as negative
// ints.
std::string r_GetQueriedPlayerName(int player) {
    const Proto::RoleCoreInfo* core = social().findNickName(u32(player));
    return core ? std::string(core->nickname) : "";
}

// -1 means that the player or the craft was not found, which keeps it apart from a real level 0.
int r_GetQueriedPlayerCraftLevel(int player, int craftId) {
    const Proto::CraftPair* craft = social().findCraftPair(u32(player), u16(craftId));
    return craft ? craft->level : -1;
}

int r_GetQueriedPlayerCraftTrend(int player, int craftId) {
    const Proto::CraftPair* craft = social().findCraftPair(u32(player), u16(craftId));
    return craft ? craft->trend : -1;
}

// The value is found by two keys, the achievement and the key below it. Both must match, or the
// answer is -1.
int r_GetQueriedPlayerQuestValue(int player, int achievement, int subKey) {
    const auto* quest = social().findQuestPair(u32(player), u32(achievement), u32(subKey));
    return quest ? quest->value : -1;
}

std::vector<int> r_GetLoadedPlayerCardList(int player) {
    return intList(social().findCapsuleList(u32(player)), &Proto::CapsuleQueryDesc::type);
}

// Cards are found by player and type, so the types from r_GetLoadedPlayerCardList are what to pass
// in. As with the raid's cards, the generation is the card's phase.
int r_GetLoadedPlayerCardGeneration(int player, int type) {
    const Proto::CapsuleQueryDesc* card = social().findCapsuleDesc(u32(player), u32(type));
    return card ? card->phase : -1;
}

int r_GetLoadedPlayerCardFacultyLevel(int player, int type, int category) {
    const Proto::CapsuleQueryDesc* card = social().findCapsuleDesc(u32(player), u32(type));
    return card ? getFacultyLevelFrom(*card, u8(category)) : -1;
}

int r_GetLoadedPlayerCardFacultyTrend(int player, int type, int category) {
    const Proto::CapsuleQueryDesc* card = social().findCapsuleDesc(u32(player), u32(type));
    return card ? getFacultyTrendFrom(*card, u8(category)) : -1;
}

std::vector<int> r_GetLoadedPlayerTacticsList(int player) {
    return intList(social().findTacticsList(u32(player)), &Proto::TacticsQueryDesc::tacticsId);
}

// Takes the ids that r_GetLoadedPlayerTacticsList gives; any not found give -1.
int r_GetLoadedPlayerTacticsLevel(int player, int tacticsId) {
    const Proto::TacticsQueryDesc* tactics = social().findTactics(u32(player), u32(tacticsId));
    return tactics ? tactics->level : -1;
}

// Campaigns

bool r_IsCampaignActive(int id) { return social().findActivingCampaign(u32(id)); }

// Knows only a campaign that is running. For others the answer is 0, which is not a time, so ask
// r_IsCampaignActive first.
int r_GetCampaignCurrentBeginTime(int id) {
    const Proto::CampaignScheduleBrief* campaign = social().findActivingCampaign(u32(id));
    return campaign ? campaign->beginTime : 0;
}

// With no running campaign the 0 would look like an end long past.
int r_GetCampaignCurrentEndTime(int id) {
    const Proto::CampaignScheduleBrief* campaign = social().findActivingCampaign(u32(id));
    return campaign ? campaign->endTime : 0;
}

// Guilds

std::string r_getLoadedGuildName(int guild) {
    const Guild_Set::Brief* brief = guilds().getGuildQueryBreif(u32(guild));
    return brief ? brief->name : "";
}

// A count of 0 also stands for a guild whose brief is not there.
int r_getLoadedGuildMemberCount(int guild) {
    const Guild_Set::Brief* brief = guilds().getGuildQueryBreif(u32(guild));
    return brief ? int(brief->memberCount) : 0;
}

// Uses unsigned types in its signature, as withIds converts the guild id on the way in and the
// list of members on the way out.
std::vector<u32> r_getLoadedGuildMemberList(u32 guild, bool fromBrief) {
    const Guild_Set::Brief* brief = guilds().getGuildQueryBreif(guild);
    // There are two sources: the members loaded on their own, or those that came with the brief.
    // The second needs a brief, so without one the pointer is null and the list below is empty.
    // One source does not stand in for the other.
    const Guild_Set::Members* members = !fromBrief ? guilds().getGuildMembers(guild)
                                        : brief    ? &brief->members
                                                   : nullptr;
    return members ? playerIdsOf(*members) : std::vector<u32>();
}

// Each group is judged and listed on its own.
Resources r_getGuildCreateConsumes(int type, bool failedOnly) {
    // Groups 7 and 8 lead to two calls, costs({7}) and costs({8}), and their entries are added one
    // after the other. If both ask for the same resource it appears twice, so a script that wants
    // a total has to add them up.
    Resources all;
    // The groups are in the settings with id 1. Without them the list is empty, which looks the
    // same as a guild that costs nothing.
    if (const auto settings = GlobalConfigInfoReader::getInstance().getItem(1))
        for (const u32 group : settings->guildCreateConsumeGroups)
            for (const ResourceData& cost : costs({group}).list(type, failedOnly))
                all.push_back(cost);
    return all;
}

}

// These queries answer in every space, while the card queries and the loading functions below are
// limited to some.
const ScriptTable otherPlayerFunctions{
    everySpace,
    {
        SCRIPT_FN(GetQueriedPlayerName),
        SCRIPT_FN(GetQueriedPlayerCraftLevel),
        SCRIPT_FN(GetQueriedPlayerCraftTrend),
        SCRIPT_FN(GetQueriedPlayerQuestValue),

        SCRIPT_FN(IsCampaignActive),
        SCRIPT_FN(GetCampaignCurrentBeginTime),
        SCRIPT_FN(GetCampaignCurrentEndTime),
    },
};

// These read what was loaded about players' cards and tactics, so a script has to load the details
// first, with LoadPlayerForCustomEvent for example.
const ScriptTable otherCardFunctions{
    spaces(0, 8, 10),
    {
        SCRIPT_FN(GetLoadedPlayerCardList),
        SCRIPT_FN(GetLoadedPlayerCardGeneration),
        SCRIPT_FN(GetLoadedPlayerCardFacultyLevel),
        SCRIPT_FN(GetLoadedPlayerCardFacultyTrend),
        SCRIPT_FN(GetLoadedPlayerTacticsList),
        SCRIPT_FN(GetLoadedPlayerTacticsLevel),
    },
};

// Use withIds for a function that takes or returns unsigned ids, above all lists of them, since
// scripts only have ints. SCRIPT_FN fits where the function takes ints and casts them itself, and
// on<> where no id needs converting. The load functions here go with the getLoaded ones: call the
// first, wait, then read.
const ScriptTable socialFunctions{
    spaces(0, 9, 10),
    {
        script<"SendMessageToSocial", &sendEvent<&Social_Set::processCustomEvent>>(),
        script<"SendMessageToSocialDelay",
               &sendEventLater<"SendMessageToSocialDelay", &Social_Set::processCustomEvent>>(),
        script<"GetSocialCustomEventParams", on<&Social_Set::getCustomEventParams>>(),
        script<"LoadPlayerForCustomEvent", withIds<&r_LoadPlayerForCustomEvent>>(),

        script<"getSelfGuildID", on<&Guild_Set::getSelfGuildID>>(),
        script<"getSelfGuildGradation", on<&Guild_Set::getSelfGradation>>(),
        script<"LoadGuildInfo", withIds<&Guild_Set::doLoadGuildBriefForTrigger>>(),
        script<"LoadGuildMembers", withIds<&Guild_Set::doLoadGuildDetailForTrigger>>(),
        SCRIPT_FN(getLoadedGuildName),
        SCRIPT_FN(getLoadedGuildMemberCount),
        script<"getLoadedGuildMemberList", withIds<&r_getLoadedGuildMemberList>>(),
        SCRIPT_FN(getGuildCreateConsumes),
        script<"CreateGuild", on<&Guild_Set::CreateGuild_Req>>(),
        script<"DisbandGuild", on<&Guild_Set::DisbandGuild_Req>>(),
        script<"RequestJoinGuild", withIds<&Guild_Set::RequestJoinGuild_Req>>(),
        script<"QuitGuild", on<&Guild_Set::QuitGuild_Req>>(),
        script<"InviteGuildMember", withIds<&Guild_Set::InviteGuildMember_Req>>(),
        script<"ReplyGuildMemberInvite", withIds<&Guild_Set::ReplyGuildMemberInvite_Req>>(),
        script<"ReplyGuildMemberRequest", withIds<&Guild_Set::ReplyGuildMemberRequest_Req>>(),
        script<"KickGuildMember", withIds<&Guild_Set::KickGuildMember_Req>>(),
        script<"SetGuildMemberGradation", withIds<&Guild_Set::SetGuildMemberGradation_Req>>(),

        script<"LoadRelationshipList", withIds<&Relationship_Set::doLoadRelationshipForTrigger>>(),
        script<"getRelationshipList", withIds<&Relationship_Set::getMemberList>>(),
        script<"getCurrentRelationshipTargets", withIds<&Relationship_Set::getCurrentTargets>>(),
        script<"RefreshRelationshipInvites", withIds<&Relationship_Set::QueryRelationInvites_Req>>(),
        script<"getRelationshipInviters", withIds<&Relationship_Set::getInviters>>(),
        script<"InviteRelationship", withIds<&Relationship_Set::InviteRelationShip_Req>>(),
        script<"ReplyRelationship", withIds<&Relationship_Set::ReplyRelationShip_Req>>(),
        script<"RejectRelationship", withIds<&Relationship_Set::RejectRelationShip_Req>>(),
    },
};
