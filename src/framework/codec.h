// Reads and writes records (see record.h). It is heavy for the compiler: include it in the .cpp
// files that own records, never in a header.
//
// A count or text beyond its bounds, missing bytes and, for decode(), bytes left over throw
// OutOfBoundException.
#pragma once

#include "framework/protocol_version.h"
#include "framework/record.h"

#include <typeinfo>

namespace Kelm {

namespace detail {

struct Anything {
    template<class T> operator T() const;
};

template<class T, class... Args> consteval std::size_t countFields() {
    if constexpr (requires { T{Args{}..., Anything{}}; })
        return countFields<T, Args..., Anything>();
    else
        return sizeof...(Args);
}

template<class T> struct IsVector : std::false_type {};
template<class T, class A> struct IsVector<std::vector<T, A>> : std::true_type {};
template<class T> struct IsArray : std::false_type {};
template<class T, std::size_t n> struct IsArray<std::array<T, n>> : std::true_type {};

}

// Calls each(field) for every member of a plain struct, in order.
template<class Record, class Each> void forEachField(Record& record, Each&& each) {
    constexpr std::size_t count = detail::countFields<std::remove_const_t<Record>>();
    static_assert(count <= 32, "forEachField needs more cases");
    if constexpr (count == 0)
        return;
    else if constexpr (count == 1) {
        auto& [f1] = record;
        (each(f1));
    } else if constexpr (count == 2) {
        auto& [f1, f2] = record;
        (each(f1), each(f2));
    } else if constexpr (count == 3) {
        auto& [f1, f2, f3] = record;
        (each(f1), each(f2), each(f3));
    } else if constexpr (count == 4) {
        auto& [f1, f2, f3, f4] = record;
        (each(f1), each(f2), each(f3), each(f4));
    } else if constexpr (count == 5) {
        auto& [f1, f2, f3, f4, f5] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5));
    } else if constexpr (count == 6) {
        auto& [f1, f2, f3, f4, f5, f6] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6));
    } else if constexpr (count == 7) {
        auto& [f1, f2, f3, f4, f5, f6, f7] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7));
    } else if constexpr (count == 8) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8));
    } else if constexpr (count == 9) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9));
    } else if constexpr (count == 10) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10));
    } else if constexpr (count == 11) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10),
         each(f11));
    } else if constexpr (count == 12) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12));
    } else if constexpr (count == 13) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13));
    } else if constexpr (count == 14) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14));
    } else if constexpr (count == 15) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15));
    } else if constexpr (count == 16) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15, f16] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15), each(f16));
    } else if constexpr (count == 17) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15, f16, f17] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15), each(f16), each(f17));
    } else if constexpr (count == 18) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15, f16, f17, f18] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15), each(f16), each(f17), each(f18));
    } else if constexpr (count == 19) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15, f16, f17, f18, f19] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15), each(f16), each(f17), each(f18), each(f19));
    } else if constexpr (count == 20) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15, f16, f17, f18, f19, f20] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15), each(f16), each(f17), each(f18), each(f19), each(f20));
    } else if constexpr (count == 21) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15, f16, f17, f18, f19, f20, f21] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15), each(f16), each(f17), each(f18), each(f19), each(f20), each(f21));
    } else if constexpr (count == 22) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15, f16, f17, f18, f19, f20, f21, f22] =
            record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15), each(f16), each(f17), each(f18), each(f19), each(f20), each(f21),
         each(f22));
    } else if constexpr (count == 23) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15, f16, f17, f18, f19, f20, f21, f22,
               f23] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15), each(f16), each(f17), each(f18), each(f19), each(f20), each(f21),
         each(f22), each(f23));
    } else if constexpr (count == 24) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15, f16, f17, f18, f19, f20, f21, f22, f23,
               f24] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15), each(f16), each(f17), each(f18), each(f19), each(f20), each(f21),
         each(f22), each(f23), each(f24));
    } else if constexpr (count == 25) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15, f16, f17, f18, f19, f20, f21, f22, f23,
               f24, f25] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15), each(f16), each(f17), each(f18), each(f19), each(f20), each(f21),
         each(f22), each(f23), each(f24), each(f25));
    } else if constexpr (count == 26) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15, f16, f17, f18, f19, f20, f21, f22, f23,
               f24, f25, f26] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15), each(f16), each(f17), each(f18), each(f19), each(f20), each(f21),
         each(f22), each(f23), each(f24), each(f25), each(f26));
    } else if constexpr (count == 27) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15, f16, f17, f18, f19, f20, f21, f22, f23,
               f24, f25, f26, f27] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15), each(f16), each(f17), each(f18), each(f19), each(f20), each(f21),
         each(f22), each(f23), each(f24), each(f25), each(f26), each(f27));
    } else if constexpr (count == 28) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15, f16, f17, f18, f19, f20, f21, f22, f23,
               f24, f25, f26, f27, f28] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15), each(f16), each(f17), each(f18), each(f19), each(f20), each(f21),
         each(f22), each(f23), each(f24), each(f25), each(f26), each(f27), each(f28));
    } else if constexpr (count == 29) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15, f16, f17, f18, f19, f20, f21, f22, f23,
               f24, f25, f26, f27, f28, f29] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15), each(f16), each(f17), each(f18), each(f19), each(f20), each(f21),
         each(f22), each(f23), each(f24), each(f25), each(f26), each(f27), each(f28), each(f29));
    } else if constexpr (count == 30) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15, f16, f17, f18, f19, f20, f21, f22, f23,
               f24, f25, f26, f27, f28, f29, f30] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15), each(f16), each(f17), each(f18), each(f19), each(f20), each(f21),
         each(f22), each(f23), each(f24), each(f25), each(f26), each(f27), each(f28), each(f29), each(f30));
    } else if constexpr (count == 31) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15, f16, f17, f18, f19, f20, f21, f22, f23,
               f24, f25, f26, f27, f28, f29, f30, f31] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15), each(f16), each(f17), each(f18), each(f19), each(f20), each(f21),
         each(f22), each(f23), each(f24), each(f25), each(f26), each(f27), each(f28), each(f29), each(f30), each(f31));
    } else if constexpr (count == 32) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15, f16, f17, f18, f19, f20, f21, f22, f23,
               f24, f25, f26, f27, f28, f29, f30, f31, f32] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15), each(f16), each(f17), each(f18), each(f19), each(f20), each(f21),
         each(f22), each(f23), each(f24), each(f25), each(f26), each(f27), each(f28), each(f29), each(f30), each(f31),
         each(f32));
    }
}

template<class T> void read(BufferStream& stream, T& value) {
    if constexpr (std::is_same_v<T, bool>) {
        u8 byte;
        read(stream, byte);
        value = byte != 0;
    } else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
        stream.readData(&value, sizeof value);
    } else if constexpr (requires { T::assembleCode; }) {
        if (checkProtocolAssemblity(T::assembleCode) != T::announced)
            value = T{};
        else if constexpr (std::is_class_v<typename T::Value>)
            read(stream, static_cast<typename T::Value&>(value));
        else
            read(stream, value.value);
    } else if constexpr (requires { typename T::TagType; }) {
        read(stream, value.tag);
        value.openFields();
        std::visit([&](auto& fields) { read(stream, fields); }, value.fields);
    } else if constexpr (requires { T::textSize; }) {
        value.assign(stream.readString(T::textSize));
    } else if constexpr (requires { T::bytesSize; }) {
        u8 size;
        read(stream, size);
        if (size > T::bytesSize)
            stream.onException(":: >> Binary size(%d) larger than %d", size, int(T::bytesSize));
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
        u8 group = 0x80;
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
        value.clear();
        typename T::Count count;
        read(stream, count);
        if (count > T::capacityLimit)
            stream.onException(":: >> VarArray size(%d) larger than %d", int(count), int(T::capacityLimit));
        for (std::size_t i = 0; i < count; ++i)
            read(stream, value.emplace_back());
    } else if constexpr (detail::IsVector<T>::value) {
        value.clear();
        u8 count;
        read(stream, count);
        value.reserve(count);
        for (unsigned i = 0; i < count; ++i)
            read(stream, value.emplace_back());
    } else if constexpr (detail::IsArray<T>::value) {
        for (auto& item : value)
            read(stream, item);
    } else if constexpr (!std::is_same_v<T, std::monostate>) {
        forEachField(value, [&](auto& field) { read(stream, field); });
    }
}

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
        write(stream, value.tag);
        std::visit([&](const auto& fields) { write(stream, fields); }, value.fields);
    } else if constexpr (requires { T::textSize; }) {
        stream.writeString(value, T::textSize);
    } else if constexpr (requires { T::bytesSize; }) {
        if (value.size() > T::bytesSize)
            stream.onException("::<< Binary size(%d) larger than %d", int(value.size()), int(T::bytesSize));
        write(stream, u8(value.size()));
        stream.writeData(value.data(), value.size());
    } else if constexpr (std::is_same_v<T, std::string>) {
        stream.writeString(value);
    } else if constexpr (std::is_same_v<T, TinyBinary>) {
        write(stream, value.getSize());
        stream.writeData(value.getData(), value.getSize());
    } else if constexpr (std::is_same_v<T, fields::VarU32>) {
        u32 rest = value.value;
        for (; rest > 0x7F; rest >>= 7)
            write(stream, u8(rest | 0x80));
        write(stream, u8(rest));
    } else if constexpr (requires { T::exactlyOne; }) {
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
        if (value.size() > 255)
            stream.onException("::<< vector size(%d) larger than %d", int(value.size()), 255);
        write(stream, u8(value.size()));
        for (const auto& item : value)
            write(stream, item);
    } else if constexpr (detail::IsArray<T>::value) {
        for (const auto& item : value)
            write(stream, item);
    } else if constexpr (!std::is_same_v<T, std::monostate>) {
        forEachField(value, [&](const auto& field) { write(stream, field); });
    }
}

// A stream that writes into a text of any length.
class GrowingStream : public BufferStream {
public:
    GrowingStream() { setExceptionMethod(&growth); }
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
    checkAllRead(stream, bytes.size(), typeid(T).name());
    return value;
}

}
