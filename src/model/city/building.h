// One building of the city that is shown, and what floats above it. Scripts can remove any node, so
// each may be gone; a new node comes with every level.
#pragma once

#include "engine/scene/node.h"
#include "model/city/city_grid.h"

#include <memory>

namespace Config {
struct buildingInfo;
}
class ZelCanDragLayer;
class ZelLabelTTF;
enum class BuildingWorkingState;

struct BuildingInfo {
    int craft = 0;
    std::shared_ptr<const Config::buildingInfo> info;
    int level = 0; // of the craft; one of level 0 is not finished, and looks like level 1
    engine::Weak<ZelCanDragLayer> node;

    // Where the node stands. Its cell in the grid follows when the player lets go of it there.
    Cell dragged{-1, -1};

    bool hasProgress = false; // its construction or level-up runs
    std::vector<int> gatherFunds;
    std::optional<float> quietSeconds; // after a refused gathering: until its callout may come back

    void setNode(ZelCanDragLayer& fresh); // without its bar and its fund callout
    int footprint() const;
    bool hasType(int type) const;

    void standOn(Cell cell, bool isFree);
    void setWorkingState(BuildingWorkingState state) const;

    void showProgress(int secondsLeft, int totalSeconds);
    void endProgress();

    // The picture that asks for a tap. Without gather funds it takes the one that its level produces.
    void updateFundCallout();
    engine::Node* shownFundCallout() const; // null: none, or hidden
    void showGathered(int fund, engine::Vec2 at) const;

    void showCountdown(int secondsLeft, bool visible); // only a countdown building has one

private:
    void addCountdown();

    engine::Weak<engine::Node> progressBar, fundCallout, countdownCallout;
    engine::Weak<ZelLabelTTF> countdownLabel;
    std::string fundPicture;  // of the callout
    int countdownSeconds = 0; // on the label
};
