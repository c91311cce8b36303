// A node that draws what a test tells it.
#pragma once

#include "engine/gpu/canvas.h"
#include "engine/scene/node.h"
#include "engine/scene/stage.h"

#include <functional>

namespace engine {

struct Drawing : Node {
    explicit Drawing(std::function<void(Canvas&)> draw) : draw(std::move(draw)) {}
    void paint(Canvas& canvas) override { draw(canvas); }
    std::function<void(Canvas&)> draw;
};

inline void show(std::function<void(Canvas&)> draw) {
    Stage::get().scene()->clear();
    Stage::get().scene()->add(make<Drawing>(std::move(draw)));
}

} // namespace engine
