#include "ui/figures/armature_commands.h"

#include "engine/app/platform.h"
#include "engine/files/files.h"
#include "engine/pictures/frame_cache.h"
#include "tables/animation.h"
#include "tables/models.h"
#include "ui/drawing/ui_pictures.h"
#include "ui/figures/heads.h"
#include "ui/figures/kx_armature.h"
#include "ui/figures/live2d_sprite.h"
#include "ui/manager/ui_manager.h"
#include "ui/missing.h"
#include "ui/tasks/playback_factor.h"

#include <algorithm>

using Name = UIManager::Name;

namespace {

UIManager& ui() { return UIManager::getInstance(); }

KxArmature* armatureNamed(Name name) { return dynamic_cast<KxArmature*>(ui().getNode(name)); }

// That of a role head or a building too.
KxArmature* armatureShownBy(Name name) {
    const auto* holder = dynamic_cast<KxArmatureHolder*>(ui().getNode(name));
    return holder ? holder->getArmature() : armatureNamed(name);
}

// Answers the picture that the widget now stands on, or null when it has stayed where it was.
const ZelGraySprite* moveToBone(Name name, Name armatureName, Name boneName) {
    KxArmature* armature = armatureNamed(armatureName);
    const KxBone* bone = armature ? armature->getBone(boneName) : nullptr;
    const auto attach = [&](const engine::Ref<engine::Node>& node) { bone->getDisplay().add(node); };
    return bone && ui().moveUnder(name, armatureName, attach) ? &bone->getDisplay() : nullptr;
}

}

// Creation

void createArmature(Name name, Name parent, Name armatureName, Name file, Name sheet, Name picture) {
    ui().create(name, parent, UINodeType::armature, [&] {
        KxConnectionData::sharedConnectionData().addData(file);
        engine::FrameCache::get().loadSheet(sheet, picture);
        const auto armature = KxArmature::create(armatureName);
        if (!armature)
            reportMissing("armature", armatureName);
        return armature;
    });
}

void createOffColorArmature(Name name, Name parent, Name armatureName, Name file, Name folder, Name picture,
                            Name frameSetName, float defaultScale) {
    ui().create(name, parent, UINodeType::armature, [&] {
        KxConnectionData::sharedConnectionData().addData(file);
        addSpriteFramesWithFile(folder, picture, frameSetName);
        const auto armature = KxArmature::create(armatureName, frameSetName, pictureScaleOf(frameSetName));
        if (armature) {
            armature->setVisible(false);
            armature->setDefaultScale(defaultScale);
        } else {
            engine::messageBox("Armature: " + armatureName + "not fund", "ERROR");
        }
        return armature;
    });
}

// Movements

void playTo(Name name, Name movement, const MovementOptions& options) {
    ui().with<Live2DSprite>(name, [&](Live2DSprite& head) {
        head.startMotion(movement, {.priority = options.priority,
                                    .loopFadeIn = true,
                                    .loop = options.loop,
                                    .force = options.restart,
                                    .layered = options.layered,
                                    .weight = options.weight});
    });
    KxArmature* armature = armatureShownBy(name);
    if (!armature)
        return;
    armature->setVisible(true);
    if (!armature->getAnimation().getData().getAnimation(movement))
        reportMissing("movement", movement);
    const bool mayGoOn = !options.restart && armature == armatureNamed(name);
    if (!mayGoOn || armature->getAnimation().getPlayingAniID() != movement)
        armature->getAnimation().playTo(movement, {.loop = options.loop});
}

void playArmatureAnimation(Name name, int durationMs, int actionId, int passes, bool restoreSpeed, bool restart) {
    KxArmature* armature = armatureNamed(name);
    const auto action = charActionReader::getInstance().getItem(u32(actionId));
    if (!armature || !action)
        return;
    armature->setVisible(true);
    KxArmatureAnimation& animation = armature->getAnimation();
    if (!restart && animation.getPlayingAniID() == action->actionName)
        return;
    animation.playToByCount(action->actionName, passes, restoreSpeed);
    const KxBoneAniData* movement = animation.getData().getAnimation(action->actionName);
    if (!movement)
        return;
    // A speed of 0 would freeze all later movements too. Without a limit each pass takes the time.
    const double naturalMs = movement->durationTween * 1000.0 / armatureFramesPerSecond * std::max(passes, 1);
    const double speed = durationMs > 0 && naturalMs > 0 ? naturalMs / durationMs : 1;
    animation.setAnimationAcceleration(float(speed) / playbackFactor());
}

void setArmatureAnimationVelocity(Name name, float speed) {
    KxArmature* armature = armatureShownBy(name);
    if (armature && ui().getNodeInfoFromName(name)->type != UINodeType::cityBuilding)
        armature->getAnimation().setAnimationAcceleration(speed);
}

int GetArmatureTime(Name name, Name movement) {
    if (auto* head = dynamic_cast<Live2DSprite*>(ui().getNode(name)))
        return head->getL2DModule().getMotionDurationMsec(movement);
    KxArmature* armature = armatureShownBy(name);
    return armature ? armature->getAnimation().getData().milliseconds(movement) : 0;
}

int getArmatureTimeWithModelId(int modelId, Name movement) {
    const auto model = RoleModelCacheManager::sharedManager().getRoleModelConfig(modelId);
    if (isLive2d(*model))
        return getLive2dMotionTime(*model, movement);
    if (model->id == 0 || model->modelType != 0)
        return 0;
    // The file may be named after the sheet. Where none is, the model's own counts.
    const bool bySheet = engine::Files::get().exists(armatureFileOf(model->fold, model->plistName));
    KxConnectionData& loader = KxConnectionData::sharedConnectionData();
    loader.addData(armatureFileOf(model->fold, bySheet ? model->plistName : model->armatureName));
    auto data = loader.getAnimationData(model->plistName);
    if (!data)
        data = loader.getAnimationData(model->armatureName);
    return data ? data->milliseconds(movement) : 0;
}

// Bones

std::string getArmatureBone(Name name, int boneListId) {
    KxArmature* armature = armatureNamed(name);
    const auto list = boneInfoReader::getInstance().getItem(u32(boneListId));
    if (!armature || !list)
        return "";
    const auto found = std::ranges::find_if(list->boneNames, [&](Name bone) { return armature->getBone(bone); });
    return found == list->boneNames.end() ? "" : *found;
}

void attachUIToBone(Name name, Name armature, Name bone) { moveToBone(name, armature, bone); }

void attachUINodeToBoneAndPoint(Name name, Name armature, Name bone, int point, int dx, int dy) {
    const ZelGraySprite* picture = moveToBone(name, armature, bone);
    if (!picture)
        return;
    const int index = point >= 1 && point <= 9 ? point - 1 : 0;
    const engine::Vec2 share = engine::Vec2(index / 3, 2 - index % 3) / 2.0f;
    const engine::Vec2 joint = picture->anchor(); // it stands still when a packer cuts clear margins
    ui().getNode(name)->setPosition(joint * picture->size() + (share - joint) * picture->frame().rect.size +
                                    engine::Vec2(pointsOf(dx), pointsOf(dy)));
}
