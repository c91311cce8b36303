// bench: engine
// Measuring and drawing text, beside the font library's own calls for a single line.
// limit: measure plainMeasure 0.6
// limit: draw plainDraw 2
#include "engine/files/image.h"
#include "engine/text/fonts.h"

#include <SDL_ttf.h>
#include <benchmark/benchmark.h>

// Only the addresses of these two matter: their difference is the size of the font in bytes.
extern "C" const char built_in_font[], built_in_font_end[];

using namespace engine;

static const char line[] = "Your harvest is ready: 1250 of 3000";

static void measure(benchmark::State& state) {
    // One Fonts serves all iterations, so making it isn't measured, and whatever it keeps from the
    // first is there for the rest.
    Fonts fonts;
    for (auto _ : state)
        benchmark::DoNotOptimize(fonts.measure(line, {.size = 24}));
}
BENCHMARK(measure);

static void draw(benchmark::State& state) {
    Fonts fonts;
    for (auto _ : state)
        benchmark::DoNotOptimize(fonts.draw(line, {.size = 24}));
}
BENCHMARK(draw);

struct PlainFont {
    TTF_Font* font;
    PlainFont() {
        TTF_Init();
        // The 1 hands the stream over to the font, which closes it in TTF_CloseFont. The bytes
        // aren't copied, so they must outlive the font. Size 24 is that of the other two
        // benchmarks.
        font = TTF_OpenFontRW(SDL_RWFromConstMem(built_in_font, int(built_in_font_end - built_in_font)), 1, 24);
    }
    ~PlainFont() {
        // The font has to be closed before the library shuts down.
        TTF_CloseFont(font);
        TTF_Quit();
    }
};

static void plainMeasure(benchmark::State& state) {
    PlainFont plain;
    int width, height;
    for (auto _ : state)
        benchmark::DoNotOptimize(TTF_SizeUTF8(plain.font, line, &width, &height));
}
BENCHMARK(plainMeasure);

static void plainDraw(benchmark::State& state) {
    PlainFont plain;
    for (auto _ : state) {
        SDL_Surface* drawn = TTF_RenderUTF8_Blended(plain.font, line, {255, 255, 255, 255});
        benchmark::DoNotOptimize(drawn);
        // Each call makes a new surface, so freeing it is part of the measured work; otherwise
        // memory would grow with each iteration.
        SDL_FreeSurface(drawn);
    }
}
BENCHMARK(plainDraw);
