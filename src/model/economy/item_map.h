// Sums up lists of items that cost or award something. An item is a record of two members: a key,
// which is a Choice (a kind, then what the kind needs), and an amount. A map sums in 64 bits;
// amounts saturate when they become items again.
// Include it only in .cpp files.
#pragma once

#include "framework/bytes/codec.h"
#include "framework/numbers.h"

#include <map>

namespace Kelm {

// Orders records by their fields, in the order of their declaration. A Choice compares its code first.
template<class T> int compareFields(const T& a, const T& b) {
    if constexpr (requires { typename T::TagType; }) {
        if (a.tag != b.tag)
            return a.tag < b.tag ? -1 : 1;
        return std::visit(
            [&](const auto& fields) {
                using Fields = std::decay_t<decltype(fields)>;
                const Fields* other = std::get_if<Fields>(&b.fields);
                return other ? compareFields(fields, *other) : 0;
            },
            a.fields);
    } else if constexpr (IsVector<T>::value || detail::IsArray<T>::value || requires { T::capacityLimit; }) {
        for (std::size_t i = 0; i < a.size() && i < b.size(); ++i)
            if (const int order = compareFields(a[i], b[i]))
                return order;
        return a.size() < b.size() ? -1 : a.size() > b.size();
    } else if constexpr (requires { a < b; }) {
        return a < b ? -1 : b < a;
    } else {
        int order = 0;
        withFields(a, [&](const auto&... ours) {
            withFields(b, [&](const auto&... theirs) { (void)((order = compareFields(ours, theirs)) || ...); });
        });
        return order;
    }
}

struct FieldsLess {
    template<class T> bool operator()(const T& a, const T& b) const { return compareFields(a, b) < 0; }
};
template<class Key, class Less = FieldsLess> using AmountMap = std::map<Key, i64, Less>;

}

namespace Wrap {

// Adds each amount to that of its key. Items of unknown kinds are skipped; the answer is false then.
// A multiplier of 0 or less changes nothing.
template<class Items, class Map> bool combineToMap(const Items& items, Map& map, int multiplier = 1) {
    if (multiplier <= 0)
        return true;
    bool areKnown = true;
    for (const auto& [key, amount] : items) {
        if (key.fields.index() == 0) {
            areKnown = false;
            continue;
        }
        i64& sum = map[key];
        sum = saturatedSum<i64>(sum, i64{amount} * multiplier);
    }
    return areKnown;
}

// A factor of 0 or less empties the map.
template<class Map> void multiplyMap(Map& map, int factor) {
    if (factor <= 0)
        map.clear();
    for (auto& [key, amount] : map)
        amount = saturatedProduct<i64>(amount, factor);
}

// Appends one item for each key, in their order. Keys of unknown kinds are skipped; the answer is false then.
template<class Map, class Item> bool restoreFromMap(const Map& map, std::vector<Item>& items) {
    bool areKnown = true;
    for (const auto& [key, amount] : map) {
        if (key.fields.index() == 0)
            areKnown = false;
        else
            items.push_back({key, saturate(amount)});
    }
    return areKnown;
}

}
