#include "scriptapi/game_script.h"
#include "tables/presentation.h"
#include "ui/widgets/zel_button.h"
#include "ui/widgets/zel_drag_layer.h"
#include "ui/widgets/zel_label_ttf.h"
#include "ui/widgets/zel_sprite_node.h"

namespace {

class Interface : public GameScript {
protected:
    Interface() {
        writePicture("box.png", 100, 50, {255, 255, 255});
        writePicture("ui/other.png", 20, 10, {255, 255, 255});
        UIStyleInfoReader::getInstance().initialFrom(
            Kelm::writeTable<Config::UIStyle>({{{1, 0}, "other", "other.png", "", 1'000'000, 0}}));
        UIFontInfoReader::getInstance().initialFrom(Kelm::writeTable<Config::UIFont>({{{1, 0}, "text", "plain"}}));
        UIColorInfoReader::getInstance().initialFrom(
            Kelm::writeTable<Config::UIColor>({{1, "red", 255, 0, 0, 255}, {2, "blue", 0, 0, 255, 255}}));
    }
};

TEST_F(Interface, CommandsChangeTheirWidgetsLater) {
    handle(R"(CreateUINodeSprite(0, "sprite", "main", "box.png")
              SetPosZ(0, "sprite", 3)
              early = GetUIObjectIsExist("sprite")
              SetVisible(2000, "sprite", false))");
    EXPECT_EQ(value("early"), "false");
    EXPECT_EQ(value("GetNodeZ('sprite')"), "3") << "one command sees what the one before it made";
    EXPECT_EQ(value("GetUIObjectIsVisiable('sprite')"), "true");
    queue().update(clock += 1.1);
    EXPECT_EQ(value("GetUIObjectIsVisiable('sprite')"), "false");

    run("CreateUINodeSprite(0, 'lost', 'main', 'box.png')");
    queue().update(clock += 1);
    EXPECT_EQ(value("GetUIObjectIsExist('lost')"), "false") << "nobody handles an event";
}

TEST_F(Interface, EveryKindOfCommandReachesItsWidget) {
    handle(R"(CreateUINodeSprite(0, "sprite", "main", "box.png")
              CreateUINodeButton(0, "button", "main", "box.png", "", "", 0)
              CreateUINodeLabelByConfig(0, "label", "main", "text", "text", 20, false)
              CreateInputLabel(0, "input", "main", "text", 20, 100000, 30000)
              CreateLayer(0, "layer", "main", "red", 200000, 100000)
              CreateUINodeSprite(0, "", "main", "box.png"))");
    const struct {
        const char *command, *expression, *expected;
    } cases[] = {
        {"SetUINodePos(0, 'sprite', 480500, 320000)", "GetUIPos('sprite', 0, false)", "480500"},
        {"SetScale(0, 'sprite', 7, 50)", "GetControlHeightWide('sprite', 1)", "25000"},
        {"SetScaleFitContentSize(0, 'sprite', 50000, 50000)", "GetControlHeightWide('sprite', 0)", "50000"},
        {"SetScaleFitContentSizeWithType(0, 'sprite', 50000, 50000, 80, 2)", "GetControlHeightWide('sprite', 0)",
         "80000"},
        {"SetUIWideHeight(0, 'sprite', 0, 30000)", "GetControlHeightWide('sprite', 0)", "24000"},
        {"SetLabelText(0, 'label', 'new')", "GetLabelText('label')", "new"},
        {"SetLabelSize(0, 'label', 70000, 30000)", "GetLabelWidth('label')", "70000"},
        {"SetInputLabelLimit(0, 'input', 2) SetLabelText(0, 'input', 'abcd')", "GetLabelText('input')", "ab"},
        {"SetUIObjectFunction(0, 'sprite', {5, 2})", "table.concat(GetUIFunction('sprite'), ',')", "2,5"},
        {"ReduceUIFunction(0, 'sprite', 5)", "GetIsHasUIFunction('sprite', 5)", "false"},
        {"SetUINodeCustomData(0, 'sprite', {'a\\0b'})", "#GetUINodeCustomData('sprite')[1]", "3"},
        {"SetUINodeStringCustomData(0, 'sprite', 'key', 'x')", "GetUINodeStringCustomData('sprite', 'key')", "x"},
        {"RefatherUINode(0, 'button', 'sprite')", "GetUIObjectFather('button')", "sprite"},
        {"SetButtonAnswerPriority(0, 'button', 5) AddAnswerPriority(0, 'button', 10)",
         "table.concat(GetNodeAllChildren('sprite', false), ',')", "button"},
        {"RemoveUINode(0, 'sprite', false)", "GetUIObjectIsExist('button')", "false"},
        {"RemoveUINode(0, 'sprite', true)", "GetUIObjectIsExist('sprite')", "false"},
    };
    for (const auto& [command, expression, expected] : cases) {
        handle(command);
        EXPECT_EQ(value(expression), expected) << command;
    }
    EXPECT_EQ(value("GetUIObjectIsExist('')"), "false");
    EXPECT_EQ(value("GetPictureWideHeight('other', 1)"), "10000");

    EXPECT_EQ(value("CheckUINodeStringHasCustomData('label', 'none')"), "false");
    trace.clear();
    EXPECT_EQ(value("GetUINodeStringCustomData('label', 'none')"), "");
    EXPECT_EQ(trace, std::vector<std::string>{"label has not custom data, key = none"});
}

TEST_F(Interface, AnAdditiveTagReachesOnlyTheSpriteThatIsMadeOfIt) {
    UIStyleInfoReader::getInstance().initialFrom(
        Kelm::writeTable<Config::UIStyle>({{{1, 0}, "glow", "other.png", "", 1'000'000, 1}}));
    const auto adds = [&] {
        return dynamic_cast<ZelSpriteNode&>(*ui().getNode("sprite")).getGraySprite()->blend.dst == engine::Factor::one;
    };
    handle(R"(CreateUINodeSprite(0, "sprite", "main", "box.png")
              CreateUINodeSpriteByResourceTag(0, "sprite", "nowhere", "glow"))");
    EXPECT_FALSE(adds());
    handle("CreateUINodeSpriteByResourceTag(0, 'sprite', 'main', 'glow')");
    EXPECT_TRUE(adds());
}

TEST_F(Interface, TheLargestFontSizeIsTheLargestFont) {
    handle(R"(CreateUINodeLabel(0, "largest", "main", "i", "plain", 1000)
              CreateUINodeLabel(0, "a", "main", "i", "plain", 2147483647)
              CreateUINodeLabelByConfig(0, "b", "main", "i", "text", 2147483647, true)
              CreateUINodeButton(0, "c", "main", "box.png", "i", "plain", 2147483647)
              CreateUINodeButtonByResourceTag(0, "d", "main", "other", "i", "text", 2147483647)
              CreateInputLabel(0, "e", "main", "text", 2147483647, 100000, 30000))");
    driver.step();
    for (const std::string name : {"a", "b"})
        EXPECT_EQ(value("GetLabelHeight('" + name + "')"), value("GetLabelHeight('largest')"));
    for (const char* name : {"a", "b", "c", "d", "e"})
        EXPECT_TRUE(ui().getNode(name)) << name;
}

TEST_F(Interface, SetLayerTouchLeavesBuildingsAlone) {
    const auto layer = ZelLayerColor::create({}, 10, 10), building = ZelLayerColor::create({}, 10, 10);
    ui().createNewUINode(layer, "layer", "main", UINodeType::layer);
    ui().createNewUINode(building, "building", "main", UINodeType::cityBuilding);
    layer->setTouchEnabled(true);
    building->setTouchEnabled(true);
    handle("SetLayerTouch(0, 'layer', false) SetLayerTouch(0, 'building', false)");
    EXPECT_FALSE(layer->isTouchEnabled());
    EXPECT_TRUE(building->isTouchEnabled());
}

// What no query tells.
TEST_F(Interface, SizesOfOutlinesAndTouchedAreas) {
    run("SetLabelDefaultStrokeMode(500, 1000)");
    handle(R"(CreateUINodeLabel(0, "label", "main", "text", "plain", 20)
              CreateUINodeButton(0, "button", "main", "box.png", "", "", 0)
              SetButtonSuspendDragRange(0, "button", 20000, 0))");
    const auto outline = [&] {
        float size = 0;
        ui().with<ZelLabelTTF>("label", [&](ZelLabelTTF& label) { size = label.getStrokeSize(); });
        return size;
    };
    EXPECT_FLOAT_EQ(outline(), 2.5f);
    handle("SetLabelStrokeSize(0, 'label', 2999)");
    EXPECT_EQ(outline(), 2) << "whole points only";
    ui().with<ZelButton>("button", [](ZelButton& button) {
        EXPECT_TRUE(button.bInside({69, 0}, true));
        EXPECT_FALSE(button.bInside({0, 26}, true));
    });
}

TEST_F(Interface, ButtonsTakeTheirRulesFromScripts) {
    handle(R"(CreateUINodeButton(0, "button", "main", "box.png", "", "", 0)
              SetUINodePos(0, "button", 200000, 200000)
              SetUINodeEventId(0, "button", 0, 77)
              clicks = 0
              listen("UIObjectMouseEvent", {77}, function()
                  clicks = clicks + 1
                  name = GetCurCustomMouseUINode()
              end))");
    ZelTouchManager::sharedTouchManager().enableDelegate(true, -1000);
    driver.step();
    const auto click = [&] {
        driver.press({200, 200});
        driver.drag({205, 200});
        driver.release();
        return value("clicks");
    };
    EXPECT_EQ(click(), "1");
    EXPECT_EQ(value("name"), "button");
    handle("SetUIObjectTouchEnable(0, 'button', false)");
    EXPECT_EQ(click(), "1");
    handle("SetUIObjectTouchEnable(0, 'button', true) SetButtonMoveNotProcessRelease(0, 'button')");
    EXPECT_EQ(click(), "1") << "the finger moved";
}

TEST_F(Interface, CustomEventsCarryWhatWasSetAtTheCall) {
    run(R"(listen("EvUICustomMessage", {7}, function()
               got = GetUICustomEventData()[1] .. GetMessageParam("p")
               CreateDrawNode(0, "drawn", "main")
           end)
           listen("EvUICustomMessage", {8}, function()
               SetMessageParam("p", "1")
               SendMessageForUIDelay(500, 7, {"list"})
               SetMessageParam("p", "2")
           end))");
    run("SendMessageToUI(7, {'now'})");
    EXPECT_EQ(value("got"), "now");
    queue().update(clock);
    EXPECT_EQ(value("GetUIObjectIsExist('drawn')"), "true") << "the event opened a task group";

    run("SendMessageToUI(8, {})");
    queue().update(clock);
    queue().update(clock += 0.6);
    EXPECT_EQ(value("got"), "list1");
}

}
