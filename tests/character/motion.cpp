/*
 * Checks how motions write their curves into a model over time, alone, looped and overlapping in a
 * queue, and which files they are read from. The tests start motions in a shared queue at a given
 * time, then at brings the model back to rest, updates it from the queue and reads one parameter.
 * Whether a motion has ended is asked after that update.
 */
#include "character/motion.h"
#include "character/model.h"
#include "puppet.h"

#include <gtest/gtest.h>

using namespace character;

namespace {

struct Motions : testing::Test {
    static std::shared_ptr<Motion> make(const std::string& id, const std::string& keys, Playback playback) {
        const auto motion = Motion::load(puppet::motion(1000, id, keys));
        motion->playback = playback;
        return motion;
    }
    float at(Milliseconds time, const char* id = "A") { // from a model at rest
        // Fades and weights blend with what the model holds, so without this the result of the
        // previous call would leak into the next.
        model->loadParam();
        queue.updateParam(*model, time);
        return model->getParamFloat(id);
    }

    std::unique_ptr<Model> model = Model::load(puppet::model());
    MotionQueue queue;
};

}

TEST_F(Motions, playFadeAndLoop) {
    // The curve goes from 20 at 200 ms to 80 at 600 ms, in a motion of 1000 ms. At 300 ms it is 20
    // + 60 / 4 = 35; at 800 ms with a fade out of 400 ms half of 80 is left.
    const struct {
        const char* reason;
        Playback playback;
        Milliseconds time;
        float value;
        bool finished;
    } cases[] = {
        {"holds its first key", {0, 0}, 100, 20, false},
        {"goes evenly between keys", {0, 0}, 300, 35, false},
        {"reaches its last pose in a long frame", {0, 0}, 5000, 80, true},
        {"fades in", {200, 0}, 100, 10, false},
        {"fades out before its end", {0, 400}, 800, 40, false},
        {"has a weight", {.fadeIn = 0, .fadeOut = 0, .weight = 0.25f}, 800, 20, false},
        {"loops, and fades in once", {.fadeIn = 200, .loop = true}, 3100, 20, false},
        {"loops, and fades in each time", {.fadeIn = 200, .loop = true, .loopFadeIn = true}, 3100, 10, false},
        {"takes fades below 0 as none", {-5, -5}, 100, 20, false},
    };
    for (const auto& c : cases) {
        queue.stopAllMotions();
        // Starts at 7000, so that a time not counted from the start would show.
        queue.startMotion(make("A", "[200, 20], [600, 80]", c.playback), 7000);
        EXPECT_FLOAT_EQ(at(7000 + c.time), c.value) << c.reason;
        EXPECT_EQ(queue.isFinished(), c.finished) << c.reason;
    }
}

TEST_F(Motions, fadeOutWhenTheNextStarts) {
    const auto first = make("A", "[0, 80]", {.fadeIn = 0, .fadeOut = 400, .loop = true});
    EXPECT_EQ(queue.startMotion(first, 0), 1);
    first->playback.fadeOut = 0; // counts for its next start
    EXPECT_EQ(queue.startMotion(make("B", "[0, 60]", {0, 0}), 5000), 2);
    // The first motion began its fade at 5000, when the second started: after 200 of 400 ms half
    // of 80 remains.
    EXPECT_FLOAT_EQ(at(5200), 40);
    EXPECT_FLOAT_EQ(at(5200, "B"), 60);
    EXPECT_FLOAT_EQ(at(5400), 0);
    // The frame at the exact end still plays; a millisecond later the queue has nothing to do.
    EXPECT_TRUE(queue.updateParam(*model, 6000));
    EXPECT_FALSE(queue.updateParam(*model, 6001));
}

TEST_F(Motions, dontPileUpWhileNobodyPlaysThem) {
    // The fade lasts for weeks, so no motion ends by itself. The queue keeps 16 of the 1000,
    // besides the pointer held here.
    const auto motion = make("A", "[0, 1]", {.fadeOut = 2'147'483'647, .loop = true});
    for (int i = 0; i < 1000; ++i)
        queue.startMotion(motion, i);
    EXPECT_EQ(motion.use_count(), 1 + 16);
}

TEST_F(Motions, comeFromFiles) {
    const auto smooth = Motion::load(
        R"({"format": "motion 1", "length": 1234, "smooth": true, "curves": {"A": [[0, 0], [400, 64]], "X": [[0, 1]]}})");
    EXPECT_EQ(smooth->passMsec(), 1234);
    // A quarter of the way, the smooth curve has covered 3/16 - 2/64 = 0.15625 of 64, which is 10;
    // a straight one would give 16. The curve for X, which the model lacks, does no harm.
    smooth->updateParamExe(*model, 100, 1);
    EXPECT_FLOAT_EQ(model->getParamFloat("A"), 10);

    for (const std::string& wrong : {std::string(), puppet::model(), puppet::motion(0, "A", "[0, 1]"),
                                     puppet::motion(2'000'000'000, "A", "[0, 1]"), puppet::motion(9, "A", ""),
                                     puppet::motion(9, "A", "[0]"), puppet::motion(9, "A", "[5, 1], [5, 2]")})
        EXPECT_FALSE(Motion::load(wrong)) << wrong.substr(0, 80);
}
