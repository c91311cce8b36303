#include "ui/widgets/zel_label_bm_font.h"

#include "engine/base/log.h"
#include "engine/base/screen.h"
#include "engine/gpu/canvas.h"
#include "engine/text/utf8.h"

#include <algorithm>

using engine::Vec2;

engine::Ref<ZelLabelBMFont> ZelLabelBMFont::create(std::string_view text, const std::string& fontFile) {
    const auto font = engine::BitmapFont::load(fontFile);
    return font ? engine::make<ZelLabelBMFont>(text, font) : nullptr;
}

ZelLabelBMFont::ZelLabelBMFont(std::string_view text, engine::Ref<engine::BitmapFont> font)
    : text(text),
      font(std::move(font)) {
    setAnchor(Vec2(0.5f));
    updateString();
}

void ZelLabelBMFont::setString(std::string_view newText) {
    if (newText == text)
        return;
    text = newText;
    updateString();
}

void ZelLabelBMFont::setWaveShow(int firstScalePercent, int waveHeight, int spacing) {
    wave = true;
    firstGlyphScale = firstScalePercent;
    waveOffset = -waveHeight;
    glyphSpacing = spacing;
    updateString();
}

void ZelLabelBMFont::updateString() {
    characters.clear();
    const std::u32string all = engine::fromUtf8(text);
    const std::u32string_view exceptLast(all.data(), all.empty() ? 0 : all.size() - 1);
    const float lines = 1 + float(std::ranges::count(exceptLast, U'\n'));
    const float height = all.empty() ? 0 : lines * font->lineHeight, scale = engine::Screen::get().contentScale;
    Vec2 pen(0, height); // at the line's top
    float longest = 0;
    for (std::size_t i = 0; i < all.size(); ++i) {
        if (all[i] == U'\n') {
            pen = {0, pen.y - font->lineHeight};
            continue;
        }
        const auto found = font->glyphs.find(all[i]);
        if (found == font->glyphs.end()) {
            engine::logFault("FontDefinition could not be found!");
            continue;
        }
        const engine::Glyph& glyph = found->second;
        const float lowered = wave && i % 2 ? float(waveOffset) : 0;
        const Vec2 middle =
            pen + Vec2(glyph.offset.x + glyphSpacing, lowered - glyph.offset.y) + glyph.rect.size * Vec2(0.5f, -0.5f);
        const Vec2 size = glyph.rect.size * (wave && i == 0 ? firstGlyphScale / 100.0f : 1.0f);
        characters.push_back({{(middle - size / 2.0f) / scale, size / scale}, &glyph});
        pen.x += glyph.advance + glyphSpacing;
        longest = std::max(longest, pen.x);
    }
    setSize(Vec2(longest, height) / scale);
}

void ZelLabelBMFont::paint(engine::Canvas& canvas) {
    const Vec2 sheet = font->texture->pixels();
    for (const auto& [place, glyph] : characters) {
        const Vec2 low = place.origin, high = low + place.size;
        const Vec2 first = glyph->rect.origin / sheet, last = (glyph->rect.origin + glyph->rect.size) / sheet;
        canvas.quad({engine::Vertex{low, {first.x, last.y}, tint},
                     {{high.x, low.y}, last, tint},
                     {{low.x, high.y}, first, tint},
                     {high, {last.x, first.y}, tint}},
                    {font->texture});
    }
}
