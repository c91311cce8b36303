#include "framework/toolbox/string_check.h"

#include "framework/log/log.h"
#include "framework/text/text.h"

#include <algorithm>
#include <memory>
#include <optional>
#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

namespace {

enum class Utf8 { whole, cut, malformed }; // cut: the text ends within the character

struct Character {
    std::size_t size; // of the bytes that belong together, at least 1
    Utf8 state;
};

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

// Over bytes. One that can't be compiled matches nothing.
class Pattern {
public:
    struct Match {
        std::size_t begin, length;
    };

    explicit Pattern(const std::string& source) {
        int error;
        PCRE2_SIZE place;
        code.reset(pcre2_compile(PCRE2_SPTR(source.data()), source.size(), 0, &error, &place, nullptr));
    }

    // The first match that isn't empty.
    std::optional<Match> find(const std::string& text, std::size_t from) {
        if (!code || !found ||
            pcre2_match(code.get(), PCRE2_SPTR(text.data()), text.size(), from, PCRE2_NOTEMPTY, found.get(), nullptr) <
                0)
            return {};
        const PCRE2_SIZE* ends = pcre2_get_ovector_pointer(found.get());
        return Match{ends[0], ends[1] - ends[0]};
    }

private:
    std::unique_ptr<pcre2_code, void (*)(pcre2_code*)> code{nullptr, &pcre2_code_free};
    std::unique_ptr<pcre2_match_data, void (*)(pcre2_match_data*)> found{pcre2_match_data_create(1, nullptr),
                                                                         &pcre2_match_data_free};
};

}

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

bool StringCheck::replaceForbiddenString(std::string& text, std::span<const std::string> words) {
    std::string masked = text;
    bool isFound = false;
    for (const std::string& word : words)
        for (std::size_t at = 0; !word.empty() && (at = text.find(word, at)) != std::string::npos; ++at) {
            std::fill_n(masked.begin() + at, word.size(), '*');
            isFound = true;
        }
    text = std::move(masked);
    return isFound;
}

u16 StringCheck::getUtf8Len(std::string_view text) {
    std::size_t count = 0;
    forEachCharacter(text, [&](auto, Utf8 state) { return state == Utf8::whole && ++count; });
    return static_cast<u16>(std::min<std::size_t>(count, 65'535));
}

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
        const int length = Wrap::getCharCountOfHeadOfUtf8(bytes[0]);
        const bool isBadHead = length == 0 || length > 6;
        position += isBadHead ? 0 : bytes.size();
        return isWhole;
    });
    if (!isWhole && Kelm::Log::getLogLevel(0) <= Kelm::TRACE_LOG_LEVEL) {
        std::string values;
        for (const char byte : text)
            values += std::to_string(static_cast<u8>(byte)) + " ";
        Kelm::Log::logtrace_f("in pos:%d, error utf8 str [%s]", static_cast<int>(position), values.c_str());
    }
    return isWhole;
}

bool StringCheck::getUtf8CharVec(std::string_view text, std::vector<std::string>& characters) {
    bool isWhole = true;
    forEachCharacter(text, [&](std::string_view bytes, Utf8 state) {
        characters.emplace_back(bytes);
        return isWhole = state == Utf8::whole;
    });
    return isWhole;
}

bool StringCheck::hasForbiddenContentRegExp(const std::string& text, std::span<const std::string> patterns) {
    for (const std::string& source : patterns) {
        if (source.empty())
            return false;
        if (Pattern(source).find(text, 0))
            return true;
    }
    return false;
}

void StringCheck::replaceForbiddenContentRegExp(const std::string& text, std::string& result,
                                                std::span<const std::string> patterns) {
    std::string copy;
    forEachCharacter(text, [&](std::string_view bytes, Utf8 state) {
        copy += state == Utf8::whole ? bytes : "-";
        return true;
    });

    for (const std::string& source : patterns) {
        if (source.empty())
            break;
        Pattern pattern(source);
        // The search goes on behind the dashes: the pattern might match them, too.
        for (std::size_t from = 0; const auto match = pattern.find(copy, from);) {
            const std::string dashes(std::max<u16>(getUtf8Len(copy.substr(match->begin, match->length)), 1), '-');
            copy.replace(match->begin, match->length, dashes);
            from = match->begin + dashes.size();
        }
    }
    result = std::move(copy);
}
