// The player's economy beside production: funds and how they fill and convert, role properties,
// cooldowns, crafts with their levels and trends, and the buildings of the city that they are.
#pragma once

#include "tables/reading/data_reader.h"

namespace Config {
using namespace Kelm::fields;

// A picture for each kind; a look-up takes the first of its kind.
struct FundResourcesInfo {
    u32 kind{};
    std::string resource;
};

struct FundTypeInfo {
    static constexpr std::string_view file = "FundTypeInfo.dat";
    u32 fundId{};
    u32 nameId{};
    u32 boundProperty{}; // the role property whose value is the capacity
    u8 carried1{};
    std::vector<u32> tags;
    i32 fundType{};
    std::string color;
    std::vector<FundResourcesInfo> resources;
    std::string gatherEffect; // a frame animation over the building, or empty
    u32 moduleId{};
    u32 evolutionCapsule{}; // the capsule that it gives evolution points to; 0: none
};

struct FundPair {
    u16 fund{};
    i32 amount{};
};

struct FundChargeRule {
    u32 property{}; // the role property that contributes
    i32 carried1{};
    i32 carried2{};
    u8 signMode{};                   // 1: only positive values count, 2: only values of 0 or less, else all
    std::vector<FundPair> fundPairs; // empty: a rule of the charging speed
};

struct FundChargingInfo {
    static constexpr std::string_view file = "FundChargingInfo.dat";
    u32 fundId{};
    std::vector<FundChargeRule> chargeRules;
};

struct FundConvertInfo {
    static constexpr std::string_view file = "FundConvertInfo.dat";
    u32 convertRuleId{};
    u32 sourceFund{};       // what is paid
    u32 targetFund{};       // what is gained
    u32 exchangeFunction{}; // for the fund exchange rule of the formula scripts
    u32 exchangeProperty{}; // its second input
    u8 carried1{};
};

struct RolePropertyInfo {
    static constexpr std::string_view file = "RolePropertyInfo.dat";
    u32 propertyId{};
    i32 defaultValue{}; // added to every player's own value
    std::vector<u32> tags;
    u32 nameId{};
    std::string icon;
    u32 descriptionId{}; // takes a value, and that value plus the default
};

struct PropertyFilterInfo {
    static constexpr std::string_view file = "PropertyFilterInfo.dat";
    u32 filterId{};
    std::vector<u32> propertyTags;
};

struct RolePropertyPair {
    u32 property{};
    i32 amount{};
};

struct VolatileProperty {
    u32 property{};
    std::vector<u32> values;
};

struct CooldownGroupInfo {
    static constexpr std::string_view file = "CooldownGroupInfo.dat";
    u32 cooldownGroupId{};
    std::vector<RolePropertyPair> propertyChanges; // in force while the cooldown runs
    std::vector<VolatileProperty> volatileProperties;
    std::vector<u32> tags;
};

struct CraftPropertyEffect {
    u32 property{};
    i32 value{};
    u8 carried1{};
};

struct CraftLevelConfig {
    u32 experience{}; // from the level before to this one
    std::vector<CraftPropertyEffect> effects;
};

struct CraftInfo {
    static constexpr std::string_view file = "CraftInfo.dat";
    u32 craftId{};
    u8 carried1{};
    u32 nameId{};
    std::string icon;
    std::string experienceIcon;
    u32 descriptionId{};
    u32 buildingType{};
    u32 baseLevel{}; // the level of the first entry of `levels`
    std::vector<CraftLevelConfig> levels;
    std::vector<u32> tags;
    u32 capsuleId{}; // 0: none
};

struct CraftBonusEffect {
    std::vector<CraftPropertyEffect> effects;
};

struct CraftTrendCategoryInfo {
    static constexpr std::string_view file = "CraftTrendCategoryInfo.dat";
    u16 trendId{};
    Unless<"OLDCRAFTTREND", std::vector<u32>> tags;
    u16 baseLevel{}; // the level of the first entry of `bonusEffects`
    std::vector<CraftBonusEffect> bonusEffects;
};

struct BuildingTypeInfo {
    static constexpr std::string_view file = "BuildingTypeInfo.dat";
    u32 buildingTypeId{};
    i32 buildingId{}; // buildingInfo
};

struct bulidingLvInfo {
    u32 modelId{};
    std::string viewNameA;
    std::string viewNameB;
};

struct buildingInfo {
    static constexpr std::string_view file = "buildingInfo.dat";
    u32 buildingId{};
    u16 footprintSize{}; // on the city map
    std::string buildingName;
    std::vector<bulidingLvInfo> levels; // level 1 first
    std::vector<u32> extraIds;
    std::vector<u32> buildingTypes;
};

}

struct FundTypeInfoReader : Kelm::DataReaderEx<Config::FundTypeInfo, FundTypeInfoReader> {
    const std::vector<u16>& getLimitedFund(u32 property) const; // the funds that it bounds
    bool isLimit(int property, const u16* fund) const;          // null: does it bound any fund?
    int getFundFromBound(int property) const;                   // -1 unless it bounds exactly one
    std::vector<u32> getAllFundByType(int type) const;

    void index();

private:
    std::map<u32, std::vector<u16>> boundedBy;
};

struct FundChargingInfoReader : Kelm::DataReaderEx<Config::FundChargingInfo, FundChargingInfoReader> {
    int getFund(int property) const; // the first one charged by the property, or -1
    bool isSpeed(int property) const;
    const std::vector<u16>& getBoostedFund(u32 property) const;

    void index();

private:
    std::map<u32, std::vector<u16>> chargedBy;
};

struct FundConvertInfoReader : Kelm::DataReaderEx<Config::FundConvertInfo, FundConvertInfoReader> {
    int getFundConvertRuleId(int fund) const; // the first rule that is paid with the fund, or -1
    Record getFundConvertItemFromSourceFund(int fund) const;
    Record getFundConvertItemFromFund(int source, int target) const;
};

struct RolePropertyInfoReader : Kelm::DataReaderEx<Config::RolePropertyInfo, RolePropertyInfoReader> {};

struct PropertyFilterInfoReader : Kelm::DataReaderEx<Config::PropertyFilterInfo, PropertyFilterInfoReader> {
    const std::vector<u32>& reverseFromPropertyTag(u32 tag) const; // the filters that select the tag

    void index();

private:
    std::map<u32, std::vector<u32>> selecting;
};

struct CooldownGroupInfoReader : Kelm::DataReaderEx<Config::CooldownGroupInfo, CooldownGroupInfoReader> {};

struct CraftInfoReader : Kelm::DataReaderEx<Config::CraftInfo, CraftInfoReader> {
    int getCraftIdFromCapsule(int capsule) const;                     // or -1
    const std::vector<u32>& getCraftsForProperty(u32 property) const; // that change it at their highest level
    std::vector<u32> getCraftIdFromBuildingId(int building) const;

    void index();

private:
    std::map<u32, u32> craftOfCapsule;
    std::map<u32, std::vector<u32>> craftsOfProperty;
};

struct CraftTrendCategoryInfoReader : Kelm::DataReaderEx<Config::CraftTrendCategoryInfo, CraftTrendCategoryInfoReader> {
};
struct BuildingTypeInfoReader : Kelm::DataReaderEx<Config::BuildingTypeInfo, BuildingTypeInfoReader> {};
struct BuildingInfoReader : Kelm::DataReaderEx<Config::buildingInfo, BuildingInfoReader> {};
