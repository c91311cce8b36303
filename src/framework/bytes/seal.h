// Texts that may be stored but not read by others: AES-256-GCM under a key of 32 bytes. A sealed text
// that was changed, or sealed with another key, can't be opened.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Wrap {

inline constexpr std::size_t sealKeySize = 32;

std::string randomBytes(std::size_t count);                        // for keys; throws when the system has none
std::string sealText(std::string_view text, std::string_view key); // empty without a whole key
std::optional<std::string> openSealedText(std::string_view sealed, std::string_view key);

}
