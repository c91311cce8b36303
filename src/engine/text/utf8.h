// The characters of a UTF-8 text.
#pragma once

#include <string>
#include <string_view>

namespace engine {

inline bool startsCharacter(char byte) { return (byte & 0xC0) != 0x80; }

std::u32string fromUtf8(std::string_view text); // a broken byte reads as U+FFFD

} // namespace engine
