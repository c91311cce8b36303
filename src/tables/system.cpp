#include "tables/system.h"

#include "engine/base/log.h"
#include "engine/files/store.h"
#include "host/host.h"
#include "tables/language.h"
#include "tables/reading/data_reader_codec.h"

#include <strings.h>

template struct Kelm::TableCodec<Config::GlobalConfigInfo>;
template struct Kelm::TableCodec<Config::LanguageConfigInfo>;
template struct Kelm::TableCodec<Config::ClientCustomKeyInfo>;
template struct Kelm::TableCodec<Config::SystemBroadcastInfo>;
template struct Kelm::TableCodec<Config::CampaignTypeInfo>;
template struct Kelm::TableCodec<Config::CampaignScheduleInfo>;

int g_systemLanguageType = 0;
int g_defaultLanguageType = 0;
std::string g_globalCVLanguageName;

void GlobalConfigInfoReader::index() {
    if (!g_globalCVLanguageName.empty() || empty())
        return;
    const std::string chosen = engine::Store::get().text("system_cv_language");
    g_globalCVLanguageName = chosen.empty() ? (*begin())->defaultCVLanguage : chosen;
}

void LanguageConfigInfoReader::index() {
    const auto settings = GlobalConfigInfoReader::getInstance().getItem(1);
    const std::vector<u8> allowed = settings ? settings->allowedLanguages : std::vector<u8>();
    const auto isAllowed = [&](int language) { return std::ranges::find(allowed, language) != allowed.end(); };

    g_systemLanguageType = g_defaultLanguageType = allowed.empty() ? 0 : allowed.front();
    if (const int chosen = engine::Store::get().number("system_language", -1); isAllowed(chosen)) {
        g_systemLanguageType = chosen;
        return;
    }
    Host* const host = Host::find();
    const std::string locale = host ? host->getSystemLocalLanguage() : "";
    for (const Record& language : *this) {
        if (strcasecmp(language->code.c_str(), locale.c_str()) != 0 || !isAllowed(language->languageId))
            continue;
        g_systemLanguageType = language->languageId;
        engine::logLine("languageCode: %d", g_systemLanguageType);
        return;
    }
}

void CampaignTypeInfoReader::index() {
    for (const Record& campaign : *this) {
        for (const u32 tag : campaign->tags)
            Kelm::addOnce(byTag, tag, campaign->campaignTypeId);
        for (const auto& bonus : campaign->properties)
            Kelm::addOnce(byProperty, bonus.property, campaign->campaignTypeId);
    }
}

const std::vector<u32>& CampaignTypeInfoReader::listCampaignByTag(u32 tag) const { return Kelm::listOf(byTag, tag); }

const std::vector<u32>& CampaignTypeInfoReader::listCampaignByProperty(u32 propertyId) const {
    return Kelm::listOf(byProperty, propertyId);
}

void CampaignScheduleInfoReader::index() {
    for (const Record& schedule : *this)
        byType[schedule->campaignType].push_back(schedule);
}

const std::vector<CampaignScheduleInfoReader::Record>&
CampaignScheduleInfoReader::listScheduleByType(u32 campaignType) const {
    return Kelm::listOf(byType, campaignType);
}
