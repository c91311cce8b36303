#include "ui/widgets/zel_routed_node.h"

#include "ui/drawing/drawn_copies.h"

#include <algorithm>

static constexpr int mostCopies = 1000; // of one child in a frame, also where routed nodes stand on each other

engine::Ref<ZelRoutedNode> ZelRoutedNode::create(const engine::Action& action, int count, engine::Vec2 startPoint) {
    if (!action || count < 0)
        return nullptr;
    count = std::min(count, mostCopies - 2);
    auto node = engine::make<ZelRoutedNode>();
    const auto probe = engine::make<Node>();
    probe->setPosition(startPoint);
    const engine::Action::Step step = action.start(*probe);
    for (int i = 0; i <= count + 1; ++i) {
        step(float(i) / float(count + 1));
        node->points.push_back(probe->position());
    }
    node->setDisplayIndex(0, count + 1);
    return node;
}

void ZelRoutedNode::setDisplayIndex(int from, int to) {
    first = std::max(from, 0);
    last = std::min(to, int(points.size()) - 1);
}

void ZelRoutedNode::renderContent(engine::Canvas& canvas) {
    if (last < first)
        return;
    const DrawnCopies copies(last - first + 1, mostCopies);
    for (std::size_t i = 0; i < children().size(); ++i) {
        const engine::Ref<Node> child = children()[i];
        for (int point = first; point < first + copies.count; ++point) {
            child->setPosition(points[std::size_t(point)]);
            child->render(canvas);
        }
    }
}
