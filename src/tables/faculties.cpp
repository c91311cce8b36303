/*
 * Finds trend items in faculty groups and gathers effects and rule contents from lists of ids. The
 * results are pointers into table records or the caller's own vector, not copies, so they hold
 * only while those live unchanged.
 */
#include "tables/faculties.h"

#include "tables/reading/data_reader_codec.h"

template struct Kelm::TableCodec<Config::FacultyGrowthRuleInfo>;
template struct Kelm::TableCodec<Config::FacultyTrendGroupInfo>;
template struct Kelm::TableCodec<Config::FacultyTrendCategoryInfo>;
template struct Kelm::TableCodec<Config::FacultyExtendLinkInfo>;
template struct Kelm::TableCodec<Config::FacultyAttributeParamRuleInfo>;

const Config::FacultyTrendItemConfig*
FacultyTrendGroupReader::findTrendItem(const std::vector<Config::FacultyTrendItemConfig>& items, u16 trend) {
    const auto found = std::ranges::find(items, trend, &Config::FacultyTrendItemConfig::trend);
    return found == items.end() ? nullptr : &*found;
}

// The local group is released on return, so the pointer relies on the reader still holding that
// record.
const Config::FacultyTrendItemConfig* FacultyTrendGroupReader::findTrendItem(u32 trendGroup, u16 trend) const {
    const Record group = getItem(trendGroup);
    return group ? findTrendItem(group->trendItems, trend) : nullptr;
}

// The given effects come first, then those of each link in the order of linkIds. Unknown ids are
// skipped, and a repeated id adds its effects again.
FacultyExtendLinkInfoReader::Effects
FacultyExtendLinkInfoReader::storeExtendList(const std::vector<Config::FacultyExtendEffect>& effects,
                                             const std::vector<u32>& linkIds) const {
    Effects all;
    for (const auto& effect : effects)
        all.push_back(&effect);
    for (const u32 id : linkIds)
        if (const Record link = getItem(id))
            for (const auto& effect : link->extendEffects)
                all.push_back(&effect);
    return all;
}

FacultyExtendLinkInfoReader::Effects
FacultyExtendLinkInfoReader::storeExtendList(const std::vector<u32>& linkIds) const {
    // The empty temporary list is harmless, as no pointer into it is kept.
    return storeExtendList({}, linkIds);
}

// Unknown ids leave no gap, so the result can be shorter than paramRuleIds and positions need not
// correspond.
std::vector<const Config::FacultyAttributeRuleWithParam*>
FacultyAttributeParamRuleInfoReader::storeContentList(const std::vector<u32>& paramRuleIds) const {
    std::vector<const Config::FacultyAttributeRuleWithParam*> contents;
    for (const u32 id : paramRuleIds)
        if (const Record rule = getItem(id))
            contents.push_back(&rule->content);
    return contents;
}
