// A window on a larger container, which a finger drags and flings, and which two fingers or the wheel
// zoom. Where there is nothing to zoom a second finger does nothing. What is added to the view goes into
// the container. The view's size is that of the window.
//
// The offset is the container's position. It rests between the view's size minus the container's and 0.
// A container smaller than the view may rest anywhere inside it, and goes back there after each drag.
#pragma once

#include "engine/pictures/layer.h"
#include "ui/input/keypad_adapter.h"
#include "ui/input/zel_touch_manager.h"

namespace engine {
class Sprite;
}

class ZelScrollView : public ZelTouchable<engine::Layer>, KeypadListener {
public:
    using Vec2 = engine::Vec2;
    enum Direction : int { horizontal = 0, vertical = 1, both = 2 };

    // The picture is stretched over the content, which is at least as large as the view.
    static engine::Ref<ZelScrollView> create(Vec2 viewSize, const engine::Sprite& background, Vec2 contentSize);
    explicit ZelScrollView(Vec2 viewSize, engine::Ref<Node> container = nullptr); // null: empty, of its size

    const Node& getContainer() const { return *container; } // only the view moves and sizes it
    virtual void setContainerContentSize(Vec2 size);
    void setDirection(int to) { direction = to; } // as Direction; any other number means both
    void setClippingToBounds(bool on) { clipping = on; }
    Vec2 getClipSize() const override { return size(); }

    Vec2 getContentOffset() const { return container->position(); }
    Vec2 restingOffset() const; // that one, or where it returns to from past an edge
    Vec2 minContainerOffset() const;
    Vec2 clamped(Vec2 offset) const;                  // the nearest one at which it may rest
    virtual void setContentOffset(Vec2 offset);       // wherever it says; all but the eased movements end here
    virtual void placeAt(Vec2 offset);                // as somebody says, and not a finger: ends a glide or return
    void setContentOffsetDirectly(Vec2 offset);       // clamped
    void moveContentPos(Vec2 delta);                  // along the direction, and not clamped
    void centerContainerOnPos(Vec2 pointOfContainer); // likewise
    void showZone(int zone);                          // 1 left, 2 right, 3 top, 4 bottom, 5 middle

    // The limits are 1 at first.
    void setMinScale(float scale) { minScale = scale; }
    void setMaxScale(float scale) { maxScale = scale; }
    float getZoomScale() const { return container->scale().x; }
    void setZoomScale(float scale); // about the middle of a pinch, or else of the view

    void registerWithTouchDispatcher() override;
    bool touchBegan(const engine::Touch& touch) override;
    void touchMoved(const engine::Touch& touch) override;
    void touchEnded(const engine::Touch& touch) override { lift(touch, false); }
    void touchCancelled(const engine::Touch& touch) override { lift(touch, true); }

protected:
    struct Release {
        Vec2 velocity{0}; // points for each move of the finger; 0 when it was slow
        bool moved = false, cancelled = false;
    };
    virtual void caught() {}                       // by the first finger
    virtual void released(const Release& release); // the last finger is gone: glides on, or returns into bounds

    void makeRigid() { resistance = 0; }         // neither a finger nor a glide takes it past its edges
    void moveContainer(engine::Action movement); // instead of its present movement
    void stopContainer();

    void renderContent(engine::Canvas& canvas) final;
    virtual void renderClipped(engine::Canvas& canvas) { Node::renderContent(canvas); }

private:
    struct Finger {
        int id;
        Vec2 at; // in the view
    };

    int onKeypadSignal(KeyType key) override;
    Vec2 alongDirection(Vec2 way) const;
    bool holds(Vec2 pointOfView) const;
    float pinchLength() const;            // in the container
    Vec2 restingPlace(Vec2 offset) const; // where a finger that lets go of it there makes it return to
    void takeInHand();
    void dragTo(Vec2 point);
    void setOffsetByHand(Vec2 offset);
    void lift(const engine::Touch& touch, bool cancelled);
    void deaccelerateScrolling(float seconds);
    void easeIntoBounds(float seconds, float rate);

    engine::Ref<Node> container;
    int direction = both;
    bool clipping = true;
    float minScale = 1, maxScale = 1;
    float resistance = 0.25f; // the share of a drag that counts past the edges

    std::vector<Finger> fingers; // at most two
    bool followsFinger = false;  // the touch has had only one finger so far: it is no pinch
    bool leftDeadZone = false;   // the finger has gone too far for a tap
    bool placedByHand = false;   // fingers have put the container where it is: past an edge it has to return
    Vec2 placedBefore{0};        // where it was until then
    Vec2 touchPoint{0};          // where the drag was last, or the middle of the pinch
    float touchLength = 0;       // of the pinch at its start; 0: none
    Vec2 velocity{0};            // smoothed
    float rest = 0;              // seconds since the finger last moved
    Vec2 speed{0}, brake{0};     // of the glide: points per second, and what it loses in a second
};
