#include "engine/base/screen.h"
#include "tables/presentation.h"
#include "ui/ui_test.h"
#include "ui/widgets/zel_button.h"
#include "ui/widgets/zel_label_ttf.h"
#include "ui/widgets/zel_sprite_node.h"

using engine::Vec2;

namespace {

class Properties : public UITest {
protected:
    Properties() {
        writePicture("box.png", 100, 50, {255, 255, 255});
        for (const char* name : {"a", "b", "c"})
            ui().createUINodeSprite(name, "main", "box.png");
        ui().createUINodeLabel("label", "main", "text", "", 20);
        ui().createUINodeButton("button", "main", "box.png", "", "", 0);
        UIFontInfoReader::getInstance().initialFrom(Kelm::writeTable<Config::UIFont>({{{1, 0}, "text", "plain"}}));
        UIColorInfoReader::getInstance().initialFrom(Kelm::writeTable<Config::UIColor>({{1, "sea", 1, 2, 3, 256 + 4}}));
    }
    engine::Node& node(const std::string& name) { return *ui().getNode(name); }
};

TEST_F(Properties, SpeakTheUnitsOfTheScripts) {
    engine::Screen::get().contentScale = 2;
    ui().setUINodePostion("a", 10, 20);
    EXPECT_EQ(node("a").position(), Vec2(5, 10));
    EXPECT_EQ(ui().getUIPos("a", UIManager::vertical, false), 20'000);
    mainLayer->setPosition({100, 0});
    EXPECT_EQ(ui().getUIPos("a", UIManager::horizontal, true), 210'000);
    EXPECT_EQ(ui().nodePosConvertToWorldSpaceAR("a"), Vec2(105, 10));
    EXPECT_EQ(ui().getUIPos("nobody", UIManager::horizontal, true), 0);
    engine::Screen::get().contentScale = 1;

    ui().setScale("a", UIManager::vertical, 50);
    EXPECT_EQ(node("a").scale(), Vec2(1, 0.5f));
    EXPECT_EQ(ui().getControlHeightWide("a", UIManager::vertical), 25'000);
    ui().setUIWideHeight("a", UIManager::horizontal, 200'000);
    EXPECT_EQ(node("a").scale(), Vec2(2, 0.5f));
    ui().setAnchorPoint("main", 25, 75);
    EXPECT_EQ(mainLayer->anchor(), Vec2(0.25f, 0.75f));
    ui().setSkew("a", UIManager::horizontal, 30);
    EXPECT_EQ(node("a").skew(), Vec2(30, 0));
    ui().setArmatureScale("main", UIManager::horizontal, 50);
    EXPECT_EQ(mainLayer->scale(), Vec2(1)) << "not registered";
}

TEST_F(Properties, FitABox) {
    const struct {
        float limit;
        int kind;
        float scale;
    } cases[] = {{0.5f, 0, 2}, {0.5f, 1, 0.5f}, {3, 1, 2}, {0.5f, 2, 2}, {3, 2, 3}};
    for (const auto& c : cases) {
        ui().setScaleFitContentSize("a", 200, 200, c.limit, c.kind);
        EXPECT_EQ(node("a").scale(), Vec2(c.scale)) << c.kind;
    }
    ui().setScaleFitContentSize("main", 200, 200, 1, 0);
    EXPECT_EQ(mainLayer->scale(), Vec2(1)) << "it has no size";
}

TEST_F(Properties, ReachOnlyFittingKinds) {
    ui().setOpacity("a", 100);
    ui().setColor("a", 1, 2, 3);
    EXPECT_EQ(node("a").opacity(), 100);
    EXPECT_EQ(node("a").color().b, 3);
    ui().setLabelColor("label", "sea");
    EXPECT_EQ(node("label").color().g, 2);
    EXPECT_EQ(node("label").opacity(), 4) << "the low byte";
    ui().setLabelColor("label", "unknown");
    ui().setLabelColor("button", "sea");
    EXPECT_EQ(node("button").opacity(), 255);

    ui().setSpriteState("a", 2);
    ui().with<ZelSpriteNode>("a", [](ZelSpriteNode& a) { EXPECT_EQ(a.getGraySprite()->getSpriteState(), 2); });
    ui().setLabelStrokeColor("label", "sea");
    ui().with<ZelLabelTTF>("label", [](ZelLabelTTF& label) { EXPECT_EQ(label.getStrokeColor().r, 1); });
    EXPECT_FALSE(ui().with<ZelLabelTTF>("a", [](ZelLabelTTF&) {}));
}

TEST_F(Properties, ChangeTexts) {
    ui().createInputLabel("input", "main", "text", 20, 200'000, 30'000);
    ASSERT_TRUE(ui().getUIObjectIsExist("input"));
    EXPECT_EQ(node("input").size(), Vec2(200, 30));
    for (const char* name : {"label", "input"}) {
        ui().setULabelText(name, "new");
        EXPECT_EQ(ui().getLabelText(name), "new");
    }
    EXPECT_EQ(ui().getLabelText("a"), std::nullopt);
    ui().setLabelSize("label", 300'000, 40'000);
    EXPECT_EQ(ui().getLabelSize("label"), Vec2(300, 40));
    EXPECT_EQ(node("label").size(), Vec2(300, 40));
    EXPECT_EQ(ui().getLabelSize("a"), Vec2(0));
    ui().setAlignment("label", UIManager::vertical, 2);
    ui().setAlignment("label", UIManager::horizontal, 3);
    ui().with<ZelLabelTTF>("label", [](ZelLabelTTF& label) {
        EXPECT_EQ(label.style().down, engine::Align::end);
        EXPECT_EQ(label.style().across, engine::Align::middle);
    });
}

TEST_F(Properties, PutAWidgetBehindItsBrothers) {
    ui().setChildForeFront("c");
    EXPECT_EQ(mainLayer->children()[0].get(), &node("c"));
    ui().setPosZ("c", 3);
    EXPECT_EQ(ui().getNodeZ("c"), 3);
    EXPECT_EQ(mainLayer->children().back().get(), &node("c"));
}

TEST_F(Properties, ArrangeRowsAndColumns) {
    ui().createLayer("nothing", "main", "sea", 0, 0);
    ui().createLayer("box", "main", "sea", 400'000, 200'000);
    for (const char* name : {"a", "other", "b", "c"}) {
        ui().createUINodeSprite(name, "box", "box.png");
        if (std::string(name) != "other")
            ui().addUIObjectFunction(name, 7);
    }
    const struct {
        int kind, axis;
        std::array<float, 3> places;
    } cases[] = {
        {0, 0, {90, 200, 310}}, {1, 0, {50, 160, 270}}, {2, 0, {130, 240, 350}},
        {3, 1, {160, 100, 40}}, {4, 1, {175, 115, 55}}, {5, 1, {25, 85, 145}},
    };
    for (const auto& c : cases) {
        for (const char* name : {"a", "b", "c", "other"})
            node(name).setPosition({5, 5});
        ui().flowArrange("box", 7, c.kind, 10'000);
        for (int i = 0; i < 3; ++i) {
            const Vec2 place = node(std::string(1, char('a' + i))).position();
            EXPECT_FLOAT_EQ(place[c.axis], c.places[std::size_t(i)]) << "kind " << c.kind << ", child " << i;
            EXPECT_EQ(place[1 - c.axis], 5);
        }
        EXPECT_EQ(node("other").position(), Vec2(5, 5));
    }
}

}
