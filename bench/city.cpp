// bench: sample-player
// The whole sample game. A frame in the city in which nothing happens, and an hour of frames in which its
// screens open and close: `grown` is what the second half of that hour adds to game and scripts, in KiB.
// limit: quietFrame allocations 0
// limit: anHour grown 16
#include "engine/scene/stage.h"
#include "frames.h"
#include "net/net_message.h"
#include "sample/building.h"
#include "sample/tour/stations.h"
#include "script/spaces/vesk_space_bank.h"

#include <filesystem>
#include <lua.hpp>

namespace {

// In the city, after the tutorial. A process has one game, so the measurements share it.
Player& player() {
    static Player* const only = [] {
        const std::string storage = std::filesystem::absolute("build/release/city-bench/");
        std::filesystem::remove_all(storage);
        std::filesystem::create_directories(storage);
        auto* player = new Player({.storage = storage, .window = {240, 160}});
        player->tap("log in");
        player->waitFor("player", "Al");
        followTheGuide(*player);
        player->waitUntil("the cottage stands", [] { return !Building{Building::newCottage}.showsBar(); });
        player->pause(5);
        return player;
    }();
    return *only;
}

// The gateway's news and the answers to pings come by the clock. A frame that handles one isn't quiet.
void quietFrame(benchmark::State& state) {
    player().gateway.setAnswers(false);
    NetMessage::getInstance().setSysPingTime({});
    player().pause(0.5f); // for what is under way
    measureFrames(state, *player().driver);
    NetMessage::getInstance().setSysPingTime(Kelm::g_sysPingTime);
    player().gateway.setAnswers(true);
}

void stay(Player& player) { // three seconds, of which the first frames are drawn
    player.pause(0.2f);
    engine::Stage::get().scene()->setVisible(false);
    player.pause(2.8f);
    engine::Stage::get().scene()->setVisible(true);
}

double halfAnHour(Player& player) { // answers the bytes that are held afterwards
    for (int round = 0; round < 100; ++round)
        for (const char* screen : {"cards", "ranking", "battle"}) {
            player.tap(screen);
            stay(player);
            player.tap("back");
            stay(player);
        }
    player.driver->log = std::vector<std::string>(); // only a test keeps it
    double held = double(bytesHeld);
    for (const VeskSpace* space : VeskSpaceBank::getInstance().listAllSpaces()) {
        lua_gc(space->getLuaState(), LUA_GCCOLLECT, 0);
        held += lua_gc(space->getLuaState(), LUA_GCCOUNT, 0) * 1024.0;
    }
    return held;
}

void anHour(benchmark::State& state) {
    for (auto _ : state) {
        const double before = halfAnHour(player());
        state.counters["grown"] = (halfAnHour(player()) - before) / 1024;
    }
}

}

BENCHMARK(quietFrame)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(anHour)->Iterations(1)->Unit(benchmark::kSecond);
