/*
 * Turns lists of group ids into the items behind them and works out which award groups a table can
 * give. One template serves the four kinds of item groups. Award tables go further: a table names
 * pools, and each item of a pool names an award group and the demand groups that guard it, which
 * are resolved through DemandGroupInfoReader.
 */
#include "tables/groups.h"

#include "tables/reading/data_reader_codec.h"

template struct Kelm::TableCodec<Config::AwardGroupInfo>;
template struct Kelm::TableCodec<Config::ConsumeGroupInfo>;
template struct Kelm::TableCodec<Config::DemandGroupInfo>;
template struct Kelm::TableCodec<Config::MeasureGroupInfo>;
template struct Kelm::TableCodec<Config::AwardPoolInfo>;
template struct Kelm::TableCodec<Config::AwardTableInfo>;
template struct Kelm::TableCodec<Config::OccupyChannelInfo>;
template struct Kelm::TableCodec<Config::TownInfo>;

namespace {

// Groups are neither merged nor sorted: the ids 5, 9, 5 give the items of 5, those of 9 and those
// of 5 again.
template<class Group> auto itemsOf(const Kelm::DataReader<Group>& reader, const std::vector<u32>& groups) {
    decltype(Group::items) items;
    for (const u32 id : groups)
        if (const auto group = reader.getItem(id))
            items.insert(items.end(), group->items.begin(), group->items.end());
    return items;
}

}

std::vector<Config::AwardGenerateItem> AwardGroupInfoReader::getAwardItemVec(const std::vector<u32>& groups) const {
    return itemsOf(*this, groups);
}

std::vector<Config::ConsumeGenerateItem>
ConsumeGroupInfoReader::getConsumeItemVec(const std::vector<u32>& groups) const {
    return itemsOf(*this, groups);
}

std::vector<Config::DemandGenerateItem> DemandGroupInfoReader::getDemandItemVec(const std::vector<u32>& groups) const {
    return itemsOf(*this, groups);
}

std::vector<Config::MeasureGenerateItem>
MeasureGroupInfoReader::getMeasureItemVec(const std::vector<u32>& groups) const {
    return itemsOf(*this, groups);
}

// Only the mention of the craft counts, not the bounds min and max. An unknown group gives false.
bool DemandGroupInfoReader::demandGroupIsHasCraftDemand(int group, int craft) const {
    const Record demands = getItem(u32(group));
    return demands && std::ranges::any_of(demands->items, [&](const Config::DemandGenerateItem& demand) {
               // Existing data may also name the craft's building by a demand for a card with its id.
               const auto* ofCard = demand.get_if<Config::item::DemandCapsule>();
               const auto* ofCraft = demand.get_if<Config::item::DemandCraft>();
               return (ofCraft && ofCraft->craft == u32(craft)) || (ofCard && ofCard->capsuleType == u32(craft));
           });
}

std::vector<u32> AwardTableInfoReader::getAwardGroup(int table, const AreMet& areMet) const {
    const auto isMet = [&](const Config::AwardPoolItem& item) {
        // The test of areMet must stay first, because calling an empty std::function throws. An
        // item without demand groups passes without a call; otherwise the demands of all its
        // groups go to the check as one list.
        return !areMet || item.demandGroups.empty() ||
               areMet(DemandGroupInfoReader::getInstance().getDemandItemVec(item.demandGroups));
    };

    std::vector<u32> awardGroups;
    const Record found = getItem(u32(table));
    if (!found)
        return awardGroups;
    for (const Config::AwardTableItem& entry : found->items) {
        const auto pool = AwardPoolInfoReader::getInstance().getItem(entry.awardPool);
        // An unknown pool is passed over, and the entries after it still count.
        if (!pool)
            continue;
        for (const Config::AwardPoolGroup& group : pool->groups)
            for (const Config::AwardPoolItem& item : group.items)
                if (item.share != 0 && isMet(item))
                    awardGroups.push_back(item.awardGroup);
    }
    return awardGroups;
}
