#include "model/city/building.h"

#include "framework/numbers.h"
#include "model/city/building_rules.h"
#include "model/economy/property_set.h"
#include "tables/economy.h"
#include "ui/figures/zel_can_drag_layer.h"

namespace {

constexpr int topZ = 300;

std::string calloutPictureOf(int fund, bool full) {
    if (const auto info = FundTypeInfoReader::getInstance().getItem(u32(fund)))
        for (const Config::FundResourcesInfo& picture : info->resources)
            if (picture.kind == (full ? 2u : 1u))
                return picture.resource;
    return "";
}

}

int BuildingInfo::footprint() const { return info->footprintSize; }
bool BuildingInfo::hasType(int type) const { return isBuildingHasType(*info, type); }

// What stands in front is drawn later, and asked for touches earlier.
void BuildingInfo::standOn(Cell cell, bool isFree) {
    dragged = cell;
    ZelCanDragLayer* shown = node.get();
    if (!shown)
        return;
    const int depth = isFree ? cell.x + cell.y : 0;
    shown->setPosition(cornerOfCell(cell, footprint()));
    shown->setAnswerPriority(depth);
    if (shown->z() != topZ - depth)
        shown->setZ(topZ - depth);
}

void BuildingInfo::setWorkingState(BuildingWorkingState state) const {
    if (node.get())
        node.get()->setBuildingWorkingState(state);
}

void BuildingInfo::updateFundCallout() {
    ZelCanDragLayer* shown = node.get();
    if (!shown)
        return;
    if (gatherFunds.empty()) {
        const std::optional<int> produced = level > 0 ? getCraftFund(craft, level) : std::nullopt;
        if (!produced)
            return shown->hideFundCallout();
        gatherFunds = {*produced};
    }

    const bool full = !gatherableFunds(gatherFunds);
    const std::vector<int> worthwhile = checkShowGather(gatherFunds);
    const int fund = worthwhile.empty() ? gatherFunds[0] : worthwhile[0];
    if (!shown->showFundCallout(calloutPictureOf(fund, full), !worthwhile.empty()))
        return;
    const auto grows = [](int fund) { return Property_Set::getInstance().getFundAddSpeed(fund) > 0; };
    const bool works = !full && std::ranges::any_of(gatherFunds, grows);
    shown->setBuildingWorkingState(works ? BuildingWorkingState::working : BuildingWorkingState::idle);
}

void BuildingInfo::showGathered(int fund) const {
    const auto type = FundTypeInfoReader::getInstance().getItem(u32(fund));
    if (type && node.get())
        node.get()->showGathered(type->gatherEffect);
}

void BuildingInfo::showTimes(int now, int countdown) const {
    ZelCanDragLayer* shown = node.get();
    if (!shown)
        return;
    if (production)
        shown->showProgress(std::max(saturatedSum(production->end, -i64(now)), 0), production->totalSeconds);
    else
        shown->endProgress();
    if (hasType(BuildingType::countdown))
        shown->showCountdown(countdown, countdown > 0);
}
