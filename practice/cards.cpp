// Cards, their training and their formation. The id of a card is its type.
#include "realm.h"

#include <set>

namespace practice {

namespace {

// The results that train() and arrange() return; answerCards() sends them on as 2 bytes.
constexpr int ok = 0, notEnough = 49, wrongLevel = 52, noSuchCard = 57, conflict = 72;
constexpr int highestLevel = 10, positions = 4;

std::string formationKey() { return u32(1) + u8(0); } // type, index

std::string describe(int type, const Realm::Card& card) { // phase 1; one faculty, without trend and experience
    return u64(type) + u32(type) + u8(1) + u8(1) + u8(1) + u16(0) + u32(card.level) + u32(0);
}

// The request holds the card in 8 bytes, then 1000 plus the card's present level in 4: a card at
// level 3 needs 1003. Once the level has risen, a repeated request fails with wrongLevel and costs
// nothing.
int train(Realm& realm, std::string rest) {
    const auto found = realm.cards.find(int(takeNumber(rest, 8)));
    if (found == realm.cards.end())
        return noSuchCard;
    Realm::Card& card = found->second;
    if (takeNumber(rest, 4) != 1000 + card.level || card.level == highestLevel)
        return wrongLevel;
    // The price follows the level before the raise: from 3 to 4 costs 60 gold.
    const int price = 20 * card.level;
    if (realm.funds[Realm::gold] < price)
        return notEnough;
    // The level rises first because describe() reads it from the card. Funds and card are both
    // reported before answerCards() sends the result.
    ++card.level;
    realm.changeFund(Realm::gold, -price);
    realm.send(tell::cards, u8(1) + describe(found->first, card));
    return ok;
}

// Collects the entries apart and replaces the realm's formation only at the end, so a refused
// request leaves the old one standing.
int arrange(Realm& realm, const std::string& key, std::string rest) {
    std::map<int, int> formation;
    std::set<int> placed;
    for (auto count = takeNumber(rest, 1); count > 0; --count) {
        const int type = int(takeNumber(rest, 8)), position = int(takeNumber(rest, 1));
        if (!realm.cards.contains(type))
            return noSuchCard;
        // emplace() fails for a position that is already filled, insert() for a card that is
        // placed twice.
        if (position < 1 || position > positions || !formation.emplace(position, type).second ||
            !placed.insert(type).second)
            return conflict;
    }
    if (key != formationKey() || formation.empty())
        return conflict;
    realm.formation = formation;
    return ok;
}

}

// Multiplies before the whole-number division, which drops fractions: 100 stays 100 at level 1 and
// becomes 190 at level 10.
int Realm::Card::grown(int ofKnight, int ofArcher, int ofMage) const {
    return (kind == knight ? ofKnight : kind == archer ? ofArcher : ofMage) * (9 + level) / 10;
}

void Realm::answerCards(Request request) {
    std::string list;
    switch (request.number) {
    case ask::cards:
        for (const auto& [type, card] : cards)
            list += describe(type, card);
        send(tell::cards, u8(std::ssize(cards)) + list);
        return send(tell::cardsEnd, "");
    case ask::train:
        return send(tell::trainResult, u16(train(*this, request.payload)));
    case ask::formations:
        for (const auto& [position, type] : formation)
            list += u64(type) + u8(position);
        return send(tell::formations, u8(1) + formationKey() + u8(std::ssize(formation)) + list);
    case ask::arrange: {
        // Cuts the key off the payload, so that arrange() starts at the count. The answer repeats
        // the key; a short one is filled up with zeros.
        const std::string key = bytes(std::uint64_t(takeNumber(request.payload, 5)), 5);
        return send(tell::arrangeResult, key + u16(arrange(*this, key, request.payload)));
    }
    case ask::tactics: // no tactics
        return send(tell::tactics, u8(0));
    }
}

}
