// Names one formation of a player, in tables, in messages and for the scripts.
#pragma once

#include "framework/types.h"

#include <array>
#include <compare>

namespace Proto {

struct CapsuleFormationKey {
    static constexpr std::array fieldNames{"typeID", "formationIndex"};
    u32 typeID{};
    u8 formationIndex{};
    auto operator<=>(const CapsuleFormationKey&) const = default;
};

}
