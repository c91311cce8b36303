#include "ui/widgets/zel_rich_text.h"

#include "engine/base/screen.h"
#include "engine/gpu/texture_cache.h"
#include "framework/files.h"
#include "framework/numbers.h"
#include "framework/text/text.h"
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

constexpr std::size_t mostLoaded = 4 * 2048 * 2048; // pixels of pictures; four whole sheets don't end them
constexpr float mostInSight = 6.1e6f;               // pixels of the labels' textures; at least the largest label
constexpr float upkeepOfLabel = 16'000;             // as pixels: what a GPU takes for the smallest ones

// A face may come from another player.
std::string fontOf(const std::string& face) {
    if (const auto font = findFontByStyle(face, IfMissing::fine))
        return *font;
    const auto inner = Kelm::innerPath(face);
    if (!inner || face.starts_with('/') || face.find(':') != face.npos) // "package:" passes the search paths by
        return "";
    return engine::Fonts::findFile(*inner);
}

engine::Color colorOf(const std::string& text) {
    if (const auto named = findUIColor(text, IfMissing::fine))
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
        for (int round = 0; fits + 1 < tooMany; ++round) {
            if (round > 4) // characters without width mislead the guesses
                guess = double(std::min(2 * fits, (fits + tooMany) / 2));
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

}

// Sorts the elements into lines, one after the other.
class ZelRichText::Typesetter {
public:
    Typesetter(const Markup& markup, float width) : width(width), wrappedAlign(markup.openAlign) {
        for (const Markup::Element& element : markup.elements)
            std::visit([this](const auto& each) { set(each); }, element);
    }

    void set(const Markup::Image& image) {
        if (placesLeft == 0 || pixelsLoaded > mostLoaded)
            return;
        const std::size_t before = engine::TextureCache::get().pixelsLoaded();
        const Ref<Node> picture = makePicture(image, width);
        pixelsLoaded += engine::TextureCache::get().pixelsLoaded() - before;
        if (!picture)
            return;
        constexpr float rounding = 0.01f; // of the scale: two halves fill a line
        if (wraps() && picture->size().x * picture->scale().x > room() + rounding)
            set(Markup::NewLine{wrappedAlign});
        append(picture);
    }

    void set(std::string_view text, engine::Color color, const std::string& font, float size) {
        constexpr float largestFont = 1000; // beyond it only the outline's texture would grow
        if (!(size > 0))
            return;
        const TextStyle style{font, std::min(size, largestFont)};
        Characters rest(Wrap::cutUtf8(text, bytesLeft));
        bytesLeft -= std::min(text.size(), bytesLeft);
        while (placesLeft > 0) {
            if (const std::size_t count = wraps() ? rest.fitting(style, room()) : rest.left()) {
                const auto label = engine::make<ZelLabelTTF>(std::string(rest.front(count)), style);
                label->setColor(color);
                setStrokeAsDefault(*label);
                append(label);
                labels.push_back(label);
                lines.back().largestFont = std::max(lines.back().largestFont, style.size);
                rest.drop(count);
            }
            if (rest.left() == 0)
                return;
            const bool hopeless = room() >= width;
            set(Markup::NewLine{wrappedAlign});
            if (hopeless)
                return;
        }
    }

    float widthOfText() const { return wraps() ? width : lines.front().size.x; }

    std::vector<Line> lines{Line()};
    std::vector<Ref<ZelLabelTTF>> labels; // among their parts

private:
    bool wraps() const { return width > 0; }
    float room() const { return width - lines.back().size.x; }

    void set(const Markup::Text& run) {
        if (placesLeft > 0)
            set(run.text, colorOf(run.font.color), fontOf(run.font.face), float(run.font.size));
    }

    void set(const Markup::NewLine& newLine) {
        if (!wraps())
            placesLeft = 0;
        if (takePlace())
            lines.push_back({newLine.align});
    }

    void append(const Ref<Node>& part) {
        if (!takePlace())
            return;
        Line& line = lines.back();
        const Vec2 size = part->size() * part->scale();
        part->setAnchor(Vec2(0));
        line.parts.push_back(part);
        line.size = {line.size.x + size.x, std::max(line.size.y, size.y)};
    }

    bool takePlace() { return placesLeft > 0 && placesLeft--; }

    const float width;
    const Align wrappedAlign;
    std::size_t bytesLeft = Markup::mostBytes, placesLeft = Markup::mostElements, pixelsLoaded = 0;
};

ZelRichText::ZelRichText(std::string_view markup, float width)
    : typesetter(std::make_unique<Typesetter>(readMarkup(markup), width)) {
    add(container);
    setAnchor(Vec2(0.5f));
    formatText();
}

ZelRichText::~ZelRichText() = default;

void ZelRichText::addRichElementText(std::string_view text, engine::Color color, const std::string& fontName,
                                     float fontSize) {
    typesetter->set(text, {color.r, color.g, color.b}, fontName, fontSize);
    formatDirty = true;
}

void ZelRichText::addRichElementImageWithName(const std::string& name, int width, int height) {
    typesetter->set(Markup::Image{name, width, height});
    formatDirty = true;
}

void ZelRichText::formatText() {
    const float width = typesetter->widthOfText();
    float height = 0, gap = 0;
    for (const Line& line : typesetter->lines) {
        height += gap + line.size.y;
        gap = line.largestFont / 2;
        float x = (width - line.size.x) * float(line.align) / 2;
        for (const Ref<Node>& part : line.parts) {
            part->setPosition({x, -height});
            x += part->size().x * part->scale().x;
            if (!part->parent())
                container->add(part);
        }
    }
    container->setPosition({0, height});
    setSize({width, height});
    formatDirty = false;
}

void ZelRichText::render(engine::Canvas& canvas) {
    if (visible() && formatDirty)
        formatText();
    Node::render(canvas);
}

// All labels that don't show let go of their textures before any other makes its own.
void ZelRichText::renderContent(engine::Canvas& canvas) {
    const auto costOf = [](const ZelLabelTTF& label) { return label.pixelsInSight() + upkeepOfLabel; };
    const Vec2 frame = engine::Screen::get().frameSize; // full of outlined text it takes up to twice its pixels
    float pixelsLeft = std::max(mostInSight, 2 * frame.x * frame.y), all = 0;
    for (const Ref<ZelLabelTTF>& label : typesetter->labels)
        all += costOf(*label);
    const bool isShort = all <= pixelsLeft;
    for (const Ref<ZelLabelTTF>& label : typesetter->labels) {
        const float edge = label->style().size; // room for any outline
        const engine::Rect place{container->position() + label->position() - edge, label->size() + 2 * edge};
        label->setVisible(isShort || (canvas.sees(place) && costOf(*label) <= pixelsLeft));
        if (label->visible()) {
            pixelsLeft -= costOf(*label);
        } else {
            label->distoryTexture();
            label->distoryStrokeTexture();
        }
    }
    Node::renderContent(canvas);
}
