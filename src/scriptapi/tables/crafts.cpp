// What the levels of a craft are worth.
#include "framework/numbers.h"
#include "model/city/building_rules.h"
#include "scriptapi/functions.h"
#include "scriptapi/tables/rows.h"
#include "tables/economy.h"
#include "tables/production.h"

#include <set>

using namespace Config;

namespace {

// Answers questions about crafts and building models from the table rows. The first row of a craft
// stands for its baseLevel, so index and level differ by that number: a baseLevel of 1 with 5 rows
// ends at level 5. Functions that take an index count from 0, while those that answer a level add
// baseLevel. Totals are built in 64 bits and saturated on their way to the script.
int maxLevel(const CraftInfo& craft) { return saturate(i64(craft.baseLevel) + i64(craft.levels.size()) - 1); }

// Adds the experience up to and including lastIndex: rows of 10, 20 and 30 with lastIndex 2 give
// 60. An index behind the last row gives -1, and a negative one gives 0 because the loop never
// runs.
int r_GetCraftTotalExp(int id, int lastIndex) {
    const auto craft = recordOf<CraftInfo>(id);
    if (!craft || lastIndex >= int(craft->levels.size()))
        return -1;
    i64 total = 0;
    for (int i = 0; i <= lastIndex; ++i)
        total += craft->levels[std::size_t(i)].experience;
    return saturate(total);
}

// Finds the first level on which a single effect reaches the value; effects aren't added up. With
// baseLevel 1, rows of 5, 10 and 15 and a wanted value of 8, the answer is level 2. A missing
// craft ends the loop at once and gives -1.
int r_GetCraftLevelForProperty(int id, int property, int value) {
    const auto craft = recordOf<CraftInfo>(id);
    for (std::size_t i = 0; craft && i < craft->levels.size(); ++i)
        for (const CraftPropertyEffect& effect : craft->levels[i].effects)
            if (effect.property == u32(property) && effect.value >= value)
                return saturate(craft->baseLevel + i);
    return -1;
}

// Takes the first effect that has the property, whereas GetPropertyValueByCraftTrend adds up all
// that match.
int r_GetPropertyValueByCraft(int property, int id, int index) {
    const auto craft = recordOf<CraftInfo>(id);
    if (const auto* level = craft ? itemAt(craft->levels, index) : nullptr)
        for (const CraftPropertyEffect& effect : level->effects)
            if (effect.property == u32(property))
                return effect.value;
    return 0;
}

i64 sumOf(const std::vector<CraftPropertyEffect>& effects, int property) {
    i64 sum = 0;
    for (const CraftPropertyEffect& effect : effects)
        if (effect.property == u32(property))
            sum += effect.value;
    return sum;
}

int r_GetPropertyValueByCraftTrend(int property, int id, int trendId, int index) {
    const auto craft = recordOf<CraftInfo>(id);
    const auto* level = craft ? itemAt(craft->levels, index) : nullptr;
    if (!level)
        return 0;
    i64 sum = sumOf(level->effects, property);
    // A missing trend leaves the craft's own sum as the answer. The test for empty bonuses is
    // needed because the upper bound of the clamp would otherwise be -1, below its lower bound.
    if (const auto trend = recordOf<CraftTrendCategoryInfo>(trendId); trend && !trend->bonusEffects.empty()) {
        // Levels outside the trend's range use its first or last bonus. Index 7 with a baseLevel
        // of 3 and 4 bonuses gives 4, which is clamped to 3.
        const int nearest = std::clamp(index - trend->baseLevel, 0, int(trend->bonusEffects.size()) - 1);
        sum += sumOf(trend->bonusEffects[std::size_t(nearest)].effects, property);
    }
    return saturate(sum);
}

std::vector<int> r_GetCraftsCanChangeProperty(int property) {
    return intList(CraftInfoReader::getInstance().getCraftsForProperty(u32(property)));
}

// Several effects can lead to the same line type; the set keeps it once and in ascending order.
std::set<u16> supportedLineTypes(const CraftInfo& craft) {
    std::set<u16> types;
    for (const CraftLevelConfig& level : craft.levels)
        for (const CraftPropertyEffect& effect : level.effects)
            for (const u16 type : ProduceLineTypeInfoReader::getInstance().revertFind(effect.property))
                types.insert(type);
    return types;
}

int r_GetModelFromBuildingId(int id, int level) {
    const auto building = recordOf<buildingInfo>(id);
    // Building levels count from 1, so level 1 reads row 0. Widening before the subtraction keeps
    // the smallest int from overflowing.
    const auto* row = building ? itemAt(building->levels, i64(level) - 1) : nullptr;
    return row ? int(row->modelId) : -1;
}

}

const ScriptTable craftTableFunctions{
    everySpace,
    {
        script<"GetCraftName", &text<&CraftInfo::nameId>>(),
        script<"GetCraftIcon", &field<&CraftInfo::icon>>(),
        script<"GetCraftExperienceIcon", &field<&CraftInfo::experienceIcon>>(),
        script<"GetCraftMaxLv", &field<&maxLevel, -1>>(),
        SCRIPT_FN(GetCraftTotalExp),
        SCRIPT_FN(GetCraftLevelForProperty),
        SCRIPT_FN(GetPropertyValueByCraft),
        SCRIPT_FN(GetPropertyValueByCraftTrend),
        script<"GetPropertyChangesByCraft", &propertyChangesOfCraft>(),
        SCRIPT_FN(GetCraftsCanChangeProperty),
        script<"GetCraftSupportsProduceLineType", &field<&supportedLineTypes>>(),
        SCRIPT_FN(GetModelFromBuildingId),
    },
};
