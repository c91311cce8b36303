// bench: sample-player
// The whole sample game. A frame in the city in which nothing happens, and an hour of frames in which its
// screens open and close: `grown` is what the second half of that hour adds to the heap, in KiB.
// limit: quietFrame allocations 0
// limit: anHour grown 256
#include "frames.h"
#include "sample/building.h"
#include "sample/tour/stations.h"

#include <filesystem>
#include <malloc.h>

namespace {

// In the city, after the tutorial. A process has one game, so the measurements share it.
Player& player() {
    static Player* const only = [] {
        const std::string storage = std::filesystem::absolute("build/release/city-bench/");
        std::filesystem::remove_all(storage);
        std::filesystem::create_directories(storage);
        auto* player = new Player({.storage = storage, .window = {240, 160}}); // small: the hour is drawn too
        player->tap("log in");
        player->waitFor("player", "Al");
        followTheGuide(*player);
        player->waitUntil("the cottage stands", [] { return !Building{Building::newCottage}.showsBar(); });
        player->pause(5);
        return player;
    }();
    return *only;
}

void quietFrame(benchmark::State& state) { measureFrames(state, *player().driver); }

void anHour(benchmark::State& state) {
    const auto halfAnHour = [](Player& player) {
        for (int round = 0; round < 100; ++round)
            for (const char* screen : {"cards", "ranking", "battle"}) {
                player.tap(screen);
                player.pause(3);
                player.tap("back");
                player.pause(3);
            }
        player.driver->log.clear(); // what only a test keeps
        return double(mallinfo2().uordblks + mallinfo2().hblkhd);
    };
    for (auto _ : state) {
        const double before = halfAnHour(player());
        state.counters["grown"] = (halfAnHour(player()) - before) / 1024;
    }
}

}

BENCHMARK(quietFrame)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(anHour)->Iterations(1)->Repetitions(1)->Unit(benchmark::kSecond);
