// One building of the city that is shown: the numbers behind its node. Scripts can remove any node, so it
// may be gone; a new one comes with every level.
#pragma once

#include "engine/scene/node.h"
#include "model/city/city_grid.h"

#include <memory>

namespace Config {
struct buildingInfo;
}
class ZelCanDragLayer;
enum class BuildingWorkingState;

struct BuildingInfo {
    int craft = 0;
    std::shared_ptr<const Config::buildingInfo> info;
    int level = 0; // of the craft; one of level 0 is not finished, and looks like level 1
    engine::Weak<ZelCanDragLayer> node;

    // Where the node stands. Its cell in the grid follows when the player lets go of it there.
    Cell dragged{-1, -1};

    struct Production {
        int end, totalSeconds; // the first on the server's clock
    };
    std::optional<Production> production; // that builds or raises it
    std::vector<int> gatherFunds;
    std::optional<float> quietSeconds; // after a refused gathering: until its callout may come back

    int footprint() const;
    bool hasType(int type) const;

    void standOn(Cell cell, bool isFree);
    void setWorkingState(BuildingWorkingState state) const;

    // The picture that asks for a tap. Without gather funds a finished one takes what its level produces.
    void updateFundCallout();
    void showGathered(int fund) const;

    // How long its production takes still and, above a countdown building, the countdown; none for 0 seconds.
    void showTimes(int now, int countdown) const;
};
