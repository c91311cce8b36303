#include "engine/text/bitmap_font.h"

#include "engine/files/files.h"
#include "engine/gpu/texture_cache.h"

#include <cmath>
#include <cstdlib>
#include <string>

namespace engine {

namespace {

struct FontLine {
    std::string word;
    std::map<std::string, std::string, std::less<>> values;

    explicit FontLine(std::string_view line) {
        word = take(line, " \t");
        while (skipBlanks(line)) {
            const std::size_t keyEnd = std::min(line.find_first_of("= \t"), line.size());
            const bool hasValue = keyEnd < line.size() && line[keyEnd] == '=';
            std::string key = take(line, "= \t");
            if (!hasValue)
                continue;
            const bool quoted = line.starts_with('"');
            if (quoted)
                line.remove_prefix(1);
            values.emplace(std::move(key), take(line, quoted ? "\"" : " \t"));
        }
    }

    float number(std::string_view key) const {
        const auto value = values.find(key);
        const float number = value == values.end() ? 0 : std::strtof(value->second.c_str(), nullptr);
        return std::isfinite(number) ? number : 0;
    }

private:
    static bool skipBlanks(std::string_view& line) { // false: nothing follows
        line.remove_prefix(std::min(line.find_first_not_of(" \t"), line.size()));
        return !line.empty();
    }
    static std::string take(std::string_view& line, const char* ends) { // and the end behind it
        const std::size_t length = std::min(line.find_first_of(ends), line.size());
        std::string part(line.substr(0, length));
        line.remove_prefix(std::min(length + 1, line.size()));
        return part;
    }
};

} // namespace

Ref<BitmapFont> BitmapFont::load(std::string_view name) {
    const std::string text = Files::get().read(name);
    auto font = make<BitmapFont>();
    std::string picture;
    for (std::string_view rest = text; !rest.empty();) {
        const std::size_t length = std::min(rest.find_first_of("\r\n"), rest.size());
        const FontLine line(rest.substr(0, length));
        rest.remove_prefix(std::min(length + 1, rest.size()));

        if (line.word == "common")
            font->lineHeight = line.number("lineHeight");
        else if (line.word == "page" && picture.empty() && line.values.contains("file"))
            picture = line.values.find("file")->second;
        else if (line.word == "char" && line.number("id") >= 0 && line.number("id") <= 0x10FFFF)
            font->glyphs[static_cast<char32_t>(line.number("id"))] = {
                .rect = {{line.number("x"), line.number("y")}, {line.number("width"), line.number("height")}},
                .offset = {line.number("xoffset"), line.number("yoffset")},
                .advance = line.number("xadvance"),
            };
    }
    if (picture.empty()) {
        Files::get().report(name, "names no picture");
        return nullptr;
    }
    const std::size_t folder = name.rfind('/') + 1; // npos + 1 is 0
    font->texture = TextureCache::get().load(std::string(name.substr(0, folder)) + picture);
    return font->texture ? font : nullptr;
}

} // namespace engine
