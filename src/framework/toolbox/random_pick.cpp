#include "framework/toolbox/random_pick.h"

#include "framework/log/log.h"

#include <cstdlib>
#include <limits>
#include <numeric>

int Wrap::randomTestByModeType(int mode, std::span<const u32> weights, u32& remainder) {
    u64 total = 10'000'000;
    if (mode == PICK_BY_WEIGHT) {
        constexpr u32 limit = std::numeric_limits<u32>::max();
        total = std::accumulate(weights.begin(), weights.end(), u64{0});
        if (total >= limit) {
            Kelm::Log::logerror_f("randomTestByWeight: full weight[%lu] over [%u]", static_cast<unsigned long>(total),
                                  limit);
            total = static_cast<u32>(total);
        }
        if (total == 0)
            return -1;
    }

    u64 random = 0; // of base-100 digits, two more than the total has
    for (u64 rest = total * 10'000; rest > 1;) {
        rest /= 100;
        random = (lrand48() % 100 + random * 100) % total;
    }

    remainder = static_cast<u32>(random);
    for (std::size_t i = 0; i < weights.size(); ++i) {
        if (remainder < weights[i])
            return static_cast<int>(i);
        remainder -= weights[i];
    }
    return -1;
}

int Wrap::randomTestByModeType(int mode, std::span<const u32> weights) {
    u32 remainder;
    return randomTestByModeType(mode, weights, remainder);
}
