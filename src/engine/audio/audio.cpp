/*
 * Limits the volumes of Audio's implementations: 1.5 becomes 1, -2 becomes 0.
 */
#include "engine/audio/audio.h"

#include <algorithm>
#include <cmath>

namespace engine {

void Audio::setShare(float& volume, float share) {
    // Checked first, since std::clamp would let NaN through.
    if (std::isfinite(share))
        volume = std::clamp(share, 0.0f, 1.0f);
}

} // namespace engine
