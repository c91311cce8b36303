// DES in CBC mode, as the gateway speaks it.
#pragma once

#include <cstddef>

namespace CodeTrans {

inline constexpr std::size_t desBlock = 8;
inline std::size_t wholeBlocks(std::size_t length) { return (length + desBlock - 1) / desBlock * desBlock; }

// 16 bytes: the first block's vector, then the key, taken as it is (no parity, weak keys allowed).
// Encrypting completes a last partial block with zeros.
enum class Des { decrypt, encrypt };
void desCbc(Des direction, const char* vectorAndKey, const char* source, std::size_t length, char* destination);

}
