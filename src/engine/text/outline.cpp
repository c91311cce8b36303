#include "engine/text/outline.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/trigonometric.hpp>

namespace engine {

static int degreesBetweenCopies(float size) { return std::max(1, int(180 / (size + 3))); }

Vec2 Outline::edge() const { return size + glm::abs(offset); }

int Outline::copies() const { return (359 + degreesBetweenCopies(size)) / degreesBetweenCopies(size); }

Vec2 Outline::placeOfCopy(int copy) const {
    const float turn = glm::radians(float(copy * degreesBetweenCopies(size)));
    return offset + Vec2(std::sin(turn), std::cos(turn)) * size;
}

namespace {

struct Between { // two neighbouring pixels
    int first;
    float share; // of the second
};

std::vector<Between> placesFrom(float start, float step, int count, int limit) {
    std::vector<Between> places;
    for (int i = 0; i < count; ++i) {
        const float place = std::clamp(start + (float(i) + 0.5f) * step - 0.5f, 0.0f, float(limit - 1));
        const int first = std::min(int(place), limit - 2);
        places.push_back({first, place - float(first)});
    }
    return places;
}

} // namespace

Image Outline::draw(const Image& letter, float pixelsPerPoint) const {
    const Vec2 size(letter.width, letter.height), reach = edge() * pixelsPerPoint;
    const glm::ivec2 extent = glm::ceil((size + reach * 2.0f) * zoom);
    const Vec2 corner(-reach.x, size.y + reach.y - float(extent.y) / zoom); // the upper left, from the letter's

    // Calls visit(number of the pixel, coverage by the letter) for each pixel of the outline's picture.
    const auto eachPixel = [&](Vec2 from, auto visit) {
        const std::vector<Between> columns = placesFrom(from.x, 1 / zoom, extent.x, letter.width);
        int pixel = 0;
        for (const auto [row, below] : placesFrom(from.y, 1 / zoom, extent.y, letter.height)) {
            const std::uint8_t* upper = &letter.rgba[std::size_t(4) * row * letter.width];
            const std::uint8_t* lower = upper + std::size_t(4) * letter.width;
            for (const auto [column, right] : columns) {
                const int at = 4 * column;
                visit(pixel++, glm::mix(glm::mix(float(upper[at]), float(upper[at + 4]), right),
                                        glm::mix(float(lower[at]), float(lower[at + 4]), right), below) /
                                   255);
            }
        }
    };

    std::vector<float> painted(std::size_t(extent.x) * extent.y);
    for (int copy = 0; copy < copies(); ++copy) {
        const Vec2 place = placeOfCopy(copy) * pixelsPerPoint;
        eachPixel(corner + Vec2(-place.x, place.y),
                  [&](int pixel, float coverage) { painted[pixel] += coverage * coverage; });
    }
    Image image{extent.x, extent.y, std::vector<std::uint8_t>(4 * painted.size())};
    eachPixel(corner, [&](int pixel, float coverage) {
        const float left = std::min(painted[pixel], 1.0f) * (1 - coverage);
        std::fill_n(&image.rgba[std::size_t(4) * pixel], 4, std::uint8_t(std::lround(left * 255)));
    });
    return image;
}

} // namespace engine
