#include "ui/figures/heads.h"

#include "engine/files/files.h"
#include "tables/models.h"
#include "ui/figures/live2d_sprite.h"
#include "ui/figures/zel_role_head_view.h"
#include "ui/manager/ui_manager.h"
#include "ui/missing.h"
#include "ui/time_checker.h"

using Config::RoleModelConfig;
using engine::Ref;
using engine::Vec2;

namespace {

float scaleOf(const RoleModelConfig& model, float scale) { return float(model.scale) * scale / 100; }

std::string live2dFolder(const RoleModelConfig& model) { return "live/" + model.fold + "/"; }

// Of the settings file, without its ending.
std::string live2dName(const RoleModelConfig& model) {
    return engine::Files::get().exists(live2dFolder(model) + model.plistName + ".json") ? model.plistName : model.fold;
}

std::shared_ptr<const RoleModelConfig> modelOf(int modelId) {
    const auto model = RoleModelCacheManager::sharedManager().getRoleModelConfig(modelId);
    if (model->id == 0 && modelId != 0)
        reportMissing("role model", std::to_string(modelId));
    return model;
}

Ref<engine::Node> makeLive2dHead(const RoleModelConfig& model, float scale) {
    const auto head = Live2DSprite::create(live2dFolder(model), live2dFolder(model) + live2dName(model) + ".json");
    if (head)
        head->setOriginalParam(scaleOf(model, scale), Vec2(model.offsetx, model.offsety));
    return head;
}

Vec2 boxOf(int width, int height) { // of whole pixels
    return {PixelToPoint(float(width / 1000)), PixelToPoint(float(height / 1000))};
}

Ref<engine::Node> makeArmatureHead(int modelId, const RoleModelConfig& model, Vec2 box, float scale) {
    const auto head = ZelRoleHeadView::create(box, modelId, PixelToPoint(scale));
    if (KxArmature* armature = head ? head->getArmature() : nullptr)
        armature->setPosition(armature->position() + Vec2(model.offsetx, model.offsety) * scaleOf(model, scale));
    return head;
}

}

void createRoleHeadUINode(const std::string& name, const std::string& parent, int modelId, int width, int height) {
    UIManager::getInstance().create(name, parent, UINodeType::roleHead, [&] {
        return modelOf(modelId)->id == 0 ? nullptr : ZelRoleHeadView::create(boxOf(width, height), modelId);
    });
}

void createRoleHeadUINode2(const std::string& name, const std::string& parent, int modelId, int width, int height,
                           int scalePercent) {
    const TimeChecker check("RoleHeadUINode2", name, modelId, 5);
    const auto model = modelOf(modelId);
    const float scale = float(scalePercent) / 100;
    const bool live2d = isLive2d(*model);
    UIManager::getInstance().create(name, parent, live2d ? UINodeType::live2dHead : UINodeType::roleHead,
                                    [&]() -> Ref<engine::Node> {
                                        if (model->id == 0)
                                            return {};
                                        return live2d ? makeLive2dHead(*model, scale)
                                                      : makeArmatureHead(modelId, *model, boxOf(width, height), scale);
                                    });
}

bool isLive2d(const RoleModelConfig& model) { return model.id != 0 && model.modelType == 1; }

int getLive2dMotionTime(const RoleModelConfig& model, const std::string& group) {
    return Live2DSprite::getMotionDurationWithModelFile(live2dFolder(model), live2dName(model), group);
}
