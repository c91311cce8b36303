// The player's city: its buildings, where they stand, and what they gather. It is shown from init() to
// clearAll(); at any other time there are no buildings, and only the saved positions are kept.
//
// One building at most is selected, and can then be dragged. A new one that is being placed counts as
// selected until the player confirms or cancels it.
#pragma once

#include "model/city/building.h"
#include "model/game_area.h"
#include "model/script_records.h"

struct FundRoom;
class ZelCityView;
enum class LvupState;

struct BulidingLvupUpdated { // a production that raises the craft; no seconds left: it has ended
    int craft = 0, secondsLeft = 0, totalSeconds = 0;
};

class City_Set : public GameArea<City_Set> {
public:
    static constexpr int none = -1;

    City_Set();

    void init(const std::string& viewName); // of a city view that has just been made
    void clearAll();
    void update(float dt);
    void forgetPlayer(); // the view stays, without buildings
    // The positions that the server keeps: buildings that are shown go there. A broken blob is ignored.
    void updateAllCraftPos(const Kelm::TinyBinary& blob);
    void handOverMoves(); // at once, also that of the selected building

    // What the economy tells.
    void updateCraftBuilding(const std::vector<int>& crafts);
    void produceLineUpdated(const std::vector<BulidingLvupUpdated>& productions);
    void produceLineProcessUpdated(const std::vector<int>& crafts);
    void constructionRefused(int craft);       // by the server
    std::vector<int> getConstructions() const; // of new buildings, also those that the server has yet to confirm
    void updateWorkingStates();
    void updateFund(const std::vector<int>& funds, bool fromTimer);
    void updateCallouts(); // what bounds the funds or lets them grow has changed

    // The view. Names are those of widgets, and empty without one.
    std::string getCityNodeName() const;
    std::string getBuildingNodeName(int craft) const;
    std::optional<engine::Vec2> getBuildingCenter(int craft) const; // in the container of the view
    void notifyCityTouch(bool moved);
    float getCityScale() const;                            // its zoom; 0 without a view
    std::optional<Cell> getCenterPos(int footprint) const; // of a building whose corner is in the middle of the view
    static Cell getInside(engine::Vec2 point) { return cellOfCorner(point, 0); } // that holds this point of the ground

    // Selecting.
    void selectBuildingByCraftID(int craft, bool force); // again: deselects it
    void setUnSelect();
    int getLastChangedBuilding() const { return lastChanged; } // whose selection, look or funds
    int getCurBuildingLevel() const;

    // Building and raising.
    void createNewBuilding(int craft);
    void levelUpCurBuilding();
    LvupState getBuildingLvupState(int craft) const;
    LvupState getCurBuildingLvupState() const;
    struct Shortage {
        int fund = 0, amount = 0, rule = 0;
    };
    const Shortage& getShortage() const { return shortage; } // of the last that was refused for funds

    // Gathering.
    void gatherCraftFund(int craft); // a tap: with nothing to gather it selects
    void veskGatherCraftFund(int craft);
    bool gatherFundByList(const std::vector<int>& funds); // false: all their targets are full
    void resetBuildingGatherFund(int craft, const std::vector<int>& funds);
    const std::vector<ResourceData>& getGathered() const { return gathered; } // by the last gathering

    void processCityCustomEvent(int id, std::vector<Kelm::TinyBinary> list, const VeskMessageParams& params);
    const std::vector<Kelm::TinyBinary>& getCustomEventParams() const { return customEventList; }

private:
    struct Touches; // listens to the buildings

    // A building may be gone after anything that reaches the scripts: look it up again.
    BuildingInfo* getBuildinfo(int craft);
    const BuildingInfo* getBuildinfo(int craft) const;
    BuildingInfo* makeNode(int craft, int level);
    void showBuilding(int craft);
    void removeBuilding(int craft);
    void settle(BuildingInfo& building);
    void settleSelected(BuildingInfo& building); // which stays selected
    void restoreLayout();
    static void setProduction(BuildingInfo& building, const std::optional<BulidingLvupUpdated>& running);
    void productionUpdated(const BulidingLvupUpdated& production);
    void notifyNodeMove(int craft, engine::Vec2 corner);
    void onBuildingApparenceUpdated(int craft);
    bool hasFundsFor(int rule);
    void createCurCreateingBuilding(); // builds the one that is being placed
    void cancelCurCreateBuilding();
    void setBuildingScreenCenter(int craft);
    void needUpdatePosData();
    void saveCraftPos();

    enum class BoundOf { source, target };
    void requestGathering(const std::vector<FundRoom>& rooms, BoundOf bound);
    void refuseGathering(BuildingInfo& building);
    void updateBuildingStateTimers(float dt);
    void updateProduceLineCallout();
    void updateDepots();
    void updateTimes();

    struct State {
        engine::Weak<ZelCityView> view;
        engine::Weak<engine::Node> ground; // on which the buildings stand
        std::map<int, BuildingInfo> buildings;
        int selected = none, creating = none;
        bool deselecting = false; // the scripts are hearing of it
        bool cancelCreating = false;
        bool touched = false; // a building has taken a tap in this frame
        std::optional<float> secondsToSave;
    } state;
    CityGrid grid;
    int lastChanged = none;
    Shortage shortage;
    std::vector<ResourceData> gathered;
    std::vector<Kelm::TinyBinary> customEventList;
};
