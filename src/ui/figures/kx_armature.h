// A figure made of bones, each a picture that follows its parent. The node has no size; its position is the
// origin of the root bones. Opacity and colour are those of all bones, so the engine's fades and tints work
// on it. A bone that the file lists before its parent is one frame behind.
//
//     const auto hero = KxArmature::createWithModel(config);
//     hero->setDefaultScale(0.5f);
//     hero->getAnimation().playTo("idle", {.loop = true});
#pragma once

#include "anim/armature/kx_armature_animation.h"
#include "engine/files/image.h"
#include "ui/drawing/zel_gray_sprite.h"

#include <span>

namespace Config {
struct RoleModelConfig;
}

class KxBone {
public:
    KxBone(const KxBoneData& data, const KxTween& tween, engine::Ref<ZelGraySprite> display);

    ZelGraySprite& getDisplay() const { return *display; } // its children move with the bone
    void setAlpha(int alpha);                              // dims what the key frames give; 0 hides it

private:
    friend class KxArmature;
    void update(float pointsPerPixel, bool radian);
    void showAlpha();

    const KxBoneData* data;
    const KxTween* tween;
    engine::Ref<ZelGraySprite> display;
    const KxBone* parent = nullptr;
    engine::Vec2 position{0}; // in the armature, like the rotation
    float rotation = 0;
    int alpha = 255;
};

struct KxArmatureOptions {
    std::string animationName{};                      // whose movements it plays; "": its own
    std::string extension = engine::pictureExtension; // of the names of its frames
    bool radian = false;                              // its pictures turn by pi / 180 of their bones' angles
};

class KxArmature : public engine::Tinted<engine::Node>, public ZelNodeCommonAttr {
public:
    // Of an armature that KxConnectionData has read, else null. Its frames are named prefix + "_" + picture +
    // ".pn_", or without the first two. One that is missing leaves the bones before it standing still.
    static engine::Ref<KxArmature> create(const std::string& name, const std::string& prefix = "",
                                          float pictureScale = 1, // 0 or less: 1
                                          const KxArmatureOptions& options = {});
    // Loads the model's file and frames first. Its picture scale counts, its own scale doesn't.
    static engine::Ref<KxArmature> createWithModel(const Config::RoleModelConfig& model);

    KxArmature(std::shared_ptr<const KxArmatureData> bones, std::shared_ptr<const KxArmatureAniData> movements,
               const std::string& prefix, float pictureScale, const KxArmatureOptions& options);

    KxArmatureAnimation& getAnimation() { return animation; }
    KxBone* getBone(std::string_view name); // null: none
    float getPictureScale() const { return pictureScale; }

    // Of one bone, or without a name of all. A name that no bone has changes nothing.
    void setBoneAlpha(int alpha, const char* boneName = nullptr);
    void setBoneColor(engine::Color color, const char* boneName = nullptr);
    void setBoneState(int state, const char* boneName = nullptr); // that of a ZelGraySprite

    void setOpacity(int opacity) override;
    void setColor(engine::Color color) override;
    void showState(int state) override { setBoneState(state); }

    void setDefaultScale(float scale); // is drawn from now on; scale() and setScale() count in multiples of it
    void setAbsoluteScale(float scale) { Node::setScale(engine::Vec2(scale)); } // whatever the default is
    engine::Vec2 scale() const override;
    void setScale(engine::Vec2 scale) override;

protected:
    void tick(float seconds) override;

private:
    bool createBones(const KxArmatureData& records, const std::string& prefix, const std::string& extension);
    std::span<KxBone> bonesNamed(const char* name); // null: all
    void placeBones();

    KxArmatureAnimation animation; // keeps the records that the bones point at
    std::vector<KxBone> bones;
    float pictureScale, defaultScale = 1;
    bool radian;
};

// A widget that shows an armature inside itself. The scripts' commands for armatures reach that.
class KxArmatureHolder {
public:
    virtual KxArmature* getArmature() const = 0; // null: none

protected:
    ~KxArmatureHolder() = default;
};

std::string armatureFileOf(const std::string& folder, const std::string& name); // of a character
