#include "engine/text/fonts.h"

#include "engine/base/screen.h"
#include "engine/files/files.h"
#include "engine/files/image.h"
#include "engine/text/layout.h"
#include "engine/text/utf8.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <glm/common.hpp>
#include <unordered_map>

extern "C" const char built_in_font[], built_in_font_end[];

namespace engine {

namespace {

constexpr int largestFont = 1000; // pixels
constexpr int largestInSheet = 64;
constexpr int longestSide = 8192;                           // of a picture; few GPUs take more
constexpr int mostPixels = 6'000'000;                       // of a picture, which exists twice on its way to the GPU
constexpr std::size_t mostFaces = 48, mostKept = 6'000'000; // in all; bytes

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

std::array<std::string, 6> filesOf(const std::string& name) {
    return {name, "font/" + name, name + ".ttf", "font/" + name + ".ttf", name + ".otf", "font/" + name + ".otf"};
}

bool endsLikeFont(const std::string& file) {
    return std::ranges::any_of(std::array{".ttf", ".otf", ".ttc", ".TTF", ".OTF", ".TTC"},
                               [&](const char* ending) { return file.ends_with(ending); });
}

} // namespace

class Fonts::Face {
public:
    struct Glyph {
        Letter letter;
        TTF_Font* font = nullptr;        // null: a character that has no look
        std::vector<std::uint8_t> ink{}; // coverage, rows from the top; empty until it is drawn
        LetterSheet::Place inSheet{};    // with a clear pixel around it
        std::vector<std::pair<Outline, LetterSheet::Place>> outlines{};

        glm::ivec2 size() const { return {letter.right - letter.left, letter.above + letter.below}; } // of its ink
    };

    Face(Fonts& fonts, const std::string& name, int pixels) : name(name), pixels(pixels), fonts(fonts) {
        const Font own = name.empty() ? nullptr : fonts.open(name, pixels);
        isBuiltIn = !own;
        TTF_Font* font = chain.emplace_back(own ? own : openBuiltIn()).get();
        ascent = TTF_FontAscent(font);
        descent = -TTF_FontDescent(font);
        gap = std::max(0, TTF_FontLineSkip(font) - ascent - descent);
    }
    ~Face() { fonts.kept -= kept; }
    Face(const Face&) = delete;

    Glyph& glyph(char32_t character) {
        const auto [place, isNew] = glyphs.try_emplace(character);
        Glyph& glyph = place->second;
        if (!isNew)
            return glyph;
        keep(sizeof(Glyph));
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

    void stamp(Glyph& glyph, Image& image, glm::ivec2 corner) {
        if (glyph.ink.empty())
            drawInk(glyph);
        const glm::ivec2 size = glyph.size();
        for (int y = std::max(0, -corner.y); y < std::min(size.y, image.height - corner.y); ++y)
            for (int x = std::max(0, -corner.x); x < std::min(size.x, image.width - corner.x); ++x) {
                std::uint8_t* pixel = &image.rgba[4 * ((corner.y + y) * std::size_t(image.width) + corner.x + x)];
                std::fill_n(pixel, 4, std::max(*pixel, glyph.ink[y * size.x + x]));
            }
        if (fonts.kept > mostKept) // faces can go only between two texts
            glyph.ink = std::vector<std::uint8_t>();
    }

    LetterSheet::Place& outlineOf(Glyph& glyph, const Outline& outline) {
        for (auto& [known, inSheet] : glyph.outlines)
            if (known == outline)
                return inSheet;
        keep(sizeof glyph.outlines.front());
        return glyph.outlines.emplace_back(outline, LetterSheet::Place()).second;
    }

    int kerning(const Glyph& before, const Glyph& glyph) {
        if (!glyph.font || before.font != glyph.font)
            return 0;
        const char32_t first = before.letter.character, second = glyph.letter.character;
        const auto [known, isNew] = kernings.try_emplace(std::uint64_t(first) << 32 | second);
        if (isNew) {
            keep(sizeof *known);
            known->second = TTF_GetFontKerningSizeGlyphs32(glyph.font, first, second);
        }
        return known->second;
    }

    const std::string name;
    const int pixels;
    int ascent, descent, gap; // of each line; the gap lies between two

private:
    void keep(std::size_t bytes) {
        constexpr std::size_t upkeep = 32; // of a map or the heap
        kept += bytes + upkeep;
        fonts.kept += bytes + upkeep;
    }

    void drawInk(Glyph& glyph) {
        const Letter& letter = glyph.letter;
        const int width = glyph.size().x, height = glyph.size().y;
        glyph.ink.resize(width * height);
        keep(glyph.ink.size());
        SDL_Surface* drawn = TTF_RenderGlyph32_Blended(glyph.font, letter.character, {255, 255, 255, 255});
        TTF_SetFontHinting(glyph.font, TTF_HINTING_NORMAL); // as it is: the library forgets its copy of the ink
        if (!drawn)
            return;
        // The surface begins at the pen and the font's top, or further out where the ink does.
        const int left = std::max(letter.left, 0), top = std::max(TTF_FontAscent(glyph.font) - letter.above, 0);
        for (int y = 0; y < std::min(height, drawn->h - top); ++y) {
            const auto* row = reinterpret_cast<const std::uint32_t*>(static_cast<const char*>(drawn->pixels) +
                                                                     (top + y) * drawn->pitch);
            for (int x = 0; x < std::min(width, drawn->w - left); ++x)
                glyph.ink[y * width + x] = (row[left + x] & drawn->format->Amask) >> drawn->format->Ashift;
        }
        SDL_FreeSurface(drawn);
    }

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
    std::unordered_map<std::uint64_t, int> kernings; // by pairs of characters
    std::size_t kept = 0;                            // bytes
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

    // Calls visit(glyph, upper left of its ink in the picture) where ink shows. False: some is cut off.
    template<class Visit> bool eachGlyph(const TextStyle& style, Visit visit) const {
        const glm::ivec2 picture(width, height);
        int inkLeft = 4 * width * height; // marks take no room, so there can be any number on one letter
        bool whole = true;
        int top = place(style.down, height, textHeight);
        for (const Row& row : rows) {
            int pen = place(style.across, width, row.right - row.left) - row.left;
            for (std::size_t at = row.line.begin; at < row.line.end; ++at) {
                const Letter& letter = letters[at];
                pen += at > row.line.begin ? letter.kerning : 0;
                const glm::ivec2 corner(pen + letter.left, top + row.above - letter.above), size = glyphs[at]->size();
                pen += letter.advance;
                if (size.x <= 0 || size.y <= 0)
                    continue;
                const glm::ivec2 shown = glm::min(corner + size, picture) - glm::max(corner, 0);
                whole = whole && shown == size;
                if (shown.x <= 0 || shown.y <= 0)
                    continue;
                if ((inkLeft -= shown.x * shown.y) < 0)
                    return false;
                if (!style.hidesLast || at + 1 < letters.size())
                    visit(*glyphs[at], corner);
            }
            top += row.above + row.below + face->gap;
        }
        return whole;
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
    sheet = nullptr;
}

std::string Fonts::findFile(const std::string& name) {
    for (const std::string& file : filesOf(name))
        if (endsLikeFont(file) && Files::get().exists(file))
            return file;
    return "";
}

Fonts::Face& Fonts::face(const TextStyle& style) {
    const float pixels = std::isfinite(style.size) ? style.size * pixelsPerPoint() : 0;
    const int whole = std::lround(std::clamp<float>(pixels, 1, largestFont));
    while (faces.size() > mostFaces || kept > mostKept)
        faces.pop_back();
    const auto found = std::find_if(faces.begin(), faces.end(),
                                    [&](const Face& face) { return face.pixels == whole && face.name == style.font; });
    if (found == faces.end())
        return faces.emplace_front(*this, style.font, whole);
    faces.splice(faces.begin(), faces, found);
    return faces.front();
}

Fonts::Font Fonts::open(const std::string& name, int pixels) {
    const Files* files = Current<Files>::find();
    if (!files)
        return nullptr;
    for (const std::string& file : filesOf(name)) {
        const std::string path = files->resolve(file);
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
    layout.height = std::min(layout.height, mostPixels / std::max(layout.width, 1));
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

Vec2 Fonts::compose(std::string_view text, const TextStyle& style, const Outline& outline, Lettering& lettering) {
    lettering.sheet = nullptr;
    lettering.outline.clear();
    lettering.letters.clear();
    const Layout layout = layOut(text, style);
    Face& face = *layout.face;
    const float scale = pixelsPerPoint(), side = LetterSheet::side, pixels = float(face.pixels);
    const Vec2 size = Vec2(layout.width, layout.height) / scale;
    const Vec2 reach = outline.shows() ? outline.edge() * scale : Vec2(0);
    if (pixels * outline.zoom > largestInSheet || !(std::max(reach.x, reach.y) < pixels / 2))
        return size;
    if (!sheet || sheet->lost())
        sheet = make<LetterSheet>();

    const auto append = [&](std::vector<Lettering::Piece>& pieces, const LetterSheet::Place& inSheet, Vec2 lowerLeft,
                            Vec2 extent, float zoom) {
        const Vec2 shown = extent * zoom, above(0, std::ceil(shown.y) - shown.y);
        pieces.push_back({{lowerLeft / scale, extent / scale}, {(Vec2(inSheet.corner) + above) / side, shown / side}});
    };
    const bool isWhole = layout.eachGlyph(style, [&](Face::Glyph& glyph, glm::ivec2 corner) {
        const Vec2 padded(glyph.size() + 2); // its edge fades like that of a letter within a picture
        const auto draw = [&] {
            Image image = blank(padded);
            face.stamp(glyph, image, {1, 1});
            return image;
        };
        const Vec2 lowerLeft(corner.x - 1, layout.height - corner.y - glyph.size().y - 1);
        sheet->join(glyph.inSheet, draw);
        append(lettering.letters, glyph.inSheet, lowerLeft, padded, 1);
        if (outline.shows()) {
            LetterSheet::Place& inSheet = face.outlineOf(glyph, outline);
            sheet->join(inSheet, [&] { return outline.draw(draw(), scale); });
            append(lettering.outline, inSheet, lowerLeft - reach, padded + reach * 2.0f, outline.zoom);
        }
    });
    if (sheet->isFull())
        sheet = nullptr;
    else if (isWhole)
        lettering.sheet = sheet.get();
    return size;
}

} // namespace engine
