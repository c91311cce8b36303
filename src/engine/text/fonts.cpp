#include "engine/text/fonts.h"

#include "engine/base/screen.h"
#include "engine/files/files.h"
#include "engine/files/image.h"
#include "engine/gpu/texture.h"
#include "engine/text/layout.h"
#include "engine/text/utf8.h"

#include <SDL_ttf.h>
#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <unordered_map>

extern "C" const char built_in_font[], built_in_font_end[];

namespace engine {

namespace {

constexpr int largestFont = 1000; // pixels
constexpr int largestInSheet = 64;
constexpr int longestSide = 8192;                         // of a picture; few GPUs take more
constexpr std::size_t mostFaces = 48, mostInk = 16 << 20; // kept in all; bytes

float pixelsPerPoint() {
    const Screen* screen = Screen::find();
    return screen ? screen->contentScale : 1;
}

int toPixels(float points) { // 0 for what is no length
    const float pixels = points * pixelsPerPoint();
    return pixels > 0 ? std::lround(std::min<float>(pixels, longestSide)) : 0;
}

TTF_Font* openBytes(std::string_view bytes, int pixels) {
    return TTF_OpenFontRW(SDL_RWFromConstMem(bytes.data(), bytes.size()), 1, pixels);
}

Image blank(glm::ivec2 size) { return {size.x, size.y, std::vector<std::uint8_t>(std::size_t(4) * size.x * size.y)}; }

int place(Align align, int room, int length) { return (room - length) * static_cast<int>(align) / 2; }

} // namespace

class Fonts::Face {
public:
    struct Glyph {
        Letter letter;
        TTF_Font* font = nullptr;        // null: a character that has no look
        std::vector<std::uint8_t> ink{}; // coverage, rows from the top; empty until it is drawn
        glm::ivec2 inSheet{0};
    };

    Face(Fonts& fonts, const std::string& name, int pixels) : name(name), pixels(pixels), fonts(fonts) {
        const Font own = name.empty() ? nullptr : fonts.open(name, pixels);
        isBuiltIn = !own;
        TTF_Font* font = chain.emplace_back(own ? own : openBuiltIn()).get();
        ascent = TTF_FontAscent(font);
        descent = -TTF_FontDescent(font);
        gap = std::max(0, TTF_FontLineSkip(font) - ascent - descent);
    }

    Glyph& glyph(char32_t character) {
        const auto [place, isNew] = glyphs.try_emplace(character);
        Glyph& glyph = place->second;
        if (!isNew)
            return glyph;
        Letter& letter = glyph.letter;
        letter.character = character;
        if (character < U' ' || character == 0x7F)
            return glyph;

        glyph.font = fontWith(character);
        int bottom = 0;
        TTF_GlyphMetrics32(glyph.font, character, &letter.left, &letter.right, &bottom, &letter.above, &letter.advance);
        letter.below = -bottom;
        return glyph;
    }

    // Coverage of the letter's ink, from its upper left.
    const std::vector<std::uint8_t>& ink(Glyph& glyph) {
        const Letter& letter = glyph.letter;
        const int width = letter.right - letter.left, height = letter.above + letter.below;
        if (!glyph.ink.empty() || !glyph.font || width <= 0 || height <= 0)
            return glyph.ink;

        glyph.ink.resize(width * height);
        inkSize += glyph.ink.size();
        SDL_Surface* drawn = TTF_RenderGlyph32_Blended(glyph.font, letter.character, {255, 255, 255, 255});
        if (!drawn)
            return glyph.ink;
        // The surface begins at the pen and the font's top, or further out where the ink does.
        const int left = std::max(letter.left, 0), top = std::max(TTF_FontAscent(glyph.font) - letter.above, 0);
        for (int y = 0; y < std::min(height, drawn->h - top); ++y) {
            const auto* row = reinterpret_cast<const std::uint32_t*>(static_cast<const char*>(drawn->pixels) +
                                                                     (top + y) * drawn->pitch);
            for (int x = 0; x < std::min(width, drawn->w - left); ++x)
                glyph.ink[y * width + x] = (row[left + x] & drawn->format->Amask) >> drawn->format->Ashift;
        }
        SDL_FreeSurface(drawn);
        return glyph.ink;
    }

    // All ASCII letters side by side, in rows, with a clear pixel around each.
    const Ref<Texture>& sheet() {
        if (asciiSheet)
            return asciiSheet;
        glm::ivec2 cell(0);
        for (char32_t character = U'!'; character <= U'~'; ++character) {
            const Letter& letter = glyph(character).letter;
            cell = glm::max(cell, glm::ivec2(letter.right - letter.left, letter.above + letter.below) + 2);
        }
        Image image = blank(cell * 10);
        for (char32_t character = U'!'; character <= U'~'; ++character) {
            Glyph& one = glyph(character);
            one.inSheet = cell * glm::ivec2((character - U'!') % 10, (character - U'!') / 10) + 1;
            stamp(one, image, one.inSheet);
        }
        inkSize += image.rgba.size();
        return asciiSheet = make<Texture>(image, [image] { return image; });
    }

    void stamp(Glyph& glyph, Image& image, glm::ivec2 corner) {
        const std::vector<std::uint8_t>& coverage = ink(glyph);
        const Letter& letter = glyph.letter;
        const int width = letter.right - letter.left, height = coverage.empty() ? 0 : letter.above + letter.below;
        for (int y = std::max(0, -corner.y); y < std::min(height, image.height - corner.y); ++y)
            for (int x = std::max(0, -corner.x); x < std::min(width, image.width - corner.x); ++x) {
                std::uint8_t* pixel = &image.rgba[4 * ((corner.y + y) * std::size_t(image.width) + corner.x + x)];
                std::fill_n(pixel, 4, std::max(*pixel, coverage[y * width + x]));
            }
    }

    int kerning(const Glyph& before, const Glyph& glyph) {
        if (!glyph.font || before.font != glyph.font)
            return 0;
        const auto ask = [&] {
            return TTF_GetFontKerningSizeGlyphs32(glyph.font, before.letter.character, glyph.letter.character);
        };
        if (before.letter.character > 0x7F || glyph.letter.character > 0x7F)
            return ask();
        const auto [known, isNew] = asciiKerning.try_emplace(before.letter.character << 8 | glyph.letter.character);
        return isNew ? known->second = ask() : known->second;
    }

    const std::string name;
    const int pixels;
    std::size_t inkSize = 0;
    int ascent, descent, gap; // of each line; the gap lies between two

private:
    Font openBuiltIn() { return {openBytes({built_in_font, built_in_font_end}, pixels), TTF_CloseFont}; }

    TTF_Font* fontWith(char32_t character) {
        for (std::size_t at = 0; at < chain.size() || openNext(); ++at)
            if (TTF_GlyphIsProvided32(chain[at].get(), character))
                return chain[at].get();
        return chain[0].get(); // with its sign for a missing character
    }

    // The fallback files in their order, then the font that is compiled in.
    bool openNext() {
        while (nextFallback < fonts.fallbackFiles.size())
            if (const Font font = fonts.open(fonts.fallbackFiles[nextFallback++], pixels)) {
                chain.emplace_back(font);
                return true;
            }
        if (isBuiltIn)
            return false;
        isBuiltIn = true;
        chain.emplace_back(openBuiltIn());
        return true;
    }

    Fonts& fonts;
    std::vector<Font> chain; // those that were needed so far
    std::size_t nextFallback = 0;
    bool isBuiltIn; // the compiled-in font is part of the chain
    std::unordered_map<char32_t, Glyph> glyphs;
    std::unordered_map<char32_t, int> asciiKerning; // by pairs of characters
    Ref<Texture> asciiSheet;
};

struct Fonts::Layout {
    Face* face = nullptr;
    std::vector<Face::Glyph*> glyphs;
    std::vector<Letter> letters;
    struct Row {
        Line line;
        int left = 0, right = 0;  // from the pen's start: the way of the pen and all ink
        int above = 0, below = 0; // from the base line
    };
    std::vector<Row> rows;
    int textHeight = 0;
    int width = 0, height = 0; // of the picture

    // Calls visit(glyph, upper left of its ink in the picture).
    template<class Visit> void eachGlyph(const TextStyle& style, Visit visit) const {
        int top = place(style.down, height, textHeight);
        for (const Row& row : rows) {
            int pen = place(style.across, width, row.right - row.left) - row.left;
            for (std::size_t at = row.line.begin; at < row.line.end; ++at) {
                const Letter& letter = letters[at];
                pen += at > row.line.begin ? letter.kerning : 0;
                visit(*glyphs[at], glm::ivec2(pen + letter.left, top + row.above - letter.above));
                pen += letter.advance;
            }
            top += row.above + row.below + face->gap;
        }
    }
};

Fonts::Fonts(std::vector<std::string> fallbackFiles) : fallbackFiles(std::move(fallbackFiles)) {
    if (TTF_Init() != 0)
        logFault("no text can be drawn: %s", TTF_GetError());
}

Fonts::~Fonts() {
    clear();
    TTF_Quit();
}

void Fonts::clear() {
    faces.clear();
    sources.clear();
}

Fonts::Face& Fonts::face(const TextStyle& style) {
    const float pixels = std::isfinite(style.size) ? style.size * pixelsPerPoint() : 0;
    const int whole = std::lround(std::clamp<float>(pixels, 1, largestFont));
    const auto found = std::find_if(faces.begin(), faces.end(),
                                    [&](const Face& face) { return face.pixels == whole && face.name == style.font; });
    if (found != faces.end() && found->inkSize <= mostInk) {
        faces.splice(faces.begin(), faces, found);
        return faces.front();
    }
    faces.emplace_front(*this, style.font, whole);
    std::size_t count = 0, ink = 0;
    faces.remove_if([&](const Face& face) { return ++count > mostFaces || (ink += face.inkSize) > mostInk; });
    return faces.front();
}

Fonts::Font Fonts::open(const std::string& name, int pixels) {
    const Files* files = Current<Files>::find();
    if (!files)
        return nullptr;
    for (const char* ending : {"", ".ttf", ".otf"})
        for (const char* folder : {"", "font/"}) {
            const std::string path = files->resolve(folder + name + ending);
            if (!files->exists(path))
                continue;
            std::erase_if(sources, [](const auto& source) { return source.second.expired(); });
            auto bytes = sources[path].lock();
            if (!bytes)
                sources[path] = bytes = std::make_shared<const std::string>(files->read(path));
            if (TTF_Font* font = openBytes(*bytes, pixels))
                return {font, [bytes](TTF_Font* open) { TTF_CloseFont(open); }};
        }
    files->report(name, "is no font");
    return nullptr;
}

Fonts::Layout Fonts::layOut(std::string_view text, const TextStyle& style) {
    Layout layout{.face = &face(style)};
    Face& face = *layout.face;
    const std::u32string characters = fromUtf8(text);
    layout.glyphs.reserve(characters.size());
    layout.letters.reserve(characters.size());
    for (const char32_t character : characters) {
        Face::Glyph& glyph = face.glyph(character == U'\t' ? U' ' : character);
        Letter letter = glyph.letter;
        if (!layout.glyphs.empty())
            letter.kerning = face.kerning(*layout.glyphs.back(), glyph);
        layout.glyphs.push_back(&glyph);
        layout.letters.push_back(letter);
    }

    const int boxWidth = toPixels(style.box.x), boxHeight = toPixels(style.box.y);
    int textWidth = 0;
    for (const Line& line : breakLines(layout.letters, boxWidth)) {
        Layout::Row row{line, 0, 0, face.ascent, face.descent};
        int pen = 0;
        for (std::size_t at = line.begin; at < line.end; ++at) {
            const Letter& letter = layout.letters[at];
            pen += at > line.begin ? letter.kerning : 0;
            row.left = std::min(row.left, pen + letter.left);
            row.right = std::max({row.right, pen + letter.right, pen + letter.advance});
            row.above = std::max(row.above, letter.above);
            row.below = std::max(row.below, letter.below);
            pen += letter.advance;
        }
        textWidth = std::max(textWidth, row.right - row.left);
        layout.textHeight += (layout.rows.empty() ? 0 : face.gap) + row.above + row.below;
        layout.rows.push_back(row);
    }
    layout.width = boxWidth ? boxWidth : std::min(textWidth, longestSide);
    layout.height = boxHeight ? boxHeight : std::min(layout.textHeight, longestSide);
    return layout;
}

Vec2 Fonts::measure(std::string_view text, const TextStyle& style) {
    const Layout layout = layOut(text, style);
    return Vec2(layout.width, layout.height) / pixelsPerPoint();
}

Image Fonts::draw(std::string_view text, const TextStyle& style) {
    const Layout layout = layOut(text, style);
    if (text.empty() || layout.width == 0)
        return {};

    Image image = blank({layout.width, layout.height});
    layout.eachGlyph(style, [&](Face::Glyph& glyph, glm::ivec2 corner) { layout.face->stamp(glyph, image, corner); });
    return image;
}

void Fonts::compose(std::string_view text, const TextStyle& style, Lettering& lettering) {
    lettering.sheet = nullptr;
    lettering.pieces.clear();
    if (std::ranges::any_of(text, [](char byte) { return byte & 0x80; }) || face(style).pixels > largestInSheet)
        return;
    const Layout layout = layOut(text, style);
    lettering.sheet = layout.face->sheet();
    const Vec2 sheet = lettering.sheet->pixels();
    layout.eachGlyph(style, [&](const Face::Glyph& glyph, glm::ivec2 corner) {
        if (glyph.ink.empty())
            return;
        const Letter& letter = glyph.letter;
        const glm::ivec2 size(letter.right - letter.left, letter.above + letter.below), end = corner + size;
        if (corner.x < 0 || corner.y < 0 || end.x > layout.width || end.y > layout.height)
            lettering.sheet = nullptr;
        const Vec2 padded = Vec2(size + 2); // its edge fades like that of a letter within a picture
        lettering.pieces.push_back(
            {{Vec2(corner.x - 1, layout.height - end.y - 1) / pixelsPerPoint(), padded / pixelsPerPoint()},
             {Vec2(glyph.inSheet - 1) / sheet, padded / sheet}});
    });
}

} // namespace engine
