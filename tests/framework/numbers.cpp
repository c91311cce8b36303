#include "framework/numbers.h"

#include "framework/containers/cycle_guard.h"
#include "framework/text/text.h"

#include <climits>
#include <gtest/gtest.h>

TEST(Numbers, StopAtTheirLimits) {
    EXPECT_EQ(saturate<u8>(-1), 0);
    EXPECT_EQ(saturate(3'000'000'000u), INT_MAX);
    EXPECT_EQ(saturatedSum(INT_MIN, -1), INT_MIN);
    EXPECT_EQ(saturatedSum<i64>(LLONG_MAX, 1), LLONG_MAX);
    EXPECT_EQ(saturatedProduct(-3, 7), -21);
    EXPECT_EQ(saturatedProduct(LLONG_MAX, -2), INT_MIN);
}

TEST(CycleGuard, EndsCirclesAndEndlessBranching) {
    const auto count = [](auto next) { // the steps of a walk that goes on twice from each record
        Kelm::CycleGuard guard;
        const std::function<int(u64)> walk = [&](u64 id) {
            const auto step = guard.enter(id);
            return step ? 1 + walk(next(id)) + walk(next(id)) : 0;
        };
        return walk(0);
    };
    EXPECT_EQ(count([](u64 id) { return (id + 1) % 3; }), 7);
    EXPECT_EQ(count([](u64 id) { return id + 1; }), 200'000);
}

TEST(Text, IsCutBetweenCharacters) {
    EXPECT_EQ(Wrap::cutUtf8("a\xE4\xB8\xAD"
                            "b",
                            3),
              "a");
    EXPECT_EQ(Wrap::cutUtf8("a\xE4\xB8\xAD"
                            "b",
                            4),
              "a\xE4\xB8\xAD");
    EXPECT_EQ(Wrap::cutUtf8("\x80\x80\x80\x80\x80\x80", 5).size(), 5u);
}
