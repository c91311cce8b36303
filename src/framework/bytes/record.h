// The field types of records. A record is a plain struct, and the types of its members are its
// encoding, for reading and for writing alike:
//
//   integers, float, double   little-endian, by width (an enumeration like its number)
//   std::string               text up to its NUL, within 16,384 bytes
//   std::vector<T>            u8 count, then the items
//   std::array<T, n>          exactly n items, no count
//   another record            its fields in order
//   and the types below.
//
// Records stay aggregates: no constructors, no base classes, no std::optional. `codec.h` reads
// and writes them.
#pragma once

#include "framework/bytes/stream.h"
#include "framework/literal.h"

#include <algorithm>
#include <array>
#include <string>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

namespace Kelm::fields {

// Text that ends at its NUL within N bytes, so it holds at most N - 1.
template<std::size_t N> struct Text : std::string {
    using std::string::string;
    using std::string::operator=;
    Text() = default;
    Text(std::string text) : std::string(std::move(text)) {}
    static constexpr std::size_t textSize = N;
};

// u16 length, then the bytes.
using Blob = TinyBinary;

// A length of type C, then at most N bytes.
template<std::size_t N, class C = u8> struct Bytes : std::string {
    using std::string::string;
    using std::string::operator=;
    using Count = C;
    static constexpr std::size_t bytesSize = N;
};

// A count of type C, then at most N items.
template<class T, std::size_t N, class C = u16> struct Bounded : std::vector<T> {
    using std::vector<T>::vector;
    using Count = C;
    static constexpr std::size_t capacityLimit = N;
};

// Exactly one item without a count; empty as long as it was not read.
template<class T> struct One : std::vector<T> {
    using std::vector<T>::vector;
    static constexpr bool exactlyOne = true;
};

// An unsigned number in groups of 7 bits, lowest group first.
struct VarU32 {
    u32 value = 0;
    operator u32() const { return value; }
};

// A class type is inherited and a number wrapped, so users write the field like the plain type.
template<class T> struct Wrapped {
    T value{};
    operator const T&() const { return value; }
    Wrapped& operator=(T other) { return value = std::move(other), *this; }
};
template<class T> using Base = std::conditional_t<std::is_class_v<T>, T, Wrapped<T>>;

// A field that is there only while an assemble code is announced (When) or is not (Unless).
template<Literal code, class T> struct When : Base<T> {
    using Base<T>::operator=;
    using Value = T;
    static constexpr const char* assembleCode = code.text;
    static constexpr bool announced = true;
};
template<Literal code, class T> struct Unless : Base<T> {
    using Base<T>::operator=;
    using Value = T;
    static constexpr const char* assembleCode = code.text;
    static constexpr bool announced = false;
};

// A field that is there only when an earlier member `flags` of its record has one of these bits.
template<unsigned bits, class T> struct Flagged : Base<T> {
    using Base<T>::operator=;
    static constexpr unsigned flagBits = bits;

    T& get() { return const_cast<T&>(std::as_const(*this).get()); }
    const T& get() const { return *this; }
};

// A code, then the fields that this code has. Codes that no On names have none.
template<class Fields, auto... codes> struct On {};

template<class T> struct FieldsOf;
template<class F, auto... codes> struct FieldsOf<On<F, codes...>> {
    using type = F;
    static constexpr bool has(auto tag) { return ((tag == decltype(tag)(codes)) || ...); }
};

template<class Tag, class... Ons> struct Choice {
    using TagType = Tag;
    Tag tag{};
    std::variant<std::monostate, typename FieldsOf<Ons>::type...> fields;

    template<class F> const F* get_if() const { return std::get_if<F>(&fields); }
    template<class F> F* get_if() { return std::get_if<F>(&fields); }

    // Calls use(std::type_identity<Fields>()) for the type of the present tag's fields, if it has any.
    template<class Use> void withFieldType(Use use) const {
        (void)((FieldsOf<Ons>::has(tag) && (use(std::type_identity<typename FieldsOf<Ons>::type>()), true)) || ...);
    }
    // Makes the empty fields of the present tag.
    void openFields() {
        fields.template emplace<0>();
        withFieldType([&]<class F>(std::type_identity<F>) { fields.template emplace<F>(); });
    }
};

}
