/*
 * Turns a frame into its masked or encrypted form and back by running its body through a chain of
 * steps. Sending runs the steps in order, receiving in reverse. Each step answers the new length,
 * or -1 when the room is too small, which transform turns into an exception. Both ends must handle
 * the same messages in the same order, because key bytes are taken for each one.
 */
#include "net/transform.h"

#include "framework/bytes/stream.h"
#include "net/des_cbc.h"

#include <cstring>

namespace CodeTrans {

int MaskKeyStep::encode(std::string_view source, std::span<char> destination) {
    if (destination.size() < source.size())
        return -1;
    mask.exclusiveEncode(source.data(), source.size(), destination.data());
    return static_cast<int>(source.size());
}

int MaskDesStep::encode(std::string_view source, std::span<char> destination) {
    // The result needs up to 8 bytes more than the source: one for the padding length and at most
    // 7 of padding. 13 bytes become 1 + 16 with a first byte of 3.
    if (source.size() + 7 >= destination.size())
        return -1;

    char vectorAndKey[2 * desBlock];
    mask.fetchMask(sizeof vectorAndKey, vectorAndKey);
    const std::size_t length = wholeBlocks(source.size());
    destination[0] = static_cast<char>(length - source.size());
    desCbc(Des::encrypt, vectorAndKey, source.data(), source.size(), destination.data() + 1);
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
    // The padding must be exactly what encode would have chosen: a first byte of 3 with 16 bytes
    // behind it gives 13, which fills 16 again; with 15 behind it, 12 also needs 16 and is
    // refused.
    if (wholeBlocks(plain) != static_cast<std::size_t>(length))
        Kelm::throwMessageOutOfBoundException("DesDecryptor::Decode error!");

    desCbc(Des::decrypt, vectorAndKey, source.data() + 1, length, destination.data());
    return plain;
}

}

MessageTransStrategy::MessageTransStrategy(std::unique_ptr<CodeTrans::TransStep> first, const std::string& key)
    : steps{std::move(first), std::make_unique<CodeTrans::MaskKeyStep>(key)} {}

void MessageTransStrategy::open() {
    for (auto& step : steps)
        step->open();
}

void MessageTransStrategy::close() {
    for (auto& step : steps)
        step->close();
}

// The two buffers alternate, so a step never writes over the body it reads. The answer is a view
// into one of them and holds only until the next call. The frame must have at least its length
// field.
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

    // The size counts the length field too, which goes into the space that each step left free
    // before the body.
    const u16 size = static_cast<u16>(body.size() + Kelm::Message::lengthSize);
    std::memcpy(result->data(), &size, sizeof size);
    return {result->data(), size};
}

std::unique_ptr<MessageTransStrategy> makeDesMaskStrategy(const std::string& key) {
    return std::make_unique<MessageTransStrategy>(std::make_unique<CodeTrans::MaskDesStep>(key), key);
}
