/*
 * Runs the actions that scripts give to nodes of the interface, and checks the nodes or the drawn
 * picture after steps of time. A script builds a list of action descriptions and SetUINodeAction
 * plays it on the node "n"; the test then moves the clock and reads position, scale, colour or
 * pixels. Commands of the battle group run at twice the speed here, those of the event group at
 * the normal one. Script positions are in thousandths of a pixel, while the points made by P() for
 * curves are in whole pixels. Cases share one node name, so the sprite is made anew before a case
 * that must start fresh.
 */
#include "engine/actions/actions.h"
#include "engine/pictures/progress_timer.h"
#include "movement_test.h"
#include "tables/presentation.h"
#include "ui/actions/path_actions.h"
#include "ui/views/zel_scroll_view.h"
#include "ui/widgets/zel_progress_bar.h"
#include "ui/widgets/zel_sprite_node.h"

using engine::Vec2;

namespace {

// The white sprite "n" of 20 x 20 stands at (100, 100).
class Actions : public MovementTest {
protected:
    // The picture has to be written before reset() makes a sprite of it. An acceleration of 200
    // means twice the speed, so a second of action takes half a second in a battle.
    explicit Actions(bool drawing = false) : MovementTest(drawing) {
        writePicture("box.png", 20, 20, {255, 255, 255});
        queue().setCurCompetitionAccelerate(200);
        run(uiSpace, "function P(x, y) return {x = x, y = y} end");
        reset();
    }

    // A new sprite under the same name takes the place of the old one, so position, colour and
    // running actions of the last case are gone. 100000 thousandths are 100 pixels.
    void reset() { script("CreateUINodeSprite(0, 'n', 'main', 'box.png') SetUINodePos(0, 'n', 100000, 100000)"); }
    void start(const std::string& list, int groupType = eventGroup) {
        script("SetUINodeAction(0, 'n', {" + list + "}, 0)", groupType);
    }
    // The new widget takes over the name "n", so start() and node() reach it without change.
    void replaceBy(engine::Ref<engine::Node> widget, UINodeType kind) {
        ui().createNewUINode(widget, "n", "main", kind);
    }

    static engine::Node& node() { return *ui().getNode("n"); }
    static std::string text(Vec2 pair) {
        return std::to_string(std::lround(pair.x)) + "," + std::to_string(std::lround(pair.y));
    }
    static std::string place() { return text(node().position() - 100.0f); } // from where it stood
    // What it says after each of so many steps.
    std::string watch(std::string (*look)(), int steps, float seconds) {
        std::string seen;
        while (steps--) {
            driver.step(seconds);
            seen += (seen.empty() ? "" : " ") + look();
        }
        return seen;
    }
};

TEST_F(Actions, EveryKindRunsAloneAndAtTheSpeedOfTheBattle) {
    const auto rotation = [] { return std::to_string(std::lround(node().rotation())); };
    const auto skew = [] { return text(node().skew()); };
    const auto scale = [] { return text(node().scale() * 100.0f); };
    const auto opacity = [] { return std::to_string(node().opacity()); };
    const auto tint = [] { return text({node().color().r, node().color().b}); };
    // The second argument is 0 for a change relative to the present value and 1 for a target. A
    // final true turns a relative change round: a move by 40,-20 ends at -40,20, and a scale by
    // 200 and 50 percent ends at 50 and 200. A target isn't affected by it: 140,0 is still reached
    // from 100,100, which is a way of 40,-100. Colours wrap at 256, so 256 + 55 means 55.
    const struct {
        const char* descriptor;
        std::string (*look)();
        // The second text is needed where a start speed is given, because in a battle the speed
        // counts double against the duration. With a distance of 100 and speed x duration = 200,
        // the node is at 200 / 4 + 100 / 4 = 75 half way, instead of 100 / 4 + 25 = 50.
        const char *seen, *inBattle = nullptr; // in the middle and at the end
    } cases[] = {
        {"CreateUIActionMove(1000, 0, 40000, -20000, false)", place, "20,-10 40,-20"},
        {"CreateUIActionMove(1000, 0, 40000, -20000, true)", place, "-20,10 -40,20"},
        {"CreateUIActionMove(1000, 1, 140000, 0, true)", place, "20,-50 40,-100"},
        {"CreateUIActionRotate(1000, 0, 270, true)", rotation, "-135 -270"},
        {"CreateUIActionRotate(1000, 1, 90, false)", rotation, "45 90"},
        {"CreateUIActionSkew(1000, 0, 10, 20, true)", skew, "-5,-10 -10,-20"},
        {"CreateUIActionSkew(1000, 1, 10, 20, false)", skew, "5,10 10,20"},
        {"CreateUIActionScale(1000, 0, 200, 50, true)", scale, "75,150 50,200"},
        {"CreateUIActionScale(1000, 1, 200, 50, false)", scale, "150,75 200,50"},
        {"CreateUIActionFateIn(1000)", opacity, "127 255"},
        {"CreateUIActionFateOut(1000)", opacity, "127 0"},
        {"CreateUIActionFateTo(1000, 256 + 55)", opacity, "155 55"},
        {"CreateUIActionTint(1000, 1, 256 + 55, 0, 155, false)", tint, "155,205 55,155"},
        {"CreateUIActionTint(1000, 0, 65536 + 100, 0, 20, true)", tint, "205,245 155,235"},
        {"CreateAccelerationUIAction(1000, 0, 100000, 0, 0)", place, "25,0 100,0"},
        {"CreateAccelerationUIAction(1000, 1, 200000, 100000, 100000)", place, "50,0 100,0", "75,0 100,0"},
        {"CreateAccelerationUIAction(1000, 0, 100000, 0, 400000)", place, "125,0 100,0", "225,0 100,0"},
        {"CreateAccelerationUIAction(1000, 1, 100000, 100000, 5000)", place, "0,0 0,0"},
        {"CreateBezier(1000, 0, P(0, 80), P(80, 80), P(80, 0))", place, "40,60 80,0"},
        {"CreateBezier(1000, 1, P(100, 180), P(180, 180), P(180, 100))", place, "40,60 80,0"},
        {"CreateAccelerateBezier(1000, 0, P(0, 64), P(64, 64), P(64, 0), 0)", place, "10,36 64,0"},
        {"CreateKxCardinalSpline(1000, 0, {P(0, 0), P(0, 80), P(80, 80), P(80, 0)}, 0)", place, "40,90 80,0"},
        {"CreateKxCardinalSpline(1000, 1, {P(110, 120)}, 0)", place, "10,20 10,20"},
        {"CreateCatmullRomSplines(1000, 0, {P(0, 0), P(0, 80), P(80, 80), P(80, 0)})", place, "40,85 80,0"},
        {"CreateAccelerateKxCardinalSpline(1000, 0, {P(0, 0), P(0, 80), P(80, 80)}, 1000, 1000)", place, "40,80 80,80"},
        {"CreateAccelerateCatmullRomSplines(1000, 1, {P(0, 0), P(110, 120), P(0, 0), P(130, 140)}, 0)", place,
         "10,20 30,40"},
        {"CreateZelCardinalSpline(1000, 0, {P(100, 100), P(110, 100), P(130, 100), P(160, 100)}, 0)", place,
         "30,0 60,0"},
        {"CreateZelCardinalSpline(1000, 0, {P(100, 100), P(100, 100), P(180, 100), P(180, 100)}, 0)", place,
         "40,0 80,0"},
        {"CreateZelCardinalSpline(1000, 1, {P(110, 120)}, 0)", place, "10,20 10,20"},
    };
    // The same case runs twice with half the step in a battle, so both runs look at the middle and
    // the end. The accelerated Bezier curve starts from rest and has a quarter of its progress in
    // the middle of its time, hence 10,36. The cardinal spline with tension 0 rises to 90 between
    // its points, the Catmull-Rom one to 85, as with tension 0.5.
    for (const auto& c : cases) {
        reset();
        start(c.descriptor);
        EXPECT_EQ(watch(c.look, 2, 0.5f), c.seen) << c.descriptor;
        reset();
        start(c.descriptor, competitionEffectGroup);
        EXPECT_EQ(watch(c.look, 2, 0.25f), c.inBattle ? c.inBattle : c.seen) << c.descriptor << " in a battle";
    }
}

TEST_F(Actions, ListsRunInOrderAndRepeat) {
    run(uiSpace,
        "right, up = CreateUIActionMove(1000, 0, 10000, 0, false), CreateUIActionMove(1000, 0, 0, 10000, false)"
        "curve = CreateCatmullRomSplines(1000, 0, {P(0, 0), P(5, 5)})");
    // A repeat covers what stands before it and ends the list, so "up" after it isn't played; a
    // repeat with nothing playable before it is skipped. A count of 0 plays forever with true and
    // not at all with false. Of curves that follow each other directly just the last counts, and
    // if that one has no points nothing is left of them. In the last but one case the curve has a
    // fixed target, so the second round ends at 50,0 again instead of moving on.
    const std::pair<const char*, const char*> cases[] = {
        {"right, CreateUIActionDelayTime(1000), up", "10,0 10,0 10,10 10,10"},
        {"right, CreateUIActionRepeat(3, false), up", "10,0 20,0 30,0 30,0"},
        {"right, up, CreateUIActionRepeat(0, true)", "10,0 10,10 20,10 20,20"},
        {"right, CreateUIActionRepeat(0, false)", "0,0 0,0 0,0 0,0"},
        {"CreateUIActionEase(1, 2, 3), CreateUIActionRepeat(3, false), up", "0,10 0,10 0,10 0,10"},
        {"curve, curve, up", "5,5 5,15 5,15 5,15"},
        {"curve, CreateCatmullRomSplines(1000, 0, {}), CreateUIActionScrollViewContainMove(1000, 0, 1), up",
         "0,10 0,10 0,10 0,10"},
        {"CreateAccelerateCatmullRomSplines(1000, 0, {}, 0), CreateZelCardinalSpline(1000, 0, {}, 0), up",
         "0,10 0,10 0,10 0,10"},
        {"(function(d) d.type = 11 return d end)(CreateCatmullRomSplines(1000, 0, {P(1, 1), P(2, 2)})), up",
         "0,10 0,10 0,10 0,10"},
        {"CreateBezier(1000, 1, P(0, 0), P(0, 0), P(150, 100)), up, CreateUIActionRepeat(2, false)",
         "50,0 50,10 50,0 50,10"},
        {"", "0,0 0,0 0,0 0,0"},
    };
    for (const auto& [list, seen] : cases) {
        reset();
        start(list);
        EXPECT_EQ(watch(place, 4, 1), seen) << list;
    }
    // The description is a plain table, so its fields can be compared without playing it.
    EXPECT_EQ(value(uiSpace, "CreateOrbitCameraUIAction(1, 2, 3, 4, 5)"),
              "{p1=2,p2=3,p3=4,reverse=5,targetType=0,time=1,type=21}");
}

// Two actions run on the node at once: a move upwards by 30 and a curve to the right by 50. The
// first three curves add their steps to where the node is, so both changes remain. The accelerated
// one sets the position itself and wipes out the other move, which leaves 50,0.
TEST_F(Actions, CurvesAddOtherMovesUnlessTheyAccelerate) {
    const std::pair<std::string, const char*> cases[] = {
        {"CreateBezier(1000, 0, P(0, 0), P(0, 0), P(50, 0))", "50,30"},
        {"CreateCatmullRomSplines(1000, 0, {P(0, 0), P(50, 0)})", "50,30"},
        {"CreateZelCardinalSpline(1000, 0, {P(100, 100), P(150, 100)}, 0)", "50,30"},
        {"CreateAccelerationUIAction(1000, 0, 50000, 0, 0)", "50,0"},
    };
    for (const auto& [curve, end] : cases) {
        reset();
        start("CreateUIActionMove(500, 0, 0, 30000, false)");
        start(curve);
        driver.step(0.25f, 4);
        EXPECT_EQ(place(), end) << curve;
    }

    const auto there =
        moveOnPath(1, {.shape = PathMove::spline, .points = {{1, 1}, {9, 3}, {20, 30}}, .startSpeed = 1});
    reset();
    // There and back take 2 seconds together, so the steps of 2/3 and 2 seconds go past the end.
    // The node must come back to its start and not to the first point of the path, which is 1,1.
    node().run(engine::sequence({there, there.reversed()}));
    driver.step(0);
    driver.step(2 / 3.0f);
    EXPECT_EQ(place(), "20,30") << "the last third is spent at the last point";
    driver.step(2);
    EXPECT_EQ(place(), "0,0") << "the way back ends where the way there was begun";
}

TEST_F(Actions, TagsStopThem) {
    // The stop is in the same script as the start, so a node that has moved by 10 after a second
    // shows that its action went on. Tag 0 doesn't stop a plain list, but it does stop a repeated
    // one.
    const struct {
        const char *repeat, *tag, *stop, *seen;
    } cases[] = {
        {"", "7", "StopUINodeAction(0, 'n', 7)", "0,0"},
        {"", "7", "RemoveUIActionByTag(0, 'n', 7)", "0,0"},
        {"", "7", "StopUINodeAction(0, 'n', 8)", "10,0"},
        {"", "0", "StopUINodeAction(0, 'n', 0)", "10,0"},
        {"CreateUIActionRepeat(2, false)", "0", "StopUINodeAction(0, 'n', 0)", "0,0"},
    };
    for (const auto& [repeat, tag, stop, seen] : cases) {
        reset();
        script("SetUINodeAction(0, 'n', {CreateUIActionMove(1000, 0, 10000, 0, false), " + std::string(repeat) + "}, " +
               tag + ") " + stop);
        EXPECT_EQ(watch(place, 1, 1), seen) << tag << " " << stop;
    }
}

TEST_F(Actions, FillBarsAndScrollViews) {
    const auto picture = [] { return ZelGraySprite::create("box.png"); };
    // The two progress actions last half a second each. The move behind them has no duration, so
    // it shows the moment when both are over: nothing after 0.5 seconds, one pixel after 1.
    start("CreateProgressBarValueChangeUIAction(500, 20, 80), CreateUIActionProgressTimerProgressFromTo(500, 20, 80), "
          "CreateUIActionMove(0, 0, 1000, 0, false)");
    EXPECT_EQ(watch(place, 2, 0.5f), "0,0 1,0") << "on a sprite they only take their time";

    const auto bar = ZelProgressBar::create(picture(), picture());
    replaceBy(bar, UINodeType::progressBar);
    start("CreateProgressBarValueChangeUIAction(1000, 20, 80)");
    driver.step(0.5f);
    // From 20 to 80 the middle is 50 percent. The bar keeps it as a fraction, 0.5, while the timer
    // below keeps 50.
    EXPECT_FLOAT_EQ(bar->getValue(), 0.5f);

    const auto timer = engine::make<engine::ProgressTimer>(picture());
    replaceBy(timer, UINodeType::progressTimer);
    start("CreateUIActionProgressTimerProgressFromTo(1000, 20, 80)");
    driver.step(0.5f);
    EXPECT_FLOAT_EQ(timer->percentage, 50);

    // The content is 250 high in a view of 100, so it can scroll by 150 at most.
    const auto view = engine::make<ZelScrollView>(Vec2(100, 100));
    view->setContainerContentSize({100, 250});
    view->setContentOffsetDirectly({0, 0});
    replaceBy(view, UINodeType::scrollView);
    // The first action aims at -200 and is at -100 after one of its two seconds. The limit of -150
    // applies on the way and not to the target, or the first value would be -75. The second action
    // wants 50 more and stays at the limit.
    start(
        "CreateUIActionScrollViewContainMove(2000, 1, -200999), CreateUIActionScrollViewContainMove(1000, 0, -50000)");
    const auto offset = [] { return text(dynamic_cast<ZelScrollView&>(node()).getContentOffset()); };
    EXPECT_EQ(watch(offset, 3, 1), "0,-100 0,-150 0,-150");
}

TEST_F(Actions, Geometry) {
    // The first length is that of the sides 3000 and 4000. In the second the difference alone is
    // beyond 32 bits, so the result stops at the largest value. The third takes 50 percent of the
    // way of 10 along the line, 1 + 5 = 6, and 10 percent of it to the side, 1 + 1 = 2.
    const std::pair<const char*, const char*> cases[] = {
        {"GetPointLength(1000, 0, 4000, 4000)", "5000"},
        {"GetPointLength(-2147483648, 0, 2147483647, 0)", "2147483647"},
        {"GetRelativelyPointFrom2Point(P(1, 1), P(11, 1), 50, 10)", "{x=6.0,y=2.0}"},
        {"GetAngleBetween2Point(P(0, 1), P(0, 0))", "90"},
        {"GetAngleBetween2Point(P(0, 0), P(1, 0))", "180"},
        {"GetAngleBetween2Point(P(0, 0), P(0, 1))", "-90"},
        {"CoordinateValueConversion(-7)", "-7"},
    };
    for (const auto& [expression, expected] : cases)
        EXPECT_EQ(value(uiSpace, expression), expected) << expression;
}

struct DrawnActions : Actions {
    DrawnActions() : Actions(true) {}
    std::string inkInRow() { // at every tenth pixel
        std::string found;
        // Rows of the picture are counted from the top and positions from the bottom, so height -
        // 100 is the row at y = 100.
        const engine::Image picture = driver.picture();
        for (int x = 0; x <= 300; x += 10)
            if (picture.at(x, picture.height - 100).r)
                found += std::to_string(x) + " ";
        return found;
    }
};

// The sprite is widened to 90 pixels, which gives the samples at 15 and 35 from its middle room.
// Shaking must leave no trace: after the full second the picture equals the still one. At 60
// degrees the half width of 45 shrinks to 22.5, so 15 is still inside and 35 is not.
TEST_F(DrawnActions, ShakeAndOrbitChangeThePicture) {
    script("SetScale(0, 'n', 0, 450)");
    const engine::Image still = driver.picture();
    start("CreateShakyUIAction(1000, 9000, 20000, 20000)");
    driver.step(0.5f);
    EXPECT_FALSE(driver.picture().rgba == still.rgba);
    driver.step(0.5f);
    EXPECT_TRUE(driver.picture().rgba == still.rgba);

    script("SetUINodePos(0, 'n', 480000, 320000)");
    start("CreateOrbitCameraUIAction(1000, 0, 120, 0, 0)");
    EXPECT_EQ(driver.pixel(480 + 35, 320).r, 255);
    driver.step(0.5f);
    EXPECT_EQ(driver.pixel(480 + 15, 320).r, 255);
    EXPECT_EQ(driver.pixel(480 + 35, 320).r, 0) << "turned by 60 degrees it is half as wide";
}

TEST_F(DrawnActions, ARoutedNodeShowsItsChildAlongThePath) {
    writePicture("dot.png", 4, 4, {255, 255, 255});
    // The sprite "n" has to go first, as it would put ink into the same row. A count of 4 means
    // four points between the two ends, so the way of 100 is cut into five steps of 20, from 50 to
    // 150.
    script(R"(RemoveUINode(0, "n", true)
              move = CreateUIActionMove(1000, 0, 100000, 0, false)
              CreateRoutedNode(0, "route", "main", move, P(50000, 100000), 4)
              CreateUINodeSprite(0, "dot", "route", "dot.png"))");
    EXPECT_EQ(inkInRow(), "50 70 90 110 130 150 ");
    // Points are counted from 1, so 2 and 3 are at 70 and 90. A lower bound far below 1 must count
    // as the start.
    script("SetRoutedNodePointDisplay(0, 'route', 2, 3)");
    EXPECT_EQ(inkInRow(), "70 90 ");
    script("SetRoutedNodePointDisplay(0, 'route', -2147483648, 1)");
    EXPECT_EQ(inkInRow(), "50 ");

    // An action without a path makes no routed node, and the old "route" is gone as well; an empty
    // name makes none either. The largest count must not lead to as many copies, so "dense" is
    // there to show that it is limited.
    script(R"(CreateRoutedNode(0, "route", "main", CreateUIActionEase(1, 2, 3), P(0, 0), 4)
              CreateRoutedNode(0, "", "main", move, P(0, 0), 4)
              CreateRoutedNode(0, "dense", "main", move, P(0, 0), 2147483647))");
    EXPECT_EQ(value(uiSpace, "GetNodeAllChildren('main', true)"), "{dense}");
    script(R"(for _, link in ipairs({{"a", "dense"}, {"b", "a"}, {"c", "b"}}) do
                  CreateRoutedNode(0, link[1], link[2], move, P(0, 0), 2147483647)
              end
              CreateUINodeSprite(0, "dot", "c", "dot.png") SetUINodePos(0, "dense", 0, 100000))");
    EXPECT_EQ(inkInRow(), "0 10 20 30 40 50 60 70 80 90 100 ") << "nested ones don't multiply without end";
}

TEST_F(DrawnActions, ListFramesReplaceEachOther) {
    writeSheet("film");
    load<UIListFrameInfoReader>({{{1, 0}, "flicker", "film", 1'000'000, 0, {"red", "lost", "blue"}}});
    // The picture is read before the clock moves, so a call ends one step after its last reading.
    const auto shown = [&](int steps) {
        std::string seen;
        for (; steps > 0; --steps, driver.step(0.25f))
            seen += driver.pixel(100, 100).r ? "r" : "b";
        return seen;
    };
    // The first PlayListFrame meets a plain sprite and must do no harm. The answers alternate
    // between red and blue, so the name "lost" takes no time of its own.
    script("PlayListFrame(0, 'n', 250, 1, false) CreateUINodeListFrameByResourceTag(0, 'n', 'main', 'flicker') "
           "SetUINodePos(0, 'n', 100000, 100000) PlayListFrame(0, 'n', 250, 0, true)");
    EXPECT_EQ(shown(1), "r");
    driver.step(0.01f); // away from the edge between two frames
    // In the file y grows downwards, so "unseen" with y = -40 would stand 40 above the origin.
    // "late" lists the arm before its parent, and "torn" has a bone whose picture isn't in the
    // atlas; both orders and names are needed by the tests of odd files. "walk" has two keys of 30
    // frames, together 60 frames or 2 seconds.
    EXPECT_EQ(shown(5), "brbrb");
    // In a battle a frame of 1000 ms lasts half a second, which is two readings. Two rounds give
    // rrbbrrbb, and the last frame stays. The new play begins with red, wherever the endless one
    // was.
    script("PlayListFrame(0, 'n', 1000, 2, false)", competitionEffectGroup);
    driver.step(0.01f);
    EXPECT_EQ(shown(10), "rrbbrrbbbb");
}

}
