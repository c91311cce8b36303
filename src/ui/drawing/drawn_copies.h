// For widgets that draw their children many times over. Where they stand on each other their counts
// multiply, and a frame would never end: as long as this lives, those inside get fewer.
#pragma once

#include <algorithm>
#include <cstdint>

class DrawnCopies {
public:
    // `most` counts together with the copies that the widgets around make. One is always granted.
    DrawnCopies(std::int64_t wanted, int most)
        : count(int(std::clamp<std::int64_t>(wanted, 0, std::max(most / all, 1)))),
          outside(all) {
        all *= std::max(count, 1);
    }
    DrawnCopies(const DrawnCopies&) = delete;
    ~DrawnCopies() { all = outside; }

    const int count;

private:
    static inline int all = 1;
    const int outside;
};
