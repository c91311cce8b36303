// What it takes to fight under an engage rule, in a chapter or in plunder: each card of the formation has its
// expenses, and each position its choice of decisions.
#pragma once

#include "model/economy/items.h"

#include <optional>

// The expense groups of the rule, the extra ones and those of its skills, for each card that the player still owns;
// or for one card alone, which needn't be in the formation. Nothing when the player has no such formation.
std::optional<Costs> formationExpenses(u32 engageRule, u8 formationIndex, const Groups& extraGroups, u8 additionMode);
std::optional<Costs> cardExpenses(u32 engageRule, u8 formationIndex, const Groups& extraGroups, u8 additionMode,
                                  u32 cardType);

// The decision options of the rule that have an effect at the position.
std::vector<u32> validDecisions(u32 engageRule, u8 formationIndex, u8 position);
