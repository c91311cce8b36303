/*
 * Turns JSON text into a tree and reads values from it in two ways. RapidJSON sends its events to
 * a builder, which hangs each value below the innermost open container. The look-ups and
 * conversions of the tree answer with a null value or a fallback when something doesn't fit. The
 * strict readers throw a FormatError instead, which readDocument catches and logs, so they belong
 * inside its callback.
 */
#include "character/json.h"

#include "engine/base/decimal.h"
#include "engine/base/log.h"
#include "framework/text/text.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <limits>
#include <rapidjson/reader.h>
#include <utility>

namespace character {

namespace {

// Failed look-ups return a reference to this one value, so it has to outlive every tree.
const Json absent;

}

struct Json::Builder : rapidjson::BaseReaderHandler<rapidjson::UTF8<>, Builder> {
    static constexpr std::size_t deepest = 100; // the parser and all who walk the tree recurse

    Json document;
    // The containers not yet closed, outermost first. The pointers stay valid because only the
    // innermost one's list grows; a list that holds an open container gets no new item until that
    // one is closed.
    std::vector<Json*> open{&document};
    std::string key;

    Json& add(Type type, double number = 0) {
        Json& value = open.back()->below.emplace_back();
        value.type = type;
        value.number = number;
        // Taking the key also clears it, so elements of an array stay unnamed.
        value.name = std::exchange(key, {});
        return value;
    }
    bool take(Type type, double number = 0) {
        add(type, number);
        return true;
    }
    bool begin(Type type) {
        open.push_back(&add(type));
        // The document itself takes one place: at depth 100 the size is 101 and passes, at 101 it
        // is 102, and false stops the parser.
        return open.size() <= deepest + 1;
    }
    bool end() {
        open.pop_back();
        return true;
    }

    bool Null() { return take(Type::null); }
    bool Bool(bool on) { return take(Type::flag, on); }
    bool RawNumber(const char* text, unsigned length, bool) { // the parser's own arithmetic overflows
        const auto value = engine::readDecimal({text, length});
        // A number that readDecimal gives no value for stops the parser, which makes the whole
        // document null.
        return value && take(Type::number, *value);
    }
    bool String(const char* text, unsigned length, bool) {
        add(Type::text).text.assign(text, length);
        return true;
    }
    bool Key(const char* text, unsigned length, bool) {
        key.assign(text, length);
        return true;
    }
    bool StartObject() { return begin(Type::object); }
    bool EndObject(unsigned) { return end(); }
    bool StartArray() { return begin(Type::array); }
    bool EndArray(unsigned) { return end(); }
};

Json Json::parse(std::string_view bytes) {
    // At this limit the count times 10 is 671,088,640, which still fits an int.
    if (bytes.size() > 64 << 20) // the parser counts a number's digits in an int, and multiplies them by 10
        return {};
    if (bytes.starts_with(Common::byteOrderMark))
        bytes.remove_prefix(Common::byteOrderMark.size());
    // Parsing in place overwrites its input and needs a zero byte at the end, so it works on a
    // copy. The builder copies names and texts out of it before it goes.
    std::string copy(bytes);
    rapidjson::InsituStringStream stream(copy.data());
    Builder builder;
    if (!rapidjson::Reader().Parse<rapidjson::kParseInsituFlag | rapidjson::kParseNumbersAsStringsFlag>(stream,
                                                                                                        builder))
        return {};
    // A successful parse leaves exactly one value below the document, so front() exists.
    return std::move(builder.document.below.front());
}

const Json& Json::operator[](std::string_view name) const {
    // The first of several members with the same name wins. The type check matters for arrays,
    // whose unnamed elements would match an empty name.
    const auto found = std::ranges::find(below, name, &Json::name);
    return isObject() && found != below.end() ? *found : absent;
}

const Json& Json::operator[](std::size_t index) const {
    return isArray() && index < below.size() ? below[index] : absent;
}

std::string Json::toString() const { return type == Type::text || isNull() ? text : std::string(typeMismatch); }

int Json::toInt(int fallback) const {
    // Clamping comes before the cast, which is undefined for values outside int: 3e9 gives
    // 2147483647. Fractions are cut, so 2.9 gives 2.
    return isNumber() ? int(std::clamp<double>(number, INT_MIN, INT_MAX)) : fallback;
}

float Json::toFloat(float fallback) const {
    constexpr double most = std::numeric_limits<float>::max();
    return isNumber() ? float(std::clamp(number, -most, most)) : fallback;
}

namespace {

[[noreturn]] void refuse(const char* what, const std::string& needed) {
    throw FormatError('"' + std::string(what) + "\" needs " + needed);
}

}

bool readDocument(std::string_view bytes, const std::string& file, const char* kind,
                  const std::function<void(const Json&)>& read) try {
    // The tree lives only until this function returns, so `read` must copy what it wants to keep.
    const Json json = Json::parse(bytes);
    require(json.isObject(), "it isn't a JSON object");
    read(json);
    return true;
} catch (const FormatError& error) {
    if (!bytes.empty())
        engine::logFault("%s: no character %s: %s", file.c_str(), kind, error.what());
    return false;
}

void require(bool condition, const char* error) {
    if (!condition)
        throw FormatError(error);
}

float readNumber(const Json& json, const char* what) {
    // Huge values saturate in toFloat and still exceed the limit, so 1e300 is refused too.
    if (!json.isNumber() || std::abs(json.toFloat()) > 1e7f)
        refuse(what, "numbers between -10000000 and 10000000");
    return json.toFloat();
}

std::size_t readIndex(const Json& json, std::size_t count, const char* what) {
    const int index = json.toInt(-1);
    // Anything but a number has become -1 and fails the first test. The last one catches
    // fractions: 2.5 gives index 2, and 2 differs from 2.5.
    if (index < 0 || std::size_t(index) >= count || float(index) != json.toFloat())
        refuse(what, "whole numbers below " + std::to_string(count));
    return std::size_t(index);
}

const std::vector<Json>& readList(const Json& json, const char* what) {
    // Null passes because an absent member reads as null, and its list of items is empty.
    if (!json.isArray() && !json.isNull())
        refuse(what, "a list");
    return json.items();
}

const std::vector<Json>& readMembers(const Json& json, const char* what) {
    // Unlike a look-up by name, the result holds repeated names as often as the document has them.
    if (!json.isObject() && !json.isNull())
        refuse(what, "an object");
    return json.items();
}

}
