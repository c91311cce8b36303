// One texture with the letters that changing labels share, of all fonts and sizes, and with their outlines.
// Pictures join it as they are needed and keep their places. It never grows: one that is full or lost is replaced.
#pragma once

#include "engine/gpu/gpu.h"
#include "engine/gpu/texture.h"

namespace engine {

class LetterSheet : public Texture {
public:
    static constexpr int side = 1024; // pixels
    struct Place {
        Weak<LetterSheet> sheet{}; // the last one that the picture has joined
        glm::ivec2 corner{0};      // its upper left
    };

    LetterSheet() : Texture(Image{side, side}) {}

    // Calls draw() for the picture unless it is here already.
    template<class Draw> void join(Place& place, Draw draw) {
        if (!full && place.sheet.get() != this)
            add(draw(), place);
    }
    bool isFull() const { return full; }                    // some picture has found no room
    bool lost() const { return madeIn != contextNumber(); } // its letters went with their context

private:
    void add(const Image& picture, Place& place);

    const int madeIn = contextNumber();
    glm::ivec2 next{0}; // rows are filled from the left
    int rowHeight = 0;
    bool full = false;
};

} // namespace engine
