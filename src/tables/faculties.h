// How the faculties of capsules grow, which trends they take, and the effects that both have.
#pragma once

#include "tables/capsules.h"

namespace Config {

struct FacultyGrowthLevelConfig {
    i32 experience{};
};

struct FacultyGrowthRuleInfo {
    static constexpr std::string_view file = "FacultyGrowthRuleInfo.dat";
    u32 growthRuleId{};
    std::vector<FacultyGrowthLevelConfig> levels; // what each level needs, from 0 to the highest
};

struct FacultyTrendItemConfig {
    u16 trend{};
    std::vector<FacultyExtendEffect> extendEffects;
    std::vector<u32> extendLinkIds; // FacultyExtendLinkInfo
};

struct FacultyTrendGroupInfo {
    static constexpr std::string_view file = "FacultyTrendGroupInfo.dat";
    u32 trendGroupId{};
    std::vector<FacultyTrendItemConfig> trendItems;
    u16 defaultTrend{}; // of a faculty whose status the card doesn't have yet
};

struct FacultyTrendCategoryInfo {
    static constexpr std::string_view file = "FacultyTrendCategoryInfo.dat";
    u16 trend{};
    std::vector<u32> tags;
};

struct FacultyExtendLinkInfo {
    static constexpr std::string_view file = "FacultyExtendLinkInfo.dat";
    u32 extendLinkId{};
    std::vector<FacultyExtendEffect> extendEffects;
};

struct FacultyAttributeConvertAdjust { // the properties and traits whose sum feeds the attribute
    u16 attributeId{};
    std::vector<u32> propertyIds;
    std::vector<u32> traitIds;
};

struct FacultyAttributeRuleWithParam {
    u8 ruleKind{};
    u32 ruleValue{};
    std::vector<FacultyAttributeConvertAdjust> convertAdjusts;
};

struct FacultyAttributeParamRuleInfo {
    static constexpr std::string_view file = "FacultyAttributeParamRuleInfo.dat";
    u32 paramRuleId{};
    FacultyAttributeRuleWithParam content;
};

}

// The pointers that these readers answer point into records: valid until the next load.

struct FacultyGrowthRuleInfoReader : Kelm::DataReaderEx<Config::FacultyGrowthRuleInfo, FacultyGrowthRuleInfoReader> {};

struct FacultyTrendGroupReader : Kelm::DataReaderEx<Config::FacultyTrendGroupInfo, FacultyTrendGroupReader> {
    // The first item of the trend, or null.
    static const Config::FacultyTrendItemConfig* findTrendItem(const std::vector<Config::FacultyTrendItemConfig>& items,
                                                               u16 trend);
    const Config::FacultyTrendItemConfig* findTrendItem(u32 trendGroup, u16 trend) const;
};

struct FacultyTrendCategoryInfoReader
    : Kelm::DataReaderEx<Config::FacultyTrendCategoryInfo, FacultyTrendCategoryInfoReader> {};

struct FacultyExtendLinkInfoReader : Kelm::DataReaderEx<Config::FacultyExtendLinkInfo, FacultyExtendLinkInfoReader> {
    using Effects = std::vector<const Config::FacultyExtendEffect*>;
    // The effects themselves, then those of each link. An effect that comes twice has its effect twice.
    Effects storeExtendList(const std::vector<Config::FacultyExtendEffect>& effects,
                            const std::vector<u32>& linkIds) const;
    Effects storeExtendList(const std::vector<u32>& linkIds) const;
};

struct FacultyAttributeParamRuleInfoReader
    : Kelm::DataReaderEx<Config::FacultyAttributeParamRuleInfo, FacultyAttributeParamRuleInfoReader> {
    std::vector<const Config::FacultyAttributeRuleWithParam*>
    storeContentList(const std::vector<u32>& paramRuleIds) const;
};
