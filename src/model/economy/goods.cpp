#include "model/economy/goods.h"

#include "model/economy/item_map.h"

using namespace Config::item;

Proto::AwardItem capsuleAward(u32 capsuleType, u8 phase, i32 count) {
    return {{2, Proto::CapsuleAward{capsuleType, phase, {}}}, count};
}
Proto::ConsumeItem fundCost(u16 fund, i32 amount) { return {{0, Fund{fund}}, amount}; }
Proto::ConsumeItem cooldownCost(u32 cooldown, i32 seconds) { return {{1, Cooldown{cooldown}}, seconds}; }

bool Proto::ItemKeyLess::operator()(const AwardItemKey& a, const AwardItemKey& b) const {
    return Kelm::FieldsLess()(a, b);
}
bool Proto::ItemKeyLess::operator()(const ConsumeItemKey& a, const ConsumeItemKey& b) const {
    return Kelm::FieldsLess()(a, b);
}

bool Wrap::combineAwardToMap(const std::vector<Proto::AwardItem>& awards, Proto::AwardMap& map) {
    return combineToMap(awards, map);
}
bool Wrap::restoreAwardFromMap(const Proto::AwardMap& map, std::vector<Proto::AwardItem>& awards) {
    return restoreFromMap(map, awards);
}
bool Wrap::combineConsumeToMap(const std::vector<Proto::ConsumeItem>& items, Proto::ConsumeMap& map) {
    return combineToMap(items, map);
}
bool Wrap::restoreConsumeFromMap(const Proto::ConsumeMap& map, std::vector<Proto::ConsumeItem>& items) {
    return restoreFromMap(map, items);
}

bool Wrap::combineConsumeToMap(const std::vector<Proto::ConsumeItem>& items, int multiplier, Proto::ConsumeMap& map) {
    return combineToMap(items, map, multiplier);
}
void Wrap::multipleConsumeMap(Proto::ConsumeMap& map, int factor) { multiplyMap(map, factor); }

std::vector<Proto::ConsumeItem> Wrap::combineConsumes(const std::vector<Proto::ConsumeItem>& items) {
    Proto::ConsumeMap sums;
    combineToMap(items, sums);
    std::vector<Proto::ConsumeItem> combined;
    restoreFromMap(sums, combined);
    return combined;
}

bool Wrap::reverseConsumeToAward(const std::vector<Proto::ConsumeItem>& items, std::vector<Proto::AwardItem>& awards) {
    bool whole = true;
    for (const Proto::ConsumeItem& item : items) {
        if (const auto* fund = item.key.get_if<Fund>())
            awards.push_back({{1, *fund}, item.amount});
        else if (const auto* cooldown = item.key.get_if<Cooldown>())
            awards.push_back({{4, AwardCooldown{cooldown->cooldown}}, item.amount});
        else
            whole = false;
    }
    return whole;
}
