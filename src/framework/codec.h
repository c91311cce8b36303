// Reads and writes records (see record.h). It is heavy for the compiler: include it in the .cpp
// files that own records, never in a header.
//
// A count or text beyond its bounds, missing bytes and, for decode(), bytes left over throw
// OutOfBoundException.
#pragma once

#include "framework/each_field.h"
#include "framework/protocol_version.h"
#include "framework/record.h"

#include <typeinfo>

namespace Kelm {

namespace detail {

// These match only the standard containers themselves. Types derived from them, such as
// fields::Bounded, are told apart by their own constants.
template<class T> struct IsVector : std::false_type {};
template<class T, class A> struct IsVector<std::vector<T, A>> : std::true_type {};
template<class T> struct IsArray : std::false_type {};
template<class T, std::size_t n> struct IsArray<std::array<T, n>> : std::true_type {};

// Bytes of the encoding of any T; 0 when values differ.
template<class T> consteval std::size_t fixedSize() {
    if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
        return sizeof(T);
    } else if constexpr (IsArray<T>::value) {
        // An item that varies has size 0, and so has the whole array then.
        return std::tuple_size_v<T> * fixedSize<typename T::value_type>();
    } else if constexpr (
        !std::is_aggregate_v<T> || std::is_same_v<T, fields::VarU32> || requires { T::assembleCode; } ||
        requires { typename T::TagType; }) {
        // Strings and vectors have constructors, so they are no aggregates. VarU32, fields with an
        // assemble code and choices are aggregates and must be named here, or their members would
        // be added up like those of a record.
        return 0;
    } else {
        // Never runs: only its return type is used, and that type carries the sum. So no T has to
        // exist to learn its size.
        const auto sum = [](const auto&... field) {
            constexpr bool fixed = (fixedSize<std::remove_cvref_t<decltype(field)>>() && ...);
            // A record of u32, u16 and u8 gives 4 + 2 + 1 = 7, whatever padding the struct has.
            // One std::string among them makes it 0.
            return std::integral_constant < std::size_t,
                   fixed ? (fixedSize<std::remove_cvref_t<decltype(field)>>() + ... + 0) : 0 > ();
        };
        return decltype(withFields(std::declval<T&>(), sum))::value;
    }
}

// Copies a T of fixed size and answers where the next one lies.
template<class T> const char* copy(const char* from, T& value) {
    if constexpr (std::is_same_v<T, bool>) {
        // Any byte but 0 is true. Copied straight into a bool, a 2 would not be a valid value.
        value = *from++ != 0;
    } else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
        // `from` may lie at any address, so the number is copied and not read through a cast
        // pointer.
        std::memcpy(&value, from, sizeof value);
        from += sizeof value;
    } else if constexpr (IsArray<T>::value) {
        for (auto& item : value)
            from = copy(from, item);
    } else {
        // The comma runs from left to right, so each field starts where the one before it ended.
        withFields(value, [&](auto&... fields) { ((from = copy(from, fields)), ...); });
    }
    return from;
}

// For the first of the fields of fixed size that follow each other, the bytes of all of them.
template<class... Fields> consteval auto runsOfFixedSize() {
    std::array<std::size_t, sizeof...(Fields)> runs{fixedSize<Fields>()...};
    // From the back, so that sums gather in the first field of a run. Sizes 4, 2, 0, 1 become 6,
    // 0, 0, 1: the varying third field ends the first run, and the fourth begins its own.
    for (std::size_t i = runs.size(); i-- > 1;)
        if (runs[i - 1] != 0)
            runs[i - 1] += std::exchange(runs[i], 0);
    return runs;
}

}

// Declared ahead because read() and the helpers call each other.
template<class T> void read(BufferStream& stream, T& value);

namespace detail {
template<class T> void readField(BufferStream& stream, std::size_t run, const char*& taken, T& value);
template<class T> void readItems(BufferStream& stream, std::vector<T>& items, std::size_t count);
}

// Chooses the encoding by type while compiling. The order of the branches matters: a When around a
// Text has a textSize too, so the test for assembleCode must come before those for plain types.
template<class T> void read(BufferStream& stream, T& value) {
    if constexpr (std::is_same_v<T, bool>) {
        u8 byte;
        read(stream, byte);
        value = byte != 0;
    } else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
        stream.readData(&value, sizeof value);
    } else if constexpr (requires { T::assembleCode; }) {
        // A field that is absent takes no bytes and is emptied, so nothing stays from an earlier
        // read. Otherwise the plain type inside is read; passing `value` itself would lead back to
        // this branch without end.
        if (checkProtocolAssemblity(T::assembleCode) != T::announced)
            value = T{};
        else if constexpr (std::is_class_v<typename T::Value>)
            read(stream, static_cast<typename T::Value&>(value));
        else
            read(stream, value.value);
    } else if constexpr (requires { typename T::TagType; }) {
        read(stream, value.tag);
        // Needs the tag, which decides the type that the variant holds and visit() then reads. A
        // tag that no On names leaves std::monostate, for which nothing is read.
        value.openFields();
        std::visit([&](auto& fields) { read(stream, fields); }, value.fields);
    } else if constexpr (requires { T::textSize; }) {
        value.assign(stream.readString(T::textSize));
    } else if constexpr (requires { T::bytesSize; }) {
        typename T::Count size;
        read(stream, size);
        // Checked before the resize, so a size that is too large takes no memory.
        if (size > T::bytesSize)
            stream.onException(":: >> Binary size(%d) larger than %d", int(size), int(T::bytesSize));
        value.resize(size);
        stream.readData(value.data(), size);
    } else if constexpr (std::is_same_v<T, std::string>) {
        value.assign(stream.readString());
    } else if constexpr (std::is_same_v<T, TinyBinary>) {
        u16 size;
        read(stream, size);
        std::string bytes(size, 0);
        stream.readData(bytes.data(), size);
        value.setData(std::move(bytes));
    } else if constexpr (std::is_same_v<T, fields::VarU32>) {
        value.value = 0;
        // The high bit means that another group follows; it is set here so that the first one is
        // read.
        u8 group = 0x80;
        for (unsigned shift = 0; group & 0x80; shift += 7) {
            // Five groups end at shift 28, so 35 would be a sixth. The bytes 0xAC 0x02 give 44 +
            // (2 << 7) = 300.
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
    } else if constexpr (detail::IsVector<T>::value) {
        u8 count;
        read(stream, count);
        detail::readItems(stream, value, count);
    } else if constexpr (detail::IsArray<T>::value) {
        for (auto& item : value)
            read(stream, item);
    } else if constexpr (!std::is_same_v<T, std::monostate>) {
        withFields(value, [&]<class... Fields>(Fields&... fields) {
            [[maybe_unused]] static constexpr auto runs = detail::runsOfFixedSize<Fields...>();
            [[maybe_unused]] std::size_t i = 0;
            // Shared by the fields of this record: the first of a run sets it, and the others move
            // it on.
            [[maybe_unused]] const char* taken = nullptr;
            (detail::readField(stream, runs[i++], taken, fields), ...);
        });
    }
}

namespace detail {

// Fields of fixed size that follow each other are checked and taken at once, by the first of them. When
// their bytes aren't all there, each is read by itself: that brings more bytes, or fails at the right one.
template<class T> void readField(BufferStream& stream, std::size_t run, const char*& taken, T& value) {
    if constexpr (fixedSize<T>() != 0) {
        // Only the first field of a run has a number here. A field behind a varying one begins a
        // new run, so a pointer left from earlier is replaced before it is used.
        if (run != 0)
            taken = stream.takeRead(run);
        // Null for the whole run when its first field got nothing, since the others leave it
        // alone; each then goes to read() below.
        if (taken) {
            taken = copy(taken, value);
            return;
        }
    }
    read(stream, value);
}

// In portions: a count that lies costs no more memory than one of them.
template<class T> void readItems(BufferStream& stream, std::vector<T>& items, std::size_t count) {
    constexpr std::size_t portion = 65'536;
    std::size_t done = 0;
    // Runs once even for a count of 0, so that a vector with older items is emptied. 70,000 items
    // come as 65,536 and 4,464.
    do {
        const std::size_t next = std::min(count - done, portion);
        items.resize(done + next);
        const char* taken = nullptr;
        // The whole portion is one run: for 100 items of 7 bytes the first asks for 700. Items
        // that vary have size 0 and are read one by one.
        for (std::size_t i = 0; i < next; ++i)
            readField(stream, i == 0 ? next * fixedSize<T>() : 0, taken, items[done + i]);
        done += next;
    } while (done < count);
}

}

// Mirrors read(), and the two must change together. Sizes are checked before the count is written,
// so a list that is too long fails before any of it is in the stream.
template<class T> void write(BufferStream& stream, const T& value) {
    if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
        stream.writeData(&value, sizeof value);
    } else if constexpr (requires { T::assembleCode; }) {
        if (checkProtocolAssemblity(T::assembleCode) != T::announced)
            return;
        if constexpr (std::is_class_v<typename T::Value>)
            write(stream, static_cast<const typename T::Value&>(value));
        else
            write(stream, value.value);
    } else if constexpr (requires { typename T::TagType; }) {
        // A copy, because openFields() changes it. Fields that are already set are written as they
        // are, so they must belong to the tag.
        T opened = value;
        if (opened.fields.index() == 0) // only the tag was set: its fields are 0 and empty
            opened.openFields();
        write(stream, opened.tag);
        std::visit([&](const auto& fields) { write(stream, fields); }, opened.fields);
    } else if constexpr (requires { T::textSize; }) {
        stream.writeString(value, T::textSize);
    } else if constexpr (requires { T::bytesSize; }) {
        if (value.size() > T::bytesSize)
            stream.onException("::<< Binary size(%d) larger than %d", int(value.size()), int(T::bytesSize));
        write(stream, typename T::Count(value.size()));
        stream.writeData(value.data(), value.size());
    } else if constexpr (std::is_same_v<T, std::string>) {
        stream.writeString(value);
    } else if constexpr (std::is_same_v<T, TinyBinary>) {
        write(stream, value.getSize());
        stream.writeData(value.getData(), value.getSize());
    } else if constexpr (std::is_same_v<T, fields::VarU32>) {
        u32 rest = value.value;
        // 300 goes out as 0xAC, its low 7 bits with the high bit set, and then 0x02. A 0 skips the
        // loop and is a single byte.
        for (; rest > 0x7F; rest >>= 7)
            write(stream, u8(rest | 0x80));
        write(stream, u8(rest));
    } else if constexpr (requires { T::exactlyOne; }) {
        // Stops a field that was never filled as well, so value[0] exists below.
        if (value.size() != 1)
            stream.onException("::<< vector size(%d) larger than %d", int(value.size()), 1);
        write(stream, value[0]);
    } else if constexpr (requires { T::capacityLimit; }) {
        if (value.size() > T::capacityLimit)
            stream.onException("::<< vector size(%d) larger than %d", int(value.size()), int(T::capacityLimit));
        write(stream, typename T::Count(value.size()));
        for (const auto& item : value)
            write(stream, item);
    } else if constexpr (detail::IsVector<T>::value) {
        // The count is a u8, in which 256 items would look like none.
        if (value.size() > 255)
            stream.onException("::<< vector size(%d) larger than %d", int(value.size()), 255);
        write(stream, u8(value.size()));
        for (const auto& item : value)
            write(stream, item);
    } else if constexpr (detail::IsArray<T>::value) {
        for (const auto& item : value)
            write(stream, item);
    } else if constexpr (!std::is_same_v<T, std::monostate>) {
        withFields(value, [&](const auto&... fields) { (write(stream, fields), ...); });
    }
}

// A stream that writes into a text of any length.
class GrowingStream : public BufferStream {
public:
    // The stream has no memory yet, so the first byte written already asks `growth` for room.
    GrowingStream() { setExceptionMethod(&growth); }
    // The base points to this object's own `growth`; a copied stream would go on using the one it
    // was copied from.
    GrowingStream(const GrowingStream&) = delete;
    std::string take(); // what was written; the stream begins anew

private:
    struct Growth : ExceptionMethod {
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
    // read() accepts bytes behind a record, since another may follow in the stream; here the
    // record must be all there is. Missing bytes have thrown before, as no ExceptionMethod is set.
    checkAllRead(stream, bytes.size(), typeid(T).name());
    return value;
}

}
