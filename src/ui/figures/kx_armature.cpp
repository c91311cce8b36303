#include "ui/figures/kx_armature.h"

#include "engine/base/log.h"
#include "engine/scene/stage.h"
#include "tables/models.h"
#include "ui/drawing/ui_pictures.h"
#include "ui/units.h"

#include <algorithm>
#include <cmath>
#include <glm/trigonometric.hpp>

using engine::Ref;
using engine::Vec2;

// Bones

KxBone::KxBone(const KxBoneData& data, const KxTween& tween, Ref<ZelGraySprite> display)
    : data(&data),
      tween(&tween),
      display(std::move(display)) {
    this->display->setAnchor(data.anchor);
}

void KxBone::setAlpha(int newAlpha) {
    alpha = std::clamp(newAlpha, 0, 255);
    showAlpha();
}

void KxBone::update(float pointsPerPixel, bool radian) {
    showAlpha();
    const KxPose& pose = tween->pose(); // a hidden bone moves, too: others may hang on it
    Vec2 place = data->position + pose.position;
    float turn = data->rotation + pose.rotation;
    if (parent) {
        const float angle = glm::radians(parent->rotation), c = std::cos(angle), s = std::sin(angle);
        place = parent->position + Vec2(place.x * c + place.y * s, place.y * c - place.x * s);
        turn += parent->rotation;
    }
    position = place;
    rotation = turn;
    display->setPosition(position * pointsPerPixel);
    display->setRotation(radian ? glm::radians(rotation) : rotation);
    display->setSkew(pose.skew);
    display->setScale(pose.scale);
}

void KxBone::showAlpha() {
    const float own = std::min(tween->pose().alpha, 255.0f);
    const bool drawn = data->z >= -1; // lower ones only carry other bones
    display->setVisible(drawn && tween->pose().visible && alpha > 0 && own > 0);
    display->setOpacity(int(float(alpha) * std::max(own, 0.0f) / 255));
}

// The node

Ref<KxArmature> KxArmature::create(const std::string& name, const std::string& prefix, float pictureScale,
                                   const KxArmatureOptions& options) {
    const KxConnectionData& loader = KxConnectionData::sharedConnectionData();
    const auto bones = loader.getArmatureData(name);
    const auto movements = loader.getAnimationData(options.animationName.empty() ? name : options.animationName);
    return bones && movements ? engine::make<KxArmature>(bones, movements, prefix, pictureScale, options) : nullptr;
}

Ref<KxArmature> KxArmature::createWithModel(const Config::RoleModelConfig& model) {
    KxConnectionData::sharedConnectionData().addData(armatureFileOf(model.fold, model.armatureName));
    addSpriteFramesWithFile(model.fold, model.plistName, model.pngName);
    return create(model.armatureName, model.pngName, pictureScaleOf(model.pngName));
}

KxArmature::KxArmature(std::shared_ptr<const KxArmatureData> records,
                       std::shared_ptr<const KxArmatureAniData> movements, const std::string& prefix,
                       float pictureScale, const KxArmatureOptions& options)
    : animation(records, std::move(movements), engine::Stage::get().frameInterval),
      pictureScale(pictureScale > 0 ? pictureScale : 1),
      radian(options.radian) {
    if (records->empty())
        engine::logFault("_armatureData->count() should not <=0");
    if (createBones(*records, prefix.empty() ? "" : prefix + "_", options.extension))
        setTicking(true);
    else
        engine::logFault("create KxArmature::init::_boneDisplay fail.");

    std::map<std::string_view, const KxBone*> byName;
    for (const KxBone& bone : bones)
        byName[bone.data->name] = &bone;
    for (KxBone& bone : bones)
        bone.parent = bone.data->parent.empty() ? nullptr : byName[bone.data->parent];
    placeBones(); // it may be drawn before its first tick
}

bool KxArmature::createBones(const KxArmatureData& records, const std::string& prefix, const std::string& extension) {
    const auto layer = engine::make<Node>(); // so that what is added to the armature lies above all bones
    add(layer);
    for (const KxBoneData& record : records) {
        const auto display = ZelGraySprite::createWithSpriteFrameName(prefix + record.picture + extension);
        if (!display)
            return false;
        layer->add(display, std::max(record.z, 0));
        bones.emplace_back(record, animation.getTween(bones.size()), display);
    }
    return true;
}

KxBone* KxArmature::getBone(std::string_view name) {
    const auto found = std::ranges::find_if(bones, [&](const KxBone& bone) { return bone.data->name == name; });
    return found == bones.end() ? nullptr : &*found;
}

std::span<KxBone> KxArmature::bonesNamed(const char* name) {
    if (!name)
        return bones;
    KxBone* bone = getBone(name);
    return {bone, bone ? 1u : 0u};
}

void KxArmature::setBoneAlpha(int alpha, const char* boneName) {
    for (KxBone& bone : bonesNamed(boneName))
        bone.setAlpha(alpha);
}

void KxArmature::setBoneColor(engine::Color color, const char* boneName) {
    for (const KxBone& bone : bonesNamed(boneName))
        bone.display->setColor(color);
}

void KxArmature::setBoneState(int state, const char* boneName) {
    for (const KxBone& bone : bonesNamed(boneName))
        bone.display->setSpriteState(state);
}

void KxArmature::setOpacity(int opacity) {
    Tinted::setOpacity(opacity);
    setBoneAlpha(opacity);
}

void KxArmature::setColor(engine::Color color) {
    Tinted::setColor(color);
    setBoneColor(color);
}

void KxArmature::setDefaultScale(float scale) {
    if (!std::isfinite(scale))
        return;
    defaultScale = scale;
    setAbsoluteScale(scale);
}

Vec2 KxArmature::scale() const { return defaultScale == 0 ? Vec2(1) : Node::scale() / defaultScale; }

void KxArmature::setScale(Vec2 scale) { Node::setScale(scale * defaultScale); }

void KxArmature::tick(float seconds) {
    const Ref<Node> self(this); // the listener may remove it
    animation.update(seconds);
    placeBones();
}

void KxArmature::placeBones() {
    const float pointsPerPixel = PixelToPoint(pictureScale);
    for (KxBone& bone : bones)
        bone.update(pointsPerPixel, radian);
}

std::string armatureFileOf(const std::string& folder, const std::string& name) {
    return "char/" + folder + "/" + name + ".xml";
}
