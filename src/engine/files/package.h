// The files below assets/ of one zip file.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

class Package {
public:
    explicit Package(const std::string& path); // no zip file there: a log line, and it holds nothing
    ~Package();
    Package(const Package&) = delete;
    Package& operator=(const Package&) = delete;

    bool holds(std::string_view name) const { return places.contains(name); }
    std::optional<std::string> read(std::string_view name) const; // empty: missing or damaged

private:
    struct Place {
        unsigned long long offset, number, size;
    };
    void* zip;
    std::map<std::string, Place, std::less<>> places;
};

} // namespace engine
