#include "engine/files/plist.h"

#include "engine/base/decimal.h"
#include "engine/files/xml.h"

#include <array>
#include <cmath>
#include <limits>
#include <tinyxml.h>

namespace engine {

static Plist valueOf(const TiXmlElement& element) {
    const std::string kind = element.Value();
    Plist value;
    if (kind == "dict") {
        const TiXmlElement* key = element.FirstChildElement("key");
        while (key) {
            const TiXmlElement* entry = key->NextSiblingElement();
            if (!entry)
                break;
            const char* name = key->GetText();
            value.entries.insert_or_assign(name ? name : "", valueOf(*entry));
            key = entry->NextSiblingElement("key");
        }
    } else if (kind == "array") {
        for (const TiXmlElement* item = element.FirstChildElement(); item; item = item->NextSiblingElement())
            value.items.push_back(valueOf(*item));
    } else if (kind == "true" || kind == "false") {
        value.text = kind;
    } else if (const char* text = element.GetText()) {
        value.text = text;
    }
    return value;
}

Plist Plist::parse(std::string_view xml) {
    TiXmlDocument document;
    const TiXmlElement* root = parseXml(xml, document).empty() ? document.FirstChildElement("plist") : nullptr;
    const TiXmlElement* top = root ? root->FirstChildElement() : nullptr;
    return top ? valueOf(*top) : Plist{};
}

const Plist& Plist::operator[](std::string_view key) const {
    static const Plist absent;
    const auto entry = entries.find(key);
    return entry == entries.end() ? absent : entry->second;
}

// The numbers of a brace text, or zeros unless there are exactly `count` of them.
template<std::size_t count> static std::array<float, count> numbersOf(std::string_view text) {
    std::array<float, count> numbers{};
    std::size_t found = 0;
    constexpr std::string_view between = "{}, \t\r\n";
    for (std::size_t at = 0; (at = text.find_first_not_of(between, at)) != text.npos;) {
        const std::size_t end = text.find_first_of(between, at);
        const auto number = readDecimal(text.substr(at, end - at));
        if (!number || std::abs(*number) > std::numeric_limits<float>::max() || found == count)
            return {};
        numbers[found++] = float(*number);
        at = end;
    }
    return found == count ? numbers : std::array<float, count>{};
}

float Plist::number() const { return numbersOf<1>(text)[0]; }

bool Plist::flag() const { return text == "true" || number() != 0; }

Vec2 Plist::point() const {
    const auto [x, y] = numbersOf<2>(text);
    return {x, y};
}

Rect Plist::rect() const {
    const auto [x, y, width, height] = numbersOf<4>(text);
    return {{x, y}, {width, height}};
}

} // namespace engine
