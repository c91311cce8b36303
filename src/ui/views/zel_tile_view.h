// A view that fills itself with copies of its children, a tile's size apart. It doesn't scroll.
#pragma once

#include "ui/views/zel_scroll_view.h"

class ZelTileView : public ZelScrollView {
public:
    explicit ZelTileView(Vec2 viewSize);

    void setTileSize(Vec2 size); // whole points; along a side of 0, as at first, nothing repeats

protected:
    void renderClipped(engine::Canvas& canvas) override;

private:
    Vec2 tileSize{0};
};
