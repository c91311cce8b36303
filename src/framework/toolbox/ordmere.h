// Ordered containers: a multiset without duplicates by identity, and two heaps.
#pragma once

#include <algorithm>
#include <cstddef>
#include <functional>
#include <map>
#include <set>
#include <utility>
#include <vector>

namespace Ordmere {

// Keeps pointers in the order of what they point to; equals stay in the order of their arrival.
// Each pointer is in it at most once. An element may change its order only while it is outside.
template<class Pointer, class Compare> class MultiSet {
public:
    using Set = std::multiset<Pointer, Compare>;
    using iterator = typename Set::const_iterator;

    // Where it is, and whether it is new.
    std::pair<iterator, bool> insert(Pointer pointer) {
        if (const auto known = places.find(pointer); known != places.end())
            return {known->second, false};
        const iterator place = ordered.insert(pointer);
        places.emplace(pointer, place);
        return {place, true};
    }
    std::size_t erase(Pointer pointer) { // how many that were
        const auto known = places.find(pointer);
        if (known == places.end())
            return 0;
        ordered.erase(known->second);
        places.erase(known);
        return 1;
    }

    iterator begin() const { return ordered.begin(); }
    iterator end() const { return ordered.end(); }
    std::size_t size() const { return ordered.size(); }
    bool empty() const { return ordered.empty(); }
    void clear() {
        ordered.clear();
        places.clear();
    }

private:
    Set ordered;
    std::map<Pointer, iterator> places;
};

// The element that `Above` puts above all others is at slot 0. It grows up to its maximum, then
// refuses. onMove(element, slot) hears of every new slot of an element.
template<class T, class Above> class BinaryHeap {
public:
    using MoveCallback = std::function<void(const T& element, std::size_t slot)>;

    explicit BinaryHeap(std::size_t initialCapacity = 1, std::size_t maximumCapacity = 1, MoveCallback onMove = nullptr)
        : maximum(std::max({initialCapacity, maximumCapacity, std::size_t{1}})),
          onMove(std::move(onMove)) {
        elements.reserve(std::max<std::size_t>(initialCapacity, 1));
    }

    bool insert(T element) {
        if (elements.size() >= maximum)
            return false;
        elements.push_back(std::move(element));
        moved(elements.size() - 1);
        siftUp(elements.size() - 1);
        return true;
    }
    void _erase_byIndex(std::size_t slot) {
        if (slot >= elements.size())
            return;
        if (slot != elements.size() - 1) {
            elements[slot] = std::move(elements.back());
            elements.pop_back();
            moved(slot);
            siftDown(siftUp(slot));
        } else {
            elements.pop_back();
        }
    }

    const T& top() const { return elements.front(); }
    const T& operator[](std::size_t slot) const { return elements[slot]; }
    std::size_t size() const { return elements.size(); }
    bool empty() const { return elements.empty(); }

private:
    void moved(std::size_t slot) {
        if (onMove)
            onMove(elements[slot], slot);
    }
    void swap(std::size_t a, std::size_t b) {
        std::swap(elements[a], elements[b]);
        moved(a);
        moved(b);
    }
    std::size_t siftUp(std::size_t slot) {
        for (std::size_t parent; slot > 0 && above(elements[slot], elements[parent = (slot - 1) / 2]); slot = parent)
            swap(slot, parent);
        return slot;
    }
    void siftDown(std::size_t slot) {
        for (;;) {
            std::size_t highest = slot;
            for (const std::size_t child : {2 * slot + 1, 2 * slot + 2})
                if (child < elements.size() && above(elements[child], elements[highest]))
                    highest = child;
            if (highest == slot)
                return;
            swap(slot, highest);
            slot = highest;
        }
    }

    std::vector<T> elements;
    std::size_t maximum;
    MoveCallback onMove;
    [[no_unique_address]] Above above;
};

// A heap whose elements can be taken out through the handle that insert() gives.
template<class T, class Above> class BinaryHeapWithIterator {
public:
    using Handle = std::size_t;

    BinaryHeapWithIterator(std::size_t initialCapacity, std::size_t maximumCapacity)
        : heap(initialCapacity, maximumCapacity,
               [this](const Entry& entry, std::size_t slot) { slots[entry.handle] = slot; }) {}
    BinaryHeapWithIterator(const BinaryHeapWithIterator&) = delete;
    BinaryHeapWithIterator& operator=(const BinaryHeapWithIterator&) = delete;

    std::pair<Handle, bool> insert(T element) { // false when the heap is full
        if (freeHandles.empty()) {
            freeHandles.push_back(slots.size());
            slots.push_back(0);
        }
        const Handle handle = freeHandles.back();
        if (!heap.insert({std::move(element), handle}))
            return {handle, false};
        freeHandles.pop_back();
        return {handle, true};
    }
    void erase(Handle handle) { // of an element that is in the heap
        heap._erase_byIndex(slots[handle]);
        freeHandles.push_back(handle);
    }

    const T& top() const { return heap.top().element; }
    std::size_t size() const { return heap.size(); }
    bool empty() const { return heap.empty(); }

private:
    struct Entry {
        T element;
        Handle handle;
    };
    struct EntryAbove {
        bool operator()(const Entry& a, const Entry& b) const { return Above()(a.element, b.element); }
    };

    BinaryHeap<Entry, EntryAbove> heap;
    std::vector<std::size_t> slots; // of the element of each handle
    std::vector<Handle> freeHandles;
};

}
