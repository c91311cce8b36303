// Bytes as pairs of hexadecimal digits: "01 ff"_hex. Blanks don't count.
#pragma once

#include <string>
#include <string_view>

inline std::string fromHex(std::string_view digits) {
    std::string text(digits), bytes;
    std::erase(text, ' ');
    for (std::size_t i = 0; i < text.size(); i += 2)
        bytes += char(std::stoi(text.substr(i, 2), nullptr, 16));
    return bytes;
}

inline std::string operator""_hex(const char* digits, std::size_t size) { return fromHex({digits, size}); }
