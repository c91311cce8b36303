// Texts: trimming, splitting, hexadecimal form, and what the characters of names and chat lines are.
#pragma once

#include "framework/bytes/stream.h"
#include "framework/types.h"

#include <string>
#include <string_view>
#include <vector>

namespace Kelm {

// The pieces between the delimiter characters, never empty, never trimmed. Only the first 5,000
// characters of the text count.
void splitString(std::string_view text, std::vector<std::string>& tokens, std::string_view delimiters);

}

namespace Common {

inline constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF"; // some editors put it before a text

std::string_view trimmed(std::string_view text); // without blanks, tabs, CR and LF at both ends
void trim(std::string& text);                    // the same in place
int replace(std::string& text, std::string_view search, std::string_view replacement); // how many were replaced
void strTolower(std::string& text);                                                    // ASCII letters only
void strToupper(std::string& text);

}

namespace Wrap {

std::vector<std::string> stringTrimmedToken(std::string_view text, std::string_view delimiters); // none is empty

enum class HexSpaces { no, yes };
enum class HexCase { lower, upper };
std::string convertDataToHexString(std::string_view bytes, HexSpaces spaces = HexSpaces::no,
                                   HexCase letters = HexCase::lower);
std::string convertDataToHexStringWithSpace(std::string_view bytes); // in upper case

// Digits in pairs; a digit alone is a byte of its own; blanks and tabs part them. Any other
// character, or more bytes than a blob holds, gives an empty blob.
Kelm::TinyBinary convertHexStringToData(std::string_view text);
inline std::string pickTinyBinaryData(const Kelm::TinyBinary& blob) { return blob.bytes(); }

bool isCharCanUseForAccount(char c);  // letters, digits, "_"
bool isCharCanUseForPassword(char c); // those and punctuation, but not ":" and ";"
bool isCharAlpha(char c);
bool isCharNumerical(char c);
// Whether all characters pass, or (with all = false) at least one.
bool checkStringWithFunction(std::string_view text, bool (*predicate)(char), bool all);

// Length of the UTF-8 sequence that starts with this byte, 0 for a byte from the middle of one.
u8 getCharCountOfHeadOfUtf8(char c);
// The front of a text, of at most so many bytes: it ends before the character that doesn't fit.
std::string_view cutUtf8(std::string_view text, std::size_t bytes);
// Cuts a text between characters into pieces of at most 450 bytes.
std::vector<std::string> splitChatText(std::string_view text);

// Right-aligned digits of base 36 ("0" to "9", "A" to "Z"); what doesn't fit is dropped.
std::string numberToH32String(i64 value, int width);
std::string generateH32CodeByTime(i64 milliseconds); // 9 characters of the local time

}
