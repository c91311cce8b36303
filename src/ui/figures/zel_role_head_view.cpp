#include "ui/figures/zel_role_head_view.h"

#include "engine/audio/audio.h"
#include "tables/models.h"
#include "ui/units.h"

#include <algorithm>
#include <cmath>

using engine::Ref;
using engine::Vec2;

namespace {

// A measure that the model doesn't tell sets no limit.
float scaleToFit(const Config::RoleModelConfig& model, Vec2 box) {
    const float across = model.wide > 0 ? box.x / float(model.wide) : INFINITY;
    const float up = model.height > 0 ? box.y / float(model.height) : INFINITY;
    return model.wide > 0 || model.height > 0 ? std::min(across, up) : 1;
}

}

Ref<ZelRoleHeadView> ZelRoleHeadView::create(Vec2 size, int modelId) {
    const auto model = RoleModelCacheManager::sharedManager().getRoleModelConfig(modelId);
    const auto armature = model->id == 0 ? nullptr : KxArmature::createWithModel(*model);
    if (!armature)
        return nullptr;
    const float fit = scaleToFit(*model, size);
    armature->setDefaultScale(PixelToPoint(float(model->scale) / 100));
    armature->setAbsoluteScale(PointToPixel(fit) / armature->getPictureScale());
    armature->setPosition({size.x / 2, (size.y - float(model->height) * fit) / 2});
    return engine::make<ZelRoleHeadView>(size, armature);
}

Ref<ZelRoleHeadView> ZelRoleHeadView::create(Vec2 size, int modelId, float scale) {
    const auto model = RoleModelCacheManager::sharedManager().getRoleModelConfig(modelId);
    if (model->id == 0)
        return nullptr;
    const auto armature = KxArmature::createWithModel(*model);
    if (armature) {
        const float modelScale = float(model->scale) / 100;
        const bool listed = RoleModelInfoReader::getInstance().getItem(u32(modelId)) != nullptr;
        const float height = listed ? PixelToPoint(float(model->height) * modelScale * armature->getPictureScale()) : 0;
        armature->setDefaultScale(modelScale);
        armature->setAbsoluteScale(PointToPixel(scale) * modelScale);
        armature->setPosition({size.x / 2, PixelToPoint((size.y - height) / 2)});
    }
    return engine::make<ZelRoleHeadView>(size, armature);
}

ZelRoleHeadView::ZelRoleHeadView(Vec2 size, Ref<KxArmature> armature) : ZelScrollView(size), armature(armature) {
    setTouchEnabled(false);
    setClippingToBounds(false);
    setClipped(false);
    ZelScrollView::setAnchor({0, 0});
    if (!armature)
        return;
    add(armature);
    armature->getAnimation().playTo("idle", {.loop = true});
}

void ZelRoleHeadView::setRoleHeadModelPos(int mode) {
    if (armature && mode == 1)
        armature->setPosition({armature->position().x, 0});
}

void ZelRoleHeadView::playVoice(const std::string& file) {
    engine::Audio::get().stopEffect(voice);
    voice = engine::Audio::get().playEffect(file);
}

void ZelRoleHeadView::setAnchor(Vec2 shareOfSize) {
    if (armature)
        armature->setAnchor(shareOfSize);
    else
        ZelScrollView::setAnchor(shareOfSize);
}

void ZelRoleHeadView::setOpacity(int opacity) {
    if (armature)
        armature->setOpacity(opacity);
}
