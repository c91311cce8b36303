// What a script asks for in vain costs a warning in the log, the first time: nothing else would tell its author
// why a widget stays away, or stays as it was.
#pragma once

#include <string>

enum class IfMissing { tell, fine }; // fine: the game does without it

// "badgge: no such picture(cards_screen:open)". No name asks for nothing.
void reportMissing(const char* kind, const std::string& name);
void reportOnce(const std::string& text); // followed by the place

// The row of a table by its name; null: there is none.
template<class Reader> auto findNamed(const char* kind, const std::string& name, IfMissing missing = IfMissing::tell) {
    const auto row = Reader::getInstance().getItemFromName(name);
    if (!row && missing == IfMissing::tell)
        reportMissing(kind, name);
    return row;
}
