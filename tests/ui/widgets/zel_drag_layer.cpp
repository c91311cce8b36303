#include "ui/widgets/zel_drag_layer.h"

#include "engine/pictures/sprite.h"
#include "ui/widget_test.h"

using namespace engine;

struct LayerTest : WidgetTest {
    static std::string name(Vec2 p) { return std::to_string(int(p.x)) + "," + std::to_string(int(p.y)); }
    void setDragUINode(const Node* picture) override { told.push_back(picture ? "dragged" : "nothing"); }
    void delNode(Node*, bool) override { told.push_back("forgotten"); }
    void dragMove(Vec2 previous, Vec2 current) override { told.push_back(name(previous) + " to " + name(current)); }
    void dragMoveEnd(Vec2 location) override { told.push_back("dropped " + name(location)); }
    using Told = std::vector<std::string>;
};

TEST_F(LayerTest, pictureFollowsTheFinger) {
    const auto layer = show(ZelDragLayer::create(), {0, 0});
    driver.step();
    driver.press({200, 100});

    const auto first = make<Sprite>(), second = make<Sprite>();
    second->setFrame(plain(40, 20, {255, 0, 0}));
    second->setAnchor({0, 1});
    layer->add(first);
    layer->add(second);
    EXPECT_EQ(told, (Told{"dragged", "forgotten", "dragged"}));
    EXPECT_EQ(layer->children().size(), 1u);
    EXPECT_EQ(second->position(), Vec2(180, 110)); // its middle under the finger
    driver.step();
    expectNear(driver.pixel(200, 100), {255, 0, 0});

    told.clear();
    driver.drag({230, 110});
    EXPECT_EQ(second->position(), Vec2(210, 120));
    second->setVisible(false);
    driver.drag({240, 110});
    EXPECT_EQ(second->position(), Vec2(220, 120));
    second->setVisible(true);
    driver.cancel();
    EXPECT_FALSE(second->visible());
    EXPECT_EQ(told, (Told{"200,100 to 230,110", "dropped 240,110"}));
}

TEST_F(LayerTest, onlyTheFingerThatBeganTheDragMovesAndEndsIt) {
    const auto layer = show(ZelDragLayer::create(), {0, 0});
    driver.step();
    const int resting = 1, dragging = 2, late = 3;
    driver.press({50, 50}, resting);
    driver.press({190, 100}, dragging);
    driver.drag({51, 50}, resting);
    driver.drag({200, 100}, dragging);

    const auto card = make<Sprite>();
    layer->add(card);
    EXPECT_EQ(card->position(), Vec2(200, 100));
    told.clear();
    driver.press({600, 400}, late);
    driver.drag({610, 400}, late);
    driver.drag({60, 50}, resting);
    driver.release(late);
    EXPECT_EQ(card->position(), Vec2(200, 100));
    driver.drag({230, 110}, dragging);
    EXPECT_EQ(card->position(), Vec2(230, 110));
    EXPECT_EQ(told, Told{"200,100 to 230,110"});

    driver.release(dragging);
    EXPECT_FALSE(card->visible());
    driver.drag({70, 50}, resting);
    layer->add(card);
    EXPECT_EQ(card->position(), Vec2(70, 50)) << "the one that is left may begin the next";
    driver.release(resting);

    driver.press({200, 100}, dragging);
    driver.press({600, 400}, late);
    driver.drag({210, 100}, dragging);
    layer->add(card);
    EXPECT_EQ(card->position(), Vec2(210, 100)) << "the last that came only rests";
}

TEST_F(LayerTest, aPictureThatComesTooLateForItsFingerIsDroppedThere) {
    const auto layer = show(ZelDragLayer::create(), {0, 0});
    driver.step();
    driver.press({200, 100});
    driver.release();
    told.clear();
    const auto card = make<Sprite>();
    layer->add(card);
    EXPECT_FALSE(card->visible());
    EXPECT_EQ(told, (Told{"dragged", "dropped 200,100"}));
    const auto next = make<Sprite>();
    layer->add(next);
    EXPECT_TRUE(next->visible()) << "it has dropped one already";

    driver.step();
    const auto shownByAScript = make<Sprite>();
    layer->add(shownByAScript);
    EXPECT_TRUE(shownByAScript->visible()) << "nobody has just touched anything";
    told.clear();
    driver.press({300, 100}, 1);
    driver.drag({310, 100}, 1);
    driver.release(1);
    EXPECT_EQ(shownByAScript->position(), Vec2(210, 100));
    EXPECT_EQ(told, (Told{"300,100 to 310,100", "dropped 310,100"}));
}

TEST_F(LayerTest, aSecondPictureHangsUnderTheSecondFinger) {
    const auto layer = show(ZelDragLayer::create(), {0, 0});
    driver.step();
    driver.press({100, 100}, 1);
    layer->add(make<Sprite>());
    driver.step();
    driver.press({500, 300}, 2);
    driver.drag({105, 100}, 1);
    const auto second = make<Sprite>();
    layer->add(second);
    EXPECT_EQ(second->position(), Vec2(500, 300));
    driver.drag({110, 100}, 1);
    driver.release(1);
    EXPECT_EQ(second->position(), Vec2(500, 300));
    EXPECT_TRUE(second->visible());
    driver.drag({510, 300}, 2);
    EXPECT_EQ(second->position(), Vec2(510, 300));
    driver.release(2);
    EXPECT_FALSE(second->visible());

    driver.press({200, 100}, 1);
    driver.press({500, 300}, 2);
    driver.release(2);
    driver.step();
    const auto late = make<Sprite>();
    layer->add(late);
    EXPECT_EQ(late->position(), Vec2(200, 100)) << "only the first finger is still there";
    driver.drag({210, 100}, 1);
    EXPECT_EQ(late->position(), Vec2(210, 100));

    driver.press({500, 300}, 2);
    driver.step();
    driver.release(2);
    layer->add(late);
    EXPECT_EQ(late->position(), Vec2(210, 100)) << "the second has just left";
}

TEST_F(LayerTest, colorLayerLiesAroundItsAnchor) {
    const auto layer = show(ZelLayerColor::create({255, 0, 0, 128}, 100, 100), {200, 200});
    driver.step();
    EXPECT_EQ(layer->opacity(), 128);
    expectNear(driver.pixel(151, 151), {128, 0, 0});
    expectNear(driver.pixel(248, 248), {128, 0, 0});
    expectNear(driver.pixel(252, 200), {0, 0, 0});

    const auto takes = [&](Vec2 world) { return layer->touchBegan({0, world, {}}); };
    EXPECT_TRUE(takes({160, 240}));
    EXPECT_FALSE(takes({260, 200}));
    layer->setAnchor({0, 0});
    EXPECT_TRUE(takes({260, 200}));
    EXPECT_FALSE(takes({160, 240}));
    layer->parent()->setVisible(false);
    EXPECT_FALSE(takes({260, 200}));
    EXPECT_FALSE(layer->isTouchEnabled());
}
