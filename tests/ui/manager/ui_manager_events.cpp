#include "framework/bytes/blob.h"
#include "ui/input/zel_touch_manager.h"
#include "ui/ui_test.h"
#include "ui/widgets/zel_button.h"

namespace {

class Events : public UITest {
protected:
    Events() {
        ZelTouchManager::sharedTouchManager().enableDelegate(true, -1000);
        writePicture("button.png", 100, 50, {255, 255, 255});
    }

    // A button of 100 x 50 around the point, whose event type t goes out as id + t.
    void addButton(const std::string& name, float x, float y, int id) {
        ui().createUINodeButton(name, "main", "button.png", "", "", 0);
        ui().setUINodePostion(name, x, y);
        for (int type = touchUpInside; type <= editingEnded; ++type)
            ui().setUINodeEventId(name, type, id + type);
    }
    std::string heard(VeskSpace& space) {
        const std::string text = value(space, "heard");
        space.runBuf("heard = ''");
        return text;
    }
};

constexpr const char* hearAllButtonEvents =
    "for id = 10, 49 do hear('UIObjectMouseEvent', id) end hear('EvButtonClicked')";

TEST_F(Events, ATapReachesTheScripts) {
    VeskSpace& space = runScript(hearAllButtonEvents);
    addButton("a", 100, 100, 10);
    driver.step();
    driver.tap({100, 100});
    EXPECT_EQ(heard(space), "UIObjectMouseEvent(11) EvButtonClicked() UIObjectMouseEvent(10) ");
    EXPECT_EQ(ui().getCurCustomMouseUINode(), "a");
    EXPECT_EQ(ui().currentTouchPosition, engine::Vec2(100, 100));

    ui().forbitControlEvent("a", touchUpInside, true);
    driver.press({100, 100});
    driver.drag({300, 100});
    driver.release();
    EXPECT_EQ(heard(space), "UIObjectMouseEvent(11) EvButtonClicked() UIObjectMouseEvent(16) ");
    driver.tap({100, 100});
    EXPECT_EQ(heard(space), "UIObjectMouseEvent(11) EvButtonClicked() ");
    driver.press({100, 100});
    driver.step(0.3f, 5);
    driver.release();
    EXPECT_EQ(heard(space), "UIObjectMouseEvent(11) EvButtonClicked() UIObjectMouseEvent(17) ") << "a long touch";
}

TEST_F(Events, AClickStartsItsDelay) {
    VeskSpace& space = runScript(hearAllButtonEvents);
    addButton("a", 100, 100, 10);
    ui().setButtonClickDelay("a", 1000);
    ui().processUIObjectCustomEvent("a", touchDown);
    ui().processUIObjectCustomEvent("a", touchUpInside);
    ui().update(0.25f);
    trace.clear();
    ui().processUIObjectCustomEvent("a", touchDown);
    EXPECT_EQ(heard(space), "UIObjectMouseEvent(11) UIObjectMouseEvent(10) ");
    EXPECT_EQ(trace, (std::vector<std::string>{"processUIKeyEvent a   1   ",
                                               "processUIKeyEvent a   1   stop fDelayTime=1 fCurDelayTime=0.75"}));
    ui().update(0.75f);
    ui().processUIObjectCustomEvent("a", touchUpInside);
    EXPECT_EQ(heard(space), "UIObjectMouseEvent(10) ");
}

TEST_F(Events, ADragTellsTheConnectedButtons) {
    VeskSpace& space = runScript(hearAllButtonEvents);
    addButton("a", 100, 100, 10);
    addButton("b", 120, 100, 20); // overlaps the first
    addButton("c", 300, 100, 30);
    addButton("other", 100, 100, 40);
    for (const char* name : {"a", "b", "c"})
        ui().addUIObjectFunction(name, 7);
    const auto drag = [&](float from, float to) {
        ui().dragMove({from, 100}, {to, 100});
        return heard(space);
    };
    const auto isLit = [](const char* name) {
        int state = 0;
        ui().with<ZelButton>(name, [&](const ZelButton& button) {
            state = dynamic_cast<const ZelScale9Sprite&>(*button.children().front()).getSpriteState();
        });
        return state == 2;
    };
    EXPECT_EQ(drag(0, 100), "") << "nothing is being dragged";
    ui().setDragConnectionUIFunction(7);
    ui().setDragUINode(ui().getNode("c"));
    EXPECT_EQ(drag(0, 100), "UIObjectMouseEvent(12) UIObjectMouseEvent(22) ");
    EXPECT_TRUE(isLit("a") && !isLit("b")) << "one lights up";
    EXPECT_EQ(drag(100, 160), "UIObjectMouseEvent(13) ");
    ui().dragMoveEnd({160, 100});
    EXPECT_EQ(heard(space), "UIObjectMouseEvent(24) ");
    EXPECT_EQ(ui().getDragUINode(), "");
    ui().setDragUINode(ui().getNode("c"));
    ui().dragMoveEnd({160, 100});
    EXPECT_EQ(heard(space), "");
}

TEST_F(Events, EachRunsInATaskGroupOfItsName) {
    VeskSpace& space = runScript(R"(
        hear('EvUICustomMessage', 7) hear('EvTimerMatureByEventId', 7) hear('EvExternSignal', 1)
        hear('EvCoolDownUpdate', 7) hear('EvNoviceStepBegin', 7) hear('EvNoviceStepFinish', 7)
        hear('UIObjectMouseEvent', 7) hear('EvButtonClicked'))");
    addButton("a", 100, 100, -1); // movieDistanceReached: 7
    const struct {
        const char *group, *event;
        std::function<void()> raise;
    } cases[] = {
        {"EvUICustomMessageMsg 7", "EvUICustomMessage(7) ", [] { ui().processCustomEvent(7, {}, {}); }},
        {"EvTimerMatureByEventIdMsg", "EvTimerMatureByEventId(7) ", [] { ui().triggerTimer(7, {}); }},
        {"EvExternSignalMsg", "EvExternSignal(1) ", [] { ui().triggerSystemKeyPadEvent(1); }},
        {"EvExternSignalMsg", "", [] { ui().triggerSystemKeyPadEvent(2); }},
        {"EvTimerMatureByEventIdMsg", "EvCoolDownUpdate(7) ", [] { ui().coolDownUpdate(7); }},
        {"EvNoviceStepBeginMsg", "EvNoviceStepBegin(7) ", [] { ui().beginNovice(7); }},
        {"EvNoviceStepFinishMsg", "EvNoviceStepFinish(7) ", [] { ui().finishNovice(7); }},
        {"EvUIObjectMouseMsg", "UIObjectMouseEvent(7) ", [] { ui().processProgressbarMovieDistance("a"); }},
    };
    for (const auto& c : cases) {
        driver.window().messages.clear();
        queue().createNewDelayTaskGroup("Outer", eventGroup);
        c.raise();
        queue().endDelayTaskGroup();
        EXPECT_EQ(heard(space), c.event);
        ASSERT_EQ(driver.window().messages.size(), 1u); // which tells the name
        EXPECT_EQ(driver.window().messages[0].text, std::string("not create task group = ") + c.group);
    }
}

TEST_F(Events, ACustomEventBringsItsParameters) {
    VeskSpace& space = runScript(R"(
        listen('EvUICustomMessage', {7}, function()
            found = tostring(HasMessageParam('key')) .. tostring(HasMessageParam('other'))
        end))");
    Kelm::TinyBinary five;
    five << 5;
    ui().processCustomEvent(7, {five, five}, {{"key", five}});
    EXPECT_EQ(value(space, "found"), "truefalse");
    EXPECT_EQ(value(space, "HasMessageParam('key')"), "false") << "the event is over";
    EXPECT_EQ(ui().getCurCustomData().size(), 2u);
}

}
