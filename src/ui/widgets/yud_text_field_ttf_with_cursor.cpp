#include "ui/widgets/yud_text_field_ttf_with_cursor.h"

#include "engine/text/utf8.h"
#include "ui/zel_widget_listener.h"

#include <algorithm>
#include <limits>

using engine::startsCharacter;
using engine::TextEntry;

static constexpr float newestCharacterSeconds = 3;
static bool cursorPhase = false; // one for all fields

static int _calcCharCount(std::string_view text) { return int(std::ranges::count_if(text, startsCharacter)); }

static std::size_t _calcCharLengthInLimit(std::string_view text, int characters) { // in bytes
    for (std::size_t i = 0; i < text.size(); ++i)
        if (startsCharacter(text[i]) && characters-- == 0)
            return i;
    return text.size();
}

engine::Ref<YudTextFieldTTFWithCursor>
YudTextFieldTTFWithCursor::textFieldWithWidthAndHeight(float width, float height, engine::Align alignment,
                                                       const std::string& font, float fontSize, engine::Color color) {
    auto field = engine::make<YudTextFieldTTFWithCursor>(
        "", engine::TextStyle{font, fontSize, {width, height}, alignment, engine::Align::middle});
    field->setColor(color);
    return field;
}

void YudTextFieldTTFWithCursor::show(Mask mask, bool cursor) {
    std::string shown = input;
    if (inputFlag == 0) {
        const int hidden = std::max(_calcCharCount(input) - (mask == Mask::allButLast), 0);
        shown.replace(0, _calcCharLengthInLimit(input, hidden), std::string(std::size_t(hidden), '*'));
    }
    if (editing)
        shown += '|';
    engine::TextStyle look = style();
    look.hidesLast = editing && !cursor;
    setStyle(look);
    setText(fitting(shown));
}

// The box has room for so much: its end while it is edited, otherwise its beginning.
std::string_view YudTextFieldTTFWithCursor::fitting(std::string_view text) const {
    const engine::TextStyle wrapped{style().font, style().size, {style().box.x, 0}};
    const float line = engine::Fonts::get().measure("", wrapped).y;
    const float room = std::max(style().box.y, 1.5f * line); // always for one, also with a tall letter
    const int all = _calcCharCount(text);
    const auto part = [&](int characters) {
        return editing ? text.substr(_calcCharLengthInLimit(text, all - characters))
                       : text.substr(0, _calcCharLengthInLimit(text, characters));
    };
    const auto fits = [&](int characters) { return engine::Fonts::get().measure(part(characters), wrapped).y <= room; };
    if (fits(all))
        return text;
    int least = 0, most = all; // the answer lies between them
    while (least < most) {
        const int half = (least + most + 1) / 2;
        if (fits(half))
            least = half;
        else
            most = half - 1;
    }
    return part(least);
}

void YudTextFieldTTFWithCursor::setString(std::string_view text) {
    input = text.substr(0, limitFontCount > 0 ? _calcCharLengthInLimit(text, limitFontCount) : text.size());
    if (editing)
        TextEntry::get().setText(input);
    show(Mask::all, false);
}

engine::EntryRules YudTextFieldTTFWithCursor::rules() const {
    return {std::max(limitFontCount, 0), inputMode, inputFlag};
}

void YudTextFieldTTFWithCursor::setLimitFontCount(int characters) {
    limitFontCount = characters;
    if (editing)
        TextEntry::get().setRules(rules());
    if (characters > 0 && _calcCharCount(input) > characters)
        setString(std::string(input));
}

void YudTextFieldTTFWithCursor::setInputRule(int mode, int flag) {
    inputMode = mode;
    inputFlag = flag;
    if (editing)
        TextEntry::get().setRules(rules());
    show(Mask::all, true);
}

void YudTextFieldTTFWithCursor::setFontSize(float size) {
    engine::TextStyle changed = style();
    changed.size = size;
    setStyle(changed);
    show(Mask::all, true);
}

void YudTextFieldTTFWithCursor::setFontName(const std::string& font) {
    engine::TextStyle changed = style();
    changed.font = font;
    setStyle(changed);
    show(Mask::all, true);
}

// Editing

void YudTextFieldTTFWithCursor::attachWithIME() { TextEntry::get().open(*this, input, rules()); }

void YudTextFieldTTFWithCursor::detachWithIME() {
    if (editing)
        TextEntry::get().close();
}

void YudTextFieldTTFWithCursor::entryBegan() {
    editing = true;
    setVisible(true);
    show(Mask::all, true);
    every("cursor", speed, [this](float seconds) { updateCursor(seconds); });
    engine::Touches::get().add(elsewhere, std::numeric_limits<int>::min(), false);
    ZelWidgetListener::get().editingBegan(*this);
}

void YudTextFieldTTFWithCursor::updateCursor(float seconds) {
    typingHold = std::max(0.0f, typingHold - seconds);
    show(typingHold > 0 ? Mask::allButLast : Mask::all, cursorPhase);
    cursorPhase = !cursorPhase;
}

void YudTextFieldTTFWithCursor::entryChanged(const std::string& text) {
    const bool grown = _calcCharCount(text) >= _calcCharCount(input);
    setString(text);
    typingHold = grown ? newestCharacterSeconds : 0;
    if (grown)
        show(Mask::allButLast, true);
}

void YudTextFieldTTFWithCursor::entryReturned(const std::string& text) { setString(text); }

void YudTextFieldTTFWithCursor::entryEnded() {
    if (!editing)
        return;
    editing = false;
    engine::Touches::get().remove(elsewhere);
    typingHold = 0;
    cancel("cursor");
    if (hideTextAfterInput)
        setVisible(false);
    show(Mask::all, false);
    if (!exiting)
        ZelWidgetListener::get().editingEnded(*this);
}

void YudTextFieldTTFWithCursor::leaving() {
    exiting = true;
    detachWithIME();
    exiting = false;
    ZelTouchable::leaving();
}

// Touch

bool YudTextFieldTTFWithCursor::touchedInside(const engine::Touch& touch) const {
    const engine::Vec2 point = toLocal(touch.world);
    return point.x >= 0 && point.y >= 0 && point.x <= size().x && point.y <= size().y &&
           !g_NodeCliped(*this, touch.world);
}

bool YudTextFieldTTFWithCursor::touchBegan(const engine::Touch& touch) {
    return g_GetNodeVisible(*this) && (editing || touchedInside(touch));
}

void YudTextFieldTTFWithCursor::touchEnded(const engine::Touch& touch) {
    if (touchedInside(touch))
        attachWithIME();
}

void YudTextFieldTTFWithCursor::Elsewhere::touchEnded(const engine::Touch& touch) {
    const engine::Ref<Node> self(&field); // who hears of the end may remove it
    if (!field.touchedInside(touch))
        field.detachWithIME();
}
