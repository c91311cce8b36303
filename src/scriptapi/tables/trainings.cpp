// What acts on the faculties of a capsule, and the trainings that change them.
#include "model/cards/growth.h"
#include "model/cards/unit_set.h"
#include "scriptapi/functions.h"
#include "scriptapi/tables/resource_rows.h"
#include "tables/faculties.h"
#include "tables/ranking.h"
#include "tables/training.h"

#include <set>

using namespace Config;
using Ints = std::vector<int>;
using Training = CapsuleFacultyTrainInfo;

namespace {

const CapsuleFacultyTrainInfoReader& trainings() { return CapsuleFacultyTrainInfoReader::getInstance(); }
const FacultyExtendLinkInfoReader& links() { return FacultyExtendLinkInfoReader::getInstance(); }

// Faculties

const CapsulePhaseInfo* phaseRecordOf(int type, int phase) {
    // The raw pointer does not keep the record alive, so it may be used only while the table holds
    // the record. It is null for an unknown type or phase.
    return CapsulePhaseInfoReader::getInstance().findItem(u32(type), u8(phase)).get();
}

// The limit lies inside the faculty's record, so its address may be formed only after the null
// check. The callers here all accept a null limit.
const FacultyLimitConfig* limitOf(int type, int phase, int category) {
    const auto* faculty = findFacultyConfig({u32(type), u8(phase)}, u8(category));
    return faculty ? &faculty->limit : nullptr;
}

// The span looks into the group's own list and owns nothing: `group` ends on return, and the span
// is good only while the table keeps that record. A null limit and an unknown group both give an
// empty span.
std::span<const FacultyTrendItemConfig> trendsOf(const FacultyLimitConfig* limit) {
    const auto group = limit ? recordOf<FacultyTrendGroupInfo>(int(limit->trendGroupId)) : nullptr;
    if (!group)
        return {};
    return group->trendItems;
}

// One faculty category of the phase that names the property is enough. Only effectingPropertyIds
// counts here, not the properties that come in through adjustments or links. Without the phase the
// answer is false.
bool r_IsCardGenerateEffectedByProperty(int type, int phase, int property) {
    const CapsulePhaseInfo* info = phaseRecordOf(type, phase);
    return info && std::ranges::any_of(info->facultyCategories, [&](const CapsuleFacultyCategory& faculty) {
               return std::ranges::count(faculty.limit.effectingPropertyIds, u32(property)) != 0;
           });
}

// The set tells whether a property is new, and the vector keeps the order: adding {4, 2} and then
// {2, 9} leaves 4, 2, 9.
class PropertyList { // each once, in the order in which they came
public:
    void add(const std::vector<u32>& properties) {
        for (const u32 property : properties)
            if (seen.insert(property).second)
                ids.push_back(int(property));
    }
    // An effect names its properties only indirectly: each attribute lists parameter rules, each
    // rule has conversions, and each conversion has the property ids that go to the overload
    // above.
    void add(const FacultyAdjustEffectConfig& effect) {
        for (const FacultyAttributeConfig& attribute : effect.attributes)
            for (const auto* rule :
                 FacultyAttributeParamRuleInfoReader::getInstance().storeContentList(attribute.paramRuleIds))
                for (const FacultyAttributeConvertAdjust& adjust : rule->convertAdjusts)
                    add(adjust.propertyIds);
    }

    // Callers read this directly but must fill it through add. An id pushed here by hand would be
    // unknown to `seen` and could appear twice.
    Ints ids;

private:
    std::set<u32> seen;
};

// At the phase of the player's card, or else at the first.
Ints r_GetPropertiesEffectsTrendFaculty(int type, int category, int trend, bool basicOnly) {
    const auto* owned = Unit_Set::getInstance().getCapsuleCarryStatusByType(u32(type));
    // With a card of the type at phase 3, the limit is that of phase 3. Without a card it is that
    // of phase 1, so the answer can change once the player gets or evolves the card.
    const FacultyLimitConfig* limit = limitOf(type, owned ? owned->card.phase : 1, category);
    if (!limit)
        return {};

    PropertyList properties;
    // The order of these steps is the order of the answer: first the faculty's own properties,
    // then its adjustments and links, last those of the trend. A property met again later keeps
    // its first place.
    properties.add(limit->effectingPropertyIds);
    if (!basicOnly) {
        properties.add(limit->adjustEffect);
        for (const auto* effect : links().storeExtendList(limit->extendEffects, limit->extendLinkIds))
            properties.add(effect->adjustEffect);
    }
    const auto* item = FacultyTrendGroupReader::getInstance().findTrendItem(limit->trendGroupId, u16(trend));
    // An unknown trend, or a limit with group 0, ends here with what the faculty itself gave. The
    // list is then not empty, only shorter.
    if (!item || limit->trendGroupId == 0)
        return properties.ids;
    for (const auto* effect : links().storeExtendList(item->extendEffects, item->extendLinkIds)) {
        // The intensity properties of the trend's links count even with basicOnly, while the
        // adjustments are added only without it. The faculty's links above give nothing but
        // adjustments.
        properties.add(effect->intensityPropertyIds);
        if (!basicOnly)
            properties.add(effect->adjustEffect);
    }
    return properties.ids;
}

// Trend 0 is looked up like any other. If the group has an item for it, the intensity properties
// of its links join those of the faculty.
Ints r_GetPropertiesEffectsFaculty(int type, int category) {
    return r_GetPropertiesEffectsTrendFaculty(type, category, 0, true);
}

Ints r_GetCardGenerateFacultyProbableTrends(int type, int phase, int category) {
    return intList(trendsOf(limitOf(type, phase, category)), &FacultyTrendItemConfig::trend);
}

Ints r_GetTraitsEffectFacultyExtraMaxLevel(int type, int phase, int category) {
    // A limit is part of a record and not a row of a table, so `field` cannot look it up. partOf
    // takes the pointer as it is and turns null into an empty list.
    return scriptapi::partOf<&FacultyLimitConfig::extraMaxLevelTraitIds>(limitOf(type, phase, category));
}

// Evolution

// The phase, and those that it evolves to. When they form a circle, the last is the first that is
// reached for the second time.
Ints evolutionOf(const CapsuleTypeInfo& type, int phase) {
    // The list starts with the given phase and so is never empty, which lets callers use back().
    // The start is not put into `reached`: with 1 to 2 and 2 to 1, the result is 1, 2, 1, 2, as 2
    // is the first phase reached twice.
    Ints phases{phase};
    for (std::set<int> reached;;) {
        const auto training = trainings().getEvolutionCapsuleFacultyTrainInfo(phases.back(), int(type.growthTag));
        // No training from here, or one without target phases, ends the chain. The check also
        // guards front() below.
        if (!training || training->toPhases.empty())
            return phases;
        // Only the first target phase is followed, so a training that leads to several phases does
        // not branch.
        phases.push_back(training->toPhases.front());
        // This is what ends the loop when the phases form a circle. The repeated phase is already
        // in the list at this point and stays there as the last.
        if (!reached.insert(phases.back()).second)
            return phases;
    }
}

int r_GetCardGenerateMaxGenerate(int id, int phase) {
    const auto type = recordOf<CapsuleTypeInfo>(id);
    // A card that does not evolve gets its own phase back. 0 is the answer for an unknown type
    // only, unless 0 is a phase in the chain.
    return type ? evolutionOf(*type, phase).back() : 0;
}

bool givesSkill(const FacultyTrendItemConfig& trend) {
    return std::ranges::any_of(links().storeExtendList(trend.extendEffects, trend.extendLinkIds),
                               [](const auto* effect) {
                                   // Only the first template of each effect is looked at, and it
                                   // must have a record. An id without one does not count as a
                                   // skill.
                                   const std::vector<u32>& templates = effect->adjustEffect.skillTemplateIds;
                                   return !templates.empty() && recordOf<SkillGrowthTemplateInfo>(int(templates[0]));
                               });
}

// The faculty categories in which the training of talents can yield a skill.
Ints r_ComputeCardTalentProbableCategory(int id, int phase, bool followEvolution) {
    const auto type = recordOf<CapsuleTypeInfo>(id);
    const auto training = trainings().getTrendCapsuleFacultyTrainInfo();
    // Only the first trendChanges entry is used below, so it must exist before the loop begins.
    if (!type || !training || training->trendChanges.empty())
        return {};

    // Phases can share categories, and a circle visits a phase twice. The set keeps each category
    // once and makes the answer ascending.
    std::set<u8> categories;
    for (const int reached : followEvolution ? evolutionOf(*type, phase) : Ints{phase}) {
        // The walk stops at the first phase without a record instead of skipping it. For phases 1,
        // 2, 3 with no record for 2, only phase 1 counts.
        if (!phaseRecordOf(id, reached))
            break;
        for (const CapsuleFacultyTrendRatioGroup& group : training->trendChanges[0].ratioGroups)
            if (std::ranges::any_of(trendsOf(limitOf(id, reached, group.category)), givesSkill))
                categories.insert(group.category);
    }
    return intList(categories);
}

// Trainings

Ints trainIdsOf(const std::vector<CapsuleFacultyTrainInfoReader::Record>& found) {
    // The ids are read through the records' pointers, so the list must not hold a null one.
    // Callers with a single training check it before they wrap it.
    return intList(found, &Training::trainId);
}

Ints r_GetCapsuleTrainFromCraft(int craft) {
    return intList(trainings().getCapsuleFacultyTrainDemandByCraft(u16(craft)));
}

Ints r_GetCapsuleTrainForEvolution(int id, int phase) {
    const auto type = recordOf<CapsuleTypeInfo>(id);
    const auto training = type ? trainings().getEvolutionCapsuleFacultyTrainInfo(phase, int(type->growthTag)) : nullptr;
    return training ? trainIdsOf({training}) : Ints();
}

Ints r_GetCapsuleTrainForFaculty(int category, int level) {
    return trainIdsOf(trainings().getFacultyUpTranInfo(u8(category), level));
}

// The second argument has no part in the answer: trainings are found by the growth tag of the type
// and the category alone.
Ints r_GetCapsuleTrainForTrend(int id, int, int category) {
    const auto type = recordOf<CapsuleTypeInfo>(id);
    return type ? trainIdsOf(trainings().getTrendCapsuleFacultyTrainInfo(type->growthTag, u8(category))) : Ints();
}

// A function of the record, called through `field`. The set merges categories that several changes
// share, and scripts get them ascending.
std::set<u8> changedCategories(const Training& training) {
    std::set<u8> categories;
    for (const CapsuleFacultyTrendChangeConfig& change : training.trendChanges)
        for (const CapsuleFacultyTrendRatioGroup& group : change.ratioGroups)
            categories.insert(group.category);
    return categories;
}

// The trends of all matching groups are joined as they come, and repeats stay: groups with {3, 5}
// and {5, 7} give 3, 5, 5, 7. An unknown training gives an empty list.
Ints r_GetTrendRangeFromTrain(int id, int category) {
    Ints trends;
    if (const auto training = recordOf<Training>(id))
        for (const CapsuleFacultyTrendChangeConfig& change : training->trendChanges)
            for (const CapsuleFacultyTrendRatioGroup& group : change.ratioGroups)
                if (group.category == u8(category))
                    trends.insert(trends.end(), group.trends.begin(), group.trends.end());
    return trends;
}

// Types follow the order of the training's growth tags. One that is found under two of them is
// listed twice, as nothing here removes repeats.
std::vector<u32> trainableTypes(const Training& training) {
    std::vector<u32> types;
    for (const u32 growthTag : training.growthTags)
        for (const auto& type : CapsuleTypeInfoReader::getInstance().findFromGrowthTag(growthTag))
            types.push_back(type->typeId);
    return types;
}

Resources r_GetCapsuleTrainAwards(int id, int type) {
    const auto training = recordOf<Training>(id);
    return training ? awards(training->awardGroupIds).list(type) : Resources();
}

Resources r_GetCapsuleTrainConsume(int id, Ints keptCategories, int type, bool failedOnly) {
    const auto training = recordOf<Training>(id);
    // There are two ways to have no price: no such training, or trainingCosts finding none for it.
    // Both end as an empty list, so scripts cannot tell them apart from a training that costs
    // nothing.
    const auto price = training ? trainingCosts(*training, keptCategories, nullptr) : std::nullopt;
    return price ? price->list(type, failedOnly) : Resources();
}

// The argument types are spelled out where it is registered, as in noText<int, int>, because they
// give the script function its number of arguments. The values are ignored.
template<class... Arguments> std::string noText(Arguments...) { return ""; }

}

// Talents and faculties share one function for their probable trends, so a change made for one
// name shows under the other too.
const ScriptTable facultyTableFunctions{
    everySpace,
    {
        SCRIPT_FN(GetCardGenerateFacultyProbableTrends),
        script<"GetCardGenerateTalentProbableTrend", &r_GetCardGenerateFacultyProbableTrends>(),
        SCRIPT_FN(GetTraitsEffectFacultyExtraMaxLevel),
        SCRIPT_FN(GetCardGenerateMaxGenerate),
        SCRIPT_FN(ComputeCardTalentProbableCategory),

        // Scripts still ask for these, of which the tables know nothing.
        script<"GetCardAction", &constant<0, int>>(),
        script<"GetCardGenerateTalentID", &constant<-1, int, int>>(),
        script<"GetCardGenerateTalentName", &noText<int, int>>(),
        script<"GetCardTalentName", &noText<int>>(),
        script<"GetCardTalentDescription", &noText<int>>(),
        script<"GetCardTalentNextLvDescription", &noText<int>>(),
    }};

// Entries built on `field`, demandsOf and costsOf look the record up themselves and answer empty
// without it. The functions given to `field` here can therefore take a record by reference and
// need no null check.
const ScriptTable trainingTableFunctions{
    spaces(0, 3, 5, 6, 8, 10),
    {
        SCRIPT_FN(IsCardGenerateEffectedByProperty),
        SCRIPT_FN(GetPropertiesEffectsTrendFaculty),
        SCRIPT_FN(GetPropertiesEffectsFaculty),
        SCRIPT_FN(GetCapsuleTrainFromCraft),
        SCRIPT_FN(GetCapsuleTrainForEvolution),
        SCRIPT_FN(GetCapsuleTrainForFaculty),
        SCRIPT_FN(GetCapsuleTrainForTrend),
        script<"GetCapsuleTrainChangeTrends", &field<&changedCategories>>(),
        SCRIPT_FN(GetTrendRangeFromTrain),
        script<"GetCaspuleRangeFromTrain", &field<&trainableTypes>>(),
        script<"GetCapsuleTrainDemand", &demandsOf<&Training::demandGroupIds>>(),
        SCRIPT_FN(GetCapsuleTrainAwards),
        SCRIPT_FN(GetCapsuleTrainConsume),
        script<"GetEngageOperateDemand", &demandsOf<&EngageDecisionOptionTypeInfo::demandGroupIds>>(),
        script<"GetEngageOperateConsume", &costsOf<&EngageDecisionOptionTypeInfo::consumeGroupIds>>(),
    }};
