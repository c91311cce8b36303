// A whole picture or a part of a sheet, in points.
//
// A sheet may hold its parts turned by a quarter, clockwise. Then the point (x, y) of the
// upright picture, from its top left, lies in the sheet at (rect.x + rect.height - y, rect.y + x).
#pragma once

#include "engine/base/types.h"
#include "engine/gpu/texture.h"

namespace engine {

struct Frame {
    Ref<Texture> texture{};
    Rect rect{}; // y down; the size is that of the upright picture
    bool turned = false;
    Vec2 offset{0}, untrimmed{0}; // offset between the two middles, y up

    static Frame whole(Ref<Texture> texture);

    Frame part(const Rect& picture) const; // from the upright picture's top left, y down
    Vec2 inSheet(Vec2 upright) const;      // likewise; from the sheet's top left
};

} // namespace engine
