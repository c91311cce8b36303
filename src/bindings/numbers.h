// Numbers of scripts on their way into integers: the fraction goes, and what is too large or too small
// becomes the nearest limit. Not a number becomes 0.
#pragma once

#include <limits>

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
