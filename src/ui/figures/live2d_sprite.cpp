#include "ui/figures/live2d_sprite.h"

#include "engine/base/screen.h"
#include "ui/missing.h"

#include <glm/common.hpp>

using engine::Vec2;

engine::Ref<Live2DSprite> Live2DSprite::create(const std::string& folder, const std::string& settingFile) {
    const auto node = Live2DNode::create(folder, settingFile);
    return node ? engine::make<Live2DSprite>(node) : nullptr;
}

Live2DSprite::Live2DSprite(engine::Ref<Live2DNode> node) : node(node) {
    add(node);
    setTouchIntercept(false);
    setTouchEnabled(true);
}

int Live2DSprite::getMotionDurationWithModelFile(const std::string& folder, const std::string& modelName,
                                                 const std::string& group) {
    const std::string settingFile = folder + modelName + ".json";
    const auto setting = ModelSetting::read(readCharacterFile(settingFile), settingFile);
    const ModelSetting::Motion* entry = setting ? setting->findMotion(group, 0) : nullptr;
    return entry ? getMotionDurationOfFile(folder + entry->file) : 0;
}

void Live2DSprite::startMotion(const std::string& group, const MotionRequest& request) {
    if (!getL2DModule().getSetting().findMotion(group, request.index))
        reportMissing("motion group", group);
    getL2DModule().startMotion(group, request);
}

void Live2DSprite::setOriginalParam(float scale, Vec2 offset) {
    baseScale = scale;
    setScale(Vec2(1));
    node->setPosition({offset.x, offset.y + node->size().y});
}

void Live2DSprite::setScale(Vec2 scale) {
    if (!engine::isFinite(scale))
        return;
    ownScale = scale;
    Node::setScale(scale * baseScale);
}

void Live2DSprite::setAnchor(Vec2 shareOfSize) {
    Node::setAnchor(shareOfSize);
    node->setAnchor(shareOfSize);
}

void Live2DSprite::enableFaceDrag(bool on) {
    faceDrag = on;
    if (!on)
        targetPoint.set({0, 0});
}

void Live2DSprite::touchMoved(const engine::Touch& touch) {
    if (!faceDrag)
        return;
    if (!localSpace) {
        const engine::Screen& screen = engine::Screen::get();
        const Vec2 share = touch.inView * screen.viewScale() / (screen.frameSize / 2.0f); // of half the window
        return targetPoint.set({share.x - 1, 1 - share.y});
    }
    const Vec2 share = (toLocal(touch.world) - localSpace->origin) * localSpace->scale / (node->size() / 2.0f);
    if (engine::isFinite(share)) // without a model the canvas has no size
        targetPoint.set(glm::clamp(share, -1.0f, 1.0f));
}

void Live2DSprite::renderContent(engine::Canvas& canvas) {
    targetPoint.update(character::now());
    getL2DModule().onModelDrag(targetPoint.getFace());
    Node::renderContent(canvas);
}
