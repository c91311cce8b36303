// Gathering, and what buildings show of funds, cooldowns and production lines.
#include "model/city/building_rules.h"
#include "model/city/city_set.h"
#include "model/economy/produce_set.h"
#include "model/economy/property_set.h"
#include "model/guide/hint_set.h"
#include "model/session/login_set.h"
#include "script/triggers/events.h"
#include "tables/economy.h"
#include "tables/texts.h"
#include "ui/figures/zel_can_drag_layer.h"

namespace {

constexpr int countdownGroup = 1; // the cooldown that countdown buildings show
constexpr u16 buildingLineType = 1;

struct DepotKind {
    int fund;
    u32 outsideProperty; // its default is the amount that needs no depot
    int buildingType;
};
constexpr DepotKind depotKinds[] = {{1, 2001, BuildingType::goldDepot}, {2, 2002, BuildingType::energyDepot}};

Property_Set& player() { return Property_Set::getInstance(); }

bool gathers(const BuildingInfo& building, int fund) { return std::ranges::count(building.gatherFunds, fund) != 0; }

bool gathersInto(const BuildingInfo& building, int fund) {
    return std::ranges::any_of(building.gatherFunds, [&](int source) {
        const auto rule = conversionOf(source);
        return rule && rule->targetFund == u32(fund);
    });
}

BuildingWorkingState workingIf(bool works) {
    return works ? BuildingWorkingState::working : BuildingWorkingState::idle;
}

}

// Gathering

void City_Set::requestGathering(const std::vector<FundRoom>& rooms, BoundOf bound) {
    gathered.clear();
    for (const FundRoom& room : rooms) {
        const auto rule = conversionOf(room.fund);
        const int bounded = bound == BoundOf::source ? room.fund : int(rule->targetFund);
        gathered.push_back({.type = ResourceDataType::fund, .key1 = room.fund, .value = room.amount});
        player().convertFundByRule_Req(int(rule->convertRuleId), 1, player().getFundBoundValue(bounded), false);
    }
    tellScripts(EvGatheredBuildingsMsg());
}

void City_Set::refuseGathering(BuildingInfo& building) {
    if (!building.quietSeconds)
        building.quietSeconds = 30;
    const auto rule = conversionOf(building.gatherFunds[0]);
    if (const auto target = rule ? FundTypeInfoReader::getInstance().getItem(rule->targetFund) : nullptr)
        Hint_Set::getInstance().processErrorhint(
            "Error_002", {StringTableInfoReader::getInstance().GetStringInfo(int(target->nameId))});
}

void City_Set::gatherCraftFund(int craft) {
    BuildingInfo* building = getBuildinfo(craft);
    if (!building)
        return;
    state.touched = true;
    ZelCanDragLayer* node = building->node.get();
    if (!node || !node->isFundCalloutShown())
        return selectBuildingByCraftID(craft, true);

    node->hideFundCallout();
    setUnSelect();
    building = getBuildinfo(craft);
    if (!building || building->gatherFunds.empty())
        return;

    const auto rooms = gatherableFunds(building->gatherFunds);
    if (!rooms) {
        building->showGathered(building->gatherFunds[0]);
        return refuseGathering(*building);
    }
    if (!rooms->empty())
        building->showGathered(rooms->back().fund);
    lastChanged = craft;
    requestGathering(*rooms, BoundOf::source);
}

bool City_Set::gatherFundByList(const std::vector<int>& funds) {
    if (funds.empty())
        return true;
    const auto rooms = gatherableFunds(funds);
    if (rooms)
        requestGathering(*rooms, BoundOf::target);
    return rooms.has_value();
}

void City_Set::veskGatherCraftFund(int craft) {
    BuildingInfo* building = getBuildinfo(craft);
    if (!building || building->gatherFunds.empty())
        return;
    lastChanged = craft;
    if (!gatherFundByList(building->gatherFunds)) // then no script has run
        refuseGathering(*building);
}

void City_Set::resetBuildingGatherFund(int craft, const std::vector<int>& funds) {
    if (BuildingInfo* building = getBuildinfo(craft)) {
        building->gatherFunds = funds;
        building->updateFundCallout();
        updateWorkingStates();
    }
}

// Funds

void City_Set::updateFund(const std::vector<int>& funds, bool fromTimer) {
    for (auto& [craft, building] : state.buildings) {
        const auto concerns = [&](int fund) { return gathers(building, fund) || gathersInto(building, fund); };
        if ((fromTimer || !building.quietSeconds) && std::ranges::any_of(funds, concerns))
            building.updateFundCallout();
    }
    updateWorkingStates();
    for (const int fund : funds)
        if (const BuildingInfo* selected = getBuildinfo(state.selected); selected && gathers(*selected, fund))
            tellScripts(EvCurSelectBuildingFundUpdateMsg());
}

void City_Set::updateBuildingStateTimers(float dt) {
    std::vector<int> funds;
    for (auto& [craft, building] : state.buildings) {
        if (!building.quietSeconds || (*building.quietSeconds -= dt) >= 0)
            continue;
        building.quietSeconds.reset();
        if (!building.gatherFunds.empty())
            funds.push_back(building.gatherFunds[0]);
    }
    if (!funds.empty())
        updateFund(funds, true);
}

void City_Set::updateCallouts() {
    for (auto& [craft, building] : state.buildings)
        if (!building.quietSeconds)
            building.updateFundCallout();
    updateWorkingStates();
}

// After the callouts, which have a say in it. A building of several kinds shows the last one's state, so
// each report goes through all of them.
void City_Set::updateWorkingStates() {
    updateProduceLineCallout();
    updateDepots();
    updateTimes();
}

void City_Set::updateDepots() {
    for (const DepotKind& kind : depotKinds) {
        const auto outside = RolePropertyInfoReader::getInstance().getItem(kind.outsideProperty);
        if (!outside)
            continue;
        std::vector<const BuildingInfo*> buildings;
        std::vector<Depot> depots;
        for (const auto& [craft, building] : state.buildings)
            if (building.hasType(kind.buildingType)) {
                buildings.push_back(&building);
                depots.push_back({building.level, player().getCraftBuildingToStorkFundValue(craft, kind.fund, false)});
            }
        const auto states = depotStates(depots, i64(player().getRoleFund(kind.fund)) - outside->defaultValue);
        for (std::size_t i = 0; i < states.size(); ++i)
            buildings[i]->setWorkingState(states[i]);
    }
}

// Cooldowns and production lines

void City_Set::updateTimes() {
    const int now = Login_Set::getInstance().getCurTime(), countdown = player().getCoolDownLeftTime(countdownGroup);
    for (const auto& [craft, building] : state.buildings) {
        if (building.hasType(BuildingType::countdown)) // no message tells when its time is over
            building.setWorkingState(workingIf(countdown > 0));
        building.showTimes(now, craft == state.selected ? 0 : countdown);
    }
}

void City_Set::updateProduceLineCallout() {
    int busy = Produce_Set::getInstance().getCurProduceLineNum(buildingLineType);
    for (const auto& [craft, building] : state.buildings)
        if (building.hasType(BuildingType::productionLine) && (building.level > 0 || building.production))
            building.setWorkingState(workingIf(busy-- > 0));
}
