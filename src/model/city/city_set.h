// The player's city: its buildings, where they stand, and what they gather.
#pragma once

#include "model/game_area.h"

struct BulidingLvupUpdated { // a production that raises the craft; no seconds left: it has ended
    int craft = 0, secondsLeft = 0, totalSeconds = 0;
};

class City_Set : public Kelm::Singleton<City_Set> {
public:
    void update(float) {}
    void forgetPlayer() {}

    // What the economy tells. Without the view of the city there is nothing to show.
    void updateFund(const std::vector<int>& /*funds*/, bool /*fromTimer*/) {}
    void updateCraftBuilding(const std::vector<int>& /*crafts*/) {}
    void coolDownUpdate(int /*cooldownGroup*/) {}
    void produceLineUpdated(const std::vector<BulidingLvupUpdated>& /*productions*/) {}
    void produceLineProcessUpdated(const std::vector<int>& /*crafts*/) {}
    void updateProduceLineCallout() {}
    void createNewBuilding(int /*craft*/) {}
};
