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
    child->setPosition(toLocal(lastTouch) + (child->anchor() - 0.5f) * child->bounds().size);
}

bool ZelDragLayer::isDragging() const {
    return std::ranges::any_of(children(), [](const auto& child) { return child->visible(); });
}

bool ZelDragLayer::touchBegan(const Touch& touch) {
    fingers.insert(isDragging() ? fingers.begin() : fingers.end(), {touch.finger, touch.world});
    lastTouch = fingers.back().at;
    return true;
}

void ZelDragLayer::touchMoved(const Touch& touch) {
    const auto finger = std::ranges::find(fingers, touch.finger, &Finger::id);
    finger->at = touch.world;
    if (!isDragging())
        std::rotate(finger, finger + 1, fingers.end()); // it may begin the next drag
    const Vec2 previous = std::exchange(lastTouch, fingers.back().at);
    if (touch.finger != fingers.back().id)
        return;
    const Vec2 way = toLocal(lastTouch) - toLocal(previous);
    for (const auto& child : children())
        child->setPosition(child->position() + way);
    if (isDragging())
        ZelWidgetListener::get().dragMove(previous, lastTouch);
}

void ZelDragLayer::touchEnded(const Touch& touch) {
    const bool leads = touch.finger == fingers.back().id;
    std::erase_if(fingers, [&](const Finger& finger) { return finger.id == touch.finger; });
    if (!leads)
        return;
    for (const auto& child : children())
        child->setVisible(false);
    lastTouch = fingers.empty() ? touch.world : fingers.back().at;
    ZelWidgetListener::get().dragMoveEnd(touch.world);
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
