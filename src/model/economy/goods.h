// Awards and costs in their concrete form, as messages carry them and as items.h makes them from the
// rows of the tables.
#pragma once

#include "model/cards/card.h"
#include "tables/items.h"

#include <map>

namespace Proto {

// Where the fields of an award differ from those in the tables.
struct CapsuleAward {
    u32 capsuleType{};
    u8 phase{};
    Kelm::fields::Bounded<FacultyCategoryPair, 32, u8> faculties;
};
struct CustomInstanceAward {
    u32 instance{};
    Kelm::fields::Bytes<120> parameters;
};
struct BroadcastAward {
    u32 broadcast{};
    Kelm::fields::Bounded<u32, 4, u8> values;
};

namespace keys {
using namespace Config::item;
using Kelm::fields::Choice;
using Kelm::fields::On;

using Award = Choice<u8, On<Craft, 0>, On<Fund, 1>, On<CapsuleAward, 2>, On<AwardQuest, 3>, On<AwardCooldown, 4>,
                     On<CustomInstanceAward, 5>, On<BroadcastAward, 6, 9>, On<AwardLaunchProduce, 7>,
                     On<AwardCraftTrend, 8>, On<AwardMailRelationship, 10>, On<AwardFormation, 11>,
                     On<AwardCardFaculty, 12>, On<CardTone, 13>, On<AwardCardTrend, 14>>;
using Consume = Choice<u8, On<Fund, 0>, On<Cooldown, 1>, On<CardTone, 2>>;
}

using AwardItemKey = keys::Award;
using ConsumeItemKey = keys::Consume;

struct AwardItem {
    AwardItemKey key;
    i32 count{};
};

struct ConsumeItem {
    ConsumeItemKey key;
    i32 amount{};
};

// By kind, then by the fields of that kind in their order.
struct ItemKeyLess {
    bool operator()(const AwardItemKey& a, const AwardItemKey& b) const;
    bool operator()(const ConsumeItemKey& a, const ConsumeItemKey& b) const;
};
using AwardMap = std::map<AwardItemKey, i64, ItemKeyLess>;
using ConsumeMap = std::map<ConsumeItemKey, i64, ItemKeyLess>;

}

Proto::AwardItem capsuleAward(u32 capsuleType, u8 phase, i32 count = 1);
Proto::ConsumeItem fundCost(u16 fund, i32 amount);
Proto::ConsumeItem cooldownCost(u32 cooldown, i32 seconds);

namespace Wrap {

// One item for each key, with the sum of its amounts: funds, cooldowns, then tones, each by their ids.
// Unknown kinds are dropped.
std::vector<Proto::ConsumeItem> combineConsumes(const std::vector<Proto::ConsumeItem>& items);

// The game itself calls none of these.

// Combining adds each amount to that of its key; restoring appends one item for each key, in their order,
// with an amount that saturates. Both skip unknown kinds, and answer false then.
bool combineAwardToMap(const std::vector<Proto::AwardItem>& awards, Proto::AwardMap& map);
bool restoreAwardFromMap(const Proto::AwardMap& map, std::vector<Proto::AwardItem>& awards);
bool combineConsumeToMap(const std::vector<Proto::ConsumeItem>& items, Proto::ConsumeMap& map);
bool restoreConsumeFromMap(const Proto::ConsumeMap& map, std::vector<Proto::ConsumeItem>& items);

// A multiplier of 0 or less adds nothing; such a factor empties the map.
bool combineConsumeToMap(const std::vector<Proto::ConsumeItem>& items, int multiplier, Proto::ConsumeMap& map);
void multipleConsumeMap(Proto::ConsumeMap& map, int factor);

// Appends what gives the costs back. False when one was left out: only funds and cooldowns can be awarded so.
bool reverseConsumeToAward(const std::vector<Proto::ConsumeItem>& items, std::vector<Proto::AwardItem>& awards);

}
