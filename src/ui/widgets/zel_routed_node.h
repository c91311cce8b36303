// Shows its children several times: at evenly spaced points of the way that an action would take.
#pragma once

#include "engine/scene/node.h"

#include <vector>

class ZelRoutedNode : public engine::Node {
public:
    // `count` points between start and end of the way, both included beside them. Null without an action.
    // An absurd count is cut down.
    static engine::Ref<ZelRoutedNode> create(const engine::Action& action, int count, engine::Vec2 startPoint);

    void setDisplayIndex(int from, int to); // the points that show, both included

protected:
    void renderContent(engine::Canvas& canvas) override;

private:
    std::vector<engine::Vec2> points;
    int first = 0, last = 0;
};
