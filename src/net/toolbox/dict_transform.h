// Other ways for messages to travel. The gateway may compress its own with a dictionary in place of the
// mask-DES; no client asks it to.
#pragma once

#include "net/toolbox/dictionary.h"
#include "net/transform.h"

namespace CodeTrans {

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
    void resetDict(std::shared_ptr<const Fernholt::BaseTreeDictionary> forEncoding) { tree = std::move(forEncoding); }
    void resetDict(std::shared_ptr<const Fernholt::BaseEntryDictionary> forDecoding) { entry = std::move(forDecoding); }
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

// Dictionary compression, then the mask.
class DictMaskStrategy : public MessageTransStrategy {
public:
    DictMaskStrategy(std::unique_ptr<CodeTrans::CompressDictStep> first, const std::string& key)
        : MessageTransStrategy(std::move(first), key) {}

    // A tree for the sender, entries for the receiver; null for none.
    template<class Dictionary> void resetDict(const std::shared_ptr<Dictionary>& dictionary) {
        static_cast<CodeTrans::CompressDictStep&>(*steps.front()).resetDict(dictionary);
    }
};

std::unique_ptr<DictMaskStrategy> makeDictMaskStrategy(const std::string& key);         // copies without a dictionary
std::unique_ptr<DictMaskStrategy> makeVariableDictMaskStrategy(const std::string& key); // takes the mask-DES instead
