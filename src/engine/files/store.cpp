#include "engine/files/store.h"

#include "framework/durable.h"
#include "framework/files.h"

#include <cerrno>
#include <charconv>
#include <cstdio>
#include <cstring>
#include <limits>
#include <optional>
#include <unistd.h>

namespace engine {

// The file: a first line, then for each value the lengths of key and text and both as they
// are, then a last line. So it shows when a part is missing.
//
//   values 1
//   4 3
//   name
//   Ann
//   end
static constexpr std::string_view firstLine = "values 1\n", lastLine = "end\n";

using Values = std::map<std::string, std::string, std::less<>>;

static std::string encode(const Values& values) {
    std::string bytes(firstLine);
    for (const auto& [key, text] : values) {
        bytes += std::to_string(key.size()) + ' ' + std::to_string(text.size()) + '\n';
        bytes += key + '\n';
        bytes += text + '\n';
    }
    return bytes += lastLine;
}

static std::optional<Values> decode(std::string_view rest) {
    const auto skip = [&rest](std::string_view expected) {
        const bool there = rest.starts_with(expected);
        if (there)
            rest.remove_prefix(expected.size());
        return there;
    };
    const auto length = [&rest](std::size_t& value) {
        const auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), value);
        rest.remove_prefix(end - rest.data());
        return error == std::errc();
    };
    const auto take = [&rest](std::size_t size) {
        const std::string part(rest.substr(0, size));
        rest.remove_prefix(part.size());
        return part;
    };

    Values values;
    if (!skip(firstLine))
        return {};
    while (!skip(lastLine)) {
        std::size_t keySize, textSize;
        if (!length(keySize) || !skip(" ") || !length(textSize) || !skip("\n"))
            return {};
        std::string key = take(keySize);
        if (!skip("\n"))
            return {};
        std::string text = take(textSize);
        if (!skip("\n"))
            return {};
        values.insert_or_assign(std::move(key), std::move(text));
    }
    return values;
}

Store::Store(std::string path) : path(std::move(path)) {
    if (this->path.empty() || (access(this->path.c_str(), F_OK) != 0 && errno == ENOENT))
        return;
    const std::optional<std::string> bytes = Kelm::readFileOfPath(this->path);
    if (std::optional<Values> read = bytes ? decode(*bytes) : std::nullopt) {
        values = std::move(*read);
        return;
    }
    const std::string aside = this->path + ".broken";
    std::rename(this->path.c_str(), aside.c_str());
    logFault("%s can't be read and lies at %s now", this->path.c_str(), aside.c_str());
}

Store::~Store() { flush(); }

std::string Store::text(std::string_view key, std::string_view fallback) const {
    const auto value = values.find(key);
    return value == values.end() ? std::string(fallback) : value->second;
}

int Store::number(std::string_view key, int fallback) const {
    const auto value = values.find(key);
    if (value == values.end())
        return fallback;
    const std::string& text = value->second;
    int number;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (text.empty() || end != text.data() + text.size())
        return fallback;
    if (error == std::errc::result_out_of_range)
        return text[0] == '-' ? std::numeric_limits<int>::min() : std::numeric_limits<int>::max();
    return error == std::errc() ? number : fallback;
}

void Store::set(std::string_view key, std::string_view value) {
    const auto known = values.find(key);
    if (known != values.end() && known->second == value)
        return;
    values.insert_or_assign(std::string(key), std::string(value));
    changed = true;
}

void Store::set(std::string_view key, int value) { set(key, std::string_view(std::to_string(value))); }

bool Store::flush() {
    if (path.empty() || !changed)
        return true;
    if (!Kelm::replaceFile(path, encode(values))) {
        logFault("%s can't be written: %s", path.c_str(), std::strerror(errno));
        return false;
    }
    changed = false;
    return true;
}

} // namespace engine
