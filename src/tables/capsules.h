// Capsules are the cards of the game. A capsule type exists in several phases; its faculties grow
// with use and have effects.
#pragma once

#include "tables/reading/data_reader.h"

namespace Config {
using namespace Kelm::fields;

// ----- The effects of a faculty -----
//
// Servers that announce "OLDFACULTYEFFECT" use the older of two layouts. Both stand side by side; the
// absent one is empty. Walk both, and no other code has to ask which one it is.

struct FacultyAttributeConfig {
    When<"OLDFACULTYEFFECT", One<u32>> attributeRuleId; // at most one
    Unless<"OLDFACULTYEFFECT", std::vector<u32>> attributeRuleIds;
    Unless<"OLDFACULTYEFFECT", std::vector<u8>> presetCategories; // of the phase, whose rules count too
    std::vector<u32> paramRuleIds;                                // FacultyAttributeParamRuleInfo
};

struct FacultyAdjustEffectConfig {
    std::vector<FacultyAttributeConfig> attributes;
    std::vector<u32> skillTemplateIds; // SkillGrowthTemplateInfo: one skill each, at the faculty's level
};

struct FacultyBasicEffectConfig {
    std::vector<u32> traitRuleIds;
};

struct FacultyExtendEffect {
    std::vector<u32> intensityPropertyIds; // role properties added to the level
    std::vector<u32> intensityTraitIds;    // traits added to the level
    i32 intensityParam{};
    FacultyAdjustEffectConfig adjustEffect;
    FacultyBasicEffectConfig basicEffect;
};

struct FacultyLimitConfig {
    When<"OLDFACULTYEFFECT", FacultyAdjustEffectConfig> adjustEffect;
    When<"OLDFACULTYEFFECT", FacultyBasicEffectConfig> basicEffect;
    Unless<"OLDFACULTYEFFECT", std::vector<FacultyExtendEffect>> extendEffects;
    Unless<"OLDFACULTYEFFECT", std::vector<u32>> extendLinkIds; // FacultyExtendLinkInfo
    u32 trendGroupId{};                                         // FacultyTrendGroupInfo; 0: none
    std::vector<u32> effectingPropertyIds;
    std::vector<u32> levelTraitIds;
    i32 maxLevel{};
    std::vector<u32> extraMaxLevelTraitIds; // traits that raise maxLevel
};

// ----- Types and phases -----

struct UnitAttributePair {
    u8 attribute{};
    i32 value{};
};

struct CapsuleFacultyGrowth {
    u8 faculty{};
    u32 growthRuleId{};                // FacultyGrowthRuleInfo: the experience of each level
    std::vector<u16> limitPropertyIds; // role properties that cap the highest level
};

struct CapsuleTypeInfo {
    static constexpr std::string_view file = "CapsuleTypeInfo.dat";
    u32 typeId{};
    u32 growthTag{}; // shared by types that grow alike
    u8 formationDeployTag{};
    std::vector<u32> absorbRuleIds;
    u8 auxByte{};
    std::vector<u32> tags;
    std::vector<u16> auxShorts;
    std::vector<CapsuleFacultyGrowth> facultyGrowths;
    std::vector<UnitAttributePair> attributePotentials;
};

struct CapsulePhaseType {
    u32 typeId{};
    u8 phase{};
    auto operator<=>(const CapsulePhaseType&) const = default;
};

struct FixedAbsorbConfig {
    std::vector<u8> absorbWays; // empty: all
    std::vector<u32> awardTableIds;
};

struct CapsulePresetCategory {
    u8 category{};
    std::vector<u32> ruleIds;
};

struct FacultyAbsorbConfig {
    std::vector<u8> auxKinds;
    i32 experience{};
};

struct CapsuleFacultyCategory {
    u8 faculty{};
    std::vector<FacultyAbsorbConfig> absorbRewards;
    FacultyLimitConfig limit;
};

struct CapsulePhaseInfo {
    static constexpr std::string_view file = "CapsulePhaseInfo.dat";
    using Key = CapsulePhaseType;
    CapsulePhaseType id;
    u16 appearanceId{}; // UnitAppearanceInfo
    std::vector<u32> auxIds;
    i32 absorbRank{};
    std::vector<FixedAbsorbConfig> fixedAbsorbs;
    Unless<"OLDFACULTYEFFECT", std::vector<CapsulePresetCategory>> presetCategories;
    std::vector<CapsuleFacultyCategory> facultyCategories;
    std::vector<u32> achievementIds; // the first is the phase's own
};

}

struct CapsuleTypeInfoReader : Kelm::DataReaderEx<Config::CapsuleTypeInfo, CapsuleTypeInfoReader> {
    const std::vector<Record>& findFromGrowthTag(u32 growthTag) const;
    // The first of the list that is of the faculty, or null.
    static const Config::CapsuleFacultyGrowth*
    findFacultyGrowthConfig(const std::vector<Config::CapsuleFacultyGrowth>& growths, u8 faculty);

    void index();

private:
    std::map<u32, std::vector<Record>> byGrowthTag;
};

struct CapsulePhaseInfoReader : Kelm::DataReaderEx<Config::CapsulePhaseInfo, CapsulePhaseInfoReader> {
    Record findItem(u32 typeId, u8 phase) const { return getItem({typeId, phase}); }
    u16 getAppearance(u32 typeId, u8 phase) const; // 65535 when there is no such phase
    // The first of the list that is of the faculty, or null.
    static const Config::CapsuleFacultyCategory*
    findFacultyConfig(const std::vector<Config::CapsuleFacultyCategory>& categories, u8 faculty);
};
