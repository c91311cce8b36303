// An endless stream of key bytes: the key, over and over. Both ends of a connection walk the same
// key, so every byte taken here must also be taken there.
#pragma once

#include "framework/types.h"

#include <cstddef>
#include <string>

namespace CodeTrans {

class MaskKeySourced {
public:
    explicit MaskKeySourced(std::string key); // of any length above 0

    void reset(std::size_t newPosition = 0) { position = newPosition % key.size(); }

    // XORs the next `length` key bytes with the source. Source and destination may be the same.
    void exclusiveEncode(const char* source, std::size_t length, char* destination);
    void fetchMask(std::size_t length, char* buffer); // the next key bytes themselves

private:
    std::string key;
    std::size_t position = 0;
};

}
