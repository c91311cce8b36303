#include "launch/transfer/worker.h"

#include "launch/game.h"

#include <gtest/gtest.h>

namespace {

struct Progress {
    u32 phase = 0;
    std::string report;
};

}

TEST(Worker, WaitsAtAHeldPhaseUntilTheWholeMaskIsClear) {
    Worker<Progress> worker(-20);
    worker.setHolds(1u << 3);
    std::atomic<int> passed = 0;
    ASSERT_TRUE(worker.start([&] {
        worker.publish([](Progress& progress) { progress.phase = 2; });
        passed += worker.waitAt(2); // not held
        EXPECT_FALSE(worker.waitAt(3));
        worker.publish([](Progress& progress) { progress.phase = 3; });
        passed += worker.waitAt(3);
    }));
    EXPECT_FALSE(worker.start([] {}));
    waitWhile([&] { return worker.getBlockingMask() != 8; });
    EXPECT_EQ(worker.snapshot().phase, 3u);
    worker.modifyBlockingMask(1, true); // the scripts hold it as well
    worker.modifyBlockingMask(8, false);
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    EXPECT_EQ(passed, 1);
    worker.modifyBlockingMask(1, false);
    waitWhile([&] { return worker.isActive(); });
    EXPECT_EQ(passed, 2);
    EXPECT_EQ(worker.getError(), 0);
}

TEST(Worker, StopsInTheMiddleOfAHoldOrAPause) {
    Worker<Progress> held(-20), paused(-20);
    held.setHolds(~0u);
    held.start([&] { EXPECT_FALSE(held.waitAt(0)); });
    held.stop();
    EXPECT_EQ(held.getError(), -20);
    paused.start([&] {
        paused.pause(std::chrono::hours(1));
        EXPECT_FALSE(paused.checkContinue());
    });
    paused.stop();
    EXPECT_FALSE(paused.isActive());
    EXPECT_EQ(paused.getError(), -20);
}

TEST(Worker, StartsNothingWhileItStops) {
    Worker<Progress> worker(-20);
    worker.setHolds(~0u);
    ASSERT_TRUE(worker.take());
    std::thread user([&] {
        waitWhile([&] { return worker.checkContinue(); });
        worker.release();
        EXPECT_FALSE(worker.start([&] { worker.waitAt(0); })) << "nobody would release that hold";
    });
    worker.stop();
    user.join();
}

TEST(Worker, KeepsTheFirstErrorAndTheRightReport) {
    const auto run = [](auto& worker) {
        worker.start([&] {
            worker.setError(-7);
            worker.fail("later", -8);
        });
        waitWhile([&] { return worker.isActive(); });
        return std::pair(worker.getError(), worker.snapshot().report);
    };
    Worker<Progress> last(-1);
    EXPECT_EQ(run(last), std::pair(-7, std::string("later")));
    Worker<Progress> first(-1, Worker<Progress>::firstReport);
    EXPECT_EQ(run(first), std::pair(-7, std::string("")));
}

TEST(Worker, LosesNoTaskThatIsQueuedWhileItEnds) {
    Worker<Progress> worker(-1);
    int queued = 0, done = 0; // under the mutex
    for (int i = 0; i < 2000; ++i) {
        {
            const std::lock_guard lock(worker.getMutex());
            ++queued;
        }
        worker.start(
            [&] {
                const std::lock_guard lock(worker.getMutex());
                done = queued;
            },
            [&] { return done != queued; });
    }
    waitWhile([&] { return worker.isActive(); });
    EXPECT_EQ(done, 2000);
}
