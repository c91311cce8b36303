#include "script/timers/wob_timer_set.h"
#include "tables/presentation.h"
#include "ui/input/zel_touch_manager.h"
#include "ui/ui_test.h"

namespace {

class Loading : public UITest {
protected:
    Loading() : UITest(true) {
        writePicture("ui/loading.png", 100, 100, {255, 0, 0});
        writePicture("button.png", 100, 50, {255, 255, 255});
        UIStyleInfoReader::getInstance().initialFrom(
            Kelm::writeTable<Config::UIStyle>({{{1, 0}, "loading", "loading.png", "", 1'000'000, 0}}));
        LoadingInfoReader::getInstance().initialFrom(Kelm::writeTable<Config::loadingInfo>({{7, "loading"}}));
    }

    void showNewScene() override {
        UITest::showNewScene();
        ZelTouchManager::sharedTouchManager().enableDelegate(true, -1000);
    }
    std::string getPackageStatus() override { return "1.2"; }

    void frame(float seconds = 0.06f) {
        ui().update(seconds);
        driver.step(seconds);
    }
};

TEST_F(Loading, ReplacesTheInterface) {
    VeskSpace& space = runScript("hear('EvLoadingBegin') hear('EvLoadingEnd', 7) hear('UIObjectMouseEvent', 1)");
    ui().createUINodeButton("old", "main", "button.png", "", "", 0);
    ui().playBackgroundMusic("none.ogg", true);
    bool ran = false;
    queue().forceAppendCustomTask(makeCommandTask("Old", 0, [&] { ran = true; }), "Old", 1);

    EXPECT_FALSE(engine::Files::get().exists("late"));
    scratch.write("late", "");
    ui().enterLoading(7, "", false);
    EXPECT_TRUE(ui().getUIObjectIsExist("old"));
    EXPECT_EQ(scenes, 1);
    frame();
    EXPECT_EQ(value(space, "heard"), "EvLoadingBegin() ");
    EXPECT_FALSE(ui().getUIObjectIsExist("old"));
    EXPECT_TRUE(engine::Files::get().exists("late")) << "misses are forgotten, too";
    EXPECT_EQ(scenes, 2);
    EXPECT_TRUE(ui().rebuilding);
    queue().update(0);
    EXPECT_FALSE(ran);
    frame();
    EXPECT_EQ(driver.pixel(480, 320).r, 255) << "the picture of the row";

    ui().createUINodeButton("new", "main", "button.png", "", "", 0);
    ui().setUINodePostion("new", 100, 100);
    ui().setUINodeEventId("new", touchDown, 1);
    frame();
    driver.tap({100, 100});
    EXPECT_EQ(value(space, "heard"), "EvLoadingBegin() ") << "no touch gets past the loading screen";

    for (int i = 0; i < 5; ++i)
        frame();
    EXPECT_EQ(value(space, "heard"), "EvLoadingBegin() ");
    frame();
    EXPECT_EQ(value(space, "heard"), "EvLoadingBegin() EvLoadingEnd(7) ");
    for (int i = 0; i < 16; ++i)
        frame(1 / 30.0f);
    EXPECT_EQ(loadingLayer->children().size(), 3u) << "shield, picture, versions";
    frame(1 / 30.0f);
    EXPECT_TRUE(loadingLayer->children().empty());
    driver.tap({100, 100});
    EXPECT_EQ(value(space, "heard"), "EvLoadingBegin() EvLoadingEnd(7) UIObjectMouseEvent(1) ");
}

TEST_F(Loading, SlowFramesShortenItsEnd) {
    ui().enterLoading(8, "", false);
    frame();
    EXPECT_TRUE(loadingLayer->children().empty()) << "no such row: no picture, but all the rest";
    loadingLayer->add(engine::make<engine::Node>());
    frame(1);
    frame(0.33f); // counts as 6
    frame(0.33f);
    frame(0.33f);
    EXPECT_EQ(loadingLayer->children().size(), 1u);
    frame(0.01f);
    EXPECT_TRUE(loadingLayer->children().empty());
}

TEST_F(Loading, OutlastsTheEndOfTheOneBefore) {
    ui().enterLoading(7, "", false);
    frame(1); // its picture stays for 16 frames
    for (int i = 0; i < 5; ++i)
        frame(1 / 30.0f);
    ui().enterLoading(7, "", false);
    for (int i = 0; i < 30; ++i) {
        frame(1 / 30.0f);
        EXPECT_EQ(loadingLayer->children().size(), 3u) << "frame " << i;
    }
}

TEST_F(Loading, MayReloadTheTables) {
    write("config/loadingInfo.dat", Kelm::writeTable<Config::loadingInfo>({{9, "other"}}));
    ui().enterLoading(7, "", true);
    ui().enterLoading(7, "", false);
    frame();
    EXPECT_FALSE(LoadingInfoReader::getInstance().getItem(9));
    frame(1);
    EXPECT_TRUE(LoadingInfoReader::getInstance().getItem(9));
}

TEST_F(Loading, MusicGoesOnUntilItChanges) {
    write("a.ogg", "");
    write("b.ogg", "");
    ui().playBackgroundMusic("a.ogg", true);
    EXPECT_EQ(driver.audio().music, "a.ogg");
    driver.audio().pauseMusic(true);
    ui().playBackgroundMusic("b.ogg", true);
    EXPECT_EQ(driver.audio().music, "b.ogg");
    ui().stopBackgroundMusic();
    EXPECT_EQ(driver.audio().music, "");
    ui().playerSoundEffect("a.ogg", false);
    ASSERT_EQ(driver.audio().effects.size(), 1u);
    EXPECT_EQ(ui().getLastSoundEffectId(), driver.audio().effects[0].id);
}

}
