#include "ui/widgets/zel_button.h"

#include "engine/scratch.h"
#include "ui/widget_test.h"
#include "ui/widgets/zel_label_ttf.h"

using namespace engine;

struct ButtonTest : WidgetTest {
    Ref<ZelButton> button(Vec2 size = {100, 50}) {
        auto background = ZelScale9Sprite::create();
        background->setSpriteFrame(plain(int(size.x), int(size.y), {200, 0, 0}));
        auto made = show(make<ZelButton>(nullptr, background), {300, 300});
        const std::pair<int, const char*> events[] = {
            {ZelButton::touchDown, "down"},          {ZelButton::dragInside, "inside"},
            {ZelButton::dragOutside, "outside"},     {ZelButton::dragEnter, "enter"},
            {ZelButton::dragExit, "exit"},           {ZelButton::touchUpInside, "click"},
            {ZelButton::touchUpOutside, "released"},
        };
        for (const auto& [event, name] : events)
            made->addTarget(event, [this, name = name](ZelButton&) { told.push_back(name); });
        driver.step();
        return made;
    }
    void buttonPressed() override { ++presses; }
    void touchUpInsideLongTime(Node&) override { told.push_back("long"); }
    std::vector<std::string> heard() { return std::exchange(told, {}); }

    using Heard = std::vector<std::string>;
    int presses = 0;
};

TEST_F(ButtonTest, tellsOfTouches) {
    const auto made = button();
    driver.press({300, 300});
    driver.drag({310, 300});
    driver.drag({400, 300});
    driver.drag({410, 300});
    driver.drag({300, 300});
    driver.release();
    EXPECT_EQ(heard(), (Heard{"down", "inside", "exit", "outside", "enter", "click"}));
    EXPECT_EQ(presses, 1);

    driver.press({300, 300});
    driver.drag({400, 300});
    driver.release();
    EXPECT_EQ(heard(), (Heard{"down", "exit", "released"}));

    driver.press({349, 300});
    driver.step(0.05f, 3);
    driver.release();
    EXPECT_EQ(heard(), (Heard{"down", "click"})) << "on the rim, which the press draws in";

    driver.press({300, 300});
    made->setCancelCurrentTouch();
    driver.release();
    EXPECT_EQ(heard(), Heard{"down"});

    driver.press({300, 300});
    driver.cancel();
    driver.step(0.5f, 4);
    EXPECT_EQ(heard(), Heard{"down"});
    EXPECT_FALSE(made->isHighlighted());

    made->setMoveNotProcessRelease();
    driver.press({300, 300});
    driver.drag({325, 300});
    driver.release();
    EXPECT_EQ(heard(), (Heard{"down", "inside"}));

    driver.press({300, 300});
    driver.drag({400, 300});
    driver.release();
    EXPECT_EQ(heard(), (Heard{"down", "exit", "released"}));

    made->setEnabled(false);
    driver.tap({300, 300});
    made->setEnabled(true);
    made->parent()->setVisible(false);
    driver.tap({300, 300});
    EXPECT_EQ(heard(), Heard{});
}

TEST_F(ButtonTest, longTouch) {
    const auto made = button();
    driver.press({300, 300});
    driver.step(0.25f, 4);
    EXPECT_EQ(heard(), Heard{"down"});
    driver.step(0.25f, 8);
    driver.release();
    EXPECT_EQ(heard(), Heard{"long"}) << "one, and no click";

    made->setCancelTouchWhenLongTouch(false);
    made->setTouchHoldCallbackInterval(0.5f);
    driver.press({300, 300});
    driver.step(0.25f, 9); // after 1.25, 1.75 and 2.25 seconds
    EXPECT_EQ(made->getTouchHoldCount(), 3);
    driver.release();
    EXPECT_EQ(heard(), (Heard{"down", "long", "long", "long", "click"}));

    made->setTouchHoldCallbackInterval(0.35f);
    driver.press({300, 300});
    driver.step(0.3f, 8);
    EXPECT_EQ(made->getTouchHoldCount(), 4) << "what one frame has too much counts for the next call";
    driver.release();
    heard();

    driver.press({300, 300});
    driver.drag({325, 300});
    driver.drag({300, 300});
    driver.step(0.25f, 8);
    driver.release();
    EXPECT_EQ(heard(), (Heard{"down", "inside", "inside", "click"})) << "a moved touch is never long";
}

TEST_F(ButtonTest, touchedArea) {
    const auto made = button();
    struct {
        const char* reason;
        Vec2 from;
        bool diamond, allowance, inside;
    } const cases[] = {
        {"on the border", {50, 25}, false, false, true},        {"beyond it", {51, 0}, false, false, false},
        {"within the allowance", {59, 0}, false, true, true},   {"in the diamond", {40, 5}, true, false, true},
        {"beside the diamond", {40, 5.1f}, true, false, false},
    };
    made->setSuspendDragRange(10, 0);
    for (const auto& c : cases) {
        made->setDiamond(c.diamond);
        EXPECT_EQ(made->bInside(Vec2(300) + c.from, c.allowance), c.inside) << c.reason;
        made->setAnchor({0, 1}); // the place of the anchor doesn't matter
        made->setPosition({250, 325});
        EXPECT_EQ(made->bInside(Vec2(300) + c.from, c.allowance), c.inside) << c.reason;
        made->setAnchor(Vec2(0.5f));
        made->setPosition({300, 300});
    }
    made->setDiamond(false);
    made->parent()->setScale({2, 2});
    EXPECT_TRUE(made->bInside({699, 649}, false));
    made->setDiamond(true);
    made->setSize({0, 50});
    EXPECT_FALSE(made->bInside({600, 600}, false)) << "a diamond without width";
}

TEST_F(ButtonTest, shrinksAboutItsMiddleWhilePressed) {
    const auto made = button();
    made->setAnchor(Vec2(0));
    made->setPosition({250, 275});
    made->setScale({2, 2}); // 250 to 450, 275 to 375
    driver.press({350, 325});
    driver.step(0.05f, 3);
    expectNear(driver.pixel(350, 325), {255, 102, 102}); // highlighted
    expectNear(driver.pixel(262, 325), {255, 102, 102});
    expectNear(driver.pixel(438, 325), {255, 102, 102});
    expectNear(driver.pixel(258, 325), {0, 0, 0});
    expectNear(driver.pixel(442, 325), {0, 0, 0});
    EXPECT_EQ(made->position(), Vec2(250, 275));
    EXPECT_EQ(made->scale(), Vec2(2, 2));
    driver.release();
    driver.step(0.05f, 3);
    expectNear(driver.pixel(251, 276), {200, 0, 0});
    expectNear(driver.pixel(448, 373), {200, 0, 0});
}

TEST_F(ButtonTest, pictures) {
    const Scratch scratch;
    Image green{30, 20, {}};
    for (int i = 0; i < 600; ++i)
        green.rgba.insert(green.rgba.end(), {0, 255, 0, 255});
    const std::string file = scratch.write("green.png", "");
    ASSERT_TRUE(green.savePng(file));

    const auto made = show(ZelButton::create(file, "W", "", 60), {100, 100});
    EXPECT_GT(made->size().y, 20) << "as large as its title";
    EXPECT_EQ(made->getTitle()->getStrokeSize(), 1);
    const auto plainButton = show(ZelButton::create(file), {300, 300});
    EXPECT_EQ(plainButton->size(), Vec2(30, 20));

    auto extra = ZelScale9Sprite::create();
    extra->setSpriteFrame(plain(10, 10, {0, 0, 255}));
    plainButton->addExtreaBackgroundSprite(extra, 50, 0);
    driver.step();
    expectNear(driver.pixel(300, 300), {0, 255, 0});
    expectNear(driver.pixel(350, 300), {0, 0, 255});
    plainButton->setEnabled(false);
    driver.step();
    expectNear(driver.pixel(300, 300), {150, 150, 150}); // 0.587 * 255
    plainButton->setEnabled(true);
    plainButton->setOpacity(128);
    driver.step();
    expectNear(driver.pixel(300, 300), {0, 128, 0});
    expectNear(driver.pixel(350, 300), {0, 0, 128});
    plainButton->changeSpriteFrame(plain(60, 60, {255, 255, 255}));
    EXPECT_EQ(plainButton->size(), Vec2(60, 60));

    EXPECT_FALSE(ZelButton::create("lost.png", "title", "", 20));
    EXPECT_TRUE(driver.window().messages.empty());
    EXPECT_FALSE(ZelButton::create("lost.png"));
    ASSERT_EQ(driver.window().messages.size(), 1u);
    EXPECT_EQ(driver.window().messages[0].text, "Invalid button background: lost.png");
    EXPECT_TRUE(ZelButton::createWithSpriteFrame("lost.png")) << "with an empty background";
}

TEST_F(ButtonTest, targetMayRemoveWhatTheButtonStandsOn) {
    auto owner = make<Node>();
    Stage::get().scene()->add(owner);
    auto made = button();
    owner->add(made);
    driver.step();
    made->addTarget(ZelButton::touchUpInside, [&](ZelButton& sender) {
        sender.parent()->remove();
        owner = nullptr;
    });
    made->addTarget(ZelButton::touchUpInside, [&](ZelButton&) { told.push_back("second"); });
    const Weak<ZelButton> alive = made.get();
    made = nullptr;
    driver.tap({300, 300});
    EXPECT_EQ(heard(), (Heard{"down", "click", "second"}));
    EXPECT_FALSE(alive.get());
}
