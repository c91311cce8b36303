// The ranking, and the names of the players in it. There is one ranking, whatever fund is asked for: by fame.
#include "realm.h"

#include <vector>

namespace practice {

namespace {

constexpr int firstOtherId = 1000, others = 60;

struct Rank {
    int playerId, fame;
};

std::string nicknameOf(int other) {
    static const char* const names[] = {"Isolde", "Tam",   "Brida", "Osric",  "Nell",   "Jory",
                                        "Maud",   "Edwin", "Runa",  "Corvin", "Liesel", "Piet",
                                        "Yara",   "Hob",   "Senna", "Anselm", "Gudrun"};
    static const char* const bynames[] = {"the Bold", "of the Lakes", "Quickfoot",    "the Wise",
                                          "Oakheart", "the Younger",  "of Thornfield"};
    return names[other % std::ssize(names)] + std::string(" ") + bynames[other % std::ssize(bynames)];
}

std::vector<Rank> rankingOf(const Realm& realm) {
    std::vector<Rank> ranks{{realm.playerId, 0}};
    for (const auto& [type, card] : realm.cards)
        ranks[0].fame += 100 * card.level;
    for (int other = 0; other < others; ++other)
        ranks.push_back({firstOtherId + other, 48'000 / (other + 12)});
    std::ranges::stable_sort(ranks, std::greater(), &Rank::fame);
    return ranks;
}

}

void Realm::answerOthers(Request request) {
    constexpr int brief = 1, nickname = 4, crafts = 2;
    std::string& rest = request.payload;
    std::string list;
    int count = 0;
    switch (request.number) {
    case ask::ranking: { // fund, position, how many
        takeNumber(rest, 2);
        const std::vector<Rank> ranks = rankingOf(*this);
        const auto from = std::size_t(takeNumber(rest, 4));
        for (const auto wanted = takeNumber(rest, 1); count < wanted && from + count < ranks.size(); ++count)
            list += u32(ranks[from + count].playerId) + u32(ranks[from + count].fame);
        return send(tell::ranking, u16(0) + u8(count) + list + u32(std::ssize(ranks)));
    }
    case ask::ownRank: {
        const std::vector<Rank> ranks = rankingOf(*this);
        return send(tell::ownRank, u16(0) + u32(std::ranges::find(ranks, playerId, &Rank::playerId) - ranks.begin()));
    }
    case ask::briefs: // players, each with a mask of what is wanted
        for (const auto wanted = takeNumber(rest, 1); count < wanted; ++count) {
            const auto id = takeNumber(rest, 4);
            takeNumber(rest, 1);
            const bool isOther = id >= firstOtherId && id < firstOtherId + others;
            list += u32(id) + u8(brief | nickname) + u8(0) +
                    text(id == playerId ? name
                         : isOther      ? nicknameOf(int(id) - firstOtherId)
                                        : "") +
                    u8(0);
        }
        send(tell::briefs, u8(count) + list);
        return send(tell::briefsMissing, u8(0));
    case ask::details: // likewise. Nobody has any crafts.
        for (const auto wanted = takeNumber(rest, 1); count < wanted; ++count) {
            list += u32(takeNumber(rest, 4)) + u8(crafts) + u8(0);
            takeNumber(rest, 1);
        }
        send(tell::details, u8(count) + list);
        return send(tell::detailsMissing, u8(0));
    }
}

}
