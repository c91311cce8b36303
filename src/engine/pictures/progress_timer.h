// A share of a sprite: what a clock's hand has swept over, or a bar. Colour and opacity are
// those of the sprite.
#pragma once

#include "engine/pictures/sprite.h"

namespace engine {

class ProgressTimer : public Node {
public:
    enum class Type {
        radial, // swept clockwise from the top, about the midpoint
        bar     // grows from the midpoint, which is pushed back inside where it must
    };

    explicit ProgressTimer(Ref<Sprite> sprite);

    Sprite& sprite() const { return *picture; }
    int opacity() const override { return picture->opacity(); }
    void setOpacity(int opacity) override { picture->setOpacity(opacity); }
    Color color() const override { return picture->color(); }
    void setColor(Color color) override { picture->setColor(color); }

    Type type = Type::radial;
    float percentage = 0;
    Vec2 midpoint{0.5f}, barChangeRate{1}; // shares of the picture, from its lower left
    bool reversed = false;                 // the hand sweeps the other way

protected:
    void paint(Canvas& canvas) override;

private:
    Ref<Sprite> picture;
};

} // namespace engine
