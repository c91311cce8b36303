// Where players meet: a channel of a town, among other kinds of regions.
#pragma once

#include "framework/types.h"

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

}

namespace Wrap {

// A u16 fits into the i32 unchanged, so the result is never negative and getChannelID gives the
// same id back.
inline Proto::RegionID toRegionID(const Proto::TownChannelID& id) {
    return {Proto::RegionID::townChannel, id.town, id.channel};
}
// Doesn't look at the channel: a region with channel -1 still has its town.
inline bool getTownID(const Proto::RegionID& region, u16& town) {
    if (region.kind != Proto::RegionID::townChannel)
        return false;
    town = region.town;
    return true;
}
// Stricter than getTownID: a negative channel is refused too, and `id` then keeps its old value.
inline bool getChannelID(const Proto::RegionID& region, Proto::TownChannelID& id) {
    if (region.kind != Proto::RegionID::townChannel || region.channel < 0)
        return false;
    id = {region.town, static_cast<u16>(region.channel)};
    return true;
}

}
