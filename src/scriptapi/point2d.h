// A place on the screen, as scripts know it.
#pragma once

#include <array>

struct Point2D {
    static constexpr const char* scriptKind = "Point2D";
    static constexpr std::array fieldNames{"x", "y"};
    float x{}, y{};
    bool operator==(const Point2D&) const = default;
};
