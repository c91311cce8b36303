// One texture with the letters that changing labels share, of all fonts and sizes. Letters join it as
// they are needed and keep their places. It never grows: one that is full or lost is replaced.
#pragma once

#include "engine/gpu/gpu.h"
#include "engine/gpu/texture.h"

#include <optional>

namespace engine {

class LetterSheet : public Texture {
public:
    static constexpr int side = 1024; // pixels

    LetterSheet() : Texture(Image{side, side}) {}

    std::optional<glm::ivec2> add(const Image& letter);     // its upper left; nothing: the sheet is full
    bool lost() const { return madeIn != contextNumber(); } // its letters went with their context

private:
    const int madeIn = contextNumber();
    glm::ivec2 next{0}; // rows are filled from the left
    int rowHeight = 0;
};

} // namespace engine
