/*
 * Checks the reading of particle effects and what a running system draws. Most tests start from
 * still(), change the few values they are about, put the system into the scene and step the driver
 * by fixed times. Particles show as small squares on black, so their places can be read from
 * single pixels or from columns(). The first step of a new system brings no particles, which is
 * why many tests take one step more than the time they check.
 */
#include "engine/pictures/particle_system.h"

#include "engine/files/files.h"
#include "engine/gpu/canvas.h"
#include "engine/scene/stage.h"
#include "engine/scratch.h"
#include "engine/testing/driver.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

const Color white{255, 255, 255}, nothing{0, 0, 0};

ParticleEffect still() { // squares of 2 x 2 that stay where they are born, 4 in a tick of 0.25 s
    ParticleEffect effect;
    effect.total = 100;
    effect.rate = 16;
    effect.life.value = 10;
    effect.startSize.value = 2;
    // A negative end size keeps the start size for the whole life.
    effect.endSize.value = -1;
    return effect;
}

TEST(ParticleEffect, readsItsFile) {
    const Scratch scratch;
    Files files("");
    files.setSearchPaths({scratch.path});
    scratch.write("Particles/fire.plist", R"(<plist><dict>
        <key>texture</key> <string>spark.pn_</string>
        <key>total</key> <integer>50</integer>
        <key>life</key> <real>1.5</real>
        <key>lifeVariance</key> <real>0.5</real>
        <key>startColorVariance</key> <array> <real>0.1</real> <real>0.2</real> <real>0.3</real> <real>0</real> </array>
        <key>gravity</key> <string>{0,-9.5}</string>
        <key>radiusMode</key> <true/>
        <key>blend</key> <array> <integer>4</integer> <integer>1</integer> </array>
    </dict></plist>)");
    // The picture's name is taken relative to the effect's own directory. Keys that the file lacks
    // keep their defaults, such as a start colour of 1 and a duration of -1, and the numbers 4 and
    // 1 become the factors srcAlpha and one.
    const auto effect = ParticleEffect::load("Particles/fire.plist");
    ASSERT_TRUE(effect);
    EXPECT_EQ(effect->texture, "Particles/spark.pn_");
    EXPECT_EQ(effect->total, 50);
    EXPECT_EQ(effect->life.value, 1.5f);
    EXPECT_EQ(effect->life.variance, 0.5f);
    EXPECT_EQ(effect->startColor.value, glm::vec4(1));
    EXPECT_EQ(effect->startColor.variance, glm::vec4(0.1f, 0.2f, 0.3f, 0));
    EXPECT_EQ(effect->gravity, Vec2(0, -9.5f));
    EXPECT_TRUE(effect->radiusMode);
    EXPECT_EQ(effect->blend, (Blend{Factor::srcAlpha, Factor::one}));
    EXPECT_EQ(effect->duration, -1);

    scratch.write("broken.plist", "broken");
    EXPECT_FALSE(ParticleEffect::load("broken.plist"));
    EXPECT_FALSE(ParticleEffect::load("missing.plist"));
}

struct ParticleSystemTest : testing::Test {
    Driver driver;

    Ref<ParticleSystem> show(ParticleEffect effect, Vec2 position) {
        const auto system = make<ParticleSystem>(std::move(effect));
        // Set before the system joins the scene, so the way here doesn't count as movement of the
        // emitter.
        system->setPosition(position);
        Stage::get().scene()->add(system);
        return system;
    }
    // Finds white pixels with black to their left. Squares that touch or overlap count as one, and
    // tinted ones aren't found.
    std::vector<int> columns(int y) { // where squares begin in a row of pixels
        std::vector<int> found;
        for (int x = 1; x < 960; ++x)
            if (driver.pixel(x, y) == white && driver.pixel(x - 1, y) == nothing)
                found.push_back(x);
        return found;
    }
};

TEST_F(ParticleSystemTest, movingFreeEmitterLeavesAnEvenTrail) {
    const auto system = show(still(), {100, 100});
    driver.step(0.25f);
    EXPECT_EQ(system->alive(), 0);
    system->restart(); // without those that became due meanwhile
    // Each step moves the emitter by 40 and brings 4 particles, spread along the way 10 apart:
    // 100, 110, 120, 130, then on from 140. A square of 2 centred on 100 begins at 99, hence 99 +
    // 10 * i.
    for (int x = 140; x <= 260; x += 40) {
        system->setPosition({x, 100});
        driver.step(0.25f);
    }
    EXPECT_EQ(system->alive(), 16);
    std::vector<int> even;
    for (int i = 0; i < 16; ++i)
        even.push_back(99 + 10 * i);
    EXPECT_EQ(columns(100), even);

    system->place = ParticleSystem::Place::grouped;
    // A step of no time draws the particles again without ageing them. Grouped, all 16 lie on the
    // system at 260 and look like one square.
    driver.step(0);
    EXPECT_EQ(columns(100), std::vector<int>{259});

    system->place = ParticleSystem::Place::free;
    const Ref<Node> held = system->detach();
    system->restart();
    // Moved while outside the scene, so the births aren't spread between 260 and 500.
    system->setPosition({500, 100});
    Stage::get().scene()->add(held);
    driver.step(0.25f);
    EXPECT_EQ(columns(100), std::vector<int>{499}) << "it didn't go there, it was put there";
}

TEST_F(ParticleSystemTest, placesHoldAgainstMovingParents) {
    const auto parent = make<Node>();
    Stage::get().scene()->add(parent);
    parent->setScale({0.5f, 0.5f});
    ParticleEffect effect = still();
    effect.startSize.value = 4; // 2 in the world
    const auto system = show(effect, {200, 100});
    // Moves the system from the scene to the parent. Scaled by a half, (200, 100) becomes (100,
    // 50) in the world, and the square begins at 99.
    parent->add(system);
    driver.step(0.25f, 2);
    EXPECT_EQ(columns(50), std::vector<int>{99});

    // Free particles stay at 100 in the world; relative ones go along with the parent to 300 + 100
    // = 400.
    parent->setPosition({300, 0});
    system->stopEmitting();
    driver.step(0);
    EXPECT_EQ(columns(50), std::vector<int>{99}); // free
    system->place = ParticleSystem::Place::relative;
    driver.step(0);
    EXPECT_EQ(columns(50), std::vector<int>{399});
    // Relative particles follow the parent but not the system itself, which is now at 300 + 150 =
    // 450.
    system->setPosition({300, 100});
    driver.step(0);
    EXPECT_EQ(columns(50), std::vector<int>{399});
}

TEST_F(ParticleSystemTest, gravityAndSpeedMoveThem) {
    ParticleEffect effect = still();
    effect.total = 1;
    effect.angle.value = 90;
    effect.speed.value = 100;
    effect.gravity = {40, 0};
    show(effect, {100, 100});
    // Gravity changes the speed before the speed moves the particle: 20 and then 40 a second, each
    // for half a second, give 10 + 20 = 30, where the exact curve would give 20.
    driver.step(0.5f, 3); // two steps of its own: x = 10 + 20, y = 50 + 50
    EXPECT_EQ(driver.pixel(130, 200), white);
    EXPECT_EQ(driver.pixel(132, 200), nothing);
}

TEST_F(ParticleSystemTest, radiusModeCirclesAndColoursFade) {
    ParticleEffect effect = still();
    effect.total = 1;
    effect.life.value = 2;
    effect.radiusMode = true;
    effect.startRadius.value = 50;
    effect.endRadius.value = 150;
    effect.turnPerSecond.value = 90;
    effect.endColor.value = {1, 0, 0, 1};
    show(effect, {300, 300});
    // Halfway from 50 to 150 the radius is 100, and the quarter turn leads from the right to
    // straight above the centre, to (300, 400). Green and blue are halfway from 255 to 0.
    driver.step(0.5f, 3); // one second: a quarter turn counter-clockwise, at half its life
    EXPECT_EQ(driver.pixel(300, 400), (Color{255, 128, 128}));
}

TEST_F(ParticleSystemTest, theShortestLifeShowsAsItBegins) {
    ParticleEffect effect = still();
    // The smallest float above zero. A change per second such as (100 - 2) / life would overflow
    // to infinity, and infinity times a step of 0 is not a number.
    effect.life.value = 1e-45f;
    effect.endSize.value = 100;
    effect.endColor.value = {1, 0, 0, 1};
    effect.radiusMode = true;
    effect.endRadius.value = 50;
    show(effect, {100, 100});
    driver.step(0.25f);
    driver.step(0); // they are born, and don't age
    EXPECT_EQ(columns(100), std::vector<int>{99});
}

TEST_F(ParticleSystemTest, whatOutgrowsAllNumbersIsNotDrawn) {
    ParticleEffect effect = still();
    // Close to the largest float, about 3.4e38, so the speed overflows after a few steps of a
    // second.
    effect.gravity = {3e38f, 0};
    effect.total = 1;
    show(effect, {100, 100});
    driver.step(1, 5);
    EXPECT_EQ(Canvas::get().drawCalls(), 0);
}

TEST_F(ParticleSystemTest, finishedSystemStaysEmpty) {
    ParticleEffect effect = still();
    effect.duration = 0.6f;
    effect.life.value = 0.3f;
    const auto system = show(effect, {100, 100});
    // Emission ends after 0.6 s and a particle lives 0.3 s, so some are left after three steps and
    // none after five. The system remains in its parent all the same, ready for restart().
    driver.step(0.25f, 3);
    EXPECT_GT(system->alive(), 0);
    driver.step(0.25f, 2);
    EXPECT_EQ(system->alive(), 0);
    EXPECT_EQ(system->parent(), Stage::get().scene());
    system->restart();
    driver.step(0.25f);
    EXPECT_EQ(system->alive(), 4);
}

} // namespace
