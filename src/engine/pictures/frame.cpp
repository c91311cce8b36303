/*
 * Makes frames from whole textures or from parts of other frames, and maps points of the upright
 * picture into the sheet.
 */
#include "engine/pictures/frame.h"

namespace engine {

Frame Frame::whole(Ref<Texture> texture) {
    const Vec2 size = texture ? texture->size() : Vec2(0);
    return {.texture = std::move(texture), .rect = {{0, 0}, size}, .untrimmed = size};
}

Frame Frame::part(const Rect& picture) const {
    const auto [corner, size] = picture;
    // In a turned sheet the picture's lower left corner becomes the area's top left. With the rect
    // at (10, 20) and 30 by 50 in size, a part at (5, 5) of 10 by 20 starts from (5, 25), which
    // lies at (35, 25).
    const Vec2 origin = inSheet(turned ? Vec2(corner.x, corner.y + size.y) : corner);
    return {.texture = texture, .rect = {origin, size}, .turned = turned, .untrimmed = size};
}

Vec2 Frame::inSheet(Vec2 upright) const {
    return rect.origin + (turned ? Vec2(rect.size.y - upright.y, upright.x) : upright);
}

} // namespace engine
