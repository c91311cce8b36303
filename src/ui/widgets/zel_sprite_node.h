// A picture of the toolkit: one gray-capable sprite that fills the node, anchored at its middle.
#pragma once

#include "ui/drawing/zel_gray_sprite.h"

class ZelSpriteNode : public engine::Node, public ZelNodeCommonAttr {
public:
    static engine::Ref<ZelSpriteNode> createWithGraySprite(engine::Ref<ZelGraySprite> sprite, float scale);

    ZelGraySprite* getGraySprite() const { return graySprite.get(); } // null: none
    void setPicture(engine::Frame frame); // in place of the old one; the node takes its size

    int opacity() const override;
    void setOpacity(int opacity) override;
    engine::Color color() const override;
    void setColor(engine::Color color) override;
    void showState(int state) override;
    void setFlipX(bool flip);
    void setFlipY(bool flip);

private:
    void fit();

    engine::Ref<ZelGraySprite> graySprite;
};
