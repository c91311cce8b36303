// bench: ui
// A quiet frame with 300 labels and 300 buttons: labels without outline beside both ways to outline
// them. `calls` and `allocations` are those of a frame.
// limit: outlinePictures allocations 0
#include "engine/scene/stage.h"
#include "frames.h"
#include "ui/widgets/zel_button.h"
#include "ui/widgets/zel_label_ttf.h"

using namespace engine;

namespace {

void frames(benchmark::State& state, float stroke, bool byShader) {
    Driver driver;
    ZelLabelTTF::enableHardwareEffect(byShader);
    const auto texture = make<Texture>(Image{40, 20, std::vector<std::uint8_t>(40 * 20 * 4, 200)});
    for (int i = 0; i < 300; ++i) {
        const Vec2 place{float(i % 15) * 64 + 32, float(i / 15) * 32 + 16};
        auto background = ZelScale9Sprite::create();
        background->setSpriteFrame(Frame::whole(texture), {{5, 5}, {30, 10}});
        const auto button = make<ZelButton>(nullptr, background);
        const auto label = ZelLabelTTF::create("Label " + std::to_string(i), "", 14);
        label->setStroke(stroke, {0, 0, 0});
        button->setPosition(place);
        label->setPosition(place);
        Stage::get().scene()->add(button);
        Stage::get().scene()->add(label, 1);
    }
    measureFrames(state, driver);
}

void plain(benchmark::State& state) { frames(state, 0, false); }

void outlinePictures(benchmark::State& state) { frames(state, 1.5f, false); }

void outlinesByShader(benchmark::State& state) { frames(state, 1.5f, true); }

} // namespace

BENCHMARK(plain)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(outlinePictures)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(outlinesByShader)->UseRealTime()->Unit(benchmark::kMillisecond);
