/*
 * Does the basic work on texts: trimming, splitting, replacing, hexadecimal and base-36 forms, and
 * cutting UTF-8 between characters. Character tests go through one table of classes, and both
 * splitting functions share one template that hands out views of the text. The UTF-8 cuts rely on
 * getCharCountOfHeadOfUtf8 answering 0 for a middle byte. Letters and blanks mean ASCII
 * throughout, whatever the locale.
 */
#include "framework/text/text.h"

#include "framework/text/date.h"

#include <algorithm>
#include <array>
#include <bit>

namespace {

constexpr std::string_view blanks = " \t\r\n";
constexpr std::string_view lowerDigits = "0123456789abcdef", upperDigits = "0123456789ABCDEF";

// The order matters: the tests for accounts and passwords accept each class from a certain one
// upwards. "forbidden" must stay 0, the value of table entries that are never set, such as blanks,
// ":" and bytes above 127.
enum CharClass : u8 { forbidden, punctuation, underscore, upper, lower, digit };

constexpr std::array<u8, 256> charClasses = [] {
    std::array<u8, 256> classes{};
    const auto set = [&](std::string_view characters, CharClass value) {
        for (const char c : characters)
            classes[static_cast<u8>(c)] = value;
    };
    set("!\"#$%&'()*+,-./<=>?@[\\]^`{|}~", punctuation);
    set("_", underscore);
    set("ABCDEFGHIJKLMNOPQRSTUVWXYZ", upper);
    set("abcdefghijklmnopqrstuvwxyz", lower);
    set("0123456789", digit);
    return classes;
}();

// Without the cast, a byte above 127 would be a negative index where char is signed.
u8 classOf(char c) { return charClasses[static_cast<u8>(c)]; }

int hexDigit(char c) {
    const std::size_t value = lowerDigits.find(c >= 'A' && c <= 'F' ? static_cast<char>(c - 'A' + 'a') : c);
    return value == std::string_view::npos ? -1 : static_cast<int>(value);
}

// Runs of delimiters count as one, and those at the ends give nothing: ",a,,b" gives "a" and "b".
// Without delimiters the whole text is one piece.
template<class Take> void split(std::string_view text, std::string_view delimiters, Take take) {
    for (std::size_t end = 0;;) {
        const std::size_t begin = text.find_first_not_of(delimiters, end);
        if (begin == std::string_view::npos)
            return;
        end = std::min(text.find_first_of(delimiters, begin), text.size());
        take(text.substr(begin, end - begin));
    }
}

}

void Kelm::splitString(std::string_view text, std::vector<std::string>& tokens, std::string_view delimiters) {
    std::vector<std::string> found; // the text may live in the old tokens
    // A piece that crosses the limit of 5,000 is cut there.
    split(text.substr(0, 5000), delimiters, [&](std::string_view token) { found.emplace_back(token); });
    tokens = std::move(found);
}

// The result is a view into the text and lives no longer than it.
std::string_view Common::trimmed(std::string_view text) {
    const std::size_t begin = text.find_first_not_of(blanks);
    if (begin == std::string_view::npos)
        return {};
    return text.substr(begin, text.find_last_not_of(blanks) + 1 - begin);
}

// The view points into the text itself, so a new string is built before the assignment.
void Common::trim(std::string& text) { text = std::string(trimmed(text)); }

int Common::replace(std::string& text, std::string_view search, std::string_view replacement) {
    // An empty search text would be found again at each step, without end.
    if (search.empty())
        return 0;
    int count = 0;
    // Going on behind the replacement keeps it from being searched: "a" can become "aa" without
    // looping. "aaa" with "aa" to "b" gives "ba" and a count of 1.
    for (std::size_t at = 0; (at = text.find(search, at)) != std::string::npos; at += replacement.size(), ++count)
        text.replace(at, search.size(), replacement);
    return count;
}

// The bytes of longer UTF-8 characters lie outside the range, so they stay as they are and so does
// the size.
void Common::strTolower(std::string& text) {
    for (char& c : text)
        if (c >= 'A' && c <= 'Z')
            c += 'a' - 'A';
}

void Common::strToupper(std::string& text) {
    for (char& c : text)
        if (c >= 'a' && c <= 'z')
            c -= 'a' - 'A';
}

namespace Wrap {

std::vector<std::string> stringTrimmedToken(std::string_view text, std::string_view delimiters) {
    std::vector<std::string> tokens;
    split(text, delimiters, [&](std::string_view token) {
        // The check comes after trimming, so a piece of blanks alone is dropped: "a, ,b" gives two
        // tokens.
        if (const std::string_view content = Common::trimmed(token); !content.empty())
            tokens.emplace_back(content);
    });
    return tokens;
}

std::string convertDataToHexString(std::string_view bytes, HexSpaces spaces, HexCase letters) {
    const std::string_view digits = letters == HexCase::upper ? upperDigits : lowerDigits;
    std::string text;
    text.reserve(bytes.size() * 3);
    for (const char byte : bytes) {
        if (spaces == HexSpaces::yes && !text.empty())
            text += ' ';
        // The cast keeps the shift from giving a negative index for bytes above 127.
        text += digits[static_cast<u8>(byte) >> 4];
        text += digits[byte & 15];
    }
    return text;
}

std::string convertDataToHexStringWithSpace(std::string_view bytes) {
    return convertDataToHexString(bytes, HexSpaces::yes, HexCase::upper);
}

Kelm::TinyBinary convertHexStringToData(std::string_view text) {
    std::string bytes;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == ' ' || text[i] == '\t')
            continue;
        int value = hexDigit(text[i]);
        if (value < 0)
            return {};
        // Takes the second digit only if it follows directly: "1 2F3" gives the bytes 01, 2F and
        // 03.
        if (i + 1 < text.size() && hexDigit(text[i + 1]) >= 0)
            value = value * 16 + hexDigit(text[++i]);
        bytes += static_cast<char>(value);
    }
    return bytes.size() > Kelm::TinyBinary::maximum ? Kelm::TinyBinary() : Kelm::TinyBinary(std::move(bytes));
}

bool isCharCanUseForAccount(char c) { return classOf(c) >= underscore; }
bool isCharCanUseForPassword(char c) { return classOf(c) >= punctuation; }
bool isCharAlpha(char c) { return classOf(c) == upper || classOf(c) == lower; }
bool isCharNumerical(char c) { return classOf(c) == digit; }

// For an empty text the answer equals `all`: nothing fails, but nothing passes either.
bool checkStringWithFunction(std::string_view text, bool (*predicate)(char), bool all) {
    return all ? std::ranges::all_of(text, predicate) : std::ranges::any_of(text, predicate);
}

// Counts the leading 1 bits: none is ASCII, a single one marks a middle byte, and E4 (11100100)
// gives 3. FE and FF give 7 and 8, so callers must check the range themselves.
u8 getCharCountOfHeadOfUtf8(char c) {
    const int ones = std::countl_one(static_cast<u8>(c));
    return static_cast<u8>(ones == 0 ? 1 : ones == 1 ? 0 : ones);
}

std::string_view cutUtf8(std::string_view text, std::size_t bytes) {
    if (text.size() <= bytes)
        return text;
    // Looks at the first byte left out. If it is a middle byte, the cut goes back to the head of
    // its character, at most 3 bytes in a sequence of 4. A 3-byte character behind "a", cut at 3
    // bytes, leaves "a".
    for (std::size_t back = 0; back <= std::min<std::size_t>(bytes, 3); ++back)
        if (getCharCountOfHeadOfUtf8(text[bytes - back]) != 0)
            return text.substr(0, bytes - back);
    return text.substr(0, bytes); // it is no UTF-8 here
}

std::vector<std::string> splitChatText(std::string_view text) {
    constexpr std::size_t longest = 450, shortest = 442;
    std::vector<std::string> pieces;
    while (!text.empty()) {
        std::size_t end = text.size();
        // Steps back over middle bytes, but not below 442. Even a text of middle bytes alone is
        // therefore cut, and each round takes something away.
        if (end > longest)
            for (end = longest; end > shortest && getCharCountOfHeadOfUtf8(text[end]) == 0;)
                --end;
        pieces.emplace_back(text.substr(0, end));
        text.remove_prefix(end);
    }
    return pieces;
}

std::string numberToH32String(i64 value, int width) {
    std::string text(std::max(width, 0), '0');
    // Negating as u64 also works for the lowest i64, whose positive value doesn't fit in an i64.
    u64 rest = value < 0 ? 0 - static_cast<u64>(value) : static_cast<u64>(value);
    const int first = value < 0 ? 1 : 0;
    if (first && width > 0)
        text[0] = '-';
    // Fills from the right and drops higher digits: 2024 in 2 places is "K8" (20 * 36 + 8, with
    // 1,296 dropped). A minus sign takes up the first place.
    for (int i = width - 1; i >= first; --i, rest /= 36)
        text[i] = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ"[rest % 36];
    return text;
}

std::string generateH32CodeByTime(i64 milliseconds) {
    const Kelm::DateTime time(milliseconds / 1000);
    // The widths add up to 9. Month 12 is "C", day 31 is "V" and 999 milliseconds are "RR".
    return numberToH32String(time.year, 2) + numberToH32String(time.month, 1) + numberToH32String(time.day, 1) +
           numberToH32String(time.hour * 3600 + time.minute * 60 + time.second, 3) +
           numberToH32String(milliseconds % 1000, 2);
}

}
