// The rules of the game that are written in Lua, in the formula space. Each answers nothing when that
// space is missing, the function fails, or a result is of the wrong kind. Results beyond an int end at
// its limits.
#pragma once

#include "framework/types.h"

#include <optional>
#include <span>
#include <string_view>

namespace Config {

struct AttributeFunction;

struct AttributeGrowthInputPair {
    u16 key{};
    i32 value{};
};

}

// In the results of the first four, a fraction is cut off and counts as one more: 2.5 is 3, -2.5 is -1.

struct Exchange {
    int amount; // 0 when the formula doesn't say
    int price;  // `priceLimit` when it doesn't say
};
std::optional<Exchange> computeFundExchange(i64 function, i64 property, i64 amount, i64 held, int priceLimit);
std::optional<Exchange> computeTimeAccelerate(i64 function, i64 seconds, int priceLimit);

struct Period {
    int start;
    int length; // negative: without end
};
// Nothing too when the period begins before `earliest` or is over at `time`.
std::optional<Period> computePeriodTiming(std::string_view rule, i64 parameter, i64 earliest, i64 time);

struct ScoreContend {
    int first, second;
};
std::optional<ScoreContend> computeScoreContend(i64 method, i64 parameter, i64 ownFund, i64 targetFund, i64 c, i64 d,
                                                bool attacker, i64 assess, i64 f);

// In the results of the others, a fraction is cut off.

std::optional<int> computeWeightLockRatio(u32 rule, i64 parameter, std::span<const int> keptWeights,
                                          std::span<const int> freeWeights);

// 0 for no function, and when it fails.
int computeAtrributeFromRule(const Config::AttributeFunction& function, int value,
                             std::span<const Config::AttributeGrowthInputPair> inputs);

// The game itself calls none of these.

std::optional<int> computeTunshi_qiangdu(int a);
std::optional<int> computeGet_yangchengtexing(int a, int b);
std::optional<int> computeGet_shuxingbianhuan(int a, int b);
std::optional<int> computeGet_Skillbound(int a);
