#include "model/city/building_rules.h"

#include "framework/numbers.h"
#include "model/economy/produce_set.h"
#include "model/economy/property_set.h"
#include "tables/economy.h"
#include "tables/groups.h"
#include "tables/production.h"
#include "tables/shops.h"
#include "tables/texts.h"
#include "ui/figures/building_working_state.h"

using Config::item::DemandCraft;

namespace {

const Property_Set& player() { return Property_Set::getInstance(); }
auto craftOf(int craft) { return CraftInfoReader::getInstance().getItem(u32(craft)); }

std::optional<int> buildingIdOf(int craft) {
    const auto info = craftOf(craft);
    const auto type = info ? BuildingTypeInfoReader::getInstance().getItem(info->buildingType) : nullptr;
    return type ? std::optional(type->buildingId) : std::nullopt;
}

std::vector<Config::DemandGenerateItem> demandsOfRule(u32 rule) {
    return DemandGroupInfoReader::getInstance().getDemandItemVec(
        ProduceRuleInfoReader::getInstance().getItem(rule)->demandGroups);
}

// Null without such an entry: then there is nothing to compare with.
const std::vector<Config::CraftPropertyEffect>* effectsOf(int craft, int index) {
    const auto info = craftOf(craft);
    return info && std::size_t(index) < info->levels.size() ? &info->levels[std::size_t(index)].effects : nullptr;
}

}

std::shared_ptr<const Config::buildingInfo> buildingOfCraft(int craft) {
    const int id = buildingIdOf(craft).value_or(-1);
    return id < 0 ? nullptr : BuildingInfoReader::getInstance().getItem(u32(id));
}

bool isBuildingHasType(const Config::buildingInfo& building, int type) {
    return std::ranges::count(building.buildingTypes, u32(type)) != 0;
}

std::string getCraftName(int craft) {
    const auto info = craftOf(craft);
    return info ? StringTableInfoReader::getInstance().GetStringInfo(int(info->nameId)) : "";
}

// Levels

LvupState lvupStateOf(int craft, int level) {
    const auto rule = ProduceRuleInfoReader::getInstance().getCraftProduceRule(craft, level);
    if (!rule)
        return LvupState::none;
    if (Produce_Set::getInstance().hasProduceLine(int(rule->produceRuleId)))
        return LvupState::running;
    using Reason = DemandNotSatisfactionReason;
    const auto counts = [](const Reason& reason) {
        return reason.kind == Reason::roleProperty || reason.kind == Reason::craftLevel;
    };
    if (std::ranges::any_of(unmetDemands(int(rule->produceRuleId), true), counts))
        return LvupState::demandsUnmet;
    return getProduceConsumeIsSatisfaction(int(rule->produceRuleId)) ? LvupState::ready : LvupState::fundsShort;
}

std::vector<int> propertyChangesOfCraft(int craft, int indexA, int indexB) {
    const auto *a = effectsOf(craft, indexA), *b = effectsOf(craft, indexB);
    if (!a || !b)
        return {};
    std::map<u32, i32> before, after;
    for (const Config::CraftPropertyEffect& effect : *a)
        before[effect.property] = effect.value;
    for (const Config::CraftPropertyEffect& effect : *b)
        after[effect.property] = effect.value;

    std::vector<int> changed;
    for (const Config::CraftPropertyEffect& effect : *b) {
        const auto now = after.extract(effect.property); // empty the second time
        if (now && now.mapped() != Kelm::valueOf(before, effect.property))
            changed.push_back(int(effect.property));
        before.erase(effect.property);
    }
    for (const auto& [property, value] : before)
        changed.push_back(int(property));
    return changed;
}

// A rule builds the craft that it demands at level 0 and no higher.
std::vector<UnlockBuildingInfo> buildingsUnlockedBy(int craft, int level) {
    std::map<int, UnlockBuildingInfo> buildings;
    for (const u32 rule : listProducesDemandByCraft(u16(craft), 0, i16(level))) {
        std::optional<i64> needed;
        std::optional<int> building;
        for (const Config::DemandGenerateItem& item : demandsOfRule(rule)) {
            const auto* demand = item.get_if<DemandCraft>();
            if (demand && demand->craft == u32(craft))
                needed = demand->min;
            if (demand && demand->min == 0 && demand->max == 0)
                building = buildingIdOf(int(demand->craft));
        }
        if (!needed || !building || *needed > level)
            continue;
        UnlockBuildingInfo& info = buildings.try_emplace(*building, UnlockBuildingInfo{*building, 0, 1}).first->second;
        if (*needed == level)
            ++info.count;
        else
            info.bNewBuilding = 0;
    }

    std::vector<UnlockBuildingInfo> unlocked;
    for (const auto& [id, info] : buildings)
        if (info.count > 0)
            unlocked.push_back(info);
    return unlocked;
}

std::string buildingCannotBuyReason(int commodityId) {
    const auto commodity = commodityInfoReader::getInstance().getItem(u32(commodityId));
    if (!commodity || commodity->commodityType != Config::CommodityType::Building)
        return "";

    using Reason = DemandNotSatisfactionReason;
    std::optional<int> tooLow;
    int lowestLevel = 9999;
    for (const u32 craft : CraftInfoReader::getInstance().getCraftIdFromBuildingId(int(commodity->target))) {
        const auto rule = ProduceRuleInfoReader::getInstance().getCraftProduceRule(int(craft), 0);
        Reason reason;
        if (!rule || getProduceDemandIsSatisfaction(int(rule->produceRuleId), true, &reason) ||
            reason.kind != Reason::craftLevel || reason.id != tooLow.value_or(reason.id))
            continue;
        tooLow = reason.id;
        lowestLevel = std::min(lowestLevel, reason.needed);
    }
    if (!tooLow)
        return "";
    return ClientShowInfoReader::getInstance().getClientShowStr("client_show051",
                                                                {getCraftName(*tooLow), std::to_string(lowestLevel)});
}

// Gathering

std::shared_ptr<const Config::FundConvertInfo> conversionOf(int fund) {
    return FundConvertInfoReader::getInstance().getFundConvertItemFromSourceFund(fund);
}

std::optional<int> getCraftFund(int craft, int level) {
    if (const auto* effects = effectsOf(craft, level))
        for (const Config::CraftPropertyEffect& effect : *effects) {
            const int fund = FundChargingInfoReader::getInstance().getFund(int(effect.property));
            if (fund >= 0 && conversionOf(fund))
                return fund;
        }
    return {};
}

std::optional<std::vector<FundRoom>> gatherableFunds(const std::vector<int>& funds) {
    std::vector<FundRoom> rooms;
    bool allFull = true;
    for (const int fund : funds) {
        int room = 0;
        if (!conversionOf(fund) || player().isFundFull(fund, room))
            continue;
        allFull = false;
        if (room > 0)
            rooms.push_back({fund, room});
    }
    return allFull ? std::nullopt : std::optional(rooms);
}

std::vector<int> checkShowGather(const std::vector<int>& funds) {
    std::vector<int> shown;
    for (const int fund : funds) {
        if (!conversionOf(fund))
            continue;
        const i64 amount = player().getRoleFund(fund);
        const int bound = player().getFundBoundValue(fund);
        if ((bound >= 0 && amount * 10 > bound) || amount > 2 * i64(player().getFundAddSpeed(fund)))
            shown.push_back(fund);
    }
    return shown;
}

// Depots

std::vector<BuildingWorkingState> depotStates(const std::vector<Depot>& depots, i64 amount) {
    using enum BuildingWorkingState;
    std::vector<BuildingWorkingState> states(depots.size(), full);
    std::vector<std::size_t> open; // the highest level last
    for (std::size_t i = 0; i < depots.size(); ++i)
        if (depots[i].capacity > 0)
            open.push_back(i);
        else
            states[i] = empty;
    std::ranges::stable_sort(open, {}, [&](std::size_t i) { return depots[i].level; });

    while (!open.empty() && amount >= i64(open.size()) * depots[open.back()].capacity)
        for (const int highest = depots[open.back()].level; !open.empty() && depots[open.back()].level == highest;) {
            amount -= depots[open.back()].capacity;
            open.pop_back();
        }
    for (const std::size_t i : open) {
        const i64 share = amount / i64(open.size()), capacity = depots[i].capacity;
        states[i] = share * 10 < 3 * capacity ? empty : share * 10 < 7 * capacity ? half : full;
    }
    return states;
}
