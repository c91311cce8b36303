// Rankings: of the players for each fund, and of the guilds. One stretch of each is kept; positions count from 0.
// The pages of an answer don't name their ranking, so only one ranking of players and one of guilds is listed
// at a time. Who asks meanwhile gets what is there.
#pragma once

#include "model/game_area.h"
#include "model/loading.h"

#include <map>
#include <optional>
#include <vector>

namespace Proto {

struct PlayerFundRankingPair {
    u32 playerId{};
    i32 value{};
};

struct P_SC_ListPlayerFundRanking_Ack;
struct P_SC_QuerySelfFundRanking_Ack;
struct P_SC_ListGuildID_Ack;

}

class Ranking_Set : public GameArea<Ranking_Set> {
public:
    void init(); // keeps the guilds
    void forgetPlayer();
    void onSocialConnected(); // answers to listings under way may still come, or be lost

    // The rows, then the nicknames and crafts of the players, or the briefs of the guilds. Both end with event 1062.
    void doLoadFundRankingForTrigger(u16 fundType, int from, int count);
    void doLoadGuildGlobalRankingForTrigger(int from, int count);

    void doLoadPlayerCapsuleForTrigger(const std::vector<u32>& playerIds); // cards and tactics; event 1063
    // Kind 0: crafts; 1: cards and tactics; 2: nothing that is kept. Event 1064, but none for another kind.
    void doLoadPlayerSocialBriefForTrigger(const std::vector<u32>& playerIds, int kind);

    const Proto::PlayerFundRankingPair* getStatusInRanking(u16 fundType, int position) const; // null: not loaded
    std::vector<u32> getFundRankingPlayers(u16 fundType, int from) const; // to the end; none unless `from` is loaded
    int getSelfFundRanking(u16 fundType) const;                           // -1: unknown

    static Handlers handlers();

private:
    struct Stretch;
    template<class Row> struct Ranking {
        int first = 0;
        std::vector<Row> rows;
        i64 loadTime = 0;         // seconds; 0 while it isn't whole
        bool isServerNew = false; // since the listing began
        Waiters waiters;

        // Empties it for the stretch and makes the caller wait; false when it has these rows, and they are fresh.
        bool beginListing(const Stretch& stretch, Requirements& wanted);
        void endListing(bool ok);
        bool isLost() const { return isServerNew && waiters.empty(); }
    };
    struct FundRankingStatus : Ranking<Proto::PlayerFundRankingPair> {
        int ownPosition = -1;
    };

    const FundRankingStatus* findFundRanking(u16 fundType) const;
    void onFundRankingListedForPrepare(u16 fundType);
    void onGuildGlobalRankingListedForPrepare();

    void ListPlayerFundRanking_Ack(const Proto::P_SC_ListPlayerFundRanking_Ack& ack);
    void QuerySelfFundRanking_Ack(const Proto::P_SC_QuerySelfFundRanking_Ack& ack);
    void ListGuildID_Ack(const Proto::P_SC_ListGuildID_Ack& ack);

    std::map<u16, FundRankingStatus> funds;
    std::optional<u16> listingFund;
    Ranking<u32> guilds;
    int guildPagesMissing = 0;
};
