// The cipher of the gateway's messages, written from the side of the gateway.
//
// The client and the gateway share two keys, one for each direction. Each direction keeps two
// positions in its key, both at 0 on a new connection: one gives 16 bytes for each message (8 to
// start the block chain, 8 as DES key), the other masks every byte that travels.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace practice {

std::string clientKey();  // client to gateway, 574 bytes
std::string gatewayKey(); // gateway to client, 695 bytes

class Cipher {
public:
    explicit Cipher(std::string key) : key(std::move(key)) {}
    std::string hide(const std::string& clear);
    std::optional<std::string> reveal(std::string hidden); // none: not a message of ours

private:
    std::string take(std::size_t& position, std::size_t count);
    std::string key;
    std::size_t desPosition = 0, maskPosition = 0;
};

}
