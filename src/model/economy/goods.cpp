#include "model/economy/goods.h"

#include "framework/numbers.h"

#include <map>

using namespace Config::item;

Proto::AwardItem capsuleAward(u32 capsuleType, u8 phase, i32 count) {
    return {{2, Proto::CapsuleAward{capsuleType, phase, {}}}, count};
}
Proto::ConsumeItem fundCost(u16 fund, i32 amount) { return {{0, Fund{fund}}, amount}; }
Proto::ConsumeItem cooldownCost(u32 cooldown, i32 seconds) { return {{1, Cooldown{cooldown}}, seconds}; }

std::vector<Proto::ConsumeItem> Wrap::combineConsumes(const std::vector<Proto::ConsumeItem>& items) {
    struct Sum {
        Proto::ConsumeItemKey key;
        i64 amount = 0;
    };
    std::map<std::tuple<u8, u64, u8>, Sum> sums;
    for (const Proto::ConsumeItem& item : items) {
        const auto add = [&](u64 id, u8 tone) {
            Sum& sum = sums[{item.key.tag, id, tone}];
            sum = {item.key, sum.amount + item.amount};
        };
        if (const auto* fund = item.key.get_if<Fund>())
            add(fund->fund, 0);
        else if (const auto* cooldown = item.key.get_if<Cooldown>())
            add(cooldown->cooldown, 0);
        else if (const auto* tone = item.key.get_if<CardTone>())
            add(tone->card, tone->tone);
    }

    std::vector<Proto::ConsumeItem> combined;
    for (const auto& [order, sum] : sums)
        combined.push_back({sum.key, saturate(sum.amount)});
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
