/*
 * Tests texts for their encoding and for forbidden words or patterns, and masks what it finds. The
 * UTF-8 functions walk a text through forEachCharacter, which marks each piece as whole, cut or
 * malformed; their callbacks decide whether to go on behind a broken one. The functions for
 * regular expressions compile the patterns anew on each call and share findMatch, which passes
 * over empty matches.
 */
#include "framework/text/string_check.h"

#include "framework/log/log.h"
#include "framework/text/text.h"

#include <algorithm>
#include <optional>
// GCC 12 sees uninitialised members in its own <regex> when the sanitizers are on.
#ifndef __clang__
#pragma GCC diagnostic ignored "-Wmaybe-uninitialized"
#endif
#include <regex>

namespace {

enum class Utf8 { whole, cut, malformed }; // cut: the text ends within the character

struct Character {
    std::size_t size; // of the bytes that belong together, at least 1
    Utf8 state;
};

// The text must not be empty. Only the pattern of head and middle bytes is checked, and heads of
// up to 6 bytes are accepted. A broken character ends before the byte that doesn't belong to it:
// E4 B8 41 gives 2 malformed bytes, and 41 starts the next character. E4 B8 at the end of the text
// is cut.
Character firstCharacter(std::string_view text) {
    const std::size_t length = Wrap::getCharCountOfHeadOfUtf8(text.front());
    if (length == 0 || length > 6)
        return {1, Utf8::malformed};
    for (std::size_t i = 1; i < length; ++i) {
        if (i == text.size())
            return {i, Utf8::cut};
        if (Wrap::getCharCountOfHeadOfUtf8(text[i]) != 0)
            return {i, Utf8::malformed};
    }
    return {length, Utf8::whole};
}

// Calls take(bytes, state) for each character, until it answers false.
template<class Take> void forEachCharacter(std::string_view text, Take&& take) {
    while (!text.empty()) {
        const Character character = firstCharacter(text);
        if (!take(text.substr(0, character.size), character.state))
            return;
        text.remove_prefix(character.size);
    }
}

// A pattern with a syntax error gives nullopt, and the callers pass over it.
std::optional<std::regex> compile(const std::string& pattern) {
    try {
        return std::regex(pattern);
    } catch (const std::regex_error&) {
        return std::nullopt;
    }
}

// The first match that isn't empty, from `from` on.
bool findMatch(const std::string& text, std::size_t from, const std::regex& pattern, std::smatch& match) {
    // An empty match moves the start one byte behind it, or the search would stay there forever:
    // "x*" in "abx" is empty at 0 and 1 and matches at 2. From the second start on,
    // match_prev_avail lets "^" and "\b" see the byte before, so the middle of the text isn't
    // taken for its beginning. The match points into the text, which must stay unchanged while it
    // is used.
    for (std::size_t at = from; at < text.size(); at = match[0].second - text.begin() + 1) {
        const auto flags = at == 0 ? std::regex_constants::match_default : std::regex_constants::match_prev_avail;
        if (!std::regex_search(text.begin() + at, text.end(), match, pattern, flags))
            return false;
        if (match.length() > 0)
            return true;
    }
    return false;
}

}

// Accepts ASCII letters, the listed signs and byte pairs with a first byte of B0 to F7 and a
// second of A0 to FE. Digits and blanks fail, and so does a first byte at the very end, because
// its missing partner counts as 0. An empty text passes.
bool StringCheck::isGB2312NoNumberSpaceCode(std::string_view text) {
    constexpr std::string_view signs = "\\~`!#$^*()-_+=|{}[];:'/?.";
    while (!text.empty()) {
        const u8 first = text[0], second = text.size() > 1 ? text[1] : 0;
        if (Wrap::isCharAlpha(text[0]) || signs.find(text[0]) != std::string_view::npos)
            text.remove_prefix(1);
        else if (first >= 0xB0 && first <= 0xF7 && second >= 0xA0 && second <= 0xFE)
            text.remove_prefix(2);
        else
            return false;
    }
    return true;
}

// Ignores ASCII case. An empty text counts as forbidden, and an empty word is found in every text.
bool StringCheck::hasForbiddenString(std::string_view text, std::span<const std::string> words) {
    const auto lowered = [](std::string_view from) {
        std::string copy(from);
        Common::strTolower(copy);
        return copy;
    };
    const std::string whole = lowered(text);
    return text.empty() || std::ranges::any_of(words, [&](const std::string& word) {
               return whole.find(lowered(word)) != std::string::npos;
           });
}

// Searches the unchanged text and masks a copy, so that overlapping words are all found: "ab" and
// "bc" turn "abc" into "***". Case matters here.
bool StringCheck::replaceForbiddenString(std::string& text, std::span<const std::string> words) {
    std::string masked = text;
    for (const std::string& word : words)
        for (std::size_t at = 0; !word.empty() && (at = text.find(word, at)) != std::string::npos; ++at)
            std::fill_n(masked.begin() + at, word.size(), '*');
    const bool isFound = masked != text;
    text = std::move(masked);
    return isFound;
}

u16 StringCheck::getUtf8Len(std::string_view text) {
    std::size_t count = 0;
    // The count ends at the first character that isn't whole; what was counted before it stands.
    forEachCharacter(text, [&](auto, Utf8 state) { return state == Utf8::whole && ++count; });
    return static_cast<u16>(std::min<std::size_t>(count, 65'535));
}

// A whole character of one byte weighs 1, any other 2, even one cut off at the end: "ab" and one
// Chinese character make 4. 65,535 is kept for malformed texts, so real weights stop at 65,534.
u16 StringCheck::getUtf8Weight(std::string_view text) {
    std::size_t weight = 0;
    bool isMalformed = false;
    forEachCharacter(text, [&](std::string_view bytes, Utf8 state) {
        weight += bytes.size() == 1 && state == Utf8::whole ? 1 : 2;
        isMalformed = state == Utf8::malformed;
        return !isMalformed;
    });
    return isMalformed ? 65'535 : static_cast<u16>(std::min<std::size_t>(weight, 65'534));
}

bool StringCheck::checkUtf8Str(std::string_view text) {
    std::size_t position = 0;
    bool isWhole = true;
    forEachCharacter(text, [&](std::string_view bytes, Utf8 state) {
        isWhole = state == Utf8::whole;
        // A byte that can't start a character is the fault itself, else it's the one behind.
        const bool isBadHead = state == Utf8::malformed && Wrap::getCharCountOfHeadOfUtf8(bytes[0]) % 7 == 0;
        position += isBadHead ? 0 : bytes.size();
        return isWhole;
    });
    // The list of byte values grows with the text, so it is built only when the log level asks for
    // it.
    if (!isWhole && Kelm::Log::getLogLevel(0) <= Kelm::TRACE_LOG_LEVEL) {
        std::string values;
        for (const char byte : text)
            values += std::to_string(static_cast<u8>(byte)) + " ";
        Kelm::Log::logtrace_f("in pos:%d, error utf8 str [%s]", static_cast<int>(position), values.c_str());
    }
    return isWhole;
}

// Appends to what the vector holds. The first broken piece is still added before the walk ends
// with false.
bool StringCheck::getUtf8CharVec(std::string_view text, std::vector<std::string>& characters) {
    bool isWhole = true;
    forEachCharacter(text, [&](std::string_view bytes, Utf8 state) {
        characters.emplace_back(bytes);
        return isWhole = state == Utf8::whole;
    });
    return isWhole;
}

bool StringCheck::hasForbiddenContentRegExp(const std::string& text, std::span<const std::string> patterns) {
    std::smatch match;
    for (const std::string& source : patterns) {
        // An empty pattern ends the list here, and the patterns behind it aren't tried.
        if (source.empty())
            return false;
        if (const auto pattern = compile(source); pattern && findMatch(text, 0, *pattern, match))
            return true;
    }
    return false;
}

void StringCheck::replaceForbiddenContentRegExp(const std::string& text, std::string& result,
                                                std::span<const std::string> patterns) {
    std::string copy;
    forEachCharacter(text, [&](std::string_view bytes, Utf8 state) {
        // Each broken piece becomes one dash, so the patterns run on whole characters. The text
        // isn't read after this walk, so the result may be the same string.
        copy += state == Utf8::whole ? bytes : "-";
        return true;
    });

    std::smatch match;
    for (const std::string& source : patterns) {
        if (source.empty())
            break;
        const auto pattern = compile(source);
        // The search goes on behind the dashes: the pattern might match them, too.
        for (std::size_t from = 0; pattern && findMatch(copy, from, *pattern, match);) {
            // Place, length and dashes are taken before the replacement, which invalidates the
            // iterators in the match.
            const std::size_t begin = match[0].first - copy.begin(), length = match.length();
            // One dash per character, not per byte. The expressions work on bytes, so a match may
            // begin inside a character and have length 0 here; at least one dash still replaces
            // it.
            const std::string dashes(std::max<u16>(getUtf8Len(match.str()), 1), '-');
            copy.replace(begin, length, dashes);
            from = begin + dashes.size();
        }
    }
    result = std::move(copy);
}
