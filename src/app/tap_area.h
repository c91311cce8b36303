// A tap anywhere. Who is asked first takes the touch, and nobody else hears of it.
#pragma once

#include "engine/input/touches.h"
#include "engine/scene/node.h"

#include <functional>

class TapArea : public engine::Node, engine::TouchTarget {
public:
    TapArea(int priority, std::function<void()> onTap) : priority(priority), onTap(std::move(onTap)) {}

protected:
    void entered() override { engine::Touches::get().add(*this, priority, true); }
    void leaving() override { engine::Touches::get().remove(*this); }
    bool touchBegan(const engine::Touch&) override { return true; }
    void touchEnded(const engine::Touch&) override { onTap(); }

private:
    const int priority; // lower ones are asked first
    const std::function<void()> onTap;
};
