/*
 * Passes freshly loaded settings on to the choice of languages and sorts campaigns for lookup. The
 * index() methods do the work after the records are there; the list methods only read the maps
 * these have filled.
 */
#include "tables/system.h"

#include "tables/language.h"
#include "tables/reading/data_reader_codec.h"

template struct Kelm::TableCodec<Config::GlobalConfigInfo>;
template struct Kelm::TableCodec<Config::LanguageConfigInfo>;
template struct Kelm::TableCodec<Config::ClientCustomKeyInfo>;
template struct Kelm::TableCodec<Config::SystemBroadcastInfo>;
template struct Kelm::TableCodec<Config::CampaignTypeInfo>;
template struct Kelm::TableCodec<Config::CampaignScheduleInfo>;

void GlobalConfigInfoReader::index() {
    // An empty table has no first record to dereference, so no voice language is chosen from it.
    if (!empty())
        chooseVoiceLanguage(**begin());
}

void LanguageConfigInfoReader::index() { chooseTextLanguage(*this); }

void CampaignTypeInfoReader::index() {
    // A campaign with tags 2 and 6 is filed under both, and likewise under each property it has a
    // bonus for.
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
    // Keeps the records themselves, not their ids, so callers need no second lookup.
    for (const Record& schedule : *this)
        byType[schedule->campaignType].push_back(schedule);
}

const std::vector<CampaignScheduleInfoReader::Record>&
CampaignScheduleInfoReader::listScheduleByType(u32 campaignType) const {
    return Kelm::listOf(byType, campaignType);
}
