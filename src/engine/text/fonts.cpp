#include "engine/text/fonts.h"

#include "engine/base/screen.h"
#include "engine/files/files.h"
#include "engine/files/image.h"
#include "engine/text/layout.h"

#include <SDL_ttf.h>
#include <algorithm>
#include <cmath>
#include <unordered_map>

extern "C" const char built_in_font[], built_in_font_end[];

namespace engine {

namespace {

constexpr int largestFont = 1000;    // pixels
constexpr int longestSide = 16384;   // of a picture; no GPU takes more
constexpr char inPackage[] = "package:";

float pixelsPerPoint() {
    const Screen* screen = Screen::find();
    return screen ? screen->contentScale : 1;
}

int toPixels(float points) { // 0 for what is no length
    const float pixels = points * pixelsPerPoint();
    return pixels > 0 ? std::lround(std::min<float>(pixels, longestSide)) : 0;
}

TTF_Font* openBytes(const char* bytes, std::size_t size, int pixels) {
    return TTF_OpenFontRW(SDL_RWFromConstMem(bytes, size), 1, pixels);
}

} // namespace

class Fonts::Face {
public:
    struct Glyph {
        Letter letter;
        TTF_Font* font = nullptr;           // null: a character without a look
        std::vector<std::uint8_t> ink{};    // coverage, rows from the top; empty until it is drawn
    };

    Face(Fonts& fonts, const std::string& name, int pixels)
        : fonts(fonts),
          pixels(pixels) {
        if (TTF_Font* font = name.empty() ? nullptr : fonts.open(name, pixels))
            chain.emplace_back(font);
        else
            nextFallback = fonts.fallbackFiles.size() + 1, addBuiltIn();
        nextFallback = 0;
        ascent = TTF_FontAscent(chain[0].get());
        descent = -TTF_FontDescent(chain[0].get());
        gap = std::max(0, TTF_FontLineSkip(chain[0].get()) - ascent - descent);
    }

    Glyph& glyph(char32_t character) {
        const auto [place, isNew] = glyphs.try_emplace(character);
        Glyph& glyph = place->second;
        if (!isNew)
            return glyph;
        glyph.letter.character = character;
        if (character < U' ' || character == 0x7F)
            return glyph;

        glyph.font = fontWith(character);
        Letter& letter = glyph.letter;
        int bottom = 0;
        TTF_GlyphMetrics32(glyph.font, character, &letter.left, &letter.right, &bottom, &letter.above,
                           &letter.advance);
        letter.below = -bottom;
        return glyph;
    }

private:
};

} // namespace engine
