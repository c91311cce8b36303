#include "engine/text/letter_sheet.h"

#include <algorithm>
#include <utility>

namespace engine {

void LetterSheet::add(const Image& picture, Place& place) {
    if (next.x + picture.width > side)
        next = {0, next.y + std::exchange(rowHeight, 0)};
    full = picture.width > side || next.y + picture.height > side;
    if (full)
        return;
    write(picture, next);
    place = {this, next};
    next.x += picture.width;
    rowHeight = std::max(rowHeight, picture.height);
}

} // namespace engine
