/*
 * Builds a small jointed figure out of an XML skeleton, a frame list and pictures, and checks how
 * it is drawn, animated and controlled by scripts. The fixture writes the files and creates the
 * armature "a" at (100, 100); the tests then start movements, step the clock by frames of a
 * thirtieth of a second, and read pixels, positions of bones or the number of frames left. The
 * first frame of a movement can go to the transition from the pose before, which is why many tests
 * play 1 + 15 frames to be half way between two keys. Colours tell the bones apart: the body is
 * red and the arm is blue.
 */
#include "framework/bytes/codec.h"
#include "movement_test.h"
#include "tables/animation.h"
#include "tables/models.h"
#include "ui/figures/armature_commands.h"
#include "ui/figures/kx_armature.h"

using engine::Vec2;

namespace {

// A red body of 20 x 20 about the origin. Its blue arm of 40 x 10 begins 20 to the right.
const std::string heroFile = R"(<skeleton>
  <TextureAtlas><SubTexture name="body" width="20" height="20" pX="10" pY="10"/>
                <SubTexture name="arm" width="40" height="10" pX="0" pY="5"/></TextureAtlas>
  <armatures><armature name="hero">
    <b name="body" bi="body" z="1"/><b name="arm" parent="body" bi="arm" x="20"/>
    <b name="unseen" bi="body" y="-40" z="-2"/>
  </armature><armature name="late"><b name="arm" parent="body" bi="arm" x="20"/><b name="body" bi="body"/></armature>
  <armature name="torn"><b name="body" bi="body"/><b name="arm" bi="lost"/></armature>
  <armature name="pile">
    <b name="body" bi="body" z="2"/><b name="below" bi="arm" x="-20" z="1"/><b name="above" bi="arm" x="5" z="2"/>
  </armature></armatures>
  <animations><animation name="hero">
    <mov name="turn" dr="1"><b name="body"><f kX="90" kY="90"/></b><b name="arm"><f/></b></mov>
    <mov name="ride" dr="1"><b name="body"><f x="200" hide="1"/></b><b name="arm"><f/></b></mov>
    <mov name="walk" dr="60" drTW="60"><b name="body"><f dr="30"/><f dr="30" x="300" alpha="0"/></b></mov>
  </animation>
  <animation name="late"><mov name="jump"><b name="body"><f y="-50"/></b><b name="arm"><f/></b></mov></animation>
  <animation name="torn"><mov name="jump"><b name="body"><f y="-50"/></b></mov></animation>
  <animation name="pile">
    <mov name="leant" dr="1"><b name="body"><f kX="40"/></b></mov>
    <mov name="lean" dr="60" drTW="60"><b name="body"><f dr="30" kX="20"/><f dr="30" kX="60"/></b></mov>
    <mov name="climb" dr="60" drTW="60"><b name="body"><f dr="30" kY="-20"/><f dr="30" kY="-60"/></b></mov>
    <mov name="grow" dr="60" drTW="60"><b name="body"><f dr="30"/><f dr="30" cX="3" cY="2"/></b></mov>
    <mov name="widen" dr="60" drTW="60"><b name="body"><f dr="30" cY="2"/><f dr="30" cX="3" cY="2"/></b></mov>
  </animation></animations>
</skeleton>)";

class Armatures : public MovementTest {
protected:
    Armatures() : MovementTest(true) {
        write("char/h/hero.xml", heroFile);
        const auto frame = [](const std::string& name, const std::string& origin, const std::string& size) {
            return "<key>" + name + ".pn_</key><dict><key>frame</key><string>{" + origin + "," + size +
                   "}</string><key>sourceSize</key><string>" + size + "</string></dict>";
        };
        // The frames have to match the picture below: the body is the square of 20 at the left,
        // the arm the strip of 40 x 10 beside it.
        const std::string sheet = "<plist><dict><key>metadata</key><dict><key>format</key><integer>1</integer></dict>"
                                  "<key>frames</key><dict>" +
                                  frame("body", "{0,0}", "{20,20}") + frame("arm", "{20,0}", "{40,10}") +
                                  "</dict></dict></plist>";
        write("char/h/sheet.plist", sheet);
        // The same frame list goes under a second name, which the tests with the green picture
        // use.
        write("char/h/hero__200.plist", sheet);
        engine::Image image{60, 20};
        // The columns below 20 are red and the rest is blue, so a pixel tells which bone it
        // belongs to.
        for (int i = 0; i < 60 * 20; ++i)
            image.rgba.insert(image.rgba.end(), {u8(i % 60 < 20 ? 255 : 0), 0, u8(i % 60 < 20 ? 0 : 255), 255});
        image.savePng(scratch.path + "char/h/sheet.pn_");
        writePicture("char/h/hero-green__200.pn_", 60, 20, {0, 255, 0});
        writePicture("dot.png", 4, 4, {255, 255, 255});
        // Action 3 has a name that no movement bears, and action 99, used below, isn't in the
        // table at all. Both cases must be harmless.
        load<charActionReader>({{1, "walk"}, {2, "turn"}, {3, "unknown"}});

        script("CreateArmature(0, 'a', 'main', 'hero', 'char/h/hero.xml', 'char/h/sheet.plist', 'char/h/sheet.pn_') "
               "SetUINodePos(0, 'a', 100000, 100000)");
    }

    // A step is one frame of the skeleton file, so counts can be compared with its "dr" values.
    void play(int count) { driver.step(1 / 30.0f, count); }

    std::string colorAt(int x, int y) { // from the origin of the armature
        const engine::Color color = driver.pixel(100 + x, 100 + y);
        return std::to_string(color.r) + "," + std::to_string(color.g) + "," + std::to_string(color.b);
    }
    static KxArmature& armature(const std::string& name = "a") {
        return dynamic_cast<KxArmature&>(*ui().getNode(name));
    }
    static Vec2 placeOf(const std::string& bone, const std::string& name = "a") {
        return glm::round(armature(name).getBone(bone)->getDisplay().position());
    }
    // Moves just the animation of "a", without the rest of the scene. It gives up at 200, so this
    // result stands for a movement that doesn't end.
    int framesUntilComplete() {
        int count = 0;
        for (; count < 200 && !armature().getAnimation().getPlayingAniID().empty(); ++count)
            armature().getAnimation().update(1 / 30.0f);
        return count;
    }

    const std::string red = "255,0,0", blue = "0,0,255", white = "255,255,255", black = "0,0,0";
};

TEST_F(Armatures, BonesStandOnTheirPixels) {
    // The body reaches 10 to the right and the arm begins at 20, so there is a gap at 15. The arm
    // ends at 60, which puts 58 just inside it.
    EXPECT_EQ(colorAt(-9, 8), red);
    EXPECT_EQ(colorAt(15, 0), black);
    EXPECT_EQ(colorAt(58, 3), blue);
    EXPECT_EQ(colorAt(0, 40), black) << "a bone with z below -1 isn't drawn";

    script("PlayTo(0, 'a', 'turn', false)");
    play(1);
    EXPECT_EQ(colorAt(58, 3), black);
    // A quarter turn clockwise takes (58, 3) to (3, -58), so the arm has followed its parent.
    EXPECT_EQ(colorAt(3, -58), blue) << "its parent has turned clockwise";
    const engine::Image before = driver.picture();
    // The graphics context is lost here, and the next frame has to look the same as before.
    driver.loseContext();
    play(1);
    EXPECT_TRUE(driver.picture().rgba == before.rgba);

    script("PlayTo(0, 'a', 'ride', false)");
    play(1);
    EXPECT_EQ(colorAt(200, 8), black);
    EXPECT_EQ(colorAt(200 + 58, 3), blue) << "it hangs on a hidden body";

    script("PlayArmatureAction(0, 'a', 1, true)");
    // One frame goes to the transition and 15 lead half way to the second key: x is 150 of 300,
    // and the opacity has fallen from 255 to 127.
    play(1 + 15);
    EXPECT_EQ(colorAt(150, 0), "127,0,0") << "half way, and half faded";
    EXPECT_EQ(colorAt(3, -58), black) << "the movement has nothing for the arm";
}

TEST_F(Armatures, TellAMovementThatTheyLack) {
    std::string told;
    VeskSpaceBank::getInstance().setErrorFunc([&](const char* line) { told += line; });
    script("PlayTo(0, 'a', 'walk', false)");
    EXPECT_EQ(told, "");
    script("PlayTo(0, 'a', 'wlak', false)");
    EXPECT_EQ(told, "wlak: no such movement");
    // The function above holds "told" by reference, so it has to be replaced before that string
    // goes out of scope.
    VeskSpaceBank::getInstance().setErrorFunc([](const char*) {});
}

TEST_F(Armatures, BonesLieInTheirOrderAndLeanAndGrow) {
    script("CreateArmature(0, 'a', 'main', 'pile', 'char/h/hero.xml', 'char/h/sheet.plist', '') "
           "SetUINodePos(0, 'a', 100000, 100000)");
    // At -15 there is just the bone "below". At 0 it lies under the body, whose z is higher. At 7
    // "above" has the same z as the body and covers it because it comes later in the file.
    EXPECT_EQ(colorAt(-15, 0), blue);
    EXPECT_EQ(colorAt(0, 0), red) << "the higher z is on top";
    EXPECT_EQ(colorAt(7, 0), blue) << "of the same z, the later bone";

    const struct {
        std::string movement;
        int right, top; // the last red pixels in the row 8 above the origin, and in the column 8 beside it
    } cases[] = {{"leant", 16, 9}, {"lean", 16, 9}, {"climb", 9, 16}, {"grow", 19, 14}, {"widen", 19, 9}};
    for (const auto& [movement, right, top] : cases) {
        script("PlayTo(0, 'a', '" + movement + "', true)");
        // Half way from 20 to 60 the lean is 40, so "lean" must look like "leant", which stands at
        // 40 from the start. "grow" is then 2 times as wide and 1.5 times as high: the edges at 10
        // move to 20 and 15, and the last pixels are 19 and 14.
        play(1 + 15); // half way between two key frames
        EXPECT_NE(colorAt(right, 8), black) << movement;
        EXPECT_EQ(colorAt(right + 1, 8), black) << movement;
        EXPECT_NE(colorAt(8, top), black) << movement;
        EXPECT_EQ(colorAt(8, top + 1), black) << movement;
    }
}

TEST_F(Armatures, TakeOpacityColourAndState) {
    // The cases build on each other, since the armature isn't made anew. Grey comes from the
    // picture and ignores the tint of the case before: 0.299 x 255 = 76, and not a share of 100.
    const std::pair<const char*, std::string> cases[] = {
        {"SetOpacity(0, 'a', 51)", "51,0,0"},
        {"SetOpacity(0, 'a', 0)", black},
        {"SetOpacity(0, 'a', 255) SetColor(0, 'a', 100, 255, 255)", "100,0,0"},
        {"SetSpriteState(0, 'a', 1)", "76,76,76"},
    };
    for (const auto& [command, color] : cases) {
        script(command);
        EXPECT_EQ(colorAt(0, 0), color) << command;
    }
}

TEST_F(Armatures, ChangeOneBoneByItsName) {
    const auto colors = [&] {
        play(1);
        return colorAt(0, 0) + " " + colorAt(40, 0);
    };
    armature().setBoneColor({100, 0, 0}, "body");
    armature().setBoneAlpha(51, "arm");
    // There is no bone "tail", and the call must leave the others as they are.
    armature().setBoneAlpha(0, "tail");
    EXPECT_EQ(colors(), "100,0,0 0,0,51");
    armature().setBoneState(1, "body");
    // The grey state reaches the body alone; the arm keeps its opacity of 51.
    EXPECT_EQ(colors(), "76,76,76 0,0,51");
}

TEST_F(Armatures, TakeOtherMovementsFramesAndAngles) {
    // The figure "late" plays the movements of "hero". Angles are taken as radians here, so the 90
    // of "turn" becomes half of pi.
    const auto other = KxArmature::create("late", "", 1, {.animationName = "hero", .radian = true});
    mainLayer->add(other);
    other->getAnimation().playTo("turn");
    play(1);
    EXPECT_FLOAT_EQ(other->getBone("body")->getDisplay().rotation(), 1.5707964f);
    // The frames are listed with the ending ".pn_", so with another ending the body finds no
    // picture and there is no such bone.
    EXPECT_FALSE(KxArmature::create("hero", "", 1, {.extension = ".png"})->getBone("body"));
}

TEST_F(Armatures, FadeAndGrowByActions) {
    const std::pair<std::string, const char*> cases[] = {
        {"CreateUIActionFateOut(1000)", "191,0,0"},
        {"CreateUIActionFateTo(1000, 200)", "50,0,0"}, // from where the last one has ended
        {"CreateUIActionFateIn(1000)", "63,0,0"},
    };
    for (const auto& [action, color] : cases) {
        script("SetUINodeAction(0, 'a', {" + action + "}, 0)");
        driver.step(0.25f);
        EXPECT_EQ(colorAt(0, 0), color) << action;
        driver.step(1);
    }
    // The default scale multiplies what the action sets: 110 percent of 0.5 is 0.55. Before the
    // first step the action has changed nothing.
    armature().setDefaultScale(0.5f);
    script("SetUINodeAction(0, 'a', {CreateUIActionScale(1000, 1, 110, 110, false)}, 0)");
    EXPECT_EQ(armature().worldScale(), Vec2(0.5f));
    driver.step(1);
    EXPECT_EQ(armature().worldScale(), Vec2(0.55f));
}

TEST_F(Armatures, TimedPlaysFitTheirDuration) {
    queue().setCurCompetitionAccelerate(200);
    // The time covers the plays together: two rounds of "walk" in 1000 ms still take 30 frames,
    // and 15 at the double speed of a battle. A time of 0 keeps the normal speed with 60 frames. A
    // count of 0 repeats without end, so the counter runs to its limit of 200.
    const struct {
        const char* arguments;
        int group, frames; // the transition takes one
    } cases[] = {
        {"1000, 1, 2", eventGroup, 1 + 30},      {"1000, 1, 3", competitionEffectGroup, 1 + 15},
        {"4000, 1, 2", eventGroup, 1 + 120},     {"0, 1, 1", eventGroup, 1 + 60},
        {"1, 1, 2147483647", eventGroup, 1 + 1}, {"1000, 1, 0", eventGroup, 200},
    };
    for (const auto& [arguments, group, count] : cases) {
        script("SetArmatureAnimation(0, 'a', " + std::string(arguments) + ", true)", group);
        EXPECT_EQ(framesUntilComplete(), count) << arguments;
    }
    script("SetArmatureAnimation(0, 'a', 1000, 3, 1, false) PlayTo(0, 'a', 'walk', false)");
    EXPECT_EQ(framesUntilComplete(), 60) << "the speed has returned, and an unknown movement leaves it alone";
    // A velocity of 300 percent plays the 60 frames in 20.
    script("SetArmatureAnimationVelocity(0, 'a', 300) PlayTo(0, 'a', 'walk', false)");
    EXPECT_EQ(framesUntilComplete(), 20);
}

TEST_F(Armatures, SomeCommandsLeaveARunningMovementAlone) {
    // Three of the 60 frames are over when the command comes. 57 therefore means that the movement
    // went on, 60 that it began again, and 1 that the short "turn" took its place. An unknown
    // action and a node that isn't an armature change nothing.
    const std::pair<std::string, int> cases[] = {
        {"PlayTo(0, 'a', 'walk', false)", 60},
        {"PlayArmatureActionWithPriority(0, 'a', 1, 0, false, true, false, 100)", 60},
        {"PlayArmatureActionWithPriority(0, 'a', 1, 0, false, false, false, 100)", 57},
        {"PlayArmatureActionNotReplaceSameAction(0, 'a', 1, false)", 57},
        {"PlayArmatureActionNotReplaceSameAction(0, 'a', 2, false)", 1},
        {"SetArmatureAnimationNotReplaceSameAction(0, 'a', 1000, 1, 1, true)", 57},
        {"PlayArmatureAction(0, 'a', 99, false) PlayTo(0, 'main', 'walk', false)", 57},
    };
    for (const auto& [command, framesLeft] : cases) {
        script("PlayTo(0, 'a', 'walk', false)");
        play(3);
        script(command);
        EXPECT_EQ(framesUntilComplete(), framesLeft) << command;
    }
}

TEST_F(Armatures, CarryWidgetsOnTheirBones) {
    script("CreateUINodeSprite(0, 'dot', 'main', 'dot.png') AttachUIToBone(0, 'dot', 'a', 'arm')");
    EXPECT_EQ(colorAt(20, -5), white);
    // The arm covers x from 120 to 160 and y from 95 to 105. 5 is its middle, 3 the lower left
    // corner, 7 the upper right one and 0 the upper left one. The offsets are in thousandths, so
    // they add 1 and 2 pixels.
    const std::pair<int, Vec2> points[] = {{5, {140, 100}}, {3, {120, 95}}, {7, {160, 105}}, {0, {120, 105}}};
    for (const auto& [point, place] : points) {
        script("AttachUINodeToBoneAndPoint(0, 'dot', 'a', 'arm', " + std::to_string(point) + ", 1000, 2000)");
        EXPECT_EQ(ui().getNode("dot")->worldAnchor(), place + Vec2(1, 2)) << point;
    }
    ZelGraySprite& body = armature().getBone("body")->getDisplay();
    engine::Frame trimmed = body.frame();
    // Cutting the frame to a width of 10 shows that the point follows the present picture: the
    // place is 5 beside the joint and not 10.
    trimmed.rect.size.x = 10;
    body.setFrame(trimmed);
    script("AttachUINodeToBoneAndPoint(0, 'dot', 'a', 'body', 8, 0, 0)");
    EXPECT_EQ(ui().getNode("dot")->worldAnchor(), Vec2(105, 100)) << "half of what is left, from the joint";
    script("AttachUINodeToBoneAndPoint(0, 'dot', 'a', 'arm', 8, 0, 0) PlayTo(0, 'a', 'turn', false)");
    play(1);
    // The turned arm ends 60 below the origin, so white at -61 can come just from the dot that
    // hangs on its end.
    EXPECT_EQ(colorAt(0, -61), white);

    script("AttachUIToBone(0, 'a', 'a', 'arm') AttachUINodeToBoneAndPoint(0, 'a', 'a', 'arm', 5, 0, 0) "
           "AttachUINodeToBoneAndPoint(0, 'dot', 'a', 'none', 5, 0, 0)");
    EXPECT_EQ(colorAt(0, -61), white) << "neither below itself nor to a bone that isn't there";
    // With false the armature itself stays, but the widget that it carried is removed.
    script("RemoveUINode(0, 'a', false)");
    EXPECT_EQ(value(uiSpace, "GetUIObjectIsExist('dot')"), "false");
    EXPECT_EQ(colorAt(0, 0), red);
}

TEST_F(Armatures, ARecolouredOneHasTwoScalesAndWaitsForItsMovement) {
    createOffColorArmature("a", "main", "hero", "char/h/hero.xml", "h", "hero", "hero-green__200", 0.5f);
    script("SetUINodePos(0, 'a', 100000, 100000)");
    EXPECT_EQ(colorAt(0, 0), black);
    // The figure stays unseen until a movement is played. The 200 in the name of the picture
    // doubles the places of the bones, so the arm is at 40 instead of 20. The script scale applies
    // to one axis: 0.5 x 1.1 = 0.55 for x, while y keeps 0.5.
    script("PlayTo(0, 'a', 'turn', false) SetArmatureScale(0, 'a', 0, 110)");
    EXPECT_EQ(colorAt(0, 0), "0,255,0");
    EXPECT_EQ(placeOf("arm"), Vec2(40, 0));
    EXPECT_EQ(armature().worldScale(), Vec2(0.55f, 0.5f));

    // A name that the file lacks leaves no node: the old "a" is gone too, and the user gets a
    // message.
    createOffColorArmature("a", "main", "nobody", "char/h/hero.xml", "h", "hero", "hero-green__200", 1);
    EXPECT_FALSE(ui().getNode("a"));
    EXPECT_EQ(driver.window().messages.back().text, "Armature: nobodynot fund");
}

TEST_F(Armatures, OddFilesLagOrStandStill) {
    for (const std::string name : {"late", "torn"})
        script("CreateArmature(0, '" + name + "', 'main', '" + name +
               "', 'char/h/hero.xml', 'char/h/sheet.plist', '')" + "PlayTo(0, '" + name + "', 'jump', false)");
    // The arm comes before its parent in the list, so it is placed with what the body had in the
    // frame before and follows one frame later. The -50 of the file is 50 upwards here.
    play(1);
    EXPECT_EQ(placeOf("body", "late"), Vec2(0, 50));
    EXPECT_EQ(placeOf("arm", "late"), Vec2(20, 0));
    play(1);
    EXPECT_EQ(placeOf("arm", "late"), Vec2(20, 50));
    // A bone without a picture keeps the whole figure "torn" from moving, and that bone can't be
    // asked for.
    EXPECT_EQ(placeOf("body", "torn"), Vec2(0));
    EXPECT_FALSE(armature("torn").getBone("arm"));
}

TEST_F(Armatures, StandForTheUnitsOfABattle) {
    load<RoleModelInfoReader>({{.modelId = 1, .modelConfigName = "green"}});
    write("modelConfig/green.rmc",
          Kelm::encode(Config::RoleModelConfig{1, 0, "h", "hero", "hero__200", "hero-green__200", 50}));
    // No model has the number 0, so "c" isn't made. "b" plays a movement because a figure with its
    // own colours isn't drawn before that.
    script("CreateCompetitionUnit(0, 'b', 'main', 1) CreateCompetitionUnit(0, 'c', 'main', 0)"
           "SetUINodePos(0, 'b', 100000, 200000) PlayTo(0, 'b', 'turn', false)");
    EXPECT_FALSE(ui().getNode("c"));
    EXPECT_EQ(colorAt(0, 100), "0,255,0");
    // The scale of 50 cancels the doubling by the 200 in the names, so the body reaches 10 from
    // its middle; at twice the size it would cover -15.
    EXPECT_EQ(colorAt(-15, 100), black) << "half of twice its size";
}

TEST_F(Armatures, AnswerTimesAndBones) {
    load<boneInfoReader>({{1, {"tail", "arm", "body"}}, {2, {"tail"}}});
    load<RoleModelInfoReader>({{.modelId = 1, .modelConfigName = "own"}, {.modelId = 2, .modelConfigName = "sheet"}});
    // The skeleton is in hero.xml alone. Model 1 names "hero" in its fourth field and model 2 in
    // its fifth, and both must find "walk" with 60 frames, or 2000 ms.
    write("modelConfig/own.rmc", Kelm::encode(Config::RoleModelConfig{1, 0, "h", "hero", "sheet"}));
    write("modelConfig/sheet.rmc", Kelm::encode(Config::RoleModelConfig{2, 0, "h", "other", "hero"}));
    // The fixture has already read the skeleton, so the shared data is emptied first; the
    // questions by model then have to load it themselves.
    KxConnectionData::sharedConnectionData().removeAll();
    // Row 1 of the bones offers "tail", "arm" and "body", and the first one that the figure has is
    // the answer. Row 2 has just "tail" and gives an empty name, as does a row that isn't there.
    const std::pair<const char*, const char*> cases[] = {
        {"GetArmatureActionTime('a', 'walk')", "2000"},
        {"GetArmatureActionTime('a', 'none')", "0"},
        {"GetArmatureActionTime('main', 'walk')", "0"},
        {"GetArmatureActionTimeWithModelId(1, 1)", "2000"},
        {"GetArmatureActionTimeWithModelId(2, 1)", "2000"},
        {"GetArmatureActionTimeWithModelId(1, 99)", "0"},
        {"GetArmatureActionTimeWithModelId(9, 1)", "0"},
        {"GetArmatureBone('a', 1)", "arm"},
        {"GetArmatureBone('a', 2)", ""},
        {"GetArmatureBone('a', 3)", ""},
    };
    for (const auto& [expression, expected] : cases)
        EXPECT_EQ(value(uiSpace, expression), expected) << expression;
    // A question that finds nothing has to stay quiet and must not open a message window.
    EXPECT_TRUE(driver.window().messages.empty());
}

}
