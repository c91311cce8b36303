// A character as a widget: it scales and places a Live2DNode, and lets its face follow a finger that
// moves anywhere on the screen. Widgets below get the same touches.
#pragma once

#include "anim/live2d/l2d_target_point.h"
#include "ui/figures/live2d_node.h"
#include "ui/input/zel_touch_manager.h"

class Live2DSprite : public ZelTouchable<engine::Node> {
public:
    static engine::Ref<Live2DSprite> create(const std::string& folder, const std::string& settingFile); // or null
    explicit Live2DSprite(engine::Ref<Live2DNode> node);

    // Of the first motion of a group in the settings folder + modelName + ".json"; 0: there is none.
    static int getMotionDurationWithModelFile(const std::string& folder, const std::string& modelName,
                                              const std::string& group);

    Live2DNode& getLive2DNode() { return *node; }
    L2DModule& getL2DModule() { return node->getL2DModule(); }

    void startMotion(const std::string& group, const MotionRequest& request);

    // What a scale of 1 means from now on, and where the anchor of the canvas stands, in its own units.
    void setOriginalParam(float scale, engine::Vec2 offset);
    engine::Vec2 scale() const override { return ownScale; }
    void setScale(engine::Vec2 scale) override;
    void setAnchor(engine::Vec2 shareOfSize) override;

    void enableFaceDrag(bool on);
    // The face looks straight ahead when the finger is at the origin, a point of this widget, and no longer
    // when it is in the middle of the window. At a scale of 1, half a canvas away turns it fully.
    void openUseLocalSpace(engine::Vec2 scale, engine::Vec2 origin) { localSpace = LocalSpace{scale, origin}; }
    void closeUseLocalSpace() { localSpace.reset(); }

    bool touchBegan(const engine::Touch&) override { return faceDrag; }
    void touchMoved(const engine::Touch& touch) override;
    void touchEnded(const engine::Touch&) override { targetPoint.set({0, 0}); }
    void touchCancelled(const engine::Touch& touch) override { touchEnded(touch); }

protected:
    void renderContent(engine::Canvas& canvas) override;

private:
    struct LocalSpace {
        engine::Vec2 scale, origin;
    };

    engine::Ref<Live2DNode> node;
    float baseScale = 1;
    engine::Vec2 ownScale{1};
    bool faceDrag = false;
    std::optional<LocalSpace> localSpace;
    L2DTargetPoint targetPoint;
};
