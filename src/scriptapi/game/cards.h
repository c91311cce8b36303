// How scripts name cards: by their type, and "generations" and faculty categories by their low 8 bits.
#pragma once

#include "model/cards/unit_set.h"
#include "scriptapi/tables/rows.h"

constexpr SpaceTypes cardReaders = spaces(0, 3, 5, 6, 8, 10);
constexpr SpaceTypes cardEditors = spaces(0, 5, 6, 10);

inline Unit_Set& units() { return Unit_Set::getInstance(); }
inline const Unit_Set::Owned* ownedCard(int type) { return units().getCapsuleCarryStatusByType(u32(type)); }
inline Proto::CapsulePhaseType phaseOf(int type, int generation) { return {u32(type), u8(generation)}; }
inline std::vector<u32> idsOf(const std::vector<int>& list) { return {list.begin(), list.end()}; }
