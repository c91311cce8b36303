#include "ui/widgets/zel_button.h"

#include "engine/app/platform.h"
#include "ui/drawing/ui_pictures.h"
#include "ui/widgets/zel_label_ttf.h"
#include "ui/zel_widget_listener.h"

#include <algorithm>
#include <cmath>

using engine::Ref;
using engine::Touch;
using engine::Vec2;

static constexpr int zoomTag = int(0xCCCB0001);
static constexpr float longTouchSeconds = 1, moveDistance = 20;

Ref<ZelButton> ZelButton::create(const std::string& file) {
    const auto background = ZelScale9Sprite::create(file);
    if (!background) {
        engine::messageBox("Invalid button background: " + file, "ERROR");
        return nullptr;
    }
    auto button = engine::make<ZelButton>(nullptr, background);
    background->setZ(0);
    button->madeFromFile = true;
    return button;
}

Ref<ZelButton> ZelButton::create(const std::string& file, const std::string& text, const std::string& font,
                                 float size) {
    const auto background = ZelScale9Sprite::create(file);
    if (!background)
        return nullptr;
    const auto label = ZelLabelTTF::create(text, font, size);
    label->setStroke(1, {0, 0, 0});
    auto button = engine::make<ZelButton>(label, background);
    button->name = file;
    return button;
}

Ref<ZelButton> ZelButton::createWithSpriteFrame(const std::string& frameName) {
    auto button = engine::make<ZelButton>(nullptr, ZelScale9Sprite::createWithSpriteFrame(frameName));
    button->name = frameName;
    return button;
}

Ref<ZelButton> ZelButton::createWithSpriteFrame(const std::string& frameName, const std::string& text,
                                                const std::string& font, float size) {
    const auto label = ZelLabelTTF::create(text, font, size);
    setStrokeAsDefault(*label);
    auto button = engine::make<ZelButton>(label, ZelScale9Sprite::createWithSpriteFrame(frameName));
    button->name = frameName;
    return button;
}

ZelButton::ZelButton(Ref<ZelLabelTTF> label, Ref<ZelScale9Sprite> background) : title(std::move(label)) {
    setAnchor(Vec2(0.5f));
    if (title)
        add(title);
    setBackground(normal, std::move(background));
    setTouchEnabled(true);
}

void ZelButton::addTarget(int events, Target target) { targets.emplace_back(events, std::move(target)); }

// Pictures

void ZelButton::setBackground(State of, Ref<ZelScale9Sprite> sprite) {
    if (!sprite)
        return;
    Ref<ZelScale9Sprite>& place = backgrounds[of];
    if (place)
        place->remove();
    place = std::move(sprite);
    place->setAnchor(Vec2(0.5f));
    place->setOpacity(opacity());
    add(place, -1);
    needsLayout();
}

void ZelButton::setBackgroundSpriteFrameForState(engine::Frame frame, State of) {
    auto sprite = ZelScale9Sprite::create();
    sprite->setSpriteFrame(std::move(frame));
    setBackground(of, sprite);
}

void ZelButton::changeSpriteFrame(engine::Frame frame) {
    backgrounds[normal]->setSpriteFrame(std::move(frame));
    needsLayout();
}

void ZelButton::changeSpriteName(const std::string& file) { setBackground(normal, ZelScale9Sprite::create(file)); }

void ZelButton::addExtreaBackgroundSprite(Ref<ZelScale9Sprite> sprite, float x, float y) {
    if (!sprite)
        return;
    sprite->setAnchor(Vec2(0.5f));
    add(sprite);
    extraBackgrounds.push_back({{x, y}, std::move(sprite)});
    needsLayout();
}

ZelScale9Sprite* ZelButton::background() const {
    const auto found = backgrounds.find(chosen && state != disabled ? selected : state);
    return (found == backgrounds.end() ? backgrounds.at(normal) : found->second).get();
}

void ZelButton::needsLayout() {
    const ZelScale9Sprite* shown = background();
    for (const auto& [of, sprite] : backgrounds)
        sprite->setVisible(sprite.get() == shown);
    setSize(title ? glm::max(title->size(), shown->size()) : shown->size());

    const Vec2 middle = size() / 2.0f;
    for (const auto& [of, sprite] : backgrounds)
        sprite->setPosition(middle);
    if (title)
        title->setPosition(middle);
    for (const auto& [offset, picture] : extraBackgrounds)
        picture->setPosition(middle + offset);
}

void ZelButton::setState(State newState) {
    state = newState;
    if (backgrounds.size() > 1)
        needsLayout();
}

void ZelButton::setSpriteState(int look) { background()->setSpriteState(look); }

void ZelButton::showState(int shown) {
    if (shown == 0 || shown == 1)
        setGray(shown == 1);
}

void ZelButton::setGray(bool gray) {
    backgrounds[normal]->setGray(gray);
    for (const auto& [offset, picture] : extraBackgrounds)
        picture->setGray(gray);
}

void ZelButton::setEnabled(bool on) {
    enabled = on;
    setState(on ? normal : disabled);
    if (madeFromFile)
        backgrounds[normal]->setSpriteState(on ? 0 : 1);
}

void ZelButton::setSelected(bool on) {
    chosen = on;
    needsLayout();
}

void ZelButton::setHighlighted(bool on) {
    if (lit == on)
        return;
    lit = on;
    stop(zoomTag);
    run(KxCenterScaleTo(0.05f, on && enabled && !chosen ? 0.9f : 1), zoomTag);
    backgrounds[normal]->setSpriteState(on ? 2 : 0);
    for (const auto& [offset, picture] : extraBackgrounds)
        picture->setSpriteState(on ? 2 : 0);
}

// Place and look

void ZelButton::setPosition(Vec2 position) {
    place = position;
    Node::setPosition(place + offset);
}

void ZelButton::setOffsetPos(Vec2 newOffset) {
    offset = newOffset;
    Node::setPosition(place + offset);
}

void ZelButton::setScale(Vec2 scale) {
    baseScale = scale;
    Node::setScale(scale);
}

void ZelButton::setOffsetScale(Vec2 scale) { Node::setScale(baseScale * scale); }

void ZelButton::setOpacity(int opacity) {
    ZelTouchable::setOpacity(opacity);
    for (const auto& child : children())
        child->setOpacity(opacity);
}

void ZelButton::setColor(engine::Color color) {
    ZelTouchable::setColor(color);
    for (const auto& child : children())
        child->setColor(color);
}

// From its full size, whatever an earlier zoom has left.
engine::Action KxCenterScaleTo(float seconds, float scale) {
    return {seconds, [scale](engine::Node& node) -> engine::Action::Step {
                auto* button = dynamic_cast<ZelButton*>(&node);
                if (!button)
                    return [](float) {};
                return [button, scale](float share) {
                    const float zoom = 1 + (scale - 1) * share;
                    button->setOffsetScale(Vec2(zoom));
                    button->setOffsetPos(button->size() * button->scale() * (0.5f - button->anchor()) * (1 - zoom));
                };
            }};
}

// Touch

bool ZelButton::bInside(Vec2 world, bool withAllowance) const {
    if (g_NodeCliped(*this, world))
        return false;
    // The zoom of the press doesn't count: a finger that rests on the rim has not left.
    const Vec2 extent = size() * baseScale * (parent() ? parent()->worldScale() : Vec2(1));
    const Vec2 half = extent / 2.0f + (withAllowance ? dragAllowance : Vec2(0));
    const Vec2 way = glm::abs(world - toWorld(size() / 2.0f));
    if (way.x > std::abs(half.x))
        return false;
    if (!diamond)
        return way.y <= std::abs(half.y);
    return half.x != 0 && way.y <= std::abs(half.y * (half.x - way.x) / half.x);
}

// A target may remove the button, or whatever the button stands on.
void ZelButton::sendEvent(Event event, const Touch& touch) {
    const Ref<Node> self(this), owner(parent());
    ZelWidgetListener::get().touchedAt(touch.world);
    for (std::size_t i = 0; i < targets.size(); ++i)
        if (targets[i].first & event)
            Target(targets[i].second)(*this);
}

bool ZelButton::touchBegan(const Touch& touch) {
    if (!g_GetNodeVisible(*this) || !enabled || !bInside(touch.world, true))
        return false;
    setState(highlighted);
    setHighlighted(true);
    pushed = touchActive = true;
    moved = false;
    touchStart = touch.inView;
    holdTime = holdTimer = 0;
    holdCount = 0;
    setTicking(true);
    sendEvent(touchDown, touch);
    ZelWidgetListener::get().buttonPressed();
    return true;
}

void ZelButton::touchMoved(const Touch& touch) {
    const Vec2 way = touch.inView - touchStart;
    moved = moved || std::hypot(way.x, way.y) > moveDistance;
    if (!enabled || !pushed || chosen)
        return setHighlighted(false);

    const bool inside = bInside(touch.world, true), crossed = inside != lit;
    if (crossed) {
        setState(inside ? highlighted : normal);
        setHighlighted(inside);
    }
    if (touchActive)
        sendEvent(inside ? (crossed ? dragEnter : dragInside) : (crossed ? dragExit : dragOutside), touch);
}

void ZelButton::endTouch() {
    setState(enabled ? normal : disabled);
    pushed = false;
    setHighlighted(false);
    setTicking(false);
}

void ZelButton::touchEnded(const Touch& touch) {
    const bool inside = bInside(touch.world, true);
    endTouch();
    if (std::exchange(touchActive, false) && !(inside && moved && moveEndsClick))
        sendEvent(inside ? touchUpInside : touchUpOutside, touch);
}

void ZelButton::touchCancelled(const Touch&) {
    endTouch();
    touchActive = false;
}

void ZelButton::tick(float seconds) {
    if (!touchActive || moved)
        return setTicking(false);
    holdTime += seconds;
    if (holdTime <= longTouchSeconds)
        return;
    if (longTouchEndsClick)
        touchActive = false;
    const bool again = holdCount > 0;
    if (again && holdTimer < holdInterval) {
        holdTimer += seconds;
        return;
    }
    if (again)
        holdTimer = seconds > holdInterval ? 0 : holdTimer - holdInterval;
    holdTimer += seconds;
    ++holdCount;
    const Ref<Node> self(this), owner(parent());
    ZelWidgetListener::get().touchUpInsideLongTime(*this);
}
