#include "net/mask_key.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

namespace CodeTrans {

static void exclusiveOr(const char* source, const char* key, std::size_t length, char* destination) {
    std::size_t i = 0;
    for (; i + sizeof(u64) <= length; i += sizeof(u64)) {
        u64 word, mask;
        std::memcpy(&word, source + i, sizeof word);
        std::memcpy(&mask, key + i, sizeof mask);
        word ^= mask;
        std::memcpy(destination + i, &word, sizeof word);
    }
    for (; i < length; ++i)
        destination[i] = static_cast<char>(source[i] ^ key[i]);
}

MaskKeySourced::MaskKeySourced(std::string key) : key(std::move(key)) {
    if (this->key.empty())
        throw std::invalid_argument("A mask key needs at least one byte");
}

void MaskKeySourced::exclusiveEncode(const char* source, std::size_t length, char* destination) {
    while (length > 0) {
        const std::size_t part = std::min(length, key.size() - position);
        exclusiveOr(source, key.data() + position, part, destination);
        source += part;
        destination += part;
        length -= part;
        position = (position + part) % key.size();
    }
}

void MaskKeySourced::fetchMask(std::size_t length, char* buffer) {
    std::fill_n(buffer, length, '\0');
    exclusiveEncode(buffer, length, buffer);
}

}
