/*
 * Seals and opens texts with OpenSSL. Sealing draws a new nonce and puts format, nonce, proof and
 * cipher text into one string; opening takes them apart at the same offsets. A cipher step that
 * fails gives an empty result, while a lack of random bytes throws.
 */
#include "framework/bytes/seal.h"

#include <memory>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <stdexcept>

namespace Wrap {

// [u8 format][12 bytes that no other text has][16 bytes of proof][cipher text]
static constexpr char format = 1;
// headSize is 1 + 12 + 16 = 29. GCM adds no padding, so a text of 5 bytes seals to 34.
static constexpr std::size_t nonceSize = 12, proofSize = 16, headSize = 1 + nonceSize + proofSize;

using Context = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;
static const unsigned char* bytesOf(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}
static unsigned char* bytesOf(std::string& text, std::size_t offset) {
    return reinterpret_cast<unsigned char*>(text.data() + offset);
}

std::string randomBytes(std::size_t count) {
    std::string bytes(count, 0);
    if (RAND_bytes(bytesOf(bytes, 0), int(count)) != 1)
        throw std::runtime_error("the system gives no random bytes");
    return bytes;
}

std::string sealText(std::string_view text, std::string_view key) {
    if (key.size() != sealKeySize)
        return {};
    const std::string nonce = randomBytes(nonceSize);
    // The proof is only zeros at first: the tag exists after EVP_EncryptFinal_ex and is then
    // written over them, at offset 13.
    std::string sealed = format + nonce + std::string(proofSize + text.size(), 0);
    const Context context(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    int size = 0;
    if (EVP_EncryptInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, bytesOf(key), bytesOf(nonce)) != 1 ||
        EVP_EncryptUpdate(context.get(), bytesOf(sealed, headSize), &size, bytesOf(text), int(text.size())) != 1 ||
        EVP_EncryptFinal_ex(context.get(), bytesOf(sealed, headSize + std::size_t(size)), &size) != 1 ||
        EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_GET_TAG, proofSize, bytesOf(sealed, 1 + nonceSize)) != 1)
        return {};
    return sealed;
}

std::optional<std::string> openSealedText(std::string_view sealed, std::string_view key) {
    // The size is checked before sealed[0] and the substr calls below, which need a whole head.
    // Exactly 29 bytes are a sealed empty text.
    if (key.size() != sealKeySize || sealed.size() < headSize || sealed[0] != format)
        return {};
    // A copy, because EVP_CIPHER_CTX_ctrl takes a pointer that isn't const.
    std::string proof(sealed.substr(1 + nonceSize, proofSize));
    const std::string_view secret = sealed.substr(headSize);
    std::string text(secret.size(), 0);
    const Context context(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    int size = 0;
    // EVP_DecryptUpdate writes plain text before anything is proven. Only EVP_DecryptFinal_ex
    // compares the tag, which must be set by then; when it fails, `text` is dropped.
    if (EVP_DecryptInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, bytesOf(key), bytesOf(sealed.substr(1))) != 1 ||
        EVP_DecryptUpdate(context.get(), bytesOf(text, 0), &size, bytesOf(secret), int(secret.size())) != 1 ||
        EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_SET_TAG, proofSize, proof.data()) != 1 ||
        EVP_DecryptFinal_ex(context.get(), bytesOf(text, std::size_t(size)), &size) != 1)
        return {};
    return text;
}

}
