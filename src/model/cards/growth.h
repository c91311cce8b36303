// How cards grow: by trainings, of which evolving to the next phase is one, and by absorbing other cards. The
// server decides; this is what the player is shown beforehand. Without its records a reward is 0 and a cost empty.
#pragma once

#include "model/economy/items.h"
#include "tables/training.h"

#include <optional>

namespace Config {
struct CapsuleAbsorbRuleItem;
}

// ----- Training -----

struct TrainKind {
    enum : int { evolution = 0, skill = 2, named = 3 }; // named: by its id
};

using TrainRecord = CapsuleFacultyTrainInfoReader::Record;
TrainRecord getTrainCapsuleFacutlyType(const Card& card, int kind); // its next one; empty when there is none

// Keeping the trends of some faculty categories makes a change of the others dearer. Nothing when that formula fails.
std::optional<Costs> trainingCosts(const Config::CapsuleFacultyTrainInfo& train, const std::vector<int>& keptCategories,
                                   TellerContext card = nullptr);

// ----- Absorbing -----

int getCardfacultyRewardFormat(Proto::CapsulePhaseType phase, u8 category); // what any card of the phase gives
// What a card gives by a rule, with a share of what it has earned itself. Null is the default rule of its type.
int getCardAbsorbeCapsuledRewardFormat(Proto::CapsulePhaseType phase, const Faculty& faculty,
                                       const Config::CapsuleAbsorbRuleItem* rule = nullptr);
int getCardAbsorbeCapsuledRewardFormat(const Card& card);
Resources getAbsorbeCapsuleCost(const Card& card); // without a default rule: one entry of no type
// What a second card of a type turns into.
Awards getCapsuleAbsorbMappingResult(u32 type, u8 phase);

// ----- Looking back -----

int experienceBetween(const Card& before, const Card& after); // of their own levels; 0 or less: none
// Level and experience 0 when they can't be told.
Faculty levelBeforeGain(u32 type, const Faculty& after, int gain);
