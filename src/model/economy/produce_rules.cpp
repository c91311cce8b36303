/*
 * Answers questions about single produce rules and acceleration rules by joining their table rows
 * with the player's levels, funds, cards and achievements. It keeps no state, so each answer holds
 * only for the moment of the call. A rule id is looked up through ruleOf(), and an id without a
 * row gives the empty or permissive answer instead of an error. whyUnmet() judges one demand,
 * unmetDemands() gathers the failures, and the yes-or-no questions on top hand the first one out
 * through refuse().
 */
#include "model/economy/produce_rules.h"

#include "model/cards/quest_set.h"
#include "model/cards/unit_set.h"
#include "model/economy/formulas.h"
#include "model/economy/property_set.h"
#include "tables/economy.h"
#include "tables/groups.h"
#include "tables/production.h"
#include "tables/texts.h"

using namespace Config::item;
using Reason = DemandNotSatisfactionReason;

namespace {

// Besides being the answer when the formula fails, this number is passed to
// computeTimeAccelerate(), so a change here alters that call too.
constexpr int unpayableCount = 100'000;

const Property_Set& player() { return Property_Set::getInstance(); }
auto ruleOf(int rule) { return ProduceRuleInfoReader::getInstance().getItem(u32(rule)); }

// Like demands() in items.h, with two differences that scripts rely on: it names the bound that failed, and a
// negative achievement is too low.
std::optional<Reason> whyUnmet(const Config::DemandGenerateItem& demand, bool ignoreUpper) {
    // Both bounds are inclusive. With min 2 and max 5, a value of 5 passes and 6 is tooHigh with 5
    // as the needed number, unless ignoreUpper is set. The value is an i64, so a negative one
    // compares below a min of 0 instead of wrapping.
    const auto outside = [&](Reason::Kind kind, u32 id, u32 second, i64 value, u32 min, u32 max) {
        std::optional<Reason> reason;
        if (value < min)
            reason = {kind, int(id), int(second), int(min), Reason::tooLow};
        else if (value > max && !ignoreUpper)
            reason = {kind, int(id), int(second), int(max), Reason::tooHigh};
        return reason;
    };

    // The cast to u32 comes before the value is widened: a property of -1 arrives as 4294967295
    // and fails the upper bound, not the lower. Craft levels go the same way.
    if (const auto* d = demand.get_if<DemandProperty>())
        return outside(Reason::roleProperty, d->property, 0, u32(player().getRoleProperty(int(d->property))), d->min,
                       d->max);
    if (const auto* d = demand.get_if<DemandCraft>())
        return outside(Reason::craftLevel, d->craft, 0, u32(player().getCraftLv(int(d->craft))), d->min, d->max);
    if (const auto* d = demand.get_if<DemandQuest>())
        return outside(Reason::achievement, d->key.quest, d->key.index,
                       Quest_Set::getInstance().getQuestAchievementValue(d->key.quest, d->key.index), d->min, d->max);
    // A flag of 1 asks for the card, any other value asks for its absence. So `held` alone tells
    // which of the two reasons applies.
    if (const auto* d = demand.get_if<DemandCapsule>()) {
        const bool held = Unit_Set::getInstance().bHasCard(d->capsuleType, d->phase);
        if (held != (d->flag == 1))
            return Reason{Reason::card, int(d->capsuleType), d->phase, 0,
                          held ? Reason::cardHeld : Reason::cardMissing};
    }
    // A kind of demand that has no branch above ends here as well and counts as met.
    return std::nullopt;
}

// The result is false in every case, so that a caller can store the reason and return in one
// statement.
bool refuse(const Reason& found, Reason* reason) {
    if (reason)
        *reason = found;
    return false;
}

}

std::vector<Reason> unmetDemands(int rule, bool ignoreUpper) {
    std::vector<Reason> reasons;
    if (const auto info = ruleOf(rule))
        for (const auto& demand : DemandGroupInfoReader::getInstance().getDemandItemVec(info->demandGroups))
            if (const std::optional<Reason> found = whyUnmet(demand, ignoreUpper))
                reasons.push_back(*found);
    return reasons;
}

bool getProduceDemandIsSatisfaction(int rule, bool ignoreUpper, Reason* reason) {
    const std::vector<Reason> reasons = unmetDemands(rule, ignoreUpper);
    // The empty check has to come first, as front() needs an element. On success *reason keeps its
    // old content, so read it only after a false.
    return reasons.empty() || refuse(reasons.front(), reason);
}

bool getProduceConsumeIsSatisfaction(int rule, Reason* reason) {
    // Each fund cost is held against the whole balance by itself: with 100 in hand, two entries of
    // 60 both pass. Costs::canBePaid() is the one that merges them.
    if (const auto info = ruleOf(rule))
        for (const Proto::ConsumeItem& cost : costs(info->consumeGroups).items)
            if (const auto* fund = cost.key.get_if<Fund>(); fund && cost.amount > player().getRoleFund(fund->fund))
                return refuse({Reason::fund, fund->fund, 0, cost.amount, Reason::tooLow}, reason);
    return true;
}

// A craft that is awarded twice is listed twice, and the order of the awards is kept;
// Produce_Set::reportFullLines() picks the last entry.
std::vector<int> awardedCrafts(const Config::ProduceRuleInfo& rule) {
    std::vector<int> crafts;
    for (const Config::AwardGenerateItem& award : ProduceRuleInfoReader::possibleAwards(rule))
        if (const auto* craft = award.key.get_if<Craft>())
            crafts.push_back(craft->craft);
    return crafts;
}

bool awardsFundOfType(const Config::ProduceRuleInfo& rule, int fundType) {
    return std::ranges::any_of(
        ProduceRuleInfoReader::possibleAwards(rule), [&](const Config::AwardGenerateItem& award) {
            const auto* fund = award.key.get_if<Fund>();
            const auto info = fund ? FundTypeInfoReader::getInstance().getItem(fund->fund) : nullptr;
            return info && info->fundType == fundType;
        });
}

std::vector<int> demandedCrafts(const std::vector<u32>& demandGroups) {
    std::vector<int> crafts;
    for (const auto& demand : DemandGroupInfoReader::getInstance().getDemandItemVec(demandGroups))
        if (const auto* craft = demand.get_if<DemandCraft>())
            crafts.push_back(int(craft->craft));
    return crafts;
}

// The lookup uses the level at the time of the call, so once the player's level has risen the same
// craft leads to another rule.
std::optional<int> levelUpRule(int craft) {
    const auto rule = ProduceRuleInfoReader::getInstance().getCraftProduceRule(craft, player().getCraftLv(craft));
    return rule ? std::optional(int(rule->produceRuleId)) : std::nullopt;
}

std::string produceTimeText(int rule) {
    const auto info = ruleOf(rule);
    return info ? formatLeftTime(int(info->produceTime)) : "";
}

// Occupy types without a row are skipped. Callers must test for 0 before they pass the result on
// as an occupy type.
int getProduceRuleAndCraftOccupyType(int rule, int craft) {
    const auto namesCraft = [&](u32 group) {
        return DemandGroupInfoReader::getInstance().demandGroupIsHasCraftDemand(int(group), craft);
    };
    if (const auto info = ruleOf(rule))
        for (const u32 id : info->occupyTypes)
            if (const auto type = ProduceOccupyTypeInfoReader::getInstance().getItem(id))
                if (std::ranges::any_of(type->demandGroups, namesCraft))
                    return int(id);
    return 0;
}

std::optional<int> occupyTypeOnLine(int rule, u16 lineType) {
    const auto info = ruleOf(rule);
    if (!info)
        return std::nullopt;
    // The order of the rule's own list decides: with occupy types 7, 3 and a line list of 3, 7 the
    // answer is 7.
    const auto found = std::ranges::find_first_of(info->occupyTypes,
                                                  ProduceOccupyTypeInfoReader::getInstance().getRulesByLine(lineType));
    return found == info->occupyTypes.end() ? std::nullopt : std::optional(int(*found));
}

int computeAccelerateNeedCostCount(int accelerateRule, int seconds, int* amount) {
    // accelerateCostCount() returns nothing for an unknown rule and for a failed formula alike, so
    // the row is checked here first to keep -1 for the unknown rule.
    if (!ProduceAccelerateRuleInfoReader::getInstance().getItem(u32(accelerateRule)))
        return -1;
    return accelerateCostCount(accelerateRule, seconds, amount).value_or(unpayableCount);
}

std::optional<int> accelerateCostCount(int accelerateRule, int seconds, int* amount) {
    const auto info = ProduceAccelerateRuleInfoReader::getInstance().getItem(u32(accelerateRule));
    if (!info)
        return std::nullopt;
    const std::optional<Exchange> result = computeTimeAccelerate(info->timeAccelerateFunction, seconds, unpayableCount);
    if (result && amount)
        *amount = result->amount;
    return result ? std::optional(result->price) : std::nullopt;
}
