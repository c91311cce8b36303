// Units, their attributes and formulas, battle deployments.
#pragma once

#include "tables/reading/data_reader.h"

namespace Config {
using namespace Kelm::fields;

struct FeatureCalculateID {
    u8 calculateKind{};
    u32 calculateId{};
    auto operator<=>(const FeatureCalculateID&) const = default;
};

struct AttributeFunctionParamRule {
    u8 paramIndex{};           // the parameter that this rule fills
    std::vector<u16> inputIds; // growth inputs whose values are added to the base value
    i32 baseValue{};
};

// A formula of the scripts with its parameters.
struct AttributeFunction {
    i16 functionId{}; // -1: none, it contributes 0
    std::vector<AttributeFunctionParamRule> params;
};

struct FeatureCalculateInfo {
    static constexpr std::string_view file = "FeatureCalculateInfo.dat";
    using Key = FeatureCalculateID;
    FeatureCalculateID id;
    AttributeFunction function;
};

struct AttributeGrowthRuleID {
    u8 ruleKind{};
    u32 ruleId{};
    auto operator<=>(const AttributeGrowthRuleID&) const = default;
};

struct AttributeGrowthFuncPair {
    u8 attributeId{};
    AttributeFunction function;
};

struct AttributeGrowthRuleInfo {
    static constexpr std::string_view file = "AttributeGrowthRuleInfo.dat";
    using Key = AttributeGrowthRuleID;
    AttributeGrowthRuleID id;
    std::vector<AttributeGrowthFuncPair> growthFunctions; // one for each attribute
};

struct CompositeAttribute {
    u8 compositeParam{};
    std::vector<u8> componentIds; // the attributes whose values add up to this one
};

struct UnitAttributeInfo {
    static constexpr std::string_view file = "UnitAttributeInfo.dat";
    u8 attributeId{};
    Text<25> attributeCode;                          // "HP", "MP", "PHYATK" ...
    Choice<u8, On<CompositeAttribute, 2>> valueKind; // below 2: a plain attribute
};

struct HitEventInfo {
    static constexpr std::string_view file = "HitEventInfo.dat";
    u8 hitEventId{};
    u8 attributeId{}; // the attribute that such a hit changes
    u8 hitParam1{};
    u8 hitParam2{};
    u8 hitParam3{};
    u8 hitParam4{};
};

struct CompetitionModel {
    static constexpr std::string_view file = "CompetitionModel.dat";
    u32 competitionModelId{};
    std::vector<u32> modelValues;
};

struct UnitTemplateInfo {
    static constexpr std::string_view file = "UnitTemplateInfo.dat";
    u32 unitTemplateId{};
    u32 appearanceId{}; // UnitAppearanceInfo
    u32 visibleLevel{};
};

struct CarryingSkillDesc {
    u32 skillId{}; // SkillInfo
    i32 intensity{};
};

struct DeployUnitConfig {
    u32 unitTemplateId{};
    u8 isTitleUnit{}; // not 0: its appearance is the title picture of the level
    u32 formationPos{};
};

struct DeployTemplateInfo {
    static constexpr std::string_view file = "DeployTemplateInfo.dat";
    struct SkillFacultyPair {
        u32 skillId{};
        u32 facultyId{};
    };
    u32 deployTemplateId{};
    std::vector<SkillFacultyPair> skillFaculties;
    std::vector<DeployUnitConfig> units;
};

}

struct FeatureCalculateInfoReader : Kelm::DataReaderEx<Config::FeatureCalculateInfo, FeatureCalculateInfoReader> {};
struct AttributeGrowthRuleInfoReader
    : Kelm::DataReaderEx<Config::AttributeGrowthRuleInfo, AttributeGrowthRuleInfoReader> {};

struct UnitAttributeInfoReader : Kelm::DataReaderEx<Config::UnitAttributeInfo, UnitAttributeInfoReader> {
    Record hp, mp; // the attributes with the codes "HP" and "MP"

    Record findByCode(const std::string& code) const { return Kelm::valueOf(byCode, code); }

    void index();

private:
    std::map<std::string, Record> byCode;
};

struct HitEventInfoReader : Kelm::DataReaderEx<Config::HitEventInfo, HitEventInfoReader> {};
struct CompetitionModelReader : Kelm::DataReaderEx<Config::CompetitionModel, CompetitionModelReader> {};
struct UnitTemplateInfoReader : Kelm::DataReaderEx<Config::UnitTemplateInfo, UnitTemplateInfoReader> {};
struct DeployTemplateInfoReader : Kelm::DataReaderEx<Config::DeployTemplateInfo, DeployTemplateInfoReader> {};
