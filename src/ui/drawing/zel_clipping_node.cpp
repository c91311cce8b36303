#include "ui/drawing/zel_clipping_node.h"

#include "engine/base/log.h"
#include "engine/gpu/canvas.h"
#include "engine/gpu/gpu.h"

#include <utility>

engine::Ref<ZelClippingNode> ZelClippingNode::create(engine::Ref<Node> stencil) {
    auto node = engine::make<ZelClippingNode>();
    node->setStencil(std::move(stencil));
    return node;
}

ZelClippingNode::~ZelClippingNode() { setStencil(nullptr); }

void ZelClippingNode::setStencil(engine::Ref<Node> node) {
    if (stencil)
        stencil->leave();
    stencil = std::move(node);
    if (stencil && running())
        stencil->enter();
}

void ZelClippingNode::setChildToStencil(Node& child) {
    if (child.parent() == this)
        setStencil(child.detach());
}

void ZelClippingNode::entered() {
    Node::entered();
    if (stencil)
        stencil->enter();
}

void ZelClippingNode::leaving() {
    if (stencil)
        stencil->leave();
    Node::leaving();
}

void ZelClippingNode::renderContent(engine::Canvas& canvas) {
    if (!stencil || !stencil->visible()) {
        if (inverted)
            Node::renderContent(canvas);
        return;
    }
    engine::Stencil clip(canvas, inverted, alphaThreshold);
    static bool told = false;
    if (!clip && !std::exchange(told, true))
        engine::logLine("Stencil buffer is not enabled.");
    if (const unsigned error = clip ? engine::takeGlError() : 0)
        engine::logLine("OpenGL error 0x%04X in %s %s %d", error, "ZelClippingNode", "visit", 211);
    stencil->render(canvas);
    clip.use();
    Node::renderContent(canvas);
}
