#include "ui/drawing/zel_render_sprite.h"

#include "ui/drawing/zel_render_manager.h"
#include "ui/zel_widget_listener.h"

#include <glm/common.hpp>

using engine::Vec2;

engine::Ref<ZelRenderSprite> ZelRenderSprite::create(engine::Ref<ZelSpriteNode> mask) {
    auto sprite = engine::make<ZelRenderSprite>();
    sprite->setMaskSprite(std::move(mask));
    return sprite;
}

ZelRenderSprite::ZelRenderSprite() : contentNode(engine::make<Node>()), maskNode(engine::make<Node>()) {
    setAnchor(Vec2(0.5f));
    addOwn(maskNode, 0);
    addOwn(contentNode, 0);
    setContent(contentNode.get());
}

void ZelRenderSprite::setMaskSprite(engine::Ref<ZelSpriteNode> mask) {
    if (ZelSpriteNode* old = getMaskSprite(); old && old != mask.get())
        ZelWidgetListener::get().delNode(old, false);
    maskNode->clear();
    if (!mask)
        return;
    if (mask->getGraySprite())
        mask->getGraySprite()->blend = {engine::Factor::zero, engine::Factor::srcAlpha};
    maskNode->add(mask);
}

ZelSpriteNode* ZelRenderSprite::getMaskSprite() const {
    const auto masks = maskNode->children();
    return masks.empty() ? nullptr : static_cast<ZelSpriteNode*>(masks.front().get());
}

static const ZelGraySprite* pictureOf(const ZelSpriteNode* mask) { return mask ? mask->getGraySprite() : nullptr; }

bool ZelRenderSprite::masksAway(Vec2 world) const {
    const ZelGraySprite* mask = pictureOf(getMaskSprite());
    const Vec2 point = mask ? mask->toLocal(world) : Vec2(0);
    return mask && point != glm::clamp(point, Vec2(0), mask->size());
}

void ZelRenderSprite::renderContent(engine::Canvas& canvas) {
    ZelRenderFrame frame(canvas);
    contentNode->render(canvas);
    const ZelGraySprite* mask = pictureOf(getMaskSprite());
    if (!mask) {
        frame.endForDraw(tint);
        return;
    }
    if (frame) // without one the mask would punch a hole into the screen
        maskNode->render(canvas);

    const Vec2 size = mask->size();
    std::array corners = {Vec2(1), Vec2(size.x - 1, 1), Vec2(1, size.y - 1), size - 1.0f};
    for (Vec2& corner : corners)
        for (const Node* node = mask; node != this; node = node->parent())
            corner = Vec2(node->toParent() * glm::vec4(corner, 0, 1));
    frame.endForDraw(corners, tint);
}
