#include "ui/input/zel_touch_manager.h"

#include "ui/widget_test.h"

using namespace engine;

namespace {

struct Area : ZelTouchable<Node> {
    Area(std::string name, std::vector<std::string>& heard) : name(std::move(name)), heard(heard) {
        setTouchEnabled(true);
    }
    bool touchBegan(const Touch&) override {
        heard.push_back(name + " began");
        if (onBegan)
            onBegan();
        return claims;
    }
    void touchMoved(const Touch&) override { heard.push_back(name + " moved"); }
    void touchEnded(const Touch&) override { heard.push_back(name + " ended"); }
    void touchCancelled(const Touch&) override { heard.push_back(name + " cancelled"); }

    std::string name;
    std::vector<std::string>& heard;
    bool claims = true;
    std::function<void()> onBegan;
};

struct Clipping : Node, ZelNodeCommonAttr {
    Vec2 getClipSize() const override { return {100, 50}; }
};

}

struct TouchManagerTest : WidgetTest {
    TouchManagerTest() : WidgetTest({.drawing = false}) {}

    Ref<Area> area(std::string name) { return show(make<Area>(std::move(name), told), {0, 0}); }
    std::vector<std::string> heardFrom(const std::function<void()>& act) {
        told.clear();
        act();
        return told;
    }
    std::vector<std::string> press() {
        auto heard = heardFrom([&] { driver.press({10, 10}); });
        driver.release();
        return heard;
    }
    using Heard = std::vector<std::string>;
};

TEST_F(TouchManagerTest, asksByPriorityThenWhoeverLiesOnTop) {
    const auto low = area("low"), high = area("high");
    EXPECT_EQ(press(), Heard{}) << "not drawn yet";
    driver.step();
    EXPECT_EQ(press(), Heard{"high began"});

    high->setZ(-1);
    driver.step();
    EXPECT_EQ(press(), Heard{"low began"}) << "drawn later now";

    high->setAnswerPriority(-5);
    EXPECT_EQ(press(), Heard{"high began"}) << "at once";
    high->setPriority(5);
    EXPECT_EQ(press(), Heard{"high began"}) << "counts from the next registration on";
    high->setTouchEnabled(false);
    EXPECT_EQ(press(), Heard{"low began"});
}

TEST_F(TouchManagerTest, allClaimersHearTheRest) {
    const auto low = area("low"), refusing = area("refusing"), high = area("high");
    refusing->claims = false;
    high->setTouchIntercept(false);
    driver.step();
    EXPECT_EQ(heardFrom([&] { driver.press({1, 1}); }), (Heard{"high began", "refusing began", "low began"}));
    EXPECT_EQ(heardFrom([&] { driver.drag({2, 2}); }), (Heard{"high moved", "low moved"}));
    EXPECT_EQ(heardFrom([&] { driver.cancel(); }), (Heard{"high cancelled", "low cancelled"}));
    EXPECT_EQ(heardFrom([&] { driver.drag({3, 3}); }), Heard{});

    low->claims = high->claims = false;
    struct : TouchTarget {
        bool touchBegan(const Touch&) override { return asked = true; }
        bool asked = false;
    } below;
    Touches::get().add(below, 0, true);
    press();
    EXPECT_TRUE(below.asked) << "nobody claimed it";
}

TEST_F(TouchManagerTest, widgetsMayGoDuringTheirTouch) {
    auto low = area("low"), high = area("high");
    high->setTouchIntercept(false);
    driver.step();
    high->onBegan = [&] { low->remove(); };
    EXPECT_EQ(heardFrom([&] { driver.press({1, 1}); }), Heard{"high began"});

    const Weak<Area> alive = high.get();
    high->onBegan = nullptr;
    high->remove();
    high = nullptr;
    EXPECT_TRUE(alive.get()) << "the touch keeps it";
    EXPECT_EQ(heardFrom([&] { driver.drag({2, 2}); }), Heard{});
    EXPECT_EQ(heardFrom([&] { driver.release(); }), Heard{"high cancelled"});
    EXPECT_FALSE(alive.get());
}

TEST_F(TouchManagerTest, scrolledAwayPointsAreClipped) {
    const auto outer = show(make<Node>(), {0, 0});
    outer->setScale({2, 2});
    const auto view = make<Clipping>();
    view->setSize({100, 50});
    view->setAnchor(Vec2(0.5f));
    view->setPosition({100, 100}); // 100 to 300 and 150 to 250 in the world
    outer->add(view);
    const auto inner = make<Node>();
    view->add(inner);

    EXPECT_FALSE(g_NodeCliped(*inner, {0, 0})) << "it doesn't clip yet";
    view->setClipped(true);
    EXPECT_FALSE(g_NodeCliped(*inner, {300, 250})) << "the border is inside";
    EXPECT_TRUE(g_NodeCliped(*inner, {301, 200}));
    EXPECT_TRUE(g_NodeCliped(*inner, {200, 149}));
    EXPECT_FALSE(g_NodeCliped(*view, {0, 0})) << "only ancestors count";

    const auto below = area("below"), hidden = make<Area>("hidden", told);
    inner->add(hidden);
    below->setZ(-1);
    driver.step();
    EXPECT_EQ(press(), Heard{"below began"}) << "whatever the widget itself would say";
    hidden->setTouchIntercept(false);
    EXPECT_EQ(press(), (Heard{"hidden began", "below began"})) << "it may watch all fingers";
    hidden->setTouchIntercept(true);
    EXPECT_EQ(heardFrom([&] { driver.press({200, 200}); }), Heard{"hidden began"});
    driver.release();

    view->setScale({-1, 1});
    view->setRotation(90); // 150 to 250 and 100 to 300
    EXPECT_FALSE(g_NodeCliped(*inner, {240, 290}));
    EXPECT_TRUE(g_NodeCliped(*inner, {260, 200}));
}

TEST_F(TouchManagerTest, aNewSceneLetsGoOfWhatAFingerHeld) {
    auto held = area("held");
    driver.step();
    driver.press({1, 1});
    const Weak<Area> alive = held.get();
    held->remove();
    held = nullptr;
    Touches::get().clear();
    EXPECT_EQ(heardFrom([] { ZelTouchManager::sharedTouchManager().enableDelegate(true, -1000); }),
              Heard{"held cancelled"});
    EXPECT_FALSE(alive.get());
    EXPECT_EQ(heardFrom([&] { driver.release(); }), Heard{});
}
