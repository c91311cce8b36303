// Nodes as large as the window, placed by their corner.
#pragma once

#include "engine/pictures/tinted.h"

namespace engine {

class Layer : public Node {
public:
    Layer();
};

class ColorLayer : public Tinted<Layer> {
public:
    ColorLayer(Color color, Vec2 size); // alpha becomes the opacity

protected:
    void paint(Canvas& canvas) override;
};

} // namespace engine
