#include "ui/figures/zel_can_drag_layer.h"

#include "engine/actions/actions.h"
#include "tables/models.h"
#include "tables/texts.h"
#include "ui/actions/widget_actions.h"
#include "ui/drawing/ui_pictures.h"
#include "ui/units.h"
#include "ui/widgets/zel_button.h"
#include "ui/widgets/zel_label_ttf.h"
#include "ui/widgets/zel_progress_bar.h"

#include <cmath>
#include <glm/geometric.hpp>

using engine::Ref;
using engine::Touch;
using engine::Vec2;

namespace {

constexpr int groundZ = -10, gridZ = -5, arrowZ = -1, labelZ = 150;
constexpr int pulseTag = 1010, progressTag = 1;
constexpr float longestTap = 20; // how far the finger may move

// Bars, callouts and labels stand above this share of the building's height.
constexpr float g_progressPosRaito = 0.9f, g_gatherPos = 0.9f;
constexpr float g_progressBarOffset = 2, g_progressCountDownOffset = 6;

void show(const std::vector<Ref<engine::Node>>& nodes, bool on) {
    for (const auto& node : nodes)
        if (node)
            node->setVisible(on);
}

}

ZelCanDragLayer::ZelCanDragLayer(Listener& listener, int craft, const Config::RoleModelConfig& model, const Look& look)
    : ZelLayerColor({0, 0, 0, 0}, look.size),
      listener(listener),
      craft(craft),
      footprint(look.footprint) {
    setAnchor(Vec2(0));
    setTouchEnabled(true);
    setTicking(true);

    const float modelScale = float(model.scale) / 100;
    if (look.basePicture.empty())
        addLawn();
    else
        addStanding(look.basePicture, 1, groundZ);
    addStanding(look.buildingPicture, modelScale * 4, groundZ);

    armature = KxArmature::createWithModel(model);
    if (armature) {
        armature->setDefaultScale(modelScale);
        armature->setPosition({size().x / 2, 0});
        add(armature);
        playWorkingState();
    }

    cancelButton = addButton("zui_20", -80, &Listener::cancelPressed);
    confirmButton = addButton("zui_21", 80, &Listener::confirmPressed);
    addLabel(look.name, "BaseFont_1", 30, "IC_047", 66);
    addLabel("Level " + std::to_string(look.level == 0 ? 1 : look.level), "EngLishFont", 26, "IC_048", 36);
}

// Parts

// A picture on the lowest corner of the diamond.
Ref<engine::Sprite> ZelCanDragLayer::addStanding(const std::string& tag, float scale, int z) {
    const auto picture = CreateTempSprite(tag);
    if (!picture)
        return nullptr;
    if (const auto& texture = picture->frame().texture)
        texture->setSmooth(true);
    picture->setAnchor({0.5f, 0});
    picture->setPosition({size().x / 2, 0});
    picture->setScale(Vec2(scale));
    add(picture, z);
    return picture;
}

void ZelCanDragLayer::addLawn() {
    const Vec2 tileSize(pointsOf(getPictureWideHeight("grass0", false)),
                        pointsOf(getPictureWideHeight("grass0", true)));
    const Vec2 half = tileSize / 2.0f - 1.0f; // the tiles overlap, so that no seam shows
    for (int i = 0; i < footprint; ++i)
        for (int j = 0; j < footprint; ++j) {
            const auto tile = CreateTempSprite("grass0");
            if (!tile)
                return;
            tile->setPosition({size().x / 2 + float(i - j) * half.x, float(1 + i + j) * half.y});
            add(tile, groundZ);
        }
}

Ref<ZelButton> ZelCanDragLayer::addButton(const std::string& tag, float pixelsFromMiddle, void (Listener::*pressed)()) {
    const auto button = CreateTempButton(tag);
    if (!button)
        return nullptr;
    button->setPosition({size().x / 2 + PixelToPoint(pixelsFromMiddle), size().y + PixelToPoint(30)});
    button->addTarget(ZelButton::touchUpInside, [owner = &listener, pressed](ZelButton&) { (owner->*pressed)(); });
    add(button);
    return button;
}

void ZelCanDragLayer::addArrows() {
    const std::pair<const char*, Vec2> directions[] = {{"zui_movedir_01", {-1, 1}},
                                                       {"zui_movedir_02", {-1, -1}},
                                                       {"zui_movedir_03", {1, -1}},
                                                       {"zui_movedir_04", {1, 1}}};
    for (const auto& [tag, direction] : directions) {
        const auto arrow = CreateTempSprite(tag);
        if (!arrow)
            continue;
        arrow->setPosition(size() / 2.0f + direction * (size() / 4.0f + arrow->size() * PixelToPoint(0.5f)));
        add(arrow, arrowZ);
        arrows.push_back(arrow);
    }
}

void ZelCanDragLayer::addLabel(const std::string& text, const char* fontStyle, float fontPixels, const char* colorName,
                               float pixelsAbove) {
    const auto font = findFontByStyle(fontStyle, IfMissing::fine);
    const auto color = findUIColor(colorName, IfMissing::fine);
    if (!font || !color || text.empty())
        return;
    const auto label = ZelLabelTTF::create(text, *font, PixelToPoint(fontPixels));
    label->setColor(*color);
    label->setStroke(2, {0, 0, 0});
    const float above = PixelToPoint(g_progressBarOffset + g_progressCountDownOffset + pixelsAbove);
    label->setPosition({size().x / 2, size().y * g_progressPosRaito + above});
    add(label, labelZ);
    labels.push_back(label);
}

void ZelCanDragLayer::pointAtConfirmButton() {
    const auto hand = CreateTempSprite("novice_mouse");
    if (!hand || !confirmButton)
        return;
    hand->setPosition({PixelToPoint(float(getPictureWideHeight("zui_21", false) / 1000) / 2), PixelToPoint(180)});
    const engine::Action up = engine::moveBy(0.5f, {0, PixelToPoint(50)});
    hand->run(engine::sequence({up, up.reversed()}), engine::noTag, {.forever = true});
    confirmButton->add(hand);
}

// States

void ZelCanDragLayer::setSelected(bool on) {
    const State before = std::exchange(state, on ? State::selected : State::placed);
    setTouchIntercept(on);
    showDir(on);
    show(labels, on);
    show({cancelButton, confirmButton, grid}, false);
    if (!armature || state == before)
        return;

    if (on) {
        armature->run(engine::sequence({engine::tintTo(0.5f, {127, 127, 127}), engine::tintTo(0.5f, {255, 255, 255})}),
                      pulseTag, {.forever = true});
        armature->run(engine::sequence({engine::scaleTo(0.08f, Vec2(1.1f)), engine::scaleTo(0.08f, Vec2(1))}));
    } else {
        armature->stop(pulseTag);
        armature->setColor({255, 255, 255});
        armature->setScale(Vec2(1));
    }
}

void ZelCanDragLayer::showDir(bool on) {
    if (on && arrows.empty())
        addArrows();
    show(arrows, on);
}

void ZelCanDragLayer::setBuildingCanBuild(bool can) {
    if (!grid || can != gridIsGreen) {
        if (grid)
            grid->remove();
        grid = addStanding((can ? "lvge" : "hongge") + std::to_string(footprint), 2, gridZ);
        gridIsGreen = can;
    }
    if (grid)
        grid->setVisible(true);
    if (confirmButton)
        confirmButton->setEnabled(can);
}

void ZelCanDragLayer::playWorkingState() {
    constexpr const char* movements[] = {"idle", "working", "empty", "half", "full", "building"};
    if (armature)
        armature->getAnimation().playTo(movements[int(workingState)], {.loop = true});
}

void ZelCanDragLayer::tick(float) {
    if (requestedState == workingState)
        return;
    workingState = requestedState;
    playWorkingState();
    listener.onBuildingApparenceUpdated(craft);
}

// What floats above it

Ref<ZelLabelTTF> ZelCanDragLayer::addTimeLabel(Node& parent, float fontPixels, float y) {
    const auto label = ZelLabelTTF::create(" ", getFontNameByStyle("BaseFont_1"), PixelToPoint(fontPixels));
    label->setStroke(1, {0, 0, 0});
    label->setPosition({parent.size().x / 2, y});
    parent.add(label);
    return label;
}

void ZelCanDragLayer::addProgressBar() {
    progressBar = ZelProgressBar::create(CreateTempSprite("toolbar_02"), CreateTempSprite("toolbar_03"));
    if (!progressBar)
        return;
    progressBar->setPosition({size().x / 2, size().y * g_progressPosRaito + g_progressBarOffset});
    progressLabel = addTimeLabel(*progressBar, 24, progressBar->size().y + g_progressCountDownOffset);
    add(progressBar);
}

// Between two seconds the bar moves on by itself.
void ZelCanDragLayer::showProgress(int secondsLeft, int totalSeconds) {
    if (progressSeconds == secondsLeft)
        return;
    progressSeconds = secondsLeft;
    if (!progressBar)
        addProgressBar();
    if (!progressBar)
        return;
    const float left = float(secondsLeft), total = std::max({float(totalSeconds), left, 1.0f});
    progressLabel->setString(formatLeftTime(secondsLeft));
    progressBar->setValue(1 - left / total);
    progressBar->stop(progressTag);
    progressBar->run(
        ZelProgressbarValueChangeAction(1, 100 * (1 - left / total), 100 * (1 - std::max(left - 1, 0.0f) / total)),
        progressTag);
}

void ZelCanDragLayer::endProgress() {
    if (progressBar)
        progressBar->remove();
    progressBar = nullptr;
    progressSeconds.reset();
}

Ref<engine::Node> ZelCanDragLayer::addCallout(const std::string& tag) {
    const auto callout = CreateTempSprite(tag);
    if (!callout)
        return nullptr;
    callout->setPosition({size().x / 2, size().y * g_gatherPos + callout->size().y / 2 - 6});
    add(callout);
    return callout;
}

void ZelCanDragLayer::showCountdown(int secondsLeft, bool on) {
    if (on && !countdownCallout) {
        countdownCallout = addCallout("callout_01");
        if (countdownCallout)
            countdownLabel = addTimeLabel(*countdownCallout, 40, PixelToPoint(70));
    }
    if (!countdownCallout)
        return;
    countdownCallout->setVisible(on);
    if (on && countdownSeconds != secondsLeft)
        countdownLabel->setString(formatLeftTime(secondsLeft));
    countdownSeconds = secondsLeft;
}

bool ZelCanDragLayer::showFundCallout(const std::string& picture, bool on) {
    if (!fundCallout || picture != fundPicture) {
        if (fundCallout)
            fundCallout->remove();
        fundCallout = addCallout(picture);
        fundPicture = picture;
    }
    if (fundCallout)
        fundCallout->setVisible(on);
    return bool(fundCallout);
}

void ZelCanDragLayer::hideFundCallout() {
    if (fundCallout)
        fundCallout->setVisible(false);
}

bool ZelCanDragLayer::isFundCalloutShown() const { return fundCallout && fundCallout->visible(); }

void ZelCanDragLayer::showGathered(const std::string& listFrame) {
    const auto effect = fundCallout ? CreateTempListFrame(listFrame, 30, 1) : nullptr;
    if (!effect)
        return;
    effect->setAnchor({0.5f, 0});
    effect->setPosition(fundCallout->position() + Vec2(0, PixelToPoint(40)));
    effect->run(engine::sequence({engine::delay(1.2f), engine::removeSelf()}));
    add(effect);
}

// Touches

bool ZelCanDragLayer::touchBegan(const Touch& touch) {
    const Vec2 fromMiddle = toLocal(touch.world) / (size() / 2.0f) - 1.0f;
    if (!g_GetNodeVisible(*this) || g_NodeCliped(*this, touch.world) ||
        !(std::abs(fromMiddle.x) + std::abs(fromMiddle.y) <= 1))
        return false;
    if (finger)
        return true;
    finger = touch.finger;
    tap = state != State::beingPlaced;
    touchStart = touch.inView;
    lastTouch = touch.world;
    draggedTo = position();
    return true;
}

void ZelCanDragLayer::touchMoved(const Touch& touch) {
    if (glm::distance(touch.inView, touchStart) > longestTap)
        tap = false; // whichever finger it is: a pinch is no tap
    if (touch.finger != finger)
        return;
    const Vec2 previous = std::exchange(lastTouch, touch.world);
    if (state == State::placed || !parent())
        return;
    draggedTo += parent()->toLocal(lastTouch) - parent()->toLocal(previous);
    listener.notifyNodeMove(craft, draggedTo);
}

void ZelCanDragLayer::touchEnded(const Touch& touch) {
    if (touch.finger != finger)
        return;
    finger.reset();
    if (std::exchange(tap, false))
        listener.selectBuilding(craft);
}

void ZelCanDragLayer::touchCancelled(const Touch& touch) {
    if (touch.finger != finger)
        return;
    finger.reset();
    tap = false;
}
