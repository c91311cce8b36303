// bench: ui
// A frame of a list of 200 pictures that stands, beside one that a finger drags and one that glides.
// `calls` and `allocations` are those of a frame. And rich texts of two lengths, to be laid out.
// limit: list/dragged allocations 0
// limit: list/glides allocations 0
// limit: richText/4000 richText/1000 5
#include "engine/pictures/sprite.h"
#include "engine/scene/stage.h"
#include "frames.h"
#include "ui/views/zel_scroll_view.h"
#include "ui/widgets/zel_rich_text.h"

using namespace engine;

namespace {

enum class Motion { stands, dragged, glides };

void list(benchmark::State& state, Motion motion) {
    Driver driver;
    ZelTouchManager::sharedTouchManager().enableDelegate(true, -1000);
    const auto texture = make<Texture>(Image{40, 20, std::vector<std::uint8_t>(40 * 20 * 4, 200)});
    const auto view = make<ZelScrollView>(Vec2(400, 600));
    view->setContainerContentSize({400, 6000});
    for (int i = 0; i < 200; ++i) {
        const auto row = make<Sprite>();
        row->setTexture(texture);
        row->setPosition({200, float(i) * 30});
        view->add(row);
    }
    Stage::get().scene()->add(view);
    driver.step();

    if (motion != Motion::stands)
        driver.press({200, 500});
    if (motion == Motion::dragged)
        view->every("finger", 0, [&driver, y = 0](float) mutable { driver.drag({200, 100 + ++y % 300}); });
    if (motion == Motion::glides) { // for more than the 400 ms that are measured
        driver.drag({200, 450});
        driver.drag({200, 350});
        driver.release();
    }
    measureFrames(state, driver);
    if (motion != Motion::stands && view->getContentOffset().y == 0)
        state.SkipWithError("it has not moved");
    driver.cancel();
}

void richText(benchmark::State& state) {
    Driver driver({.drawing = false});
    std::string markup;
    while (markup.size() < std::size_t(state.range(0)) / 2) // half in short runs, half in a single one
        markup += "Some <font color=FF8000 size=24>golden</font> words.";
    while (markup.size() < std::size_t(state.range(0)))
        markup += " And more.";
    for (auto _ : state)
        benchmark::DoNotOptimize(make<ZelRichText>(markup, 400));
}

} // namespace

BENCHMARK_CAPTURE(list, stands, Motion::stands)->Iterations(400)->UseRealTime();
BENCHMARK_CAPTURE(list, dragged, Motion::dragged)->Iterations(400)->UseRealTime();
BENCHMARK_CAPTURE(list, glides, Motion::glides)->Iterations(400)->UseRealTime();
BENCHMARK(richText)->Arg(1000)->Arg(4000)->Unit(benchmark::kMicrosecond);
