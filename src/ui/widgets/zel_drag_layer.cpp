#include "ui/widgets/zel_drag_layer.h"

#include "engine/gpu/canvas.h"
#include "ui/zel_widget_listener.h"

#include <algorithm>

using engine::Touch;
using engine::Vec2;

ZelDragLayer::ZelDragLayer() {
    setPriority(-100);
    setTouchIntercept(false);
    setTouchEnabled(true);
}

void ZelDragLayer::insert(engine::Ref<Node> child, int z, int tag) {
    if (!child)
        return;
    for (const auto& old : std::vector(children().begin(), children().end()))
        if (old.get() != child.get())
            ZelWidgetListener::get().delNode(old.get(), false);
    clear();
    Node::insert(child, z, tag);
    ZelWidgetListener::get().setDragUINode(child.get());
    // Whoever drags another picture moves in nearly every frame, so a new finger comes before the last that moved.
    const auto rank = [](const Finger& finger) { return std::pair(finger.isNew, finger.isDown); };
    const auto best = std::ranges::max_element(fingers.rbegin(), fingers.rend(), {}, rank); // of equal ones the last
    const Finger finger = fingers.empty() ? Finger{0, lastLeft, false, false} : *best;
    child->setPosition(toLocal(finger.at) + (child->anchor() - 0.5f) * child->bounds().size);
    leader = finger.isDown ? std::optional(finger.id) : std::nullopt;
    if (finger.isNew && !finger.isDown) { // a tap shorter than a frame
        best->isNew = false;              // it drops one picture
        drop(finger.at);
    }
}

void ZelDragLayer::paint(engine::Canvas& canvas) {
    ZelTouchable::paint(canvas);
    std::erase_if(fingers, [](const Finger& finger) { return !finger.isDown; });
    for (Finger& finger : fingers)
        finger.isNew = false;
}

bool ZelDragLayer::touchBegan(const Touch& touch) {
    std::erase_if(fingers, [&](const Finger& finger) { return finger.id == touch.finger; });
    fingers.push_back({touch.finger, touch.world});
    if (!leader)
        leader = touch.finger;
    return true;
}

void ZelDragLayer::touchMoved(const Touch& touch) {
    const auto finger = std::ranges::find(fingers, touch.finger, &Finger::id);
    const Vec2 previous = std::exchange(finger->at, touch.world), way = toLocal(touch.world) - toLocal(previous);
    std::rotate(finger, finger + 1, fingers.end());
    if (leader != touch.finger)
        return;
    for (const auto& child : children())
        child->setPosition(child->position() + way);
    if (std::ranges::any_of(children(), [](const auto& child) { return child->visible(); }))
        ZelWidgetListener::get().dragMove(previous, touch.world);
}

void ZelDragLayer::touchEnded(const Touch& touch) {
    const auto finger = std::ranges::find(fingers, touch.finger, &Finger::id);
    finger->at = touch.world;
    finger->isDown = false;
    lastLeft = touch.world;
    if (leader == touch.finger)
        drop(touch.world);
}

void ZelDragLayer::drop(Vec2 at) {
    leader.reset();
    for (const auto& child : children())
        child->setVisible(false);
    ZelWidgetListener::get().dragMoveEnd(at);
}

engine::Ref<ZelLayerColor> ZelLayerColor::create(engine::Color color, float width, float height) {
    return engine::make<ZelLayerColor>(color, Vec2(width, height));
}

ZelLayerColor::ZelLayerColor(engine::Color color, Vec2 size) {
    tint = color;
    setSize(size);
}

void ZelLayerColor::paint(engine::Canvas& canvas) {
    ZelTouchable::paint(canvas);
    canvas.fill({-anchor() * size(), size()}, tint);
}

bool ZelLayerColor::touchBegan(const Touch& touch) {
    const Vec2 point = toLocal(touch.world) + (cornerPlaced() ? anchor() * size() : Vec2(0));
    return g_GetNodeVisible(*this) && point.x >= 0 && point.y >= 0 && point.x <= size().x && point.y <= size().y;
}
