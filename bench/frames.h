// Measures the frames of a scene that stands already: their time, and in each the draw calls and what
// is allocated.
#pragma once

#include "allocations.h"
#include "engine/gpu/canvas.h"
#include "engine/testing/driver.h"

#include <benchmark/benchmark.h>

inline void measureFrames(benchmark::State& state, engine::Driver& driver) {
    driver.step(0.001f, 3); // pictures and shaders are made in the first ones

    const std::size_t before = allocations;
    for (auto _ : state)
        driver.step(0.001f);
    state.counters["allocations"] = double(allocations - before) / double(state.iterations());
    state.counters["calls"] = engine::Canvas::get().drawCalls();
}
