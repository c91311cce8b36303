// Gives a kind of node a colour and an opacity of its own. They don't reach its children.
#pragma once

#include "engine/scene/node.h"

#include <algorithm>

namespace engine {

template<class Base> class Tinted : public Base {
public:
    using Base::Base;

    int opacity() const override { return tint.a; }
    void setOpacity(int opacity) override { tint.a = std::uint8_t(std::clamp(opacity, 0, 255)); }
    Color color() const override { return {tint.r, tint.g, tint.b}; }
    void setColor(Color color) override { tint = {color.r, color.g, color.b, tint.a}; } // its alpha doesn't count

protected:
    Color tint; // the alpha is the opacity
};

} // namespace engine
