// A text as template argument: template<Kelm::Literal name, …>, with name.text inside.
#pragma once

#include <algorithm>
#include <cstddef>

namespace Kelm {

template<std::size_t N> struct Literal {
    char text[N];
    consteval Literal(const char (&literal)[N]) { std::copy_n(literal, N, text); }
};

}
