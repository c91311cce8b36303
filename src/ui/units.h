// Scripts count in thousandths of a pixel, the engine in points.
#pragma once

#include "engine/base/screen.h"
#include "framework/numbers.h"

#include <cmath>

inline float PixelToPoint(float pixels) { return pixels / engine::Screen::get().contentScale; }
inline float PointToPixel(float points) { return points * engine::Screen::get().contentScale; }

inline int toMilli(double value) { return truncateTo<int>(std::round(value * 1000)); } // 0.005f lies below 0.005
inline float fromMilli(int thousandths) { return float(thousandths) / 1000; }

inline float pointsOf(int milliPixels) { return PixelToPoint(fromMilli(milliPixels)); }
inline int milliPixelsOf(float points) { return toMilli(PointToPixel(points)); }
