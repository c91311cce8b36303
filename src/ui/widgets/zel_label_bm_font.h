// A text of pictures, each character a part of a bitmap font. It can show a wave: the first character
// enlarged, every second one lowered.
#pragma once

#include "engine/pictures/tinted.h"
#include "engine/text/bitmap_font.h"
#include "ui/zel_node_common_attr.h"

#include <string>

class ZelLabelBMFont : public engine::Tinted<engine::Node>, public ZelNodeCommonAttr {
public:
    static engine::Ref<ZelLabelBMFont> create(std::string_view text, const std::string& fontFile); // null: no such font
    ZelLabelBMFont(std::string_view text, engine::Ref<engine::BitmapFont> font);

    void setString(std::string_view text);
    const std::string& getString() const { return text; }
    void setWaveShow(int firstScalePercent, int waveHeight, int spacing); // points

protected:
    void paint(engine::Canvas& canvas) override;

private:
    struct Character {
        engine::Rect place;         // in the node
        const engine::Glyph* glyph; // of the font
    };
    void updateString();

    std::string text;
    engine::Ref<engine::BitmapFont> font;
    std::vector<Character> characters;
    bool wave = false;
    int firstGlyphScale = 120, waveOffset = -10, glyphSpacing = 0;
};
