// Shows markup (markup.h) as lines of labels and pictures, anchored at its middle. It is as wide as it was
// told to be and as high as its lines are. A line breaks between any two characters.
//
// Without a width nothing wraps, and only the first line shows. Pictures that are missing are left out, and
// so is the rest of a text whose next character doesn't fit on an empty line.
//
// Other players write such texts, so its cost is bounded. It ends after Markup::mostBytes of text or
// Markup::mostElements labels, pictures and lines, those that are appended included. It takes no more pictures
// once it has loaded 16 million pixels for them. Of a long text only the labels in sight have textures, and
// those beyond 6 million pixels, or more on a large screen, don't show.
#pragma once

#include "ui/zel_node_common_attr.h"

#include <memory>
#include <string>
#include <string_view>

class ZelRichText : public engine::Node, public ZelNodeCommonAttr {
public:
    ZelRichText(std::string_view markup, float width); // points
    ~ZelRichText() override;

    // They go on where the text ends, which has its new size when it is next drawn. The text is no markup.
    void addRichElementText(std::string_view text, engine::Color color, const std::string& fontName, float fontSize);
    void addRichElementImageWithName(const std::string& name, int width, int height); // as in Markup::Image

    void render(engine::Canvas& canvas) override;

protected:
    void renderContent(engine::Canvas& canvas) override;

private:
    class Typesetter;

    void formatText();

    const std::unique_ptr<Typesetter> typesetter;
    const engine::Ref<engine::Node> container = engine::make<engine::Node>(); // its origin is the upper left corner
    bool formatDirty = false;
};
