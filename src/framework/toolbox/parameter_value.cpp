#include "framework/toolbox/parameter_value.h"

#include "framework/bytes/stream.h"
#include "framework/numbers.h"

#include <cstdlib>

namespace Kelm {
namespace {

template<class To, class From> To convert(From number) {
    if constexpr (std::is_floating_point_v<From> && std::is_integral_v<To>)
        return truncateTo<To>(number);
    else
        return static_cast<To>(number);
}

template<class To, class Value> To toNumber(const Value& value) {
    return std::visit(
        [](const auto& content) -> To {
            using Content = std::decay_t<decltype(content)>;
            if constexpr (std::is_arithmetic_v<Content>)
                return convert<To>(content);
            else if constexpr (std::is_same_v<Content, DateTime>)
                return static_cast<To>(static_cast<i64>(content));
            else if constexpr (std::is_same_v<To, i64>)
                return std::strtoll(content.c_str(), nullptr, 10);
            else if constexpr (std::is_same_v<To, u64>)
                return std::strtoull(content.c_str(), nullptr, 10);
            else
                return std::strtod(content.c_str(), nullptr);
        },
        value);
}

}

ParameterValue::ParameterValue(Kind kind) : kind(kind) {
    switch (kind) {
    case INTEGER:
        value = i64{0};
        break;
    case UNSIGNED:
        value = u64{0};
        break;
    case DOUBLE:
        value = 0.0;
        break;
    case TEXT:
        value = std::string();
        break;
    default:
        value = DateTime();
    }
}

i64 ParameterValue::getInteger() const { return toNumber<i64>(value); }
u64 ParameterValue::getIntegerU() const { return toNumber<u64>(value); }
double ParameterValue::getDouble() const { return toNumber<double>(value); }

void ParameterValue::getValue(std::string& text) const {
    if (const auto* number = std::get_if<double>(&value))
        text = formatText("%g", *number);
    else if (const auto* content = std::get_if<std::string>(&value))
        text = *content;
    else if (const auto* time = std::get_if<DateTime>(&value))
        text = kind == DATE   ? toText(static_cast<const Date&>(*time))
               : kind == TIME ? toText(static_cast<const Time&>(*time))
                              : toText(*time);
    else
        text = kind == UNSIGNED ? std::to_string(getIntegerU()) : std::to_string(getInteger());
}

DateTime ParameterValue::getDateTime(DateTime (*parse)(const char*)) const {
    if (const auto* time = std::get_if<DateTime>(&value))
        return *time;
    if (const auto* text = std::get_if<std::string>(&value))
        return parse(text->c_str());
    return DateTime(getInteger());
}

void ParameterValue::setNumber(std::variant<i64, u64, double> number) {
    std::visit(
        [&](auto from) {
            std::visit(
                [&](auto& to) {
                    using To = std::decay_t<decltype(to)>;
                    if constexpr (std::is_arithmetic_v<To>)
                        to = convert<To>(from);
                    else if constexpr (std::is_same_v<To, DateTime>)
                        to = DateTime(convert<i64>(from));
                    else if constexpr (std::is_floating_point_v<std::decay_t<decltype(from)>>)
                        to = formatText("%g", from);
                    else
                        to = std::to_string(from);
                },
                value);
        },
        number);
}

void ParameterValue::setSeconds(i64 seconds, const std::string& text) {
    if (kind == TEXT)
        value = text;
    else
        setNumber(seconds);
}

void ParameterValue::setValue(const std::string& text) {
    if (kind == TEXT)
        value = text;
    else if (kind == DATE)
        value = parseDateOnly(text.c_str());
    else if (kind == TIME)
        value = parseTimeOnly(text.c_str());
    else if (kind == DATE_TIME)
        value = parseDateTime(text.c_str());
    else if (kind == INTEGER)
        value = i64{std::strtoll(text.c_str(), nullptr, 10)};
    else if (kind == UNSIGNED)
        value = u64{std::strtoull(text.c_str(), nullptr, 10)};
    else
        value = std::strtod(text.c_str(), nullptr);
}

}
