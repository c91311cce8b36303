#include "engine/text/layout.h"

#include <algorithm>
#include <string_view>

namespace engine {

namespace {

bool isBlank(char32_t c) { return c == U' ' || c == U'\u3000'; }

bool isIdeograph(char32_t c) { // written without blanks between the words
    return (c >= 0x2E80 && c <= 0xA4CF) || (c >= 0xF900 && c <= 0xFAFF) || (c >= 0xFE30 && c <= 0xFE4F) ||
           (c >= 0xFF00 && c <= 0xFF60) || (c >= 0x20000 && c <= 0x3FFFF);
}

bool closes(char32_t c) { // belongs to what stands before it
    return std::u32string_view(U"、。，．！？：；）」』】》〉”’").find(c) != std::u32string_view::npos;
}

bool mayBreakBetween(char32_t before, char32_t after) {
    return !isBlank(after) && (isBlank(before) || ((isIdeograph(before) || isIdeograph(after)) && !closes(after)));
}

} // namespace

std::vector<Line> breakLines(std::span<const Letter> letters, int width) {
    std::vector<Line> lines;
    std::size_t begin = 0;     // of the present line
    std::size_t nextBegin = 0; // where the next one would begin; not behind `begin`: nowhere yet
    int pen = 0;

    const auto endLine = [&](std::size_t end, std::size_t next) {
        while (width > 0 && end > begin && isBlank(letters[end - 1].character))
            --end;
        lines.push_back({begin, end});
        begin = nextBegin = next;
        pen = 0;
    };

    for (std::size_t at = 0; at < letters.size(); ++at) {
        const Letter& letter = letters[at];
        if (letter.character == U'\n') {
            endLine(at, at + 1);
            continue;
        }
        if (at > begin && mayBreakBetween(letters[at - 1].character, letter.character))
            nextBegin = at;

        const int after = pen + (at > begin ? letter.kerning : 0) + letter.advance;
        if (width > 0 && after > width && at > begin && !isBlank(letter.character)) {
            const std::size_t next = nextBegin > begin ? nextBegin : at;
            endLine(next, next);
            at = next - 1; // the rest of a word that moved over is measured again
            continue;
        }
        pen = after;
    }
    endLine(letters.size(), letters.size());
    return lines;
}

} // namespace engine
