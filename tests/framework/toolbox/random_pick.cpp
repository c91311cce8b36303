#include "framework/toolbox/random_pick.h"

#include <gtest/gtest.h>

namespace {

TEST(RandomPick, followsTheWeights) {
    srand48(1);
    const u32 nothing[] = {0, 0}, single[] = {5}, thirds[] = {1, 0, 2}, rare[] = {1'000'000};
    u32 remainder = 77;
    EXPECT_EQ(Wrap::randomTestByModeType(0, nothing, remainder), -1);
    EXPECT_EQ(remainder, 77u);

    int counts[3] = {}, hits = 0;
    for (int i = 0; i < 30'000; ++i) {
        EXPECT_EQ(Wrap::randomTestByModeType(0, single, remainder), 0);
        EXPECT_LT(remainder, 5u);
        ++counts[Wrap::randomTestByModeType(0, thirds)];
        hits += Wrap::randomTestByModeType(1, rare) == 0;
    }
    EXPECT_NEAR(counts[0], 10'000, 500);
    EXPECT_EQ(counts[1], 0);
    EXPECT_NEAR(hits, 3'000, 300) << "one in ten";
}

}
