// Where players meet: a channel of a town, among other kinds of regions.
#pragma once

#include "framework/types.h"

#include <array>

namespace Proto {

struct TownChannelID {
    u16 town{};
    u16 channel{};
};

struct RegionID {
    static constexpr u8 townChannel = 1;
    u8 kind{};
    u16 town{};
    i32 channel{}; // negative for none
};

struct JoinHowffLimitDesc {
    bool isLimited{};
    std::array<i32, 6> limits{};
};

// Where a player comes in: a region of its own with all limits, or only a town with the first four.
struct LoginRegionDesc {
    bool hasRegion{};
    RegionID region;
    std::array<i32, 6> regionLimits{};
    u16 town{};
    std::array<i32, 4> townLimits{};
};

struct LoginForceTime {
    i32 first{}, second{};
};

struct ScopeJumpRequires {};

}

namespace Wrap {

inline Proto::RegionID toRegionID(const Proto::TownChannelID& id) {
    return {Proto::RegionID::townChannel, id.town, id.channel};
}
inline void getLoginRegion(const Proto::LoginRegionDesc& description, Proto::RegionID& region,
                           Proto::JoinHowffLimitDesc& limits) {
    const auto [a, b, c, d] = description.townLimits;
    region = description.hasRegion ? description.region
                                   : Proto::RegionID{Proto::RegionID::townChannel, description.town, -1};
    limits = {true, description.hasRegion ? description.regionLimits : std::array{a, b, c, d, -1, 0}};
}
inline void initialLoginForceTime(Proto::LoginForceTime& time, i32 first = -1, i32 second = 0) {
    time = {first, second};
}
inline void initialEmptyRequirement(Proto::ScopeJumpRequires&) {} // they start empty
inline bool getTownID(const Proto::RegionID& region, u16& town) {
    if (region.kind != Proto::RegionID::townChannel)
        return false;
    town = region.town;
    return true;
}
inline bool getChannelID(const Proto::RegionID& region, Proto::TownChannelID& id) {
    if (region.kind != Proto::RegionID::townChannel || region.channel < 0)
        return false;
    id = {region.town, static_cast<u16>(region.channel)};
    return true;
}

}
