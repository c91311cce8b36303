// Layers that take touches, and the empty container of the city's ground.
#pragma once

#include "engine/pictures/layer.h"
#include "ui/input/zel_touch_manager.h"

#include <optional>

// The layer above everything else in which a picture follows the finger that began the drag: the one that had
// just come when the picture was added, or else the one that had moved last. It tells the interface of the moves
// and of the drop, which comes at once after a tap shorter than a frame. Widgets below get the same touches.
class ZelDragLayer : public ZelTouchable<engine::Layer> {
public:
    static engine::Ref<ZelDragLayer> create() { return engine::make<ZelDragLayer>(); }
    ZelDragLayer();

    bool touchBegan(const engine::Touch& touch) override;
    void touchMoved(const engine::Touch& touch) override;
    void touchEnded(const engine::Touch& touch) override;
    void touchCancelled(const engine::Touch& touch) override { touchEnded(touch); }

protected:
    void insert(engine::Ref<Node> child, int z, int tag) override; // instead of the old picture, below the finger
    void paint(engine::Canvas& canvas) override;

private:
    struct Finger {
        int id;
        engine::Vec2 at;   // in the world
        bool isNew = true; // has come since the last frame
        bool isDown = true;
    };

    void drop(engine::Vec2 at);

    std::vector<Finger> fingers; // that are down, or were since the last frame; the last one came or moved last
    engine::Vec2 lastLeft{0};    // where one has left
    std::optional<int> leader;   // the finger that moves and drops the picture; none: the next one that comes
};

// A coloured rectangle that takes every touch inside it. It lies around its position: the anchor says
// which of its points stands there. Children count from that point too.
class ZelLayerColor : public ZelTouchable<engine::Tinted<engine::Layer>> {
public:
    static engine::Ref<ZelLayerColor> create(engine::Color color, float width, float height);
    ZelLayerColor(engine::Color color, engine::Vec2 size);

    bool touchBegan(const engine::Touch& touch) override;

protected:
    void paint(engine::Canvas& canvas) override;
};

class ZelGround : public engine::Node, public ZelNodeCommonAttr {
public:
    static engine::Ref<ZelGround> create() { return engine::make<ZelGround>(); }
};
