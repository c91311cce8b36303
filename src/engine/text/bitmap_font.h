// A font whose characters are parts of one picture. Its file is a text: each line is a word
// and key=value pairs. "common lineHeight", "page file" and "char id x y width height xoffset
// yoffset xadvance" count, all else is ignored. The picture lies beside the file.
#pragma once

#include "engine/base/object.h"
#include "engine/base/types.h"
#include "engine/gpu/texture.h"

#include <map>
#include <string_view>

namespace engine {

struct Glyph {      // all in pixels
    Rect rect{};    // in the picture, y down
    Vec2 offset{0}; // from the pen at the line's top, y down
    float advance = 0;
};

struct BitmapFont : Object {
    Ref<Texture> texture;
    float lineHeight = 0;
    std::map<char32_t, Glyph> glyphs;

    static Ref<BitmapFont> load(std::string_view name); // null: the file or its picture is missing
};

} // namespace engine
