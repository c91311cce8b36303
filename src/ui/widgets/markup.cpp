#include "ui/widgets/markup.h"

#include "framework/numbers.h"
#include "framework/text/text.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

using engine::Align;

namespace {

std::string lowered(std::string_view text) {
    std::string lower(text);
    Common::strTolower(lower);
    return lower;
}

int numberOf(const std::string& text) { return saturate(std::strtoll(text.c_str(), nullptr, 10)); }

// What stands between the brackets of a tag: words, quoted texts, and "=" as a word of its own.
class Attributes {
public:
    explicit Attributes(std::string_view tag) {
        bool quoted = false;
        std::size_t begin = 0;
        for (std::size_t at = 0; at <= tag.size(); ++at) {
            const char c = at < tag.size() ? tag[at] : '"';
            if (c != '"' && (quoted || (c != ' ' && c != '=')))
                continue;
            if (at > begin)
                words.push_back(tag.substr(begin, at - begin));
            if (c == '=')
                words.emplace_back("=");
            quoted ^= c == '"';
            begin = at + 1;
        }
    }

    std::optional<std::string> operator[](std::string_view name) const {
        const auto found = std::ranges::find(words, name, lowered);
        if (words.end() - found < 3 || found[1] != "=")
            return {};
        return std::string(found[2]);
    }

private:
    std::vector<std::string_view> words;
};

class Reader {
public:
    Markup read(std::string_view text) {
        constexpr std::size_t longestTag = 1023; // bytes between the brackets
        bool quoted = false;
        std::size_t run = 0; // where the present run of text began
        for (std::size_t at = 0; at < text.size() && !isFull(); ++at) {
            quoted ^= text[at] == '"';
            if (quoted || text[at] != '<')
                continue;
            const std::size_t length = text.substr(at + 1, longestTag + 1).find('>');
            if (length == text.npos)
                continue;
            const std::string_view tag = text.substr(at + 1, length);
            const Handler handler = handlerOf(tag);
            if (!handler)
                continue;
            addText(text.substr(run, at - run));
            (this->*handler)(Attributes(tag));
            at += length + 1;
            run = at + 1;
        }
        if (!isFull())
            addText(text.substr(run));
        markup.openAlign = paragraphs.back();
        return std::move(markup);
    }

private:
    using Handler = void (Reader::*)(const Attributes&);

    static Handler handlerOf(std::string_view tag) {
        static constexpr std::pair<std::string_view, Handler> handlers[] = {
            {"font", &Reader::beginFont}, {"/font", &Reader::endFont},    {"img", &Reader::addImage},
            {"/br", &Reader::breakLine},  {"p", &Reader::beginParagraph}, {"/p", &Reader::endParagraph},
        };
        const std::string name = lowered(tag.substr(0, tag.find(' ')));
        for (const auto& [known, handler] : handlers)
            if (name == known)
                return handler;
        return nullptr;
    }

    bool isFull() const { return markup.elements.size() + fonts.size() > Markup::mostElements; }

    void addText(std::string_view text) {
        if (!text.empty())
            markup.elements.emplace_back(Markup::Text{std::string(text), fonts.back()});
    }

    void beginFont(const Attributes& attributes) {
        Markup::Font font = fonts.back();
        font.color = attributes["color"].value_or(font.color);
        font.face = attributes["face"].value_or(font.face);
        if (const auto size = attributes["size"])
            font.size = numberOf(*size);
        fonts.push_back(std::move(font));
    }

    void endFont(const Attributes&) {
        if (fonts.size() > 1)
            fonts.pop_back();
    }

    void addImage(const Attributes& attributes) {
        const std::string width = attributes["width"].value_or(""), height = attributes["height"].value_or("");
        if (const auto tag = attributes["src"])
            markup.elements.emplace_back(Markup::Image{*tag, numberOf(width), numberOf(height), width.ends_with('%')});
    }

    void breakLine(const Attributes&) { markup.elements.emplace_back(Markup::NewLine{paragraphs.back()}); }

    void beginParagraph(const Attributes& attributes) {
        Align align = paragraphs.back();
        if (const auto given = attributes["align"])
            align = lowered(*given) == "right"    ? Align::end
                    : lowered(*given) == "center" ? Align::middle
                                                  : Align::start;
        paragraphs.push_back(align);
        if (!markup.elements.empty() && std::holds_alternative<Markup::NewLine>(markup.elements.back()))
            markup.elements.pop_back();
        breakLine(attributes);
    }

    void endParagraph(const Attributes& attributes) {
        if (paragraphs.size() > 1)
            paragraphs.pop_back();
        breakLine(attributes);
    }

    Markup markup;
    std::vector<Markup::Font> fonts{Markup::Font()};
    std::vector<Align> paragraphs{Align::start};
};

}

Markup readMarkup(std::string_view markup) {
    std::string text(Wrap::cutUtf8(markup, Markup::mostBytes));
    std::ranges::replace(text, '\n', ' ');
    return Reader().read(text);
}

std::string plainTextOf(std::string_view markup) {
    std::string plain;
    for (const Markup::Element& element : readMarkup(markup).elements)
        if (const auto* run = std::get_if<Markup::Text>(&element))
            plain += run->text;
    return plain;
}
