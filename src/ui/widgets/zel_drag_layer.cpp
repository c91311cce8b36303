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
    child->setPosition(toLocal(last.at) + (child->anchor() - 0.5f) * child->bounds().size);
    leader = lastIs == down ? std::optional(last) : std::nullopt;
    if (lastIs == justGone)
        drop(last.at);
}

void ZelDragLayer::paint(engine::Canvas& canvas) {
    ZelTouchable::paint(canvas);
    if (lastIs == justGone)
        lastIs = gone;
}

void ZelDragLayer::notice(const Touch& touch) {
    last = {touch.finger, touch.world};
    lastIs = down;
}

bool ZelDragLayer::touchBegan(const Touch& touch) {
    notice(touch);
    if (!leader)
        leader = last;
    return true;
}

void ZelDragLayer::touchMoved(const Touch& touch) {
    notice(touch);
    if (!leader || leader->id != touch.finger)
        return;
    const Vec2 previous = std::exchange(leader->at, touch.world), way = toLocal(touch.world) - toLocal(previous);
    for (const auto& child : children())
        child->setPosition(child->position() + way);
    if (std::ranges::any_of(children(), [](const auto& child) { return child->visible(); }))
        ZelWidgetListener::get().dragMove(previous, touch.world);
}

void ZelDragLayer::touchEnded(const Touch& touch) {
    if (touch.finger == last.id) {
        last.at = touch.world;
        lastIs = justGone;
    }
    if (leader && leader->id == touch.finger)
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
