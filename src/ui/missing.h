// What is asked for by name and isn't there costs a warning in the log, one for each name: nothing else would
// tell the author of a script why a widget stays away.
#pragma once

#include <string>

enum class IfMissing { tell, fine }; // fine: the game does without it

// "badgge: no such picture(cards_screen:open)". No name asks for nothing.
void reportMissing(const char* kind, const std::string& name);

// The row of a table by its name; null: there is none.
template<class Reader> auto findNamed(const char* kind, const std::string& name, IfMissing missing = IfMissing::tell) {
    const auto row = Reader::getInstance().getItemFromName(name);
    if (!row && missing == IfMissing::tell)
        reportMissing(kind, name);
    return row;
}
