// Reads and writes records (see record.h). It is heavy for the compiler: include it in the .cpp
// files that own records, never in a header.
//
// A count or text beyond its bounds, missing bytes and, for decode(), bytes left over throw
// OutOfBoundException.
#pragma once

#include "framework/bytes/each_field.h"
#include "framework/bytes/protocol_version.h"
#include "framework/bytes/record.h"

#include <typeinfo>

namespace Kelm {

namespace detail {

template<class T> struct IsArray : std::false_type {};
template<class T, std::size_t n> struct IsArray<std::array<T, n>> : std::true_type {};

// Whether a T lies in memory as it lies in the stream: numbers without gaps between them.
template<class T> consteval bool isPacked() {
    // A bool isn't packed because a byte from the stream may be neither 0 nor 1; read() turns such
    // a byte into true instead of copying it into the bool.
    if constexpr (std::is_same_v<T, bool>) {
        return false;
    } else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
        return true;
    } else if constexpr (IsArray<T>::value) {
        return isPacked<typename T::value_type>();
    } else if constexpr (
        !std::is_aggregate_v<T> || std::is_same_v<T, fields::VarU32> || requires { T::assembleCode; } ||
        requires { T::flagBits; } || requires { typename T::TagType; }) {
        // These have a form of their own in the stream, or may be absent from it, so their memory
        // can't simply be copied.
        return false;
    } else {
        const auto check = []<class... Fields>(const Fields&...) {
            // Padding shows as a difference: {u32, u16, u16} adds up to 8 of 8 bytes and is
            // packed, {u8, u32} to 5 of 8 and is not. An empty struct has 0 of 1, so it isn't
            // either.
            constexpr bool isWhole = (isPacked<Fields>() && ...) && (sizeof(Fields) + ... + 0) == sizeof(T);
            return std::bool_constant<isWhole>();
        };
        // The lambda is never run; its answer lies in the type it returns.
        return decltype(withFields(std::declval<T&>(), check))::value;
    }
}

// The packed fields of a record that follow each other without a gap are one block. Answers for the first
// of each block the bytes of all of it, for the others 0.
template<class... Fields> consteval auto blocksOf() {
    constexpr std::size_t count = sizeof...(Fields);
    constexpr std::array<std::size_t, count> sizes{sizeof(Fields)...}, alignments{alignof(Fields)...};
    constexpr std::array<bool, count> packed{isPacked<Fields>()...};
    std::array<std::size_t, count> blocks{};
    std::size_t end = 0, first = 0;
    for (std::size_t i = 0; i < count; ++i) {
        // Rounds up to the alignment, as the compiler places the member. For numbers of 4, 2, 1
        // and 4 bytes the offsets are 0, 4, 6 and 8; the gap at 7 begins a new block, so the
        // result is 7, 0, 0, 4.
        const std::size_t begin = (end + alignments[i] - 1) / alignments[i] * alignments[i];
        if (i == 0 || begin != end || !packed[i - 1])
            first = i;
        if (packed[i])
            blocks[first] += sizes[i];
        end = begin + sizes[i];
    }
    return blocks;
}

}

// Declared ahead because the helpers below and read() call each other. An overload in Kelm for a
// certain type is preferred to this template, but a packed type inside a record is copied without
// calling it.
template<class T> void read(BufferStream& stream, T& value);

namespace detail {
template<class Record, class T>
void readField(BufferStream& stream, std::size_t block, const std::size_t* sizes, Record& record, T& value);
template<class Record, class T>
void writeField(BufferStream& stream, std::size_t block, const Record& record, const T& value);
template<class T, class Count> void readItems(BufferStream& stream, std::vector<T>& items, Count count);
template<class T> void writeItems(BufferStream& stream, const std::vector<T>& items);
}

template<class T> void read(BufferStream& stream, T& value) {
    if constexpr (std::is_same_v<T, bool>) {
        u8 byte;
        read(stream, byte);
        value = byte != 0;
    } else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
        stream.readData(&value, sizeof value);
    } else if constexpr (requires { T::assembleCode; }) {
        // This decides whether the value is in the stream at all. If not, no byte is read and an
        // old value is reset. write() asks the same question, so both sides must come to the same
        // answer.
        if (checkProtocolAssemblity(T::assembleCode) != T::announced)
            value = T{};
        else if constexpr (std::is_class_v<typename T::Value>)
            read(stream, static_cast<typename T::Value&>(value));
        else
            read(stream, value.value);
    } else if constexpr (requires { typename T::TagType; }) {
        read(stream, value.tag);
        // Drops the old fields before the tag's type is chosen, so they don't stay behind when
        // withFieldType() calls nothing for this tag.
        value.fields.template emplace<0>();
        value.withFieldType([&]<class F>(std::type_identity<F>) { read(stream, value.fields.template emplace<F>()); });
    } else if constexpr (requires { T::textSize; }) {
        value.assign(stream.readString(T::textSize));
    } else if constexpr (requires { T::bytesSize; }) {
        typename T::Count size;
        read(stream, size);
        // Checked before the resize, so a false size can't claim more memory than bytesSize.
        if (size > T::bytesSize)
            stream.onException(":: >> Binary size(%d) larger than %d", int(size), int(T::bytesSize));
        value.resize(size);
        stream.readData(value.data(), size);
    } else if constexpr (std::is_same_v<T, std::string>) {
        value.assign(stream.readString());
    } else if constexpr (std::is_same_v<T, TinyBinary>) {
        u16 size;
        read(stream, size);
        // Read into a text of its own first, so the blob keeps its old content when bytes are
        // missing.
        std::string bytes(size, 0);
        stream.readData(bytes.data(), size);
        value.setData(std::move(bytes));
    } else if constexpr (std::is_same_v<T, fields::VarU32>) {
        value.value = 0;
        u8 group = 0x80;
        // Seven bits per byte, lowest first; the high bit says that another byte follows. AC 02
        // gives 0x2C + (2 << 7) = 300. Shifts run from 0 to 28, so a sixth byte is refused.
        for (unsigned shift = 0; group & 0x80; shift += 7) {
            if (shift == 35)
                stream.onException("::VarLenValue Value To Large(Use %d Bytes)", 4);
            read(stream, group);
            value.value |= u32(group & 0x7F) << shift;
        }
    } else if constexpr (requires { T::exactlyOne; }) {
        value.resize(1);
        read(stream, value[0]);
    } else if constexpr (requires { T::capacityLimit; }) {
        typename T::Count count;
        read(stream, count);
        if (count > T::capacityLimit)
            stream.onException(":: >> VarArray size(%d) larger than %d", int(count), int(T::capacityLimit));
        detail::readItems(stream, value, count);
    } else if constexpr (IsVector<T>::value) {
        u8 count;
        read(stream, count);
        detail::readItems(stream, value, count);
    } else if constexpr (detail::IsArray<T>::value) {
        for (auto& item : value)
            read(stream, item);
    } else {
        withFields(value, [&]<class... Fields>(Fields&... fields) {
            [[maybe_unused]] static constexpr auto blocks = detail::blocksOf<Fields...>();
            [[maybe_unused]] static constexpr std::array<std::size_t, sizeof...(Fields) + 1> sizes{sizeof(Fields)...};
            [[maybe_unused]] std::size_t i = 0;
            ((detail::readField(stream, blocks[i], &sizes[i], value, fields), ++i), ...);
        });
    }
}

namespace detail {

template<class Record, class T>
void readField(BufferStream& stream, std::size_t block, const std::size_t* sizes, Record& record, T& value) {
    if constexpr (requires { T::flagBits; }) {
        // The flags must stand before this field in the record, as they are taken from what was
        // just read. One matching bit is enough. Without one, the field takes no bytes and is
        // reset, so an old value doesn't stay.
        if (record.flags & T::flagBits)
            read(stream, value.get());
        else
            value = T{};
    } else if constexpr (!isPacked<T>()) {
        read(stream, value);
    } else if (block != 0) {
        // Reads past this field into those behind it, up to the end of the block; they come with
        // block 0 and are skipped. The 1 goes with sizes that differ from field to field, the 0 in
        // readItemsFrom() with one size for all items.
        stream.readPieces(reinterpret_cast<char*>(&value), block, sizes, 1);
    }
}
template<class Record, class T>
void writeField(BufferStream& stream, std::size_t block, const Record& record, const T& value) {
    if constexpr (requires { T::flagBits; }) {
        // The flags aren't derived from the values: a value whose bits aren't set in the record is
        // left out silently.
        if (record.flags & T::flagBits)
            write(stream, value.get());
    } else if constexpr (!isPacked<T>()) {
        write(stream, value);
    } else if (block != 0) {
        stream.writeData(reinterpret_cast<const char*>(&value), block);
    }
}

template<class T> void readItemsFrom(BufferStream& stream, std::vector<T>& items, std::size_t place) {
    if constexpr (isPacked<T>()) {
        static constexpr std::size_t size = sizeof(T);
        stream.readPieces(reinterpret_cast<char*>(items.data() + place), (items.size() - place) * size, &size, 0);
    } else {
        for (; place < items.size(); ++place)
            read(stream, items[place]);
    }
}
template<class T, class Count> void readItems(BufferStream& stream, std::vector<T>& items, Count count) {
    std::size_t done = 0;
    if constexpr (sizeof count > 2) { // in portions: a count that lies costs no more memory than one of them
        constexpr std::size_t portion = 65'536;
        // A count of 150,000 reads 65,536 items, again 65,536, and the last 18,928 below. Missing
        // bytes throw before the next portion is allocated. done never passes count, so the
        // subtraction can't wrap.
        for (; count - done > portion; done += portion) {
            items.resize(done + portion);
            readItemsFrom(stream, items, done);
        }
    }
    items.resize(count);
    readItemsFrom(stream, items, done);
}
template<class T> void writeItems(BufferStream& stream, const std::vector<T>& items) {
    if constexpr (isPacked<T>())
        stream.writeData(items.data(), items.size() * sizeof(T));
    else
        for (const T& item : items)
            write(stream, item);
}

}

template<class T> void write(BufferStream& stream, const T& value) {
    // isPacked() is false for the types with a form of their own, so this may come first. A packed
    // record goes out as one copy, with the same bytes that read() takes in by fields.
    if constexpr (std::is_same_v<T, bool> || detail::isPacked<T>()) {
        stream.writeData(&value, sizeof value);
    } else if constexpr (requires { T::assembleCode; }) {
        if (checkProtocolAssemblity(T::assembleCode) != T::announced)
            return;
        if constexpr (std::is_class_v<typename T::Value>)
            write(stream, static_cast<const typename T::Value&>(value));
        else
            write(stream, value.value);
    } else if constexpr (requires { typename T::TagType; }) {
        write(stream, value.tag);
        value.withFieldType([&]<class F>(std::type_identity<F>) {
            const F* fields = value.template get_if<F>();
            write(stream, fields ? *fields : F()); // only the tag was set: its fields are 0 and empty
        });
    } else if constexpr (requires { T::textSize; }) {
        stream.writeString(value, T::textSize);
    } else if constexpr (requires { T::bytesSize; }) {
        // Compared in full width, before the cast to Count could cut the size off.
        if (value.size() > T::bytesSize)
            stream.onException("::<< Binary size(%d) larger than %d", int(value.size()), int(T::bytesSize));
        write(stream, typename T::Count(value.size()));
        stream.writeData(value.data(), value.size());
    } else if constexpr (std::is_same_v<T, std::string>) {
        stream.writeString(value);
    } else if constexpr (std::is_same_v<T, TinyBinary>) {
        // The type of getSize() sets how many bytes the length takes; read() expects two.
        write(stream, value.getSize());
        stream.writeData(value.getData(), value.getSize());
    } else if constexpr (std::is_same_v<T, fields::VarU32>) {
        u32 rest = value.value;
        // 300 goes out as AC 02, and 0 as a single 0 byte.
        for (; rest > 0x7F; rest >>= 7)
            write(stream, u8(rest | 0x80));
        write(stream, u8(rest));
    } else if constexpr (requires { T::exactlyOne; }) {
        // An empty list is refused too, as value[0] needs an item.
        if (value.size() != 1)
            stream.onException("::<< vector size(%d) larger than %d", int(value.size()), 1);
        write(stream, value[0]);
    } else if constexpr (requires { T::capacityLimit; }) {
        if (value.size() > T::capacityLimit)
            stream.onException("::<< vector size(%d) larger than %d", int(value.size()), int(T::capacityLimit));
        write(stream, typename T::Count(value.size()));
        detail::writeItems(stream, value);
    } else if constexpr (IsVector<T>::value) {
        // The count is one byte, so 256 items would be announced as 0.
        if (value.size() > 255)
            stream.onException("::<< vector size(%d) larger than %d", int(value.size()), 255);
        write(stream, u8(value.size()));
        detail::writeItems(stream, value);
    } else if constexpr (detail::IsArray<T>::value) {
        for (const auto& item : value)
            write(stream, item);
    } else {
        withFields(value, [&]<class... Fields>(const Fields&... fields) {
            [[maybe_unused]] static constexpr auto blocks = detail::blocksOf<Fields...>();
            [[maybe_unused]] std::size_t i = 0;
            (detail::writeField(stream, blocks[i++], value, fields), ...);
        });
    }
}

// A stream that writes into a text of any length.
class GrowingStream : public BufferStream {
public:
    GrowingStream() { setExceptionMethod(&growth); }
    // A copy could keep pointing at the growth of the stream it came from.
    GrowingStream(const GrowingStream&) = delete;
    std::string take(); // what was written; the stream begins anew

private:
    struct Growth : ExceptionMethod {
        // Its size is the room there is, not the bytes written; take() cuts off the rest.
        std::string bytes;
        bool onWriteOutOfBound(BufferStream& stream, std::size_t missing) override;
    } growth;
};

template<class T> std::string encode(const T& value) {
    GrowingStream stream;
    write(stream, value);
    return stream.take();
}

void checkAllRead(const BufferStream& stream, std::size_t size, const char* type); // throws when bytes are left

template<class T> T decode(std::string_view bytes) {
    BufferStream stream(bytes);
    T value{};
    read(stream, value);
    checkAllRead(stream, bytes.size(), typeid(T).name());
    return value;
}

}
