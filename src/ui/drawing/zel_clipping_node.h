// Shows its children only where its stencil would draw, or only where it wouldn't. Without a stencil it
// shows nothing, or everything. It is there for layers written in C++: the game itself makes none.
#pragma once

#include "ui/zel_node_common_attr.h"

class ZelClippingNode : public engine::Node, public ZelNodeCommonAttr {
public:
    static engine::Ref<ZelClippingNode> create(engine::Ref<engine::Node> stencil = nullptr);
    ~ZelClippingNode() override;

    engine::Node* getStencil() const { return stencil.get(); }
    void setStencil(engine::Ref<engine::Node> node);
    void setChildToStencil(engine::Node& child); // nothing when it is no child
    float getAlphaThreshold() const { return alphaThreshold; }
    void setAlphaThreshold(float threshold) { alphaThreshold = threshold; } // below 1: only what is less transparent
    bool isInverted() const { return inverted; }
    void setInverted(bool on) { inverted = on; }

protected:
    void entered() override;
    void leaving() override;
    void renderContent(engine::Canvas& canvas) override;

private:
    engine::Ref<engine::Node> stencil;
    float alphaThreshold = 1;
    bool inverted = false;
};
