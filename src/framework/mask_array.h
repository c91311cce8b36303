// Sparse arrays for the children of a byte trie: an item costs its own size, a missing one a bit.
// Items are visited in the order of their places.
#pragma once

#include "framework/types.h"

#include <bit>
#include <vector>

namespace Kelm {

// At most 16 items.
template<class T> class MaskArray {
public:
    // nullptr when there is no such item. Valid until the array changes.
    T* getData(unsigned place) { return place < 16 && (mask >> place & 1) ? &items[slot(place)] : nullptr; }
    const T* getData(unsigned place) const { return const_cast<MaskArray*>(this)->getData(place); }

    // Replaces what was there. The place must be below 16.
    T& setData(unsigned place, T item) {
        if (T* present = getData(place))
            return *present = std::move(item);
        const auto inserted = items.insert(items.begin() + slot(place), std::move(item));
        mask = static_cast<u16>(mask | 1u << place);
        return *inserted;
    }
    bool eraseData(unsigned place) {
        if (!getData(place))
            return false;
        items.erase(items.begin() + slot(place));
        mask = static_cast<u16>(mask & ~(1u << place));
        return true;
    }
    bool empty() const { return mask == 0; }

    template<class Visit> void forEach(Visit visit) const { // visit(place, item)
        for (unsigned place = 0, next = 0; next < items.size(); ++place)
            if (mask >> place & 1)
                visit(place, items[next++]);
    }

private:
    unsigned slot(unsigned place) const { return std::popcount(mask & ((1u << place) - 1)); }

    std::vector<T> items;
    u16 mask = 0;
};

// One item for each byte, in up to 16 groups of 16.
template<class T> class LayerMaskArray {
public:
    T* getData(u8 byte) {
        MaskArray<T>* group = groups.getData(byte >> 4);
        return group ? group->getData(byte & 15) : nullptr;
    }
    const T* getData(u8 byte) const { return const_cast<LayerMaskArray*>(this)->getData(byte); }

    T& setData(u8 byte, T item) {
        MaskArray<T>* group = groups.getData(byte >> 4);
        return (group ? *group : groups.setData(byte >> 4, {})).setData(byte & 15, std::move(item));
    }
    bool eraseData(u8 byte) {
        MaskArray<T>* group = groups.getData(byte >> 4);
        if (!group || !group->eraseData(byte & 15))
            return false;
        if (group->empty())
            groups.eraseData(byte >> 4);
        return true;
    }
    bool empty() const { return groups.empty(); }

    template<class Visit> void forEach(Visit visit) const { // visit(byte, item)
        groups.forEach([&](unsigned high, const MaskArray<T>& group) {
            group.forEach([&](unsigned low, const T& item) { visit(static_cast<u8>(high << 4 | low), item); });
        });
    }

private:
    MaskArray<MaskArray<T>> groups;
};

}
