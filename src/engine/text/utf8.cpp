#include "engine/text/utf8.h"

#include <algorithm>

namespace engine {

std::u32string fromUtf8(std::string_view text) {
    static constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000}; // by length: longer forms are broken
    std::u32string characters;
    characters.reserve(std::min(text.size(), mostCharacters));
    for (std::size_t at = 0; at < text.size() && characters.size() < mostCharacters;) {
        const unsigned char first = text[at];
        const std::size_t length = first < 0x80 ? 1 : first < 0xC0 ? 0 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
        char32_t character = length == 1 ? first : first & (0x7F >> length);
        bool whole = length > 0 && first < 0xF8 && at + length <= text.size();
        for (std::size_t next = 1; whole && next < length; ++next) {
            const unsigned char more = text[at + next];
            whole = (more & 0xC0) == 0x80;
            character = character << 6 | (more & 0x3F);
        }
        whole = whole && character >= smallest[length] && character <= 0x10FFFF &&
                (character < 0xD800 || character > 0xDFFF);
        characters += whole ? character : U'\uFFFD';
        at += whole ? length : 1;
    }
    return characters;
}

} // namespace engine
