// The keys of a table in ascending order, and where each of them stands.
#pragma once

#include "framework/types.h"

#include <algorithm>
#include <concepts>
#include <functional>
#include <numeric>
#include <utility>
#include <vector>

namespace Kelm {

template<class Key> class KeyIndex {
public:
    using Places = std::vector<std::size_t>;
    static constexpr std::size_t none = std::size_t(-1);

    std::size_t find(const Key& key) const { // its place, or none
        if (last < keys.size() && keys[last] == key)
            return last;
        auto from = keys.begin(), to = keys.end();
        if constexpr (std::integral<Key>) {
            if (keys.empty() || key < keys.front() || key > keys.back())
                return none;
            const std::size_t bucket = (key - keys.front()) >> shift;
            from = keys.begin() + buckets[bucket];
            to = keys.begin() + buckets[bucket + 1];
        }
        const auto found = std::lower_bound(from, to, key);
        return found == to || *found != key ? none : last = std::size_t(found - keys.begin());
    }

    // Keys come in any order. After the last of them, order() says which places to take one after
    // the other, and arrange() brings the keys there.
    void add(const Key& key) { keys.push_back(key); }
    Places order() const { // ascending; of equal keys the first
        Places places(keys.size());
        std::iota(places.begin(), places.end(), 0);
        if (std::ranges::adjacent_find(keys, std::greater_equal()) == keys.end())
            return places;
        const auto keyAt = [this](std::size_t place) -> const Key& { return keys[place]; };
        std::ranges::stable_sort(places, {}, keyAt);
        const auto repeated = std::ranges::unique(places, {}, keyAt);
        places.erase(repeated.begin(), repeated.end());
        return places;
    }
    void arrange(const Places& places) {
        std::vector<Key> arranged;
        arranged.reserve(places.size());
        for (const std::size_t place : places)
            arranged.push_back(keys[place]);
        keys = std::move(arranged);
        last = 0;
        if constexpr (std::integral<Key>)
            fillBuckets();
    }

private:
    void fillBuckets() {
        buckets.clear();
        if (keys.empty())
            return;
        const Key width = keys.back() - keys.front();
        for (shift = 0; (width >> shift) >= keys.size();)
            ++shift;
        buckets.assign((width >> shift) + 2, u32(keys.size()));
        for (std::size_t i = keys.size(); i-- > 0;)
            buckets[(keys[i] - keys.front()) >> shift] = u32(i);
        for (std::size_t i = buckets.size() - 1; i-- > 0;)
            buckets[i] = std::min(buckets[i], buckets[i + 1]);
    }

    std::vector<Key> keys;
    mutable std::size_t last = 0; // the last one found, often asked for again
    // Numbers: as many buckets of equal width as there are keys, so a search begins among very few.
    std::vector<u32> buckets; // where each begins
    unsigned shift = 0;
};

extern template class KeyIndex<u32>; // of nearly all tables

}
