// The tones of capsules, what they cost, and what a capsule gains when it absorbs others.
#pragma once

#include "tables/economy.h"

namespace Config {

struct CapsuleTonePair {
    u8 tone{};
    i32 value{};
};

struct CapsuleToneChargeRule {
    std::vector<u32> ids;
    std::vector<FundPair> funds;
    std::vector<CapsuleTonePair> tones;
};

struct CapsuleToneTypeInfo {
    static constexpr std::string_view file = "CapsuleToneTypeInfo.dat";
    u8 toneType{};
    std::vector<u32> tags;
    std::vector<u32> boundTraitIds; // traits whose sum is the highest value
    std::vector<u32> auxIds;
    std::vector<CapsuleToneChargeRule> chargeRules;
};

struct CapsuleToneConvertInfo {
    static constexpr std::string_view file = "CapsuleToneConvertInfo.dat";
    u32 convertRuleId{};
    std::vector<u16> sourceFunds;
    std::vector<u8> auxKinds;
    u8 toneType{};
    u32 exchangeRuleId{}; // for the exchange formula, like the next
    u32 exchangeTraitId{};
    u8 auxByte{};
};

// Ratios are in ten-thousandths. Costs grow with the units of experience: a cap of 0 or less is none.
struct CapsuleAbsorbGroup {
    std::vector<u8> categories; // of the faculties that it is for
    i32 expUnit{};              // experience per unit, at least 1
    u32 rewardRatio{};          // of the phase's absorb experience
    std::vector<u32> unitConsumeGroupIds;
    i32 unitCap{};   // units; what is beyond belongs to the rest
    u32 restRatio{}; // of the earned experience and what was beyond the cap
    std::vector<u32> restConsumeGroupIds;
    i32 restCap{};
    std::vector<u32> auxIds;
};

struct CapsuleAbsorbRuleItem {
    u8 ruleKind{}; // 0: can be the default rule of a capsule type
    std::vector<u32> demandGroupIds;
    std::vector<u32> awardTableIds; // when capsules of one kind are absorbed by themselves
    std::vector<CapsuleAbsorbGroup> groups;
};

struct CapsuleAbsorbRuleInfo {
    static constexpr std::string_view file = "CapsuleAbsorbRuleInfo.dat";
    u32 absorbRuleId{};
    std::vector<CapsuleAbsorbRuleItem> ruleItems;
};

}

struct CapsuleToneTypeInfoReader : Kelm::DataReaderEx<Config::CapsuleToneTypeInfo, CapsuleToneTypeInfoReader> {};

struct CapsuleToneConvertInfoReader : Kelm::DataReaderEx<Config::CapsuleToneConvertInfo, CapsuleToneConvertInfoReader> {
    Record getToneConvertItemFromFund(u16 fund, u8 toneType) const; // the first that is paid with the fund
};

struct CapsuleAbsorbRuleReader : Kelm::DataReaderEx<Config::CapsuleAbsorbRuleInfo, CapsuleAbsorbRuleReader> {
    // The pointers live as long as the item.
    static std::vector<const Config::CapsuleAbsorbGroup*> matchRuleGroups(const Config::CapsuleAbsorbRuleItem& item,
                                                                          u8 category);
};
