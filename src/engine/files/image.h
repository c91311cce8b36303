// A decoded picture, and the way to and from files. PNG, JPEG and WebP under any file name.
#pragma once

#include "engine/base/types.h"

#include <string>
#include <string_view>
#include <vector>

namespace engine {

inline constexpr const char* pictureExtension = ".pn_"; // of most pictures, whatever they hold

struct Image { // RGBA, premultiplied, rows from the top
    int width = 0, height = 0;
    std::vector<std::uint8_t> rgba{};

    static Image decode(std::string_view bytes);    // by content, not by name; unknown or huge: 0 x 0
    static Image sizeOfPng(std::string_view bytes); // no pixels, only what its header says; else 0 x 0
    static constexpr std::size_t headOfPng = 24;    // bytes; more isn't needed for that
    Color at(int x, int y) const;                   // as it is stored; outside: all 0
    bool savePng(const std::string& path) const;
};

} // namespace engine
