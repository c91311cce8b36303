// What the screens show of a card: one that the player owns, or one of any type and generation.
#include "scriptapi/game/cards.h"
#include "scriptapi/functions.h"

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

// The parameters run category, level, trend, but Faculty is filled as category, trend, level:
// facultyOf(3, 10, 2) makes {3, 2, 10}. Swapping the last two would still compile for most
// callers, as both come in as int. The category keeps its low 8 bits and the trend its low 16.
Faculty facultyOf(int category, int level, int trend) { return {u8(category), u16(trend), level}; }

// The collection is keyed, and the list holds just the keys, in the order in which the collection
// is walked.
std::vector<int> r_GetSelfCard() {
    return intList(units().collection().all(), [](const auto& entry) { return entry.first; });
}

// Generations

int r_GetCardGeneration(int type) {
    // A card's generation is its phase. The -1 for a card that isn't owned must be caught before
    // it reaches phaseOf or another cast to u8, where it would turn into 255.
    const auto* owned = ownedCard(type);
    return owned ? owned->card.phase : -1;
}

// What the tables say of every card is shown at the generation of the player's, or else at the first.
int shownGeneration(int type) { return ownedCard(type) ? r_GetCardGeneration(type) : 1; }

// There is no test of ownership here: for a card that isn't owned, the grade is looked up for -1.
int r_GetCardGrade(int type) { return getGradeFromPhase(r_GetCardGeneration(type)); }

// Of the phases that the evolution leads to, the first is taken. A card that isn't owned, one
// without an evolution and an evolution with an empty list all give -1.
int r_GetCardEvolutionGeneration(int type) {
    const auto* owned = ownedCard(type);
    const auto evolution = owned ? getTrainCapsuleFacutlyType(owned->card, TrainKind::evolution) : nullptr;
    return evolution && !evolution->toPhases.empty() ? evolution->toPhases.front() : -1;
}

// Looks

int r_GetCardGenerationUnitAppearance(int type, int generation) {
    return getWaiguantexingID(u32(type), u8(generation));
}

// 0 stands for no appearance here, while the generation functions above use -1 for no answer.
int r_GetCardUnitAppearance(int type) {
    const auto* owned = ownedCard(type);
    return owned ? getWaiguantexingID(owned->card.type, owned->card.phase) : 0;
}

int r_GetCardEvolutionUnitAppearance(int type) {
    const int next = r_GetCardEvolutionGeneration(type);
    // The test for a negative generation has to come first, since the cast to u8 further down
    // would make generation 255 of -1.
    return next < 0 ? 0 : r_GetCardGenerationUnitAppearance(type, next);
}

int r_GetCardGenerateModelId(int type, int generation) {
    return field<&ownModel, -1>(r_GetCardGenerationUnitAppearance(type, generation));
}

// The script names the skills by template alone, so atLevelOne supplies their level before the
// model is chosen. The last argument differs from that of the owned card's model below, which
// leaves it at its default.
int r_GetCardGenerateModelIDDetailed(int type, int generation, std::vector<int> skillTemplates) {
    return modelWith(r_GetCardGenerationUnitAppearance(type, generation), atLevelOne(skillTemplates), -1);
}

// Here the skills come from the card's own faculties, with its traits counted, so two cards of one
// type and generation may differ in model. A card that isn't owned gives 0.
int r_GetCardModelId(int type) {
    const auto* owned = ownedCard(type);
    return owned ? modelWith(r_GetCardUnitAppearance(type), storeFacultyPairWithoutDefault(owned->card, Traits::with))
                 : 0;
}

std::string r_GetCardGenerationName(int type, int generation) {
    return text<&ownName>(r_GetCardGenerationUnitAppearance(type, generation));
}

std::string r_GetCardGenerationNameDetailed(int type, int generation, std::vector<int> skillTemplates) {
    return nameWith(r_GetCardGenerationUnitAppearance(type, generation), atLevelOne(skillTemplates));
}

std::optional<std::string> r_GetCardName(int type) { // none without an appearance
    const int appearance = r_GetCardUnitAppearance(type);
    // Ownership is tested on its own because a card that isn't owned has appearance 0, and the
    // answer shouldn't hang on whether a record 0 exists. A script gets no value then, which
    // differs from an empty name.
    if (!ownedCard(type) || !recordOf<UnitAppearanceInfo>(appearance))
        return std::nullopt;
    return nameWith(appearance, {});
}

int r_GetCardGenerateRace(int type, int generation) {
    return field<&UnitAppearanceInfo::race, -1>(r_GetCardGenerationUnitAppearance(type, generation));
}
// A card that isn't owned still has a race, taken at generation 1. The normal attack, the skill
// name and the egg and name resources follow the same rule through shownGeneration.
int r_GetCardRace(int type) { return r_GetCardGenerateRace(type, shownGeneration(type)); }

int r_GetCardGenerateNormalAttack(int type, int generation) {
    return field<&UnitAppearanceInfo::attackType, -1>(r_GetCardGenerationUnitAppearance(type, generation));
}
int r_GetRaceNormalAttack(int type) { return r_GetCardGenerateNormalAttack(type, shownGeneration(type)); }

int r_GetCardGenerationRare(int type, int generation) {
    return field<&UnitAppearanceInfo::rareType, -1>(r_GetCardGenerationUnitAppearance(type, generation));
}
// Rarity does not fall back to generation 1 as race does: without the card it is 0.
int r_GetCardRare(int type) { return ownedCard(type) ? r_GetCardGenerationRare(type, r_GetCardGeneration(type)) : 0; }

std::string r_GetCardGenerationEggResource(int type, int generation) {
    return field<&RaceInfo::eggResource>(r_GetCardGenerateRace(type, generation));
}
std::string r_GetCardEggResource(int type) { return field<&RaceInfo::eggResource>(r_GetCardRace(type)); }
std::string r_GetCardNameResource(int type) { return field<&RaceInfo::nameResource>(r_GetCardRace(type)); }

std::string r_GetCardBackground(int type) {
    const int grade = r_GetCardGrade(type);
    std::string background;
    // The loop doesn't stop at a match, so the last source with the card's grade wins: of sources
    // for grades 2, 3 and 3, a card of grade 3 gets the third. The text stays empty without a race
    // or a match.
    if (const auto race = recordOf<RaceInfo>(r_GetCardRace(type)))
        for (const Config::BackgroundSource& source : race->backgrounds)
            if (source.gradeId == grade)
                background = source.background;
    return background;
}

// Levels and tones

int r_CardFacultySkillLv(int type, int category) {
    // The level, experience and trend functions share this pattern: the status is read from the
    // owned card, the category keeps its low 8 bits, so 256 reads as 0, and -1 means that the card
    // isn't owned.
    const auto* owned = ownedCard(type);
    return owned ? storeCarryStatus(owned->card, u8(category)).level : -1;
}
int r_GetCardLv(int type) { return r_CardFacultySkillLv(type, levelFaculty); }

int r_CardFacultyCurExp(int type, int category) {
    const auto* owned = ownedCard(type);
    return owned ? storeCarryStatus(owned->card, u8(category)).experience : -1;
}
int r_GetCardCurExp(int type) { return r_CardFacultyCurExp(type, levelFaculty); }

int r_GetCurCardTalentCategoryTrend(int type, int category) {
    const auto* owned = ownedCard(type);
    return owned ? storeCarryStatus(owned->card, u8(category)).trend : -1;
}

int r_GetCardMaxExp(int type) {
    // The level is widened so that level + 1 can't overflow. A card at level 5 asks for the
    // experience between 5 and 6; one that isn't owned has level -1 and asks for the span from -1
    // to 0.
    const i64 level = r_GetCardLv(type);
    return getCardNeedExp(u32(type), levelFaculty, level, level + 1);
}

// The level given is the one to reach: 10 asks for the step from 9 to 10. It is widened before 1
// is taken off, so the lowest int doesn't overflow. The generation is accepted from scripts but
// has no effect on the answer.
int r_GetCardGenerateLevelNeedExp(int type, int, int category, int level) {
    return getCardNeedExp(u32(type), u8(category), i64(level) - 1, level);
}

// This covers several levels at once, from the first to the second as given, without the shift by
// one that the function above makes. The generation is ignored here too.
int r_GetCardGenerateLevelNeedExpFromLevel(int type, int, int category, int from, int to) {
    return getCardNeedExp(u32(type), u8(category), from, to);
}

int r_CardFacultySkillMaxLv(int type, int category) {
    const auto* owned = ownedCard(type);
    if (!owned)
        return -1;
    // The card's own traits are handed over, so they can count towards its maximum, while the
    // version for a bare generation passes none. The traits need a name because their address is
    // passed on.
    const PropertyTraitEffectSwitch traits = ownTraitsOf(owned->card);
    return getCardMaxLevel(owned->card.phaseType(), u8(category), &traits);
}

int r_GetCardGenerateFacultyMaxLevel(int type, int generation, int category) {
    return getCardMaxLevel(phaseOf(type, generation), u8(category));
}

// Without the card the maximum is that of generation 1 and no traits. The -1 of the function for
// owned cards therefore never comes from its ownership test by this path.
int r_GetCardFacultyMaxLevel(int type, int category) {
    return ownedCard(type) ? r_CardFacultySkillMaxLv(type, category)
                           : r_GetCardGenerateFacultyMaxLevel(type, 1, category);
}
int r_GetCardMaxLevel(int type) { return r_GetCardFacultyMaxLevel(type, levelFaculty); }

int r_GetCardGenerateSkillMaxLevel(int type, int generation) {
    return getCardMaxLevel(phaseOf(type, generation), skillFaculty);
}

int r_GetCardGenerateTalentMaxLevel(int type, int generation) {
    const auto train = CapsuleFacultyTrainInfoReader::getInstance().getTrendCapsuleFacultyTrainInfo();
    // The category isn't given by the script but read from the first ratio group of the first
    // trend change. Each lookup yields null when the one before it did, so one test at the end
    // covers a missing training and both empty lists.
    const auto* change = train ? itemAt(train->trendChanges, 0) : nullptr;
    const auto* group = change ? itemAt(change->ratioGroups, 0) : nullptr;
    return group ? getCardMaxLevel(phaseOf(type, generation), group->category) : -1;
}

int r_GetCardToneValue(int type, int tone) {
    const auto* owned = ownedCard(type);
    // Tone values are kept under the card's server id and not its type, so the owned card has to
    // be found first. The bound below is worked out from the card itself.
    return owned ? units().getToneValue(owned->serverId, u8(tone)) : 0;
}

int r_GetCardToneBound(int type, int tone) {
    const auto* owned = ownedCard(type);
    return owned ? getToneBound(owned->card, u8(tone)) : 0;
}

// Skills and traits

int firstTemplateOf(const SkillPairs& skills) { return skills.empty() ? -1 : int(skills.front().skillTemplateId); }

// Talents are looked up at level 1 whatever level the player's card has, so the answer depends on
// the type, generation, category and trend only.
SkillPairs talentsOf(int type, int generation, int category, int trend) {
    return storeFacultyPair(phaseOf(type, generation), facultyOf(category, 1, trend));
}
int r_GetCardGenerateTalentIDEx(int type, int generation, int category, int trend) {
    return firstTemplateOf(talentsOf(type, generation, category, trend));
}
std::vector<int> r_GetCardGenerateTalentIDList(int type, int generation, int category, int trend) {
    return intList(talentsOf(type, generation, category, trend), &Proto::SkillFacultyPair::skillTemplateId);
}

// A faculty may yield several skills, but only the first template counts here. With none the id is
// -1, and the name below is then looked up under -1.
int r_GetCardGenerateSkillID(int type, int generation) {
    return firstTemplateOf(getFixSkillFaculty(phaseOf(type, generation), skillFaculty));
}
std::string r_GetCardGenerateSkillName(int type, int generation) {
    return text<&Config::SkillGrowthTemplateInfo::nameTextId>(r_GetCardGenerateSkillID(type, generation));
}
std::string r_GetCardSkillName(int type) { return r_GetCardGenerateSkillName(type, shownGeneration(type)); }

std::string describeSkill(int type, int levelsAhead) {
    const auto* owned = ownedCard(type);
    if (!owned)
        return "";
    // The faculty is a copy, so raising its level describes a card that doesn't exist yet and
    // leaves the owned one as it is. At level 4, levelsAhead 1 describes level 5.
    Faculty faculty = storeCarryStatus(owned->card, skillFaculty);
    // A level at the top of the range stays there and doesn't wrap round. The maximum level of the
    // card is not applied here, so the next level is also asked for when the card has reached its
    // maximum.
    faculty.level = saturatedSum(faculty.level, levelsAhead);
    // Only the first skill of the list is described, at its own intensity. A level without skills
    // gives an empty text, as does a card that isn't owned.
    const auto skills = getCardSkillList(owned->card.phaseType(), faculty);
    return skills.empty() ? ""
                          : SkillDescReader::getInstance().getSkillDesc(skills[0].skillId, u32(skills[0].intensity));
}
std::string r_GetCardSkillDescription(int type) { return describeSkill(type, 0); }
std::string r_GetCardSkilNextLvDescription(int type) { return describeSkill(type, 1); }

Kelm::TinyBinary r_GetCardSkillServerParam(int type, int category, int parameter) {
    const auto* owned = ownedCard(type);
    if (!owned)
        return {};
    // The parameter is read from the first skill at the faculty's present level. An empty blob
    // stands both for no card and for no skill, which the caller below relies on.
    const auto skills = getCardSkillList(owned->card.phaseType(), storeCarryStatus(owned->card, u8(category)));
    return skills.empty() ? Kelm::TinyBinary()
                          : getCompetitionSkillServerParam(int(skills[0].skillId), parameter, skills[0].intensity);
}

int r_GetCardMpConsume(int type) {
    constexpr int mpParameter = 1004;
    const Kelm::TinyBinary blob = r_GetCardSkillServerParam(type, skillFaculty, mpParameter);
    // The size is tested before decoding because the blob may be empty and four bytes are read
    // from it. Fewer than four give 0, and bytes beyond the fourth are ignored.
    return blob.getSize() < sizeof(i32) ? 0 : Kelm::decode<i32>(std::string_view(blob.getData(), sizeof(i32)));
}

// storeTraitPair fills a list that it is handed. Returning that list by value lets the two
// functions below use it inside one expression.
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

int r_GetCardAttribute(int type, int attribute) {
    const auto* owned = ownedCard(type);
    return owned ? getCardCarryStatusLvAttribute(owned->card, attribute, Traits::with) : -1;
}

// The card is taken as it is owned, but with the named faculty at the given level. The growth
// functions use the same calculation to show an attribute from before a card absorbed others.
int r_GetCardExpectAttribute(int type, int attribute, int category, int level) {
    const auto* owned = ownedCard(type);
    return owned ? getOwnCardExpectAttribute(owned->card, attribute, u8(category), level) : -1;
}

int r_GetCardGenerateAttribute(int type, int generation, int level, int attribute) {
    // The card is made up for the question and has one faculty, its level, with trend 0. Skills
    // and talents that a real card would have add nothing to the result.
    const Card imagined{u32(type), u8(generation), {facultyOf(levelFaculty, level, 0)}};
    return getCardQueryStatusLvAttribute(imagined, attribute, Traits::with);
}

int r_GetCardFacultyAttribute(int type, int generation, int category, int level, int trend, int attribute,
                              bool withTraits) {
    const PropertyTraitEffectSwitch noTraits;
    // The flag reaches the calculation as a pointer: a set without any pairs of its own when
    // traits count, and null when they don't. The pointer, not the contents of the set, carries
    // the choice.
    return getCardFacultyLvAttribute(phaseOf(type, generation), u8(attribute), facultyOf(category, level, trend),
                                     withTraits ? &noTraits : nullptr);
}

int r_GetCardGenerateFacultyAttribute(int type, int generation, std::vector<int> categories, std::vector<int> levels,
                                      std::vector<int> trends, int attribute, bool withTraits,
                                      std::vector<int> traitIds, std::vector<int> traitValues) {
    // Lists from scripts may differ in length, and the loops below index them all by the first.
    // Missing entries become level 1, trend 0 and trait value 0, and surplus ones are dropped:
    // categories {1, 2} with levels {5} are read as levels {5, 1}.
    levels.resize(categories.size(), 1);
    trends.resize(categories.size(), 0);
    traitValues.resize(traitIds.size(), 0);

    Card imagined{u32(type), u8(generation), {}};
    for (std::size_t i = 0; i < categories.size(); ++i)
        imagined.faculties.push_back(facultyOf(categories[i], levels[i], trends[i]));
    // The card's own traits are taken only after its faculties are filled in, because an earlier
    // call would see a card without any. The traits that the script names are added to them, not
    // put in their place.
    PropertyTraitEffectSwitch traits = ownTraitsOf(imagined);
    for (std::size_t i = 0; i < traitIds.size(); ++i)
        traits.traitPairs.push_back({u32(traitIds[i]), traitValues[i]});

    // The sum is kept in 64 bits because several int values may exceed an int together. It is
    // brought back into range once, at the end, so values of opposite sign can still cancel out on
    // the way. No categories give 0.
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
    // This relies on the order of the resource types: whatever lies between capsuleTag and
    // capsuleTone counts as part of a card. A new type placed between them would have its
    // contextid read as a card's server id.
    return entry.type >= ResourceDataType::capsuleTag && entry.type <= ResourceDataType::capsuleTone;
}

int r_GetCapsuleFromResourceStruct(ResourceData entry) {
    if (belongsToCard(entry)) {
        // For these entries contextid is the server id of one owned card, so its type comes from
        // the card and not from the entry's keys.
        const auto* owned = units().findCapsuleCarryStatusByServerID(entry.contextid);
        return owned ? int(owned->card.type) : -1;
    }
    if (entry.type == ResourceDataType::achievement) {
        const auto& achievements = CardAchievementInfoReader::getInstance();
        // The exact pair is tried first, and only a result of 0 leads to a search by the first key
        // alone. With keys 7 and 3, the pair {7, 3} is looked up, then 7.
        const u32 exact = achievements.getFromAchievement({u32(entry.key1), u32(entry.key2)});
        return int(exact != 0 ? exact : achievements.getFromAchievement(u32(entry.key1)));
    }
    return entry.type == ResourceDataType::capsuleType ? entry.key1 : 0;
}

// An owned card that can't be found gives 0 here, though its type above is -1. An entry of a type
// of card has its generation in key2, beside the type in key1.
int r_GetCardGenerateFromResourceStruct(ResourceData entry) {
    if (belongsToCard(entry)) {
        const auto* owned = units().findCapsuleCarryStatusByServerID(entry.contextid);
        return owned ? owned->card.phase : 0;
    }
    return entry.type == ResourceDataType::capsuleType ? entry.key2 : 0;
}

int achievementValue(u32 quest, u32 subKey) { return Quest_Set::getInstance().getQuestAchievementValue(quest, subKey); }

int r_GetOwnedValueAccordingResourceStruct(ResourceData entry, int type) {
    // Past this test the entry's type and the one asked for are the same, so the switch may use
    // either. An entry of another kind counts as 0 owned.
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
        // A type of card is either owned or not, so the answer is 1 or 0 and the entry's
        // generation plays no part.
        return ownedCard(entry.key1) ? 1 : 0;
    case ResourceDataType::cooldown:
        return property.getCoolDownLeftTime(entry.key1);
    default:
        return int(entry.contextid); // demands that count something have the count here
    }
}

// The achievement's index serves as the sub-key within its quest. The table for achievements wraps
// this function in a lookup by id, so it takes a record and not a number.
int timesObtained(const Config::CardAchievementInfo& card) {
    return achievementValue(card.achievement.quest, card.achievement.index);
}

// A phase can list several achievements, and the first is the one asked about. An unknown phase
// and one without achievements both give -1.
int r_GetCardGenerateAchievementValue(int type, int generation, int subKey) {
    const auto phase = CapsulePhaseInfoReader::getInstance().getItem(phaseOf(type, generation));
    return phase && !phase->achievementIds.empty() ? achievementValue(phase->achievementIds.front(), u32(subKey)) : -1;
}

}

// CardCardGenerationFacultySkillMaxLv is a second script name for
// r_GetCardGenerateFacultyMaxLevel, so a change to that function reaches both. Entries with a
// quoted name bind functions that have no r_ wrapper here.
const ScriptTable cardDetailFunctions{
    everySpace,
    {
        SCRIPT_FN(GetCardUnitAppearance),
        SCRIPT_FN(GetCardGenerationUnitAppearance),
        SCRIPT_FN(GetCardEvolutionGeneration),
        SCRIPT_FN(GetCardEvolutionUnitAppearance),
        SCRIPT_FN(GetCardName),
        SCRIPT_FN(GetCardGenerationName),
        SCRIPT_FN(GetCardGenerationNameDetailed),
        SCRIPT_FN(GetCardRace),
        SCRIPT_FN(GetCardGenerateRace),
        SCRIPT_FN(GetRaceNormalAttack),
        SCRIPT_FN(GetCardGenerateNormalAttack),
        SCRIPT_FN(GetCardEggResource),
        SCRIPT_FN(GetCardGenerationEggResource),
        SCRIPT_FN(GetCardNameResource),
        SCRIPT_FN(GetCardBackground),
        SCRIPT_FN(GetCardRare),
        SCRIPT_FN(GetCardGenerationRare),
        script<"GetRareName", &text<&Config::RareType::nameTextId>>(),
        script<"GetRareResource", &paired<&Config::RareType::resources>>(),
        SCRIPT_FN(GetCardGeneration),
        SCRIPT_FN(GetCardGrade),
        script<"GetGradeFromPhase", &getGradeFromPhase>(),

        SCRIPT_FN(GetCardLv),
        SCRIPT_FN(GetCardCurExp),
        SCRIPT_FN(GetCardMaxExp),
        SCRIPT_FN(CardFacultySkillLv),
        SCRIPT_FN(CardFacultyCurExp),
        SCRIPT_FN(GetCurCardTalentCategoryTrend),
        SCRIPT_FN(CardFacultySkillMaxLv),
        SCRIPT_FN(GetCardGenerateFacultyMaxLevel),
        script<"CardCardGenerationFacultySkillMaxLv", &r_GetCardGenerateFacultyMaxLevel>(),
        SCRIPT_FN(GetCardGenerateSkillMaxLevel),
        SCRIPT_FN(GetCardGenerateTalentMaxLevel),
        SCRIPT_FN(GetCardToneValue),
        SCRIPT_FN(GetCardToneBound),

        SCRIPT_FN(GetCardGenerateTalentIDEx),
        SCRIPT_FN(GetCardGenerateTalentIDList),
        SCRIPT_FN(GetCardGenerateSkillID),
        SCRIPT_FN(GetCardGenerateSkillName),
        SCRIPT_FN(GetCardSkillName),
        SCRIPT_FN(GetCardSkillDescription),
        SCRIPT_FN(GetCardSkilNextLvDescription),
        SCRIPT_FN(GetCardSkillServerParam),
        SCRIPT_FN(GetCardMpConsume),
        SCRIPT_FN(GetCardFacultyEffectTraits),
        SCRIPT_FN(GetCardFacultyTraitValue),

        SCRIPT_FN(GetCardAttribute),
        SCRIPT_FN(GetCardExpectAttribute),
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

// These differ from the table above in where they can be called: cardReaders limits them to
// certain spaces. Moving a line between the tables changes which scripts find the function.
const ScriptTable cardQueries{
    cardReaders,
    {
        SCRIPT_FN(GetSelfCard),
        script<"GetCurNewCard", on<&Unit_Set::getEventCapsuleType>>(),
        SCRIPT_FN(GetCardModelId),
        SCRIPT_FN(GetCardGenerateModelId),
        SCRIPT_FN(GetCardGenerateModelIDDetailed),
        SCRIPT_FN(GetCardFacultyMaxLevel),
        SCRIPT_FN(GetCardMaxLevel),
        SCRIPT_FN(GetCardGenerateLevelNeedExp),
        SCRIPT_FN(GetCardGenerateLevelNeedExpFromLevel),
        script<"GetCardCustomEventParams", on<&Unit_Set::getCardCustomEventParams>>(),
    },
};

// Both functions read quest achievement values, but the first takes the id of an achievement
// record, and the second a card's type and generation with a sub-key.
const ScriptTable cardAchievementFunctions{
    spaces(0, 6, 10),
    {
        script<"GetCardGetAchievementCount", &field<&timesObtained, -1>>(),
        SCRIPT_FN(GetCardGenerateAchievementValue),
    },
};

// cardEditors lacks spaces 3 and 8, which cardReaders has, so scripts there can read cards but not
// send them events. The delayed sender also carries its own script name as an argument.
const ScriptTable cardEventSenders{
    cardEditors,
    {
        script<"SendMessageToCard", &sendEvent<&Unit_Set::processCardCustomEvent>>(),
        script<"SendMessageToCardDelay",
               &sendEventLater<"SendMessageToCardDelay", &Unit_Set::processCardCustomEvent>>(),
    },
};
