// Breaking text into lines. All lengths are pixels.
#pragma once

#include <cstddef>
#include <cstdint>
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

// A part of a line, from the middle of one letter to that of the next, or to the line's end. What shows there of the
// letters' outlines depends on few letters, so it comes back in other lines.
struct Stretch {
    int left = 0, right = 0;   // from the pen's start
    std::uint64_t letters = 0; // 16 bits for each that shows: two on the left, two on the right; 0: it doesn't
};

// `reach` is how far each letter shows beyond its box. Nothing: some stretch shows more letters than these four, or
// a letter is a mark on another.
std::vector<Stretch> cutAtMiddles(std::span<const Letter> line, int reach);

// Text has one line more than it has line breaks. A width of 0 is no limit.
std::vector<Line> breakLines(std::span<const Letter> letters, int width);

} // namespace engine
