// How table records are read and written. Heavy for the compiler: only for the .cpp files that
// instantiate TableCodec.
#pragma once

#include "framework/bytes/codec.h"
#include "tables/reading/data_reader.h"

namespace Kelm {

namespace detail {

// Numbers compare unsigned, and the first of several counts most.
template<class T> u64 keyNumber(const T& key) {
    if constexpr (std::integral<T>) {
        return std::make_unsigned_t<T>(key);
    } else {
        static_assert(sizeof key <= sizeof(u64));
        u64 number = 0;
        forEachField(key, [&](const auto& field) { number = number << 8 * sizeof field | keyNumber(field); });
        return number;
    }
}

}

template<class T> u64 TableCodec<T>::keyNumber(const Key& key) {
    using First = decltype(withFields(std::declval<T&>(), [](const auto& first, const auto&...) { return first; }));
    if constexpr (std::integral<Key>)
        return detail::keyNumber(First(key));
    else
        return detail::keyNumber(key);
}

template<class T> RecordSet::Item TableCodec<T>::read(BufferStream& stream) {
    const auto record = std::make_shared<T>();
    Kelm::read(stream, *record);
    return {withFields(*record, [](const auto& first, const auto&...) { return detail::keyNumber(first); }), record};
}

template<class T> std::string TableCodec<T>::write(const std::vector<T>& records) {
    GrowingStream stream;
    Kelm::write(stream, u32(records.size()));
    for (const T& record : records)
        Kelm::write(stream, record);
    return stream.take();
}

}
