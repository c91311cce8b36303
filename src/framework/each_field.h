// Walks the members of a plain struct.
#pragma once

#include <cstddef>
#include <type_traits>

namespace Kelm {

namespace detail {

// Stands in for a member of unknown type while countFields tries out initializers. The conversion
// needs no body, since it is named only inside a requires expression, which is checked but not
// run.
struct Anything {
    template<class T> operator T() const;
};

// Finds the number of members by asking whether T can be brace-initialized with one more Anything
// than so far. For struct { int a; bool b; } one and two are accepted and three are too many, so
// the answer is 2. T must be an aggregate: with constructors, their parameters would be counted
// instead. A base class takes up an Anything as well, and a C array takes one for each element, so
// with such members the count can differ from the number of names that the bindings below need.
template<class T, class... Args> consteval std::size_t countFields() {
    if constexpr (requires { T{Args{}..., Anything{}}; })
        return countFields<T, Args..., Anything>();
    else
        return sizeof...(Args);
}

}

// Calls each(field) for every member of a plain struct, in order.
template<class Record, class Each> void forEachField(Record& record, Each&& each) {
    // For a const record, Record is deduced as const too. Taking that off lets both forms share
    // one count, while the fields handed to each stay const.
    constexpr std::size_t count = detail::countFields<std::remove_const_t<Record>>();
    // The chain below has no final else: without this check a larger struct would compile and have
    // none of its fields visited.
    static_assert(count <= 32, "forEachField needs more cases");
    // An empty struct needs its own case, as a binding list must have at least one name. The cases
    // are chosen with if constexpr because a list with the wrong number of names does not compile;
    // those that don't fit are discarded.
    if constexpr (count == 0)
        return;
    else if constexpr (count == 1) {
        // The reference makes f1 the member itself and not a copy. So each can change it, and an
        // address taken of it stays good after the walk; compareFields gathers such addresses from
        // one record before it walks the other.
        auto& [f1] = record;
        (each(f1));
    } else if constexpr (count == 2) {
        // The comma operator runs its left side first, which is what guarantees the order of the
        // calls. As arguments of one function they could run in any order.
        auto& [f1, f2] = record;
        (each(f1), each(f2));
    } else if constexpr (count == 3) {
        // The walk can't be cut short by what each returns, as the results are dropped.
        // compareFields therefore keeps its first difference in a variable and ignores the later
        // fields.
        auto& [f1, f2, f3] = record;
        (each(f1), each(f2), each(f3));
    } else if constexpr (count == 4) {
        // A member that is itself a struct is handed over whole, as one field. Whoever wants its
        // members must call forEachField on it again, as compareFields does by recursion.
        auto& [f1, f2, f3, f4] = record;
        (each(f1), each(f2), each(f3), each(f4));
    } else if constexpr (count == 5) {
        // The fields may differ in type, so each is usually a lambda with an auto parameter,
        // instantiated once for each type it meets.
        auto& [f1, f2, f3, f4, f5] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5));
    } else if constexpr (count == 6) {
        // The same callable object serves the whole walk, so a counter that it captures by
        // reference, like index in compareFields, runs along with the fields.
        auto& [f1, f2, f3, f4, f5, f6] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6));
    } else if constexpr (count == 7) {
        // The names stand for places in the declaration. Moving a member within its struct thus
        // changes what the walk meets first, and with it the order that compareFields gives.
        auto& [f1, f2, f3, f4, f5, f6, f7] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7));
    } else if constexpr (count == 8) {
        // Eight names fit a struct of exactly eight members, so a wrong count ends in a compile
        // error and not in a field left out.
        auto& [f1, f2, f3, f4, f5, f6, f7, f8] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8));
    } else if constexpr (count == 9) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9));
    } else if constexpr (count == 10) {
        // The names have to be written out, since they can't be made from count. That is why each
        // size has a case of its own.
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10));
    } else if constexpr (count == 11) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10),
         each(f11));
    } else if constexpr (count == 12) {
        // If each throws, the walk ends at that field. What was done to the fields before it stays
        // done.
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12));
    } else if constexpr (count == 13) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13));
    } else if constexpr (count == 14) {
        // A default value in the struct doesn't change the count, because an initializer may still
        // be given for that member. Static members take no part.
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14));
    } else if constexpr (count == 15) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15));
    } else if constexpr (count == 16) {
        // For sixteen members countFields is instantiated 17 times, with 0 to 16 arguments; the
        // last one finds that a seventeenth doesn't fit.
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
        // A pointer member is one field like the others: each gets the pointer, and what it points
        // to is not walked.
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15, f16, f17, f18, f19] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15), each(f16), each(f17), each(f18), each(f19));
    } else if constexpr (count == 20) {
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15, f16, f17, f18, f19, f20] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15), each(f16), each(f17), each(f18), each(f19), each(f20));
    } else if constexpr (count == 21) {
        // A struct that grows from 20 to 21 members moves to this case by itself, with no change
        // where forEachField is called.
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
        // The number in the condition, the names and the calls must agree. A name too many or too
        // few doesn't compile, but a forgotten call does, and would silently pass over that field.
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
        // Swapped calls would compile as well, and would break the promise of declaration order
        // that compareFields builds on.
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
        // Walking two records of the same type meets the same members at the same places, so the
        // results can be paired by index, here 0 to 28.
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
        // The last case, equal to the limit in the static_assert. A struct of 33 members needs
        // both a new case and a higher limit; with the limit alone it would compile and visit
        // nothing.
        auto& [f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, f11, f12, f13, f14, f15, f16, f17, f18, f19, f20, f21, f22, f23,
               f24, f25, f26, f27, f28, f29, f30, f31, f32] = record;
        (each(f1), each(f2), each(f3), each(f4), each(f5), each(f6), each(f7), each(f8), each(f9), each(f10), each(f11),
         each(f12), each(f13), each(f14), each(f15), each(f16), each(f17), each(f18), each(f19), each(f20), each(f21),
         each(f22), each(f23), each(f24), each(f25), each(f26), each(f27), each(f28), each(f29), each(f30), each(f31),
         each(f32));
    }
}

}
