#include "ui/zel_node_common_attr.h"

#include <cmath>

bool g_NodeCliped(const engine::Node& node, engine::Vec2 world) {
    for (const engine::Node* ancestor = node.parent(); ancestor; ancestor = ancestor->parent()) {
        const auto* widget = dynamic_cast<const ZelNodeCommonAttr*>(ancestor);
        if (widget && widget->masksAway(world))
            return true;
        if (!widget || !widget->isClipped())
            continue;
        const engine::Vec2 size = widget->getClipSize();
        const engine::Vec2 middle = ancestor->toLocal(ancestor->worldAnchor()) + size * (0.5f - ancestor->anchor());
        const engine::Vec2 away = ancestor->toLocal(world) - middle; // the ancestor may be mirrored or turned
        constexpr float rim = 0.001f;                                // the border is inside, however it was rounded
        if (std::abs(away.x) > size.x / 2 + rim || std::abs(away.y) > size.y / 2 + rim ||
            ancestor->worldScale().x * ancestor->worldScale().y == 0)
            return true;
    }
    return false;
}

bool g_GetNodeVisible(const engine::Node& node) {
    for (const engine::Node* each = &node; each; each = each->parent())
        if (!each->visible())
            return false;
    return true;
}
