/*
 * Picks the look of a unit from its skill levels, and finds traits by property and skills by
 * template and level. The reverse lookups, from a property to traits and from a skill to its
 * template, read maps that index() fills, so they find nothing until it has run over the loaded
 * records.
 */
#include "tables/growth.h"

#include "tables/reading/data_reader_codec.h"

template struct Kelm::TableCodec<Config::UnitAppearanceInfo>;
template struct Kelm::TableCodec<Config::UnitTraitTypeInfo>;
template struct Kelm::TableCodec<Config::UnitTraitGrowthRuleInfo>;
template struct Kelm::TableCodec<Config::AttributeGrowthTemplateInfo>;
template struct Kelm::TableCodec<Config::SkillGrowthTemplateInfo>;

Config::UnitAppearanceDetail
UnitAppearanceInfoReader::matchUnitAppearanceDetail(const Config::UnitAppearanceInfo& appearance,
                                                    const std::vector<Proto::SkillFacultyPair>& skills) {
    // A skill listed twice counts with its last level.
    std::map<u32, int> levels;
    for (const Proto::SkillFacultyPair& skill : skills)
        levels[skill.skillTemplateId] = skill.level;
    // A rule from 0 to 0 holds when the skill is absent or at level 0, while one from 1 to 5 fails
    // without it.
    const auto holds = [&](const Config::SkillFacultyMatchRule& rule) {
        const int level = Kelm::valueOf(levels, rule.skillTemplateId);
        return rule.minLevel <= level && level <= rule.maxLevel;
    };
    // A match without rules holds for any unit, so the entries after it are never reached.
    for (const Config::UnitAppearanceMatch& match : appearance.details)
        if (std::ranges::all_of(match.rules, holds))
            return match.detail;
    return appearance.detail;
}

void UnitTraitTypeInfoReader::index() {
    for (const Record& trait : *this)
        for (const u32 property : trait->effectingPropertyIds)
            effectedBy[property].push_back(trait->traitId);
}

const std::vector<u32>& UnitTraitTypeInfoReader::getTraitsEffectedByProperty(u32 property) const {
    return Kelm::listOf(effectedBy, property);
}

// Every level is scanned, so a skill that appears only at level 3 still leads to its template.
void SkillGrowthTemplateInfoReader::index() {
    for (const Record& growth : *this)
        for (const auto& level : growth->levels)
            for (const auto& skill : level.skills)
                templateOfSkill[skill.skillId] = growth->skillTemplateId;
}

u32 SkillGrowthTemplateInfoReader::getSkillGrowthTemplateFromSkillId(int skill) const {
    return Kelm::valueOf(templateOfSkill, u32(skill));
}

const std::vector<Config::CarryingSkillDesc>& SkillGrowthTemplateInfoReader::getSkillList(u32 skillTemplate,
                                                                                          int level) const {
    static const std::vector<Config::CarryingSkillDesc> none;
    const Record growth = getItem(skillTemplate);
    // Empty levels must leave here: clamp below would get an upper bound of -1 under its lower
    // bound of 0, which is undefined.
    if (!growth || growth->levels.empty())
        return none;
    // With five levels, 9 becomes 4 and -1 becomes 0.
    return growth->levels[std::size_t(std::clamp(level, 0, int(growth->levels.size()) - 1))].skills;
}

void SkillGrowthTemplateInfoReader::getSkillList(const std::vector<Proto::SkillFacultyPair>& skills,
                                                 std::vector<Config::CarryingSkillDesc>& out) const {
    for (const Proto::SkillFacultyPair& skill : skills) {
        const auto& carried = getSkillList(skill.skillTemplateId, skill.level);
        out.insert(out.end(), carried.begin(), carried.end());
    }
}
