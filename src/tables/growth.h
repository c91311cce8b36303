// What a unit looks like, and how its traits, attributes and skills grow.
#pragma once

#include "tables/combat.h"

namespace Proto {

struct SkillFacultyPair {
    u32 skillTemplateId{}; // SkillGrowthTemplateInfo
    i32 level{};
};

}

namespace Config {

// ----- Appearances -----

struct SkillFacultyMatchRule { // both levels included
    u32 skillTemplateId{};
    i32 minLevel{};
    i32 maxLevel{};
};

struct UnitAppearanceDetail {
    u32 modelId{};
    u32 nameTextId{};
};

struct UnitAppearanceMatch { // the look of units whose skills meet all rules
    std::vector<SkillFacultyMatchRule> rules;
    UnitAppearanceDetail detail;
};

struct UnitAppearanceInfo {
    static constexpr std::string_view file = "UnitAppearanceInfo.dat";
    u16 appearanceId{};
    u32 attackType{};                  // AttackType
    u32 race{};                        // RaceInfo
    std::vector<u32> arrangedStyleIds; // the first is its own
    u32 rareType{};                    // RareType
    UnitAppearanceDetail detail;       // when no match holds
    std::vector<UnitAppearanceMatch> details;
};

// ----- Traits and attributes -----

struct UnitTraitTypeInfo {
    static constexpr std::string_view file = "UnitTraitTypeInfo.dat";
    u32 traitId{};
    std::vector<u32> tags;
    std::vector<u32> effectingPropertyIds; // role properties that add to it
    i32 baseValue{};
};

struct TranslatedFeatureCalculateDesc { // sum * scale / 10,000 + offset
    std::vector<FeatureCalculateID> features;
    i32 scale{};
    i32 offset{};
};

struct UnitTraitGrowthConfig {
    u32 traitId{};
    TranslatedFeatureCalculateDesc growth;
};

struct UnitTraitGrowthRuleInfo {
    static constexpr std::string_view file = "UnitTraitGrowthRuleInfo.dat";
    u32 traitGrowthRuleId{};
    std::vector<UnitTraitGrowthConfig> traitGrowths;
};

struct AttributeGrowthRulePair {
    AttributeGrowthRuleID rule;
    u8 functionId{}; // the entries of the rule that apply
};

struct UnitAttributeRuleDesc { // sum * scale / 10,000 + offset
    std::vector<AttributeGrowthRulePair> growthRules;
    i32 scale{};
    i32 offset{};
};

struct UnitAttributeRuleDescPair {
    u8 attributeId{};
    UnitAttributeRuleDesc growth;
};

struct AttributeGrowthTemplateInfo {
    static constexpr std::string_view file = "AttributeGrowthTemplateInfo.dat";
    u32 attributeTemplateId{};
    std::vector<UnitAttributeRuleDescPair> attributeRules;
};

// ----- Skills -----

struct UnitSkillLevelConfig {
    std::vector<CarryingSkillDesc> skills;
};

struct SkillGrowthTemplateInfo {
    static constexpr std::string_view file = "SkillGrowthTemplateInfo.dat";
    u32 skillTemplateId{};
    i32 nameTextId{};
    std::vector<UnitSkillLevelConfig> levels; // from level 0
};

}

struct UnitAppearanceInfoReader : Kelm::DataReaderEx<Config::UnitAppearanceInfo, UnitAppearanceInfoReader> {
    // The first detail that matches the skills; one that isn't among them has level 0.
    static Config::UnitAppearanceDetail matchUnitAppearanceDetail(const Config::UnitAppearanceInfo& appearance,
                                                                  const std::vector<Proto::SkillFacultyPair>& skills);
};

struct UnitTraitTypeInfoReader : Kelm::DataReaderEx<Config::UnitTraitTypeInfo, UnitTraitTypeInfoReader> {
    const std::vector<u32>& getTraitsEffectedByProperty(u32 property) const;

    void index();

private:
    std::map<u32, std::vector<u32>> effectedBy;
};

struct UnitTraitGrowthRuleInfoReader
    : Kelm::DataReaderEx<Config::UnitTraitGrowthRuleInfo, UnitTraitGrowthRuleInfoReader> {};
struct AttributeGrowthTemplateInfoReader
    : Kelm::DataReaderEx<Config::AttributeGrowthTemplateInfo, AttributeGrowthTemplateInfoReader> {};

struct SkillGrowthTemplateInfoReader
    : Kelm::DataReaderEx<Config::SkillGrowthTemplateInfo, SkillGrowthTemplateInfoReader> {
    u32 getSkillGrowthTemplateFromSkillId(int skill) const; // of several the one with the highest id; 0: none
    // At the nearest level that there is. Valid until the next load.
    const std::vector<Config::CarryingSkillDesc>& getSkillList(u32 skillTemplate, int level) const;
    void getSkillList(const std::vector<Proto::SkillFacultyPair>& skills,
                      std::vector<Config::CarryingSkillDesc>& out) const; // appends

    void index();

private:
    std::map<u32, u32> templateOfSkill;
};
