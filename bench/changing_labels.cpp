// bench: engine
// A frame of 200 labels whose texts all change, as countdowns and damage numbers do, beside a frame in
// which the same labels stand still, each with its own picture. Then with a letter beyond ASCII in each,
// beside the frame without.
// limit: changing standing 1
// limit: beyondAscii ratio 1.1
#include "engine/scene/stage.h"
#include "engine/text/label.h"
#include "frames.h"
#include "turns.h"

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
            static_cast<Label&>(*child).setText(word + std::to_string(100'000 + ++count % 900'000));
    }
    std::string word = "Gold ";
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

void beyondAscii(benchmark::State& state) {
    Driver driver;
    const auto counters = make<Counters>();
    counters->setTicking(true);
    Stage::get().scene()->add(counters);
    driver.step(0.001f, 3);
    const auto frameWith = [&](const char* word) {
        counters->word = word;
        driver.step(0.001f);
        return Canvas::get().drawCalls() > 0;
    };
    measureInTurns(
        state, [&] { return frameWith("Göld "); }, [&] { return frameWith("Gold "); });
}

} // namespace

BENCHMARK(standing)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(changing)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(beyondAscii)->Iterations(200)->Unit(benchmark::kMillisecond);
