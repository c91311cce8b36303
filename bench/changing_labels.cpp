// bench: ui
// A frame of 200 labels whose texts all change, as countdowns and damage numbers do, beside a frame in
// which the same labels stand still, each with its own picture. Then with a letter beyond ASCII in each,
// and with an outline around them, beside the frame without.
// limit: changing ratio 1
// limit: beyondAscii ratio 1.1
// limit: outlined ratio 2.3
#include "engine/gpu/canvas.h"
#include "engine/scene/stage.h"
#include "engine/testing/driver.h"
#include "turns.h"
#include "ui/widgets/zel_label_ttf.h"

using namespace engine;

namespace {

struct Counters : Node {
    Counters(const char* word, float stroke) : word(word) {
        for (int i = 0; i < 200; ++i) {
            const auto label = ZelLabelTTF::create("Gold 100000", "", 14);
            label->setStroke(stroke);
            label->setPosition({float(i % 10) * 96 + 48, float(i / 10) * 32 + 16});
            add(label);
        }
    }
    void change() {
        if (word)
            for (const auto& child : children())
                static_cast<Label&>(*child).setText(word + std::to_string(100'000 + ++count % 900'000));
    }
    const char* const word; // before their numbers; null: they stand still
    int count = 0;
};

void frames(benchmark::State& state, const char* measuredWord, const char* plainWord, float measuredStroke = 0) {
    Driver driver;
    const auto frameOf = [&](const char* word, float stroke) {
        const auto counters = make<Counters>(word, stroke);
        Stage::get().scene()->add(counters);
        const auto frame = [&driver, counters] {
            counters->change();
            counters->setVisible(true);
            driver.step(0.001f);
            counters->setVisible(false);
            return Canvas::get().drawCalls() > 0;
        };
        for (int i = 0; i < 3; ++i) // pictures and shaders are made in the first ones
            frame();
        return frame;
    };
    measureInTurns(state, frameOf(measuredWord, measuredStroke), frameOf(plainWord, 0));
}

void changing(benchmark::State& state) { frames(state, "Gold ", nullptr); }

void beyondAscii(benchmark::State& state) { frames(state, "Göld ", "Gold "); }

void outlined(benchmark::State& state) { frames(state, "Gold ", "Gold ", 1.4f); }

} // namespace

BENCHMARK(changing)->Iterations(200)->Unit(benchmark::kMillisecond);
BENCHMARK(beyondAscii)->Iterations(200)->Unit(benchmark::kMillisecond);
BENCHMARK(outlined)->Iterations(200)->Unit(benchmark::kMillisecond);
