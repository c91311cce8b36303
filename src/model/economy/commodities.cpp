#include "model/economy/commodities.h"

#include "engine/app/platform.h"
#include "framework/numbers.h"
#include "host/host.h"
#include "model/economy/produce_set.h"
#include "model/economy/property_set.h"
#include "model/session/login_set.h"
#include "tables/economy.h"
#include "tables/production.h"
#include "tables/shops.h"
#include "tables/texts.h"
#include "ui/widgets/markup.h"

using Config::CommodityType;

namespace {

Property_Set& player() { return Property_Set::getInstance(); }

int withinRoom(int fund, i64 amount) {
    const i64 room = i64(player().getFundBoundValue(fund)) - player().getRoleFund(fund);
    return saturate(std::max<i64>(0, std::min(amount, room)));
}

void placeBuilding(int building) {
    for (const u32 id : CraftInfoReader::getInstance().getCraftIdFromBuildingId(building)) {
        const int craft = int(id);
        const std::optional<int> rule = player().getCraftLv(craft) == 0 ? levelUpRule(craft) : std::nullopt;
        if (rule && !Produce_Set::getInstance().hasProduceLine(*rule))
            return City_Set::getInstance().createNewBuilding(craft);
    }
}

void buyFund(const Config::commodityInfo& commodity) {
    const auto rule = FundConvertInfoReader::getInstance().getItem(commodity.target);
    if (!rule)
        return;
    const int fund = int(rule->targetFund);
    const bool isHundred = commodity.commodityType == CommodityType::HundredOfFund;
    const int amount = isHundred ? 100
                       : commodity.commodityType == CommodityType::AmountOfFund
                           ? withinRoom(fund, commodity.ratio)
                           : shareOfCapacity(fund, commodity.ratio);
    if (const std::optional<Exchange> exchange = priceOfConversion(*rule, amount))
        player().convertFundByRule_Req(int(rule->convertRuleId), amount, amount ? exchange->price : 0, isHundred);
}

std::string shownOr(const char* name, const char* fallback) {
    const std::string text = ClientShowInfoReader::getInstance().getClientShowStr(name);
    return text.empty() ? fallback : text;
}

void purchase(const Config::commodityInfo& commodity) {
    Login_Set& login = Login_Set::getInstance();
    if (login.getAccountID() <= 0)
        return engine::messageBox("Can't Fetch Account ID !", "Account Error");
    const ServerConnectDetail& server = login.getServerConnectDetail();
    if (server.purchaseUrl.empty() || server.purchaseName.empty())
        return engine::messageBox(
            shownOr("PurchaseNullServerurlContent", "Current application can not support this operation."),
            shownOr("PurchaseNullServerurlTitle", "Purchase Error"));

    const std::string description = StringTableInfoReader::getInstance().GetStringInfo(int(commodity.descriptionId));
    Host::get().PurchasePay({.purchaseName = server.purchaseName,
                             .purchaseUrl = server.purchaseUrl == "<default>" ? "" : server.purchaseUrl,
                             .accountId = login.getAccountID(),
                             .accountName = login.getLastAccountName(),
                             .description = plainTextOf(description),
                             .price = int(commodity.ratio),
                             .commodityKey = int(commodity.target)});
}

}

std::optional<Exchange> priceOfConversion(const Config::FundConvertInfo& rule, int amount) {
    constexpr int plenty = 1'000'000; // the player's means shall not limit the answer
    return computeFundExchange(rule.exchangeFunction, player().getRoleProperty(int(rule.exchangeProperty)), amount,
                               plenty, plenty);
}

int shareOfCapacity(int fund, u32 percent) {
    return withinRoom(fund, i64(player().getFundBoundValue(fund)) * percent / 100);
}

void buyCommodity(int id) {
    const auto commodity = commodityInfoReader::getInstance().getItem(u32(id));
    if (!commodity)
        return;
    switch (commodity->commodityType) {
    case CommodityType::Building:
        return placeBuilding(int(commodity->target));
    case CommodityType::ProduceRule:
        Produce_Set::getInstance().createProduceProcess_Req(int(commodity->target));
        return;
    case CommodityType::Fund4:
    case CommodityType::Fund5:
    case CommodityType::HundredOfFund:
    case CommodityType::AmountOfFund:
        return buyFund(*commodity);
    case CommodityType::Purchase:
        return purchase(*commodity);
    case CommodityType::Card:
        return;
    }
}
