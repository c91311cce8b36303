// bench: scriptapi GTest::gtest
// Widgets that a script drives. A life of 16,000 of them (made, moved, restacked, removed) beside one of
// 4,000, and a frame of 10,000 sprites that a script moves beside the same frame driven from C++.
// limit: life ratio 5
// limit: movedByScript ratio 3.5
#include "scriptapi/game_script.h"
#include "turns.h"

namespace {

struct Scripted : GameScript {
    explicit Scripted(bool drawing) : GameScript(drawing) {
        writePicture("dot.png", 8, 8, {200, 200, 200});
        run(R"lua(
            names = {}
            for i = 1, 16000 do names[i] = "dot" .. i end
            function make(count) for i = 1, count do CreateUINodeSprite(0, names[i], "main", "dot.png") end end
            function move(count, time)
                for i = 1, count do SetUINodePos(0, names[i], i % 125 * 7500 + time, i // 125 * 7500 - time) end
            end
            function restack(count) for i = 1, count do SetPosZ(0, names[i], i * 7919 % 100) end end
            function remove(count) for i = 1, count do RemoveUINode(0, names[i], true) end end)lua");
    }
    void TestBody() override {}
    bool frame(const std::string& chunk) { // false once a script has failed
        handle(chunk);
        ui().update(0.001f);
        driver.step(0.001f);
        return !HasFailure();
    }
    using GameScript::mainLayer, GameScript::scratch;
};

void life(benchmark::State& state) {
    Scripted game(false);
    const auto lifeOf = [&](std::string count) {
        return [&game, count] {
            for (const char* step : {"make(", "move(", "restack(", "remove("})
                if (!game.frame(step + count + ", 0)"))
                    return false;
            return true;
        };
    };
    measureInTurns(state, lifeOf("16000"), lifeOf("4000"));
}

void movedByScript(benchmark::State& state) {
    setenv("GALLIUM_NOOP", "1", 1); // nothing is drawn: on a phone the GPU does that, and here it would hide the rest
    Scripted& game = *new Scripted(true); // until the process ends: some drivers fail when such a window closes
    game.frame("make(10000)");
    const auto& sprites = game.mainLayer->children();
    int time = 0;
    const auto placeOf = [&](int i) {
        return engine::Vec2(i % 125, i / 125) * 7.5f + engine::Vec2(time, -time) / 1000.0f;
    };
    measureInTurns(
        state,
        [&] {
            time += 100;
            return game.frame("move(10000, " + std::to_string(time) + ")") && sprites.size() == 10'000 &&
                   glm::distance(sprites.back()->position(), placeOf(10'000)) < 0.01f;
        },
        [&] {
            time -= 99;
            for (int i = 1; const auto& sprite : sprites)
                sprite->setPosition(placeOf(i++));
            return game.frame("");
        });
    std::filesystem::remove_all(game.scratch.path); // nobody destroys the game
}

}

BENCHMARK(life)->Iterations(20)->Unit(benchmark::kMillisecond);
BENCHMARK(movedByScript)->Iterations(60)->Unit(benchmark::kMillisecond);
