/*
 * Checks the pendulum that moves hair, by steering parameter A and reading the swing from HAIR and
 * its speed from B. hangUp builds the hair and gives it a first update at rest; then a test
 * changes A and lets angleAfter run frames on a clock that goes on through the whole test.
 */
#include "character/physics_hair.h"
#include "character/model.h"
#include "puppet.h"

#include <gtest/gtest.h>

using namespace character;
using Source = PhysicsHair::Source;

namespace {

struct Hair : testing::Test {
    void hangUp(float length, float airResistance, float mass, Source source, float scale = 1) {
        hair = PhysicsHair(length, airResistance, mass);
        hair.addSrcParam(source, "A", scale, 1);
        hair.addTargetParam(PhysicsHair::Target::angle, "HAIR", 1, 1);
        hair.addTargetParam(PhysicsHair::Target::angleSpeed, "B", 0.5f, 1);
        model->setParamFloat("A", 0);
        // Lets the hair take its place with A at 0, so that a later change of A counts as
        // movement.
        hair.update(*model, time);
    }
    float angleAfter(int frames, int frameMs = 20) {
        for (; frames > 0; --frames)
            hair.update(*model, time += frameMs);
        return model->getParamFloat("HAIR");
    }

    std::unique_ptr<Model> model = Model::load(puppet::model());
    PhysicsHair hair{1, 1, 1};
    Milliseconds time = 0;
};

}

TEST_F(Hair, swingsLikeAPendulumAtAnyFrameRate) {
    for (const int frameMs : {10, 50}) {
        hangUp(0.993f, 0, 1, Source::angle); // there and back in two seconds
        // The hair now swings about 10, from 0 to 20 and back. Its speed in the middle is 10 times
        // pi, 31.4 degrees a second, of which B gets half.
        model->setParamFloat("A", 10);
        EXPECT_NEAR(angleAfter(500 / frameMs, frameMs), 10, 0.3);
        EXPECT_NEAR(model->getParamFloat("B"), 0.5 * 31.4, 0.3);
        EXPECT_NEAR(angleAfter(500 / frameMs, frameMs), 20, 0.3);
        EXPECT_NEAR(angleAfter(1000 / frameMs, frameMs), 0, 0.5); // the steps damp it a little
    }
}

TEST_F(Hair, lagsBehindItsRootAndComesToRest) {
    hangUp(0.2f, 0.5f, 0.14f, Source::x, 0.01f);
    EXPECT_EQ(angleAfter(5), 0);
    model->setParamFloat("A", 5); // 5 cm to the right
    // The root has moved and the tip stays behind; by the next check it has swung past the root to
    // the other side.
    EXPECT_LT(angleAfter(2), -8);
    EXPECT_GT(angleAfter(22), 2);
    EXPECT_NEAR(angleAfter(200), 0, 0.05);
}

TEST_F(Hair, hangsStillWhenItsHeadShowsAgain) {
    hangUp(0.2f, 0.5f, 0.14f, Source::x, 0.01f);
    angleAfter(5);
    model->setParamFloat("A", 10); // while nobody looked
    // After a gap of five seconds the hair starts at rest at its new place. The loop below makes
    // sure that no swing follows later.
    EXPECT_NEAR(angleAfter(1, 5000), 0, 0.1);
    for (int frame = 0; frame < 50; ++frame)
        EXPECT_NEAR(angleAfter(1), 0, 0.1) << frame;
}

TEST_F(Hair, swaysNoMoreAfterASlowFrame) {
    hangUp(0.2f, 0.5f, 0.14f, Source::x, 0.01f);
    const auto widest = [&](int frames, int frameMs) {
        float angle = 0;
        for (; frames > 0; --frames) {
            // Sets the root for the time that angleAfter is about to reach, 5 cm to either side at
            // most.
            model->setParamFloat("A", 5 * std::sin(float(time + frameMs) / 500));
            angle = std::max(angle, std::abs(angleAfter(1, frameMs)));
        }
        return angle;
    };
    // Lets the first swings die down before the usual width is measured.
    widest(200, 33);
    const float usual = widest(100, 33);
    EXPECT_GT(usual, 1);
    // The sway goes on between rounds, so the slow frame strikes at different points of it.
    for (int i = 0; i < 20; ++i)
        EXPECT_LT(std::max(widest(1, 150), widest(40, 33)), usual * 1.3f) << i;
    EXPECT_GT(widest(50, 110), usual / 2) << "on a slow device it moves, too";
}

TEST_F(Hair, survivesAbsurdNumbers) {
    // With a scale of 3e38 and A at 90 the source overflows a float, yet the tip must stay finite.
    for (const float number : {0.0f, -1.0f, 3e38f}) {
        hangUp(number, number, number, Source::y, 3e38f);
        model->setParamFloat("A", 90);
        angleAfter(2, 2'000'000'000);
        model->setParamFloat("A", 0);
        angleAfter(3);
        EXPECT_TRUE(engine::isFinite(hair.tip.position)) << number;
    }
}
