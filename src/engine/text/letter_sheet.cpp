#include "engine/text/letter_sheet.h"

#include <algorithm>
#include <utility>

namespace engine {

std::optional<glm::ivec2> LetterSheet::add(const Image& letter) {
    if (next.x + letter.width > side)
        next = {0, next.y + std::exchange(rowHeight, 0)};
    if (letter.width > side || next.y + letter.height > side)
        return {};
    const glm::ivec2 corner = next;
    write(letter, corner);
    next.x += letter.width;
    rowHeight = std::max(rowHeight, letter.height);
    return corner;
}

} // namespace engine
