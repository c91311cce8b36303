// The characters of a UTF-8 text.
#pragma once

#include <string>
#include <string_view>

namespace engine {

inline bool startsCharacter(char byte) { return (byte & 0xC0) != 0x80; }

inline constexpr std::size_t mostCharacters = 50'000; // that one label shows

std::u32string fromUtf8(std::string_view text); // the first mostCharacters; a broken byte reads as U+FFFD

} // namespace engine
