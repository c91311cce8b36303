// Rankings. Scripts count the ranks of players from 1, the places of guilds from 0.
#include "framework/numbers.h"
#include "model/plunder/ranking_set.h"
#include "scriptapi/functions.h"
#include "scriptapi/game/ids.h"

namespace {

// The functions below turn script ranks into positions before they ask this set, and back again in
// the answer.
Ranking_Set& rankings() { return Ranking_Set::getInstance(); }

// Rank 1 is position 0. The sum stops at the smallest int and does not wrap round to a huge rank.
int positionOf(int rank) { return saturatedSum(rank, -1); }

void r_LoadFundRankingList(int fund, int firstRank, int count) {
    rankings().doLoadFundRankingForTrigger(u16(fund), positionOf(firstRank), count);
}

// Takes unsigned types because withIds in the table converts the arguments and the resulting list.
std::vector<u32> r_GetFundRankingListPlayerListOrderd(u16 fund, int firstRank) {
    return rankings().getFundRankingPlayers(fund, positionOf(firstRank));
}

// A missing row and a value of 0 look the same to the script.
int r_GetRankingFundInRankings(int fund, int rank) {
    const Proto::PlayerFundRankingPair* row = rankings().getStatusInRanking(u16(fund), positionOf(rank));
    return row ? row->value : 0;
}

int r_GetSelfFundRanking(int fund) {
    const int position = rankings().getSelfFundRanking(u16(fund));
    // Negative positions are passed on unchanged, so that -1 does not become rank 0. Position 0
    // becomes rank 1.
    return position < 0 ? position : saturatedSum(position, 1);
}

void r_LoadPlayerCapsuleList(int player) { rankings().doLoadPlayerCapsuleForTrigger({u32(player)}); }

// The first argument is ignored. Places of guilds already count from 0, so nothing is taken off.
void r_LoadGuildList(int, int first, int count) { rankings().doLoadGuildGlobalRankingForTrigger(first, count); }

}

const ScriptTable rankingFunctions{
    spaces(0, 8, 10),
    {
        SCRIPT_FN(LoadFundRankingList),
        script<"GetFundRankingListPlayerListOrderd", withIds<&r_GetFundRankingListPlayerListOrderd>>(),
        SCRIPT_FN(GetRankingFundInRankings),
        SCRIPT_FN(GetSelfFundRanking),
        SCRIPT_FN(LoadPlayerCapsuleList),
        script<"LoadPlayerSocialBriefList", withIds<&Ranking_Set::doLoadPlayerSocialBriefForTrigger>>(),
    },
};

const ScriptTable guildRankingFunctions{spaces(0, 9, 10), {SCRIPT_FN(LoadGuildList)}};
