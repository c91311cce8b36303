// The languages of the running game. The tables of the global settings and of the languages choose
// them when they load; the launch and the scripts may set them too.
#pragma once

#include <string>

extern int g_systemLanguageType;           // id of the text language, an index into lists of texts
extern int g_defaultLanguageType;          // the first one that the game allows
extern std::string g_globalCVLanguageName; // code of the voice language; empty: not chosen yet
