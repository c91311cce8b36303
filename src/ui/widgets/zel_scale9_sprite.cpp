#include "ui/widgets/zel_scale9_sprite.h"

#include "engine/gpu/texture_cache.h"
#include "engine/pictures/frame_cache.h"

#include <algorithm>

using engine::Vec2;

engine::Ref<ZelScale9Sprite> ZelScale9Sprite::create(const std::string& file) {
    const auto texture = engine::TextureCache::get().load(file);
    if (!texture)
        return nullptr;
    auto sprite = create();
    sprite->setSpriteFrame(engine::Frame::whole(texture));
    return sprite;
}

engine::Ref<ZelScale9Sprite> ZelScale9Sprite::createWithSpriteFrame(const std::string& frameName) {
    auto sprite = create();
    if (auto frame = engine::FrameCache::get().find(frameName))
        sprite->setSpriteFrame(std::move(*frame));
    return sprite;
}

void ZelScale9Sprite::setSpriteFrame(engine::Frame newFrame, const engine::Rect& capInsets) {
    frame = std::move(newFrame);
    Vec2& picture = frame.rect.size;
    for (float* length : {&picture.x, &picture.y})
        if (*length == 0)
            *length = 1;
    middle = capInsets == engine::Rect{} ? engine::Rect{Vec2(0), picture} : capInsets;
    setSize(picture);
    look = {};
}

void ZelScale9Sprite::paint(engine::Canvas& canvas) {
    if (!frame.texture)
        return;
    const Vec2 picture = frame.rect.size, sheet = frame.texture->size();
    const bool whole = middle == engine::Rect{Vec2(0), picture};
    const Vec2 shown = whole ? picture : size();

    // Where each axis is cut: in the picture from its top left, in the node from its upper left corner.
    const Vec2 from[] = {Vec2(0), middle.origin, middle.origin + middle.size, picture};
    const Vec2 to[] = {Vec2(0), middle.origin, glm::max(middle.origin, shown - (picture - from[2])), shown};
    std::array<engine::Vertex, 16> grid;
    for (int i = 0; i < 16; ++i) {
        const int column = i % 4, row = i / 4;
        grid[i] = {{to[column].x, shown.y - to[row].y}, frame.inSheet({from[column].x, from[row].y}) / sheet, tint};
    }

    static constexpr auto triangles = [] {
        std::array<std::uint16_t, 9 * 6> indices{};
        for (int piece = 0; piece < 9; ++piece)
            for (int i = 0; i < 6; ++i)
                indices[piece * 6 + i] = piece / 3 * 4 + piece % 3 + std::array{0, 1, 4, 4, 1, 5}[i];
        return indices;
    }();
    canvas.mesh(grid, triangles, {frame.texture, {}, look.program, look.uniforms});
}
