// A JSON document as a tree of values. What is asked for and isn't there is a null value, so look-ups
// can be chained: json["setup"]["mass"].toFloat().
#pragma once

#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace character {

class Json {
public:
    static constexpr std::string_view typeMismatch = "Error:type mismatch";

    static Json parse(std::string_view bytes); // null: no JSON, above 64 MB, or nested more than 100 deep

    bool isNull() const { return type == Type::null; }
    bool isNumber() const { return type == Type::number; }
    bool isArray() const { return type == Type::array; }
    bool isObject() const { return type == Type::object; }

    const Json& operator[](std::string_view name) const;
    const Json& operator[](std::size_t index) const;
    const std::vector<Json>& items() const { return below; } // elements or members, in the document's order
    const std::string& key() const { return name; }          // of a member

    std::string toString() const; // null: "", any other type than text: typeMismatch
    int toInt(int fallback = 0) const;
    float toFloat(float fallback = 0) const; // both saturate
    bool isTrue() const { return type == Type::flag && number != 0; }

private:
    enum class Type { null, flag, number, text, array, object };
    struct Builder;

    Type type = Type::null;
    double number = 0;
    std::string name, text;
    std::vector<Json> below;
};

// Hands the JSON object of a file to `read`. False: there is none, or `read` has thrown a FormatError. A log
// line then names the file and says why, unless there are no bytes at all: who has opened it knows more.
bool readDocument(std::string_view bytes, const std::string& file, const char* kind,
                  const std::function<void(const Json&)>& read);

// For the readers that refuse a whole file for one wrong value. `what` names the value in the error.
struct FormatError : std::runtime_error {
    using runtime_error::runtime_error;
};
void require(bool condition, const char* error);
float readNumber(const Json& json, const char* what);                         // at most 10,000,000 from 0
std::size_t readIndex(const Json& json, std::size_t count, const char* what); // whole, and below count
const std::vector<Json>& readList(const Json& json, const char* what);        // absent: empty
const std::vector<Json>& readMembers(const Json& json, const char* what);     // absent: empty

}
