// A text that the player can edit. It shows as many lines as its box has room for, a blinking cursor while
// edited, and a password as asterisks, its newest character for a moment in the clear. A tap opens the keyboard,
// one beside the field closes it. At most one field is edited at a time.
#pragma once

#include "engine/input/text_entry.h"
#include "engine/text/label.h"
#include "ui/input/zel_touch_manager.h"

class YudTextFieldTTFWithCursor : public ZelTouchable<engine::Label>, public engine::EntryListener {
public:
    static engine::Ref<YudTextFieldTTFWithCursor> textFieldWithWidthAndHeight(float width, float height,
                                                                              engine::Align alignment,
                                                                              const std::string& font, float fontSize,
                                                                              engine::Color color);
    using ZelTouchable<Label>::ZelTouchable;

    void setString(std::string_view text); // cut to the limit
    const std::string& getString() const { return input; }

    void setLimitFontCount(int characters); // not above 0: no limit
    void setInputRule(int mode, int flag);  // as engine::EntryRules
    void setPassword() { setInputRule(inputMode, 0); }
    void setFontSize(float size);
    void setFontName(const std::string& font);
    void setFontColor(engine::Color color) { setColor(color); }

    void setSpeed(float seconds) { speed = seconds; } // of the cursor
    float getSpeed() const { return speed; }
    void setIsHideTheTextAfterInput(bool on) { hideTextAfterInput = on; }
    bool getIsHideTheTextAfterInput() const { return hideTextAfterInput; }

    void attachWithIME(); // begins to edit, or opens the keyboard again
    void detachWithIME();
    bool isEditing() const { return editing; }

    bool touchBegan(const engine::Touch& touch) override;
    void touchEnded(const engine::Touch& touch) override;

protected:
    void leaving() override;

private:
    enum class Mask { all, allButLast };
    struct Elsewhere : engine::TouchTarget { // hears of every touch while the field is edited, whoever takes it
        explicit Elsewhere(YudTextFieldTTFWithCursor& field) : field(field) {}
        bool touchBegan(const engine::Touch&) override { return true; }
        void touchEnded(const engine::Touch& touch) override;
        YudTextFieldTTFWithCursor& field;
    };

    void entryBegan() override;
    void entryChanged(const std::string& text) override;
    void entryReturned(const std::string& text) override;
    void entryEnded() override;

    engine::EntryRules rules() const;
    bool touchedInside(const engine::Touch& touch) const;
    void show(Mask mask, bool cursor);
    std::string_view fitting(std::string_view text) const;
    void updateCursor(float seconds);

    Elsewhere elsewhere{*this};
    std::string input;
    float speed = 0.5f, typingHold = 0; // typingHold: how long the newest character stays in the clear
    int inputMode = 6, inputFlag = 4, limitFontCount = -1;
    bool hideTextAfterInput = false, editing = false, exiting = false;
};
