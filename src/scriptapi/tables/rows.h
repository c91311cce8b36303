// Script functions that read one record of a table need no body:
//
//     script<"GetShopType", &field<&Config::shopInfo::shopType>>(),            // 0 without the record
//     script<"GetCommodityRatio", &field<&Config::commodityInfo::ratio, -1>>(), // -1 without it
//     script<"GetShopIcon", &field<&Config::shopInfo::icon>>(),                // texts and lists: empty
//     script<"GetShopName", &text<&Config::shopInfo::nameId>>(),               // through the string table
//     script<"GetGradeResource", &paired<&Config::GradeInfo::resources>>(),    // (id, key): the first pair
//     script<"GetAllShop", &ids<Config::shopInfo>>(),
//
// In place of a member, `field` and `text` take a function of the record: int maxLevel(const CraftInfo&).
// Scripts get every number as an int with the same bits.
#pragma once

#include "bindings/functions.h"
#include "tables/texts.h"

#include <functional>

template<class Record> std::shared_ptr<const Record> recordOf(int id) { return Kelm::table<Record>().getItem(u32(id)); }

inline std::string textOf(int stringId) { return StringTableInfoReader::getInstance().GetStringInfo(stringId); }

// Null when the index, from 0, is outside the list.
template<class T> const T* itemAt(const std::vector<T>& list, i64 index) {
    return index >= 0 && index < i64(list.size()) ? &list[std::size_t(index)] : nullptr;
}

// One number of each item: intList(skills, &CarryingSkillDesc::skillId). Without a part, the items themselves.
template<class List, class Part = std::identity> std::vector<int> intList(const List& list, Part part = {}) {
    std::vector<int> numbers;
    for (const auto& item : list)
        numbers.push_back(int(std::invoke(part, item)));
    return numbers;
}

namespace scriptapi {

template<class Record, class Value> Record ownerOf(Value Record::*);
template<class Record, class Value> Record ownerOf(Value (*)(const Record&));
template<auto part> using Owner = decltype(ownerOf(part));
template<auto part> using ValueOf = std::decay_t<std::invoke_result_t<decltype(part), const Owner<part>&>>;

template<class T> auto forScripts(const T& value) {
    if constexpr (std::is_base_of_v<std::string, T>)
        return std::string(value);
    else if constexpr (requires { value.begin(); })
        return intList(value);
    else if constexpr (std::is_same_v<T, bool> || std::is_class_v<T>)
        return value;
    else
        return int(value);
}
template<class T> using ForScripts = decltype(forScripts(std::declval<T>()));

template<auto part> using Answer = ForScripts<ValueOf<part>>;

template<class Result> Result missingValue([[maybe_unused]] int number) {
    if constexpr (std::is_arithmetic_v<Result>)
        return Result(number);
    else
        return {};
}

// That part of the record, or the missing value when there is no record.
template<auto part, int missing = 0> Answer<part> partOf(const Owner<part>* record) {
    return record ? forScripts(std::invoke(part, *record)) : missingValue<Answer<part>>(missing);
}

// The first member of a record is its key.
template<class Record> int keyOf(const Record& record) {
    int key = 0;
    bool first = true;
    Kelm::forEachField(record, [&]<class Field>(const Field& member) {
        if constexpr (std::is_integral_v<Field>)
            key = first ? int(member) : key;
        first = false;
    });
    return key;
}

template<class Pair> auto secondOf(const Pair& pair) {
    const auto& [first, second] = pair;
    return forScripts(second);
}
template<auto list> using Second = decltype(secondOf(typename ValueOf<list>::value_type()));

}

template<auto part, int missing = 0> scriptapi::Answer<part> field(int id) {
    return scriptapi::partOf<part, missing>(recordOf<scriptapi::Owner<part>>(id).get());
}

template<auto part> std::string text(int id) {
    const auto record = recordOf<scriptapi::Owner<part>>(id);
    return record ? textOf(int(std::invoke(part, *record))) : "";
}

// Of a list of pairs (key, value).
template<auto list, int missing = 0> scriptapi::Second<list> paired(int id, int key) {
    if (const auto record = recordOf<scriptapi::Owner<list>>(id))
        for (const auto& pair : (*record).*list)
            if (scriptapi::keyOf(pair) == key)
                return scriptapi::secondOf(pair);
    return scriptapi::missingValue<scriptapi::Second<list>>(missing);
}

// Of all records, ascending.
template<class Record> std::vector<int> ids() {
    return intList(Kelm::table<Record>(), [](const auto& record) { return scriptapi::keyOf(*record); });
}

template<int value, class... Arguments> int constant(Arguments...) { return value; }
