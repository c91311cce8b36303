// How table records are read and written. Heavy for the compiler: only for the .cpp files that
// instantiate DataReader.
#pragma once

#include "framework/codec.h"
#include "tables/data_reader.h"
#include "tables/table_file.h"

namespace Kelm {

namespace detail {

// A list in braces refuses a number that its member may not hold: that tells the width of the key.
template<class T> consteval u32 keyBits() {
    // The widest type is tried first, because a u16 also fits a u32 member and would give too
    // small a mask. Signed types are tried too, since braces refuse a u32 for an i32 member. With
    // a u16 as first member, both 32-bit tries fail and the mask is 0xFFFF.
    if constexpr (
        requires(u32 key) { T{key}; } || requires(i32 key) { T{key}; })
        return 0xFFFFFFFF;
    else if constexpr (
        requires(u16 key) { T{key}; } || requires(i16 key) { T{key}; })
        return 0xFFFF;
    else
        return 0xFF;
}

// Takes the first field that converts to Key, so a record must declare its key before other
// convertible fields.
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

template<class T> DataReader<T>::DataReader() = default;
template<class T> DataReader<T>::~DataReader() = default;
template<class T> DataReader<T>& DataReader<T>::operator=(DataReader&&) = default;

template<class T> typename DataReader<T>::Record DataReader<T>::getItem(Key key) const {
    // Masks as readNext does, so that both sides agree: an i16 member of -1 is kept as 0xFFFF, and
    // a search for -1 finds it.
    if constexpr (std::integral<Key>)
        key &= detail::keyBits<T>();
    const std::size_t place = keys.find(key);
    return place == keys.none ? Record() : records[place];
}

template<class T> void DataReader<T>::readNext(BufferStream& stream) {
    auto record = std::make_shared<T>();
    read(stream, *record);
    Key key = detail::keyOf<Key>(*record);
    if constexpr (std::integral<Key>)
        key &= detail::keyBits<T>();
    // A key and its record share one place in the two lists, so both must grow together.
    keys.add(key);
    records.push_back(std::move(record));
}

// Places left out are dropped, and none may occur twice, as its record is moved out. With three
// records, {2, 0} keeps the third, then the first.
template<class T> void DataReader<T>::arrange(const std::vector<std::size_t>& places) {
    std::vector<Record> arranged;
    arranged.reserve(places.size());
    for (const std::size_t place : places)
        arranged.push_back(std::move(records[place]));
    records = std::move(arranged);
    keys.arrange(places);
}

template<class T> void DataReader<T>::clear() { arrange({}); }

template<class T> bool DataReader<T>::load(std::string_view bytes) {
    const bool whole = loadTableBytes(bytes, T::file, [this](BufferStream& stream) { readNext(stream); });
    // Runs after an incomplete load too, so the records read until then are put in order.
    arrange(keys.order());
    return whole;
}

template<class T> bool DataReader<T>::loadFromFile(bool allowPackage) {
    const bool whole = loadTableFile(
        T::file, allowPackage, [this](BufferStream& stream) { readNext(stream); }, [this] { clear(); });
    arrange(keys.order());
    return whole;
}

template<class T> std::string DataReader<T>::write(const std::vector<T>& records) {
    GrowingStream stream;
    // The qualifier is needed because the member write hides the free functions of that name.
    Kelm::write(stream, u32(records.size()));
    for (const T& record : records)
        Kelm::write(stream, record);
    return stream.take();
}

}
