// Dictionary compression: a body is cut into the longest words that the dictionary knows, and each
// word is written as a short code. The sender looks words up in a tree, the receiver by index; both
// are views of one dictionary. With the 256 single bytes in it (reconstructBase) any body can be
// written.
#pragma once

#include "framework/bytes/stream.h"
#include "framework/containers/byte_trie.h"

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Fernholt {

inline constexpr std::size_t wordSizeMax = 32;

// Words by index. Indexes may have gaps; a word has 1 to 32 bytes.
class BaseEntryDictionary {
public:
    explicit BaseEntryDictionary(int capacity) : words(capacity) {}

    int getCapacity() const { return static_cast<int>(words.size()); }
    int getCount() const { return count; } // one more than the highest index in use

    bool addLemma(int index, std::string_view word); // false when the index is taken or there is none
    bool removeLemma(int index);
    std::string_view getLemma(int index) const; // empty when there is none
    bool swapLemma(int first, int second);      // both below the count
    void clear();
    // Removes at most so many words from the end and answers how many, so that a large dictionary
    // can go away in pieces.
    int destoryDictionaryOfInstallment(int most);

    // Appends the words of the indexes while they exist and the result stays below the room.
    // Answers the indexes used and the bytes written.
    std::pair<std::size_t, std::size_t> decodeFromLemma(std::span<const u16> indexes, std::span<char> room) const;

private:
    void lowerCount();

    std::vector<std::string> words;
    int count = 0;
};

// Indexes by word.
class BaseTreeDictionary {
public:
    bool addLemma(std::string_view word, int index); // false when the word is there already
    bool removeLemma(std::string_view word);
    bool changeNodeLemmaIndex(std::string_view word, int newIndex);
    int findLemma(std::string_view word) const; // -1 when there is none
    void clear();
    void reconstructBase(); // the 256 single bytes, byte b with index b
    int destoryDictionaryOfInstallment(int most);

    struct Match {
        std::size_t length;
        int index;
    };
    Match findMaxMatchLemmaLength(std::string_view text) const; // {0, -1} when no word begins the text

    // Answers the bytes used and the indexes written.
    std::pair<std::size_t, std::size_t> encodeToLemma(std::string_view text, std::span<u16> indexes) const;

    // In the order of their bytes, a word before those that it begins. False stops it.
    using Visit = std::function<bool(std::string_view word, int index)>;
    bool forEach(const Visit& visit) const;

private:
    struct LemmaIndex {
        int number = -1; // the way to this node is no word
    };
    using Node = Kelm::ByteTrie<LemmaIndex>;
    static void remove(Node& node, std::string_view word);
    static int removeSome(Node& node, int most);
    static bool visitNode(const Node& node, std::string& word, const Visit& visit);

    Node root;
};

// How indexes become bytes. Both conversions answer what they used and what they wrote.
class BaseProcessStrategy {
public:
    virtual ~BaseProcessStrategy() = default;
    virtual int getLemmaIndexCountLimit() const = 0;
    virtual std::pair<std::size_t, std::size_t> convertLemmaIndexToBuffer(std::span<const u16> indexes,
                                                                          std::span<char> room) const = 0;
    virtual std::pair<std::size_t, std::size_t> convertBufferToLemmaIndex(std::string_view bytes,
                                                                          std::span<u16> indexes) const = 0;
};

// Two bytes for each index, little-endian.
class Strategy_WordCompress : public BaseProcessStrategy {
public:
    int getLemmaIndexCountLimit() const override { return 65'536; }
    std::pair<std::size_t, std::size_t> convertLemmaIndexToBuffer(std::span<const u16> indexes,
                                                                  std::span<char> room) const override;
    std::pair<std::size_t, std::size_t> convertBufferToLemmaIndex(std::string_view bytes,
                                                                  std::span<u16> indexes) const override;
};

// One byte for the first 64 indexes, two for the others.
class Strategy_WordWithByteHot64 : public BaseProcessStrategy {
public:
    static constexpr int hot = 64;
    int getLemmaIndexCountLimit() const override { return hot + (256 - hot) * 256; }
    std::pair<std::size_t, std::size_t> convertLemmaIndexToBuffer(std::span<const u16> indexes,
                                                                  std::span<char> room) const override;
    std::pair<std::size_t, std::size_t> convertBufferToLemmaIndex(std::string_view bytes,
                                                                  std::span<u16> indexes) const override;
};

// What the operations on files and reports answer.
enum Result : int {
    SUCCESS = 0,
    WORD_REFUSED = 1,     // a word is there twice, or has no place
    STREAM_FAILED = 2,    // a file can't be opened or written; a report ends too early
    BAD_CONTENT = 3,      // a dictionary ends too early; a report has a bad word or bytes left over
    BAD_COUNT = 4,        // negative, or more words than the dictionary holds
    BAD_WORD_LENGTH = 5,  // above 32
    WRONG_GENERATION = 6, // of a report
    WRONG_SIZE = 7,       // of a report
    ABOVE_CODE_LIMIT = 9, // more words than the code has indexes for
};

// The body codec, and dictionaries on their way to files and to each other.
class BaseProcessor {
public:
    explicit BaseProcessor(const BaseProcessStrategy& strategy) : strategy(strategy) {}

    // Both answer the length of the result, or -1.
    int encode(const BaseTreeDictionary& dictionary, std::string_view body, std::span<char> room) const;
    int decode(const BaseEntryDictionary& dictionary, std::string_view bytes, std::span<char> room) const;

    // [i32 count], then for each index [u8 length][word]; length 0 for a gap. Reading adds to the
    // dictionary, and what came before a fault stays.
    Result importFromStream(Kelm::BufferStream& stream, BaseEntryDictionary& dictionary) const;
    Result exportToStream(Kelm::BufferStream& stream, const BaseEntryDictionary& dictionary) const;
    Result loadFromFile(const std::string& path, BaseEntryDictionary& dictionary) const;
    Result saveToFile(const std::string& path, const BaseEntryDictionary& dictionary) const;

    bool convertToTree(const BaseEntryDictionary& from, BaseTreeDictionary& to) const;
    bool convertToEntry(const BaseTreeDictionary& from, BaseEntryDictionary& to) const;
    bool dump(const BaseEntryDictionary& from, BaseEntryDictionary& to) const;
    static void shuffleEntry(BaseEntryDictionary& dictionary);

private:
    const BaseProcessStrategy& strategy;
};

}
