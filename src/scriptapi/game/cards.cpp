// What the screens show of a card: one that the player owns, or one of any type and generation.
#include "scriptapi/game/cards.h"

#include "framework/bytes/codec.h"
#include "model/battle/parameters.h"
#include "model/cards/effects.h"
#include "model/cards/growth.h"
#include "model/cards/quest_set.h"
#include "model/economy/property_set.h"
#include "scriptapi/custom_events.h"
#include "scriptapi/tables/appearances.h"
#include "tables/grades.h"
#include "tables/skills.h"

using Config::RaceInfo;
using Config::UnitAppearanceInfo;

namespace {

// At the generation of the player's card, or else at the first.
template<auto query> auto atOwnGeneration(int type) {
    const auto* owned = ownedCard(type);
    return query(type, owned ? owned->card.phase : 1);
}
template<auto query> int atItsGeneration(const Card& card) { return query(int(card.type), card.phase); }
template<auto query, int category> int ofCategory(int type) { return query(type, category); }

Faculty facultyOf(int category, int level, int trend) { return {u8(category), u16(trend), level}; }

std::vector<int> r_GetSelfCard() {
    return intList(units().collection().all(), [](const auto& entry) { return entry.first; });
}

// Looks

int appearanceOf(int type, int generation) { return getWaiguantexingID(u32(type), u8(generation)); }

template<auto part> int ofAppearance(int type, int generation) {
    return field<part, -1>(appearanceOf(type, generation));
}
constexpr auto raceOf = &ofAppearance<&UnitAppearanceInfo::race>;
constexpr auto attackTypeOf = &ofAppearance<&UnitAppearanceInfo::attackType>;
constexpr auto rarityOf = &ofAppearance<&UnitAppearanceInfo::rareType>;

template<auto part> std::string ofRace(int type, int generation) { return field<part>(raceOf(type, generation)); }

int modelOf(const Card& card) {
    return modelWith(atItsGeneration<appearanceOf>(card), storeFacultyPairWithoutDefault(card, Traits::with));
}

int r_GetCardGenerateModelIDDetailed(int type, int generation, std::vector<int> skillTemplates) {
    return modelWith(appearanceOf(type, generation), atLevelOne(skillTemplates), -1);
}

const char* nameOf(const Card& card) { // nil without an appearance
    static std::string name;
    const int appearance = atItsGeneration<appearanceOf>(card);
    name = nameWith(appearance, {});
    return recordOf<UnitAppearanceInfo>(appearance) ? name.c_str() : nullptr;
}

std::string r_GetCardGenerationName(int type, int generation) { return text<&ownName>(appearanceOf(type, generation)); }

std::string r_GetCardGenerationNameDetailed(int type, int generation, std::vector<int> skillTemplates) {
    return nameWith(appearanceOf(type, generation), atLevelOne(skillTemplates));
}

int generationOf(const Card& card) { return card.phase; }
int r_GetCardGrade(int type) { return getGradeFromPhase(ofOwned<generationOf, -1>(type)); }

std::string r_GetCardBackground(int type) {
    const int grade = r_GetCardGrade(type);
    std::string background;
    if (const auto race = recordOf<RaceInfo>(atOwnGeneration<raceOf>(type)))
        for (const Config::BackgroundSource& source : race->backgrounds)
            if (source.gradeId == grade)
                background = source.background;
    return background;
}

int nextGenerationOf(const Card& card) {
    const auto evolution = getTrainCapsuleFacutlyType(card, TrainKind::evolution);
    return evolution && !evolution->toPhases.empty() ? evolution->toPhases.front() : -1;
}

int nextAppearanceOf(const Card& card) {
    const int next = nextGenerationOf(card);
    return next < 0 ? 0 : appearanceOf(int(card.type), next);
}

// Levels and tones

template<auto part> int statusOf(const Card& card, int category) { return storeCarryStatus(card, u8(category)).*part; }
constexpr auto levelIn = ofOwned<statusOf<&Faculty::level>, -1>;
constexpr auto experienceIn = ofOwned<statusOf<&Faculty::experience>, -1>;

int r_GetCardMaxExp(int type) {
    const i64 level = levelIn(type, levelFaculty);
    return getCardNeedExp(u32(type), levelFaculty, level, level + 1);
}

int r_GetCardGenerateLevelNeedExp(int type, int, int category, int level) {
    return getCardNeedExp(u32(type), u8(category), i64(level) - 1, level);
}

int r_GetCardGenerateLevelNeedExpFromLevel(int type, int, int category, int from, int to) {
    return getCardNeedExp(u32(type), u8(category), from, to);
}

int maxLevelOf(const Card& card, int category) {
    const PropertyTraitEffectSwitch traits = ownTraitsOf(card);
    return getCardMaxLevel(card.phaseType(), u8(category), &traits);
}

int r_GetCardGenerateFacultyMaxLevel(int type, int generation, int category) {
    return getCardMaxLevel(phaseOf(type, generation), u8(category));
}

int r_GetCardFacultyMaxLevel(int type, int category) {
    const auto* owned = ownedCard(type);
    return owned ? maxLevelOf(owned->card, category) : r_GetCardGenerateFacultyMaxLevel(type, 1, category);
}

int r_GetCardGenerateSkillMaxLevel(int type, int generation) {
    return getCardMaxLevel(phaseOf(type, generation), skillFaculty);
}

int r_GetCardGenerateTalentMaxLevel(int type, int generation) {
    const auto train = CapsuleFacultyTrainInfoReader::getInstance().getTrendCapsuleFacultyTrainInfo();
    const auto* change = train ? itemAt(train->trendChanges, 0) : nullptr;
    const auto* group = change ? itemAt(change->ratioGroups, 0) : nullptr;
    return group ? getCardMaxLevel(phaseOf(type, generation), group->category) : -1;
}

int r_GetCardToneValue(int type, int tone) {
    const auto* owned = ownedCard(type);
    return owned ? units().getToneValue(owned->serverId, u8(tone)) : 0;
}

int toneBoundOf(const Card& card, int tone) { return getToneBound(card, u8(tone)); }

// Skills and traits

int firstTemplateOf(const SkillPairs& skills) { return skills.empty() ? -1 : int(skills.front().skillTemplateId); }

SkillPairs talentsOf(int type, int generation, int category, int trend) {
    return storeFacultyPair(phaseOf(type, generation), facultyOf(category, 1, trend));
}
int r_GetCardGenerateTalentIDEx(int type, int generation, int category, int trend) {
    return firstTemplateOf(talentsOf(type, generation, category, trend));
}
std::vector<int> r_GetCardGenerateTalentIDList(int type, int generation, int category, int trend) {
    return intList(talentsOf(type, generation, category, trend), &Proto::SkillFacultyPair::skillTemplateId);
}

int r_GetCardGenerateSkillID(int type, int generation) {
    return firstTemplateOf(getFixSkillFaculty(phaseOf(type, generation), skillFaculty));
}
std::string r_GetCardGenerateSkillName(int type, int generation) {
    return text<&Config::SkillGrowthTemplateInfo::nameTextId>(r_GetCardGenerateSkillID(type, generation));
}

template<int levelsAhead> std::string skillDescriptionOf(const Card& card) {
    Faculty faculty = storeCarryStatus(card, skillFaculty);
    faculty.level = saturatedSum(faculty.level, levelsAhead);
    const auto skills = getCardSkillList(card.phaseType(), faculty);
    return skills.empty() ? ""
                          : SkillDescReader::getInstance().getSkillDesc(skills[0].skillId, u32(skills[0].intensity));
}

Kelm::TinyBinary serverParamOf(const Card& card, int category, int parameter) {
    const auto skills = getCardSkillList(card.phaseType(), storeCarryStatus(card, u8(category)));
    return skills.empty() ? Kelm::TinyBinary()
                          : getCompetitionSkillServerParam(int(skills[0].skillId), parameter, skills[0].intensity);
}

int mpConsumeOf(const Card& card) {
    constexpr int mpParameter = 1004;
    const Kelm::TinyBinary blob = serverParamOf(card, skillFaculty, mpParameter);
    return blob.getSize() < sizeof(i32) ? 0 : Kelm::decode<i32>(std::string_view(blob.getData(), sizeof(i32)));
}

TraitPairs traitPairsOf(int type, int generation, const Faculty& faculty) {
    TraitPairs pairs;
    storeTraitPair(phaseOf(type, generation), faculty, pairs);
    return pairs;
}
std::vector<int> r_GetCardFacultyEffectTraits(int type, int generation, int category, int level, int trend) {
    return intList(getEffectTraitFromFacultyList(traitPairsOf(type, generation, facultyOf(category, level, trend))));
}
int r_GetCardFacultyTraitValue(int type, int generation, int category, int level, int trend, int trait) {
    return getTraitValueFromFacultyList(traitPairsOf(type, generation, facultyOf(category, level, trend)), u32(trait));
}

// Attributes

int attributeOf(const Card& card, int attribute) {
    return getCardCarryStatusLvAttribute(card, attribute, Traits::with);
}

int expectedAttributeOf(const Card& card, int attribute, int category, int level) {
    return getOwnCardExpectAttribute(card, attribute, u8(category), level);
}

int r_GetCardGenerateAttribute(int type, int generation, int level, int attribute) {
    const Card imagined{u32(type), u8(generation), {facultyOf(levelFaculty, level, 0)}};
    return getCardQueryStatusLvAttribute(imagined, attribute, Traits::with);
}

int r_GetCardFacultyAttribute(int type, int generation, int category, int level, int trend, int attribute,
                              bool withTraits) {
    const PropertyTraitEffectSwitch noTraits;
    return getCardFacultyLvAttribute(phaseOf(type, generation), u8(attribute), facultyOf(category, level, trend),
                                     withTraits ? &noTraits : nullptr);
}

int r_GetCardGenerateFacultyAttribute(int type, int generation, std::vector<int> categories, std::vector<int> levels,
                                      std::vector<int> trends, int attribute, bool withTraits,
                                      std::vector<int> traitIds, std::vector<int> traitValues) {
    levels.resize(categories.size(), 1);
    trends.resize(categories.size(), 0);
    traitValues.resize(traitIds.size(), 0);

    Card imagined{u32(type), u8(generation), {}};
    for (std::size_t i = 0; i < categories.size(); ++i)
        imagined.faculties.push_back(facultyOf(categories[i], levels[i], trends[i]));
    PropertyTraitEffectSwitch traits = ownTraitsOf(imagined);
    for (std::size_t i = 0; i < traitIds.size(); ++i)
        traits.traitPairs.push_back({u32(traitIds[i]), traitValues[i]});

    i64 sum = 0;
    for (const Faculty& faculty : imagined.faculties)
        sum += getCardFacultyLvAttribute(imagined.phaseType(), u8(attribute), faculty, withTraits ? &traits : nullptr);
    return saturate(sum);
}

int r_GetCraftEffectAttribute(int craft, int craftLevel, int type, int generation, int attribute) {
    return getCraftLvEffectedAttribute(u32(craft), craftLevel, phaseOf(type, generation), u8(attribute));
}

int r_GetCraftEffectAttributeOnFaculty(int craft, int craftLevel, int type, int generation, int category, int level,
                                       int trend, int attribute) {
    return getCraftLvEffectedAttributeOnFaculty(u32(craft), craftLevel, phaseOf(type, generation), u8(attribute),
                                                facultyOf(category, level, trend));
}

// Entries of resource lists, and achievements

bool belongsToCard(const ResourceData& entry) {
    return entry.type >= ResourceDataType::capsuleTag && entry.type <= ResourceDataType::capsuleTone;
}

int r_GetCapsuleFromResourceStruct(ResourceData entry) {
    if (belongsToCard(entry)) {
        const auto* owned = units().findCapsuleCarryStatusByServerID(entry.contextid);
        return owned ? int(owned->card.type) : -1;
    }
    if (entry.type == ResourceDataType::achievement) {
        const auto& achievements = CardAchievementInfoReader::getInstance();
        const u32 exact = achievements.getFromAchievement({u32(entry.key1), u32(entry.key2)});
        return int(exact != 0 ? exact : achievements.getFromAchievement(u32(entry.key1)));
    }
    return entry.type == ResourceDataType::capsuleType ? entry.key1 : 0;
}

int r_GetCardGenerateFromResourceStruct(ResourceData entry) {
    if (belongsToCard(entry)) {
        const auto* owned = units().findCapsuleCarryStatusByServerID(entry.contextid);
        return owned ? owned->card.phase : 0;
    }
    return entry.type == ResourceDataType::capsuleType ? entry.key2 : 0;
}

int achievementValue(u32 quest, u32 subKey) { return Quest_Set::getInstance().getQuestAchievementValue(quest, subKey); }

int r_GetOwnedValueAccordingResourceStruct(ResourceData entry, int type) {
    if (entry.type != type)
        return 0;
    const Property_Set& property = Property_Set::getInstance();
    switch (type) {
    case ResourceDataType::fund:
        return property.getRoleFund(entry.key1);
    case ResourceDataType::craft:
        return property.getCraftLv(entry.key1);
    case ResourceDataType::achievement:
        return achievementValue(u32(entry.key1), u32(entry.key2));
    case ResourceDataType::property:
        return property.getRoleProperty(entry.key1);
    case ResourceDataType::capsuleType:
        return ownedCard(entry.key1) ? 1 : 0;
    case ResourceDataType::cooldown:
        return property.getCoolDownLeftTime(entry.key1);
    default:
        return int(entry.contextid); // demands that count something have the count here
    }
}

int timesObtained(const Config::CardAchievementInfo& card) {
    return achievementValue(card.achievement.quest, card.achievement.index);
}

int r_GetCardGenerateAchievementValue(int type, int generation, int subKey) {
    const auto phase = CapsulePhaseInfoReader::getInstance().getItem(phaseOf(type, generation));
    return phase && !phase->achievementIds.empty() ? achievementValue(phase->achievementIds.front(), u32(subKey)) : -1;
}

}

extern const ScriptTable cardDetailFunctions{
    everySpace,
    {
        script<"GetCardUnitAppearance", ofOwned<atItsGeneration<appearanceOf>>>(),
        script<"GetCardGenerationUnitAppearance", &appearanceOf>(),
        script<"GetCardEvolutionGeneration", ofOwned<nextGenerationOf, -1>>(),
        script<"GetCardEvolutionUnitAppearance", ofOwned<nextAppearanceOf>>(),
        script<"GetCardName", ofOwned<nameOf>>(),
        SCRIPT_FN(GetCardGenerationName),
        SCRIPT_FN(GetCardGenerationNameDetailed),
        script<"GetCardRace", &atOwnGeneration<raceOf>>(),
        script<"GetCardGenerateRace", raceOf>(),
        script<"GetRaceNormalAttack", &atOwnGeneration<attackTypeOf>>(),
        script<"GetCardGenerateNormalAttack", attackTypeOf>(),
        script<"GetCardEggResource", &atOwnGeneration<ofRace<&RaceInfo::eggResource>>>(),
        script<"GetCardGenerationEggResource", &ofRace<&RaceInfo::eggResource>>(),
        script<"GetCardNameResource", &atOwnGeneration<ofRace<&RaceInfo::nameResource>>>(),
        SCRIPT_FN(GetCardBackground),
        script<"GetCardRare", ofOwned<atItsGeneration<rarityOf>>>(),
        script<"GetCardGenerationRare", rarityOf>(),
        script<"GetRareName", &text<&Config::RareType::nameTextId>>(),
        script<"GetRareResource", &paired<&Config::RareType::resources>>(),
        script<"GetCardGeneration", ofOwned<generationOf, -1>>(),
        SCRIPT_FN(GetCardGrade),
        script<"GetGradeFromPhase", &getGradeFromPhase>(),

        script<"GetCardLv", &ofCategory<levelIn, levelFaculty>>(),
        script<"GetCardCurExp", &ofCategory<experienceIn, levelFaculty>>(),
        SCRIPT_FN(GetCardMaxExp),
        script<"CardFacultySkillLv", levelIn>(),
        script<"CardFacultyCurExp", experienceIn>(),
        script<"GetCurCardTalentCategoryTrend", ofOwned<statusOf<&Faculty::trend>, -1>>(),
        script<"CardFacultySkillMaxLv", ofOwned<maxLevelOf, -1>>(),
        SCRIPT_FN(GetCardGenerateFacultyMaxLevel),
        script<"CardCardGenerationFacultySkillMaxLv", &r_GetCardGenerateFacultyMaxLevel>(),
        SCRIPT_FN(GetCardGenerateSkillMaxLevel),
        SCRIPT_FN(GetCardGenerateTalentMaxLevel),
        SCRIPT_FN(GetCardToneValue),
        script<"GetCardToneBound", ofOwned<toneBoundOf>>(),

        SCRIPT_FN(GetCardGenerateTalentIDEx),
        SCRIPT_FN(GetCardGenerateTalentIDList),
        SCRIPT_FN(GetCardGenerateSkillID),
        SCRIPT_FN(GetCardGenerateSkillName),
        script<"GetCardSkillName", &atOwnGeneration<r_GetCardGenerateSkillName>>(),
        script<"GetCardSkillDescription", ofOwned<skillDescriptionOf<0>>>(),
        script<"GetCardSkilNextLvDescription", ofOwned<skillDescriptionOf<1>>>(),
        script<"GetCardSkillServerParam", ofOwned<serverParamOf>>(),
        script<"GetCardMpConsume", ofOwned<mpConsumeOf>>(),
        SCRIPT_FN(GetCardFacultyEffectTraits),
        SCRIPT_FN(GetCardFacultyTraitValue),

        script<"GetCardAttribute", ofOwned<attributeOf, -1>>(),
        script<"GetCardExpectAttribute", ofOwned<expectedAttributeOf, -1>>(),
        SCRIPT_FN(GetCardGenerateAttribute),
        SCRIPT_FN(GetCardFacultyAttribute),
        SCRIPT_FN(GetCardGenerateFacultyAttribute),
        SCRIPT_FN(GetCraftEffectAttribute),
        SCRIPT_FN(GetCraftEffectAttributeOnFaculty),

        SCRIPT_FN(GetCapsuleFromResourceStruct),
        SCRIPT_FN(GetCardGenerateFromResourceStruct),
        SCRIPT_FN(GetOwnedValueAccordingResourceStruct),
    },
};

extern const ScriptTable cardQueries{
    cardReaders,
    {
        SCRIPT_FN(GetSelfCard),
        script<"GetCurNewCard", on<&Unit_Set::getEventCapsuleType>>(),
        script<"GetCardModelId", ofOwned<modelOf>>(),
        script<"GetCardGenerateModelId", &ofAppearance<&ownModel>>(),
        SCRIPT_FN(GetCardGenerateModelIDDetailed),
        SCRIPT_FN(GetCardFacultyMaxLevel),
        script<"GetCardMaxLevel", &ofCategory<r_GetCardFacultyMaxLevel, levelFaculty>>(),
        SCRIPT_FN(GetCardGenerateLevelNeedExp),
        SCRIPT_FN(GetCardGenerateLevelNeedExpFromLevel),
        script<"GetCardCustomEventParams", on<&Unit_Set::getCardCustomEventParams>>(),
    },
};

extern const ScriptTable cardAchievementFunctions{
    spaces(0, 6, 10),
    {
        script<"GetCardGetAchievementCount", &field<&timesObtained, -1>>(),
        SCRIPT_FN(GetCardGenerateAchievementValue),
    },
};

extern const ScriptTable cardEventSenders{
    cardEditors,
    {
        script<"SendMessageToCard", &sendEvent<&Unit_Set::processCardCustomEvent>>(),
        script<"SendMessageToCardDelay",
               &sendEventLater<"SendMessageToCardDelay", &Unit_Set::processCardCustomEvent>>(),
    },
};
