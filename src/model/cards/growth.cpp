#include "model/cards/growth.h"

#include "framework/numbers.h"
#include "model/economy/formulas.h"
#include "tables/groups.h"
#include "tables/tones.h"

#include <algorithm>
#include <bitset>

using Proto::CapsulePhaseType;
using Rule = Config::CapsuleAbsorbRuleItem;

namespace {

// The first rule of the type that demands nothing and meets the condition.
const Rule* findAbsorbRule(u32 type, auto condition) {
    const auto info = CapsuleTypeInfoReader::getInstance().getItem(type);
    if (!info)
        return nullptr;
    for (const u32 id : info->absorbRuleIds)
        if (const auto rules = CapsuleAbsorbRuleReader::getInstance().getItem(id))
            for (const Rule& rule : rules->ruleItems)
                if (condition(rule) &&
                    DemandGroupInfoReader::getInstance().getDemandItemVec(rule.demandGroupIds).empty())
                    return &rule;
    return nullptr;
}

const Rule* getDefaultAbsorbRule(u32 type) {
    return findAbsorbRule(type, [](const Rule& rule) { return rule.ruleKind == 0; });
}

const Rule* getAutoSameAbsorbRule(u32 type) {
    return findAbsorbRule(type, [](const Rule&) { return true; });
}

i64 dividedUp(i64 value, i64 step) { return value / step + (value % step > 0); }

// The experience in a faculty as a group of the rule counts it.
struct Shares {
    i64 base;      // what the phase gives, up to the cap of the group
    i64 rest;      // what is beyond it, and what the card has earned
    i64 baseUnits; // both in begun units
    i64 restUnits;
};

void forEachGroup(CapsulePhaseType phase, const Rule& rule, const Faculty& faculty, auto visit) {
    const i64 given = getCardfacultyRewardFormat(phase, faculty.category);
    const i64 earned = getCardEarnedTotalExp(phase.typeId, faculty.level, faculty.experience, 1);
    for (const Config::CapsuleAbsorbGroup* group : CapsuleAbsorbRuleReader::matchRuleGroups(rule, faculty.category)) {
        const i64 unit = std::max(group->expUnit, 1);
        const bool capped = group->unitCap > 0 && group->unitCap < dividedUp(given, unit);
        const i64 base = capped ? unit * group->unitCap : given;
        const i64 rest = earned + given - base;
        visit(*group, Shares{base, rest, dividedUp(base, unit), dividedUp(rest, unit)});
    }
}

}

TrainRecord getTrainCapsuleFacutlyType(const Card& card, int kind) {
    const auto& trains = CapsuleFacultyTrainInfoReader::getInstance();
    const auto type = CapsuleTypeInfoReader::getInstance().getItem(card.type);
    if (type && kind == TrainKind::evolution)
        return trains.getEvolutionCapsuleFacultyTrainInfo(card.phase, int(type->growthTag));
    if (type && kind == TrainKind::skill)
        return trains.getSkillCapsuleFacultyTrainInfo(storeCarryStatus(card, skillFaculty).level);
    return {};
}

std::optional<Costs> trainingCosts(const Config::CapsuleFacultyTrainInfo& train, const std::vector<int>& keptCategories,
                                   TellerContext card) {
    std::bitset<256> isKept;
    for (const int category : keptCategories)
        isKept.set(u8(category));

    Costs all = costs(train.consumeGroupIds, card);
    for (const Config::CapsuleFacultyTrendChangeConfig& change : train.trendChanges) {
        std::vector<int> kept, free;
        for (const Config::CapsuleFacultyTrendRatioGroup& group : change.ratioGroups)
            (isKept[group.category] ? kept : free).push_back(int(group.weight));
        const auto ratio = computeWeightLockRatio(change.lockRatioParamA, change.lockRatioParamB, kept, free);
        if (!ratio)
            return {};
        if (*ratio > 0)
            all += costs(change.consumeGroupIds).times(*ratio);
    }
    return all;
}

int getCardfacultyRewardFormat(CapsulePhaseType phase, u8 category) {
    i64 sum = 0;
    if (const auto* config = findFacultyConfig(phase, category))
        for (const Config::FacultyAbsorbConfig& reward : config->absorbRewards)
            sum += reward.experience;
    return saturate(sum);
}

int getCardAbsorbeCapsuledRewardFormat(CapsulePhaseType phase, const Faculty& faculty, const Rule* rule) {
    if (!rule)
        rule = getDefaultAbsorbRule(phase.typeId);
    if (!rule)
        return 0;
    const auto share = [](i64 experience, u32 ratio) { return saturatedProduct<i64>(experience, ratio) / 10'000; };
    i64 sum = 0;
    forEachGroup(phase, *rule, faculty, [&](const Config::CapsuleAbsorbGroup& group, const Shares& shares) {
        sum += share(shares.base, group.rewardRatio) + share(shares.rest, group.restRatio);
    });
    return saturatedProduct(sum, countFacultyConfigs(phase, faculty.category));
}

int getCardAbsorbeCapsuledRewardFormat(const Card& card) {
    return getCardAbsorbeCapsuledRewardFormat(card.phaseType(), storeCarryStatus(card, levelFaculty));
}

Resources getAbsorbeCapsuleCost(const Card& card) {
    const auto phase = CapsulePhaseInfoReader::getInstance().getItem(card.phaseType());
    if (!phase)
        return {};
    const Rule* rule = getDefaultAbsorbRule(card.type);
    if (!rule)
        return {{.type = ResourceDataType::every}};

    Costs all;
    const auto add = [&](const Config::CapsuleAbsorbGroup& group, const Shares& shares) {
        all += costs(group.unitConsumeGroupIds).times(shares.baseUnits);
        all += costs(group.restConsumeGroupIds)
                   .times(group.restCap > 0 ? std::min<i64>(shares.restUnits, group.restCap) : shares.restUnits);
    };
    for (const Config::CapsuleFacultyCategory& config : phase->facultyCategories)
        forEachGroup(phase->id, *rule, storeCarryStatus(card, config.faculty), add);
    return all.list(ResourceDataType::every, false);
}

Awards getCapsuleAbsorbMappingResult(u32 type, u8 phase) {
    constexpr u8 automaticWay = 1;
    const Rule* rule = getAutoSameAbsorbRule(type);
    Awards result;
    if (!rule || !rule->groups.empty())
        result.items.push_back(capsuleAward(type, phase));
    if (!rule)
        return result;

    if (const auto info = CapsulePhaseInfoReader::getInstance().findItem(type, phase))
        for (const Config::FixedAbsorbConfig& fixed : info->fixedAbsorbs)
            if (fixed.absorbWays.empty() || std::ranges::count(fixed.absorbWays, automaticWay) != 0)
                result += awardsOfTables(fixed.awardTableIds);
    return result += awardsOfTables(rule->awardTableIds);
}

int experienceBetween(const Card& before, const Card& after) {
    const auto levelOf = [](const Card& card) {
        return card.find(levelFaculty) ? *card.find(levelFaculty) : Faculty();
    };
    const Faculty from = levelOf(before), to = levelOf(after);
    if (to.level < from.level)
        return 0;
    const i64 levels = getCardEarnedTotalExp(after.type, to.level, 0, from.level);
    return levels < 0 ? 0 : saturate(levels + to.experience - from.experience);
}

Faculty levelBeforeGain(u32 type, const Faculty& after, int gain) {
    if (after.experience <= 0)
        return {};
    i64 level = after.level, experience = i64(after.experience) - gain;
    while (experience < 0) {
        const int needed = getCardNeedExp(type, levelFaculty, level - 1, level);
        if (--level < 0 || needed < 0)
            return {};
        experience += needed;
    }
    return {.category = levelFaculty, .level = int(level), .experience = saturate(experience)};
}
