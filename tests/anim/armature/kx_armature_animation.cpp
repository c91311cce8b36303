#include "anim/armature/kx_armature_animation.h"

#include "tables/fixture.h"

#include <cmath>

using Numbers = std::vector<float>;

namespace {

// An armature of the one bone "b". A frame is a second here.
struct Playback : TablesTest {
    KxArmatureAnimation& read(const std::string& movements) {
        put("a.xml", "<a><armatures><armature name='a'><b name='b'/></armature></armatures>"
                     "<animations><animation name='a'>" +
                         movements + "</animation></animations></a>");
        KxConnectionData loader;
        loader.addData("a.xml");
        animation.emplace(loader.getArmatureData("a"), loader.getAnimationData("a"), 1);
        animation->listener = [this](std::string_view event, const std::string&) {
            events += std::string(event) + "@" + std::to_string(frame) + " ";
        };
        frame = 0;
        events.clear();
        return *animation;
    }
    static std::string movement(const std::string& name, const std::string& times, const std::string& frames,
                                const std::string& timing = "") {
        return "<mov name='" + name + "' " + times + "><b name='b' " + timing + ">" + frames + "</b></mov>";
    }

    const KxTween& bone() const { return animation->getTween(0); }
    Numbers play(int frames, float step = 1) { // the bone's x after each
        Numbers places;
        while (frames--) {
            ++frame;
            animation->update(step);
            places.push_back(std::round(bone().pose().position.x));
        }
        return places;
    }

    std::optional<KxArmatureAnimation> animation;
    std::string events;
    int frame = 0;
};

const std::string swing = "<f dr='2' x='100'/><f dr='2' x='200'/>", reach = "<f dr='4' x='0'/><f x='100'/>";

TEST_F(Playback, FollowsTheKeyFrames) {
    const KxPlay loop{.loop = true}, twice{.loop = true, .count = 2};
    const struct {
        const char* reason;
        std::string times, frames, timing;
        KxPlay play;
        Numbers places;
        std::string events;
    } cases[] = {
        {"blends in, then loops",
         "to='3' drTW='4'",
         swing,
         "",
         loop,
         {50, 87, 100, 150, 200, 150, 100, 150},
         "start@3 loopComplete@7 "},
        {"counts each pass once",
         "drTW='4'",
         swing,
         "",
         {.loop = true, .count = 3},
         {100, 150, 200, 150, 100, 150, 200, 150, 100, 150, 200, 150, 100, 100},
         "start@1 loopComplete@5 loopComplete@9 complete@13 "},
        {"a single pass includes its transition",
         "drTW='4'",
         reach,
         "",
         {},
         {25, 50, 75, 100, 100},
         "start@1 complete@4 "},
        {"durations of the caller", "to='9' drTW='9'", reach, "", {1, 2}, {50, 100}, "start@1 complete@2 "},
        {"eases out", "drTW='4'", reach, "", {.easing = 1}, {38, 71, 92, 100}, "start@1 complete@4 "},
        {"eases in", "drTW='4'", reach, "", {.easing = -1}, {8, 29, 62, 100}, "start@1 complete@4 "},
        {"eases in and out", "drTW='4'", reach, "", {.easing = 2}, {15, 50, 85, 100}, "start@1 complete@4 "},
        {"a slow bone", "drTW='4'", swing, "sc='2'", loop, {100, 125, 150, 175, 200, 175}, "start@1 loopComplete@5 "},
        {"a late bone", "to='3' drTW='4'", swing, "dl='0.25'", loop, {75, 130, 150, 100, 150, 200}, "start@3 "},
        {"a delay wraps", "drTW='4'", swing, "dl='2.5'", loop, {200, 150, 100}, "start@1 "},
        {"a pose only blends in",
         "dr='1' to='3' drTW='9'",
         "<f x='100'/>",
         "",
         loop,
         {50, 87, 100, 100},
         "complete@3 "},
        {"a single pass without length", "", reach, "", {}, {100, 100}, "complete@1 "},
        {"passes without length take a frame",
         "",
         swing,
         "",
         twice,
         {100, 100, 100},
         "start@1 loopComplete@2 complete@3 "},
        {"a transition without length never ends", "to='0' drTW='4'", swing, "", loop, {0, 0, 0}, ""},
    };
    for (const auto& c : cases) {
        read(movement("m", c.times, c.frames, c.timing)).playTo("m", c.play);
        EXPECT_EQ(play(int(c.places.size())), c.places) << c.reason;
        EXPECT_EQ(events, c.events) << c.reason;
    }
}

TEST_F(Playback, ANewMovementStartsFromThePresentPose) {
    read(movement("turned", "dr='1'", "<f kX='390' kY='390' cX='2'/>") +
         movement("next", "to='3' drTW='2'", "<f kX='60' kY='60' cX='4'/><f cX='4' alpha='0'/>") +
         movement("hidden", "dr='1' to='2'", "<f cX='3' hide='1'/>") + "<mov name='without'/>");
    animation->playTo("turned");
    play(1);
    animation->playTo("next", {.loop = true});
    play(1);
    EXPECT_NEAR(bone().pose().rotation, 45, 1e-3) << "from 30, not from 0 or 390";
    EXPECT_NEAR(bone().pose().scale.x, 1.5, 1e-3) << "half of the way from 2 to what will show";
    EXPECT_EQ(bone().pose().alpha, 255);
    play(3);
    EXPECT_EQ(bone().pose().scale.x, 1) << "equal in both key frames";
    EXPECT_EQ(bone().pose().alpha, 0);

    animation->playTo("hidden");
    play(1);
    EXPECT_NEAR(bone().pose().scale.x, 1 + 2 * std::sqrt(0.5), 1e-3) << "from what showed";
    EXPECT_TRUE(bone().pose().visible);
    play(1);
    EXPECT_FALSE(bone().pose().visible);
    animation->playTo("hidden");
    play(1);
    EXPECT_EQ(bone().pose().scale.x, 3) << "a pose that it has already";
    animation->playTo("turned");
    play(1);
    EXPECT_TRUE(bone().pose().visible);
    animation->playTo("without");
    EXPECT_FALSE(bone().pose().visible);
    animation->playTo("turned");
    EXPECT_FALSE(bone().pose().visible) << "until the transition is over";
}

TEST_F(Playback, TheSpeedReturnsWhenAsked) {
    read(movement("m", "drTW='4'", swing));
    const auto firstSteps = [&] {
        animation->playTo("m", {.loop = true});
        return play(2);
    };
    for (const int frames : {9, 1}) { // to its end, or cut short by the next
        animation->playToByCount("m", 2, true);
        animation->setAnimationAcceleration(2);
        play(frames);
        EXPECT_EQ(firstSteps(), (Numbers{100, 150}));
    }
    animation->playToByCount("m", 2, false);
    animation->setAnimationAcceleration(2);
    play(9);
    EXPECT_EQ(firstSteps(), (Numbers{100, 200}));

    animation->setAnimationScale(0.5f, "b");
    EXPECT_EQ(firstSteps(), (Numbers{100, 150}));
    animation->setAnimationAcceleration(-1);
    EXPECT_EQ(play(1), Numbers{150}) << "never backwards";
    animation->setAnimationAcceleration(3e38f);
    animation->playToByCount("m", 2'000'000'000, false);
    play(2, 1000);
    EXPECT_EQ(animation->getPlayingAniID(), "");
}

TEST_F(Playback, PausesStopsAndLetsItsListenerGoOn) {
    read(movement("m", "drTW='4'", swing) + movement("once", "drTW='2'", reach));
    animation->listener = [this](std::string_view event, const std::string& name) {
        if (event == "complete")
            animation->playTo("m", {.loop = true});
        events += name + ":" + std::string(event) + " ";
    };
    animation->playToByCount("once", 1, false);
    animation->playTo("unknown");
    EXPECT_EQ(animation->getPlayingAniID(), "once");
    play(4);
    EXPECT_EQ(events, "once:start once:complete m:start ");
    animation->pause();
    EXPECT_EQ(play(1), Numbers{100});
    animation->resume();
    EXPECT_EQ(play(1), Numbers{150});
    animation->stop();
    EXPECT_EQ(play(1), Numbers{150});
    EXPECT_EQ(animation->getPlayingAniID(), "");
}

}
