// What happens to a message between its sender and the wire. The length field stays in clear; the
// rest, called the body, goes through a list of steps, and through the same list backwards at the
// other end.
#pragma once

#include "framework/sockets/message.h"
#include "net/dictionary.h"
#include "net/mask_key.h"

#include <array>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace CodeTrans {

// One step of one direction. Encoding and decoding both walk the step's key stream, so an object
// serves either a sender or a receiver, never both.
class TransStep {
public:
    virtual ~TransStep() = default;
    virtual void open() {} // a new connection: key streams start again
    virtual void close() {}
    virtual void resetDict(std::shared_ptr<const Fernholt::BaseTreeDictionary>) {} // for steps that compress
    virtual void resetDict(std::shared_ptr<const Fernholt::BaseEntryDictionary>) {}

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

// DES-CBC with a random key that travels along, hidden by a table that both ends know.
// Result: [16 random bytes][last cipher block][u32 plain length][u32 cipher length][cipher text].
class RandomDesStep : public TransStep {
public:
    using Table = std::array<char, 16>;
    explicit RandomDesStep(const Table& table, std::size_t offset = 0) : table(table), offset(offset) {}
    void reset(std::size_t newOffset) { offset = newOffset; }
    int encode(std::string_view source, std::span<char> destination) override;
    int decode(std::string_view source, std::span<char> destination) override;

private:
    Table hiddenKey(const char* random) const;

    Table table;
    std::size_t offset;
};

// Dictionary compression. Without a dictionary the body is copied.
class CompressDictStep : public TransStep {
public:
    void resetDict(std::shared_ptr<const Fernholt::BaseTreeDictionary> forEncoding) override {
        tree = std::move(forEncoding);
    }
    void resetDict(std::shared_ptr<const Fernholt::BaseEntryDictionary> forDecoding) override {
        entry = std::move(forDecoding);
    }
    int encode(std::string_view source, std::span<char> destination) override;
    int decode(std::string_view source, std::span<char> destination) override;

protected:
    std::shared_ptr<const Fernholt::BaseTreeDictionary> tree;
    std::shared_ptr<const Fernholt::BaseEntryDictionary> entry;
};

// Dictionary compression once the connection has got a dictionary, mask-DES until then.
class VariableDictStep : public CompressDictStep {
public:
    explicit VariableDictStep(std::string key) : des(std::move(key)) {}
    void open() override;
    void close() override;
    int encode(std::string_view source, std::span<char> destination) override;
    int decode(std::string_view source, std::span<char> destination) override;

private:
    MaskDesStep des;
};

}

// The steps of one direction, in the order of the sender, with the two frame buffers that the steps
// write by turns. No message costs an allocation.
class MessageTransStrategy {
public:
    using Steps = std::vector<std::unique_ptr<CodeTrans::TransStep>>;
    explicit MessageTransStrategy(Steps steps) : steps(std::move(steps)) {} // at least one

    void open();
    void close();
    // A tree for the sender, entries for the receiver; null for none.
    template<class Dictionary> void resetDict(const std::shared_ptr<Dictionary>& dictionary) {
        for (const auto& step : steps)
            step->resetDict(dictionary);
    }

    // Whole frames, length field included. The answer lies in this object until the next call.
    // Throws Kelm::OutOfBoundException when a step fails.
    std::string_view encode(std::string_view frame) { return transform(frame, true); }
    std::string_view decode(std::string_view frame) { return transform(frame, false); }

private:
    std::string_view transform(std::string_view frame, bool encoding);

    Steps steps;
    std::array<std::array<char, Kelm::Message::sizeMax>, 2> frames;
};

// How the gateway's messages travel, each direction with its own key: mask-DES, then the mask. The
// gateway may compress its own with a dictionary in place of the mask-DES; no client asks it to.
std::unique_ptr<MessageTransStrategy> makeDesMaskStrategy(const std::string& key);          // to the gateway
std::unique_ptr<MessageTransStrategy> makeVariableDictMaskStrategy(const std::string& key); // from the gateway
// Dictionary compression, as long as there is a dictionary, then the mask.
std::unique_ptr<MessageTransStrategy> makeDictMaskStrategy(const std::string& key);
