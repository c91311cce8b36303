#include "character/puppet.h"
#include "engine/base/screen.h"
#include "engine/gpu/texture_cache.h"
#include "engine/input/touches.h"
#include "game_test.h"
#include "tables/animation.h"
#include "tables/language.h"
#include "tables/models.h"
#include "ui/figures/live2d_sprite.h"
#include "ui/figures/zel_role_head_view.h"
#include "ui/widgets/zel_drag_layer.h"

#include <algorithm>

using engine::Vec2;

namespace {

std::string bytesOf(int number) { return {char(number), char(number >> 8), char(number >> 16), char(number >> 24)}; }
std::string bytesOf(const char* text) { return std::string(text) + '\0'; }
template<class... Fields> std::string record(Fields... fields) { return (bytesOf(fields) + ...); }

// Model 1 is the puppet, with the dialogue lines 1000 and 1001. Model 2 is an armature: a red square of 10 x 10.
struct Heads : GameTest {
    Heads() : GameTest(true) {
        ZelTouchManager::sharedTouchManager().enableDelegate(true, -1000);
        load<RoleModelInfoReader>({{.modelId = 1, .dialogueConfigName = "ann", .modelConfigName = "ann"},
                                   {.modelId = 2, .modelConfigName = "box"}});
        load<charActionReader>({{1, "rise"}, {2, "other"}});
        load<charExpressionReader>({{1, "smile"}});

        configurePuppet(100, 0, 0);
        write("live/ann/puppet.json", settings);
        write("live/ann/model", puppet::model());
        writePicture("live/ann/skin.pn_", 10, 10, {255, 255, 255});
        write("live/ann/rise", puppet::motion(1000, "A", "[0, 0], [1000, 60]"));
        write("live/ann/other", puppet::motion(2500, "B", "[0, 40]"));
        write("live/ann/smile", R"({"fade_in": 0, "fade_out": 0, "params": [{"id": "B", "val": 20}]})");
        write("live/ann/frown", R"({"fade_in": 0, "fade_out": 0, "params": [{"id": "B", "val": -20}]})");
        write("live/ann/hair", puppet::physics);

        const std::string line = record(1) + "00 00 00"_hex;
        g_globalCVLanguageName = "en";
        write("dialogueConfig/ann.en.dc", record(1, "") + '\2' + line + record("frown", "hi.ogg", 0, "hi.mtn") + line +
                                              record("frown", "bye.ogg", 0, "none.mtn"));
        for (const char* sound : {"music/voice/hi.ogg", "music/voice/bye.ogg", "dramaRes/a.b.mp3"})
            write(sound, "sound");
        write("music/voice/hi.mtn", puppet::motion(700, "A", "[0, 33]"));
        write("dramaRes/a.b.mtn", puppet::motion(700, "A", "[0, -44]"));

        configureBox(200, 400, 300);
        write("char/box/box.xml", R"(<s><TextureAtlas><SubTexture name="red" width="10" height="10" pX="5" pY="5"/>
            </TextureAtlas><armatures><armature name="box"><b name="b" bi="red"/></armature></armatures>
            <animations><animation name="box"><mov name="idle" dr="30" to="1" drTW="30"><b name="b">
            <f dr="30" cX="1" cY="1"/></b></mov></animation></animations></s>)");
        write("char/box/box__50.plist",
              "<plist><dict><key>frames</key><dict><key>red.pn_</key><dict><key>width</key><real>10</real>"
              "<key>height</key><real>10</real><key>originalWidth</key><real>10</real>"
              "<key>originalHeight</key><real>10</real></dict></dict></dict></plist>");
        writePicture("char/box/box__50.pn_", 10, 10, {255, 0, 0});
    }

    void configure(const std::string& name, const std::string& fields) {
        write("modelConfig/" + name + ".rmc", fields + '\0');
        RoleModelCacheManager::sharedManager().clearModelCache();
    }
    void configurePuppet(int scale, int x, int y) {
        configure("ann", record(1, 1, "ann", "", "puppet", "", scale, 0, 0, x, y));
    }
    void configureBox(int scale, int height, int wide) {
        configure("box", record(2, 0, "box", "box", "box__50", "box__50", scale, height, wide, 10, 20));
    }

    // One frame without length passes, and after it so many milliseconds in frames of 50.
    void order(const std::string& chunk, int ms = 0) {
        ASSERT_TRUE(queue().createNewDelayTaskGroup("Test", eventGroup));
        run(uiSpace, chunk);
        queue().endDelayTaskGroup();
        frames(1, 0);
        frames(ms / 50, 0.05f);
    }
    void showPuppet() { // its canvas reaches from (200, 400) to (400, 200)
        order("CreateHeadRole2(0, 'h', 'main', 1, 0, 0, 100) SetUINodePos(0, 'h', 300000, 300000)");
    }
    // How far to the right the square of a parameter stands; 1000: it isn't there.
    int shown(std::string_view id) {
        const int row = int(std::ranges::find(puppet::rows, id, &puppet::Row::id) - puppet::rows);
        const engine::Image picture = driver.picture();
        for (int x = 200; x < 400; ++x)
            if (picture.at(x, 640 - 400 + row * 10 + 5).g > 127)
                return x - 300;
        return 1000;
    }
    void dragTo(Vec2 world) {
        driver.press({5, 5});
        driver.drag(world);
        frames(30, 0.05f);
    }
    std::string voices() {
        std::string all;
        for (const auto& effect : driver.audio().effects)
            all += effect.name + (effect.playing ? " " : "(stopped) ");
        return all;
    }
    KxArmature& armature() { return *dynamic_cast<ZelRoleHeadView&>(*ui().getNode("h")).getArmature(); }

    const std::string settings = R"({"model": "model", "textures": ["skin"], "physics": "hair",
        "motions": {"rise": [{"file": "rise"}], "other": [{"file": "other"}]},
        "expressions": [{"name": "smile", "file": "smile"}, {"name": "frown", "file": "frown"}]})";
};

}

TEST_F(Heads, standWhereTheirModelSaysAlsoAfterALostContext) {
    configurePuppet(400, 10, -20);
    order("CreateHeadRole2(0, 'h', 'main', 1, 0, 0, 50) SetUINodePos(0, 'h', 300000, 300000)"
          "SetLive2dEyeBlinkEnable(0, 'h', false) RemoveUINode(0, 'h', false)");
    EXPECT_EQ(ui().getNodeInfoFromName("h")->type, UINodeType::live2dHead);
    const auto firstSquareIs = [&](int left, int top, int side) {
        return driver.pixel(left, top - 1).g > 200 && driver.pixel(left + side - 1, top - 1).g > 200 &&
               driver.pixel(left - 1, top - 1).g == 0 && driver.pixel(left + side, top - 1).g == 0 &&
               driver.pixel(left, top).g == 0;
    };
    EXPECT_TRUE(firstSquareIs(320, 460, 20)) << "the middle of the canvas at the offset, twice as large";
    order("SetScale(0, 'h', 0, 50) SetScale(0, 'h', 1, 50) SetAnchorPoint(0, 'h', 0, 0)");
    EXPECT_TRUE(firstSquareIs(410, 480, 10)) << "its lower left corner at the offset, in its own size";

    const engine::Image before = driver.picture();
    driver.loseContext();
    frames();
    EXPECT_TRUE(driver.picture().rgba == before.rgba);

    const engine::Weak<engine::Texture> skin(engine::TextureCache::get().load("live/ann/skin.pn_").get());
    order("CreateHeadRole2(0, 'twin', 'main', 1, 0, 0, 50) RemoveUINode(0, 'h', true)");
    EXPECT_EQ(engine::TextureCache::get().load("live/ann/skin.pn_").get(), skin.get());
    order("RemoveUINode(0, 'twin', true)");
    EXPECT_FALSE(skin.get()) << "the last one takes the texture along";
}

TEST_F(Heads, playMotionsAndExpressions) {
    showPuppet();
    order("RunLive2dMotion(0, 'h', 1, 2, 150, 150)", 1500);
    EXPECT_EQ(shown("A"), 30) << "it loops";
    order("RunLive2dMotion(0, 'h', 99, 9, 0, 0) RunLive2dMotion(0, 'h', 2, 2, 0, 0)"
          "RunLive2dExpression(0, 'h', 99, true, 0, 0) RunLive2dMotion(0, 'main', 2, 9, 0, 0)",
          250);
    EXPECT_EQ(std::pair(shown("A"), shown("B")), std::pair(45, 0));
    order("PlayArmatureActionWithPriority(0, 'h', 2, 3, true, true, false, 50)", 500);
    EXPECT_EQ(std::pair(shown("A"), shown("B")), std::pair(15, 20)) << "a layer of half the weight";
    order("PlayTo(0, 'h', 'rise', false)", 1500);
    EXPECT_EQ(std::pair(shown("A"), shown("B")), std::pair(60, 0));
    order("RunLive2dExpression(0, 'h', 1, false, 400, 0)", 200);
    EXPECT_EQ(shown("B"), 10);

    EXPECT_EQ(value(uiSpace, "{GetArmatureActionTime('h', 'other'), GetArmatureActionTime('h', 'none'),"
                             " GetArmatureActionTimeWithModelId(1, 1)}"),
              "{2500,0,1000}");
}

TEST_F(Heads, blinkAndBreathe) {
    showPuppet();
    L2DModule& module = dynamic_cast<Live2DSprite&>(*ui().getNode("h")).getL2DModule();
    const auto closesEyes = [&] {
        const character::Model& model = *module.getModel();
        for (int i = 0; i < 45 && model.getParamFloat("PARAM_EYE_L_OPEN") > 0; ++i)
            frames(1, 0.2f);
        return shown("PARAM_EYE_L_OPEN") == 0;
    };
    EXPECT_TRUE(closesEyes());
    order("SetLive2dEyeBlinkEnable(0, 'h', false)");
    EXPECT_FALSE(closesEyes());

    module.setBreathOn(true);
    frames(1, float(3750 - character::now() % 3000) / 1000); // a quarter into a breath
    EXPECT_EQ(shown("PARAM_BREATH"), 50);
    frames(1, 1.5f);
    EXPECT_EQ(shown("PARAM_BREATH"), 0);
}

TEST_F(Heads, lookAtTheFinger) {
    showPuppet();
    const auto look = [&] { return std::pair(shown("PARAM_ANGLE_X"), shown("PARAM_ANGLE_Y")); };
    dragTo({0, 640});
    EXPECT_EQ(look(), std::pair(0, 0));
    driver.release();

    order("SetLive2dFaceDragEnable(0, 'h', true)");
    dragTo({0, 640});
    EXPECT_EQ(look(), std::pair(-30, 30));
    driver.release();
    frames(30, 0.05f);
    EXPECT_EQ(look(), std::pair(0, 0));

    order("SetLive2dDragUseLocalSpace(0, 'h', true, 100, 200, 10000, 50000)");
    dragTo({900, 340});
    EXPECT_EQ(look(), std::pair(30, -6));
    order("SetLive2dDragUseLocalSpace(0, 'h', false, 0, 0, 0, 0)");
    driver.drag({640, 320});
    frames(30, 0.05f);
    EXPECT_EQ(look(), std::pair(10, 0));
    order("SetLive2dFaceDragEnable(0, 'h', false)");
    driver.drag({0, 0});
    frames(30, 0.05f);
    EXPECT_EQ(look(), std::pair(0, 0));
}

// Its upper and lower edges are cropped.
TEST_F(Heads, lookStraightAtTheMiddleOfAWideWindow) {
    showPuppet();
    order("SetLive2dFaceDragEnable(0, 'h', true)");
    engine::Screen::get().frameSize = {1280, 720};
    const auto lookAt = [&](Vec2 framePixel) {
        engine::Touches::get().feed(engine::TouchPhase::moved, 0, framePixel);
        frames(30, 0.05f);
        const character::Model& model = *dynamic_cast<Live2DSprite&>(*ui().getNode("h")).getL2DModule().getModel();
        return std::pair(std::lround(model.getParamFloat("PARAM_ANGLE_X")),
                         std::lround(model.getParamFloat("PARAM_ANGLE_Y")));
    };
    engine::Touches::get().feed(engine::TouchPhase::began, 0, {5, 5});
    EXPECT_EQ(lookAt({640, 360}), std::pair(0L, 0L));
    EXPECT_EQ(lookAt({0, 0}), std::pair(-30L, 30L));
    EXPECT_EQ(lookAt({1280, 720}), std::pair(30L, -30L));
}

TEST_F(Heads, shareTheirTouchesAtAnyPriority) {
    struct Cover : ZelLayerColor {
        Cover() : ZelLayerColor({0, 0, 0, 0}, {2000, 2000}) { setTouchEnabled(true); }
        void touchMoved(const engine::Touch&) override { ++moves; }
        int moves = 0;
    };
    showPuppet();
    const auto cover = engine::make<Cover>();
    mainLayer->add(cover);
    order("SetLive2dFaceDragEnable(0, 'h', true)");
    dragTo({960, 320});
    EXPECT_EQ(shown("PARAM_ANGLE_X"), 0);
    driver.release();
    order("SetButtonAnswerPriority(0, 'h', -5000)");
    dragTo({960, 320});
    EXPECT_EQ(shown("PARAM_ANGLE_X"), 30);
    EXPECT_EQ(cover->moves, 2);
}

TEST_F(Heads, swingTheirHairInTheWind) {
    showPuppet();
    const auto wind = [&] {
        return std::pair(shown("PARAM_PHYSICAL_CONTROLLER_X"), shown("PARAM_PHYSICAL_CONTROLLER_Y"));
    };
    order("SetLive2dPhysicsAcceleration(0, 'h', 0, 4000, -1000)");
    EXPECT_EQ(wind(), std::pair(0, 0));
    order("SetLive2dPhysicsOn(0, 'h', true)");
    EXPECT_EQ(wind(), std::pair(40, -10));
    order("SetLive2dPhysicsAcceleration(0, 'h', 1000, 2000, 3000)", 500);
    EXPECT_EQ(wind(), std::pair(30, 10));
    frames(40, 0.1f);
    EXPECT_EQ(wind(), std::pair(20, 30));
    EXPECT_EQ(shown("HAIR"), 20);
    order("SetLive2dPhysicsOn(0, 'h', false)");
    EXPECT_EQ(shown("HAIR"), 0);
}

TEST_F(Heads, speakWithTheirLipsAndFace) {
    showPuppet();
    EXPECT_EQ(value(uiSpace, "GetVoiceTime(1000)"), "0") << "its dialogue isn't loaded";
    order("PreloadVoiceWithModelId(1) RunLive2dExpression(0, 'h', 1, true, 0, 0) RolePlayVoiceDelay(0, 'h', 1000)",
          600);
    EXPECT_EQ(value(uiSpace, "{GetVoiceTime(1000), GetVoiceTime(1001), GetVoiceTime(1002)}"), "{700,0,0}");
    EXPECT_EQ(std::pair(shown("A"), shown("B")), std::pair(33, -20));
    order("RolePlayVoiceDelay(0, 'h', 1000) RolePlayVoiceDelay(0, 'h', 1002) RolePlayVoiceDelay(0, 'x', 1001)", 1100);
    EXPECT_EQ(std::pair(shown("A"), shown("B")), std::pair(0, -20));
    frames(3, 0.05f);
    EXPECT_EQ(shown("B"), 20) << "half a second after the line its own expression is back";

    order("RolePlayVoiceWithResPathDelay(0, 'h', 'a.b.mp3') RolePlayVoiceDelay(0, '', 1001)");
    EXPECT_EQ(std::pair(shown("A"), shown("B")), std::pair(-44, 20));
    EXPECT_EQ(voices(),
              "music/voice/hi.ogg(stopped) music/voice/hi.ogg(stopped) dramaRes/a.b.mp3 music/voice/bye.ogg ");
}

TEST_F(Heads, loseOnlyWhatIsBroken) {
    showPuppet();
    const auto recreate = [&](const std::string& file, const std::string& bytes) {
        write("live/ann/" + file, bytes);
        showPuppet();
        order(
            "SetLive2dFaceDragEnable(0, 'h', true) SetLive2dDragUseLocalSpace(0, 'h', true, 0, 100, 0, 0)"
            "SetLive2dPhysicsOn(0, 'h', true) PlayTo(0, 'h', 'rise', true) RunLive2dExpression(0, 'h', 1, true, 0, 0)");
        driver.press({5, 5});
        driver.drag({300, 300});
        frames(2, 0.25f);
        driver.release();
    };
    recreate("hair", "[[[");
    recreate("smile", "{\"params\": 5");
    EXPECT_EQ(std::pair(shown("A"), shown("B")), std::pair(30, 0));
    recreate("rise", "{}");
    EXPECT_EQ(shown("A"), 0);
    recreate("model", puppet::model().substr(0, 300));
    EXPECT_EQ(shown("A"), 1000);
    EXPECT_TRUE(ui().getUIObjectIsExist("h"));
    recreate("puppet.json", R"({"model": 1})");
    EXPECT_FALSE(ui().getUIObjectIsExist("h"));

    configure("ann", record(1, 1, "ann", "", "absent", "", 100, 0, 0, 0, 0));
    write("live/ann/ann.json", settings);
    showPuppet();
    EXPECT_TRUE(ui().getUIObjectIsExist("h")) << "settings may be named after the folder";
    order("CreateHeadRole2(0, 'h', 'main', 77, 0, 0, 100)");
    EXPECT_FALSE(ui().getUIObjectIsExist("h"));
    EXPECT_TRUE(driver.window().messages.empty());
}

TEST_F(Heads, nameEachFileThatTheyRefuse) {
    const std::string show = "CreateHeadRole2(0, 'h', 'main', 1, 0, 0, 100)";
    const std::string measure = "GetArmatureActionTimeWithModelId(1, 1)";
    const struct {
        std::string file, bytes, script, told;
    } cases[] = {
        {"live/ann/skin.pn_", "?", show, "is no picture"},
        {"live/ann/hair", "[[[", show, "no character physics: it isn't a JSON object"},
        {"live/ann/smile", "[]", show, "no character expression: it isn't a JSON object"},
        {"live/ann/frown", "", show, "is empty"},
        {"live/ann/model", R"({"format": "model 1"})", show, R"(no character model: "canvas" needs numbers)"},
        {"live/ann/other", "{}", show, R"(no character motion: its "format" isn't "motion 1")"},
        {"live/ann/rise", "{", measure, "no character motion: "},
        {"music/voice/hi.mtn", "{", "PreloadVoiceWithModelId(1) RolePlayVoiceDelay(0, 'h', 1000)",
         "no character motion: "},
        {"music/voice/hi.mtn", "{", "GetVoiceTime(1000)", "no character motion: "},
        {"music/voice/hi.mtn", "", "GetVoiceTime(1000)", "is empty"},
        {"live/ann/puppet.json", R"({"model": 1})", show, R"(no character settings: "model" needs a text)"},
        {"live/ann/puppet.json", "{", measure, "no character settings: "},
    };
    for (const auto& [file, bytes, script, told] : cases) {
        write(file, bytes);
        driver.log.clear();
        order(script);
        std::erase_if(driver.log,
                      [name = file + ": "](const std::string& line) { return line.find(name) == line.npos; });
        EXPECT_EQ(driver.log.size(), 1u) << file << " " << script;
        for (const std::string& line : driver.log)
            EXPECT_NE(line.find(file + ": " + told), line.npos) << line;
    }
}

TEST_F(Heads, tellAMotionThatTheyLack) {
    showPuppet();
    logged();
    order("PlayTo(0, 'h', 'rise', true)");
    EXPECT_EQ(logged(), "");
    order("PlayTo(0, 'h', 'wave', true)");
    EXPECT_NE(logged().find("wave: no such motion group"), std::string::npos);
}

TEST_F(Heads, ofArmaturesFitTheirBox) {
    const struct {
        int height, wide;
        float scale, y; // the picture's scale of 50 % doubles the first
    } cases[] = {{400, 300, 1, 0}, {100, 800, 0.5f, 87.5f}, {0, 100, 4, 100}, {50, 0, 8, 0}, {0, -1, 2, 100}};
    for (const auto& c : cases) {
        configureBox(200, c.height, c.wide);
        order("CreateRoleHeadUINode(0, 'h', 'main', 2, 200999, 200000)");
        EXPECT_EQ(armature().worldScale(), Vec2(c.scale)) << c.height;
        EXPECT_EQ(armature().position(), Vec2(100, c.y)) << c.height;
    }
    order("CreateRoleHeadUINode(0, 'h', 'main', 77, 200000, 200000)");
    EXPECT_FALSE(ui().getUIObjectIsExist("h"));
}

TEST_F(Heads, ofArmaturesStandFadeAndSpeak) {
    configureBox(200, 100, 100);
    order("CreateHeadRole2(0, 'h', 'main', 2, 200000, 300000, 50) SetUINodePos(0, 'h', 400000, 50000)", 2500);
    EXPECT_EQ(ui().getNodeInfoFromName("h")->type, UINodeType::roleHead);
    EXPECT_EQ(armature().position(), Vec2(100 + 10, 100 + 20));
    EXPECT_EQ(armature().worldScale(), Vec2(1));
    EXPECT_EQ(armature().getAnimation().getPlayingAniID(), "idle");
    EXPECT_EQ(value(uiSpace, "GetArmatureActionTime('h', 'idle')"), "1000");
    EXPECT_EQ(driver.pixel(510, 170).r, 255);

    writePicture("shadow.png", 20, 20, {0, 0, 255});
    order("CreateUINodeSprite(0, 'shadow', 'h', 'shadow.png') SetUINodePos(0, 'shadow', 110000, 120000)");
    EXPECT_EQ(driver.pixel(510, 170).r, 0);
    order("SetPosZ(0, 'shadow', -1)");
    EXPECT_EQ(driver.pixel(510, 170).r, 255) << "what stands below 0 is behind the figure";
    order("AddUIObjectFunction(0, 'shadow', 1) SetFlowArrange(0, 'h', 1, 2, 0)");
    EXPECT_EQ(ui().getNode("shadow")->position().x, 190) << "a row ends at the edge of the box";

    order("SetRoleHeadModelPos(0, 'h', 2) SetOpacity(0, 'h', 100) SetAnchorPoint(0, 'h', 50, 50)");
    EXPECT_NEAR(driver.pixel(510, 170).r, 100, 1);
    order("SetRoleHeadModelPos(0, 'h', 1) RemoveUINode(0, 'h', false)");
    EXPECT_NEAR(driver.pixel(510, 48).r, 100, 1) << "it isn't cut off at the box";

    order(
        "PreloadVoiceWithModelId(1) RolePlayVoiceDelay(0, 'h', 1000) RolePlayVoiceWithResPathDelay(0, 'h', 'bye.ogg')");
    EXPECT_EQ(voices(), "music/voice/hi.ogg(stopped) music/voice/bye.ogg ");

    configure("box", record(2, 0, "box", "absent", "box__50", "box__50", 100, 0, 0, 0, 0));
    order("CreateHeadRole2(0, 'h', 'main', 2, 0, 0, 50) SetRoleHeadModelPos(0, 'h', 1) SetOpacity(0, 'h', 9)"
          "CreateRoleHeadUINode(0, 'fitted', 'main', 2, 0, 0)");
    EXPECT_TRUE(ui().getUIObjectIsExist("h")) << "an empty box";
    EXPECT_FALSE(ui().getUIObjectIsExist("fitted"));
}
