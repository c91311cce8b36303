#include "ui/widgets/zel_sprite_node.h"

using engine::Color;

engine::Ref<ZelSpriteNode> ZelSpriteNode::createWithGraySprite(engine::Ref<ZelGraySprite> sprite, float scale) {
    auto node = engine::make<ZelSpriteNode>();
    node->setAnchor(engine::Vec2(0.5f));
    if (!sprite)
        return node;
    sprite->setScale(engine::Vec2(scale));
    sprite->setAnchor(engine::Vec2(0));
    node->add(sprite);
    node->graySprite = std::move(sprite);
    node->fit();
    return node;
}

void ZelSpriteNode::fit() { setSize(graySprite->size() * graySprite->scale()); }

void ZelSpriteNode::setPicture(engine::Frame frame) {
    if (!graySprite)
        return;
    graySprite->setFrame(std::move(frame));
    fit();
}

int ZelSpriteNode::opacity() const { return graySprite ? graySprite->opacity() : 255; }

void ZelSpriteNode::setOpacity(int opacity) {
    if (graySprite)
        graySprite->setOpacity(opacity);
}

Color ZelSpriteNode::color() const { return graySprite ? graySprite->color() : Node::color(); }

void ZelSpriteNode::setColor(Color color) {
    if (graySprite)
        graySprite->setColor(color);
}

void ZelSpriteNode::showState(int state) {
    if (graySprite)
        graySprite->setSpriteState(state);
}

void ZelSpriteNode::setFlipX(bool flip) {
    if (graySprite)
        graySprite->flipX = flip;
}

void ZelSpriteNode::setFlipY(bool flip) {
    if (graySprite)
        graySprite->flipY = flip;
}
