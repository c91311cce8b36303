#include "model/city/building.h"

#include "engine/actions/actions.h"
#include "model/city/building_rules.h"
#include "model/economy/property_set.h"
#include "tables/combat.h"
#include "tables/economy.h"
#include "tables/texts.h"
#include "ui/actions/widget_actions.h"
#include "ui/drawing/ui_pictures.h"
#include "ui/figures/zel_can_drag_layer.h"
#include "ui/units.h"
#include "ui/widgets/zel_label_ttf.h"
#include "ui/widgets/zel_progress_bar.h"

using engine::Node;
using engine::Ref;
using engine::Vec2;

namespace {

constexpr int topZ = 300;
constexpr float g_gatherPos = 0.9f;

void remove(const engine::Weak<Node>& node) {
    if (node.get())
        node.get()->remove();
}

Ref<ZelLabelTTF> addTimeLabel(Node& parent, float fontPixels, float y) {
    const auto label = ZelLabelTTF::create(" ", getFontNameByStyle("BaseFont_1"), PixelToPoint(fontPixels));
    label->setStroke(1, {0, 0, 0});
    label->setPosition({parent.size().x / 2, y});
    parent.add(label);
    return label;
}

Node* addCallout(Node* building, const std::string& tag) {
    const auto callout = building ? CreateTempSprite(tag) : nullptr;
    if (!callout)
        return nullptr;
    callout->setPosition({building->size().x / 2, building->size().y * g_gatherPos + callout->size().y / 2 - 6});
    building->add(callout);
    return callout.get();
}

std::string calloutPictureOf(int fund, bool full) {
    if (const auto info = FundTypeInfoReader::getInstance().getItem(u32(fund)))
        for (const Config::FundResourcesInfo& picture : info->resources)
            if (picture.kind == (full ? 2u : 1u))
                return picture.resource;
    return "";
}

}

void BuildingInfo::setNode(ZelCanDragLayer& fresh) {
    node = &fresh;
    progressBar = fundCallout = countdownCallout = nullptr; // a finger may keep the old node alive
    if (hasType(BuildingType::countdown))
        addCountdown();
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

// Progress

void BuildingInfo::showProgress(int secondsLeft, int totalSeconds) {
    remove(progressBar);
    hasProgress = true;
    const auto bar = ZelProgressBar::create(CreateTempSprite("toolbar_02"), CreateTempSprite("toolbar_03"));
    if (!bar || !node.get())
        return;
    const Vec2 size = node.get()->size();
    bar->setPosition({size.x / 2, size.y * g_progressPosRaito + g_progressBarOffset});
    node.get()->add(bar);
    progressBar = bar.get();

    const Ref<ZelLabelTTF> label = addTimeLabel(*bar, 24, bar->size().y + g_progressCountDownOffset);
    const float left = float(std::max(secondsLeft, 0)), total = std::max({float(totalSeconds), left, 1.0f});
    auto showTime = [label, total, shown = -1](float done) mutable {
        const int seconds = truncateTo<int>((1 - done) * total + 0.001f); // rounding must not cost a second
        if (std::exchange(shown, seconds) != seconds)
            label->setString(formatLeftTime(seconds));
    };
    const float done = 1 - left / total;
    bar->setValue(done);
    showTime(done);
    bar->run(ZelProgressbarValueChangeAction(left, done * 100, 100, showTime));
}

void BuildingInfo::endProgress() {
    remove(progressBar);
    hasProgress = false;
}

// Funds

void BuildingInfo::updateFundCallout() {
    if (gatherFunds.empty()) {
        const std::optional<int> produced = getCraftFund(craft, level);
        if (!produced)
            return remove(fundCallout);
        gatherFunds = {*produced};
    }

    const bool full = !gatherableFunds(gatherFunds);
    const std::vector<int> shown = checkShowGather(gatherFunds);
    const std::string picture = calloutPictureOf(shown.empty() ? gatherFunds[0] : shown[0], full);
    if (picture != fundPicture || !fundCallout.get()) {
        remove(fundCallout);
        fundCallout = addCallout(node.get(), picture);
        fundPicture = picture;
    }
    if (!fundCallout.get())
        return;

    const auto grows = [](int fund) { return Property_Set::getInstance().getFundAddSpeed(fund) > 0; };
    const bool works = !full && std::ranges::any_of(gatherFunds, grows);
    setWorkingState(works ? BuildingWorkingState::working : BuildingWorkingState::idle);
    fundCallout.get()->setVisible(!shown.empty());
}

Node* BuildingInfo::shownFundCallout() const {
    return fundCallout.get() && fundCallout.get()->visible() ? fundCallout.get() : nullptr;
}

void BuildingInfo::showGathered(int fund, Vec2 at) const {
    const auto type = FundTypeInfoReader::getInstance().getItem(u32(fund));
    const auto effect = type && node.get() ? CreateTempListFrame(type->gatherEffect, 30, 1) : nullptr;
    if (!effect)
        return;
    effect->setAnchor({0.5f, 0});
    effect->setPosition(at + Vec2(0, PixelToPoint(40)));
    effect->run(engine::sequence({engine::delay(1.2f), engine::removeSelf()}));
    node.get()->add(effect);
}

// Countdown

void BuildingInfo::addCountdown() {
    Node* callout = addCallout(node.get(), "callout_01");
    if (!callout)
        return;
    callout->setVisible(false);
    countdownCallout = callout;
    countdownLabel = addTimeLabel(*callout, 40, PixelToPoint(70)).get();
    countdownSeconds = 0;
}

void BuildingInfo::showCountdown(int secondsLeft, bool visible) {
    if (!countdownCallout.get() || !countdownLabel.get())
        return;
    countdownCallout.get()->setVisible(visible && secondsLeft > 0);
    if (secondsLeft > 0 && std::exchange(countdownSeconds, secondsLeft) != secondsLeft)
        countdownLabel.get()->setString(formatLeftTime(secondsLeft));
}
