/*
 * Finds the conversion rule for a fund and tone, and the absorb groups that fit a faculty
 * category.
 */
#include "tables/tones.h"

#include "tables/reading/data_reader_codec.h"

template struct Kelm::TableCodec<Config::CapsuleToneTypeInfo>;
template struct Kelm::TableCodec<Config::CapsuleToneConvertInfo>;
template struct Kelm::TableCodec<Config::CapsuleAbsorbRuleInfo>;

CapsuleToneConvertInfoReader::Record CapsuleToneConvertInfoReader::getToneConvertItemFromFund(u16 fund,
                                                                                              u8 toneType) const {
    // Only the first source fund counts: a rule with funds 3 and 7 is found by 3, not by 7. The
    // empty check must come before front().
    return findFirst([&](const Config::CapsuleToneConvertInfo& rule) {
        return !rule.sourceFunds.empty() && rule.sourceFunds.front() == fund && rule.toneType == toneType;
    });
}

std::vector<const Config::CapsuleAbsorbGroup*>
CapsuleAbsorbRuleReader::matchRuleGroups(const Config::CapsuleAbsorbRuleItem& item, u8 category) {
    std::vector<const Config::CapsuleAbsorbGroup*> groups;
    // Groups keep their order in the item, and one that lists the category twice is still taken
    // once.
    for (const Config::CapsuleAbsorbGroup& group : item.groups)
        if (std::ranges::count(group.categories, category) != 0)
            groups.push_back(&group);
    return groups;
}
