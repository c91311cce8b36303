#include "ui/views/zel_tile_view.h"

#include "engine/gpu/canvas.h"
#include "framework/numbers.h"
#include "ui/drawing/drawn_copies.h"

#include <algorithm>
#include <glm/common.hpp>
#include <glm/ext/matrix_transform.hpp>

using engine::Vec2;

namespace {

// The copies of a child along one axis.
struct Copies {
    float first = 0; // in tiles from the child itself
    int count = 1;
};

Copies copiesOf(float low, float length, float tile, float viewLength) {
    if (tile == 0)
        return {};
    const float first = -std::trunc((low + length) / tile), last = std::floor((viewLength - low) / tile);
    return {first, std::max(0, truncateTo<int>(last - first + 1))};
}

}

ZelTileView::ZelTileView(Vec2 viewSize) : ZelScrollView(viewSize) {
    setTouchEnabled(false);
    setCornerPlaced(false);
    setAnchor(Vec2(0));
}

void ZelTileView::setTileSize(Vec2 size) { tileSize = glm::max(glm::trunc(size), 0.0f); }

void ZelTileView::renderClipped(engine::Canvas& canvas) {
    constexpr int mostCopies = 1 << 16; // of one child: tiles of a point or two must not hang the frame
    for (std::size_t i = 0; i < children().size(); ++i) {
        const engine::Ref<Node> child = children()[i];
        const engine::Rect box = child->bounds();
        const Copies across = copiesOf(box.origin.x, box.size.x, tileSize.x, size().x);
        const Copies down = copiesOf(box.origin.y, box.size.y, tileSize.y, size().y);
        const DrawnCopies copies(i64(across.count) * down.count, mostCopies);
        for (int copy = 0; copy < copies.count; ++copy) {
            const Vec2 tile = Vec2(across.first, down.first) + Vec2(copy / down.count, copy % down.count);
            const engine::View moved(canvas, glm::translate(glm::mat4(1), glm::vec3(tile * tileSize, 0)));
            child->render(canvas);
        }
    }
}
