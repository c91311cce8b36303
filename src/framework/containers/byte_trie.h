// A trie over bytes whose nodes stay small when they have few children: a child is found through
// two 16-bit masks, and only the children that exist take room.
#pragma once

#include "framework/types.h"

#include <bit>
#include <memory>
#include <string_view>
#include <utility>

namespace Kelm {

// Up to 16 owned elements at the places 0 to 15, packed in their order.
template<class T> class MaskArray {
public:
    T* getData(unsigned place) const { return has(place) ? packed[slot(place)].get() : nullptr; }

    // Replaces what is there. False beyond place 15.
    bool setData(unsigned place, std::unique_ptr<T> element) {
        if (place > 15)
            return false;
        if (!has(place))
            repack(mask | 1u << place);
        packed[slot(place)] = std::move(element);
        return true;
    }
    std::unique_ptr<T> takeData(unsigned place) {
        if (!has(place))
            return nullptr;
        std::unique_ptr<T> element = std::move(packed[slot(place)]);
        repack(mask & ~(1u << place));
        return element;
    }
    bool eraseData(unsigned place) { return takeData(place) != nullptr; }
    void clear() { repack(0); }

    u16 getMask() const { return mask; }
    unsigned size() const { return std::popcount(mask); }
    T* operator[](unsigned slot) const { return packed[slot].get(); } // the packed order

private:
    bool has(unsigned place) const { return place <= 15 && mask >> place & 1; }
    unsigned slot(unsigned place) const { return std::popcount(static_cast<u16>(mask & ((1u << place) - 1))); }

    void repack(unsigned newMask) { // what stays keeps its order
        const int count = std::popcount(newMask);
        std::unique_ptr<std::unique_ptr<T>[]> next(count ? new std::unique_ptr<T>[count] : nullptr);
        for (unsigned place = 0, to = 0; place < 16; ++place) {
            if (!(newMask >> place & 1))
                continue;
            if (has(place))
                next[to] = std::move(packed[slot(place)]);
            ++to;
        }
        packed = std::move(next);
        mask = static_cast<u16>(newMask);
    }

    std::unique_ptr<std::unique_ptr<T>[]> packed;
    u16 mask = 0;
};

// The same for all 256 bytes: groups by the high half of the byte, elements by the low half.
template<class T> class LayerMaskArray {
public:
    T* operator[](u8 byte) const {
        const MaskArray<T>* group = groups.getData(byte >> 4);
        return group ? group->getData(byte & 15) : nullptr;
    }
    bool addData(u8 byte, std::unique_ptr<T> element) { // false, and nothing added, when there is one
        if ((*this)[byte])
            return false;
        if (!groups.getData(byte >> 4))
            groups.setData(byte >> 4, std::make_unique<MaskArray<T>>());
        return groups.getData(byte >> 4)->setData(byte & 15, std::move(element));
    }
    std::unique_ptr<T> takeData(u8 byte) {
        MaskArray<T>* group = groups.getData(byte >> 4);
        std::unique_ptr<T> element = group ? group->takeData(byte & 15) : nullptr;
        if (group && group->size() == 0)
            groups.eraseData(byte >> 4);
        return element;
    }
    bool eraseData(u8 byte) { return takeData(byte) != nullptr; }
    bool empty() const { return groups.size() == 0; }
    void clear() { groups.clear(); }

    // Calls action(byte, element) by ascending bytes.
    template<class Action> void forEach(Action&& action) const {
        for (unsigned high = 0; high < 16; ++high) {
            const MaskArray<T>* group = groups.getData(high);
            for (unsigned low = 0; group && low < 16; ++low)
                if (T* element = group->getData(low))
                    action(static_cast<u8>(high << 4 | low), *element);
        }
    }

private:
    MaskArray<MaskArray<T>> groups;
};

// A node owns its subtree. What a word is worth stands in the node of its last byte.
template<class Value> class ByteTrie {
public:
    Value value{};

    const ByteTrie* child(u8 byte) const { return children[byte]; }
    ByteTrie* child(u8 byte) { return children[byte]; }
    bool hasChild() const { return !children.empty(); }
    template<class Action> void forEachChild(Action&& action) const { children.forEach(action); }

    // The node of a word below this one, with all nodes that lead there. `created` tells if any is new.
    ByteTrie& append(std::string_view word, bool* created = nullptr) {
        ByteTrie* node = this;
        for (const char c : word) {
            const u8 byte = static_cast<u8>(c);
            if (!node->children[byte]) {
                node->children.addData(byte, std::make_unique<ByteTrie>());
                if (created)
                    *created = true;
            }
            node = node->children[byte];
        }
        return *node;
    }
    // How many bytes of the text lead down from here, and the node at which they end.
    std::pair<std::size_t, const ByteTrie*> getMaxMatchLengthForOperate(std::string_view text) const {
        const ByteTrie* node = this;
        std::size_t length = 0;
        for (; length < text.size() && node->child(u8(text[length])); ++length)
            node = node->child(u8(text[length]));
        return {length, node};
    }
    const ByteTrie* find(std::string_view word) const {
        const auto [length, node] = getMaxMatchLengthForOperate(word);
        return length == word.size() ? node : nullptr;
    }

    // A subtree has one parent, so it is taken out before it goes elsewhere.
    std::unique_ptr<ByteTrie> detachChild(u8 byte) { return children.takeData(byte); }
    void changeChild(u8 byte, std::unique_ptr<ByteTrie> node) { // the old one goes
        children.eraseData(byte);
        if (node)
            children.addData(byte, std::move(node));
    }
    bool eraseChild(u8 byte) { return children.eraseData(byte); } // with all that is below it
    void clear() { children.clear(); }

private:
    LayerMaskArray<ByteTrie> children;
};

}
