// Production, the engine of the city's economy: what a run costs, needs, yields, how long it takes
// and which lines it occupies.
#pragma once

#include "tables/items.h"

namespace Config {

struct ProduceLineTypeInfo {
    static constexpr std::string_view file = "ProduceLineTypeInfo.dat";
    u16 lineTypeId{};
    u32 limitProperty{}; // the role property that bounds the lines of this type
};

struct ProduceOccupyTypeInfo {
    static constexpr std::string_view file = "ProduceOccupyTypeInfo.dat";
    u32 occupyTypeId{};
    std::vector<u16> lines; // the line types that a run occupies
    std::vector<u32> demandGroups;
    std::vector<u16> carried1;
    std::vector<u32> accelerateRules;
};

struct ProduceAccelerateRuleInfo {
    static constexpr std::string_view file = "ProduceAccelerateRuleInfo.dat";
    u32 accelerateRuleId{};
    u8 carried1{};
    u32 timeAccelerateFunction{};   // of the formula scripts: turns the seconds left into a cost count
    std::vector<u32> consumeGroups; // one unit of cost
};

struct ProduceOccupyInputLimit {
    u32 channel{};
    u8 carried1{};
    u8 carried2{};
};

struct ExchangeConvertMethod {
    u32 carried1{};
    u32 carried2{};
};

struct ProduceRuleInfo {
    static constexpr std::string_view file = "ProduceRuleInfo.dat";
    u32 produceRuleId{};
    std::vector<u32> occupyTypes; // the first is the usual one
    std::vector<ProduceOccupyInputLimit> inputLimits;
    u32 produceTime{}; // seconds
    std::vector<u32> tags;
    std::vector<u32> cooldownGroups; // a run puts them on cooldown
    u32 cooldownLength{};            // seconds
    std::vector<u16> carried1;
    u16 carried2{};
    std::vector<u32> demandGroups;
    std::vector<u32> consumeGroups;
    std::vector<u32> awardTables;
    std::vector<u32> carried3;
    u32 carried4{};
    i32 multipleLimit{}; // 0 or less counts as 1
    std::vector<ExchangeConvertMethod> exchangeMethods;
    u32 continueLimitProperty{}; // its value: how many runs may follow each other
    u8 carried5{};
};

struct TrendForCraftUnionAwardKey {
    u16 craft{};
    u16 trend{};
    auto operator<=>(const TrendForCraftUnionAwardKey&) const = default;
};

}

struct ProduceLineTypeInfoReader : Kelm::DataReaderEx<Config::ProduceLineTypeInfo, ProduceLineTypeInfoReader> {
    const std::vector<u16>& revertFind(u32 property) const; // the line types that it bounds

    void index();

private:
    std::map<u32, std::vector<u16>> boundedBy;
};

struct ProduceOccupyTypeInfoReader : Kelm::DataReaderEx<Config::ProduceOccupyTypeInfo, ProduceOccupyTypeInfoReader> {
    const std::vector<u32>& getRulesByLine(u16 lineType) const; // that occupy this line type and no other

    void index();

private:
    std::map<u16, std::vector<u32>> ofSingleLine;
};

struct ProduceAccelerateRuleInfoReader
    : Kelm::DataReaderEx<Config::ProduceAccelerateRuleInfo, ProduceAccelerateRuleInfoReader> {};

// All queries but getItem answer nothing before initData(), which needs the award and demand tables
// and therefore can't run while the tables load. A load forgets what it built; ReaderManager runs it after reloads.
struct ProduceRuleInfoReader : Kelm::DataReaderEx<Config::ProduceRuleInfo, ProduceRuleInfoReader> {
    void initData(); // does nothing when it has run since the last load

    Record getCraftProduceRule(int craft, int level) const; // raises the craft from the level; 0 builds it
    std::vector<u32> getinitProduceLine(int craft) const;   // the rule that builds it, or none
    Record getProduceByCraftTrend(u16 craft, u16 trend) const;
    std::vector<Record> getAwardFund(int fund) const;
    std::vector<Record> getAwardCard(int appearance) const;
    const std::vector<u32>& getProduceDependedCraft(u16 craft) const; // the rules that demand it
    const std::vector<u32>& getProduceDependedCooldownGroup(u32 group) const;
    const std::vector<Record>& getProduceUsingOccupy(u32 occupyType) const;
    const std::vector<u32>& getProduceByTag(u32 tag) const;

    // All that a run may yield, whatever the award tables demand. Needs no initData().
    static std::vector<Config::AwardGenerateItem> possibleAwards(const Config::ProduceRuleInfo& rule);

private:
    using Demands = std::vector<Config::DemandGenerateItem>;
    void indexAwards(const Record& rule, const Demands& demands);
    void indexDemands(const Record& rule, const Demands& demands);

    bool built = false;
    std::map<std::pair<int, int>, Record> byCraftLevel;
    std::map<Config::TrendForCraftUnionAwardKey, Record> byCraftTrend;
    std::map<int, std::vector<Record>> byAwardedFund, byAwardedAppearance;
    std::map<u16, std::vector<u32>> byDemandedCraft;
    std::map<u32, std::vector<u32>> byCooldownGroup, byTag;
    std::map<u32, std::vector<Record>> byOccupyType;
};

// The produce rules, ascending, that demand a level of the craft within the range. The levels are
// compared without sign: a `to` of -1 has no end.
std::vector<u32> listProducesDemandByCraft(u16 craft, i16 from, i16 to);
// Those whose least demanded value of the achievement lies within the bounds, likewise.
std::vector<u32> listProducesDemandByAchivement(const Config::QuestAchievementKey& key, int upper, int lower);
