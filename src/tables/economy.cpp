/*
 * Answers which funds, filters or crafts belong to a property, tag, capsule or building, which is
 * the reverse of how the records store it. Some getters read private maps that index() fills from
 * the loaded records, so they need it to have run. The others scan the records at each call and
 * work without it.
 */
#include "tables/economy.h"

#include "tables/reading/data_reader_codec.h"

template struct Kelm::TableCodec<Config::FundTypeInfo>;
template struct Kelm::TableCodec<Config::FundChargingInfo>;
template struct Kelm::TableCodec<Config::FundConvertInfo>;
template struct Kelm::TableCodec<Config::RolePropertyInfo>;
template struct Kelm::TableCodec<Config::PropertyFilterInfo>;
template struct Kelm::TableCodec<Config::CooldownGroupInfo>;
template struct Kelm::TableCodec<Config::CraftInfo>;
template struct Kelm::TableCodec<Config::CraftTrendCategoryInfo>;
template struct Kelm::TableCodec<Config::BuildingTypeInfo>;
template struct Kelm::TableCodec<Config::buildingInfo>;

using Kelm::addOnce;
using Kelm::listOf;

// Appends without looking for duplicates, so it may run only once for a loaded reader: a second
// run would list each fund twice, and getFundFromBound would then give -1 for every property.
void FundTypeInfoReader::index() {
    for (const Record& fund : *this)
        boundedBy[fund->boundProperty].push_back(u16(fund->fundId));
}

const std::vector<u16>& FundTypeInfoReader::getLimitedFund(u32 property) const { return listOf(boundedBy, property); }

bool FundTypeInfoReader::isLimit(int property, const u16* fund) const {
    const std::vector<u16>& funds = getLimitedFund(u32(property));
    return fund ? std::ranges::find(funds, *fund) != funds.end() : !funds.empty();
}

// Here -1 stands for no fund as well as for several; getLimitedFund tells the two apart.
int FundTypeInfoReader::getFundFromBound(int property) const {
    const std::vector<u16>& funds = getLimitedFund(u32(property));
    return funds.size() == 1 ? funds.front() : -1;
}

std::vector<u32> FundTypeInfoReader::getAllFundByType(int type) const {
    std::vector<u32> funds;
    for (const Record& fund : *this)
        if (fund->fundType == type)
            funds.push_back(fund->fundId);
    return funds;
}

// One fund may have several rules for the same property, hence addOnce.
void FundChargingInfoReader::index() {
    for (const Record& fund : *this)
        for (const auto& rule : fund->chargeRules)
            addOnce(chargedBy, rule.property, u16(fund->fundId));
}

// Searches the rules themselves instead of chargedBy and stops at the first fund in table order.
int FundChargingInfoReader::getFund(int property) const {
    const Record fund = findFirst([&](const Config::FundChargingInfo& charged) {
        return std::ranges::count(charged.chargeRules, u32(property), &Config::FundChargeRule::property) != 0;
    });
    return fund ? int(fund->fundId) : -1;
}

bool FundChargingInfoReader::isSpeed(int property) const { return !getBoostedFund(u32(property)).empty(); }

const std::vector<u16>& FundChargingInfoReader::getBoostedFund(u32 property) const {
    return listOf(chargedBy, property);
}

int FundConvertInfoReader::getFundConvertRuleId(int fund) const {
    const Record rule = getFundConvertItemFromSourceFund(fund);
    return rule ? int(rule->convertRuleId) : -1;
}

FundConvertInfoReader::Record FundConvertInfoReader::getFundConvertItemFromSourceFund(int fund) const {
    // Ids are compared as unsigned numbers, so a fund of -1 becomes 4294967295 and does not match
    // a small id.
    return findFirst([&](const Config::FundConvertInfo& rule) { return rule.sourceFund == u32(fund); });
}

// Both ends must match, because one source may have rules for several targets, of which the search
// by source alone sees just the first.
FundConvertInfoReader::Record FundConvertInfoReader::getFundConvertItemFromFund(int source, int target) const {
    return findFirst([&](const Config::FundConvertInfo& rule) {
        return rule.sourceFund == u32(source) && rule.targetFund == u32(target);
    });
}

void PropertyFilterInfoReader::index() {
    for (const Record& filter : *this)
        for (const u32 tag : filter->propertyTags)
            addOnce(selecting, tag, filter->filterId);
}

const std::vector<u32>& PropertyFilterInfoReader::reverseFromPropertyTag(u32 tag) const {
    return listOf(selecting, tag);
}

void CraftInfoReader::index() {
    for (const Record& craft : *this) {
        // Without this test, capsule 0 would lead to the last craft that has none. It stands
        // before the check of the levels, so a craft without levels is still found by its capsule.
        if (craft->capsuleId != 0)
            craftOfCapsule[craft->capsuleId] = craft->craftId;
        // Calling back() on an empty vector is undefined, so such crafts must be left out here.
        if (craft->levels.empty())
            continue;
        // Reads the last level only: a property that just an earlier level changes does not lead
        // to this craft.
        for (const auto& effect : craft->levels.back().effects)
            addOnce(craftsOfProperty, effect.property, craft->craftId);
    }
}

int CraftInfoReader::getCraftIdFromCapsule(int capsule) const {
    // The fallback is the largest u32, which turns into -1 as an int.
    return int(Kelm::valueOf(craftOfCapsule, u32(capsule), u32(-1)));
}

const std::vector<u32>& CraftInfoReader::getCraftsForProperty(u32 property) const {
    return listOf(craftsOfProperty, property);
}

// Goes from the craft to its building type and from there to the building: craft 4 of type 9 is
// listed for building 2 if row 9 names building 2. The types are read at call time, so index()
// does not depend on that table.
std::vector<u32> CraftInfoReader::getCraftIdFromBuildingId(int building) const {
    const auto& types = BuildingTypeInfoReader::getInstance();
    std::vector<u32> crafts;
    // A craft whose type has no row is skipped.
    for (const Record& craft : *this)
        if (const auto type = types.getItem(craft->buildingType); type && type->buildingId == building)
            crafts.push_back(craft->craftId);
    return crafts;
}
