// A box in which the armature of a role model stands and plays "idle". It may reach beyond the box, and
// no finger scrolls it. Anchor and opacity are those of the armature.
#pragma once

#include "ui/figures/kx_armature.h"
#include "ui/views/zel_scroll_view.h"

class ZelRoleHeadView : public ZelScrollView, public KxArmatureHolder {
public:
    // As large as fits the box, in its middle. Null: no such model, or no armature.
    static engine::Ref<ZelRoleHeadView> create(Vec2 size, int modelId);
    // At the model's own scale times this one. Null: no such model; an armature may be missing.
    static engine::Ref<ZelRoleHeadView> create(Vec2 size, int modelId, float scale);
    ZelRoleHeadView(Vec2 size, engine::Ref<KxArmature> armature);

    KxArmature* getArmature() const override { return armature.get(); }
    void setRoleHeadModelPos(int mode);      // 1: it stands on the lower edge of the box
    void playVoice(const std::string& file); // instead of its last one

    void setAnchor(Vec2 shareOfSize) override;
    int opacity() const override { return armature ? armature->opacity() : 255; }
    void setOpacity(int opacity) override;

private:
    engine::Ref<KxArmature> armature;
    unsigned voice = 0;
};
