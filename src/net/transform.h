// What happens to a message between its sender and the wire. The length field stays in clear; the
// rest, called the body, goes through a list of steps, and through the same list backwards at the
// other end.
#pragma once

#include "framework/sockets/message.h"
#include "net/mask_key.h"

#include <array>
#include <memory>
#include <span>
#include <string>

namespace CodeTrans {

// One step of one direction. Encoding and decoding both walk the step's key stream, so an object
// serves either a sender or a receiver, never both.
class TransStep {
public:
    virtual ~TransStep() = default;
    virtual void open() {} // a new connection: key streams start again
    virtual void close() {}

    // Both answer the length written, or -1 when the result doesn't fit; the key stream is then
    // untouched. A body that can't be restored throws Kelm::OutOfBoundException.
    virtual int encode(std::string_view source, std::span<char> destination) = 0;
    virtual int decode(std::string_view source, std::span<char> destination) = 0;
};

// XOR with the key stream.
class MaskKeyStep : public TransStep {
public:
    explicit MaskKeyStep(std::string key) : mask(std::move(key)) {}
    void open() override { mask.reset(); }
    int encode(std::string_view source, std::span<char> destination) override;
    int decode(std::string_view source, std::span<char> destination) override { return encode(source, destination); }

private:
    MaskKeySourced mask;
};

// DES-CBC with 16 bytes of the key stream for each message: 8 to begin with, 8 as the key.
// Result: [u8 count of padding bytes][cipher text].
class MaskDesStep : public TransStep {
public:
    explicit MaskDesStep(std::string key) : mask(std::move(key)) {}
    void open() override { mask.reset(); }
    int encode(std::string_view source, std::span<char> destination) override;
    int decode(std::string_view source, std::span<char> destination) override;

private:
    MaskKeySourced mask;
};

}

// The steps of one direction, in the order of the sender, with the two frame buffers that the steps
// write by turns. No message costs an allocation.
class MessageTransStrategy {
public:
    MessageTransStrategy(std::unique_ptr<CodeTrans::TransStep> first, const std::string& key); // then the mask
    virtual ~MessageTransStrategy() = default;

    void open();
    void close();

    // Whole frames, length field included. The answer lies in this object until the next call.
    // Throws Kelm::OutOfBoundException when a step fails.
    std::string_view encode(std::string_view frame) { return transform(frame, true); }
    std::string_view decode(std::string_view frame) { return transform(frame, false); }

protected:
    std::array<std::unique_ptr<CodeTrans::TransStep>, 2> steps;

private:
    std::string_view transform(std::string_view frame, bool encoding);

    std::array<std::array<char, Kelm::Message::sizeMax>, 2> frames;
};

// How the gateway's messages travel, each direction with its own key: mask-DES, then the mask.
std::unique_ptr<MessageTransStrategy> makeDesMaskStrategy(const std::string& key);
