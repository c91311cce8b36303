// Shows its children as one picture, with an opacity and a colour in common. A mask lets them through
// only where it is opaque, and nothing beyond its rectangle.
#pragma once

#include "engine/pictures/tinted.h"
#include "ui/widgets/zel_sprite_node.h"

class ZelRenderSprite : public engine::Tinted<engine::Node>, public ZelNodeCommonAttr {
public:
    static engine::Ref<ZelRenderSprite> create(engine::Ref<ZelSpriteNode> mask = nullptr);
    ZelRenderSprite();

    void setMaskSprite(engine::Ref<ZelSpriteNode> mask); // null: none; the old one goes, its name included
    ZelSpriteNode* getMaskSprite() const;
    bool masksAway(engine::Vec2 world) const override; // only what lies beyond the rectangle

protected:
    void renderContent(engine::Canvas& canvas) override;

private:
    engine::Ref<engine::Node> contentNode, maskNode;
};
