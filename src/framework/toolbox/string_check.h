// Checks of texts in UTF-8 and GB2312, and filters by word lists and regular expressions.
#pragma once

#include "framework/types.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

struct StringCheck {
    // Only ASCII letters, common signs and two-byte characters: no digit, no blank.
    static bool isGB2312NoNumberSpaceCode(std::string_view text);

    // Ignores ASCII case. An empty text or word counts as forbidden.
    static bool hasForbiddenString(std::string_view text, std::span<const std::string> words);
    static bool replaceForbiddenString(std::string& text, std::span<const std::string> words); // by "*"; exact case

    // UTF-8 with characters of up to 6 bytes.
    static u16 getUtf8Len(std::string_view text);    // characters before the first malformed one
    static u16 getUtf8Weight(std::string_view text); // 1 for one byte, 2 for more; 65,535 when malformed
    static bool checkUtf8Str(std::string_view text);
    static bool getUtf8CharVec(std::string_view text, std::vector<std::string>& characters); // appends

    // The patterns count up to the first empty one; a pattern that can't be compiled matches nothing.
    static bool hasForbiddenContentRegExp(const std::string& text, std::span<const std::string> patterns);
    static void replaceForbiddenContentRegExp(const std::string& text, std::string& result,
                                              std::span<const std::string> patterns); // a "-" for each character
};
