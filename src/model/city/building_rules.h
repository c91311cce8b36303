// What the tables and the player's property say about buildings, whether or not the city is shown.
// A craft is one building with its levels; several crafts may be the same kind of building.
#pragma once

#include "model/script_records.h"

#include <memory>
#include <optional>

namespace Config {
struct buildingInfo;
struct FundConvertInfo;
}
enum class BuildingWorkingState;

struct BuildingType {
    enum : int { countdown = 8, productionLine = 12, goldDepot = 13, energyDepot = 14 };
};

std::shared_ptr<const Config::buildingInfo> buildingOfCraft(int craft); // null: the craft has none
bool isBuildingHasType(const Config::buildingInfo& building, int type);
std::string getCraftName(int craft);

// Levels

enum class LvupState { none, demandsUnmet, fundsShort, ready, running };
LvupState lvupStateOf(int craft, int level);

// The role properties that differ between two entries of the craft's levels: in the order of the second,
// then those of the first alone, ascending.
std::vector<int> propertyChangesOfCraft(int craft, int indexA, int indexB);
std::vector<UnlockBuildingInfo> buildingsUnlockedBy(int craft, int level); // by ascending id
std::string buildingCannotBuyReason(int commodity); // the level of another craft that it needs; or empty

// Gathering converts a fund that a building has produced into its target fund. Funds without a
// conversion rule are passed over.

struct FundRoom {
    int fund = 0, amount = 0;
};
std::shared_ptr<const Config::FundConvertInfo> conversionOf(int fund);               // null: it is no such source
std::optional<int> getCraftFund(int craft, int level);                               // that it produces for gathering
std::optional<std::vector<FundRoom>> gatherableFunds(const std::vector<int>& funds); // nothing: all targets are full
std::vector<int> checkShowGather(const std::vector<int>& funds);                     // those that are worth gathering

// Depots fill evenly; what a depot can't hold goes to the others, from the highest level down.
// One without capacity, as it is until it has been built, is empty and takes no share.

struct Depot {
    int level = 0, capacity = 0;
};
std::vector<BuildingWorkingState> depotStates(const std::vector<Depot>& depots, i64 amount); // one for each
