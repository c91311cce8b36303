// What a movement is: a description without state, which runs on many nodes, many times.
// Node::run plays it frame by frame. Whoever has shares of his own calls `start` and the
// step by hand. The ready-made ones are in actions/actions.h.
#pragma once

#include <functional>

namespace engine {

class Node;

struct Action {
    using Step = std::function<void(float share)>; // 0 to 1, exactly 1 last
    float seconds = 0;
    std::function<Step(Node&)> start{}; // reads the node as it is now
    std::function<Action()> reversed{}; // empty: there is no way back
    explicit operator bool() const { return bool(start); }
};

constexpr int noTag = -1;

struct Repeat {
    int times = 1;
    bool forever = false;
};

// Asked from inside a step: has it just stopped its own action, or removed its node? Steps that
// call several things look here in between.
bool stoppedInside();

} // namespace engine
