// Gives a variable another value until the end of the scope, on every way out. Such scopes nest.
#pragma once

#include <type_traits>
#include <utility>

namespace Kelm {

template<class T> class [[nodiscard]] ScopedValue {
public:
    ScopedValue(T& variable, std::type_identity_t<T> value)
        : variable(variable),
          before(std::exchange(variable, std::move(value))) {}
    ScopedValue(const ScopedValue&) = delete;
    ~ScopedValue() { variable = std::move(before); }

private:
    T& variable;
    T before;
};

}
