// The player's typing. It draws nothing: the listener shows the text. One entry is open at a
// time, and every change reports the whole text (UTF-8).
#pragma once

#include "engine/base/current.h"

#include <string>
#include <string_view>

namespace engine {

struct EntryRules {
    int maxCharacters = 0; // 0: no limit; what goes beyond is cut
    int mode = 6;          // 0: several lines
    int flag = 4;          // 0: a password

    bool operator==(const EntryRules&) const = default;
};

struct EntryListener {
    virtual ~EntryListener(); // closes its entry without a call
    virtual void entryBegan() = 0;
    virtual void entryChanged(const std::string& text) = 0;
    virtual void entryReturned(const std::string& text) = 0;
    virtual void entryEnded() = 0;
};

class TextEntry : public Current<TextEntry> {
public:
    // Closes another entry first. entryBegan() comes inside open(), entryEnded() inside close(). For an open
    // entry only its keyboard is opened again: in the background a phone puts it away.
    void open(EntryListener& listener, std::string text, EntryRules rules);
    void setRules(EntryRules rules); // an open keyboard is opened again with them
    void setText(std::string text);  // the owner has changed it; unreported
    void close();
    EntryListener* listener() const; // null while closed

    void feedText(std::string_view added);
    void feedErase();                      // the last character
    void feedWhole(std::string_view text); // from a phone's own edit line
    void feedReturn();                     // ends the entry, or adds a line break when there may be several
    void feedClosed();                     // the player has put the keyboard away

private:
    friend EntryListener;

    void change(std::string text);

    EntryListener* current = nullptr;
    std::string text;
    EntryRules rules;
    unsigned session = 0; // one for each entry that began
    bool opening = false;
};

} // namespace engine
