// bench: ui GTest::gtest
// A quiet frame of a city of 200 buildings whose pictures lie in one sheet. `calls` and `allocations` are
// those of a frame.
// limit: city calls 1
// limit: city allocations 0
#include "frames.h"
#include "tables/models.h"
#include "tables/presentation.h"
#include "ui/figures/zel_can_drag_layer.h"
#include "ui/ui_test.h"

namespace {

struct City : UITest, ZelCanDragLayer::Listener {
    City() : UITest(true) {
        writeSheet("sheet");
        UIStyleInfoReader::getInstance().initialFrom(Kelm::writeTable<Config::UIStyle>(
            {{{1, 0}, "base", "red", "sheet", 1'000'000, 0}, {{2, 0}, "house", "blue", "sheet", 1'000'000, 0}}));
        for (int craft = 0; craft < 200; ++craft) {
            const auto building = engine::make<ZelCanDragLayer>(
                *this, craft, Config::RoleModelConfig{.scale = 25},
                ZelCanDragLayer::Look{.size = {40, 20}, .basePicture = "base", .buildingPicture = "house"});
            building->setSelected(false);
            building->setPosition({craft % 20 * 48, craft / 20 * 64});
            mainLayer->add(building);
        }
    }
    void TestBody() override {}
    void notifyNodeMove(int, engine::Vec2) override {}
    void selectBuilding(int) override {}
    void onBuildingApparenceUpdated(int) override {}
    void confirmPressed() override {}
    void cancelPressed() override {}
    using UITest::driver;
};

void city(benchmark::State& state) {
    City city;
    measureFrames(state, city.driver);
}

}

BENCHMARK(city)->UseRealTime()->Unit(benchmark::kMillisecond);
