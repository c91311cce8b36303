/*
 * Checks what a Live2D character shows after a given time. The fixture loads a model, small
 * motions and physics from generated data, and a test starts motions, expressions or switches on
 * the module. after() then moves the driver's clock, updates the module and reads one parameter,
 * so the expected numbers follow from key frames, fades and elapsed time. The last two tests need
 * no module and pass in the time themselves.
 */
#include "anim/live2d/l2d_module.h"
#include "anim/live2d/l2d_target_point.h"
#include "character/puppet.h"
#include "engine/testing/driver.h"

#include <gtest/gtest.h>

using engine::Vec2;

namespace {

struct Character : testing::Test {
    Character() {
        module.loadModelSetting(R"({"motions": {"rise": [{"file": "rise"}], "low": [{"file": "low"}],
            "other": [{"file": "other"}], "broken": [{"file": "broken"}],
            "soft": [{"file": "soft", "fade_in": 200, "fade_out": 400}]}})");
        module.loadModelData(puppet::model());
        const auto preload = [&](const char* group, const std::string& bytes) {
            module.preloadMotionGroup(*module.getSetting().findMotion(group, 0), bytes);
        };
        preload("rise", puppet::motion(1000, "A", "[0, 0], [1000, 50]"));
        preload("low", puppet::motion(500, "A", "[0, -20]"));
        preload("other", puppet::motion(500, "B", "[0, 40]"));
        preload("soft", puppet::motion(1000, "B", "[0, 80]"));
        preload("broken", "{");
        module.loadPhysics(puppet::physics);
        // Tests compare the whole log, so nothing that the loading above reported may stay in it.
        driver.log.clear();
    }
    float after(int ms, const char* id = "A") {
        driver.step(float(ms) / 1000);
        module.update();
        return value(id);
    }
    float value(const char* id) const { return module.getModel()->getParamFloat(id); }

    engine::Driver driver{{.drawing = false}};
    L2DModule module;
};

}

TEST_F(Character, startsOnlyHigherPrioritiesUntilItsMotionEnds) {
    EXPECT_EQ(module.startMotion("rise", {.priority = 0}), -1);
    EXPECT_GT(module.startMotion("rise", {.priority = 2}), 0);
    EXPECT_EQ(module.startMotion("low", {.priority = 2}), -1);
    EXPECT_FLOAT_EQ(after(400), 20);
    EXPECT_GT(module.startMotion("low", {.priority = 3}), 0);
    EXPECT_FLOAT_EQ(after(600), -20);
    EXPECT_FLOAT_EQ(after(600), -20) << "what the main motion did stays";
    EXPECT_EQ(module.startMotion("low", {.priority = 1}), 0) << "the last group, although it has ended";
    EXPECT_GT(module.startMotion("low", {.priority = 1, .force = true}), 0);

    EXPECT_EQ(module.getMotionDurationMsec("rise"), 1000);
    EXPECT_EQ(module.getMotionDurationMsec("broken"), 0);
}

TEST_F(Character, isUntouchedByAMotionThatDoesntStart) {
    module.startMotion("rise", {.priority = 1, .loop = true});
    EXPECT_EQ(module.startMotion("rise", {.priority = 9}), 0);
    EXPECT_EQ(module.startMotion("rise", {.priority = -1}), 0);
    EXPECT_EQ(module.startMotion("broken", {.priority = 9}), -1);
    EXPECT_EQ(module.startMotion("unknown", {.priority = -1}), -1);
    EXPECT_EQ(module.startMotion("low", {.index = 1, .priority = 9}), -1);
    // The refused starts neither restart the loop nor raise its priority: 1200 ms are one round
    // and 200 ms, so 0.2 * 50 = 10, and 2 still beats 1 below.
    EXPECT_FLOAT_EQ(after(1200), 10);
    EXPECT_GT(module.startMotion("low", {.priority = 2}), 0);
}

TEST_F(Character, laysMotionsUponEachOther) {
    const auto layer = [&](const char* group, int priority, float weight) {
        return module.startMotion(
            group, {.priority = priority, .loop = true, .force = true, .layered = true, .weight = weight});
    };
    module.startMotion("rise", {.priority = 1, .loop = true});
    EXPECT_GT(layer("low", 3, 0.5f), 0);
    EXPECT_FLOAT_EQ(after(200), (10 - 20) / 2);
    EXPECT_EQ(layer("other", 2, 1), -1) << "below the top layer";
    // A weight above 1 counts as 1, or B would come to 68 instead of 40. The -0.2 below counts as
    // 0 and leaves A to the main motion.
    EXPECT_GT(layer("other", 3, 1.7f), 0);
    EXPECT_FLOAT_EQ(after(200), 20) << "the same priority replaces";
    EXPECT_FLOAT_EQ(value("B"), 40);
    EXPECT_GT(layer("low", 4, -0.2f), 0);
    EXPECT_FLOAT_EQ(after(200), 30);

    module.stopMotionWithPriority(3);
    EXPECT_FLOAT_EQ(after(200, "B"), 0) << "a layer leaves nothing behind";
    // This stops the main motion too: A stays at the 40 it had at 800 ms, where 900 ms would give
    // 45.
    module.stopMotionWithPriority(-1);
    EXPECT_FLOAT_EQ(after(100), 40);

    layer("other", 5, 1);
    EXPECT_GT(module.startMotion("low", {.priority = -1}), 0);
    EXPECT_FLOAT_EQ(after(100), -20) << "without the weight that it had as a layer";
    EXPECT_FLOAT_EQ(value("B"), 0) << "a priority below 0 stops all";
}

TEST_F(Character, fadesAsItsSettingsSay) {
    module.startMotion("soft", {.priority = 1, .layered = true});
    // Half of the fade-in is over here. At 800 ms, 200 of the 400 ms of fade-out are left, so the
    // weight is a half again.
    EXPECT_FLOAT_EQ(after(100, "B"), 40);
    EXPECT_FLOAT_EQ(after(400, "B"), 80);
    EXPECT_FLOAT_EQ(after(300, "B"), 40);
}

TEST_F(Character, holdsOneExpression) {
    module.runExpression("smile");
    module.loadExpression("smile", R"({"fade_in": 200, "fade_out": 400, "params": [{"id": "A", "val": 40}]})");
    module.loadExpression("normal", "{}");
    module.runExpression("smile");
    module.runExpression("frown");
    EXPECT_EQ(driver.log, std::vector<std::string>{"expression[frown] is null "});
    EXPECT_FLOAT_EQ(after(100), 20);
    EXPECT_FLOAT_EQ(after(60'000), 40);
    // Smile now fades out by its own 400 ms, so 200 ms leave half of 40.
    module.runExpression("normal");
    EXPECT_FLOAT_EQ(after(200), 20);
    EXPECT_FLOAT_EQ(after(200), 0);

    module.runExpression("smile", false, 1000, 0);
    EXPECT_FLOAT_EQ(after(500), 20);
    // With true the file's own times count and not the 1000 ms: 100 of 200 ms give half of 40.
    module.runExpression("smile", true, 1000, 0);
    EXPECT_FLOAT_EQ(after(100), 20);

    module.releaseExpressions();
    module.runExpression("smile");
    EXPECT_FLOAT_EQ(after(100), 0);
}

TEST_F(Character, movesItsLipsAboveAllElse) {
    module.startMotion("low", {.loop = true});
    EXPECT_GT(module.startTempMotion(puppet::motion(700, "A", "[0, 60]")), 0);
    EXPECT_EQ(module.getLipSyncMotionMSec(), 700);
    EXPECT_FLOAT_EQ(after(10), 60);
    // Unreadable bytes still end the temporary motion before them, so A falls back to the looping
    // one.
    EXPECT_EQ(module.startTempMotion("no motion"), 0);
    EXPECT_EQ(module.getLipSyncMotionMSec(), 0);
    EXPECT_FLOAT_EQ(after(10), -20);
}

TEST_F(Character, blinksWhileNoMainMotionPlays) {
    const auto waitForBlink = [&] {
        // The 8200 ms have to outlast the longest pause between blinks, as a wait without a blink
        // is also taken as proof that none comes.
        for (int ms = 0; ms < 8200; ms += 25)
            if (after(25, "PARAM_EYE_L_OPEN") < 1)
                return true;
        return false;
    };
    ASSERT_TRUE(waitForBlink());
    // A blink takes 100 ms to close, 50 ms shut and 150 ms to open. The wait has used up the frame
    // at 0.75; on the way up, 25 of 150 ms add 1/6.
    for (const float open : {0.5f, 0.25f, 0.0f, 0.0f, 0.0f, 1 / 6.0f, 2 / 6.0f, 0.5f, 4 / 6.0f, 5 / 6.0f, 1.0f})
        EXPECT_FLOAT_EQ(after(25, "PARAM_EYE_R_OPEN"), open);

    ASSERT_TRUE(waitForBlink());
    module.setEyeBlinkOn(false);
    EXPECT_EQ(value("PARAM_EYE_L_OPEN"), 1);
    EXPECT_FALSE(waitForBlink());
    module.setEyeBlinkOn(true);
    EXPECT_TRUE(waitForBlink());
    // Looped, as a motion that ended after 1000 ms would let the blinks return during the wait.
    module.startMotion("rise", {.loop = true});
    EXPECT_FALSE(waitForBlink());
}

TEST_F(Character, breathesAndLooksWithoutAddingUp) {
    EXPECT_EQ(after(750, "PARAM_BREATH"), 0);
    module.setBreathOn(true);
    module.onModelDrag({0.5f, -1});
    // The phase counts from the start, even while breath is off: 750 ms are a quarter of a 3 s
    // round, 2250 ms three quarters, and with 4.5 s the same 2250 ms are half, which gives 0.5.
    EXPECT_FLOAT_EQ(after(0, "PARAM_BREATH"), 1);
    EXPECT_NEAR(after(1500, "PARAM_BREATH"), 0, 1e-6);
    module.setBreathDuration(4.5f);
    EXPECT_NEAR(after(0, "PARAM_BREATH"), 0.5, 1e-6);
    EXPECT_EQ((std::vector{value("PARAM_ANGLE_X"), value("PARAM_ANGLE_Y"), value("PARAM_BODY_ANGLE_X"),
                           value("PARAM_EYE_BALL_X"), value("PARAM_EYE_BALL_Y")}),
              (std::vector<float>{15, -30, 5, 0.5f, -1}));
}

TEST_F(Character, calmsItsHairWhenPhysicsIsSwitchedOn) {
    module.setPhysicalController({3, 2});
    after(20);
    EXPECT_EQ(value("PARAM_PHYSICAL_CONTROLLER_X"), 0);
    module.setPhysicsEnable(true);
    for (int i = 0; i < 10; ++i)
        after(20);
    EXPECT_EQ(value("PARAM_PHYSICAL_CONTROLLER_Y"), 2);
    const float before = value("HAIR"), swinging = after(20, "HAIR");
    EXPECT_GT(swinging - before, 2);

    module.setPhysicsEnable(false);
    EXPECT_EQ(value("PARAM_PHYSICAL_CONTROLLER_X"), 0);
    module.setPhysicsEnable(true);
    // One step moved the hair by more than 2 before; now it moves by 0.5 at most, so the swing is
    // gone but the position is kept.
    EXPECT_NEAR(after(20, "HAIR"), swinging, 0.5);
    for (int i = 0; i < 200; ++i)
        after(20);
    EXPECT_NEAR(value("HAIR"), 30, 0.1);
}

TEST(L2DEyeBlink, takesItsOwnTimes) {
    const auto model = character::Model::load(puppet::model());
    L2DEyeBlink blink;
    blink.setInterval(5); // a pause is over within 10 ms
    blink.setEyeMotion(20, 30, 40);
    character::Milliseconds now = 0;
    // The blink starts at 20 ms, is shut from 40 to 70 and open at 110; the next one starts at
    // 120.
    for (const float open : {1.0f, 1.0f, 0.5f, 0.0f, 0.0f, 0.0f, 0.0f, 0.25f, 0.5f, 0.75f, 1.0f, 1.0f, 0.5f}) {
        blink.setParam(*model, now += 10);
        EXPECT_EQ(model->getParamFloat("PARAM_EYE_L_OPEN"), open) << now;
    }
}

TEST(L2DTargetPoint, speedsUpAndBrakes) {
    L2DTargetPoint point;
    point.set({0.6f, -0.8f});
    point.update(0);
    EXPECT_EQ(point.getFace(), Vec2(0));
    character::Milliseconds now = 0;
    // Each step is 0.024 longer than the last until it is 0.12, and 0.12 in 30 ms are 4 in a
    // second.
    for (const float way : {0.024f, 0.072f, 0.144f, 0.24f, 0.36f, 0.48f}) { // up to four lengths in a second
        point.update(now += 30);
        point.update(now); // drawn twice
        EXPECT_NEAR(point.getFace().x, 0.6f * way, 1e-5);
        EXPECT_NEAR(point.getFace().y, -0.8f * way, 1e-5);
    }
    for (int i = 0; i < 30; ++i) {
        point.update(now += 30);
        EXPECT_LT(point.getFace().x, 0.61f);
    }
    EXPECT_NEAR(point.getFace().x, 0.6f, 0.002);
}
