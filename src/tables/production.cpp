#include "tables/production.h"

#include "tables/capsules.h"
#include "tables/groups.h"
#include "tables/reading/data_reader_codec.h"

template struct Kelm::TableCodec<Config::ProduceLineTypeInfo>;
template struct Kelm::TableCodec<Config::ProduceOccupyTypeInfo>;
template struct Kelm::TableCodec<Config::ProduceAccelerateRuleInfo>;
template struct Kelm::TableCodec<Config::ProduceRuleInfo>;

using Kelm::addOnce;
using Kelm::listOf;

void ProduceLineTypeInfoReader::index() {
    for (const Record& line : *this)
        boundedBy[line->limitProperty].push_back(line->lineTypeId);
}

const std::vector<u16>& ProduceLineTypeInfoReader::revertFind(u32 property) const {
    return listOf(boundedBy, property);
}

void ProduceOccupyTypeInfoReader::index() {
    for (const Record& type : *this)
        if (type->lines.size() == 1)
            ofSingleLine[type->lines.front()].push_back(type->occupyTypeId);
}

const std::vector<u32>& ProduceOccupyTypeInfoReader::getRulesByLine(u16 lineType) const {
    return listOf(ofSingleLine, lineType);
}

void ProduceRuleInfoReader::initData() {
    if (std::exchange(built, true))
        return;
    for (const Record& rule : *this) {
        const auto demands = DemandGroupInfoReader::getInstance().getDemandItemVec(rule->demandGroups);
        indexAwards(rule, demands);
        for (const u32 group : rule->cooldownGroups)
            byCooldownGroup[group].push_back(rule->produceRuleId);
        indexDemands(rule, demands);
        for (const u32 type : rule->occupyTypes)
            byOccupyType[type].push_back(rule);
        for (const u32 tag : rule->tags)
            byTag[tag].push_back(rule->produceRuleId);
    }
}

std::vector<Config::AwardGenerateItem> ProduceRuleInfoReader::possibleAwards(const Config::ProduceRuleInfo& rule) {
    std::vector<u32> groups;
    for (const u32 table : rule.awardTables)
        std::ranges::copy(AwardTableInfoReader::getInstance().getAwardGroup(int(table)), std::back_inserter(groups));
    return AwardGroupInfoReader::getInstance().getAwardItemVec(groups);
}

void ProduceRuleInfoReader::indexAwards(const Record& rule, const Demands& demands) {
    const auto demandedLevel = [&](u32 craft) { // the rule raises the craft from this level; 0: it builds it
        u32 level = 0;
        for (const auto& demand : demands)
            if (const auto* ofCraft = demand.get_if<Config::item::DemandCraft>(); ofCraft && ofCraft->craft == craft)
                level = ofCraft->min;
        return int(level);
    };

    for (const auto& award : possibleAwards(*rule)) {
        if (const auto* craft = award.key.get_if<Config::item::Craft>())
            byCraftLevel[{craft->craft, demandedLevel(craft->craft)}] = rule;
        else if (const auto* fund = award.key.get_if<Config::item::Fund>())
            addOnce(byAwardedFund, fund->fund, rule);
        else if (const auto* card = award.key.get_if<Config::item::AwardCapsule>())
            addOnce(byAwardedAppearance,
                    CapsulePhaseInfoReader::getInstance().getAppearance(card->capsuleType, card->phase), rule);
        else if (const auto* trend = award.key.get_if<Config::item::AwardCraftTrend>())
            byCraftTrend[{trend->craft, trend->trend}] = rule;
    }
}

void ProduceRuleInfoReader::indexDemands(const Record& rule, const Demands& demands) {
    for (const auto& demand : demands) {
        if (const auto* craft = demand.get_if<Config::item::DemandCraft>())
            addOnce(byDemandedCraft, u16(craft->craft), rule->produceRuleId);
        else if (const auto* cooldown = demand.get_if<Config::item::DemandCooldown>())
            addOnce(byCooldownGroup, cooldown->cooldown, rule->produceRuleId);
    }
}

ProduceRuleInfoReader::Record ProduceRuleInfoReader::getCraftProduceRule(int craft, int level) const {
    return Kelm::valueOf(byCraftLevel, std::pair(craft, level));
}

std::vector<u32> ProduceRuleInfoReader::getinitProduceLine(int craft) const {
    const Record rule = getCraftProduceRule(craft, 0);
    return rule ? std::vector{rule->produceRuleId} : std::vector<u32>();
}

ProduceRuleInfoReader::Record ProduceRuleInfoReader::getProduceByCraftTrend(u16 craft, u16 trend) const {
    return Kelm::valueOf(byCraftTrend, Config::TrendForCraftUnionAwardKey{craft, trend});
}

std::vector<ProduceRuleInfoReader::Record> ProduceRuleInfoReader::getAwardFund(int fund) const {
    return listOf(byAwardedFund, fund);
}

std::vector<ProduceRuleInfoReader::Record> ProduceRuleInfoReader::getAwardCard(int appearance) const {
    return listOf(byAwardedAppearance, appearance);
}

const std::vector<u32>& ProduceRuleInfoReader::getProduceDependedCraft(u16 craft) const {
    return listOf(byDemandedCraft, craft);
}

const std::vector<u32>& ProduceRuleInfoReader::getProduceDependedCooldownGroup(u32 group) const {
    return listOf(byCooldownGroup, group);
}

const std::vector<ProduceRuleInfoReader::Record>& ProduceRuleInfoReader::getProduceUsingOccupy(u32 occupyType) const {
    return listOf(byOccupyType, occupyType);
}

const std::vector<u32>& ProduceRuleInfoReader::getProduceByTag(u32 tag) const { return listOf(byTag, tag); }

template<class Demand> static std::vector<u32> rulesDemanding(auto isHit) {
    const auto hits = [&](const Config::DemandGenerateItem& item) {
        const auto* demand = item.get_if<Demand>();
        return demand && isHit(*demand);
    };
    std::vector<u32> rules;
    for (const auto& rule : ProduceRuleInfoReader::getInstance())
        if (std::ranges::any_of(DemandGroupInfoReader::getInstance().getDemandItemVec(rule->demandGroups), hits))
            rules.push_back(rule->produceRuleId);
    return rules;
}

std::vector<u32> listProducesDemandByCraft(u16 craft, i16 from, i16 to) {
    return rulesDemanding<Config::item::DemandCraft>(
        [&](const auto& demand) { return demand.craft == craft && demand.min <= u32(to) && demand.max >= u32(from); });
}

std::vector<u32> listProducesDemandByAchivement(const Config::QuestAchievementKey& key, int upper, int lower) {
    return rulesDemanding<Config::item::DemandQuest>(
        [&](const auto& demand) { return demand.key == key && demand.min >= u32(lower) && demand.min <= u32(upper); });
}
