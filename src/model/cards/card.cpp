/*
 * Answers questions about a single card from the loaded tables: what its phase configures, which
 * status a faculty has when the card doesn't list it, and how experience turns into levels and
 * back. Type and category lead to a growth curve, and both directions of the experience arithmetic
 * walk its levels. The defaults of missing faculties come from that same walk, started at level 0
 * with no experience.
 */
#include "model/cards/card.h"

#include "framework/numbers.h"
#include "tables/faculties.h"

#include <algorithm>

namespace {

FacultyGrowthRuleInfoReader::Record curveOf(u32 type, u8 category) {
    const auto info = CapsuleTypeInfoReader::getInstance().getItem(type);
    const auto* growth =
        info ? CapsuleTypeInfoReader::findFacultyGrowthConfig(info->facultyGrowths, category) : nullptr;
    return growth ? FacultyGrowthRuleInfoReader::getInstance().getItem(growth->growthRuleId) : nullptr;
}

u16 defaultTrendOf(Proto::CapsulePhaseType phase, u8 category) {
    const auto* config = findFacultyConfig(phase, category);
    if (!config || config->limit.trendGroupId == 0)
        return 0;
    const auto group = FacultyTrendGroupReader::getInstance().getItem(config->limit.trendGroupId);
    return group ? group->defaultTrend : 0;
}

}

// The search runs backwards, so of two entries with levels 3 and then 5 it finds the 5. The
// pointer leads into the card's own vector and is lost when that changes.
const Faculty* Card::find(u8 category) const {
    const auto found = std::ranges::find(faculties.rbegin(), faculties.rend(), category, &Faculty::category);
    return found == faculties.rend() ? nullptr : &*found;
}

Card Proto::CapsuleQueryDesc::card() const {
    Card card{type, phase, {}};
    for (const FacultyCategoryPair& pair : faculties)
        card.faculties.push_back({pair.category, pair.trend, pair.level});
    return card;
}

const Config::CapsuleFacultyCategory* findFacultyConfig(Proto::CapsulePhaseType phase, u8 category) {
    const auto info = CapsulePhaseInfoReader::getInstance().getItem(phase);
    return info ? CapsulePhaseInfoReader::findFacultyConfig(info->facultyCategories, category) : nullptr;
}

int countFacultyConfigs(Proto::CapsulePhaseType phase, u8 category) {
    const auto info = CapsulePhaseInfoReader::getInstance().getItem(phase);
    return info ? int(std::ranges::count(info->facultyCategories, category, &Config::CapsuleFacultyCategory::faculty))
                : 0;
}

Faculty storeCarryStatus(const Card& card, u8 category) {
    Faculty faculty = storeQuaryStatus(card, category);
    // A faculty that is present with trend 0 keeps the 0; only an absent one gets the default.
    if (!card.find(category))
        faculty.trend = defaultTrendOf(card.phaseType(), category);
    return faculty;
}

Faculty storeQuaryStatus(const Card& card, u8 category) {
    if (const Faculty* faculty = card.find(category))
        return *faculty;
    // Even no experience climbs past levels that need nothing: needs of 0, 0 and 100 for levels 0
    // to 2 give level 1. Without a curve the level is -1.
    return {.category = category, .level = getFacultyExcpetLevelForExp(card.type, category, 0, 0)};
}

int getFacultyLevelFrom(const Proto::CapsuleQueryDesc& desc, u8 category) {
    const Card card = desc.card();
    return card.find(category) ? card.find(category)->level : 0;
}

int getFacultyTrendFrom(const Proto::CapsuleQueryDesc& desc, u8 category) {
    const Card card = desc.card();
    return card.find(category) ? card.find(category)->trend : -1;
}

u16 getWaiguantexingID(u32 type, u8 phase) { return CapsulePhaseInfoReader::getInstance().getAppearance(type, phase); }

// The subtraction is done in 64 bits because a very low phase would overflow an int.
int getGradeFromPhase(int phase) { return phase > 6 ? 6 : saturate(7 - i64(phase)); }

int getCardFormationDeployTag(u32 type) {
    const auto info = CapsuleTypeInfoReader::getInstance().getItem(type);
    return info ? info->formationDeployTag : -1;
}

i64 getFacultyEarnedTotalExp(u32 type, u8 category, i64 level, int experience, i64 fromLevel) {
    const auto curve = curveOf(type, category);
    // Only the target level is checked, since the loop below starts at 0 or later and ends at that
    // level.
    if (!curve || level < 0 || level >= std::ssize(curve->levels))
        return -1;
    i64 total = experience;
    // A level's need is paid on entering it, so that of the starting level is left out. With needs
    // 0, 10, 20, 30, going from level 1 to 5 points within level 3 takes 5 + 20 + 30 = 55.
    for (i64 passed = std::max<i64>(fromLevel + 1, 0); passed <= level; ++passed)
        total += curve->levels[std::size_t(passed)].experience;
    return total;
}

i64 getCardEarnedTotalExp(u32 type, i64 level, int experience, i64 fromLevel) {
    return getFacultyEarnedTotalExp(type, levelFaculty, level, experience, fromLevel);
}

int getCardNeedExp(u32 type, u8 category, i64 fromLevel, i64 toLevel) {
    return saturate(getFacultyEarnedTotalExp(type, category, toLevel, 0, fromLevel));
}

int getFacultyExcpetLevelForExp(u32 type, u8 category, i64 experience, int level) {
    const auto curve = curveOf(type, category);
    if (!curve)
        return -1;
    const auto needs = [&](int step) { return curve->levels[std::size_t(step)].experience; };
    const int highest = std::max(int(curve->levels.size()) - 1, 0);

    level = std::max(level, 0);
    // A loss reads the need of the level it leaves, so it must start on the curve. A gain from
    // beyond the end reads nothing and leaves the level as it is.
    if (experience < 0)
        level = std::min(level, highest);
    // With needs 0, 10, 20, 30, losing 25 at the start of level 3 gives back 30 and ends at level
    // 2 with 5 left. Debt that remains at level 0 is dropped.
    while (experience < 0 && level > 0)
        experience += needs(level--);
    while (level < highest && experience >= needs(level + 1))
        experience -= needs(++level);
    return level;
}

int getCardExcpetLevelForExp(u32 type, i64 experience, int level) {
    return getFacultyExcpetLevelForExp(type, levelFaculty, experience, level);
}
