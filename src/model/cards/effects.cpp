/*
 * Works out what faculties do by walking the effects that their configuration names. One walk,
 * forEachEffect, hands each effect and its level to a visitor, which gathers trait rules, skill
 * templates or attribute shares. Trait rules come first: collected from a card they form a switch,
 * and that switch raises levels and feeds formulas when skills and attributes are computed. An
 * attribute share passes through growth formulas and then converting ones before it is added to
 * the others. Passing a null switch turns the raising and the formula inputs off, which is not the
 * same as passing an empty one.
 */
#include "model/cards/effects.h"

#include "framework/numbers.h"
#include "model/economy/formulas.h"
#include "model/economy/property_set.h"
#include "tables/faculties.h"
#include "tables/skills.h"
#include "tables/tones.h"

#include <algorithm>
#include <optional>

using Proto::CapsulePhaseType;
using Switch = PropertyTraitEffectSwitch;

namespace {

// Values that stand in for all role properties of the player. Null: the real ones count.
using BaseMap = std::map<u32, i64>;

// A base map replaces the player entirely: no property that it lacks is looked up in the real
// ones.
i64 sumOfProperties(const std::vector<u32>& properties, const BaseMap* base) {
    i64 sum = 0;
    for (const u32 property : properties)
        sum += base ? Kelm::valueOf(*base, property) : Property_Set::getInstance().getRoleProperty(int(property));
    return sum;
}

// The scale counts in ten-thousandths and the offset is added unscaled: a sum of 300 with scale
// 15000 and offset 20 gives 300 * 1.5 + 20 = 470. Working in double keeps the fraction until the
// final conversion.
int scaled(i64 sum, int scale, int offset) { return truncateTo<int>(double(scale) * double(sum) / 10000.0 + offset); }

// The formulas are summed before the scale is applied, so the offset counts once, however many
// features there are.
int computeTraitValueFromRule(const Config::TranslatedFeatureCalculateDesc& desc, int level) {
    i64 sum = 0;
    for (const Config::FeatureCalculateID& id : desc.features)
        if (const auto feature = FeatureCalculateInfoReader::getInstance().getItem(id))
            sum += computeAtrributeFromRule(feature->function, level, {});
    return scaled(sum, desc.scale, desc.offset);
}

// The trait's base value and role properties count once, then comes the growth from each pair
// whose rule names the trait. A trait without a record of its own still gets that growth, and a
// rule that is paired twice counts twice.
int traitValue(const TraitPairs& pairs, u32 trait, const BaseMap* base) {
    i64 value = 0;
    if (const auto info = UnitTraitTypeInfoReader::getInstance().getItem(trait))
        value = info->baseValue + sumOfProperties(info->effectingPropertyIds, base);
    for (const Config::TraitFacultyPair& pair : pairs)
        if (const auto rule = UnitTraitGrowthRuleInfoReader::getInstance().getItem(pair.traitGrowthRuleId))
            for (const Config::UnitTraitGrowthConfig& entry : rule->traitGrowths)
                if (entry.traitId == trait)
                    value += computeTraitValueFromRule(entry.growth, pair.level);
    return saturate(value);
}

// The switch's flat values are added to what the rules give, for each listed id. The flat ones
// aren't filtered by the rules: a trait that no rule mentions can still have a value.
i64 sumOfTraits(const Switch& traits, const std::vector<u32>& ids, const BaseMap* base) {
    i64 sum = 0;
    for (const u32 id : ids) {
        sum += traitValue(traits.traitFacultyPairs, id, base);
        for (const Config::UnitTraitPair& pair : traits.traitPairs)
            if (pair.trait == id)
                sum += pair.value;
    }
    return sum;
}

int computeAdjustedIntensity(const Switch* traits, const std::vector<u32>& propertyIds,
                             const std::vector<u32>& traitIds, int level) {
    // Without a switch not even role properties raise the level. With one, level 10, properties
    // worth 2 and traits worth 3 give 15. The null base makes this use the player's real
    // properties, whatever a caller puts in their place for formulas.
    if (!traits)
        return level;
    return saturate(level + sumOfProperties(propertyIds, nullptr) + sumOfTraits(*traits, traitIds, nullptr));
}

struct Effect {
    // Both are references into table records, so a visitor should copy what it wants to keep.
    const Config::FacultyAdjustEffectConfig& adjust;
    const Config::FacultyBasicEffectConfig& basic;
    int level;
};

// The faculty's own effects, the linked ones, then those of its trend. Only the last have levels of their own.
void forEachEffect(const Config::FacultyLimitConfig& limit, const Faculty& faculty, const Switch* traits, auto visit) {
    const auto& links = FacultyExtendLinkInfoReader::getInstance();
    visit(Effect{limit.adjustEffect, limit.basicEffect, faculty.level});
    for (const auto* effect : links.storeExtendList(limit.extendEffects, limit.extendLinkIds))
        visit(Effect{effect->adjustEffect, effect->basicEffect, faculty.level});

    // With trend 0 or no trend group the walk ends after the faculty's own and linked effects.
    if (faculty.trend == 0 || limit.trendGroupId == 0)
        return;
    const auto* trend = FacultyTrendGroupReader::getInstance().findTrendItem(limit.trendGroupId, faculty.trend);
    if (!trend)
        return;
    for (const auto* effect : links.storeExtendList(trend->extendEffects, trend->extendLinkIds)) {
        // The level passed in may already have been raised by getCardFacultyLvAttribute; the
        // effect's own properties and traits come on top of that.
        const int level =
            computeAdjustedIntensity(traits, effect->intensityPropertyIds, effect->intensityTraitIds, faculty.level);
        visit(Effect{effect->adjustEffect, effect->basicEffect, level});
    }
}

// The optional owns the switch, so callers hold on to it for as long as they pass its address
// around.
std::optional<Switch> switchOf(const Card& card, Traits traits) {
    return traits == Traits::with ? std::optional(ownTraitsOf(card)) : std::nullopt;
}

// One attribute, as the effects of a phase give it.
struct AttributeWork {
    // Only a reference: the caller must keep the phase's record alive while it uses this.
    const Config::CapsulePhaseInfo& phase;
    int attribute;
    const Switch* traits;
    const BaseMap* base; // for the inputs of formulas; levels are raised by the real properties

    // The sum is returned unsaturated, so that the craft computation can subtract two of them
    // before anything is cut off.
    i64 ofFaculty(const Faculty& faculty) const {
        const auto* config = CapsulePhaseInfoReader::findFacultyConfig(phase.facultyCategories, faculty.category);
        i64 sum = 0;
        if (config)
            forEachEffect(config->limit, faculty, traits, [&](const Effect& effect) {
                for (const Config::FacultyAttributeConfig& rules : effect.adjust.attributes)
                    sum += ofRules(rules, effect.level);
            });
        return sum;
    }

private:
    // Templates come from three places: both lists of the rules, and the phase's presets for the
    // categories that the rules name. Each template is grown and converted by itself before it is
    // added, so a converting formula sees the value of one template and not the total.
    i64 ofRules(const Config::FacultyAttributeConfig& rules, int level) const {
        i64 sum = 0;
        const auto add = [&](const std::vector<u32>& templates) {
            for (const u32 id : templates)
                if (const auto growth = AttributeGrowthTemplateInfoReader::getInstance().getItem(id))
                    sum += converted(grown(*growth, level), rules.paramRuleIds);
        };
        add(rules.attributeRuleId);
        add(rules.attributeRuleIds);
        for (const u8 category : rules.presetCategories) {
            const auto& presets = phase.presetCategories;
            // Only the first preset of a category is used; a category that the phase lacks adds
            // nothing.
            const auto preset = std::ranges::find(presets, category, &Config::CapsulePresetCategory::category);
            if (preset != presets.end())
                add(preset->ruleIds);
        }
        return sum;
    }

    // A rule can have several functions under one id, and each is visited in the order of the
    // table. A missing rule visits none.
    static void forEachFunction(Config::AttributeGrowthRuleID id, int functionId, auto visit) {
        if (const auto rule = AttributeGrowthRuleInfoReader::getInstance().getItem(id))
            for (const Config::AttributeGrowthFuncPair& entry : rule->growthFunctions)
                if (entry.attributeId == functionId)
                    visit(entry.function);
    }

    int grown(const Config::AttributeGrowthTemplateInfo& growth, int level) const {
        i64 result = 0;
        for (const Config::UnitAttributeRuleDescPair& entry : growth.attributeRules) {
            if (entry.attributeId != attribute)
                continue;
            // Starts anew for each entry, because scale and offset belong to the entry. Sums of
            // 100 and 50 with scales 10000 and 20000 and no offsets give 100 + 100 = 200.
            i64 sum = 0;
            for (const Config::AttributeGrowthRulePair& pair : entry.growth.growthRules)
                forEachFunction(pair.rule, pair.functionId, [&](const Config::AttributeFunction& function) {
                    sum += computeAtrributeFromRule(function, level, {});
                });
            result += scaled(sum, entry.growth.scale, entry.growth.offset);
        }
        return saturate(result);
    }

    // Each formula is given what the one before it has answered.
    int converted(int value, const std::vector<u32>& paramRuleIds) const {
        for (const auto* rule : FacultyAttributeParamRuleInfoReader::getInstance().storeContentList(paramRuleIds))
            forEachFunction({rule->ruleKind, rule->ruleValue}, attribute,
                            [&](const Config::AttributeFunction& function) {
                                // Because the value is overwritten, the order of the rules
                                // matters: doubling and then adding 5 turns 10 into 25, the other
                                // way round into 30.
                                value = computeAtrributeFromRule(function, value, inputsOf(*rule));
                            });
        return value;
    }

    std::vector<Config::AttributeGrowthInputPair> inputsOf(const Config::FacultyAttributeRuleWithParam& rule) const {
        std::vector<Config::AttributeGrowthInputPair> inputs;
        // Null gives the formulas no inputs at all, while an empty switch still gives them those
        // from role properties. getCraftLvEffectedAttributeOnFaculty depends on this difference.
        if (traits)
            for (const Config::FacultyAttributeConvertAdjust& adjust : rule.convertAdjusts)
                inputs.push_back({adjust.attributeId, saturate(sumOfProperties(adjust.propertyIds, base) +
                                                               sumOfTraits(*traits, adjust.traitIds, base))});
        return inputs;
    }
};

// The last parameter decides how a faculty that the card lacks is filled in, which is all that
// tells the player's cards from others here. The loop follows the phase and not the card: a
// faculty that the phase lists twice counts twice, and one that it doesn't list adds nothing.
int attributeOf(const Card& card, int attribute, Traits traits, Faculty (*statusOf)(const Card&, u8)) {
    const auto phase = CapsulePhaseInfoReader::getInstance().getItem(card.phaseType());
    if (!phase)
        return 0;
    const auto own = switchOf(card, traits);
    i64 sum = 0;
    for (const Config::CapsuleFacultyCategory& config : phase->facultyCategories)
        sum += getCardFacultyLvAttribute(phase->id, attribute, statusOf(card, config.faculty), own ? &*own : nullptr);
    return saturate(sum);
}

// Beyond the craft's levels the nearest counts: scripts ask for one more than the player has.
BaseMap propertiesOfCraft(u32 craft, int level) {
    BaseMap properties;
    // The level is an index into the list: with 10 levels, 12 takes entry 9 and -1 takes entry 0.
    // An empty list must be ruled out first, or the upper bound of the clamp would be -1.
    const auto info = CraftInfoReader::getInstance().getItem(craft);
    if (info && !info->levels.empty())
        for (const auto& effect : info->levels[std::size_t(std::clamp(level, 0, int(info->levels.size()) - 1))].effects)
            properties[effect.property] += effect.value;
    return properties;
}

}

void storeTraitPair(CapsulePhaseType phase, const Faculty& faculty, TraitPairs& out) {
    // The switch is null because a switch is itself made from these pairs. The traits of a trend
    // therefore come at the faculty's plain level.
    if (const auto* config = findFacultyConfig(phase, faculty.category))
        forEachEffect(config->limit, faculty, nullptr, [&](const Effect& effect) {
            for (const u32 rule : effect.basic.traitRuleIds)
                out.push_back({rule, effect.level});
        });
}

TraitPairs storeTraitPairWithoutDefault(const Card& card) {
    TraitPairs pairs;
    // Goes through the list as it stands, so a category that is in it twice adds its pairs twice.
    for (const Faculty& faculty : card.faculties)
        storeTraitPair(card.phaseType(), faculty, pairs);
    return pairs;
}

TraitPairs storeTraitPairCareDefault(const Card& card) {
    TraitPairs pairs = storeTraitPairWithoutDefault(card);
    // A default is added only for a category that the card lacks. The test for a level above 0
    // also keeps out the -1 that a missing curve gives.
    if (const auto phase = CapsulePhaseInfoReader::getInstance().getItem(card.phaseType()))
        for (const Config::CapsuleFacultyCategory& config : phase->facultyCategories)
            if (const Faculty faculty = storeCarryStatus(card, config.faculty);
                !card.find(config.faculty) && faculty.level > 0)
                storeTraitPair(phase->id, faculty, pairs);
    return pairs;
}

// Faculties that the card doesn't list are left out, even when their default level is above 0.
// There are no flat values.
Switch ownTraitsOf(const Card& card) { return {storeTraitPairWithoutDefault(card), {}}; }

// Collects which traits are touched, whatever their values; the set removes those that several
// rules share.
std::set<u32> getEffectTraitFromFacultyList(const TraitPairs& pairs) {
    std::set<u32> traits;
    for (const Config::TraitFacultyPair& pair : pairs)
        if (const auto rule = UnitTraitGrowthRuleInfoReader::getInstance().getItem(pair.traitGrowthRuleId))
            for (const Config::UnitTraitGrowthConfig& entry : rule->traitGrowths)
                traits.insert(entry.traitId);
    return traits;
}

int getTraitValueFromFacultyList(const TraitPairs& pairs, u32 trait) { return traitValue(pairs, trait, nullptr); }

int getToneBound(const Card& card, u8 toneType) {
    const auto tone = CapsuleToneTypeInfoReader::getInstance().getItem(toneType);
    return tone ? saturate(sumOfTraits(ownTraitsOf(card), tone->boundTraitIds, nullptr)) : 0;
}

// The configured maximum, raised by traits, is an upper limit that curve and role properties can
// only lower. A maximum of 50 raised by 10 gives 60, a curve of 56 levels (0 to 55) cuts it to 55,
// and a property of 40 to 40.
int getCardMaxLevel(CapsulePhaseType phase, u8 category, const Switch* traits) {
    const auto type = CapsuleTypeInfoReader::getInstance().getItem(phase.typeId);
    const auto* growth =
        type ? CapsuleTypeInfoReader::findFacultyGrowthConfig(type->facultyGrowths, category) : nullptr;
    const auto* config = findFacultyConfig(phase, category);
    if (!growth || !config)
        return -1;

    // Without a switch the extra levels are left out, but the limits by role properties below
    // still apply.
    const i64 raised = traits ? sumOfTraits(*traits, config->limit.extraMaxLevelTraitIds, nullptr) : 0;
    int highest = std::max(saturate(config->limit.maxLevel + raised), 0);
    if (const auto curve = FacultyGrowthRuleInfoReader::getInstance().getItem(growth->growthRuleId))
        highest = std::min(highest, int(curve->levels.size()) - 1);
    for (const u16 property : growth->limitPropertyIds)
        highest = std::min(highest, Property_Set::getInstance().getRoleProperty(int(property)));
    return highest;
}

SkillPairs storeFacultyPair(CapsulePhaseType phase, const Faculty& faculty, const Switch* traits) {
    // A template that several effects name stays in the list once for each, with the level of that
    // effect.
    SkillPairs skills;
    if (const auto* config = findFacultyConfig(phase, faculty.category))
        forEachEffect(config->limit, faculty, traits, [&](const Effect& effect) {
            for (const u32 id : effect.adjust.skillTemplateIds)
                skills.push_back({id, effect.level});
        });
    return skills;
}

SkillPairs storeFacultyPairWithoutDefault(const Card& card, Traits traits) {
    const auto own = switchOf(card, traits);
    SkillPairs skills;
    for (const Faculty& faculty : card.faculties)
        std::ranges::copy(storeFacultyPair(card.phaseType(), faculty, own ? &*own : nullptr),
                          std::back_inserter(skills));
    return skills;
}

SkillPairs getFixSkillFaculty(CapsulePhaseType phase, u8 category) {
    // A card with an empty list makes storeQuaryStatus answer the default level and trend 0, so no
    // skills of a trend are among these.
    return storeFacultyPair(phase, storeQuaryStatus({phase.typeId, phase.phase, {}}, category));
}

std::vector<Config::CarryingSkillDesc> getCardSkillList(CapsulePhaseType phase, const Faculty& faculty,
                                                        const Switch* traits) {
    std::vector<Config::CarryingSkillDesc> skills;
    SkillGrowthTemplateInfoReader::getInstance().getSkillList(storeFacultyPair(phase, faculty, traits), skills);
    return skills;
}

std::set<u32> getCardFacultySkillTags(CapsulePhaseType phase, const Faculty& faculty) {
    std::set<u32> tags;
    // Asked without a switch, so the skills come at levels that traits and properties haven't
    // raised.
    for (const Config::CarryingSkillDesc& carried : getCardSkillList(phase, faculty))
        if (const auto skill = SkillInfoReader::getInstance().getItem(carried.skillId))
            tags.insert(skill->skillTags.begin(), skill->skillTags.end());
    return tags;
}

int getCardFacultyLvAttribute(CapsulePhaseType phase, int attribute, const Faculty& faculty, const Switch* traits) {
    const auto info = CapsulePhaseInfoReader::getInstance().getItem(phase);
    const auto* config =
        info ? CapsulePhaseInfoReader::findFacultyConfig(info->facultyCategories, faculty.category) : nullptr;
    if (!config)
        return 0;
    // Works on a copy, as the raised level is meant for this computation alone.
    Faculty raised = faculty;
    raised.level = computeAdjustedIntensity(traits, config->limit.effectingPropertyIds, config->limit.levelTraitIds,
                                            faculty.level);
    // The test comes after the raising: a faculty at level 0 with traits worth 2 counts as level
    // 2, while one that stays at 0 gives nothing, whatever offsets its formulas have.
    return raised.level < 1 ? 0 : saturate(AttributeWork{*info, attribute, traits, nullptr}.ofFaculty(raised));
}

int getCardCarryStatusLvAttribute(const Card& card, int attribute, Traits traits) {
    // storeCarryStatus supplies default trends, so the effects of a trend count here even for
    // faculties that the card doesn't list.
    return attributeOf(card, attribute, traits, storeCarryStatus);
}

int getCardQueryStatusLvAttribute(const Card& card, int attribute, Traits traits) {
    return attributeOf(card, attribute, traits, storeQuaryStatus);
}

int getOwnCardExpectAttribute(const Card& card, int attribute, u8 category, int level) {
    Card expected = card;
    // At an unchanged level the card is left alone. Adding a faculty that it lacks would bring
    // that faculty's traits into ownTraitsOf and could change the answer even at the default
    // level.
    if (Faculty faculty = storeCarryStatus(card, category); faculty.level != level) {
        faculty.level = level;
        if (const Faculty* present = card.find(category))
            expected.faculties[std::size_t(present - card.faculties.data())] = faculty;
        else
            expected.faculties.push_back(faculty);
    }
    return getCardCarryStatusLvAttribute(expected, attribute, Traits::with);
}

int getCraftLvEffectedAttributeOnFaculty(u32 craft, int craftLevel, CapsulePhaseType phase, int attribute,
                                         const Faculty& faculty) {
    const BaseMap properties = propertiesOfCraft(craft, craftLevel);
    const auto info = CapsulePhaseInfoReader::getInstance().getItem(phase);
    if (properties.empty() || !info)
        return 0;
    // Empty rather than null, so that inputsOf passes the craft's properties to the formulas. The
    // work that is subtracted has null and gives them no inputs.
    const Switch noTraits;
    const i64 change = AttributeWork{*info, attribute, &noTraits, &properties}.ofFaculty(faculty) -
                       AttributeWork{*info, attribute, nullptr, nullptr}.ofFaculty(faculty);
    // attributeOf counts a faculty once for each time the phase lists it, so the change is
    // multiplied to match: 30 on a faculty that is listed twice gives 60.
    return saturatedProduct(change, countFacultyConfigs(phase, faculty.category));
}

int getCraftLvEffectedAttribute(u32 craft, int craftLevel, CapsulePhaseType phase, int attribute) {
    i64 sum = 0;
    // Each faculty goes in with its category alone, so at level 0 and without a trend. ofFaculty
    // has no lower limit for levels, unlike getCardFacultyLvAttribute.
    if (const auto info = CapsulePhaseInfoReader::getInstance().getItem(phase))
        for (const Config::CapsuleFacultyCategory& config : info->facultyCategories)
            sum += getCraftLvEffectedAttributeOnFaculty(craft, craftLevel, phase, attribute, {config.faculty});
    return saturate(sum);
}
