// Which language the player reads and hears, which variant of the models shows, and the lines of the
// characters.
#include "engine/audio/audio.h"
#include "engine/files/store.h"
#include "framework/text/text.h"
#include "scriptapi/functions.h"
#include "scriptapi/tables/rows.h"
#include "tables/drama.h"
#include "tables/language.h"
#include "tables/models.h"
#include "tables/system.h"

using engine::Store;
using Texts = std::vector<std::string>;

namespace {

// Languages

int r_GetSystemLanguageId() { return g_systemLanguageType; }
void r_SetSystemLanguage(int language) { setTextLanguage(language); }

std::vector<int> r_GetSystemAllowLanguageList() {
    const auto settings = GlobalConfigInfoReader::getInstance().getItem(1);
    return settings ? std::vector<int>(settings->allowedLanguages.begin(), settings->allowedLanguages.end())
                    : std::vector<int>();
}

Texts r_GetSystemAllowCVLanguageCodeList() {
    const auto settings = GlobalConfigInfoReader::getInstance().getItem(1);
    return settings ? Texts(settings->allowedCVLanguages.begin(), settings->allowedCVLanguages.end()) : Texts();
}
bool isAllowedVoice(const std::string& code) {
    const Texts codes = r_GetSystemAllowCVLanguageCodeList();
    return std::find(codes.begin(), codes.end(), code) != codes.end();
}

std::string r_GetCVLanguageCode() { return g_globalCVLanguageName; }
void r_SetCVLanguageCode(std::string code) {
    if (isAllowedVoice(code))
        setVoiceLanguage(code);
}
void r_SetModelCVLanguageCode(int modelId, std::string code) {
    if (isAllowedVoice(code))
        RoleModelCacheManager::sharedManager().modifyModelCVLanguage(modelId, code);
}

// Groups of model resources. Those of single models are stored as "3:2,5:1": model 3 uses group 2. That
// text is for the scripts only; no start takes groups from it.

std::vector<int> r_GetAllowModelGroup() { return {1}; }

int r_GetGlobalModelResGroup() { return Store::get().number("system_model_group"); }
void r_SetGlobalModelResGroup(int group) { Store::get().set("system_model_group", group); }

// The entry of the model, and the group in it.
std::pair<Texts::iterator, int> findGroup(Texts& entries, int modelId) {
    for (auto entry = entries.begin(); entry != entries.end(); ++entry) {
        Texts parts;
        Kelm::splitString(*entry, parts, ":");
        if (parts.size() == 2 && parts[0] == std::to_string(modelId))
            return {entry, std::atoi(parts[1].c_str())};
    }
    return {entries.end(), -1};
}
Texts storedGroups() { return Wrap::stringTrimmedToken(Store::get().text("custom_model_group"), ","); }

int r_GetRoleModelResGroup(int modelId) {
    Texts entries = storedGroups();
    return findGroup(entries, modelId).second;
}

void r_SetRoleModelResGroup(int modelId, int group) {
    Texts entries = storedGroups();
    const bool isFirst = entries.empty();
    if (const auto old = findGroup(entries, modelId).first; old != entries.end())
        entries.erase(old);
    if (group >= 0 || isFirst)
        entries.push_back(std::to_string(modelId) + ":" + std::to_string(group));

    std::string text;
    for (const std::string& entry : entries)
        text += (text.empty() ? "" : ",") + entry;
    Store::get().set("custom_model_group", text);
    RoleModelCacheManager::sharedManager().setRoleModelCustomGrpup(modelId, group);
}

// Lines of the characters

std::string inOurLanguage(const Texts& texts) {
    const std::size_t language = std::size_t(g_systemLanguageType);
    return language < texts.size() ? texts[language] : "";
}
std::string r_GetTextWithDialogueStyleId(int lineId) {
    const auto line = RoleModelCacheManager::sharedManager().getDialogueParamItem(lineId);
    return line->lineId == 0 ? "" : inOurLanguage(line->texts);
}
std::string r_GetDescriptionWithDialogueStyleId(int lineId) {
    const auto line = RoleModelCacheManager::sharedManager().getDialogueParamItem(lineId);
    return line->lineId == 0 ? "" : inOurLanguage(line->descriptions);
}
int r_GetExpressionIdWithDialogueStyleId(int) { return 1; }

template<class Call> void eachVoiceOfDrama(int dramaId, const Texts& keys, Call call) {
    const auto drama = DramaScriptReader::getInstance().getItemWithId(u32(dramaId));
    if (!drama)
        return;
    for (const Config::DramaScriptItem& entry : drama->entries)
        for (const auto& [key, file] : entry.additions)
            if (file.ends_with(".mp3") && (keys.empty() || std::find(keys.begin(), keys.end(), key) != keys.end()))
                call("dramaRes/" + file);
}
void r_PreloadVoiceWithDramaId(int dramaId, Texts keys) {
    eachVoiceOfDrama(dramaId, keys, [](const std::string& file) { engine::Audio::get().preloadEffect(file); });
}
void r_UnloadVoiceWithDramaId(int dramaId, Texts keys) {
    eachVoiceOfDrama(dramaId, keys, [](const std::string& file) { engine::Audio::get().unloadEffect(file); });
}

}

const ScriptTable languageFunctions{
    everySpace,
    {
        SCRIPT_FN(GetSystemLanguageId),
        SCRIPT_FN(SetSystemLanguage),
        SCRIPT_FN(GetSystemAllowLanguageList),
        script<"GetLanguageCode", &field<&Config::LanguageConfigInfo::code>>(),
        script<"GetLanguageDescription", &field<&Config::LanguageConfigInfo::description>>(),
        SCRIPT_FN(GetSystemAllowCVLanguageCodeList),
        SCRIPT_FN(GetCVLanguageCode),
        SCRIPT_FN(SetCVLanguageCode),
        SCRIPT_FN(SetModelCVLanguageCode),

        SCRIPT_FN(GetAllowModelGroup),
        SCRIPT_FN(GetGlobalModelResGroup),
        SCRIPT_FN(SetGlobalModelResGroup),
        SCRIPT_FN(GetRoleModelResGroup),
        SCRIPT_FN(SetRoleModelResGroup),

        SCRIPT_FN(GetTextWithDialogueStyleId),
        SCRIPT_FN(GetDescriptionWithDialogueStyleId),
        SCRIPT_FN(GetExpressionIdWithDialogueStyleId),
        SCRIPT_FN(PreloadVoiceWithDramaId),
        SCRIPT_FN(UnloadVoiceWithDramaId),
    },
};
