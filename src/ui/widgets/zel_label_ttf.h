// A text with an outline. The outline is a picture behind the text, drawn once; far from the window the
// label lets go of its textures, and makes them again when it comes near. A very large outline is
// less sharp than the screen, and a huge one is left out. A text that changes is put together from shared
// letters with their outlines, and has no textures while it is opaque.
#pragma once

#include "engine/text/label.h"
#include "ui/zel_node_common_attr.h"

class ZelLabelTTF : public engine::Label, public ZelNodeCommonAttr {
public:
    static engine::Ref<ZelLabelTTF> create(std::string text, const std::string& font, float size,
                                           engine::Vec2 dimensions = engine::Vec2(0),
                                           engine::Align across = engine::Align::middle,
                                           engine::Align down = engine::Align::start);
    using Label::Label;
    ~ZelLabelTTF() override;

    void setString(std::string_view text) { setText(text); }
    const std::string& getString() const { return text(); }

    // Size and offset in points; no outline unless the size is above 0.
    void setStroke(float size, engine::Color color, engine::Vec2 offset);
    void setStroke(float size, engine::Color color) { setStroke(size, color, stroke.offset); }
    void setStroke(float size) { setStroke(size, strokeColor, stroke.offset); }
    float getStrokeSize() const { return stroke.size; }
    engine::Color getStrokeColor() const { return strokeColor; }

    void setOpacity(int opacity) override;
    void render(engine::Canvas& canvas) override;

    // Both come back by themselves once the label is in sight.
    void distoryTexture() { dropPicture(); }
    void distoryStrokeTexture();
    bool hasStrokeTexture() const { return bool(strokeSprite); }
    float pixelsInSight() const; // of both textures, once they are made

    static void enableHardwareEffect(bool on); // outlines by a shader as well
    static void prepareshader();

protected:
    void paint(engine::Canvas& canvas) override;

private:
    // How many windows the label lies outside the window; not above 0: it is in sight.
    float computeDistanceRatioFromFrame() const;
    void tryAdjustStrokeTexture(engine::Canvas& canvas);
    void generateStrokeTexture(engine::Canvas& canvas);
    float strokeZoom() const;          // of the outline's picture beside the text's; 0: there is none
    engine::Vec2 strokeExtent() const; // pixels

    engine::Outline stroke;
    engine::Color strokeColor{0, 0, 0};
    engine::Ref<engine::Sprite> strokeSprite; // a child of the label
    engine::Ref<engine::RenderTexture> strokeTexture;
    engine::Weak<engine::Texture> outlinedText; // of which the outline was made
};
