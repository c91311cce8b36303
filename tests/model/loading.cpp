#include "model/loading.h"

#include "model/loading_test.h"

namespace {

class Loading : public LoadingTest {
protected:
    bool start(const std::string& name, float timeOut) {
        Requirements wanted;
        const bool ask = waiters.join(wanted);
        ::load("test", timeOut, wanted, [this, name] { ended += name; });
        return ask;
    }

    Waiters waiters;
    std::string ended;
};

TEST_F(Loading, OneAnswerEndsAllThatWaitWithTheNextTick) {
    EXPECT_TRUE(start("a", 5));
    EXPECT_FALSE(start("b", 5));
    waiters.resolve(false);
    EXPECT_EQ(ended, "");
    frames();
    EXPECT_EQ(ended, "ab");
    EXPECT_TRUE(start("c", 5));
}

TEST_F(Loading, AsksAgainOnceNobodyWaits) {
    start("a", 1);
    start("b", 3);
    frames(2, 1.5f);
    EXPECT_EQ(ended, "a");
    EXPECT_FALSE(waiters.empty());
    frames(1, 2);
    EXPECT_EQ(ended, "ab");
    EXPECT_TRUE(start("c", 1));
}

TEST_F(Loading, LoadsThatOverlapDoNotWaitForALostAnswerForGood) {
    EXPECT_TRUE(start("a", 1));
    EXPECT_FALSE(start("b", 3));
    frames(2, 1.5f);
    EXPECT_TRUE(start("c", 3)) << "b still waits, but the load that asked has given up";
    EXPECT_FALSE(start("d", 3));
    waiters.resolve(true);
    frames();
    EXPECT_EQ(ended, "abcd");
}

TEST_F(Loading, AForgottenItemEndsItsLoadsButADroppedLoadIsSilent) {
    start("a", 5);
    waiters = {};
    frames();
    EXPECT_EQ(ended, "a");

    start("b", 5);
    queue().clearAll();
    EXPECT_TRUE(waiters.empty());
    EXPECT_EQ(ended, "a");
}

}
