// One value of an XML property list, with all that it holds. What is absent or of another
// kind reads as empty, 0 or false.
#pragma once

#include "engine/base/types.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct Plist {
    std::string text; // a text, a number, "true" or "false"
    std::vector<Plist> items;
    std::map<std::string, Plist, std::less<>> entries;

    static Plist parse(std::string_view xml); // broken: an empty value

    const Plist& operator[](std::string_view key) const; // absent: an empty value
    float number() const;
    bool flag() const;
    Vec2 point() const; // "{1,2}"
    Rect rect() const;  // "{{1,2},{3,4}}"
};

} // namespace engine
