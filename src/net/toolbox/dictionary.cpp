#include "net/toolbox/dictionary.h"

#include "framework/files.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <fstream>

namespace Fernholt {

static constexpr std::size_t indexesMax = 16'384; // of one body

bool BaseEntryDictionary::addLemma(int index, std::string_view word) {
    if (index < 0 || index >= getCapacity() || !words[index].empty() || word.empty() || word.size() > wordSizeMax)
        return false;
    words[index] = word;
    count = std::max(count, index + 1);
    return true;
}

bool BaseEntryDictionary::removeLemma(int index) {
    if (getLemma(index).empty())
        return false;
    words[index].clear();
    lowerCount();
    return true;
}

void BaseEntryDictionary::lowerCount() {
    while (count > 0 && words[count - 1].empty())
        --count;
}

std::string_view BaseEntryDictionary::getLemma(int index) const {
    return index >= 0 && index < count ? std::string_view(words[index]) : std::string_view();
}

bool BaseEntryDictionary::swapLemma(int first, int second) {
    if (std::min(first, second) < 0 || std::max(first, second) >= count)
        return false;
    std::swap(words[first], words[second]);
    lowerCount();
    return true;
}

void BaseEntryDictionary::clear() {
    std::fill_n(words.begin(), count, std::string());
    count = 0;
}

int BaseEntryDictionary::destoryDictionaryOfInstallment(int most) {
    int removed = 0;
    while (removed < most && removeLemma(count - 1))
        ++removed;
    return removed;
}

std::pair<std::size_t, std::size_t> BaseEntryDictionary::decodeFromLemma(std::span<const u16> indexes,
                                                                         std::span<char> room) const {
    std::size_t used = 0, written = 0;
    for (; used < indexes.size(); ++used) {
        const std::string_view word = getLemma(indexes[used]);
        if (word.empty() || written + word.size() >= room.size())
            break;
        std::copy(word.begin(), word.end(), room.begin() + written);
        written += word.size();
    }
    return {used, written};
}

bool BaseTreeDictionary::addLemma(std::string_view word, int index) {
    if (index < 0 || word.empty() || findLemma(word) >= 0)
        return false;
    root.append(word).value.number = index;
    return true;
}

bool BaseTreeDictionary::removeLemma(std::string_view word) {
    if (findLemma(word) < 0)
        return false;
    remove(root, word);
    return true;
}

// The word is there. Nodes that lead to no other word go with it.
void BaseTreeDictionary::remove(Node& node, std::string_view word) {
    if (word.empty()) {
        node.value.number = -1;
        return;
    }
    const u8 byte = static_cast<u8>(word[0]);
    Node& child = *node.child(byte);
    remove(child, word.substr(1));
    if (child.value.number < 0 && !child.hasChild())
        node.eraseChild(byte);
}

bool BaseTreeDictionary::changeNodeLemmaIndex(std::string_view word, int newIndex) {
    if (newIndex < 0 || findLemma(word) < 0)
        return false;
    root.append(word).value.number = newIndex;
    return true;
}

int BaseTreeDictionary::findLemma(std::string_view word) const {
    const Node* node = root.find(word);
    return node ? node->value.number : -1;
}

void BaseTreeDictionary::clear() { root.clear(); }

void BaseTreeDictionary::reconstructBase() {
    clear();
    for (int byte = 0; byte < 256; ++byte) {
        const char word = static_cast<char>(byte);
        addLemma({&word, 1}, byte);
    }
}

int BaseTreeDictionary::destoryDictionaryOfInstallment(int most) { return removeSome(root, most); }

int BaseTreeDictionary::removeSome(Node& node, int most) {
    int removed = 0;
    while (removed < most && node.hasChild()) {
        u8 last = 0;
        node.forEachChild([&](u8 byte, const Node&) { last = byte; });
        removed += removeSome(*node.child(last), most - removed);
        if (removed < most) {
            node.eraseChild(last);
            ++removed;
        }
    }
    return removed;
}

BaseTreeDictionary::Match BaseTreeDictionary::findMaxMatchLemmaLength(std::string_view text) const {
    Match longest{0, -1};
    const Node* node = &root;
    for (std::size_t i = 0; i < text.size() && (node = node->child(static_cast<u8>(text[i]))); ++i)
        if (node->value.number >= 0)
            longest = {i + 1, node->value.number};
    return longest;
}

std::pair<std::size_t, std::size_t> BaseTreeDictionary::encodeToLemma(std::string_view text,
                                                                      std::span<u16> indexes) const {
    std::size_t used = 0, written = 0;
    while (used < text.size() && written < indexes.size()) {
        const Match match = findMaxMatchLemmaLength(text.substr(used));
        if (match.length == 0)
            break;
        indexes[written++] = static_cast<u16>(match.index);
        used += match.length;
    }
    return {used, written};
}

bool BaseTreeDictionary::forEach(const Visit& visit) const {
    std::string word;
    return visitNode(root, word, visit);
}

bool BaseTreeDictionary::visitNode(const Node& node, std::string& word, const Visit& visit) {
    bool going = node.value.number < 0 || visit(word, node.value.number);
    node.forEachChild([&](u8 byte, const Node& child) {
        if (!going)
            return;
        word.push_back(static_cast<char>(byte));
        going = visitNode(child, word, visit);
        word.pop_back();
    });
    return going;
}

using Converted = std::pair<std::size_t, std::size_t>;

Converted Strategy_WordCompress::convertLemmaIndexToBuffer(std::span<const u16> indexes, std::span<char> room) const {
    const std::size_t count = std::min(indexes.size(), room.size() / 2);
    std::memcpy(room.data(), indexes.data(), 2 * count);
    return {count, 2 * count};
}

Converted Strategy_WordCompress::convertBufferToLemmaIndex(std::string_view bytes, std::span<u16> indexes) const {
    const std::size_t count = std::min(bytes.size() / 2, indexes.size());
    std::memcpy(indexes.data(), bytes.data(), 2 * count);
    return {2 * count, count};
}

Converted Strategy_WordWithByteHot64::convertLemmaIndexToBuffer(std::span<const u16> indexes,
                                                                std::span<char> room) const {
    std::size_t used = 0, written = 0;
    for (; used < indexes.size(); ++used) {
        const int index = indexes[used];
        const std::size_t length = index < hot ? 1 : 2;
        if (index >= getLemmaIndexCountLimit() || written + length >= room.size())
            break;
        if (index < hot) {
            room[written] = static_cast<char>(index);
        } else {
            room[written] = static_cast<char>((index - hot) % (256 - hot) + hot);
            room[written + 1] = static_cast<char>((index - hot) / (256 - hot));
        }
        written += length;
    }
    return {used, written};
}

Converted Strategy_WordWithByteHot64::convertBufferToLemmaIndex(std::string_view bytes, std::span<u16> indexes) const {
    std::size_t used = 0, written = 0;
    while (used < bytes.size() && written < indexes.size()) {
        const u8 first = static_cast<u8>(bytes[used]);
        if (first < hot) {
            indexes[written++] = first;
            used += 1;
        } else if (used + 1 < bytes.size()) {
            indexes[written++] = static_cast<u16>(first + (256 - hot) * static_cast<u8>(bytes[used + 1]));
            used += 2;
        } else {
            break;
        }
    }
    return {used, written};
}

int BaseProcessor::encode(const BaseTreeDictionary& dictionary, std::string_view body, std::span<char> room) const {
    u16 indexes[indexesMax];
    const auto [cut, count] = dictionary.encodeToLemma(body, indexes);
    if (cut < body.size())
        return -1;
    const auto [converted, length] = strategy.convertLemmaIndexToBuffer({indexes, count}, room);
    return converted < count ? -1 : static_cast<int>(length);
}

int BaseProcessor::decode(const BaseEntryDictionary& dictionary, std::string_view bytes, std::span<char> room) const {
    u16 indexes[indexesMax];
    const auto [converted, count] = strategy.convertBufferToLemmaIndex(bytes, indexes);
    if (converted < bytes.size())
        return -1;
    const auto [used, length] = dictionary.decodeFromLemma({indexes, count}, room);
    return used < count ? -1 : static_cast<int>(length);
}

Result BaseProcessor::importFromStream(Kelm::BufferStream& stream, BaseEntryDictionary& dictionary) const {
    try {
        i32 count;
        stream.readData(&count, sizeof count);
        if (count < 0 || count > dictionary.getCapacity())
            return BAD_COUNT;
        if (count > strategy.getLemmaIndexCountLimit())
            return ABOVE_CODE_LIMIT;

        for (int index = 0; index < count; ++index) {
            u8 length;
            char word[wordSizeMax];
            stream.readData(&length, sizeof length);
            if (length > wordSizeMax)
                return BAD_WORD_LENGTH;
            stream.readData(word, length);
            if (length > 0 && !dictionary.addLemma(index, {word, length}))
                return WORD_REFUSED;
        }
        return SUCCESS;
    } catch (const Kelm::OutOfBoundException&) {
        return BAD_CONTENT;
    }
}

Result BaseProcessor::exportToStream(Kelm::BufferStream& stream, const BaseEntryDictionary& dictionary) const {
    const i32 count = dictionary.getCount();
    if (count > strategy.getLemmaIndexCountLimit())
        return ABOVE_CODE_LIMIT;
    try {
        stream.writeData(&count, sizeof count);
        for (int index = 0; index < count; ++index) {
            const std::string_view word = dictionary.getLemma(index);
            const u8 length = static_cast<u8>(word.size());
            stream.writeData(&length, sizeof length);
            stream.writeData(word.data(), word.size());
        }
        return SUCCESS;
    } catch (const Kelm::OutOfBoundException&) {
        return STREAM_FAILED;
    }
}

Result BaseProcessor::loadFromFile(const std::string& path, BaseEntryDictionary& dictionary) const {
    const auto bytes = Kelm::readFileOfPath(path);
    if (!bytes)
        return STREAM_FAILED;
    Kelm::BufferStream stream(*bytes);
    return importFromStream(stream, dictionary);
}

Result BaseProcessor::saveToFile(const std::string& path, const BaseEntryDictionary& dictionary) const {
    std::string bytes(sizeof(i32) + dictionary.getCount() * (1 + wordSizeMax), 0);
    Kelm::BufferStream stream(bytes.data(), bytes.data() + bytes.size());
    if (const Result result = exportToStream(stream, dictionary))
        return result;

    std::ofstream file(path, std::ios::binary);
    file.write(stream.readPosition(), static_cast<std::streamsize>(stream.getRemainingReadSize()));
    return file.flush() ? SUCCESS : STREAM_FAILED;
}

bool BaseProcessor::convertToTree(const BaseEntryDictionary& from, BaseTreeDictionary& to) const {
    if (from.getCount() > strategy.getLemmaIndexCountLimit())
        return false;
    to.clear();
    for (int index = 0; index < from.getCount(); ++index)
        if (const std::string_view word = from.getLemma(index); !word.empty() && !to.addLemma(word, index))
            return false;
    return true;
}

bool BaseProcessor::convertToEntry(const BaseTreeDictionary& from, BaseEntryDictionary& to) const {
    to.clear();
    return from.forEach([&](std::string_view word, int index) {
        return index < strategy.getLemmaIndexCountLimit() && to.addLemma(index, word);
    });
}

bool BaseProcessor::dump(const BaseEntryDictionary& from, BaseEntryDictionary& to) const {
    if (from.getCount() > std::min(strategy.getLemmaIndexCountLimit(), to.getCapacity()))
        return false;
    to.clear();
    for (int index = 0; index < from.getCount(); ++index)
        to.addLemma(index, from.getLemma(index));
    return true;
}

void BaseProcessor::shuffleEntry(BaseEntryDictionary& dictionary) {
    const int count = dictionary.getCount();
    for (int index = 0; index < count; ++index)
        dictionary.swapLemma(index, static_cast<int>(lrand48() % count));
}

}
