#include "script/timers/wob_timer_set.h"
#include "ui/ui_test.h"

#include <algorithm>

using engine::Node;
using engine::Ref;
using Names = std::vector<std::string>;

namespace {

class Registry : public UITest {
protected:
    Node* add(const std::string& name, const std::string& parent) {
        const UINodeInfo* info = ui().createNewUINode(engine::make<Node>(), name, parent, UINodeType::sprite);
        return info ? info->node.get() : nullptr;
    }
    void clearCity() override { ++cityClears; }

    int cityClears = 0;
};

TEST_F(Registry, ANameDenotesItsNewestWidget) {
    const Ref<Node> first(add("a", "main"));
    add("b", "a");
    const Node* second = add("a", "main");
    EXPECT_EQ(ui().getNode("a"), second);
    EXPECT_EQ(first->parent(), nullptr);
    EXPECT_FALSE(ui().getUIObjectIsExist("b"));
    EXPECT_EQ(mainLayer->children().size(), 1u);

    EXPECT_EQ(add("a", "nowhere"), nullptr);
    EXPECT_EQ(ui().getNode("a"), second) << "nothing takes its place";
    add("b", "a");
    EXPECT_EQ(add("a", "b"), nullptr) << "its parent stood on the old one";
    EXPECT_FALSE(ui().getUIObjectIsExist("a"));
}

TEST_F(Registry, ALostWidgetIsUnknown) {
    add("a", "main")->remove();
    EXPECT_EQ(ui().getNodeInfoFromName("a"), nullptr);
    ui().setVisible("a", false);
    EXPECT_EQ(ui().getNodeAllChildren("main", false), Names());

    WobTimer_Set& timers = WobTimer_Set::getInstance();
    timers.StartOneTimer("timer", false, 1000);
    timers.Tick(0);
    add("a", "main");
    ui().bindTimerToUINode("timer", "a");
    ui().update(0);
    timers.Tick(0);
    EXPECT_TRUE(timers.TimeIsExist("timer"));
    mainLayer->clear();
    ui().update(0);
    timers.Tick(0);
    EXPECT_FALSE(timers.TimeIsExist("timer"));
}

TEST_F(Registry, RemovesWholeSubtrees) {
    add("a", "main");
    add("b", "a");
    ui().getNode("b")->add(engine::make<Node>());
    ui().createNewUINode(engine::make<Node>(), "city", "b", UINodeType::cityView);
    EXPECT_EQ(ui().getNodeAllChildren("main", true), (Names{"a", "b", "city"}));

    WobTimer_Set& timers = WobTimer_Set::getInstance();
    timers.StartOneTimer("timer", false, 1000);
    timers.StartOneTimer("stray", false, 1000);
    timers.Tick(0);
    ui().bindTimerToUINode("timer", "b");
    ui().bindTimerToUINode("stray", "nobody");
    timers.Tick(0);
    EXPECT_TRUE(timers.TimeIsExist("timer"));
    EXPECT_FALSE(timers.TimeIsExist("stray"));

    ui().removeUINode("a", false);
    timers.Tick(0);
    EXPECT_EQ(ui().getNodeAllChildren("main", true), Names{"a"});
    EXPECT_TRUE(ui().getNode("a")->children().empty());
    EXPECT_FALSE(timers.TimeIsExist("timer"));
    EXPECT_EQ(cityClears, 1);

    ui().removeUINode("main", true);
    EXPECT_FALSE(ui().getUIObjectIsExist("a"));
    EXPECT_TRUE(mainLayer->children().empty());
    EXPECT_NE(mainLayer->parent(), nullptr) << "a root layer stays";
}

TEST_F(Registry, MovesAWidgetToAnotherParent) {
    for (const char* name : {"a", "b", "c"})
        add(name, "main");
    ASSERT_TRUE(ui().refatherUINode("a", "b"));
    ASSERT_TRUE(ui().refatherUINode("b", "c"));
    EXPECT_FALSE(ui().refatherUINode("c", "a")) << "it would hang below itself";
    EXPECT_FALSE(ui().refatherUINode("c", "main")) << "root layers aren't registered";
    EXPECT_EQ(ui().getNodeAllChildren("main", true), (Names{"c", "b", "a"}));
    EXPECT_EQ(ui().getNodeAllChildren("c", false), Names{"b"});
    EXPECT_EQ(ui().getUIObjectFather("a"), "b");
}

TEST_F(Registry, TakesInForeignNodes) {
    const auto node = engine::make<Node>();
    loadingLayer->add(node);
    EXPECT_EQ(ui().registerUINodeToParent("a", "main", node, UINodeType::ground), nullptr) << "has another parent";
    ASSERT_NE(ui().registerUINodeToParent("a", "loading", node, UINodeType::ground), nullptr);
    EXPECT_EQ(ui().registerUINodeToParent("b", "loading", node, UINodeType::ground), nullptr) << "has a name";
    EXPECT_EQ(loadingLayer->children().size(), 1u);
}

TEST_F(Registry, HandsPrioritiesDown) {
    add("a", "main");
    ui().setButtonAnswerPriority("a", 5);
    add("b", "a");
    ui().addAnswerPriority("b", -7);
    add("c", "b");
    EXPECT_EQ(ui().getNodeInfoFromName("c")->answerPriority, -2);
}

TEST_F(Registry, KeepsPointListsForOneUse) {
    EXPECT_EQ(ui().createPoint2DIndex({{1, 2}}), 1);
    EXPECT_EQ(ui().createPoint2DIndex({{3, 4}, {5, 6}}), 2);
    EXPECT_EQ(ui().getPoint2DByIndex(2).size(), 2u);
    EXPECT_EQ(ui().getPoint2DByIndex(2).size(), 0u);
    EXPECT_EQ(ui().getPoint2DByIndex(1).front(), engine::Vec2(1, 2));

    for (int i = 0; i <= 100'000; ++i)
        ui().createPoint2DIndex({{1, 2}});
    EXPECT_TRUE(ui().getPoint2DByIndex(3).empty()) << "the oldest of those that nobody takes";
    EXPECT_FALSE(ui().getPoint2DByIndex(4).empty());
    EXPECT_EQ(ui().getOnlyStr(), "progress_onlystr_0");
    EXPECT_EQ(ui().getOnlyStr(), "progress_onlystr_1");
}

TEST_F(Registry, NoTreeGrowsWithoutEnd) {
    const auto chain = [&](const std::string& name, int length) {
        int made = 0;
        while (made < length && add(name + std::to_string(made + 1), made ? name + std::to_string(made) : "main"))
            ++made;
        return made;
    };
    EXPECT_EQ(chain("a", 30'000), 498) << "500 with the scene and its layer";
    ASSERT_EQ(chain("b", 100), 100);
    EXPECT_FALSE(ui().refatherUINode("b1", "a399"));
    EXPECT_TRUE(ui().refatherUINode("b1", "a398"));
}

}
