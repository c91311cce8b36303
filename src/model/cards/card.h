// A card (to the servers a "capsule") as a plain value: one of the player's, another player's, or one that is
// only imagined. What its faculties do is in effects.h, how it is trained and absorbed in growth.h. Nothing is
// cached, and whatever the tables lack gives the answer named at each function.
#pragma once

#include "tables/capsules.h"

namespace Proto {

using CapsulePhaseType = Config::CapsulePhaseType;

struct FacultyCategoryPair {
    u8 category{};
    u16 trend{};
    i32 level{};
    bool operator==(const FacultyCategoryPair&) const = default;
};

struct FacultyCategoryStatus {
    u8 category{};
    u16 trend{};
    i32 level{};
    i32 experience{}; // within the level
    bool operator==(const FacultyCategoryStatus&) const = default;
};

}

using Faculty = Proto::FacultyCategoryStatus;
constexpr u8 levelFaculty = 1; // the level of the card itself
constexpr u8 skillFaculty = 5;

struct Card {
    u32 type{};
    u8 phase{};                     // the scripts say "generation"
    std::vector<Faculty> faculties; // those that the server has named; the others have their defaults

    Proto::CapsulePhaseType phaseType() const { return {type, phase}; }
    const Faculty* find(u8 category) const; // the last one of the category, or null
};

namespace Proto {

struct CapsuleCarryStatus { // one of the player's
    u64 serverId{};
    Card card;
};

struct CapsuleQueryDesc { // another player's
    u32 type{};
    u8 phase{};
    std::vector<FacultyCategoryPair> faculties;

    Card card() const;
};

}

// Null when the phase doesn't have the faculty; valid until the tables are loaded again.
const Config::CapsuleFacultyCategory* findFacultyConfig(Proto::CapsulePhaseType phase, u8 category);
int countFacultyConfigs(Proto::CapsulePhaseType phase, u8 category); // it may list one more than once

// A faculty that the card lacks has no experience, and the level that this reaches. On one of the player's
// cards it has the default trend of its group, on others none.
Faculty storeCarryStatus(const Card& card, u8 category);
Faculty storeQuaryStatus(const Card& card, u8 category);
int getFacultyLevelFrom(const Proto::CapsuleQueryDesc& desc, u8 category); // 0 when it lacks the faculty
int getFacultyTrendFrom(const Proto::CapsuleQueryDesc& desc, u8 category); // -1 then

u16 getWaiguantexingID(u32 type, u8 phase); // the appearance; 65535 when there is no such phase
int getGradeFromPhase(int phase);
int getCardFormationDeployTag(u32 type); // or -1

// The curve of a faculty says what each of its levels needs. These answer -1 when the type has none.

// From the start of one level to so much experience within another, which must be on the curve.
i64 getFacultyEarnedTotalExp(u32 type, u8 category, i64 level, int experience, i64 fromLevel);
i64 getCardEarnedTotalExp(u32 type, i64 level, int experience, i64 fromLevel); // of its own level
int getCardNeedExp(u32 type, u8 category, i64 fromLevel, i64 toLevel);
// Where so much experience, or its loss, leads from the start of a level.
int getFacultyExcpetLevelForExp(u32 type, u8 category, i64 experience, int level);
int getCardExcpetLevelForExp(u32 type, i64 experience, int level); // of its own level
