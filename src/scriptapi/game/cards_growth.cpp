// Training cards, letting them absorb each other, and paying for their tones: what it would cost and yield, the
// request, and what came of it.
#include "framework/numbers.h"
#include "model/cards/effects.h"
#include "model/cards/growth.h"
#include "model/cards/quest_set.h"
#include "model/economy/formulas.h"
#include "scriptapi/functions.h"
#include "scriptapi/game/cards.h"
#include "tables/tones.h"

#include <algorithm>

using Train = Config::CapsuleFacultyTrainInfo;

namespace {

// Training

void r_ProcessCapsuleTrain(int type, int train, std::vector<int> choices) {
    // Without the card nothing is sent, and the script isn't told. The training is named by its id
    // here, so its kind is TrainKind::named, and the choices made by the player go along with it.
    if (const auto* owned = ownedCard(type))
        units().TrainCapsuleFacutly_Req(*owned, u32(train), TrainKind::named, {choices.begin(), choices.end()});
}

// A training found here proves that the card is owned. The callers depend on that when they use
// ownedCard(type) again without a test for null, so this must stay null whenever the card is
// missing.
TrainRecord trainOf(int type, int kind) { // none without the card either
    const auto* owned = ownedCard(type);
    return owned ? getTrainCapsuleFacutlyType(owned->card, kind) : nullptr;
}

// The script gives only a kind, and the training that fits the card at present supplies the id.
// Nothing is sent if none fits.
void r_ProcessTrainCapsuleFacutlyType(int type, int kind) {
    if (const auto train = trainOf(type, kind))
        units().TrainCapsuleFacutly_Req(*ownedCard(type), train->trainId, kind, {});
}

int r_GetTrainCapsuleFacutlyResultType(int type, int kind) {
    // The values reach scripts as plain numbers, 0, 1 and 2 in this order, so reordering the names
    // would change what scripts see.
    enum { noTraining, ready, levelTooLow };
    const auto train = trainOf(type, kind);
    if (!train)
        return noTraining;
    const int level = storeCarryStatus(ownedCard(type)->card, levelFaculty).level;
    // One unmet demand is enough to refuse: a demand of level 30 gives 2 for a card at 29 and 1
    // for a card at 30. Demands on other faculties and the costs aren't looked at, so 1 doesn't
    // mean that the player can pay.
    for (const Config::CapsuleBasicDemand& demand : train->basicDemands)
        if (demand.faculty == levelFaculty && demand.level > level)
            return levelTooLow;
    return ready;
}

// The first demand on the level is returned, while the function above tests all of them. 0 stands
// for no training as well as for no such demand. The last argument is ignored.
int r_GetTrainCapsuleFacutlyDemand(int type, int kind, int) {
    if (const auto train = trainOf(type, kind))
        for (const Config::CapsuleBasicDemand& demand : train->basicDemands)
            if (demand.faculty == levelFaculty)
                return demand.level;
    return 0;
}

Resources r_GetTrainCapsuleFacutlyConsume(int type, int kind, int filter, bool onlyMissing) {
    Resources list;
    if (const auto train = trainOf(type, kind))
        for (const u32 group : train->consumeGroupIds)
            appendResources(list, costs({group}).list(filter, onlyMissing));
    return list;
}

// Only changes to the level faculty are summed. The 64-bit sum keeps several large amounts from
// overflowing before the result is limited, and no training gives 0.
int r_GetTrainCapsuleFacutlyTypeExpChange(int type, int kind) {
    i64 sum = 0;
    if (const auto train = trainOf(type, kind))
        for (const Config::CapsuleBasicAdjust& adjust : train->basicAdjusts)
            if (adjust.faculty == levelFaculty)
                sum += adjust.amount;
    return saturate(sum);
}

// This and the card below come from one record of the last training, so the two belong together
// when read without another training in between.
int r_GetCurrentCapsuleTrain() { return int(units().getLastTrained().trainId); }
int r_GetCapsuleFacutlyTrainUpdateCard() { return int(units().getLastTrained().type); }

Resources r_GetCapsuleTrainDemandForExist(int type, int trainId, int filter, bool onlyMissing) {
    const auto train = recordOf<Train>(trainId);
    if (!train)
        return {};
    const auto* owned = ownedCard(type);
    Resources list;
    // The test for an empty list also protects the minimum further down, which has no defined
    // result for an empty range. A training open to all phases adds no entry for the card itself.
    if (!train->fromPhases.empty() && ResourceDataType::passes(ResourceDataType::capsuleType, filter)) {
        // With fromPhases {3, 4}, a card at phase 4 meets the demand and is listed at 4, or left
        // out if only missing ones are wanted. A card at phase 2, or none at all, is listed at 3,
        // the lowest phase that would do.
        const bool isMet = owned && std::ranges::count(train->fromPhases, owned->card.phase) != 0;
        if (!isMet || !onlyMissing)
            addResourceAsCapsuleType(list, u32(type), isMet ? owned->card.phase : std::ranges::min(train->fromPhases),
                                     1);
    }
    // The other demands come after the card's own entry. The card is passed as it was found and
    // may be null, since this function also answers for cards that aren't owned.
    appendResources(list, demands(train->demandGroupIds, owned).list(filter, onlyMissing));
    return list;
}

Resources r_GetCapsuleTrainConsumeForExist(int type, int trainId, std::vector<int> kept, int filter, bool onlyMissing) {
    const auto train = recordOf<Train>(trainId);
    // An empty result has several causes: an unknown training, costs that can't be worked out, or
    // nothing left after the filter. Scripts can't tell them apart.
    const auto all = train ? trainingCosts(*train, kept, ownedCard(type)) : std::nullopt;
    return all ? all->list(filter, onlyMissing) : Resources();
}

// Absorbing

void r_BeginAbsorbeCapsule(int receiver) { units().beginAbsorbeCapsule(u32(receiver)); }
// The receiver is named with each absorbed card as well as at the beginning. Nothing here compares
// the two or checks that a begin came first, since all three calls go straight on to Unit_Set.
void r_AbsorbeCapsule(int absorbed, int receiver) { units().absorbeCapsule(u32(absorbed), u32(receiver)); }
void r_EndAbsorbeCapsule() { units().endAbsorbeCapsule(); }
void r_ProcessAbsorbedCapsule(AbsorbedCapsule card) { units().processAbsorbeCapsule(phaseOf(card.id, card.generate)); }

// The functions named Manual read this one record, so what they return changes together when
// another absorption is recorded.
const Unit_Set::Absorb& lastAbsorb() { return units().getLastAbsorb(); }
AbsorbedCapsule r_GetAbsorbedCapsule() { return lastAbsorb().absorbed; }
int r_GetManualAbsorbeCapsule() { return lastAbsorb().receiver; }
int r_GetManualAbsorbeCapsuleExp() { return lastAbsorb().gain; }
// An old level of 0 is shown as 1. The experience and attribute functions below use the stored
// level as it is.
int r_GetManualAbsorbeCapsuleOldLv() { return lastAbsorb().oldLevel == 0 ? 1 : lastAbsorb().oldLevel; }

int r_GetManualAbsorbeCapsuleOldExp(bool ofWholeLevel) {
    const Unit_Set::Absorb& absorb = lastAbsorb();
    // With the flag this is the whole span of the old level, such as 5 to 6, against which the
    // stored experience can be shown. The level is widened before 1 is added, so the highest int
    // doesn't overflow.
    return ofWholeLevel ? getCardNeedExp(u32(absorb.receiver), levelFaculty, absorb.oldLevel, i64(absorb.oldLevel) + 1)
                        : absorb.oldExperience;
}

// The old attribute wasn't stored. It is worked out again from the receiver as it is now, with
// only its level set back, so other changes made since then show in the result.
int r_GetAbsorbeCapsuleOldAttribute(int attribute) {
    const auto* receiver = ownedCard(lastAbsorb().receiver);
    return receiver ? getOwnCardExpectAttribute(receiver->card, attribute, levelFaculty, lastAbsorb().oldLevel) : -1;
}

// The link is stored on the fund and not on the card, so the funds are searched for the first that
// names this type. -1 means that none does.
int r_GetEvolutionPointFromCapsule(int type) {
    const auto fund = FundTypeInfoReader::getInstance().findFirst(
        [&](const Config::FundTypeInfo& info) { return info.evolutionCapsule == u32(type); });
    return fund ? int(fund->fundId) : -1;
}

using InSeries = Unit_Set::AbsorbedInSeries;
// The lists below are made from this one series in the same order, so one index means the same
// card in each of them. They should be read together, before the series changes.
const std::vector<InSeries>& series() { return units().getAbsorbedInSeries(); }
std::vector<int> r_GetAbsorbedCapsuleList() { return intList(series(), &InSeries::appearance); }
std::vector<int> r_GetAbsorbedCapsuleLvList() { return intList(series(), &InSeries::level); }
std::vector<int> r_GetAbsorbedCapsuleGradeList() { return intList(series(), &InSeries::grade); }
std::vector<int> r_GetAbsorbedCapsuleEvolutionPointTypeList() {
    return intList(series(), [](const InSeries& card) { return r_GetEvolutionPointFromCapsule(card.type); });
}
// One 0 for each card keeps this list as long as the others, in line with the 0 that is given for
// a single record further down.
std::vector<int> r_GetAbsorbedCapsuleEvolutionPointList() { return std::vector<int>(series().size()); }

std::vector<AbsorbedCapsule> r_GetBattleAbsorbeCapsule() { return Quest_Set::getInstance().getBattleAbsorbeCapsule(); }

int r_GetAbsorbeCapsuleExp(int type) {
    const auto* owned = ownedCard(type);
    return owned ? getCardAbsorbeCapsuledRewardFormat(owned->card) : 0;
}

Resources r_GetAbsorbeCapsuleCost(int type) {
    const auto* owned = ownedCard(type);
    return owned ? getAbsorbeCapsuleCost(owned->card) : Resources();
}

// The braces run category, trend, level, experience, so the 0 is the trend. The shorter function
// below asks for a card that has just reached its level, with no experience towards the next.
int r_GetCardGenerateAbsorbExpEx(int type, int generation, int category, int level, int experience) {
    return getCardAbsorbeCapsuledRewardFormat(phaseOf(type, generation), {u8(category), 0, level, experience});
}
int r_GetCardGenerateAbsorbExp(int type, int generation, int category, int level) {
    return r_GetCardGenerateAbsorbExpEx(type, generation, category, level, 0);
}
int r_GetCardGenerateRewardExp(int type, int generation, int category) {
    return getCardfacultyRewardFormat(phaseOf(type, generation), u8(category));
}

Resources r_GetAbsorbMappingResult(int type, int filter) {
    return getCapsuleAbsorbMappingResult(u32(type), 1).list(filter);
}

// The ranks are those of the phases that both cards have now, so the answer can change as either
// evolves. The absorbed card must rank strictly lower: 2 against 3 is true, 2 against 2 is false,
// and so is a card against itself. A card that isn't owned gives false.
bool r_GetCardIsAbsorbed(int absorbed, int receiver) {
    const auto phaseOfOwned = [](int type) {
        const auto* owned = ownedCard(type);
        return owned ? CapsulePhaseInfoReader::getInstance().getItem(owned->card.phaseType()) : nullptr;
    };
    const auto lesser = phaseOfOwned(absorbed), greater = phaseOfOwned(receiver);
    return lesser && greater && lesser->absorbRank < greater->absorbRank;
}

int r_GetOwnedCardExceptFacultyLevelOnEarnExp(int type, int category, int gain) {
    const auto* owned = ownedCard(type);
    if (!owned)
        return -1;
    const Faculty now = storeCarryStatus(owned->card, u8(category));
    // The gain is added to what the card has already gathered within its level: 80 and a gain of
    // 50 ask where 130 leads from the present level. One of the two is widened first so that the
    // sum can't overflow.
    return getFacultyExcpetLevelForExp(owned->card.type, now.category, i64(now.experience) + gain, now.level);
}
int r_GetOwnedCardExceptLevelOnEarnExp(int type, int gain) {
    return r_GetOwnedCardExceptFacultyLevelOnEarnExp(type, levelFaculty, gain);
}

// The record of an absorbed card, and evolution points

int r_GetAbsorbeCapsuleId(AbsorbedCapsule card) { return card.id; }
int r_GetAbsorbeCapsuleGenerate(AbsorbedCapsule card) { return card.generate; }
int r_GetAbsorbedCapsuleEvolutionPoint(AbsorbedCapsule) { return 0; }
int r_GetAbsorbedCapsuleEvolutionFundType(AbsorbedCapsule card) { return r_GetEvolutionPointFromCapsule(card.id); }
int r_GetAbsorbedCapsuleUnitAppearance(AbsorbedCapsule card) {
    return getWaiguantexingID(u32(card.id), u8(card.generate));
}

int r_GetAbsorbedCapsuleEarnBaseExp(AbsorbedCapsule card, int category) {
    const Proto::CapsulePhaseType phase = phaseOf(card.id, card.generate);
    // The faculty is looked up first so that a category the card doesn't have gives -1, which
    // keeps it apart from a reward of 0.
    return findFacultyConfig(phase, u8(category)) ? getCardfacultyRewardFormat(phase, u8(category)) : -1;
}

int r_getEvolutionPointFundToPhase(int fund) {
    // A value of 0 or below means that the fund names no card, and the search ends before the cast
    // to u32 could make a large type out of a negative one.
    const int type = field<&Config::FundTypeInfo::evolutionCapsule>(fund);
    if (type <= 0)
        return -1;
    if (const auto* owned = ownedCard(type); owned && owned->card.phase > 0)
        return owned->card.phase;
    // Without an owned card the lowest generation from 0 to 6 that has an appearance is taken: if
    // only 2 and 5 have one, the answer is 2.
    for (u8 generation = 0; generation <= 6; ++generation)
        if (getWaiguantexingID(u32(type), generation) != 0) // also one that doesn't exist
            return generation;
    return -1;
}

// Tones

CapsuleToneConvertInfoReader::Record toneRule(int fund, int tone) {
    // Both the price and the request go through this lookup, so they use the same rule for a pair
    // of fund and tone. The fund keeps its low 16 bits and the tone its low 8.
    return CapsuleToneConvertInfoReader::getInstance().getToneConvertItemFromFund(u16(fund), u8(tone));
}

int r_GetConvertToneNeedFundValue(int type, int tone, int amount, int fund) {
    constexpr int plenty = 1'000'000;
    const auto* owned = ownedCard(type);
    const auto rule = toneRule(fund, tone);
    if (!owned || !rule)
        return -1;
    // The rule names the trait that bears on its exchange, and the card's value of it goes into
    // the price, so two cards may pay differently for one amount.
    const int trait = getTraitValueFromFacultyList(storeTraitPairWithoutDefault(owned->card), rule->exchangeTraitId);
    // Both of the last arguments are a fixed large figure and not what the player holds, so the
    // answer is a price and doesn't show whether it can be paid. A missing card, rule or exchange
    // gives -1.
    const auto exchange = computeFundExchange(rule->exchangeRuleId, trait, amount, plenty, plenty);
    return exchange ? exchange->price : -1;
}

void r_ConvertToneNeedFund(int type, int fund, int fundAmount, int tone, int toneAmount) {
    const auto* owned = ownedCard(type);
    // The amounts are sent as the script gave them and aren't worked out again here. The request
    // takes the tone's amount before the fund's, the reverse of the script's order. Without a rule
    // or the card nothing is sent.
    if (const auto rule = toneRule(fund, tone); rule && owned)
        units().convertToneByRule_Req(rule->convertRuleId, owned->serverId, toneAmount, fundAmount, true);
}

}

// everySpace holds for the requests in this table too, such as absorbing and paying for tones, and
// not just for what is read.
const ScriptTable cardGrowthFunctions{
    everySpace,
    {
        SCRIPT_FN(ProcessTrainCapsuleFacutlyType),
        SCRIPT_FN(GetTrainCapsuleFacutlyResultType),
        SCRIPT_FN(GetTrainCapsuleFacutlyDemand),
        SCRIPT_FN(GetTrainCapsuleFacutlyConsume),

        SCRIPT_FN(BeginAbsorbeCapsule),
        SCRIPT_FN(AbsorbeCapsule),
        SCRIPT_FN(EndAbsorbeCapsule),
        SCRIPT_FN(ProcessAbsorbedCapsule),
        SCRIPT_FN(GetCardIsAbsorbed),
        SCRIPT_FN(GetAbsorbedCapsuleList),
        SCRIPT_FN(GetAbsorbedCapsuleLvList),
        SCRIPT_FN(GetAbsorbedCapsuleGradeList),
        SCRIPT_FN(GetAbsorbedCapsuleEvolutionPointTypeList),
        SCRIPT_FN(GetAbsorbedCapsuleEvolutionPointList),
        SCRIPT_FN(GetBattleAbsorbeCapsule),

        SCRIPT_FN(GetAbsorbeCapsuleId),
        SCRIPT_FN(GetAbsorbeCapsuleGenerate),
        SCRIPT_FN(GetAbsorbedCapsuleUnitAppearance),
        SCRIPT_FN(GetAbsorbedCapsuleEarnBaseExp),
        SCRIPT_FN(GetAbsorbedCapsuleEvolutionPoint),
        SCRIPT_FN(GetAbsorbedCapsuleEvolutionFundType),
        SCRIPT_FN(GetEvolutionPointFromCapsule),
        SCRIPT_FN(getEvolutionPointFundToPhase),

        SCRIPT_FN(GetConvertToneNeedFundValue),
        SCRIPT_FN(ConvertToneNeedFund),
    },
};

// What is asked about a past or planned change is limited to the spaces of cardReaders. The single
// steps of absorbing, in the table above, are not.
const ScriptTable cardGrowthQueries{
    cardReaders,
    {
        SCRIPT_FN(GetTrainCapsuleFacutlyTypeExpChange),
        SCRIPT_FN(GetCapsuleTrainDemandForExist),
        SCRIPT_FN(GetCapsuleTrainConsumeForExist),
        SCRIPT_FN(GetCurrentCapsuleTrain),
        SCRIPT_FN(GetCapsuleFacutlyTrainUpdateCard),

        SCRIPT_FN(GetAbsorbeCapsuleExp),
        SCRIPT_FN(GetCardGenerateAbsorbExpEx),
        SCRIPT_FN(GetCardGenerateAbsorbExp),
        SCRIPT_FN(GetCardGenerateRewardExp),
        SCRIPT_FN(GetAbsorbMappingResult),
        SCRIPT_FN(GetOwnedCardExceptFacultyLevelOnEarnExp),
        SCRIPT_FN(GetOwnedCardExceptLevelOnEarnExp),
        SCRIPT_FN(GetAbsorbedCapsule),
        SCRIPT_FN(GetManualAbsorbeCapsule),
        SCRIPT_FN(GetManualAbsorbeCapsuleExp),
        SCRIPT_FN(GetManualAbsorbeCapsuleOldLv),
        SCRIPT_FN(GetManualAbsorbeCapsuleOldExp),
        SCRIPT_FN(GetAbsorbeCapsuleOldAttribute),
    },
};

// Training by id stands apart because its spaces are narrower than those of training by kind,
// which is in the first table.
const ScriptTable cardTrainingCommands{cardEditors, {SCRIPT_FN(ProcessCapsuleTrain)}};

// The cost of absorbing has its own set of spaces, narrower than cardReaders, so a script that can
// ask for the experience gained may not find the cost.
const ScriptTable cardAbsorbCosts{spaces(0, 6, 10), {SCRIPT_FN(GetAbsorbeCapsuleCost)}};
