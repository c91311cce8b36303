// Productions: starting and steering them, what runs, and what a produce rule costs, needs and yields.
// A "line" of these functions is a line type; it stands for the rule's occupy type that has this one alone.
#include "model/economy/produce_set.h"
#include "model/economy/property_set.h"
#include "scriptapi/commands.h"
#include "scriptapi/functions.h"
#include "scriptapi/tables/resource_rows.h"
#include "tables/groups.h"
#include "tables/production.h"

using namespace Config;

namespace {

using Inputs = std::vector<Proto::OccupyInputItem>;
// The steering and left-time functions that take no line pass anyOccupyType where their OnLine
// counterparts pass one occupy type. The two constants belong to Produce_Set, so the meaning of
// these calls follows any change made there.
constexpr int anyOccupyType = Produce_Set::anyOccupyType, firstAccelerateRule = Produce_Set::firstAccelerateRule;

Produce_Set& production() { return Produce_Set::getInstance(); }
Property_Set& player() { return Property_Set::getInstance(); }

// The records that exist, in the order of the rule.
std::vector<std::shared_ptr<const ProduceOccupyTypeInfo>> occupyTypesOf(int rule) {
    // Ids without a record are left out, so the result can be shorter than the rule's own list and
    // its indexes need not match it.
    std::vector<std::shared_ptr<const ProduceOccupyTypeInfo>> types;
    // A rule without a record gives an empty list, so the loops of the callers do nothing and need
    // no check of their own.
    if (const auto info = recordOf<ProduceRuleInfo>(rule))
        for (const u32 id : info->occupyTypes)
            if (auto type = recordOf<ProduceOccupyTypeInfo>(int(id)))
                types.push_back(std::move(type));
    return types;
}

// An occupy type can have several lines. r_GetProduceRuleOccupyingLine accepts a match with any of
// them, while r_GetProduceLineBeingOccupyByRule passes over types that have more than one.
std::vector<int> linesOfOccupyType(int occupyType) { return field<&ProduceOccupyTypeInfo::lines>(occupyType); }

// Starting

Proto::OccupyInputItem r_BindInputByCountValue(u32 channel, int count) {
    // The 2 goes with the counting item as the 3 below goes with the fund item, so number and item
    // have to change together. The count stored here is the factor that
    // r_GetOccupyChannelConsumeResources reads back.
    return {channel, {2, Proto::CountingUnionOccupy{count}}};
}

Proto::OccupyInputItem r_BindInputByFundConsume(u32 channel, int fund, int amount) {
    // The fund is narrowed to 16 bits, so 65537 would arrive as 1; the amount keeps its full
    // width.
    return {channel, {3, Proto::FundConsumeUnionOccupy{{u16(fund), amount}}}};
}

// Names no occupy type and leaves that choice to Produce_Set, whereas the other functions of this
// group pick one before they send the request.
void r_CreateProduceLine(int rule) { production().createProduceProcess_Req(rule); }

// Without a line the rule's first listed occupy type is taken, even if others would fit as well.
// The request is not sent when the rule has no record or lists no occupy type, and the script gets
// no sign of it.
void r_CreateProduceByOccupyInputs(int rule, Inputs inputs, int multiply) {
    // The test for emptiness has to stand before front(), which is undefined on an empty list.
    if (const auto info = recordOf<ProduceRuleInfo>(rule); info && !info->occupyTypes.empty())
        production().createProduceProcess_Req(rule, int(info->occupyTypes.front()), std::move(inputs), multiply);
}
void r_CreateProduceWithMultiply(int rule, int multiply) { r_CreateProduceByOccupyInputs(rule, {}, multiply); }

// The other OnLine creators end here. If the rule has no occupy type for the line, nothing is
// requested; there is no fallback to the first occupy type as in r_CreateProduceByOccupyInputs.
void r_CreateProduceOnLineByOccupyInputs(int rule, int line, Inputs inputs, int multiply) {
    // The cast keeps the low 16 bits of the line, so -1 is looked up as 65535.
    if (const std::optional<int> type = occupyTypeOnLine(rule, u16(line)))
        production().createProduceProcess_Req(rule, *type, std::move(inputs), multiply);
}
void r_CreateProduceOnLineWithMultiply(int rule, int line, int multiply) {
    r_CreateProduceOnLineByOccupyInputs(rule, line, {}, multiply);
}
void r_CreateProduceOnLine(int rule, int line) { r_CreateProduceOnLineWithMultiply(rule, line, 1); }

// Chooses the occupy type by the craft that its demand groups name, not by a line. The rule's own
// demand groups are not looked at.
void r_CreateProduceLineFromCraft(int rule, int craft) {
    for (const auto& type : occupyTypesOf(rule)) {
        if (std::ranges::count(demandedCrafts(type->demandGroups), craft) > 0) {
            production().createProduceProcess_Req(rule, int(type->occupyTypeId));
            // Stops at the first match. If the second and third occupy types both name the craft,
            // only the second is requested; without the return both would be.
            return;
        }
    }
}

// Steering

void r_RemoveProduceRule(int rule) { production().removeProduceRule(rule, anyOccupyType); }

// When the line has no occupy type of its own in this rule, nothing is removed. Falling back to
// anyOccupyType would turn a request about one line into one about the whole rule.
void r_RemoveProduceOnLine(int rule, int line) {
    if (const std::optional<int> type = occupyTypeOnLine(rule, u16(line)))
        production().removeProduceRule(rule, *type);
}

// The same call holds and releases, depending on the flag. r_GetProduceRuleIsHoldingOnLine finds
// its occupy type in the same way, so both speak of the same production.
void r_HoldProduceOnLine(int rule, int line, bool hold) {
    if (const std::optional<int> type = occupyTypeOnLine(rule, u16(line)))
        production().holdProduceRule(rule, *type, hold);
}

// The accelerate rule is handed on unchecked. Scripts can get the ones that the rule's occupy
// types list from r_GetProduceAccelerateRules.
void r_AccelerateProduceByRule(int rule, int accelerateRule) {
    production().accelerateProduceRule(rule, anyOccupyType, accelerateRule);
}
void r_AccelerateProduceRule(int rule) { r_AccelerateProduceByRule(rule, firstAccelerateRule); }

void r_AccelerateProduceByRuleOnLine(int rule, int line, int accelerateRule) {
    if (const std::optional<int> type = occupyTypeOnLine(rule, u16(line)))
        production().accelerateProduceRule(rule, *type, accelerateRule);
}
void r_AccelerateProduceOnLine(int rule, int line) { r_AccelerateProduceByRuleOnLine(rule, line, firstAccelerateRule); }

// What runs

const Proto::ProduceLineStatus* statusOnLine(int rule, int line) {
    // Null has two causes: the rule has no occupy type for this line, or Produce_Set has no status
    // for the pair. The callers test for it and read one field at once, without keeping the
    // pointer.
    const std::optional<int> type = occupyTypeOnLine(rule, u16(line));
    return type ? production().getProduceRuleStatus(rule, *type) : nullptr;
}

// False means not held or no status at all, so it does not prove that the rule is running.
bool r_GetProduceRuleIsHoldingOnLine(int rule, int line) {
    const auto* status = statusOnLine(rule, line);
    return status && status->held;
}

// A count of 0 stands for the absence of a status as well.
int r_GetProduceRuleExecuteMultiplyCount(int rule, int line) {
    const auto* status = statusOnLine(rule, line);
    return status ? status->executeMultiplyCount : 0;
}

// Asks Produce_Set for the time directly instead of going through statusOnLine. A line without a
// matching occupy type gives 0, the same as a production with no time left.
int r_GetProduceLeftTimeOnLine(int rule, int line) {
    const std::optional<int> type = occupyTypeOnLine(rule, u16(line));
    return type ? production().getProduceRuleLeftTime(rule, *type) : 0;
}

int r_GetProduceRuleLeftTime(int rule) { return production().getProduceRuleLeftTime(rule, anyOccupyType); }

int r_GetBuildingLeftLvUpTime(int craft) {
    const std::optional<BulidingLvupUpdated> raising = production().getCraftIsLvUping(craft);
    // An empty optional means that the craft is not being raised. It becomes 0, which a script
    // cannot tell from a raise with no seconds left.
    return raising ? raising->secondsLeft : 0;
}

std::vector<int> r_GetProduceRuleOccupyingLine(int line) { // here the line may be one of several
    // One entry is added for each matching status, in the order of getLines(). If rule 5 runs with
    // two occupy types that both include the line, 5 is in the list twice.
    std::vector<int> rules;
    for (const Proto::ProduceLineStatus& status : production().getLines())
        if (std::ranges::count(linesOfOccupyType(int(status.pair.occupyType)), u16(line)) > 0)
            rules.push_back(int(status.pair.rule));
    return rules;
}

std::vector<int> r_GetProduceLineBeingOccupyByRule(int rule) {
    // An occupy type with several lines is skipped, as it does not stand for a single line.
    // Statuses of the rule with the lines {2} and {3, 4} give just 2.
    std::vector<int> occupied;
    for (const Proto::ProduceLineStatus& status : production().getLines())
        if (status.pair.rule == u32(rule))
            if (const std::vector<int> lines = linesOfOccupyType(int(status.pair.occupyType)); lines.size() == 1)
                occupied.push_back(lines.front());
    return occupied;
}

int r_GetProduceLineUsingCount(int line) { return production().getProduceLineUsingCount(u16(line)); }
// Gives all lines of the current occupy type, so several lines here can belong to a single
// production.
std::vector<int> r_GetCurrentProduceLines() { return linesOfOccupyType(production().getCurrentOccupyType()); }

// Accelerating

int r_GetTimeAccelerateRuleValue(int seconds) { return computeAccelerateNeedCostCount(1, seconds); }

Resources r_GetTimeAccelerateRuleConsume(int accelerateRule, int seconds, int type, bool failedOnly) {
    const auto info = recordOf<ProduceAccelerateRuleInfo>(accelerateRule);
    if (!info)
        return {};
    // The price is multiplied before it is listed, so failedOnly is judged on the full amount. If
    // the groups cost 3 of a fund and the seconds need a count of 4, the entry is about 12.
    return costs(info->consumeGroups)
        .times(computeAccelerateNeedCostCount(accelerateRule, seconds))
        .list(type, failedOnly);
}

std::vector<int> r_GetProduceAccelerateRules(int rule) {
    // The set drops duplicates and sorts by id: occupy types with {3, 1} and {1, 2} give 1, 2, 3.
    // The order in the records is lost.
    std::set<u32> all;
    for (const auto& type : occupyTypesOf(rule))
        all.insert(type->accelerateRules.begin(), type->accelerateRules.end());
    return intList(all);
}

std::vector<int> r_GetProduceAccelerateRulesOnLine(int rule, int line) {
    const std::optional<int> type = occupyTypeOnLine(rule, u16(line));
    // Here the list of the one occupy type is returned without passing through a set, so its order
    // can differ from that of r_GetProduceAccelerateRules.
    return type ? field<&ProduceOccupyTypeInfo::accelerateRules>(*type) : std::vector<int>();
}

// Rules

int continueLimit(const ProduceRuleInfo& rule) {
    // The limit is at least 1, so a property of 0 or below still allows one.
    return std::max(1, player().getRoleProperty(int(rule.continueLimitProperty)));
}

int longestCooldown(const ProduceRuleInfo& rule) {
    // The cooldowns run side by side, so the longest decides and they are not added up. With 30
    // from the consume groups and 10 and 45 from the rule's own cooldowns, the result is 45.
    int longest = getCooldownLengthFromConsumeGroups(rule.consumeGroups);
    for (const u32 cooldown : rule.cooldownGroups)
        longest = std::max(longest, player().getCoolDownLeftTime(int(cooldown)));
    return longest;
}

// 0 tells the script that the craft has no rule for its next level.
int r_GetCraftBuildingLvUpProduceRule(int craft) { return levelUpRule(craft).value_or(0); }

std::string r_GetBuildingLvUpTime(int craft) {
    const std::optional<int> rule = levelUpRule(craft);
    return rule ? produceTimeText(*rule) : "";
}

std::vector<int> r_GetCraftTotoalEffectedProduceRuleList(int craft) {
    // The bounds are 1 and the level the player's craft has now, so the same craft can give
    // another list after a level-up.
    return intList(listProducesDemandByCraft(u16(craft), 1, i16(player().getCraftLv(craft))));
}

Resources r_GetProduceLineAward(int rule, int type) {
    const auto info = recordOf<ProduceRuleInfo>(rule);
    return info ? awardsOfTables(info->awardTables).list(type) : Resources();
}

Resources r_GetProduceLineDemand(int rule, int type, bool failedOnly) {
    const auto info = recordOf<ProduceRuleInfo>(rule);
    return info ? demands(info->demandGroups).list(type, failedOnly) : Resources();
}

Resources r_GetProduceLineDemandByCraft(int rule, int craft, int type, bool failedOnly) {
    // The rule's own demands come first and are listed whatever the craft is. The craft decides
    // only which groups of the occupy types are added.
    Resources list = r_GetProduceLineDemand(rule, type, failedOnly);
    // Goes through all occupy types of the rule, not just the first that names the craft. A group
    // that doesn't demand the craft is left out even when its neighbour in the same occupy type is
    // listed.
    for (const auto& occupyType : occupyTypesOf(rule))
        for (const u32 group : occupyType->demandGroups)
            if (DemandGroupInfoReader::getInstance().demandGroupIsHasCraftDemand(int(group), craft))
                appendResources(list, demands({group}).list(type, failedOnly));
    return list;
}

// Each group is merged and judged on its own.
Resources r_GetProduceLineConsume(int rule, int type, bool failedOnly) {
    const auto info = recordOf<ProduceRuleInfo>(rule);
    if (!info)
        return {};
    Resources list;
    for (const u32 group : info->consumeGroups)
        appendResources(list, costs({group}).list(type, failedOnly));
    // Unlike the groups above, the cooldowns are gathered into one Costs and listed together. Each
    // of them carries the same length, the one of the rule.
    Costs cooldowns;
    for (const u32 cooldown : info->cooldownGroups)
        cooldowns.items.push_back(cooldownCost(cooldown, i32(info->cooldownLength)));
    appendResources(list, cooldowns.list(type, failedOnly));
    return list;
}

Resources r_GetOccupyChannelConsumeResources(Proto::OccupyInputItem input, int type, bool failedOnly) {
    const auto channel = recordOf<OccupyChannelInfo>(int(input.channelType));
    if (!channel)
        return {};
    // An input of another kind, such as the fund item from r_BindInputByFundConsume, has no count
    // and is charged once. With a count of 3, a channel cost of 5 becomes 15.
    const auto* counting = input.occupyItem.get_if<Proto::CountingUnionOccupy>();
    return costs(channel->consumeGroups).times(counting ? counting->countValue : 1).list(type, failedOnly);
}

}

// SCRIPT_FN takes the function's name without its r_. The names, odd spellings included, are what
// scripts call, so correcting one breaks the scripts that use it.
const ScriptTable productionFunctions{
    everySpace,
    {
        SCRIPT_FN(BindInputByCountValue),
        SCRIPT_FN(BindInputByFundConsume),
        SCRIPT_FN(CreateProduceLine),
        SCRIPT_FN(CreateProduceByOccupyInputs),
        SCRIPT_FN(CreateProduceWithMultiply),
        SCRIPT_FN(CreateProduceOnLineByOccupyInputs),
        SCRIPT_FN(CreateProduceOnLineWithMultiply),
        SCRIPT_FN(CreateProduceOnLine),
        SCRIPT_FN(CreateProduceLineFromCraft),
        SCRIPT_FN(RemoveProduceRule),
        SCRIPT_FN(RemoveProduceOnLine),
        script<"RemoveProduceRuleByCraft", on<&Produce_Set::removeProduceRuleByCraft>>(),
        SCRIPT_FN(HoldProduceOnLine),
        SCRIPT_FN(AccelerateProduceByRule),
        SCRIPT_FN(AccelerateProduceRule),
        SCRIPT_FN(AccelerateProduceByRuleOnLine),
        SCRIPT_FN(AccelerateProduceOnLine),
        SCRIPT_FN(GetProduceLineUsingCount),
        SCRIPT_FN(GetTimeAccelerateRuleValue),
        SCRIPT_FN(GetTimeAccelerateRuleConsume),
        script<"GetProduceLineCooldown", &field<&longestCooldown, -1>>(),
        SCRIPT_FN(GetCraftBuildingLvUpProduceRule),
        SCRIPT_FN(GetBuildingLvUpTime),
        SCRIPT_FN(GetCraftTotoalEffectedProduceRuleList),
        SCRIPT_FN(GetProduceLineAward),
        script<"GetProduceLinelAwardRatioByProperty", &awardsByProperty<&ProduceRuleInfo::awardTables>>(),
        SCRIPT_FN(GetProduceLineDemand),
        SCRIPT_FN(GetProduceLineDemandByCraft),
        SCRIPT_FN(GetProduceLineConsume),
        SCRIPT_FN(GetOccupyChannelConsumeResources),
    }};

// Most of these entries read the state of running productions or of the player's current one. They
// are bound to the listed spaces, so moving an entry to the table above widens where scripts can
// call it.
const ScriptTable cityProductionFunctions{
    spaces(0, 6, 10),
    {
        script<"pushAutoCreateProduceLine", on<&Property_Set::pushAutoCreateProduceLine>>(),
        script<"pushAutoCreateProduceLineUpdate", on<&Produce_Set::pushAutoCreateProduceLineUpdate>>(),
        script<"AccelerateCraftProduceLine", on<&Produce_Set::accelerateCraftProduceLine>>(),
        script<"AccelerateBuildingLvup", on<&Produce_Set::accelerateBuildingLvup>>(),
        script<"CancelBuildingLvup", on<&Produce_Set::CancelBuildingLvup>>(),
        SCRIPT_FN(GetProduceRuleIsHoldingOnLine),
        SCRIPT_FN(GetProduceRuleExecuteMultiplyCount),
        SCRIPT_FN(GetProduceLeftTimeOnLine),
        SCRIPT_FN(GetProduceRuleLeftTime),
        script<"GetProduceRuleLeftTimeByCraft", on<&Produce_Set::getProduceRuleLeftTimeByCraft>>(),
        script<"GetProduceRuleTotalTimeByCraft", on<&Produce_Set::getProduceRuleTotalTimeByCraft>>(),
        SCRIPT_FN(GetBuildingLeftLvUpTime),
        SCRIPT_FN(GetProduceRuleOccupyingLine),
        SCRIPT_FN(GetProduceLineBeingOccupyByRule),
        script<"GetUpdateProduceRule", on<&Produce_Set::getUpdateProduceRuleFromCraft>>(),
        script<"GetUpdateProduceRuleFromFundType", on<&Produce_Set::getUpdateProduceRuleFromFundType>>(),
        script<"GetCurrentProduceRule", on<&Produce_Set::getCurrentProduceRule>>(),
        SCRIPT_FN(GetCurrentProduceLines),
        script<"GetCurProduceLineNotEnoughProduceLine", on<&Produce_Set::getCurProduceLineNotEnoughProduceLine>>(),
        script<"GetCurProduceLineNotEnoughWantFinishProduceLine",
               on<&Produce_Set::getCurProduceLineNotEnoughWantFinishCraft>>(),
        SCRIPT_FN(GetProduceAccelerateRules),
        SCRIPT_FN(GetProduceAccelerateRulesOnLine),
        script<"GetProduceRuleTotalTime", &field<&ProduceRuleInfo::produceTime, -1>>(),
        script<"GetProduceRuleContinueLimit", &field<&continueLimit, -1>>(),
        script<"GetProduceLineTypeLimitProperty", &field<&ProduceLineTypeInfo::limitProperty, -1>>(),
    }};
