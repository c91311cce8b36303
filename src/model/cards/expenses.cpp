/*
 * Adds up what the cards of a formation cost under an engage rule, and picks the decisions that
 * are open to a position. Both cost functions go through expensesOf, which joins the expense
 * groups of the rule, the caller and the card's skills and has them turned into costs card by
 * card. A failed lookup gives no value, which callers can tell from costs of nothing.
 */
#include "model/cards/expenses.h"

#include "model/cards/effects.h"
#include "model/cards/unit_set.h"
#include "tables/ranking.h"
#include "tables/skills.h"

#include <algorithm>

namespace {

void combineExpenseGroupList(const Card& card, Groups& groups) {
    const auto phase = CapsulePhaseInfoReader::getInstance().getItem(card.phaseType());
    if (!phase)
        return;
    const PropertyTraitEffectSwitch traits = ownTraitsOf(card);
    // Faculties that the card lacks take part with their defaults. A group that two skills name is
    // appended twice.
    for (const Config::CapsuleFacultyCategory& config : phase->facultyCategories)
        for (const auto& carried : getCardSkillList(phase->id, storeCarryStatus(card, config.faculty), &traits))
            if (const auto skill = SkillInfoReader::getInstance().getItem(carried.skillId))
                std::ranges::copy(skill->expenseGroupIds, std::back_inserter(groups));
}

std::optional<Costs> expensesOf(u32 engageRule, u8 formationIndex, const Groups& extraGroups, u8 additionMode,
                                TellerContext onlyCard) {
    const auto rule = CombatEngageRuleInfoReader::getInstance().getItem(engageRule);
    if (!rule || !configOf({rule->formationTypeId, formationIndex}))
        return {};
    // Also needed when only one card is asked for: without a member list there is no answer for it
    // either.
    const auto members = Unit_Set::getInstance().getCardsInFormation({rule->formationTypeId, formationIndex});
    if (!members)
        return {};

    Costs all;
    for (const TellerContext owned : onlyCard ? std::vector{onlyCard} : *members) {
        // A fresh copy for each card, or the groups of one card's skills would be charged to the
        // next.
        Groups groups = rule->memberGroupIds;
        std::ranges::copy(extraGroups, std::back_inserter(groups));
        combineExpenseGroupList(owned->card, groups);
        all += generateExpenseConsumeList(groups, rule->expenseRatios, additionMode, owned);
    }
    return all;
}

}

std::optional<Costs> formationExpenses(u32 engageRule, u8 formationIndex, const Groups& extraGroups, u8 additionMode) {
    return expensesOf(engageRule, formationIndex, extraGroups, additionMode, nullptr);
}

std::optional<Costs> cardExpenses(u32 engageRule, u8 formationIndex, const Groups& extraGroups, u8 additionMode,
                                  u32 cardType) {
    // The null test matters, since expensesOf takes a null card to mean all members.
    const TellerContext owned = Unit_Set::getInstance().getCapsuleCarryStatusByType(cardType);
    return owned ? expensesOf(engageRule, formationIndex, extraGroups, additionMode, owned) : std::nullopt;
}

std::vector<u32> validDecisions(u32 engageRule, u8 formationIndex, u8 position) {
    const auto rule = CombatEngageRuleInfoReader::getInstance().getItem(engageRule);
    const auto* place =
        rule ? FormationTypeInfoReader::getInstance().findRule(rule->formationTypeId, formationIndex, position)
             : nullptr;
    if (!place)
        return {};
    const auto isActive = [&](u32 tag) { return FormationTypeInfoReader::checkEffectActiveTag(*place, tag); };
    std::vector<u32> valid;
    // Keeps the order of the rule. One active tag is enough, and an option without tags is never
    // valid.
    for (const u32 id : rule->decisionOptionIds)
        if (const auto option = EngageDecisionOptionTypeInfoReader::getInstance().getItem(id);
            option && std::ranges::any_of(option->effectTags, isActive))
            valid.push_back(id);
    return valid;
}
