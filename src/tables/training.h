// The trainings of capsules: evolutions to the next phase, higher faculties and skills, new trends.
#pragma once

#include "tables/reading/data_reader.h"

#include <optional>

namespace Config {

struct CapsuleBasicDemand { // the level that a faculty must have
    u8 faculty{};
    i32 level{};
    i32 auxValue{};
};

struct CapsuleBasicAdjust { // by how much a faculty rises
    u8 faculty{};
    i32 amount{};
};

struct CapsuleFacultyTrendRatioGroup {
    u8 category{}; // the faculty whose trend changes
    u32 weight{};
    std::vector<u16> trends; // one of these
};

struct CapsuleFacultyTrendChangeConfig {
    std::vector<CapsuleFacultyTrendRatioGroup> ratioGroups;
    std::vector<u32> consumeGroupIds; // costs times the ratio of "__weight_lock_ratio_execute"
    u32 lockRatioParamA{};
    i32 lockRatioParamB{};
};

struct CapsuleFacultyTrainInfo {
    static constexpr std::string_view file = "CapsuleFacultyTrainInfo.dat";
    u32 trainId{};
    std::vector<u32> tags;
    std::vector<u32> growthTags; // of the capsule types that can take it
    std::vector<u8> fromPhases;
    std::vector<u8> toPhases; // an evolution leads to the first
    std::vector<CapsuleBasicDemand> basicDemands;
    std::vector<CapsuleBasicAdjust> basicAdjusts;
    std::vector<CapsuleFacultyTrendChangeConfig> trendChanges;
    std::vector<u32> demandGroupIds;
    std::vector<u32> consumeGroupIds;
    std::vector<u32> awardGroupIds;
};

}

// Whether one of the changes can give the faculty category a new trend.
bool isCategoryInAdjust(const std::vector<Config::CapsuleFacultyTrendChangeConfig>& changes, u8 category);

// What depends on award and demand groups is worked out when it is first asked for: while the tables
// load, those groups may not be there yet.
struct CapsuleFacultyTrainInfoReader
    : Kelm::DataReaderEx<Config::CapsuleFacultyTrainInfo, CapsuleFacultyTrainInfoReader> {
    Record getEvolutionCapsuleFacultyTrainInfo(int phase, int growthTag) const;
    Record getTrendCapsuleFacultyTrainInfo() const; // the first that demands nothing and names no trends
    // All that can change the trend of the category for capsules of the growth tag, each once.
    std::vector<Record> getTrendCapsuleFacultyTrainInfo(u32 growthTag, u8 category) const;
    const std::vector<Record>& findFromFacultyUp(u8 faculty) const; // all that raise the faculty
    Record getSkillCapsuleFacultyTrainInfo(int skillLevel) const;
    std::vector<Record> getFacultyUpTranInfo(u8 faculty, int value) const; // that demand this level
    std::vector<u32> getCapsuleFacultyTrainDemandByCraft(u16 craft) const; // ids

    void index();

private:
    using ByNumber = std::map<u32, std::vector<Record>>;
    struct TrendIndexes {
        ByNumber ofGrowthTag, demandingTag, demandingFilter;
    };
    ByNumber raisingFaculties() const;
    TrendIndexes changingTrends() const;
    std::map<u16, std::vector<u32>> demandingCrafts() const;

    ByNumber fromPhase;
    Record defaultTrend;
    mutable std::optional<ByNumber> ofFaculty;
    mutable std::optional<TrendIndexes> ofTrend;
    mutable std::optional<std::map<u16, std::vector<u32>>> ofCraft;
};
