#include "net/transform.h"

#include "framework/bytes/stream.h"

// One DES, not three: the peer speaks it, and the envelope functions of libcrypto hide it in a
// module that phones don't have.
#define OPENSSL_SUPPRESS_DEPRECATED
#include <openssl/des.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace CodeTrans {

static constexpr std::size_t desBlock = 8;
static std::size_t wholeBlocks(std::size_t length) { return (length + desBlock - 1) / desBlock * desBlock; }

// 16 bytes: the first block's vector, then the key, taken as it is (no parity, weak keys allowed).
// Encrypting completes a last partial block with zeros.
static void desCbc(const char* vectorAndKey, const char* source, std::size_t length, char* destination, int direction) {
    DES_cblock vector, key;
    std::memcpy(vector, vectorAndKey, desBlock);
    std::memcpy(key, vectorAndKey + desBlock, desBlock);
    DES_key_schedule schedule;
    DES_set_key_unchecked(&key, &schedule);
    DES_ncbc_encrypt(reinterpret_cast<const u8*>(source), reinterpret_cast<u8*>(destination), long(length), &schedule,
                     &vector, direction);
}

int MaskKeyStep::encode(std::string_view source, std::span<char> destination) {
    if (destination.size() < source.size())
        return -1;
    mask.exclusiveEncode(source.data(), source.size(), destination.data());
    return static_cast<int>(source.size());
}

int MaskDesStep::encode(std::string_view source, std::span<char> destination) {
    if (source.size() + 7 >= destination.size())
        return -1;

    char vectorAndKey[2 * desBlock];
    mask.fetchMask(sizeof vectorAndKey, vectorAndKey);
    const std::size_t length = wholeBlocks(source.size());
    destination[0] = static_cast<char>(length - source.size());
    desCbc(vectorAndKey, source.data(), source.size(), destination.data() + 1, DES_ENCRYPT);
    return static_cast<int>(1 + length);
}

int MaskDesStep::decode(std::string_view source, std::span<char> destination) {
    if (destination.size() + 1 < source.size())
        return -1;
    const int padding = source.empty() ? 0 : static_cast<u8>(source[0]);
    if (padding >= static_cast<int>(desBlock))
        Kelm::throwMessageOutOfBoundException("DesEncryptor::Decode Pack Size error!");

    // The sender took its key bytes for this message; take ours before anything else can fail.
    char vectorAndKey[2 * desBlock];
    mask.fetchMask(sizeof vectorAndKey, vectorAndKey);

    const int length = static_cast<int>(source.size()) - 1;
    const int plain = length - padding;
    if (length < 0)
        Kelm::throwMessageOutOfBoundException("MessageTransStrategyEncode::packSize(%d) < 0", length);
    if (plain < 0)
        Kelm::throwMessageOutOfBoundException("DesDecryptor::in.realsize:%d,in.EncryptedData.size:%d", plain, length);
    if (wholeBlocks(plain) != static_cast<std::size_t>(length))
        Kelm::throwMessageOutOfBoundException("DesDecryptor::Decode error!");

    desCbc(vectorAndKey, source.data() + 1, length, destination.data(), DES_DECRYPT);
    return plain;
}

static constexpr std::size_t randomHead = 32;

RandomDesStep::Table RandomDesStep::hiddenKey(const char* random) const {
    Table key;
    for (std::size_t i = 0; i < key.size(); ++i)
        key[i] = random[i] ^ table[(offset + i) % table.size()];
    return key;
}

int RandomDesStep::encode(std::string_view source, std::span<char> destination) {
    if (source.size() + 38 >= destination.size())
        return -1;

    char* head = destination.data();
    std::generate_n(head, 16, [] { return static_cast<char>(lrand48()); });
    const u32 plain = static_cast<u32>(source.size());
    const u32 length = static_cast<u32>(wholeBlocks(plain));
    char* cipher = head + randomHead;
    desCbc(hiddenKey(head).data(), source.data(), plain, cipher, DES_ENCRYPT);

    std::fill_n(head + 16, desBlock, '\0');
    if (length > 0)
        std::memcpy(head + 16, cipher + length - desBlock, desBlock);
    std::memcpy(head + 24, &plain, sizeof plain);
    std::memcpy(head + 28, &length, sizeof length);
    return static_cast<int>(randomHead + length);
}

int RandomDesStep::decode(std::string_view source, std::span<char> destination) {
    if (destination.size() + 25 < source.size())
        return -1;
    const int rest = static_cast<int>(source.size()) - static_cast<int>(randomHead);
    if (rest < 0)
        Kelm::throwMessageOutOfBoundException("MessageTransStrategyEncode::data_len(%d) < 0", rest);

    i32 plain, length;
    std::memcpy(&plain, source.data() + 24, sizeof plain);
    std::memcpy(&length, source.data() + 28, sizeof length);
    if (length < 0 || length > rest)
        Kelm::throwMessageOutOfBoundException("DesDecryptor::in.EncryptedData.size:%d,data_len:%d", length, rest);
    if (plain < 0 || plain > length)
        Kelm::throwMessageOutOfBoundException("DesDecryptor::in.realsize:%d,in.EncryptedData.size:%d", plain, length);
    if (wholeBlocks(plain) != static_cast<std::size_t>(length) || destination.size() < static_cast<std::size_t>(length))
        Kelm::throwMessageOutOfBoundException("DesDecryptor::Decode error!");

    desCbc(hiddenKey(source.data()).data(), source.data() + randomHead, length, destination.data(), DES_DECRYPT);
    return plain;
}

static const Fernholt::Strategy_WordCompress wordCode;

static int copy(std::string_view source, std::span<char> destination) {
    if (destination.size() < source.size())
        return -1;
    std::copy(source.begin(), source.end(), destination.begin());
    return static_cast<int>(source.size());
}

int CompressDictStep::encode(std::string_view source, std::span<char> destination) {
    return tree ? Fernholt::BaseProcessor(wordCode).encode(*tree, source, destination) : copy(source, destination);
}

int CompressDictStep::decode(std::string_view source, std::span<char> destination) {
    return entry ? Fernholt::BaseProcessor(wordCode).decode(*entry, source, destination) : copy(source, destination);
}

void VariableDictStep::open() {
    close();
    des.open();
}

void VariableDictStep::close() {
    tree.reset();
    entry.reset();
}

int VariableDictStep::encode(std::string_view source, std::span<char> destination) {
    return tree ? CompressDictStep::encode(source, destination) : des.encode(source, destination);
}

int VariableDictStep::decode(std::string_view source, std::span<char> destination) {
    return entry ? CompressDictStep::decode(source, destination) : des.decode(source, destination);
}

}

void MessageTransStrategy::open() {
    for (auto& step : steps)
        step->open();
}

void MessageTransStrategy::close() {
    for (auto& step : steps)
        step->close();
}

std::string_view MessageTransStrategy::transform(std::string_view frame, bool encoding) {
    std::string_view body = frame.substr(Kelm::Message::lengthSize);
    std::array<char, Kelm::Message::sizeMax>* result = nullptr;
    for (std::size_t i = 0; i < steps.size(); ++i) {
        result = &frames[i % 2];
        const std::span<char> room = std::span(*result).subspan(Kelm::Message::lengthSize);
        const int length = encoding ? steps[i]->encode(body, room) : steps[steps.size() - 1 - i]->decode(body, room);
        if (length < 0)
            Kelm::throwMessageOutOfBoundException("MessageTransStrategyOwner::%s(index:%d) < 0",
                                                  encoding ? "sendMessage" : "parseMessage", int(i));
        body = {room.data(), std::size_t(length)};
    }

    const u16 size = static_cast<u16>(body.size() + Kelm::Message::lengthSize);
    std::memcpy(result->data(), &size, sizeof size);
    return {result->data(), size};
}

static std::unique_ptr<MessageTransStrategy> thenMasked(std::unique_ptr<CodeTrans::TransStep> first,
                                                        const std::string& key) {
    MessageTransStrategy::Steps steps;
    steps.push_back(std::move(first));
    steps.push_back(std::make_unique<CodeTrans::MaskKeyStep>(key));
    return std::make_unique<MessageTransStrategy>(std::move(steps));
}

std::unique_ptr<MessageTransStrategy> makeDesMaskStrategy(const std::string& key) {
    return thenMasked(std::make_unique<CodeTrans::MaskDesStep>(key), key);
}

std::unique_ptr<MessageTransStrategy> makeVariableDictMaskStrategy(const std::string& key) {
    return thenMasked(std::make_unique<CodeTrans::VariableDictStep>(key), key);
}

std::unique_ptr<MessageTransStrategy> makeDictMaskStrategy(const std::string& key) {
    return thenMasked(std::make_unique<CodeTrans::CompressDictStep>(), key);
}
