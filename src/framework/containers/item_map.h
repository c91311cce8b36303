// Sums up lists of items that cost or award something. An item is a record of two members: a key,
// which is a Choice (a kind, then what the kind needs), and an amount. Amounts saturate.
// Include it only in .cpp files.
#pragma once

#include "framework/bytes/codec.h"

#include <algorithm>
#include <limits>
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
    } else if constexpr (detail::IsVector<T>::value || detail::IsArray<T>::value || requires { T::capacityLimit; }) {
        for (std::size_t i = 0; i < a.size() && i < b.size(); ++i)
            if (const int order = compareFields(a[i], b[i]))
                return order;
        return a.size() < b.size() ? -1 : a.size() > b.size();
    } else if constexpr (requires { a < b; }) {
        return a < b ? -1 : b < a;
    } else {
        std::vector<const void*> others;
        forEachField(b, [&](const auto& field) { others.push_back(&field); });
        int order = 0;
        std::size_t index = 0;
        forEachField(a, [&](const auto& field) {
            const void* other = others[index++];
            if (order == 0)
                order = compareFields(field, *static_cast<decltype(&field)>(other));
        });
        return order;
    }
}

struct FieldsLess {
    template<class T> bool operator()(const T& a, const T& b) const { return compareFields(a, b) < 0; }
};
template<class Key> using AmountMap = std::map<Key, i32, FieldsLess>;

inline i32 saturate(i64 amount) {
    return static_cast<i32>(std::clamp<i64>(amount, std::numeric_limits<i32>::min(), std::numeric_limits<i32>::max()));
}

}

namespace Wrap {

// Adds each amount to that of its key. Items of unknown kinds are skipped; the answer is false then.
// A multiplier of 0 or less changes nothing.
template<class Items, class Key> bool combineToMap(const Items& items, Kelm::AmountMap<Key>& map, int multiplier = 1) {
    if (multiplier <= 0)
        return true;
    bool areKnown = true;
    for (const auto& [key, amount] : items) {
        if (key.fields.index() == 0) {
            areKnown = false;
            continue;
        }
        i32& sum = map[key];
        sum = Kelm::saturate(sum + i64{Kelm::saturate(i64{amount} * multiplier)});
    }
    return areKnown;
}

// A factor of 0 or less empties the map.
template<class Key> void multiplyMap(Kelm::AmountMap<Key>& map, int factor) {
    if (factor <= 0)
        map.clear();
    for (auto& [key, amount] : map)
        amount = Kelm::saturate(i64{amount} * factor);
}

// Appends one item for each key, in their order.
template<class Key, class Item> void restoreFromMap(const Kelm::AmountMap<Key>& map, std::vector<Item>& items) {
    for (const auto& [key, amount] : map)
        items.push_back({key, amount});
}

}
