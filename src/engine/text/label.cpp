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
    Node::setSize(isRestless ? Fonts::get().compose(string, look, outline, lettering)
                             : Fonts::get().measure(string, look));
}

void Label::makePicture() {
    if (hasPicture() || string.empty() || Node::size().x <= 0)
        return;
    const auto draw = [text = string, style = look] { return Fonts::get().draw(text, style); };
    setTexture(make<Texture>(draw(), draw));
}

void Label::dropPicture() { setTexture(nullptr); }

void Label::setOutline(const Outline& newOutline, Color color) {
    outlineColor = color;
    if (newOutline == outline)
        return;
    outline = newOutline;
    if (isRestless)
        changed();
}

bool Label::hasLettering() {
    const bool shinesThrough = outline.shows() && tint.a < 255; // it would be darker where two letters meet
    if (hasPicture() || program || flipX || flipY || shinesThrough)
        return false;
    if (const LetterSheet* sheet = lettering.sheet.get(); sheet && sheet->lost())
        Fonts::get().compose(string, look, outline, lettering);
    return lettering.sheet.get();
}

void Label::paint(Canvas& canvas) {
    if (!hasPicture() && canvas.sees({Vec2(0), Node::size()})) {
        if (hasLettering()) {
            paintPieces(canvas, lettering.outline, {outlineColor.r, outlineColor.g, outlineColor.b, tint.a}, {});
            return paintPieces(canvas, lettering.letters, tint, blend);
        }
        makePicture();
    }
    Sprite::paint(canvas);
}

void Label::paintPieces(Canvas& canvas, const std::vector<Lettering::Piece>& pieces, Color color, Blend blend) {
    const Paint paint{Ref<Texture>(lettering.sheet.get()), blend};
    for (const Lettering::Piece& piece : pieces) {
        std::array<Vertex, 4> corners;
        for (int i = 0; i < 4; ++i) {
            const Vec2 corner(i & 1, i >> 1);
            corners[i] = {piece.place.origin + piece.place.size * corner,
                          piece.inSheet.origin + piece.inSheet.size * Vec2(corner.x, 1 - corner.y), color};
        }
        canvas.quad(corners, paint);
    }
}

} // namespace engine
