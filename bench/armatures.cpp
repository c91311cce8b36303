// bench: ui
// 100 playing armatures of 20 bones, beside 2,000 plain sprites that move and turn in the same places.
// limit: armatures plainSprites 1.3
// limit: armatures allocations 0
#include "engine/files/files.h"
#include "engine/pictures/frame_cache.h"
#include "engine/scene/stage.h"
#include "frames.h"
#include "framework/scratch_folder.h"
#include "ui/figures/kx_armature.h"

using namespace engine;

namespace {

constexpr int figures = 100, bones = 20, side = 8;

Vec2 placeOf(int figure) { return Vec2(figure % 5 * 180 + 20, figure / 5 * 30 + 30); }

Frame picture() {
    return Frame::whole(make<Texture>(Image{side, side, std::vector<std::uint8_t>(side * side * 4, 200)}));
}

// A chain whose every link swings.
std::string chainFile() {
    std::string records, lists;
    for (int i = 0; i < bones; ++i) {
        const std::string name = "<b name='" + std::to_string(i) + "'";
        records += name + " parent='" + std::to_string(i - 1) + "' bi='link' x='8'/>";
        lists += name + "><f dr='2' kX='1' kY='1'/><f dr='2' y='1'/><f dr='2' kX='-1' kY='-1' alpha='0.9'/></b>";
    }
    return "<a><TextureAtlas><SubTexture name='link' width='8' height='8' pX='4' pY='4'/></TextureAtlas>"
           "<armatures><armature name='chain'>" +
           records + "</armature></armatures><animations><animation name='chain'><mov name='swing' drTW='6'>" + lists +
           "</mov></animation></animations></a>";
}

void armatures(benchmark::State& state) {
    Driver driver;
    const ScratchFolder scratch;
    scratch.write("chain.xml", chainFile());
    Files::get().setSearchPaths({scratch.path});
    KxConnectionData::sharedConnectionData().addData("chain.xml");
    FrameCache::get().add("link.pn_", picture());
    for (int i = 0; i < figures; ++i) {
        const auto armature = KxArmature::create("chain");
        armature->setPosition(placeOf(i));
        armature->getAnimation().playTo("swing", {.loop = true});
        Stage::get().scene()->add(armature);
    }
    measureFrames(state, driver);
}

struct Mover : Node {
    Mover() { setTicking(true); }
    void tick(float seconds) override {
        time += seconds;
        for (int i = 0; const auto& child : children()) {
            child->setPosition(placeOf(i / bones) + Vec2(i % bones * side + side, time));
            child->setRotation(time);
            ++i;
        }
    }
    float time = 0;
};

void plainSprites(benchmark::State& state) {
    Driver driver;
    const Frame frame = picture();
    const auto mover = make<Mover>();
    for (int i = 0; i < figures * bones; ++i) {
        const auto sprite = make<Sprite>();
        sprite->setFrame(frame);
        mover->add(sprite);
    }
    Stage::get().scene()->add(mover);
    measureFrames(state, driver);
}

} // namespace

BENCHMARK(plainSprites)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(armatures)->UseRealTime()->Unit(benchmark::kMillisecond);
