// How table records are read and written. Heavy for the compiler: only for the .cpp files that
// instantiate DataReader.
#pragma once

#include "framework/codec.h"
#include "tables/data_reader.h"
#include "tables/table_file.h"

#include <numeric>

namespace Kelm {

namespace detail {

// A list in braces refuses a number that its member may not hold: that tells the width of the key.
template<class T> consteval u32 keyBits() {
    if constexpr (
        requires(u32 key) { T{key}; } || requires(i32 key) { T{key}; })
        return 0xFFFFFFFF;
    else if constexpr (
        requires(u16 key) { T{key}; } || requires(i16 key) { T{key}; })
        return 0xFFFF;
    else
        return 0xFF;
}

template<class Key, class T> Key keyOf(const T& record) {
    Key key;
    bool first = true;
    forEachField(record, [&](const auto& field) {
        if constexpr (requires { Key(field); })
            if (std::exchange(first, false))
                key = Key(field);
    });
    return key;
}

}

template<class T> const u32 DataReader<T>::keyBits = detail::keyBits<T>();

template<class T> void DataReader<T>::readNext(BufferStream& stream) {
    auto record = std::make_shared<T>();
    read(stream, *record);
    keys.push_back(detail::keyOf<Key>(*record));
    if constexpr (std::integral<Key>)
        keys.back() &= keyBits;
    records.push_back(std::move(record));
}

template<class T> void DataReader<T>::sortByKey() {
    last = 0;
    if (std::ranges::adjacent_find(keys, std::greater_equal()) != keys.end()) {
        std::vector<std::size_t> order(keys.size());
        std::iota(order.begin(), order.end(), 0);
        std::ranges::stable_sort(order, {}, [&](std::size_t i) { return keys[i]; });
        const auto repeated = std::ranges::unique(order, {}, [&](std::size_t i) { return keys[i]; });
        order.erase(repeated.begin(), repeated.end());

        std::vector<Key> sortedKeys;
        std::vector<Record> sortedRecords;
        for (const std::size_t i : order) {
            sortedKeys.push_back(keys[i]);
            sortedRecords.push_back(std::move(records[i]));
        }
        keys = std::move(sortedKeys);
        records = std::move(sortedRecords);
    }
    indexKeys();
}

template<class T> bool DataReader<T>::load(const std::string& path) {
    const bool whole = loadTableFile(path, [this](BufferStream& stream) { readNext(stream); });
    sortByKey();
    return whole;
}

template<class T> bool DataReader<T>::load(std::string_view bytes, const std::string& name) {
    const bool whole = loadTableBytes(bytes, name, [this](BufferStream& stream) { readNext(stream); });
    sortByKey();
    return whole;
}

template<class T> bool DataReader<T>::loadFromFile(bool allowPackage) {
    const std::string name(T::file);
    clear();
    Config::beginLoad();
    bool whole = load(Config::GetConfigFullPath(name));
    if (!whole && allowPackage) {
        clear();
        const std::string bytes = Config::readConfigFile(name);
        whole = !bytes.empty() && load(bytes, name);
    }
    Config::ConfigDataReadFailedCheck(name, whole);
    return whole;
}

template<class T> std::string DataReader<T>::write(const std::vector<T>& records) {
    GrowingStream stream;
    Kelm::write(stream, u32(records.size()));
    for (const T& record : records)
        Kelm::write(stream, record);
    return stream.take();
}

}
