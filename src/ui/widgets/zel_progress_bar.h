// Bars that show a value on a background, from the left or from the right. They are anchored at their
// middle. A movie moves the value by itself.
#pragma once

#include "engine/pictures/sprite.h"
#include "ui/input/zel_touch_manager.h"

#include <optional>

// Shows a part of its bar picture.
class ZelProgressBar : public ZelTouchable<engine::Node> {
public:
    using Picture = engine::Ref<engine::Sprite>;

    static engine::Ref<ZelProgressBar> create(Picture background, Picture bar); // null without both
    explicit ZelProgressBar(Picture background);

    float getValue() const { return value; }
    void setValue(float to); // kept within the range, which is 0 to 1 at first
    float getMaximumValue() const { return maximum; }
    void setReverseShow(bool on);
    std::function<void(ZelProgressBar&)> onValueChanged; // each time it is set, even to what it was

    engine::Sprite& getBackgroundSprite() const { return *background; }
    void resetBackgroundSprite(Picture picture); // null changes nothing, in both
    virtual void resetProgessSprite(Picture picture);

    // `speed` is in units a second. `wrapUnits` shows only the fraction, so that the bar can fill several
    // times. It replaces a running movie; one with a negative end is ignored.
    void setMovie(float from, float to, float speed, bool wrapUnits);
    void setMovieDistanceTimeProcess(float seconds) { reportInterval = seconds; } // not above 0: no reports
    std::function<void(ZelProgressBar&)> onMovieDistance; // after each such interval, and at the movie's end

    // Touches are off at first. Once they are on it takes those inside it, but doesn't follow them.
    bool touchBegan(const engine::Touch& touch) override;

    // The game itself calls none of these.

    void setMinimumValue(float to); // both push the other end away when they reach it
    void setMaximumValue(float to);
    float getMinimumValue() const { return minimum; }
    void setSnappingInterval(float interval) { snappingInterval = interval; } // not above 0: any value
    float getSnappingInterval() const { return snappingInterval; }
    engine::Sprite* getProgressSprite() const { return bar.get(); }
    engine::Vec2 getTouchLocationInControl(const engine::Touch& touch) const; // x is kept within the background
    float valueForLocation(engine::Vec2 location) const;

protected:
    virtual void valueWasSet();
    virtual void showValue();
    void tick(float seconds) override;

    Picture bar;
    bool reverse = false;

private:
    struct Movie {
        float current, target, speed;
        bool wrapUnits;
        float sinceReport = 0;
    };

    const engine::Ref<Node> pictures = engine::make<Node>(); // so that new ones take the place of the old
    Picture background;
    engine::Vec2 fullSize{0}; // of the bar picture
    float value = 0, minimum = 0, maximum = 1, snappingInterval = -1;
    std::optional<Movie> movie;
    float reportInterval = -1;
};

// The geometry of a masked bar.
struct progressBarConfig {
    engine::Vec2 offset{0}; // of the place where the bar can show, which is as large as the mask
    float length = 0;       // how far the bar picture slides for one unit of value

    static std::optional<progressBarConfig> load(const std::string& name); // "ui/" + name + ".bconf"
};

// Its bar picture slides behind a mask, and shows only where that is opaque. Its value doesn't snap, and
// nobody hears of it.
class ZelMaskedProgressBar : public ZelProgressBar {
public:
    static engine::Ref<ZelMaskedProgressBar> create(Picture background, Picture bar, Picture mask,
                                                    const progressBarConfig& config); // null without all three
    ZelMaskedProgressBar(Picture background, Picture mask, const progressBarConfig& config);

    void resetProgessSprite(Picture picture) override;

protected:
    void valueWasSet() override { showValue(); }
    void showValue() override;
    void renderContent(engine::Canvas& canvas) override;

private:
    void place(engine::Sprite& picture, float slide) const; // in the composed picture

    Picture mask;
    progressBarConfig config;
    float pixelsPerPoint; // of the composed picture, which is as sharp as the screen
    engine::Ref<engine::RenderTexture> composed;
    bool changed = true; // since it was composed
};
