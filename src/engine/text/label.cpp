#include "engine/text/label.h"

#include "engine/files/image.h"
#include "engine/gpu/texture.h"

namespace engine {

Label::Label(std::string text, TextStyle style) : string(std::move(text)), look(std::move(style)) { changed(); }

void Label::setText(std::string_view text) {
    if (text == string)
        return;
    string = text;
    changed();
}

void Label::setStyle(TextStyle style) {
    if (style == look)
        return;
    look = std::move(style);
    changed();
}

void Label::changed() {
    dropPicture();
    Node::setSize(Fonts::get().measure(string, look));
}

void Label::makePicture() {
    if (hasPicture() || string.empty() || Node::size().x <= 0)
        return;
    const auto draw = [text = string, style = look] { return Fonts::get().draw(text, style); };
    setTexture(make<Texture>(draw(), draw));
}

void Label::dropPicture() { setTexture(nullptr); }

void Label::paint(Canvas& canvas) {
    if (!hasPicture() && canvas.sees({Vec2(0), Node::size()}))
        makePicture();
    Sprite::paint(canvas);
}

} // namespace engine
