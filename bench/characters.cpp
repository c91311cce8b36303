// bench: ui
// A frame with ten characters of 30 bending parts, each playing a motion and swinging its hair, beside as many
// triangles in plain moving sprites. `calls` and `allocations` are those of a frame.
// limit: characters allocations 0
#include "character/puppet.h"
#include "engine/actions/actions.h"
#include "engine/pictures/sprite.h"
#include "engine/scene/stage.h"
#include "frames.h"
#include "ui/figures/live2d_sprite.h"

using namespace engine;

namespace {

constexpr int figures = 10, parts = 30, cells = 4; // of a part

Ref<Texture> texture() { return make<Texture>(Image{8, 8, std::vector<std::uint8_t>(8 * 8 * 4, 200)}); }

std::string model() {
    std::string list;
    for (int i = 0; i < parts; ++i)
        list += std::string(i ? "," : "") +
                R"({"picture": {"texture": 0, "from": [0, 0, 8, 32], "grid": [1, 4], "to": [)" +
                std::to_string(i * 10) + R"(, 0]}, "keys": {"A": [{"at": 0}, {"at": 9, "move": [9, 0]}], "HAIR": [
            {"at": -9}, {"at": 9, "bend": [[0,0], [0,0], [1,0], [1,0], [2,0], [2,0], [4,0], [4,0], [7,0], [7,0]]}]}})";
    return R"({"format": "model 1", "canvas": [300, 32], "textures": [[8, 32]], "parameters": {
        "A": {"min": 0, "max": 9, "default": 0}, "HAIR": {"min": -9, "max": 9, "default": 0}}, "parts": [)" +
           list + "]}";
}

void characters(benchmark::State& state) {
    Driver driver;
    const auto picture = texture();
    for (int i = 0; i < figures; ++i) {
        const auto head = make<Live2DSprite>(make<Live2DNode>());
        L2DModule& module = head->getL2DModule();
        module.loadModelSetting(R"({"motions": {"idle": [{"file": "idle"}]}})");
        module.loadModelData(model());
        module.loadModelTexture(0, picture);
        module.loadPhysics(puppet::physics);
        module.preloadMotionGroup(*module.getSetting().findMotion("idle", 0),
                                  puppet::motion(1000, "A", "[0, 0], [1000, 9]"));
        module.startMotion("idle", {.loop = true});
        module.setPhysicsEnable(true);
        head->setPosition({100, float(i) * 50 + 50});
        Stage::get().scene()->add(head);
    }
    measureFrames(state, driver);
}

void plainSprites(benchmark::State& state) {
    Driver driver;
    const auto picture = texture();
    for (int i = 0; i < figures * parts * cells; ++i) {
        const auto sprite = make<Sprite>();
        sprite->setTexture(picture);
        sprite->setPosition({float(i % parts) * 10 + 100, float(i / parts) * 12 + 20});
        sprite->run(moveBy(1000, {9, 0}));
        Stage::get().scene()->add(sprite);
    }
    measureFrames(state, driver);
}

}

BENCHMARK(plainSprites)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(characters)->UseRealTime()->Unit(benchmark::kMillisecond);
