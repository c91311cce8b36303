/*
 * Sets up a node of the screen's design size, anchored at its middle, and a coloured one that
 * takes a given size instead and fills it.
 */
#include "engine/pictures/layer.h"

#include "engine/base/screen.h"
#include "engine/gpu/canvas.h"

namespace engine {

Layer::Layer() {
    Node::setSize(Screen::get().designSize);
    Node::setAnchor(Vec2(0.5f));
    setCornerPlaced(true);
}

ColorLayer::ColorLayer(Color color, Vec2 size) {
    tint = color;
    Node::setSize(size);
}

void ColorLayer::paint(Canvas& canvas) { canvas.fill({{0, 0}, size()}, tint); }

} // namespace engine
