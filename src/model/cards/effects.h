// What the faculties of a card do. They have traits (named values that other rules read), give skills, and add
// up to attributes. All of it is worked out anew from the tables, the player's role properties and the formula
// scripts. A missing record adds nothing, a failed formula counts 0, and sums end at the limits of an int.
#pragma once

#include "model/cards/card.h"
#include "tables/formations.h"
#include "tables/growth.h"

#include <set>

namespace Config {

struct TraitFacultyPair {
    u32 traitGrowthRuleId{};
    i32 level{};
};

}

using TraitPairs = std::vector<Config::TraitFacultyPair>;
using SkillPairs = std::vector<Proto::SkillFacultyPair>;

// Where a computation is given one, role properties and traits raise its levels and feed its formulas.
struct PropertyTraitEffectSwitch {
    TraitPairs traitFacultyPairs;
    std::vector<Config::UnitTraitPair> traitPairs; // values that come on top
};
enum class Traits { without, with };

// ----- Traits -----

void storeTraitPair(Proto::CapsulePhaseType phase, const Faculty& faculty, TraitPairs& out); // appends
TraitPairs storeTraitPairWithoutDefault(const Card& card); // of the faculties that it has
TraitPairs storeTraitPairCareDefault(const Card& card);    // and of the others of its phase, from level 1 on
PropertyTraitEffectSwitch ownTraitsOf(const Card& card);   // the former, as a switch
std::set<u32> getEffectTraitFromFacultyList(const TraitPairs& pairs);
int getTraitValueFromFacultyList(const TraitPairs& pairs, u32 trait);

int getToneBound(const Card& card, u8 toneType);
// -1 when the type or the phase doesn't have the faculty.
int getCardMaxLevel(Proto::CapsulePhaseType phase, u8 category, const PropertyTraitEffectSwitch* traits = nullptr);

// ----- Skills -----

SkillPairs storeFacultyPair(Proto::CapsulePhaseType phase, const Faculty& faculty,
                            const PropertyTraitEffectSwitch* traits = nullptr);
SkillPairs storeFacultyPairWithoutDefault(const Card& card, Traits traits); // of the faculties that it has
SkillPairs getFixSkillFaculty(Proto::CapsulePhaseType phase, u8 category);  // as a new card has them
std::vector<Config::CarryingSkillDesc> getCardSkillList(Proto::CapsulePhaseType phase, const Faculty& faculty,
                                                        const PropertyTraitEffectSwitch* traits = nullptr);
std::set<u32> getCardFacultySkillTags(Proto::CapsulePhaseType phase, const Faculty& faculty);

// ----- Attributes -----

int getCardFacultyLvAttribute(Proto::CapsulePhaseType phase, int attribute, const Faculty& faculty,
                              const PropertyTraitEffectSwitch* traits);            // the share of one faculty
int getCardCarryStatusLvAttribute(const Card& card, int attribute, Traits traits); // one of the player's
int getCardQueryStatusLvAttribute(const Card& card, int attribute, Traits traits); // any other
int getOwnCardExpectAttribute(const Card& card, int attribute, u8 category,
                              int level); // were the faculty at that level

// By how much the role properties of a craft's level change the attribute.
int getCraftLvEffectedAttributeOnFaculty(u32 craft, int craftLevel, Proto::CapsulePhaseType phase, int attribute,
                                         const Faculty& faculty);
int getCraftLvEffectedAttribute(u32 craft, int craftLevel, Proto::CapsulePhaseType phase, int attribute);
