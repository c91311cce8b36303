// The scramble challenges of the ranking mode, and the engagement rules of chapter battles.
#pragma once

#include "tables/combat.h"

#include <set>

namespace Config {

struct RankingScrambleRange {
    u16 rangeLow{};
    u16 rangeHigh{};
    u32 rangeValue{};
};

struct FieldMatchDesc {
    std::vector<u32> demandGroupIds; // all must be met
    u16 fieldType{};
};

struct RankingScrambleMethodRule {
    u32 methodId{};
    i32 methodValue{};
    std::vector<u16> funds; // with the role properties, what each side brings to the formula
    std::vector<u32> properties;
};

// Each side gets its award groups as many times as it scores.
struct RankingScrambleRewardEntry {
    std::vector<u32> attackerWinGroups;
    std::vector<u32> attackerLossGroups;
    std::vector<u32> defenderWinGroups;
    std::vector<u32> defenderLossGroups;
    i32 baseScore{};
    std::vector<u32> properties; // role properties that add to the score
    std::vector<RankingScrambleMethodRule> methods;
};

struct RankingScrambleRobConfig {
    u16 robbedFundId{}; // the defender loses it
    u16 gainedFundId{}; // the challenger receives it
    u32 exchangeRuleId{};
    i32 exchangeParam{};
};

struct RankingScrambleChallengeRule {
    std::vector<u32> consumeGroupIds;
    u8 ruleFlag{};
    std::vector<RankingScrambleRewardEntry> rewards;
    std::vector<RankingScrambleRobConfig> robs;
};

// One phase of a challenge.
struct RankingScrambleSequence {
    u8 sequenceKind{};
    i32 sequenceParamA{};
    std::vector<u32> enemyDeployIds;
    i32 assessLow{}; // both bounds are included
    i32 assessHigh{};
    RankingScrambleChallengeRule challengeRule;
    RankingScrambleChallengeRule secondChallengeRule; // while the challenge's id list is not empty
};

struct RankingScrambleInfo {
    static constexpr std::string_view file = "RankingScrambleInfo.dat";
    u32 scrambleRuleId{};
    u16 robFundId{};
    u32 scrambleParamA{};
    i32 replayKeepTime{};
    i32 scrambleParamB{};
    i32 scrambleParamC{};
    std::vector<u32> scrambleIdList;
    u32 scrambleParamD{};
    RankingScrambleRange firstRange;
    RankingScrambleRange secondRange;
    u16 defaultDefenceFieldType{};
    std::vector<FieldMatchDesc> defenceFieldMatches;
    u32 scrambleEngageRuleId{};
    u32 scrambleParamE{};
    std::vector<RankingScrambleSequence> sequences; // phase 0 first
};

struct ExpenseRatioPair {
    u32 ratioKey{};
    i32 ratioValue{};
};

struct CombatEngageRuleInfo {
    static constexpr std::string_view file = "CombatEngageRuleInfo.dat";
    u32 engageRuleId{};
    u32 formationTypeId{};
    std::vector<u32> engageIdListA;
    std::vector<u32> decisionOptionIds;
    std::vector<u16> engageKeys;
    std::vector<u8> engageFlags;
    std::vector<u32> engageIdListB;
    std::vector<u32> engageIdListC;
    std::vector<u32> engageIdListD;
    std::vector<ExpenseRatioPair> expenseRatios;
    std::vector<u32> memberGroupIds; // expense groups of every member of the formation
};

struct FieldImplementTypeInfo {
    static constexpr std::string_view file = "FieldImplementTypeInfo.dat";
    u16 fieldType{};
    std::vector<u32> arrangedStyleIds;
    std::vector<CarryingSkillDesc> carryingSkills;
};

struct EngageDecisionOptionTypeInfo {
    static constexpr std::string_view file = "EngageDecisionOptionTypeInfo.dat";
    u32 decisionOptionId{};
    std::vector<u32> demandGroupIds;
    std::vector<u32> consumeGroupIds;
    std::vector<u32> effectTags; // one of them must be active at a formation position
};

}

struct RankingScrambleInfoReader : Kelm::DataReaderEx<Config::RankingScrambleInfo, RankingScrambleInfoReader> {
    // The funds that a rule touches.
    static std::set<u16> checkRobRelatedFund(const Config::RankingScrambleInfo& rule);
};

struct CombatEngageRuleInfoReader : Kelm::DataReaderEx<Config::CombatEngageRuleInfo, CombatEngageRuleInfoReader> {};
struct FieldImplementTypeReader : Kelm::DataReaderEx<Config::FieldImplementTypeInfo, FieldImplementTypeReader> {};
struct EngageDecisionOptionTypeInfoReader
    : Kelm::DataReaderEx<Config::EngageDecisionOptionTypeInfo, EngageDecisionOptionTypeInfoReader> {};
