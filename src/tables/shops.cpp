/*
 * Answers which shops sell a commodity and which commodity stands for a produce rule. Each index()
 * walks its table and fills a reverse map for the lookups, while getProduceLineId() works out its
 * answer from the tables at each call.
 */
#include "tables/shops.h"

#include "tables/economy.h"
#include "tables/production.h"
#include "tables/reading/data_reader_codec.h"

template struct Kelm::TableCodec<Config::shopInfo>;
template struct Kelm::TableCodec<Config::commodityInfo>;

void shopInfoReader::index() {
    for (const Record& shop : *this)
        for (const u32 commodity : shop->commodities)
            Kelm::addOnce(selling, commodity, shop->shopId);
}

const std::vector<u32>& shopInfoReader::getShopsByCommodity(u32 commodity) const {
    return Kelm::listOf(selling, commodity);
}

void commodityInfoReader::index() {
    // When two commodities lead to one rule, the one visited later replaces the earlier.
    for (const Record& commodity : *this)
        for (const u32 line : getProduceLineId(int(commodity->commodityId)))
            ofLine[line] = commodity->commodityId;
}

// A rule commodity with target 40 gives {40}. For a building, the target leads to crafts and each
// craft to its rules; repeats are kept.
std::vector<u32> commodityInfoReader::getProduceLineId(int commodity) const {
    const Record sold = getItem(u32(commodity));
    if (sold && sold->commodityType == Config::CommodityType::ProduceRule)
        return {sold->target};
    if (!sold || sold->commodityType != Config::CommodityType::Building)
        return {};

    std::vector<u32> lines;
    for (const u32 craft : CraftInfoReader::getInstance().getCraftIdFromBuildingId(int(sold->target)))
        for (const u32 line : ProduceRuleInfoReader::getInstance().getinitProduceLine(int(craft)))
            lines.push_back(line);
    return lines;
}

// The u32(-1) for an unknown rule becomes -1 in the int.
int commodityInfoReader::getFromProduceLineId(u32 line) const { return int(Kelm::valueOf(ofLine, line, u32(-1))); }
