// Where capsules stand in battle, which tactics they carry, and what it costs to field them.
#pragma once

#include "tables/reading/data_reader.h"

#include <optional>

namespace Config {

struct FormationTagLimitConfig { // how many capsules of the deploy tag there may be
    u8 deployTag{};
    u32 limitPropertyId{};
};

struct FormationDeployConfig {
    u8 position{};
    std::vector<u32> effectActiveTags;
    std::vector<u8> deployTags; // the capsules that may stand here
    std::vector<u32> demandGroupIds;
};

struct UnitTraitPair {
    u32 trait{};
    i32 value{};
};

struct FormationIndexConfig {
    u32 maxCountPropertyId{}; // the role property that says how many capsules it holds
    std::vector<FormationTagLimitConfig> tagLimits;
    std::vector<FormationDeployConfig> positions;
    u32 tacticsMaxPropertyId{}; // the role property that says how many tactics it holds
    std::vector<u32> tacticsTypes;
    std::vector<u32> auxIds;
    std::vector<UnitTraitPair> auxTraits;
};

struct FormationTypeInfo {
    static constexpr std::string_view file = "FormationTypeInfo.dat";
    u32 formationTypeId{};
    std::vector<u32> tags;
    std::vector<FormationIndexConfig> indexConfigs; // of formation 0, 1, ...
    std::vector<u8> auxKinds;
};

struct FieldTacticsInfo {
    static constexpr std::string_view file = "FieldTacticsInfo.dat";
    u32 tacticsId{};
    u32 tacticsType{};
    std::vector<u32> demandGroupIds;
    std::vector<u32> facultyIds;       // SkillGrowthTemplateInfo; the first gives name, icon and description
    std::vector<u32> levelPropertyIds; // role properties whose sum is the level
    i32 maxLevel{};
};

struct FieldDeployIndexInfo {
    static constexpr std::string_view file = "FieldDeployIndexInfo.dat";
    u32 deployIndex{};
    u16 mirrorBase{};
    u16 logicPos{};
};

struct FormationExpenseTypeInfo {
    static constexpr std::string_view file = "FormationExpenseTypeInfo.dat";
    u16 expenseType{};
    std::vector<u32> multiplyKeys;
    std::vector<u32> consumeGroupIds;
};

struct FormationExpenseItem {
    u16 expenseType{};
    i32 baseAmount{};
    i32 modeTwoExtra{};
    i32 modeOneExtra{};
};

struct FormationExpenseGroupInfo {
    static constexpr std::string_view file = "FormationExpenseGroupInfo.dat";
    u32 expenseGroupId{};
    std::vector<FormationExpenseItem> items;
};

}

struct FormationTypeInfoReader : Kelm::DataReaderEx<Config::FormationTypeInfo, FormationTypeInfoReader> {
    // Null when there is none; valid until the next load.
    const Config::FormationIndexConfig* findConfig(u32 formationType, u8 index) const;
    const Config::FormationDeployConfig* findRule(u32 formationType, u8 index, u8 position) const;
    static bool checkEffectActiveTag(const Config::FormationDeployConfig& rule, u32 tag);
};

struct FieldTacticsInfoReader : Kelm::DataReaderEx<Config::FieldTacticsInfo, FieldTacticsInfoReader> {
    // Tactics ids. Worked out at the first call, because the demand groups may load after this table.
    const std::vector<u32>& findDemandedByCraft(u16 craft) const;

private:
    void tryInitialForTacticsDemand() const;

    mutable std::optional<std::map<u16, std::vector<u32>>> demandingCrafts;
};

struct FieldDeployIndexInfoReader : Kelm::DataReaderEx<Config::FieldDeployIndexInfo, FieldDeployIndexInfoReader> {};
struct FormationExpenseTypeReader : Kelm::DataReaderEx<Config::FormationExpenseTypeInfo, FormationExpenseTypeReader> {};
struct FormationExpenseGroupReader
    : Kelm::DataReaderEx<Config::FormationExpenseGroupInfo, FormationExpenseGroupReader> {};
