// The city and its buildings, which scripts name by their crafts.
#include "model/city/building_rules.h"
#include "model/city/city_set.h"
#include "model/economy/produce_rules.h"
#include "model/economy/property_set.h"
#include "scriptapi/custom_events.h"
#include "scriptapi/functions.h"
#include "scriptapi/tables/rows.h"
#include "tables/economy.h"
#include "tables/groups.h"
#include "tables/production.h"

#include <set>

using Ints = std::vector<int>;

namespace {

City_Set& city() { return City_Set::getInstance(); }
// Const, so the functions below can read fund amounts and craft levels but not change them;
// selecting, levelling and gathering go through city().
const Property_Set& player() { return Property_Set::getInstance(); }

// The view

void r_SelectBuilding(int craft) { city().selectBuildingByCraftID(u16(craft), false); }
std::string r_GetBuildingUINodeName(int craft) { return city().getBuildingNodeName(u16(craft)); }

// A craft without a building centre gives the point (0, 0), which a script cannot tell from a
// building that really stands there.
engine::Vec2 centerOf(int craft) { return city().getBuildingCenter(u16(craft)).value_or(engine::Vec2(0)); }
// X and Y are asked for separately, each with its own lookup of the centre, and pass through
// toMilli because the script receives a whole number.
int r_GetBuildingInScrollPosX(int craft) { return toMilli(centerOf(craft).x); }
int r_GetBuildingInScrollPosY(int craft) { return toMilli(centerOf(craft).y); }

// Levels

int r_GetCurBuildingState() { return int(city().getCurBuildingLvupState()); }
int r_GetCraftBuildingState(int craft) { return int(city().getBuildingLvupState(craft)); }

// This and the next two functions each hand out one part of the same shortage: the fund, the
// missing amount and the produce rule. A script should read them together, with no other city
// action in between.
int r_GetNotEnoughFund() { return city().getShortage().fund; }
int r_GetNotEnoughFundValue() { return city().getShortage().amount; }
int r_GetFundNotEnoughProduceLine() { return city().getShortage().rule; }

std::vector<UnlockBuildingInfo> r_GetCraftbuildingLvupUnlockBuildingInfo(int craft) {
    // Asks about the level after the present one: for a craft at level 3, the buildings that level
    // 4 unlocks.
    return buildingsUnlockedBy(craft, player().getCraftLv(craft) + 1);
}
int r_GetBuildingIdFromUnlockBuildingInfo(UnlockBuildingInfo info) { return info.buildingId; }
int r_GetBuildingCountFromUnlockBuildingInfo(UnlockBuildingInfo info) { return info.count; }
// The flag is stored as a number, so any value but zero counts as a new building.
bool r_GetNewFromUnlockBuildingInfo(UnlockBuildingInfo info) { return info.bNewBuilding != 0; }

// Gathering

Ints fundTypes(const Ints& numbers) {
    return intList(numbers, [](int fund) { return u16(fund); });
}

void r_GatherFundInList(Ints funds) { city().gatherFundByList(fundTypes(funds)); }
void r_ResetBuildingGatherFunds(int craft, Ints funds) { city().resetBuildingGatherFund(craft, fundTypes(funds)); }
// Reports only the first entry of what was gathered; GetCurGatherResourceList gives the whole
// list. The empty check guards the index, and -1 says that nothing was gathered, whereas the value
// below is then 0.
int r_GetCurGatherSourceFund() { return city().getGathered().empty() ? -1 : city().getGathered()[0].key1; }
int r_GetCurGatherFundValue() { return city().getGathered().empty() ? 0 : city().getGathered()[0].value; }

// Two switches work one after the other: shownOnly first narrows the funds, then withinRoom
// decides where the amounts come from.
Resources r_CheckGatherCapableResource(Ints listed, bool shownOnly, bool withinRoom) {
    const Ints funds = shownOnly ? checkShowGather(fundTypes(listed)) : fundTypes(listed);
    Resources resources;
    if (withinRoom) {
        // Here gatherableFunds supplies both the funds and the amounts. If it gives no answer at
        // all, that is treated as an empty list, so the script gets no resources.
        for (const FundRoom& room : gatherableFunds(funds).value_or(std::vector<FundRoom>()))
            addResourceAsFundValue(resources, u16(room.fund), room.amount);
        return resources;
    }
    // Without the room limit the player's whole stock of each fund is listed. Funds at zero or
    // below are left out, so the result may be shorter than the list that was asked for.
    for (const int fund : funds)
        if (const int amount = player().getRoleFund(fund); amount > 0)
            addResourceAsFundValue(resources, u16(fund), amount);
    return resources;
}

// What the tables say

bool r_GetCraftIsHasBuildingType(int craft, int type) {
    // A craft without a building has no type, and the answer is false.
    const auto building = buildingOfCraft(craft);
    return building && isBuildingHasType(*building, type);
}

int r_GetCraftBuildingId(int craft) { // the model of its level
    const auto building = buildingOfCraft(craft);
    // The building's rows start with level 1 at index 0, so level 3 reads index 2. This differs
    // from the level rows of CraftInfo, which economy.cpp indexes by the level itself. With no
    // building or no row the result is 0.
    const auto* row = building ? itemAt(building->levels, player().getCraftLv(craft) - 1) : nullptr;
    return row ? int(row->modelId) : 0;
}

// The produce rules that work in the building and yield a fund of the category; once for each such fund.
Ints r_GetCraftBuildingProduceFundType(int craft, int category) {
    // A rule can have several demand groups; it is enough for the craft to appear in one of them.
    const auto namesCraft = [&](u32 group) {
        return DemandGroupInfoReader::getInstance().demandGroupIsHasCraftDemand(int(group), craft);
    };
    Ints rules;
    // There are two ways for a rule to work in the building: a demand group names the craft, or
    // the rule occupies it. The second is asked only when the first fails.
    for (const u32 fund : FundTypeInfoReader::getInstance().getAllFundByType(category))
        for (const auto& rule : ProduceRuleInfoReader::getInstance().getAwardFund(int(fund)))
            if (std::ranges::any_of(rule->demandGroups, namesCraft) ||
                getProduceRuleAndCraftOccupyType(int(rule->produceRuleId), craft) != 0)
                rules.push_back(int(rule->produceRuleId));
    return rules;
}

// The set removes repeats and orders the funds by number. If one property limits funds 3 and 1 and
// another limits 3, the result is 1, 3, whatever the order of the properties.
std::set<u16> fundsBoundedBy(const Ints& properties) {
    std::set<u16> funds;
    for (const int property : properties)
        for (const u16 fund : FundTypeInfoReader::getInstance().getLimitedFund(u32(property)))
            funds.insert(fund);
    return funds;
}

Ints r_GetFundEffectedByProperty(Ints properties) {
    std::set<u16> funds = fundsBoundedBy(properties);
    // A property can act on a fund by its limit or by its charging. Both kinds go into the same
    // set, so a fund touched in both ways is listed once.
    for (const int property : properties)
        for (const u16 fund : FundChargingInfoReader::getInstance().getBoostedFund(u32(property)))
            funds.insert(fund);
    return intList(funds);
}

Ints r_GetCraftbuildingLvupUnlockFund(int craft) {
    const int level = player().getCraftLv(craft);
    // Compares the present level with the next and keeps the funds whose limit depends on a
    // changed property. A change that affects only charging adds nothing here, unlike in
    // r_GetFundEffectedByProperty.
    return intList(fundsBoundedBy(propertyChangesOfCraft(craft, level, level + 1)));
}

}

// on<> binds a method of the model as it stands. The r_ functions are there where a number must be
// narrowed, an enum turned into an int or a missing value replaced by a default.
const ScriptTable cityFunctions{
    spaces(0, 6, 10),
    {
        script<"GetCityUINodeName", on<&City_Set::getCityNodeName>>(),
        SCRIPT_FN(GetBuildingUINodeName),
        SCRIPT_FN(GetBuildingInScrollPosX),
        SCRIPT_FN(GetBuildingInScrollPosY),
        SCRIPT_FN(SelectBuilding),
        script<"CancelSelectBuilding", on<&City_Set::setUnSelect>>(),
        script<"GetCurCarftByBuilding", on<&City_Set::getLastChangedBuilding>>(),

        script<"LvUpCurBuilding", on<&City_Set::levelUpCurBuilding>>(),
        script<"GetCurBuildingLevel", on<&City_Set::getCurBuildingLevel>>(),
        script<"GetCraftBuildingLevel", on<&Property_Set::getCraftLv>>(),
        SCRIPT_FN(GetCurBuildingState),
        SCRIPT_FN(GetCraftBuildingState),
        SCRIPT_FN(GetNotEnoughFund),
        SCRIPT_FN(GetNotEnoughFundValue),
        SCRIPT_FN(GetFundNotEnoughProduceLine),

        script<"GatherCraftFund", on<&City_Set::veskGatherCraftFund>>(),
        SCRIPT_FN(GatherFundInList),
        SCRIPT_FN(ResetBuildingGatherFunds),
        SCRIPT_FN(GetCurGatherSourceFund),
        SCRIPT_FN(GetCurGatherFundValue),
        script<"GetCurGatherResourceList", on<&City_Set::getGathered>>(),
        SCRIPT_FN(CheckGatherCapableResource),
        script<"getCurFundType", on<&Property_Set::getCurFundType>>(),

        script<"GetCraftBuildingDescribe", &text<&Config::CraftInfo::descriptionId>>(),
        SCRIPT_FN(GetCraftIsHasBuildingType),
        script<"GetCraftBuildingToFund", on<&Property_Set::getCraftBuildingToFund>>(),
        script<"GetCraftBuildingToStorkFund", on<&Property_Set::getCraftBuildingToStorkFund>>(),
        script<"GetCraftBuildingToStorkFundValue", on<&Property_Set::getCraftBuildingToStorkFundValue>>(),
        SCRIPT_FN(GetCraftBuildingProduceFundType),

        script<"SendMessageToCity", &sendEvent<&City_Set::processCityCustomEvent>>(),
        script<"SendMessageToCityDelay",
               &sendEventLater<"SendMessageToCityDelay", &City_Set::processCityCustomEvent>>(),
        script<"GetCityCustomEventParams", on<&City_Set::getCustomEventParams>>(),
    }};

// Kept apart from cityFunctions because a list of spaces holds for a whole table, and these are
// offered in every space. The r_ functions bound here do not use city().
const ScriptTable buildingFunctions{
    everySpace,
    {
        SCRIPT_FN(GetCraftBuildingId),
        SCRIPT_FN(GetFundEffectedByProperty),
        SCRIPT_FN(GetCraftbuildingLvupUnlockFund),
        SCRIPT_FN(GetCraftbuildingLvupUnlockBuildingInfo),
        SCRIPT_FN(GetBuildingIdFromUnlockBuildingInfo),
        SCRIPT_FN(GetBuildingCountFromUnlockBuildingInfo),
        SCRIPT_FN(GetNewFromUnlockBuildingInfo),
        script<"GetBuildingCannotBuyReason", &buildingCannotBuyReason>(),
    },
};
