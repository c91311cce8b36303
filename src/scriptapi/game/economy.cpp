// The player's funds, role properties and crafts, and the commodities of the shops.
#include "tables/economy.h"
#include "framework/numbers.h"
#include "model/cards/unit_set.h"
#include "model/economy/commodities.h"
#include "model/economy/produce_set.h"
#include "model/economy/property_set.h"
#include "scriptapi/commands.h"
#include "scriptapi/functions.h"
#include "scriptapi/tables/resource_rows.h"
#include "tables/production.h"
#include "tables/shops.h"

using namespace Config;

namespace {

constexpr int diamonds = 1000; // the fund that buys the others
// The id of the conversion rule for r_GetBuyFundNeedDiamondValue, which is given an amount but no
// fund to choose a rule by.
constexpr int defaultConversion = 1;
// The number of the role property that holds the cost, not the cost itself.
constexpr int challengeCostProperty = 101;

// Not const, unlike the accessor of the same name in city.cpp, because conversions are requested
// through it.
Property_Set& player() { return Property_Set::getInstance(); }
const FundConvertInfoReader& conversions() { return FundConvertInfoReader::getInstance(); }
const ProduceRuleInfoReader& produceRules() { return ProduceRuleInfoReader::getInstance(); }

// Funds and role properties

bool r_CheckFundEverGet(int fund) { return player().hasFund(u16(fund)); }

std::vector<int> r_GetAllOwnedFundTypeInCategory(int category) {
    std::vector<int> funds;
    // The category comes from the fund's table record, so an owned fund without a record is left
    // out.
    for (const int fund : player().getAllFund())
        if (const auto info = recordOf<FundTypeInfo>(fund); info && info->fundType == category)
            funds.push_back(fund);
    return funds;
}

// Converts an amount of the source fund by one rule. The request takes the rule, the count, the
// amount of the source and the flag, in that order.
void r_GatherFundByConvert(int source, int amount, std::vector<int> targets, bool noFallback, int count, bool flag) {
    FundConvertInfoReader::Record rule;
    // The order of the targets is an order of preference, as the loop ends with the first that has
    // a rule. With targets 5 and 7 and a rule only for 7, the rule for 7 is used.
    for (std::size_t i = 0; i < targets.size() && !rule; ++i)
        rule = conversions().getFundConvertItemFromFund(source, targets[i]);
    // Only when no target fits, and the script has not forbidden it, does a rule chosen by the
    // source alone step in. The result may then be a fund that was not among the targets.
    if (!rule && !noFallback)
        rule = conversions().getFundConvertItemFromSourceFund(source);
    // Without a rule no request is made and the script is not told. A count of 0 or less is raised
    // to 1.
    if (rule)
        player().convertFundByRule_Req(int(rule->convertRuleId), std::max(count, 1), amount, flag);
}

// Returns 0 both when there is no rule and when the amount cannot be priced, so 0 does not mean
// that the conversion is free.
int priceOrZero(const FundConvertInfoReader::Record& rule, int amount) {
    const std::optional<Exchange> exchange = rule ? priceOfConversion(*rule, amount) : std::nullopt;
    return exchange ? exchange->price : 0;
}

int r_GetBuyFundNeedDiamondValue(int amount) { return priceOrZero(conversions().getItem(defaultConversion), amount); }

// Finds the rule by the same pair of funds as r_BuyFundNeedDiamond, so the price shown and the
// purchase follow the same rule.
int r_GetBuyFundNeedDiamondValueNew(int fund, int amount) {
    return priceOrZero(conversions().getFundConvertItemFromFund(diamonds, fund), amount);
}

// The price is taken from the script and not worked out here. Note the order in the request: the
// amount to buy stands where the count is, and the price stands where the amount of the source is.
void r_BuyFundNeedDiamond(int price, int fund, int amount) {
    if (const auto rule = conversions().getFundConvertItemFromFund(diamonds, fund))
        player().convertFundByRule_Req(int(rule->convertRuleId), amount, price, true);
}

int r_GetRoleProperty(int property) { return player().getRoleProperty(property); }
int r_GetScrambleChallengeCost() { return player().getRoleProperty(challengeCostProperty); }

std::string r_GetPropertyDesc(int property, int value) {
    const auto info = recordOf<RolePropertyInfo>(property);
    if (!info)
        return "";
    // The text gets two numbers, the value alone and the value on top of the property's default. A
    // value of 5 with a default of 100 fills in 5 and 105. The sum saturates, so a very large
    // value cannot overflow.
    return StringTableInfoReader::getInstance().GetStringInfo(
        int(info->descriptionId), {std::to_string(value), std::to_string(saturatedSum(value, info->defaultValue))});
}

// Crafts

int r_GetCraftMaxExp(int craft) {
    const auto info = recordOf<CraftInfo>(craft);
    // These rows are indexed by the level itself, so a craft at level 3 reads row 4 for its next
    // level. When there is no further row the result is 0.
    const CraftLevelConfig* next = info ? itemAt(info->levels, player().getCraftLv(craft) + 1) : nullptr;
    return next ? int(next->experience) : 0;
}

int r_GetCraftTrend(int craft) {
    const Proto::RoleCraftStatus* status = player().getCraftStatus(u16(craft));
    // A craft without a status gives 0, the same as one whose trend is 0.
    return status ? status->trend : 0;
}

// What the next level (mode 0) or the best later one (mode 1) adds to the speed of a fund (kind 0) or to its
// capacity (kind 1). A negative fund is any.
int r_GetCraftFundAddNumberEx(int craft, int fund, int mode, int kind) {
    const auto info = recordOf<CraftInfo>(craft);
    if (!info)
        return 0;
    const u16 bounded = u16(fund);
    // Decides which properties count. Only the capacity test looks at the fund, and it takes a
    // pointer so that null can stand for any fund. For a kind other than 0 and 1 nothing counts
    // and the result is 0.
    const auto counts = [&](int property) {
        return kind == 0
                   ? FundChargingInfoReader::getInstance().isSpeed(property)
                   : kind == 1 && FundTypeInfoReader::getInstance().isLimit(property, fund < 0 ? nullptr : &bounded);
    };
    // The value of one level, or 0 when the row is missing. If several effects count, the last one
    // replaces the others; they are not added up, so 10 followed by 20 gives 20.
    const auto valueAt = [&](int level) {
        int value = 0;
        if (const CraftLevelConfig* row = itemAt(info->levels, level))
            for (const CraftPropertyEffect& effect : row->effects)
                if (counts(int(effect.property)))
                    value = effect.value;
        return value;
    };

    const int level = player().getCraftLv(craft);
    // With values 10, 20, 50 and 40 for levels 0 to 3 and a craft at level 0, mode 0 takes 20 and
    // returns 10. Mode 1 takes the best later value, 50, and returns 40.
    int next = mode == 0 ? valueAt(level + 1) : 0;
    if (mode == 1)
        for (int later = level + 1; later < int(info->levels.size()); ++later)
            next = std::max(next, valueAt(later));
    // At the highest level there is no later value and next is 0; without this test the result
    // would be the present value with a minus sign. The difference is taken in 64 bits and then
    // saturated, so it cannot overflow.
    return next == 0 ? 0 : saturate(i64(next) - valueAt(level));
}

// The -1 stands for any fund.
int r_GetCraftFundAddNumber(int craft, int mode, int kind) { return r_GetCraftFundAddNumberEx(craft, -1, mode, kind); }

// Commodities

std::vector<u32> rulesOf(int commodity) { return commodityInfoReader::getInstance().getProduceLineId(commodity); }

// What these types sell is given as a ratio of the fund's capacity, so amount and price have to be
// worked out from it.
bool sellsShare(const commodityInfo& sold) {
    return sold.commodityType == CommodityType::Fund4 || sold.commodityType == CommodityType::Fund5;
}
// For these types the target is the id of a conversion rule, whereas for cards and buildings it
// names the card or the building. AmountOfFund belongs here for its fund and targets, but its
// price comes from the produce rules.
bool showsConversion(const commodityInfo& sold) {
    return sellsShare(sold) || sold.commodityType == CommodityType::AmountOfFund;
}

// Those of its produce rules that could be started now, and the last one in any case.
std::vector<u32> offeredRules(int commodity) {
    const std::vector<u32> rules = rulesOf(commodity);
    std::vector<u32> offered;
    // The reference matters: the last rule is recognised by its address, which a copy would not
    // share. With rules 7, 8 and 9, where 7 is running and the demands of 8 are not met, only 9 is
    // offered. With no rules the loop does not run, so back() is not reached on an empty list.
    for (const u32& rule : rules)
        if (&rule == &rules.back() ||
            (!Produce_Set::getInstance().hasProduceLine(int(rule)) && getProduceDemandIsSatisfaction(int(rule), false)))
            offered.push_back(rule);
    return offered;
}

// Both fields stay -1 when no cost in a fund is found, and scripts get to see that -1.
struct Price {
    int fund = -1, amount = -1;
};
Price priceOfProduction(int commodity) {
    // The first cost in a fund decides, searched through the offered rules in their order. Costs
    // in other resources are passed over, so a production paid only with those has no price here.
    for (const u32 id : offeredRules(commodity))
        if (const auto rule = produceRules().getItem(id))
            for (const Proto::ConsumeItem& cost : costs(rule->consumeGroups).items)
                if (const auto* fund = cost.key.get_if<item::Fund>())
                    return {fund->fund, cost.amount};
    return {};
}

int r_GetCommodityFund(int commodity) {
    const auto sold = recordOf<commodityInfo>(commodity);
    // An unknown commodity also takes this way and gives -1 if it has no produce rules.
    if (!sold || !showsConversion(*sold))
        return priceOfProduction(commodity).fund;
    const auto rule = conversions().getItem(sold->target);
    // If the conversion rule is missing, diamonds are named as the fund to pay with.
    return rule ? int(rule->sourceFund) : diamonds;
}

int r_GetCommodityPrice(int commodity) {
    const auto sold = recordOf<commodityInfo>(commodity);
    // Has to come before the next test, which would send this type to the price of its production.
    if (sold && sold->commodityType == CommodityType::Purchase)
        return 0;
    if (!sold || !sellsShare(*sold))
        return priceOfProduction(commodity).amount;
    const auto rule = conversions().getItem(sold->target);
    // First the ratio becomes an amount of the target fund, then that amount is priced. The price
    // therefore depends on the fund's capacity and not on the commodity alone.
    return rule ? priceOrZero(rule, shareOfCapacity(int(rule->targetFund), sold->ratio)) : 0;
}

Resources r_GetCommodityTargets(int commodity, int type) {
    Resources targets;
    const auto sold = recordOf<commodityInfo>(commodity);
    if (!sold || !showsConversion(*sold)) {
        // Goes through all produce rules of the commodity, not just the offered ones, so the
        // targets do not change with what can be started now.
        for (const u32 id : rulesOf(commodity))
            if (const auto rule = produceRules().getItem(id))
                appendResources(targets, awardsOfTables(rule->awardTables).list(type));
        return targets;
    }
    const auto rule = conversions().getItem(sold->target);
    // A conversion yields nothing but a fund, so the type filter is checked once by hand; on the
    // other path the award list applies it.
    if (!rule || !ResourceDataType::passes(ResourceDataType::fund, type))
        return targets;
    const int amount = shareOfCapacity(int(rule->targetFund), sold->ratio);
    // The exchange may come to a different amount than was asked for, and the smaller is shown. If
    // 500 is asked, an exchange of 450 shows 450 and one of 520 shows 500. Without a price nothing
    // is added.
    if (const std::optional<Exchange> exchange = priceOfConversion(*rule, amount))
        addResourceAsFundValue(targets, u16(rule->targetFund), std::min(amount, exchange->amount));
    return targets;
}

// The first cooldown group of the first rule that has one. The optional keeps having no cooldown
// apart from a group with the number 0.
std::optional<int> cooldownOf(int commodity) {
    for (const u32 id : rulesOf(commodity))
        if (const auto rule = produceRules().getItem(id); rule && !rule->cooldownGroups.empty())
            return int(rule->cooldownGroups.front());
    return std::nullopt;
}

int r_GetCommodityCoolDown(int commodity) { return cooldownOf(commodity).value_or(0); }

int r_GetCommodityBuyLeftTime(int commodity) {
    const std::optional<int> cooldown = cooldownOf(commodity);
    // Uses cooldownOf and not r_GetCommodityCoolDown, whose 0 for no cooldown would be looked up
    // as if it were a group.
    return cooldown ? player().getCoolDownLeftTime(*cooldown) : 0;
}

// The length is a field of the produce rule itself, and the first rule that has a record gives it.
int r_GetCommodityBuyTotalTime(int commodity) {
    for (const u32 id : rulesOf(commodity))
        if (const auto rule = produceRules().getItem(id))
            return int(rule->cooldownLength);
    return 0;
}

std::string r_GetBuildingCommodityTime(int commodity) {
    const std::vector<u32> rules = offeredRules(commodity);
    // The first offered rule is one that could be started now or, failing that, the last of the
    // commodity. The text is empty without a lookup only when there are no rules at all.
    return rules.empty() ? "" : produceTimeText(int(rules.front()));
}

// Of a building, the crafts that meet the condition, which also gets the rule that builds each.
int countCrafts(const commodityInfo& sold, auto condition) {
    // Other types have no crafts to count, and their target must not be read as a building id.
    if (sold.commodityType != CommodityType::Building)
        return 0;
    return int(std::ranges::count_if(
        CraftInfoReader::getInstance().getCraftIdFromBuildingId(int(sold.target)),
        [&](u32 craft) { return condition(int(craft), produceRules().getCraftProduceRule(int(craft), 0)); }));
}

int maxNumber(const commodityInfo& sold) {
    // A craft without a produce rule counts as unlocked, as there is no demand that could hold it
    // back. The test for null must come first, because countCrafts passes the rule on unchecked.
    const auto isUnlocked = [](const ProduceRuleInfoReader::Record& rule) {
        return !rule || getProduceDemandIsSatisfaction(int(rule->produceRuleId), true);
    };
    // For a card the unlocked produce rules that award it are counted, for a building its unlocked
    // crafts. Any other type ends in countCrafts with 0.
    if (sold.commodityType == CommodityType::Card)
        return int(std::ranges::count_if(produceRules().getAwardCard(int(sold.target)), isUnlocked));
    return countCrafts(sold, [&](int, const ProduceRuleInfoReader::Record& rule) { return isUnlocked(rule); });
}

int builtNumber(const commodityInfo& sold) {
    if (sold.commodityType == CommodityType::Card)
        return Unit_Set::getInstance().getUnitAppearanceNum(int(sold.target));
    // A craft at level 0 counts as built once its produce line is running, so a first construction
    // takes up its place from the start. Crafts at level 2, at level 0 under construction and at
    // level 0 idle give 2.
    return countCrafts(sold, [](int craft, const ProduceRuleInfoReader::Record& rule) {
        const int level = player().getCraftLv(craft);
        return level >= 1 ||
               (level == 0 && rule && Produce_Set::getInstance().hasProduceLine(int(rule->produceRuleId)));
    });
}

}

// Helpers bound with field<> or demandsOf<> work on the commodity's record, while the r_ functions
// take its number and do the lookup themselves.
const ScriptTable economyFunctions{
    everySpace,
    {
        script<"getFundValue", on<&Property_Set::getRoleFund>>(),
        script<"getFundBoundValue", on<&Property_Set::getFundBoundValue>>(),
        script<"GetFundAddSpeed", on<&Property_Set::getFundAddSpeed>>(),
        SCRIPT_FN(CheckFundEverGet),
        SCRIPT_FN(GatherFundByConvert),
        SCRIPT_FN(GetBuyFundNeedDiamondValue),
        SCRIPT_FN(GetBuyFundNeedDiamondValueNew),
        SCRIPT_FN(BuyFundNeedDiamond),
        SCRIPT_FN(GetRoleProperty),
        script<"GetCurProperty", on<&Property_Set::getCurProperty>>(),
        SCRIPT_FN(GetScrambleChallengeCost),
        SCRIPT_FN(GetPropertyDesc),
        script<"GetCoolDownLeftTime", on<&Property_Set::getCoolDownLeftTime>>(),

        script<"GetCraftLv", on<&Property_Set::getCraftLv>>(),
        script<"GetCraftExp", on<&Property_Set::getCraftExp>>(),
        SCRIPT_FN(GetCraftMaxExp),
        SCRIPT_FN(GetCraftTrend),
        SCRIPT_FN(GetCraftFundAddNumberEx),
        SCRIPT_FN(GetCraftFundAddNumber),

        script<"BuyCommodity", &buyCommodity>(),
        SCRIPT_FN(GetCommodityFund),
        SCRIPT_FN(GetCommodityPrice),
        SCRIPT_FN(GetCommodityTargets),
        script<"GetCommodityShowDemand", &demandsOf<&commodityInfo::showDemandGroups>>(),
        SCRIPT_FN(GetCommodityCoolDown),
        SCRIPT_FN(GetCommodityBuyLeftTime),
        SCRIPT_FN(GetCommodityBuyTotalTime),
        SCRIPT_FN(GetBuildingCommodityTime),
        script<"GetBuildingCommodityMaxNum", &field<&maxNumber>>(),
        script<"GetBuildingCommodityBuildedNum", &field<&builtNumber>>(),
    },
};

// A table of its own for a single function, because the spaces are set for a whole table and this
// one is offered in fewer than those above.
const ScriptTable cityEconomyFunctions{spaces(0, 6, 10), {SCRIPT_FN(GetAllOwnedFundTypeInCategory)}};
