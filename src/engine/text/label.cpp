#include "engine/text/label.h"

#include "engine/files/image.h"
#include "engine/gpu/texture.h"

namespace engine {

Label::Label(std::string text, TextStyle style) : string(std::move(text)), look(std::move(style)) { changed(); }

void Label::setText(std::string_view text) {
    if (text == string)
        return;
    string = text;
    isRestless = isRestless || hasPicture();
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
    isComposed = false;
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
    if (!hasPicture() && canvas.sees({Vec2(0), Node::size()}) && !paintLetters(canvas))
        makePicture();
    Sprite::paint(canvas);
}

bool Label::paintLetters(Canvas& canvas) {
    if (!isRestless || program || flipX || flipY)
        return false;
    if (!std::exchange(isComposed, true))
        Fonts::get().compose(string, look, lettering);
    const Ref<LetterSheet> sheet(lettering.sheet.get());
    if (!sheet || sheet->lost())
        return false;
    const Paint paint{sheet, blend};
    for (const Lettering::Piece& piece : lettering.pieces) {
        std::array<Vertex, 4> corners;
        for (int i = 0; i < 4; ++i) {
            const Vec2 corner(i & 1, i >> 1);
            corners[i] = {piece.place.origin + piece.place.size * corner,
                          piece.inSheet.origin + piece.inSheet.size * Vec2(corner.x, 1 - corner.y), tint};
        }
        canvas.quad(corners, paint);
    }
    return true;
}

} // namespace engine
