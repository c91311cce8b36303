/*
 * Checks progress bars through their public calls: how a value is clamped and snapped, which
 * touches a bar takes, how a finger's position maps to a value, and when changes are reported. The
 * first test needs only a bare bar. The others share a fixture that puts a scaled bar on show and
 * records the last point reported as touched, and some of them step a driver to deliver touches or
 * pass time.
 */
#include "ui/widgets/zel_progress_bar.h"

#include "ui/drawing/zel_gray_sprite.h"
#include "ui/widget_test.h"
#include "ui/widgets/zel_drag_layer.h"

using engine::Vec2;

namespace {

TEST(ProgressBar, KeepsItsValueInItsRangeAndOnItsSteps) {
    const auto bar = ZelProgressBar::create(engine::make<engine::Sprite>(), engine::make<engine::Sprite>());
    const auto stored = [&](float value) {
        bar->setValue(value);
        return bar->getValue();
    };
    EXPECT_EQ(stored(1.5f), 1);
    EXPECT_EQ(stored(NAN), 1);
    bar->setSnappingInterval(0.25f);
    EXPECT_EQ(stored(0.3f), 0.25f);
    EXPECT_EQ(stored(0.4f), 0.5f);

    // A minimum above the maximum pushes the maximum to one above it, so the range becomes 2 to 3.
    // Line by line below, a maximum of -4 likewise pulls the minimum down to -5.
    bar->setMinimumValue(2);
    EXPECT_EQ(bar->getValue(), 2);
    EXPECT_EQ(stored(9), 3);
    bar->setMaximumValue(-4);
    EXPECT_EQ(bar->getValue(), -4);
    EXPECT_EQ(stored(-9), -5);
}

// The bar reaches from (100, 290) to (500, 310).
struct ShownBar : WidgetTest {
    static engine::Ref<engine::Sprite> sprite() { return ZelGraySprite::createWithSpriteFrame(plain(200, 20, {})); }
    const engine::Ref<ZelProgressBar> bar = show(ZelProgressBar::create(sprite(), sprite()), {300, 300});

    Vec2 touched{0};

    ShownBar() { bar->setScale({2, 1}); }
    // Setting a value is enough to get here; no finger is needed.
    void touchedAt(Vec2 world) override { touched = world; }
};

TEST_F(ShownBar, TakesTouchesOnlyWhenTheyAreOn) {
    struct Floor : ZelLayerColor {
        Floor() : ZelLayerColor({}, {960, 640}) { setTouchEnabled(true); }
        void touchEnded(const engine::Touch&) override { reached = true; }
        bool reached = false;
    };
    const auto floor = show(engine::make<Floor>(), {0, 0});
    floor->setAnchor(Vec2(0));
    floor->setZ(-1);
    // The floor lies under the bar and hears whatever the bar lets through, so an unreached floor
    // means the bar took the touch. The exchange also clears the flag for the next call.
    const auto takes = [&](Vec2 point) {
        driver.step();
        driver.press(point);
        driver.drag(point + Vec2(50, 0));
        driver.release();
        return !std::exchange(floor->reached, false);
    };
    EXPECT_FALSE(takes({300, 300}));
    bar->setTouchEnabled(true);
    EXPECT_TRUE(takes({101, 291}));
    EXPECT_TRUE(takes({499, 309}));
    EXPECT_FALSE(takes({501, 300}));
    EXPECT_FALSE(takes({300, 289}));
    EXPECT_EQ(bar->getValue(), 0) << "it doesn't follow the finger";
    bar->setVisible(false);
    EXPECT_FALSE(takes({300, 300}));
}

TEST_F(ShownBar, CountsAsTouchedWhereItStands) {
    bar->setValue(0.5f);
    EXPECT_EQ(touched, Vec2(300, 300));
}

TEST_F(ShownBar, KnowsTheValueBelowAFinger) {
    bar->setMinimumValue(10);
    bar->setMaximumValue(30);
    const struct {
        Vec2 world, location;
        // The scale of 2 is undone first: world x 200 is 100 from the left edge, so 50 locally,
        // and 10 + 50 / 200 * 20 = 15. Only x is held within the width; y may leave the bar.
        float value;
    } cases[] = {{{200, 300}, {50, 10}, 15}, {{0, 400}, {0, 110}, 10}, {{900, 280}, {200, -10}, 30}};
    for (const auto& [world, location, value] : cases) {
        engine::Touch touch{};
        touch.world = world;
        EXPECT_EQ(bar->getTouchLocationInControl(touch), location) << world.x;
        EXPECT_EQ(bar->valueForLocation(location), value) << world.x;
    }
    bar->resetBackgroundSprite(engine::make<engine::Sprite>());
    EXPECT_EQ(bar->valueForLocation({0, 0}), 10) << "without a width";
}

TEST_F(ShownBar, TellsOfEachValueUnlessItIsMasked) {
    const auto masked = show(ZelMaskedProgressBar::create(sprite(), sprite(), sprite(), {}), {0, 0});
    std::vector<float> heard;
    for (ZelProgressBar* each : {bar.get(), static_cast<ZelProgressBar*>(masked.get())}) {
        each->onValueChanged = [&](ZelProgressBar& sender) { heard.push_back(sender.getValue()); };
        each->setSnappingInterval(0.25f);
        each->setValue(0.3f);
        each->setReverseShow(true);
        each->resetBackgroundSprite(sprite());
    }
    // The masked bar keeps 0.3 unsnapped and adds nothing here. The plain bar reports 0.25 twice,
    // so a report doesn't imply a changed value.
    EXPECT_EQ(heard, (std::vector{0.25f, 0.25f}));
    EXPECT_EQ(masked->getValue(), 0.3f);

    // The next movie starts inside the report of the last one's final value. If the bar cleared
    // its movie after this handler returned, the new one would be lost and the value would stay at
    // 1.
    bar->onValueChanged = [](ZelProgressBar& sender) {
        if (sender.getValue() == 1)
            sender.setMovie(1, 0, 1, false);
    };
    bar->setMovie(0, 1, 2, false);
    driver.step(0.5f, 2);
    EXPECT_EQ(bar->getValue(), 0.5f) << "the end of one movie has started the next";
}

}
