#include "model/plunder/ranking_set.h"

#include "framework/numbers.h"
#include "framework/service/clock.h"
#include "model/exchange.h"
#include "model/session/login_set.h"
#include "model/social/guild_set.h"
#include "model/social/social_set.h"
#include "script/triggers/events.h"

namespace Proto {

struct P_SC_ListPlayerFundRanking_Ack {
    static constexpr std::size_t onFailure = 1;
    u16 code{};
    std::vector<PlayerFundRankingPair> rows;
    u32 carried1{};
};

struct P_SC_QuerySelfFundRanking_Ack {
    static constexpr std::size_t onFailure = 1;
    u16 code{};
    i32 position{};
};

struct P_SC_ListGuildID_Ack {
    std::vector<u32> guildIds;
    u32 carried1{};
};

}

struct Ranking_Set::Stretch {
    static constexpr int rowsPerPage = 200, mostRows = 50 * rowsPerPage;

    Stretch(int wantedFrom, int wantedCount)
        : from(std::clamp(wantedFrom, 0, std::numeric_limits<int>::max() - mostRows)),
          count(std::clamp(wantedCount, 0, mostRows)) {}

    void forEachPage(auto ask) const {
        for (int done = 0; done < count; done += rowsPerPage)
            ask(from + done, u8(std::min(count - done, rowsPerPage)));
    }
    float timeOut() const { return std::max(timeOutFor(std::size_t(count)), shortTimeOut); }

    const int from, count;
};

template<class Row> bool Ranking_Set::Ranking<Row>::beginListing(const Stretch& stretch, Requirements& wanted) {
    const bool covered = first <= stretch.from && stretch.from + stretch.count <= first + std::ssize(rows);
    if (covered && Kelm::getAge(loadTime) <= freshSeconds)
        return false;
    first = stretch.from;
    rows.clear();
    loadTime = 0;
    isServerNew = false;
    waiters.join(wanted);
    return true;
}

template<class Row> void Ranking_Set::Ranking<Row>::endListing(bool ok) {
    if (ok && !isServerNew) // else a page may be lost
        loadTime = Kelm::Clock::getTime();
    waiters.resolve(ok);
}

namespace {

void tellRankingLoaded() { tellScripts(EvLoadFundRankingMsg()); }

void loadDetails(const char* name, const std::vector<u32>& playerIds, u8 mask, std::function<void()> then) {
    constexpr std::size_t itemsPerDetail = 10; // so much longer than a brief it may take
    Requirements wanted;
    Social_Set::getInstance().loadForDetail(playerIds, mask, freshSeconds, wanted);
    load(name, timeOutFor(wanted.size() * itemsPerDetail), wanted, std::move(then));
}

}

void Ranking_Set::init() {
    if (const auto fund = std::exchange(listingFund, std::nullopt))
        funds[*fund].endListing(false);
    if (std::exchange(guildPagesMissing, 0) > 0)
        guilds.endListing(false);
    funds.clear();
}

void Ranking_Set::forgetPlayer() {
    init();
    guilds = {};
}

void Ranking_Set::onSocialConnected() {
    if (listingFund)
        funds[*listingFund].isServerNew = true;
    guilds.isServerNew = true;
}

// Players by a fund. The answer about the own position comes last, and ends the listing.

void Ranking_Set::doLoadFundRankingForTrigger(u16 fundType, int from, int count) {
    const Stretch stretch(from, count);
    Requirements wanted;
    if (listingFund && funds[*listingFund].isLost())
        listingFund.reset();
    if (listingFund || !funds[fundType].beginListing(stretch, wanted))
        return onFundRankingListedForPrepare(fundType);

    stretch.forEachPage(
        [&](i32 position, u8 rows) { sendRequest(Proto::CS_LISTPLAYERFUNDRANKING_REQ, fundType, position, rows); });
    sendRequest(Proto::CS_QUERYSELFFUNDRANKING_REQ, fundType);
    listingFund = fundType;
    load("void Ranking_Set::doLoadFundRankingForTrigger(Proto::FundType, int, int)", stretch.timeOut(), wanted,
         [this, fundType] { onFundRankingListedForPrepare(fundType); });
}

void Ranking_Set::ListPlayerFundRanking_Ack(const Proto::P_SC_ListPlayerFundRanking_Ack& ack) {
    if (!listingFund)
        return;
    auto& rows = funds[*listingFund].rows;
    rows.insert(rows.end(), ack.rows.begin(), ack.rows.end());
}

void Ranking_Set::QuerySelfFundRanking_Ack(const Proto::P_SC_QuerySelfFundRanking_Ack& ack) {
    if (!listingFund)
        return;
    FundRankingStatus& ranking = funds[*std::exchange(listingFund, std::nullopt)];
    if (ack.code == Proto::ERROR_OK)
        ranking.ownPosition = ack.position;
    ranking.endListing(ack.code == Proto::ERROR_OK);
}

void Ranking_Set::onFundRankingListedForPrepare(u16 fundType) {
    std::vector<u32> players;
    if (const auto entry = funds.find(fundType); entry != funds.end()) {
        FundRankingStatus& ranking = entry->second;
        players = playerIdsOf(ranking.rows);
        for (std::size_t row = 0; row < players.size(); ++row)
            if (int(players[row]) == Login_Set::getInstance().getPlayerID())
                ranking.ownPosition = saturatedSum(ranking.first, i64(row));
    }
    Social_Set::getInstance().loadPeople("void Ranking_Set::onFundRankingListedForPrepare(Proto::FundType)", players,
                                         freshSeconds, tellRankingLoaded);
}

const Ranking_Set::FundRankingStatus* Ranking_Set::findFundRanking(u16 fundType) const {
    const auto ranking = funds.find(fundType);
    return ranking == funds.end() ? nullptr : &ranking->second;
}

const Proto::PlayerFundRankingPair* Ranking_Set::getStatusInRanking(u16 fundType, int position) const {
    const FundRankingStatus* ranking = findFundRanking(fundType);
    if (!ranking || position < ranking->first || position - ranking->first >= std::ssize(ranking->rows))
        return nullptr;
    return &ranking->rows[std::size_t(position - ranking->first)];
}

std::vector<u32> Ranking_Set::getFundRankingPlayers(u16 fundType, int from) const {
    if (!getStatusInRanking(fundType, from))
        return {};
    const FundRankingStatus& ranking = *findFundRanking(fundType);
    const std::vector<u32> players = playerIdsOf(ranking.rows);
    return {players.begin() + (from - ranking.first), players.end()};
}

int Ranking_Set::getSelfFundRanking(u16 fundType) const {
    const FundRankingStatus* ranking = findFundRanking(fundType);
    return ranking ? ranking->ownPosition : -1;
}

// Guilds. The listing ends with its last page.

void Ranking_Set::doLoadGuildGlobalRankingForTrigger(int from, int count) {
    const Stretch stretch(from, count);
    Requirements wanted;
    if (guilds.isLost())
        guildPagesMissing = 0;
    if (guildPagesMissing > 0 || stretch.count == 0 || !guilds.beginListing(stretch, wanted))
        return onGuildGlobalRankingListedForPrepare();

    stretch.forEachPage([this](i32 position, u8 rows) {
        sendRequest(Proto::CS_LISTGUILDID_REQ, position, rows);
        ++guildPagesMissing;
    });
    load("void Ranking_Set::doLoadGuildGlobalRankingForTrigger(SIZE32, int, int)", stretch.timeOut(), wanted,
         [this] { onGuildGlobalRankingListedForPrepare(); });
}

void Ranking_Set::ListGuildID_Ack(const Proto::P_SC_ListGuildID_Ack& ack) {
    if (guildPagesMissing == 0)
        return;
    guilds.rows.insert(guilds.rows.end(), ack.guildIds.begin(), ack.guildIds.end());
    if (--guildPagesMissing == 0)
        guilds.endListing(true);
}

void Ranking_Set::onGuildGlobalRankingListedForPrepare() {
    const Requirements wanted = Guild_Set::getInstance().loadForBrief(guilds.rows);
    load("void Ranking_Set::onGuildGlobalRankingListedForPrepare(SIZE32)", timeOutFor(wanted.size()), wanted,
         tellRankingLoaded);
}

// The players that a ranking shows

void Ranking_Set::doLoadPlayerCapsuleForTrigger(const std::vector<u32>& playerIds) {
    loadDetails("void Ranking_Set::doLoadPlayerCapsuleForTrigger(const std::vector<unsigned int>&)", playerIds,
                cardsBit | tacticsBit, [] { tellScripts(EvLoadPlayerCapsuleMsg()); });
}

void Ranking_Set::doLoadPlayerSocialBriefForTrigger(const std::vector<u32>& playerIds, int kind) {
    constexpr u8 masks[] = {craftsBit, cardsBit | tacticsBit, fundsBit};
    if (kind < 0 || kind >= std::ssize(masks))
        return;
    loadDetails("void Ranking_Set::doLoadPlayerSocialBriefForTrigger(const std::vector<unsigned int>&, "
                "Ranking_Set::PlayerSocialBriefLoadTypeEnum)",
                playerIds, masks[kind], [kind] { tellScripts(EvLoadPlayerSocialBriefMsg(kind)); });
}

Handlers Ranking_Set::handlers() {
    static const Kelm::SessionCommand list[] = {
        answer<&Ranking_Set::ListPlayerFundRanking_Ack>(Proto::SC_LISTPLAYERFUNDRANKING_ACK),
        answer<&Ranking_Set::QuerySelfFundRanking_Ack>(Proto::SC_QUERYSELFFUNDRANKING_ACK),
        answer<&Ranking_Set::ListGuildID_Ack>(Proto::SC_LISTGUILDID_ACK),
    };
    return list;
}
