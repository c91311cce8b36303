// Tags group the records of a table across their ids. Scripts find records by a tag, and read the tags
// of a record.
#include "model/economy/produce_set.h"
#include "model/economy/property_set.h"
#include "model/social/social_set.h"
#include "scriptapi/functions.h"
#include "scriptapi/tables/rows.h"
#include "tables/drama.h"
#include "tables/faculties.h"
#include "tables/formations.h"
#include "tables/growth.h"
#include "tables/models.h"
#include "tables/production.h"
#include "tables/shops.h"
#include "tables/skills.h"
#include "tables/system.h"
#include "tables/training.h"

using namespace Config;
using Ints = std::vector<int>;

namespace {

// The tag is compared as u32 with the same bits, as the tables store it. Scripts that got a large
// tag as a negative int can therefore pass it back and still find it.
bool holds(const std::vector<u32>& tags, int tag) { return std::ranges::find(tags, u32(tag)) != tags.end(); }

// The member pointer alone picks the table, through Owner, and the list to search. Another table
// with a tag list of u32 needs only a new line in tagFunctions.
template<auto tags> Ints idsWithTag(int tag) {
    Ints found;
    // Each record is tested once, so one that carries the tag twice still appears once. The ids
    // come in the order of the table.
    for (const auto& record : Kelm::table<scriptapi::Owner<tags>>())
        if (holds((*record).*tags, tag))
            found.push_back(scriptapi::keyOf(*record));
    return found;
}

// The list is taken by value because it is cut down in place. Order and repeats stay: {3, 5, 3}
// with the filter {3} gives {3, 3}. A filter value that the record lacks adds nothing.
Ints filtered(Ints tags, const Ints& filter) { // an empty filter takes all
    if (!filter.empty())
        std::erase_if(tags, [&](int tag) { return std::ranges::find(filter, tag) == filter.end(); });
    return tags;
}

// An unknown id gives an empty list from `field`, and filtering leaves it empty, so scripts cannot
// tell it from a record without tags.
template<auto tags> Ints tagsOf(int id, Ints filter) { return filtered(field<tags>(id), filter); }

Ints r_GetProduceRuleFromTag(int tag) {
    Ints rules = intList(ProduceRuleInfoReader::getInstance().getProduceByTag(u32(tag)));
    // std::unique drops only equal neighbours: {7, 7, 9} becomes {7, 9}, but {7, 9, 7} would stay
    // as it is. The result is free of repeats only while the reader puts the entries of one rule
    // next to each other.
    rules.erase(std::unique(rules.begin(), rules.end()), rules.end()); // a rule may carry the tag twice
    return rules;
}

// The flag switches the source. Without it the answer comes from the rules table through
// r_GetProduceRuleFromTag; with it, from the lines in Produce_Set, whether or not their number
// matches the table.
Ints r_GetProduceProgressFromTag(int tag, bool runningOnly) {
    if (!runningOnly)
        return r_GetProduceRuleFromTag(tag);
    Ints rules;
    for (const Proto::ProduceLineStatus& line : Produce_Set::getInstance().getLines()) {
        const int id = int(line.pair.rule);
        const auto rule = recordOf<ProduceRuleInfo>(id);
        // Several lines can run the same rule, and the search in `rules` lets it in once, at the
        // place of its first line. The record is checked first because holds reads its tags; a
        // line whose rule has no record is passed over.
        if (rule && holds(rule->tags, tag) && std::ranges::find(rules, id) == rules.end())
            rules.push_back(id);
    }
    return rules;
}

// With runningOnly the Property_Set itself picks the groups by tag. Otherwise the whole table is
// searched, so the order of the two answers need not agree.
Ints r_GetCooldownFromTag(int tag, bool runningOnly) {
    return runningOnly ? Property_Set::getInstance().listCooldownGroupByTag(u32(tag))
                       : idsWithTag<&CooldownGroupInfo::tags>(tag);
}

Ints r_GetCampaignTypeFromTag(int tag, bool activeOnly) {
    Ints types = intList(CampaignTypeInfoReader::getInstance().listCampaignByTag(u32(tag)));
    // The predicate is true for types to be removed, hence the negation: a type stays only if
    // Social_Set finds a campaign for it. The order of the others does not change.
    if (activeOnly)
        std::erase_if(types, [](int type) { return !Social_Set::getInstance().findActivingCampaign(u32(type)); });
    return types;
}

// The count is that of the fund whose id is the tag.
Ints r_GetRoleFundFromTagForCount(int tag, int count) {
    // One number serves as both fund id and tag. For tag 12 and count 5, a fund 12 holding 5 lists
    // every fund tagged 12, and one holding 4 gives an empty list. The amounts of the listed funds
    // are not looked at.
    return Property_Set::getInstance().getRoleFund(tag) >= count ? idsWithTag<&FundTypeInfo::tags>(tag) : Ints();
}

}

// Most records have a pair of entries, ids by tag and tags by id, and both must name the same
// member. Cooldowns, production rules and campaigns find their ids through functions of their own,
// as these have a second source or go by a reader. GetCampaignByTag is a second name of
// GetCampaignTypeFromTag and takes the same two arguments.
const ScriptTable tagFunctions{
    everySpace,
    {
        script<"GetRolePropertyFromTag", &idsWithTag<&RolePropertyInfo::tags>>(),
        script<"GetRolePropertyTags", &tagsOf<&RolePropertyInfo::tags>>(),
        script<"GetRoleCraftFromTag", &idsWithTag<&CraftInfo::tags>>(),
        script<"GetRoleCraftTags", &tagsOf<&CraftInfo::tags>>(),
        script<"GetRoleFundFromTag", &idsWithTag<&FundTypeInfo::tags>>(),
        script<"GetRoleFundTags", &tagsOf<&FundTypeInfo::tags>>(),
        script<"GetTalentCategoryTrendFromTag", &idsWithTag<&FacultyTrendCategoryInfo::tags>>(),
        script<"GetTalentCategoryTrendTags", &tagsOf<&FacultyTrendCategoryInfo::tags>>(),
        script<"GetArrangedStyleFromTag", &idsWithTag<&ArrangedStyleInfo::tags>>(),
        script<"GetArrangedStyleTags", &tagsOf<&ArrangedStyleInfo::tags>>(),
        script<"GetCapsuleTypeFromTag", &idsWithTag<&CapsuleTypeInfo::tags>>(),
        script<"GetCapsuleTypeTags", &tagsOf<&CapsuleTypeInfo::tags>>(),
        script<"GetCapsuleTrainFromTag", &idsWithTag<&CapsuleFacultyTrainInfo::tags>>(),
        script<"GetCapsuleTrainTags", &tagsOf<&CapsuleFacultyTrainInfo::tags>>(),
        script<"GetShopFromTag", &idsWithTag<&shopInfo::tags>>(),
        script<"GetShopTags", &tagsOf<&shopInfo::tags>>(),
        script<"GetCommodityFromTag", &idsWithTag<&commodityInfo::tags>>(),
        script<"GetCommodityTags", &tagsOf<&commodityInfo::tags>>(),
        script<"GetSkillFromTag", &idsWithTag<&SkillInfo::skillTags>>(),
        script<"GetSkillTags", &tagsOf<&SkillInfo::skillTags>>(),
        script<"GetTraitFromTag", &idsWithTag<&UnitTraitTypeInfo::tags>>(),
        script<"GetTraitTags", &tagsOf<&UnitTraitTypeInfo::tags>>(),
        script<"GetFormationTypeFromTag", &idsWithTag<&FormationTypeInfo::tags>>(),
        script<"GetFormationTypeTags", &tagsOf<&FormationTypeInfo::tags>>(),
        script<"GetSystemBroadcastFromTag", &idsWithTag<&SystemBroadcastInfo::tags>>(),
        script<"GetSystemBroadcastTags", &tagsOf<&SystemBroadcastInfo::tags>>(),
        script<"GetQuestIdFromTag", &idsWithTag<&QuestAchievementInfo::tags>>(),
        script<"GetQuestIdTags", &tagsOf<&QuestAchievementInfo::tags>>(),
        script<"GetRoleModelFromTag", &idsWithTag<&roleModelInfo::tags>>(),
        script<"GetRoleModelTags", &tagsOf<&roleModelInfo::tags>>(),
        script<"GetCraftTrendFromTag", &idsWithTag<&CraftTrendCategoryInfo::tags>>(),
        script<"GetCraftTrendTags", &tagsOf<&CraftTrendCategoryInfo::tags>>(),
        SCRIPT_FN(GetCooldownFromTag),
        script<"GetCooldownTags", &tagsOf<&CooldownGroupInfo::tags>>(),
        SCRIPT_FN(GetProduceRuleFromTag),
        script<"GetProduceRuleTags", &tagsOf<&ProduceRuleInfo::tags>>(),
        SCRIPT_FN(GetCampaignTypeFromTag),
        script<"GetCampaignTypeTags", &tagsOf<&CampaignTypeInfo::tags>>(),
        script<"GetCampaignByTag", &r_GetCampaignTypeFromTag>(),
        SCRIPT_FN(GetProduceProgressFromTag),
        SCRIPT_FN(GetRoleFundFromTagForCount),
    }};
