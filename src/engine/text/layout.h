// Breaking text into lines. All lengths are pixels.
#pragma once

#include <cstddef>
#include <span>
#include <vector>

namespace engine {

struct Letter { // one character of a text
    char32_t character = 0;
    int advance = 0;                               // of the pen
    int kerning = 0;                               // of the pen, towards the letter before in the same line
    int left = 0, right = 0, above = 0, below = 0; // its ink, from the pen at the base line
};

struct Line {
    std::size_t begin = 0, end = 0; // its letters; a blank at which the line was broken is none of them
};

// Text has one line more than it has line breaks. A width of 0 is no limit.
std::vector<Line> breakLines(std::span<const Letter> letters, int width);

} // namespace engine
