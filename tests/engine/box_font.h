// A TrueType font whose characters are full boxes: as high as the line, with no space between
// them. So text has exact places and sizes. A blank is empty.
#pragma once

#include <map>
#include <string>

// So many characters in a row, as UTF-8. All lie between U+0080 and U+FFFF.
inline std::string lettersFrom(char32_t first, int count = 1) {
    std::string text;
    for (char32_t c = first; c < first + count; ++c) {
        if (c < 0x800)
            text += char(0xC0 | c >> 6);
        else
            text += {char(0xE0 | c >> 12), char(0x80 | (c >> 6 & 0x3F))};
        text += char(0x80 | (c & 0x3F));
    }
    return text;
}

inline std::string repeated(const std::string& text, int count) {
    std::string all;
    while (count-- > 0)
        all += text;
    return all;
}

// Widths in thousandths of the em square. The line reaches from 800 above to 200 below the base line.
inline std::string boxFont(const std::map<char32_t, int>& widths) {
    const auto big = [](long value, int bytes) {
        std::string text;
        while (bytes-- > 0)
            text += static_cast<char>(value >> 8 * bytes & 0xFF);
        return text;
    };
    const auto shorts = [&](std::initializer_list<int> values) {
        std::string text;
        for (const int value : values)
            text += big(value, 2);
        return text;
    };

    const int count = 1 + int(widths.size()); // the first glyph stands for missing characters
    std::string glyphs, places = big(0, 4) + big(0, 4), metrics = shorts({500, 0}), groups;
    int glyph = 0;
    for (const auto& [character, width] : widths) {
        groups += big(character, 4) + big(character, 4) + big(++glyph, 4);
        metrics += shorts({width, 0});
        if (character != U' ')
            glyphs += shorts({1, 0, -200, width, 800, 3, 0}) + "\1\1\1\1" + // four points on the curve
                      shorts({0, 0, width, 0, -200, 1000, 0, -1000}) + big(0, 2);
        places += big(long(glyphs.size()), 4);
    }

    const std::map<std::string, std::string> tables = {
        {"cmap", shorts({0, 1, 3, 10}) + big(12, 4) + shorts({12, 0}) + big(16 + long(groups.size()), 4) + big(0, 4) +
                     big(count - 1, 4) + groups},
        {"glyf", glyphs},
        {"head", big(0x10000, 4) + big(0, 8) + big(0x5F0F3CF5, 4) + shorts({0, 1000}) + std::string(16, '\0') +
                     shorts({0, -200, 1000, 800, 0, 1, 2, 1, 0})},
        {"hhea", big(0x10000, 4) + shorts({800, -200, 0, 1000, 0, 0, 1000, 1, 0, 0, 0, 0, 0, 0, 0, count})},
        {"hmtx", metrics},
        {"loca", places},
        {"maxp", big(0x10000, 4) + shorts({count, 4, 1, 0, 0, 2, 0, 0, 0, 0, 0, 1, 0, 0})},
    };
    std::string head = big(0x10000, 4) + shorts({int(tables.size()), 64, 2, 48}), body;
    for (const auto& [tag, bytes] : tables) {
        head +=
            tag + big(0, 4) + big(12 + 16 * long(tables.size()) + long(body.size()), 4) + big(long(bytes.size()), 4);
        body += bytes + std::string(-bytes.size() % 4, '\0');
    }
    return head + body;
}
