// A picture that can be shown gray, highlighted, or both. While it is, its colour doesn't count, but
// its opacity does.
#pragma once

#include "engine/pictures/sprite.h"
#include "ui/zel_node_common_attr.h"

// The state of such a picture, and the shader that shows it.
class ZelSpriteLook {
public:
    void setSpriteState(int state); // 0 plain, 1 gray, 2 highlighted, 3 both; of a gray picture 2 means 3, others 1
    void setGray(bool gray);
    int getSpriteState() const { return state; }

    engine::Ref<engine::Program> program; // null: plain
    engine::Uniforms uniforms{};

private:
    void processShaderState(int state);

    int state = 0;
    bool gray = false;
};

class ZelGraySprite : public engine::Sprite, public ZelNodeCommonAttr {
public:
    static engine::Ref<ZelGraySprite> create(const std::string& file);                         // null: no such picture
    static engine::Ref<ZelGraySprite> createWithTexture(engine::Ref<engine::Texture> texture); // null: no texture
    static engine::Ref<ZelGraySprite> createWithSpriteFrame(engine::Frame frame);              // likewise
    static engine::Ref<ZelGraySprite> createWithSpriteFrameName(const std::string& name);      // null, after a box

    static void prepareshader(); // links the shader before its first use

    void setSpriteState(int state);
    void setGray(bool gray);
    int getSpriteState() const { return look.getSpriteState(); }

private:
    void show();

    ZelSpriteLook look;
};
