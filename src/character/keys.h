// Where a value stands among ascending keys: models and motions both blend between two of them.
#pragma once

#include <algorithm>
#include <vector>

namespace character {

template<class Key> struct Between {
    const Key &from, &to; // the same one before the first key and beyond the last
    float share;
};

// There is at least one key, and each has a greater `at` than the one before.
template<class Key> Between<Key> between(const std::vector<Key>& keys, float at) {
    const auto next = std::ranges::upper_bound(keys, at, {}, &Key::at);
    if (next == keys.begin())
        return {keys.front(), keys.front(), 0};
    if (next == keys.end())
        return {keys.back(), keys.back(), 0};
    const Key& last = next[-1];
    return {last, *next, (at - last.at) / (next->at - last.at)};
}

}
