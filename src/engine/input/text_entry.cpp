/*
 * Keeps the text of the one open entry and tells its listener of changes. Typed text goes through
 * change(), which cuts it to the limit and reports it only if an entry is open and the text
 * differs; setText() goes around that. Entries end in feedClosed(), except when the listener is
 * destroyed or replaced by itself. Listeners may open or close entries from their calls, so the
 * text and the current listener are set before each call.
 */
#include "engine/input/text_entry.h"

#include "engine/app/platform.h"
#include "engine/input/slots.h"
#include "engine/text/utf8.h"

namespace engine {

// Cuts at the byte where the first character too many starts, so none is split: with a limit of 2,
// "aéb" has its third character at byte 3, and "aé" stays.
static void cut(std::string& text, int maxCharacters) {
    if (maxCharacters <= 0)
        return;
    int characters = 0;
    for (std::size_t i = 0; i < text.size(); ++i)
        if (startsCharacter(text[i]) && ++characters > maxCharacters)
            return text.resize(i);
}

static void openKeyboard(const std::string& text, const EntryRules& rules) {
    if (Platform* platform = Platform::find())
        platform->openKeyboard(text, rules);
}

static void closeKeyboard() {
    if (Platform* platform = Platform::find())
        platform->closeKeyboard();
}

EntryListener::~EntryListener() {
    TextEntry* entry = TextEntry::find();
    if (!entry || entry->current != this)
        return;
    entry->current = nullptr;
    closeKeyboard();
}

void TextEntry::open(EntryListener& listener, std::string newText, EntryRules newRules) {
    if (opening)
        return; // asked for by the entry that closes to make room for another one
    const bool isNew = current != &listener;
    const auto held = hold(&listener);
    if (isNew) {
        opening = true;
        close();
        opening = false;
        ++session;
    }

    current = &listener;
    text = std::move(newText);
    rules = newRules;
    openKeyboard(text, rules);
    if (isNew)
        listener.entryBegan();
}

void TextEntry::setRules(EntryRules newRules) {
    if (rules == newRules)
        return;
    rules = newRules;
    if (current)
        openKeyboard(text, rules);
}

void TextEntry::setText(std::string newText) {
    if (!current || newText == text)
        return;
    text = std::move(newText);
    openKeyboard(text, rules);
}

void TextEntry::close() {
    if (!current)
        return;
    closeKeyboard();
    feedClosed();
}

EntryListener* TextEntry::listener() const { return current; }

void TextEntry::change(std::string newText) {
    cut(newText, rules.maxCharacters);
    if (!current || newText == text)
        return;
    text = std::move(newText);
    const auto held = hold(current);
    current->entryChanged(std::string(text)); // a copy: the listener may open another entry
}

void TextEntry::feedText(std::string_view added) { change(text + std::string(added)); }

void TextEntry::feedErase() {
    // Walks back to the byte that starts the last character: in "aé" from 3 to 1, which leaves
    // "a". Empty text stays empty, and change() then reports nothing.
    std::size_t end = text.size();
    while (end > 0 && !startsCharacter(text[--end])) {
    }
    change(text.substr(0, end));
}

void TextEntry::feedWhole(std::string_view whole) { change(std::string(whole)); }

void TextEntry::feedReturn() {
    if (!current)
        return;
    if (rules.mode == 0)
        return feedText("\n");
    // A listener that opens another entry from entryReturned() raises the session, say from 4 to
    // 5, and the new entry stays open. Opening its own running entry again doesn't raise it, so
    // that one is closed.
    const unsigned returned = session;
    const auto held = hold(current);
    current->entryReturned(std::string(text));
    if (session == returned) // else the listener has opened the next one
        close();
}

void TextEntry::feedClosed() {
    // Emptied before the call, so a close() from inside entryEnded() finds nothing to do.
    EntryListener* listener = std::exchange(current, nullptr);
    if (!listener)
        return;
    text.clear(); // it may be a password
    const auto held = hold(listener);
    listener->entryEnded();
}

} // namespace engine
