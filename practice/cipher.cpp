/*
 * Makes the two keys, and turns clear messages into masked packets and back. hide() pads, encrypts
 * with DES in CBC mode, puts the padding's length in front and masks the whole; reveal() goes the
 * other way. Both continue where the message before left the key positions, so a direction's
 * packets must be revealed in the order in which they were hidden, without a gap.
 */
#include "cipher.h"

#define OPENSSL_SUPPRESS_DEPRECATED
#include <algorithm>
#include <openssl/des.h>

namespace practice {

// Only the lowest byte of each number is kept: with factor 7 and start 3, index 37 gives 262,
// stored as 6.
static std::string pattern(int length, int factor, int start) {
    std::string key;
    for (int i = 0; i < length; ++i)
        key += char(factor * i + start);
    return key;
}

std::string clientKey() { return pattern(574, 7, 3); }
std::string gatewayKey() { return pattern(695, 5, 1); }

// Wraps around at the key's end: with 574 bytes, the 36th take of 16 gets the last 14 and the
// first 2.
std::string Cipher::take(std::size_t& position, std::size_t count) {
    std::string bytes;
    for (; count > 0; --count, position = (position + 1) % key.size())
        bytes += key[position];
    return bytes;
}

static std::string des(const std::string& input, const std::string& secret, int direction) {
    DES_cblock start, desKey;
    std::copy_n(secret.begin(), 8, start);
    std::copy_n(secret.begin() + 8, 8, desKey);
    DES_key_schedule schedule;
    DES_set_key_unchecked(&desKey, &schedule);
    std::string output(input.size(), 0);
    DES_ncbc_encrypt(reinterpret_cast<const unsigned char*>(input.data()),
                     reinterpret_cast<unsigned char*>(output.data()), long(input.size()), &schedule, &start, direction);
    return output;
}

std::string Cipher::hide(const std::string& clear) {
    // Fills up to whole blocks of 8: 13 bytes get 3 more, 16 get none.
    const std::size_t padding = (8 - clear.size() % 8) % 8;
    std::string packet = char(padding) + des(clear + std::string(padding, 0), take(desPosition, 16), DES_ENCRYPT);
    const std::string mask = take(maskPosition, packet.size());
    for (std::size_t i = 0; i < packet.size(); ++i)
        packet[i] ^= mask[i];
    return packet;
}

std::optional<std::string> Cipher::reveal(std::string hidden) {
    const std::string mask = take(maskPosition, hidden.size());
    for (std::size_t i = 0; i < hidden.size(); ++i)
        hidden[i] ^= mask[i];
    const std::string secret = take(desPosition, 16);
    // A packet is the padding's length and at least one block, so 9, 17, 25 bytes and so on. The
    // size is tested before the first byte is read.
    if (hidden.size() < 9 || hidden.size() % 8 != 1 || static_cast<unsigned char>(hidden[0]) > 7)
        return std::nullopt;
    std::string clear = des(hidden.substr(1), secret, DES_DECRYPT);
    clear.resize(clear.size() - std::size_t(hidden[0]));
    return clear;
}

}
