// Numbers of scripts, tables and servers never overflow: what is too large or too small becomes the
// nearest limit.
#pragma once

#include "framework/types.h"

#include <limits>
#include <utility>

// The fraction goes. Not a number becomes 0.
template<class Integer> Integer truncateTo(double value) {
    using Limits = std::numeric_limits<Integer>;
    if (value != value)
        return 0;
    if (value <= double(Limits::min()))
        return Limits::min();
    if (value >= double(Limits::max()))
        return Limits::max();
    return Integer(value);
}

// From any integer to any other: saturate<int>(i64(price) * count).
template<class Integer = i32> constexpr Integer saturate(auto value) {
    using Limits = std::numeric_limits<Integer>;
    if (std::cmp_less(value, Limits::min()))
        return Limits::min();
    return std::cmp_greater(value, Limits::max()) ? Limits::max() : Integer(value);
}

// For a running total in 64 bits: saturatedSum<i64>(total, more).
template<class Integer = i32> constexpr Integer saturatedSum(i64 a, i64 b) {
    i64 sum = 0;
    if (__builtin_add_overflow(a, b, &sum))
        sum = a < 0 ? std::numeric_limits<i64>::min() : std::numeric_limits<i64>::max();
    return saturate<Integer>(sum);
}

template<class Integer = i32> constexpr Integer saturatedProduct(i64 a, i64 b) {
    i64 product = 0;
    if (__builtin_mul_overflow(a, b, &product))
        product = (a < 0) != (b < 0) ? std::numeric_limits<i64>::min() : std::numeric_limits<i64>::max();
    return saturate<Integer>(product);
}
