// Named groups of items, by whose ids all other tables say what something costs, needs and yields;
// award tables above them; channels and towns. Whatever needs the state of the player to be
// answered (is a demand met, what does a cost come to) is the game model's business.
#pragma once

#include "tables/items.h"
#include "tables/reading/data_reader.h"

#include <functional>

namespace Config {

struct AwardGroupInfo {
    static constexpr std::string_view file = "AwardGroupInfo.dat";
    u32 groupId{};
    Text<24> name;
    std::vector<AwardGenerateItem> items;
};

struct ConsumeGroupInfo {
    static constexpr std::string_view file = "ConsumeGroupInfo.dat";
    u32 groupId{};
    Text<24> name;
    std::vector<ConsumeGenerateItem> items;
};

struct DemandGroupInfo {
    static constexpr std::string_view file = "DemandGroupInfo.dat";
    u32 groupId{};
    Text<24> name;
    std::vector<DemandGenerateItem> items;
};

struct MeasureGroupInfo {
    static constexpr std::string_view file = "MeasureGroupInfo.dat";
    u32 groupId{};
    Text<24> name;
    std::vector<MeasureGenerateItem> items;
};

struct AwardPoolItem {
    u32 share{}; // 0: never given
    std::vector<u32> demandGroups;
    u32 awardGroup{};
};

struct AwardPoolGroup {
    std::vector<AwardPoolItem> items;
};

struct AwardPoolInfo {
    static constexpr std::string_view file = "AwardPoolInfo.dat";
    u32 poolId{};
    u8 carried1{};
    std::vector<AwardPoolGroup> groups;
};

struct AwardTableItem {
    u32 carried1{};
    u32 awardPool{};
};

struct AwardTableInfo {
    static constexpr std::string_view file = "AwardTableInfo.dat";
    u32 tableId{};
    Text<24> name;
    std::vector<AwardTableItem> items;
};

struct OccupyChannelEffect {
    u32 carried1{};
    i32 carried2{};
    std::vector<u32> carried3;
};

struct OccupyChannelInfo {
    static constexpr std::string_view file = "OccupyChannelInfo.dat";
    u32 channelId{};
    u8 carried1{};
    std::vector<u32> carried2;
    std::vector<u32> consumeGroups;
    std::vector<OccupyChannelEffect> effects;
};

struct TownInfo {
    static constexpr std::string_view file = "TownInfo.dat";
    u32 townId{};
    u32 nameId{};
};

}

// The queries of item lists answer the items of each group, in the order of the ids; unknown ids add
// nothing.

struct AwardGroupInfoReader : Kelm::DataReaderEx<Config::AwardGroupInfo, AwardGroupInfoReader> {
    std::vector<Config::AwardGenerateItem> getAwardItemVec(const std::vector<u32>& groups) const;
};

struct ConsumeGroupInfoReader : Kelm::DataReaderEx<Config::ConsumeGroupInfo, ConsumeGroupInfoReader> {
    std::vector<Config::ConsumeGenerateItem> getConsumeItemVec(const std::vector<u32>& groups) const;
};

struct DemandGroupInfoReader : Kelm::DataReaderEx<Config::DemandGroupInfo, DemandGroupInfoReader> {
    std::vector<Config::DemandGenerateItem> getDemandItemVec(const std::vector<u32>& groups) const;
    bool demandGroupIsHasCraftDemand(int group, int craft) const;
};

struct MeasureGroupInfoReader : Kelm::DataReaderEx<Config::MeasureGroupInfo, MeasureGroupInfoReader> {
    std::vector<Config::MeasureGenerateItem> getMeasureItemVec(const std::vector<u32>& groups) const;
};

struct AwardPoolInfoReader : Kelm::DataReaderEx<Config::AwardPoolInfo, AwardPoolInfoReader> {};

struct AwardTableInfoReader : Kelm::DataReaderEx<Config::AwardTableInfo, AwardTableInfoReader> {
    using AreMet = std::function<bool(const std::vector<Config::DemandGenerateItem>&)>;
    // The award groups that the table can give, some perhaps more than once. With a check, groups
    // whose demands the player fails are left out.
    std::vector<u32> getAwardGroup(int table, const AreMet& areMet = {}) const;
};

struct OccupyChannelInfoReader : Kelm::DataReaderEx<Config::OccupyChannelInfo, OccupyChannelInfoReader> {};
struct TownInfoReader : Kelm::DataReaderEx<Config::TownInfo, TownInfoReader> {};
