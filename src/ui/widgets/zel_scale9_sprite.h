// A stretchable picture: its corners keep their size, edges and middle fill the rest. Without cap insets
// it isn't cut at all and shows at its own size, whatever the size of the node.
#pragma once

#include "ui/drawing/zel_gray_sprite.h"

class ZelScale9Sprite : public engine::Tinted<engine::Node>, public ZelNodeCommonAttr {
public:
    static engine::Ref<ZelScale9Sprite> create() { return engine::make<ZelScale9Sprite>(); } // shows nothing yet
    static engine::Ref<ZelScale9Sprite> create(const std::string& file);                     // null: no such picture
    static engine::Ref<ZelScale9Sprite> createWithSpriteFrame(const std::string& frameName); // empty when it is missing

    // The insets are the stretched middle, from the picture's top left, y down. The node takes the picture's
    // size, and its plain look.
    void setSpriteFrame(engine::Frame frame, const engine::Rect& capInsets = {});

    void setSpriteState(int state) { look.setSpriteState(state); } // as ZelSpriteLook
    void setGray(bool gray) { look.setGray(gray); }
    int getSpriteState() const { return look.getSpriteState(); }

protected:
    void paint(engine::Canvas& canvas) override;

private:
    engine::Frame frame;
    engine::Rect middle; // of the picture, y down
    ZelSpriteLook look;
};
