#include "net/toolbox/dict_transform.h"

#include "framework/bytes/stream.h"
#include "net/des_cbc.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace CodeTrans {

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
    desCbc(Des::encrypt, hiddenKey(head).data(), source.data(), plain, cipher);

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

    desCbc(Des::decrypt, hiddenKey(source.data()).data(), source.data() + randomHead, length, destination.data());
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

std::unique_ptr<DictMaskStrategy> makeDictMaskStrategy(const std::string& key) {
    return std::make_unique<DictMaskStrategy>(std::make_unique<CodeTrans::CompressDictStep>(), key);
}

std::unique_ptr<DictMaskStrategy> makeVariableDictMaskStrategy(const std::string& key) {
    return std::make_unique<DictMaskStrategy>(std::make_unique<CodeTrans::VariableDictStep>(key), key);
}
