// Where scripts keep values beyond one call. The store outlives the process; dictionary and global
// parameters live as long as it, and all script spaces share them.
#include "engine/files/store.h"
#include "scriptapi/functions.h"

#include <map>
#include <optional>

using Kelm::TinyBinary;

namespace {

// Keeps script values under string keys in three places. Storage keys go through
// getKeyWordForStorage, which checks their characters and adds a prefix, and then to the engine's
// store. Dictionary and global parameters lie in two maps that take any key as it is. Their
// getters search with find, so reading an unknown key answers an empty value and adds no entry.
std::map<std::string, std::string> g_Dictionary;
std::map<std::string, TinyBinary> g_GlobelParamMap;

// Compares ranges instead of asking isalnum, so the locale has no influence and the bytes of
// non-ASCII text are refused.
bool isKeyCharacter(char c) {
    return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '-' || c == '_';
}

// Scripts write only keys that begin with "c_". With "<:>" in front they read any key.
std::optional<std::string> getKeyWordForStorage(const std::string& key, bool rawReading) {
    // "score" becomes "c_score", and "<:>score" becomes "score" when reading. When writing, the
    // same key turns into "c_<:>score" and fails the character check. A bare "<:>" fails too, as
    // it needs at least one character behind it to count as raw.
    const bool raw = rawReading && key.starts_with("<:>") && key.size() > 3;
    std::string word = raw ? key.substr(3) : "c_" + key;
    if (!std::all_of(word.begin(), word.end(), isKeyCharacter))
        return {};
    return word;
}

std::string r_GetStorageKeyValue(std::string key) {
    const auto word = getKeyWordForStorage(key, true);
    return word ? engine::Store::get().text(*word) : "";
}

// A key with a forbidden character is dropped without telling the script. Each accepted value is
// flushed at once and doesn't wait for a later write.
void r_SetStorageKeyValue(std::string key, std::string value) {
    if (const auto word = getKeyWordForStorage(key, false)) {
        engine::Store::get().set(*word, value);
        engine::Store::get().flush();
    }
}

std::string r_GetDictionary(std::string key) {
    const auto found = g_Dictionary.find(key);
    return found == g_Dictionary.end() ? "" : found->second;
}
void r_SetDictionary(std::string key, std::string value) { g_Dictionary[key] = std::move(value); }
void r_CleanupDictionary(std::string key) { g_Dictionary.erase(key); }

TinyBinary r_GetGlobelParam(std::string key) {
    const auto found = g_GlobelParamMap.find(key);
    return found == g_GlobelParamMap.end() ? TinyBinary() : found->second;
}
// try_emplace leaves an existing value untouched, so several scripts can initialise the same key
// and the first one wins. SetGlobelParam overwrites instead.
void r_InitGlobelParam(std::string key, TinyBinary value) { g_GlobelParamMap.try_emplace(key, std::move(value)); }
void r_SetGlobelParam(std::string key, TinyBinary value) { g_GlobelParamMap[key] = std::move(value); }

}

const ScriptTable storageFunctions{
    everySpace,
    {
        SCRIPT_FN(GetStorageKeyValue),
        SCRIPT_FN(SetStorageKeyValue),
        SCRIPT_FN(GetDictionary),
        SCRIPT_FN(SetDictionary),
        SCRIPT_FN(CleanupDictionary),
        SCRIPT_FN(GetGlobelParam),
        SCRIPT_FN(InitGlobelParam),
        SCRIPT_FN(SetGlobelParam),
    },
};
