// bench: ui
// A frame of a list of 200 pictures that stands, beside one that a finger drags and one that glides.
// `calls` and `allocations` are those of a frame. A list of 1,000 picture files that opens, of which 12
// are in sight, beside one of 12. And rich texts of two lengths, to be laid out.
// limit: list/dragged allocations 0
// limit: list/glides allocations 0
// limit: opens ratio 4
// limit: richText/4000 richText/1000 5
#include "engine/files/files.h"
#include "engine/gpu/texture_cache.h"
#include "engine/pictures/sprite.h"
#include "engine/scene/stage.h"
#include "frames.h"
#include "framework/scratch_folder.h"
#include "turns.h"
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

void opens(benchmark::State& state) {
    const ScratchFolder folder;
    Image picture{250, 250};
    for (int i = 0; i < 250 * 250; ++i) // as hard to pack as a painting
        picture.rgba.insert(picture.rgba.end(), {std::uint8_t(i * i >> 8), std::uint8_t(i), std::uint8_t(i >> 7), 255});
    picture.savePng(folder.path + "0.png");
    for (int i = 1; i < 1000; ++i)
        std::filesystem::create_hard_link(folder.path + "0.png", folder.path + std::to_string(i) + ".png");

    Driver driver;
    Files::get().setSearchPaths({folder.path});
    const auto listOf = [&driver](int rows) {
        return [&driver, rows] {
            TextureCache::get().clear();
            const auto view = make<ZelScrollView>(Vec2(960, 640));
            view->setContainerContentSize({960, rows * 160 / 3});
            for (int i = 0; i < rows; ++i) {
                const auto card = make<Sprite>();
                if (!card->setFile(std::to_string(i) + ".png"))
                    return false;
                card->setScale(Vec2(0.6f));
                card->setPosition({160 + i % 3 * 320, 80 + i / 3 * 160});
                view->add(card);
            }
            Stage::get().scene()->clear();
            Stage::get().scene()->add(view);
            driver.step();
            return Canvas::get().drawCalls() >= 12;
        };
    };
    measureInTurns(state, listOf(1000), listOf(12));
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
BENCHMARK(opens)->Iterations(20)->Unit(benchmark::kMillisecond);
BENCHMARK(richText)->Arg(1000)->Arg(4000)->Unit(benchmark::kMicrosecond);
