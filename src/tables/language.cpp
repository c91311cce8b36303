#include "tables/language.h"

#include "engine/base/log.h"
#include "engine/files/store.h"
#include "host/host.h"
#include "tables/system.h"

#include <algorithm>
#include <strings.h>

using engine::Store;

int g_systemLanguageType = 0;
int g_defaultLanguageType = 0;
std::string g_globalCVLanguageName;

void resetLanguages(const std::string& voice) {
    g_systemLanguageType = g_defaultLanguageType = 0;
    g_globalCVLanguageName = voice;
}

void chooseVoiceLanguage(const Config::GlobalConfigInfo& settings) {
    if (!g_globalCVLanguageName.empty())
        return;
    const std::string chosen = Store::get().text("system_cv_language");
    g_globalCVLanguageName = chosen.empty() ? settings.defaultCVLanguage : chosen;
}

// Java names it in "zh_CN_#Hans" and "sr__#Latn".
static std::string withoutScript(std::string locale) {
    locale.resize(std::min(locale.find("_#"), locale.size()));
    if (locale.ends_with('_'))
        locale.pop_back();
    return locale;
}

void chooseTextLanguage(const LanguageConfigInfoReader& languages) {
    const auto settings = GlobalConfigInfoReader::getInstance().getItem(1);
    const std::vector<u8> allowed = settings ? settings->allowedLanguages : std::vector<u8>();
    const auto isAllowed = [&](int language) { return std::ranges::find(allowed, language) != allowed.end(); };

    g_systemLanguageType = g_defaultLanguageType = allowed.empty() ? 0 : allowed.front();
    if (const int chosen = Store::get().number("system_language", -1); isAllowed(chosen)) {
        g_systemLanguageType = chosen;
        return;
    }
    Host* const host = Host::find();
    const std::string locale = host ? host->getSystemLocalLanguage() : "";
    for (const std::string& code : {locale, withoutScript(locale)})
        for (const auto& language : languages) {
            if (strcasecmp(language->code.c_str(), code.c_str()) != 0 || !isAllowed(language->languageId))
                continue;
            g_systemLanguageType = language->languageId;
            engine::logLine("languageCode: %d", g_systemLanguageType);
            return;
        }
}

void setVoiceLanguage(const std::string& code) {
    g_globalCVLanguageName = code;
    Store::get().set("system_cv_language", code);
    Store::get().flush();
}

void setTextLanguage(int language) {
    g_systemLanguageType = language;
    Store::get().set("system_language", language);
}
