#include "message_names.h"

#include <array>
#include <string_view>
#include <utility>

namespace {

// Compilers tell how they would write the value: "… number = Proto::GC_LOGIN_ACK]", or a number in brackets.
template<Proto::MessageNumber number> constexpr std::string_view nameOf() {
    std::string_view text = __PRETTY_FUNCTION__;
    text.remove_prefix(text.find("number = ") + 9);
    text = text.substr(0, text.find_first_of(";]"));
    return text.starts_with('(') ? "" : text.substr(text.rfind(':') + 1);
}
// Each is a constant of its own: clang gives up when it has to work out all of them for one.
template<Proto::MessageNumber number> constexpr std::string_view name = nameOf<number>();

template<std::size_t... numbers> constexpr auto listNames(std::index_sequence<numbers...>) {
    return std::array<std::string_view, sizeof...(numbers)>{name<Proto::MessageNumber(numbers)>...};
}
constexpr auto names = listNames(std::make_index_sequence<1024>());
static_assert(names[331] == "GC_LOGIN_ACK" && names[0].empty());

}

std::string messageName(int number) {
    const bool isNamed = number >= 0 && std::size_t(number) < names.size() && !names[std::size_t(number)].empty();
    return isNamed ? std::string(names[std::size_t(number)]) : std::to_string(number);
}
