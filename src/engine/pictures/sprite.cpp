/*
 * Keeps a picture's frame twice, as it was set and as it is shown, and draws the shown one as a
 * quad. All ways of setting a picture meet in `show`, which works out the texture corners and the
 * node's size; `corners` joins these with flips and tint when drawing.
 */
#include "engine/pictures/sprite.h"

#include "engine/gpu/texture_cache.h"
#include "engine/pictures/frame_cache.h"

namespace engine {

Sprite::Sprite() { Node::setAnchor(Vec2(0.5f)); }

bool Sprite::setFile(std::string_view name) {
    const Ref<Texture> texture = TextureCache::get().load(name);
    if (texture)
        setTexture(texture);
    return bool(texture);
}

bool Sprite::setFrame(std::string_view name) {
    std::optional<Frame> frame = FrameCache::get().find(name);
    if (frame)
        setFrame(std::move(*frame));
    return frame.has_value();
}

void Sprite::setFrame(Frame frame) {
    complete = frame;
    show(std::move(frame));
}

void Sprite::setTexture(Ref<Texture> texture) {
    if (texture)
        setFrame(Frame::whole(std::move(texture)));
    else
        complete.texture = shown.texture = nullptr;
}

// Cut from the complete frame, so parts don't add up: each call starts from the whole picture
// again.
void Sprite::setPart(const Rect& picture) { show(complete.part(picture)); }

void Sprite::show(Frame frame) {
    shown = std::move(frame);
    const Vec2 size = shown.rect.size, sheet = shown.texture ? shown.texture->size() : Vec2(1);
    // Bit 0 of the index means right, bit 1 means up; the picture's own y runs downwards, hence
    // the 1 minus.
    for (int i = 0; i < 4; ++i)
        inSheet[i] = shown.inSheet(size * Vec2(i & 1, 1 - (i >> 1))) / sheet;
    Node::setSize(shown.untrimmed);
}

std::array<Vertex, 4> Sprite::corners() const {
    const Vec2 size = shown.rect.size;
    // The trimmed picture sits off the middle, so a flip must mirror its offset too.
    const Vec2 offset = shown.offset * Vec2(flipX ? -1 : 1, flipY ? -1 : 1);
    const Vec2 lowerLeft = (shown.untrimmed - size) * 0.5f + offset;
    const Vec2 upperRight = lowerLeft + size;
    // Flips swap texture corners, not positions: with flipX the lower left, 0, takes corner 0 ^ 1,
    // the lower right.
    const int mirrored = (flipX ? 1 : 0) + (flipY ? 2 : 0);
    return {Vertex{lowerLeft, inSheet[mirrored], tint},
            {{upperRight.x, lowerLeft.y}, inSheet[1 ^ mirrored], tint},
            {{lowerLeft.x, upperRight.y}, inSheet[2 ^ mirrored], tint},
            {upperRight, inSheet[3 ^ mirrored], tint}};
}

void Sprite::paint(Canvas& canvas) {
    if (shown.texture)
        canvas.quad(corners(), {shown.texture, blend, program, uniforms});
}

} // namespace engine
