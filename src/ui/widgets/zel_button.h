// A button: a background, perhaps a title on it, and events for whoever wants them. It shrinks a little
// while it is pressed, about its middle, and tells of a long touch.
//
// Position and scale are those that were set; zoom and offset of the press come on top.
#pragma once

#include "engine/pictures/tinted.h"
#include "ui/input/zel_touch_manager.h"
#include "ui/widgets/zel_scale9_sprite.h"

#include <functional>

class ZelLabelTTF;

class ZelButton : public ZelTouchable<engine::Tinted<engine::Node>> {
public:
    enum State { normal = 1, highlighted = 2, disabled = 4, selected = 8 };
    enum Event {
        touchDown = 1,
        dragInside = 2,
        dragOutside = 4,
        dragEnter = 8,
        dragExit = 16,
        touchUpInside = 32,
        touchUpOutside = 64
    };
    using Target = std::function<void(ZelButton& sender)>;

    // Without its picture file there is no button. A missing frame gives one with an empty background.
    static engine::Ref<ZelButton> create(const std::string& file); // says so in a box
    static engine::Ref<ZelButton> create(const std::string& file, const std::string& text, const std::string& font,
                                         float size);
    static engine::Ref<ZelButton> createWithSpriteFrame(const std::string& frameName);
    static engine::Ref<ZelButton> createWithSpriteFrame(const std::string& frameName, const std::string& text,
                                                        const std::string& font, float size);
    ZelButton(engine::Ref<ZelLabelTTF> label, engine::Ref<ZelScale9Sprite> background);

    void addTarget(int events, Target target); // events: their sum

    // Pictures.
    void setBackgroundSpriteFrameForState(engine::Frame frame, State state);
    void changeSpriteFrame(engine::Frame frame);    // of the normal state
    void changeSpriteName(const std::string& file); // likewise; a missing file changes nothing
    void addExtreaBackgroundSprite(engine::Ref<ZelScale9Sprite> sprite, float x, float y); // offset from the middle
    void setSpriteState(int state); // of the background that shows now, as ZelSpriteLook
    void setGray(bool gray);
    void showState(int state) override;                 // plain or gray; only a touch highlights it
    const std::string& getName() const { return name; } // of its picture or frame

    void setEnabled(bool enabled);
    bool isEnabled() const { return enabled; }
    void setSelected(bool selected);
    bool isSelected() const { return chosen; }
    void setHighlighted(bool on);

    // Place and look.
    engine::Vec2 position() const override { return place; }
    void setPosition(engine::Vec2 position) override;
    engine::Vec2 scale() const override { return baseScale; }
    void setScale(engine::Vec2 scale) override;
    void setOffsetPos(engine::Vec2 offset);
    void setOffsetScale(engine::Vec2 scale); // times the scale that was set
    void setOpacity(int opacity) override;
    void setColor(engine::Color color) override;

    // Touch.
    bool bInside(engine::Vec2 world, bool withAllowance) const;
    void setSuspendDragRange(float x, float y) { dragAllowance = {x, y}; } // widens the touched area on each side
    void setNotStopTransfer() { setTouchIntercept(false); }                // lower widgets get the touches as well
    void setCancelCurrentTouch() { touchActive = false; }                  // no click and no long touch follow
    void setMoveNotProcessRelease() { moveEndsClick = true; }              // a touch that has moved doesn't click
    void setCancelTouchWhenLongTouch(bool on) { longTouchEndsClick = on; }
    void setTouchHoldCallbackInterval(float seconds) { holdInterval = seconds; } // of repeated long touches
    int getTouchHoldCount() const { return holdCount; }                          // long touches of this touch

    bool touchBegan(const engine::Touch& touch) override;
    void touchMoved(const engine::Touch& touch) override;
    void touchEnded(const engine::Touch& touch) override;
    void touchCancelled(const engine::Touch& touch) override;

    // The game itself calls none of these.

    void setDiamond(bool on) { diamond = on; } // the touched area is the diamond within the rectangle
    bool getDiamond() const { return diamond; }
    ZelLabelTTF* getTitle() const { return title.get(); }
    bool isHighlighted() const { return lit; }

protected:
    void tick(float seconds) override;

private:
    struct extraBackgroundInfo {
        engine::Vec2 offset;
        engine::Ref<ZelScale9Sprite> picture;
    };

    void setBackground(State state, engine::Ref<ZelScale9Sprite> sprite);
    ZelScale9Sprite* background() const; // that of the present state
    void needsLayout();
    void setState(State state);
    void sendEvent(Event event, const engine::Touch& touch);
    void endTouch();

    std::string name;
    engine::Ref<ZelLabelTTF> title;
    std::map<State, engine::Ref<ZelScale9Sprite>> backgrounds;
    std::vector<extraBackgroundInfo> extraBackgrounds;
    std::vector<std::pair<int, Target>> targets;
    State state = normal;
    bool madeFromFile = false, enabled = true, chosen = false, lit = false;

    engine::Vec2 place{0}, offset{0}, baseScale{1};

    bool diamond = false, longTouchEndsClick = true, moveEndsClick = false;
    engine::Vec2 dragAllowance{0};
    float holdInterval = 0;

    // Of the present touch.
    engine::Vec2 touchStart{0}; // in the view
    bool pushed = false, touchActive = false, moved = false;
    float holdTime = 0, holdTimer = 0;
    int holdCount = 0;
};

engine::Action KxCenterScaleTo(float seconds, float scale); // of a button, about its middle, from its full size
