// bench: engine
// A frame of 200 labels whose texts all change, as countdowns and damage numbers do, beside a frame in
// which the same labels stand still, each with its own picture.
// limit: changing standing 1
#include "engine/scene/stage.h"
#include "engine/text/label.h"
#include "frames.h"

using namespace engine;

namespace {

struct Counters : Node {
    Counters() {
        for (int i = 0; i < 200; ++i) {
            const auto label = make<Label>("Gold 100000", TextStyle{.size = 14});
            label->setPosition({float(i % 10) * 96 + 48, float(i / 10) * 32 + 16});
            add(label);
        }
    }
    void tick(float) override {
        for (const auto& child : children())
            static_cast<Label&>(*child).setText("Gold " + std::to_string(100'000 + ++count % 900'000));
    }
    int count = 0;
};

void frames(benchmark::State& state, bool changing) {
    Driver driver;
    const auto counters = make<Counters>();
    counters->setTicking(changing);
    Stage::get().scene()->add(counters);
    measureFrames(state, driver);
}

void standing(benchmark::State& state) { frames(state, false); }

void changing(benchmark::State& state) { frames(state, true); }

} // namespace

BENCHMARK(standing)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(changing)->UseRealTime()->Unit(benchmark::kMillisecond);
