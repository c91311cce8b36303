#include "ui/widgets/zel_rich_text.h"

#include "framework/numbers.h"
#include "ui/drawing/ui_pictures.h"
#include "ui/widgets/markup.h"
#include "ui/widgets/zel_label_ttf.h"
#include "ui/widgets/zel_sprite_node.h"

#include <algorithm>
#include <charconv>
#include <cmath>

using engine::Align;
using engine::Node;
using engine::Ref;
using engine::TextStyle;
using engine::Vec2;

namespace {

engine::Color colorOf(const std::string& text) {
    if (const auto named = findUIColor(text))
        return {named->r, named->g, named->b};
    if (text.size() != 6)
        return {};
    const auto channel = [&](int at) {
        u8 value = 0;
        const char* end = text.data() + at + 2;
        return std::from_chars(end - 2, end, value, 16).ptr == end ? value : u8(255);
    };
    return {channel(0), channel(2), channel(4)};
}

Ref<Node> makePicture(const Markup::Image& image, float textWidth) {
    const Ref<Node> picture = createTempSpriteNode(image.tag);
    if (!picture || !(picture->size().x > 0 && picture->size().y > 0))
        return {};
    const float width = image.widthInPercent ? textWidth * float(image.width) / 100 : float(image.width);
    const Vec2 scale = Vec2(width, image.height) / picture->size();
    if (scale.x > 0 || scale.y > 0)
        picture->setScale({scale.x > 0 ? scale.x : scale.y, scale.y > 0 ? scale.y : scale.x});
    return picture;
}

// A text that is used up from its front, character by character.
class Characters {
public:
    explicit Characters(std::string_view text) : text(text) {
        for (std::size_t at = 0; at < text.size(); ++at)
            if (at == 0 || (u8(text[at]) & 0xC0) != 0x80)
                starts.push_back(at);
        starts.push_back(text.size());
    }

    std::size_t left() const { return starts.size() - 1 - used; }
    std::string_view front(std::size_t count) const {
        return text.substr(starts[used], starts[used + count] - starts[used]);
    }
    void drop(std::size_t count) { used += count; }

    // How many fit. Each measure gives the next guess, so that a few short ones are enough.
    std::size_t fitting(const TextStyle& style, float room) const {
        if (room <= 0)
            return 0;
        std::size_t fits = 0, tooMany = left() + 1;
        double guess = room / style.size + 1;
        while (fits + 1 < tooMany) {
            const std::size_t probe = std::clamp(truncateTo<std::size_t>(guess), fits + 1, tooMany - 1);
            const float width = engine::Fonts::get().measure(front(probe), style).x;
            if (width == room)
                return probe;
            (width > room ? tooMany : fits) = probe;
            guess = width > 0 ? double(probe) * room / width : double(probe) * 2;
            if (width < room)
                guess = std::ceil(guess);
        }
        return fits;
    }

private:
    std::string_view text;
    std::vector<std::size_t> starts;
    std::size_t used = 0;
};

struct Line {
    Align align = Align::start;
    std::vector<Ref<Node>> parts{};
    Vec2 size{0};
    float largestFont = 0;
};

// Sorts the elements into lines.
class Typesetter {
public:
    Typesetter(const Markup& markup, float width) : width(width), wrappedAlign(markup.openAlign) {
        for (const Markup::Element& element : markup.elements) {
            if (!wraps() && std::holds_alternative<Markup::NewLine>(element))
                break;
            std::visit([this](const auto& each) { set(each); }, element);
        }
    }

    std::vector<Line> lines{Line()};

private:
    bool wraps() const { return width > 0; }
    float room() const { return width - lines.back().size.x; }

    void set(const Markup::NewLine& newLine) { lines.push_back({newLine.align}); }

    void set(const Markup::Image& image) {
        const Ref<Node> picture = makePicture(image, width);
        if (!picture)
            return;
        if (wraps() && picture->size().x * picture->scale().x > room())
            lines.push_back({wrappedAlign});
        append(picture);
    }

    void set(const Markup::Text& run) {
        constexpr int largestFont = 1000; // beyond it only the outline's texture would grow
        if (run.font.size <= 0)
            return;
        const TextStyle style{getFontNameByStyle(run.font.face, run.font.face),
                              float(std::min(run.font.size, largestFont))};
        const engine::Color color = colorOf(run.font.color);
        for (Characters rest(run.text);;) {
            if (const std::size_t count = wraps() ? rest.fitting(style, room()) : rest.left()) {
                const auto label = engine::make<ZelLabelTTF>(std::string(rest.front(count)), style);
                label->setColor(color);
                setStrokeAsDefault(*label);
                append(label);
                lines.back().largestFont = std::max(lines.back().largestFont, style.size);
                rest.drop(count);
            }
            if (rest.left() == 0)
                return;
            const bool hopeless = room() >= width;
            lines.push_back({wrappedAlign});
            if (hopeless)
                return;
        }
    }

    void append(const Ref<Node>& part) {
        Line& line = lines.back();
        const Vec2 size = part->size() * part->scale();
        part->setAnchor(Vec2(0));
        part->setPosition({line.size.x, 0});
        line.parts.push_back(part);
        line.size = {line.size.x + size.x, std::max(line.size.y, size.y)};
    }

    const float width;
    const Align wrappedAlign;
};

}

ZelRichText::ZelRichText(std::string_view markup, float width) {
    const std::vector<Line> lines = Typesetter(readMarkup(markup), width).lines;
    if (width <= 0)
        width = lines.front().size.x;

    const auto container = engine::make<Node>(); // its origin is the upper left corner
    float height = 0, gap = 0;
    for (const Line& line : lines) {
        height += gap + line.size.y;
        gap = line.largestFont / 2;
        const float indent = (width - line.size.x) * float(line.align) / 2;
        for (const Ref<Node>& part : line.parts) {
            part->setPosition({indent + part->position().x, -height});
            container->add(part);
        }
    }
    container->setPosition({0, height});
    add(container);
    setAnchor(Vec2(0.5f));
    setSize({width, height});
}
