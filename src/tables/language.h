// The languages of the running game. Whoever needs them reads them here; only these functions set them.
#pragma once

#include <string>

namespace Config {
struct GlobalConfigInfo;
}
struct LanguageConfigInfoReader;

extern int g_systemLanguageType;           // id of the text language, an index into lists of texts
extern int g_defaultLanguageType;          // the first one that the game allows
extern std::string g_globalCVLanguageName; // code of the voice language; empty: not chosen yet

void resetLanguages(const std::string& voice = {}); // at a start of the game, which may force a voice

// What the player chose at last, or else what the game and the device suggest. The tables ask for it when
// they load. A voice stays once it is chosen.
void chooseVoiceLanguage(const Config::GlobalConfigInfo& settings);
void chooseTextLanguage(const LanguageConfigInfoReader& languages);

void setVoiceLanguage(const std::string& code); // the player chooses, for the next starts too
void setTextLanguage(int language);
