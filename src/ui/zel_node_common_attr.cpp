#include "ui/zel_node_common_attr.h"

#include <cmath>

bool g_NodeCliped(const engine::Node& node, engine::Vec2 world) {
    for (const engine::Node* ancestor = node.parent(); ancestor; ancestor = ancestor->parent()) {
        const auto* widget = dynamic_cast<const ZelNodeCommonAttr*>(ancestor);
        if (!widget || !widget->isClipped())
            continue;
        const engine::Vec2 size = widget->getClipSize() * ancestor->worldScale();
        const engine::Vec2 middle = ancestor->worldAnchor() + size * (0.5f - ancestor->anchor());
        if (std::abs(world.x - middle.x) > size.x / 2 || std::abs(world.y - middle.y) > size.y / 2)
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
