// A random pick among weighted choices, from the generator lrand48() (seeded by srand48()).
#pragma once

#include "framework/types.h"

#include <span>

namespace Wrap {

enum PickMode {
    PICK_BY_WEIGHT = 0, // one of them, unless all weights are 0
    PICK_BY_CHANCE = 1, // weights are ten-millionths; perhaps none
};

// Answers the index, or -1 for none. The remainder is how far into its weight the pick fell.
int randomTestByModeType(int mode, std::span<const u32> weights, u32& remainder);
int randomTestByModeType(int mode, std::span<const u32> weights);

}
