// The bytes of messages: numbers with their lowest byte first, texts with a zero behind them.
#pragma once

#include <algorithm>
#include <cstdint>
#include <string>

namespace practice {

struct Request {
    int number;
    std::string payload;
};

inline std::string bytes(std::uint64_t value, int count) {
    std::string text;
    for (; count > 0; --count, value >>= 8)
        text += char(value);
    return text;
}
inline std::string u8(std::int64_t value) { return bytes(std::uint64_t(value), 1); }
inline std::string u16(std::int64_t value) { return bytes(std::uint64_t(value), 2); }
inline std::string u32(std::int64_t value) { return bytes(std::uint64_t(value), 4); }
inline std::string u64(std::int64_t value) { return bytes(std::uint64_t(value), 8); }
inline std::string text(const std::string& value) { return value + '\0'; }

// Both take from the front. What is missing counts as zeros.
inline std::int64_t takeNumber(std::string& from, std::size_t count) {
    std::uint64_t value = 0;
    for (std::size_t i = std::min(count, from.size()); i > 0; --i)
        value = value << 8 | static_cast<unsigned char>(from[i - 1]);
    from.erase(0, count);
    return std::int64_t(value);
}
inline std::string takeText(std::string& from) {
    const std::size_t end = from.find('\0');
    std::string value = from.substr(0, end);
    from.erase(0, end == std::string::npos ? end : end + 1);
    return value;
}

}
