// Shops and what they sell. Prices and yields come from the produce and fund convert rules that a
// commodity points to.
#pragma once

#include "tables/reading/data_reader.h"

namespace Config {

struct shopInfo {
    static constexpr std::string_view file = "shopInfo.dat";
    u32 shopId{};
    u32 nameId{};
    std::string icon;
    u32 shopType{};
    std::vector<u32> commodities; // in the order of the display
    std::vector<u32> tags;
};

// What `target` of a commodity means.
enum class CommodityType : u32 {
    Building = 0,    // buildingInfo
    ProduceRule = 1, // ProduceRuleInfo
    Card = 3,        // UnitAppearanceInfo; it is only shown, not sold
    Fund4 = 4,       // FundConvertInfo, like the next two and the last
    Fund5 = 5,
    HundredOfFund = 6,
    Purchase = 7, // the goods of the platform's shop, for real money
    AmountOfFund = 8,
};

struct commodityInfo {
    static constexpr std::string_view file = "commodityInfo.dat";
    u32 commodityId{};
    CommodityType commodityType{};
    std::vector<u32> tags;
    u32 nameId{};
    std::string icon;
    std::vector<u32> showDemandGroups;
    u32 target{};
    u32 ratio{}; // 4 and 5: the share of the capacity that is sold at once, in percent; 7: the price; 8: the amount
    u32 descriptionId{};
    u32 commentId{};
};

}

struct shopInfoReader : Kelm::DataReaderEx<Config::shopInfo, shopInfoReader> {
    const std::vector<u32>& getShopsByCommodity(u32 commodity) const;

    void index();

private:
    std::map<u32, std::vector<u32>> selling;
};

struct commodityInfoReader : Kelm::DataReaderEx<Config::commodityInfo, commodityInfoReader> {
    // The produce rules behind a commodity. Those of buildings are known after
    // ProduceRuleInfoReader::initData().
    std::vector<u32> getProduceLineId(int commodity) const;
    // The commodity of a produce rule, or -1. Never knows buildings: it is built while the tables load.
    int getFromProduceLineId(u32 line) const;

    void index();

private:
    std::map<u32, u32> ofLine;
};
