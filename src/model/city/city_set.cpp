// Buildings, their places and the selection. Funds and callouts are in city_set_funds.cpp.
#include "model/city/city_set.h"

#include "framework/log/log.h"
#include "framework/numbers.h"
#include "model/city/building_rules.h"
#include "model/economy/produce_set.h"
#include "model/economy/property_set.h"
#include "model/guide/novice_set.h"
#include "model/session/client_customs_set.h"
#include "model/session/login_set.h"
#include "script/triggers/events.h"
#include "tables/economy.h"
#include "tables/models.h"
#include "tables/production.h"
#include "ui/drawing/ui_pictures.h"
#include "ui/figures/zel_can_drag_layer.h"
#include "ui/manager/ui_manager.h"
#include "ui/views/zel_city_view.h"
#include "ui/widgets/zel_label_ttf.h"

using engine::Node;
using engine::Ref;
using engine::Vec2;

namespace {

constexpr const char* g_CityFatherGroundName = "_city_father_ground";
constexpr Cell nowhere{-1, -1}; // for buildings that a full grid has no room for

const Property_Set& player() { return Property_Set::getInstance(); }

std::string nameOf(const Node* node) {
    const UINodeInfo* info = UINodeInfo::of(node);
    return info ? info->name : "";
}

}

struct City_Set::Touches final : ZelCanDragLayer::Listener {
    static City_Set& city() { return getInstance(); }

    void notifyNodeMove(int craft, Vec2 corner) override { city().notifyNodeMove(craft, corner); }
    void selectBuilding(int craft) override {
        if (city().state.creating == none && !city().state.touched)
            city().gatherCraftFund(craft);
    }
    void onBuildingApparenceUpdated(int craft) override { city().onBuildingApparenceUpdated(craft); }
    void confirmPressed() override { city().createCurCreateingBuilding(); }
    void cancelPressed() override {
        if (!Novice_Set::getInstance().noviceCreateBuilding())
            city().cancelCurCreateBuilding();
    }
};

// Life

City_Set::City_Set() = default; // here the classes of its nodes are known

void City_Set::init(const std::string& viewName) {
    clearAll();
    state.view = dynamic_cast<ZelCityView*>(UIManager::getInstance().getNode(viewName));
    if (!state.view.get() || !CreateTempTexture2D("tile00"))
        return;

    Ref<Node> ground = CreateTempSprite("alpha", IfMissing::fine);
    if (!ground)
        ground = engine::make<Node>();
    ground->setZ(20);
    ground->setPosition({PixelToPoint(1890), PixelToPoint(470)});
    if (!UIManager::getInstance().createNewUINode(ground, g_CityFatherGroundName, viewName, UINodeType::cityGround))
        return;
    state.ground = ground.get();
    std::vector<int> crafts = player().getAllCraftBuilding();
    std::ranges::copy(Produce_Set::getInstance().getRaisedCrafts(), std::back_inserter(crafts));
    updateCraftBuilding(crafts);
}

void City_Set::clearAll() {
    handOverMoves(); // the player may have moved a building just before leaving
    state = {};
    grid.clear();
    gathered.clear();
}

void City_Set::forgetPlayer() {
    while (!state.buildings.empty())
        removeBuilding(state.buildings.begin()->first);
    state = {.view = state.view, .ground = state.ground};
    grid = {};
    gathered.clear();
    lastChanged = none;
    shortage = {};
    customEventList.clear();
}

void City_Set::update(float dt) {
    state.touched = false;
    updateBuildingStateTimers(dt);
    if (state.secondsToSave && (*state.secondsToSave -= dt) <= 0)
        saveCraftPos();
    if (const BuildingInfo* placed = getBuildinfo(state.creating);
        placed && (state.cancelCreating || !placed->node.get()))
        removeBuilding(state.creating);
    updateTimes();
}

// Saved positions

void City_Set::updateAllCraftPos(const Kelm::TinyBinary& blob) {
    try {
        if (blob.getSize() != 0)
            grid.load(blob);
    } catch (const Kelm::OutOfBoundException& error) {
        Kelm::Log::logerror_f("The saved positions of the buildings are ignored: %s", error.what());
    }
    restoreLayout();
}

// Buildings without a saved position make room for the others.
void City_Set::restoreLayout() {
    grid.clear();
    for (auto& [craft, building] : state.buildings) {
        const auto cell = craft == state.creating ? std::nullopt : grid.savedCellOf(craft);
        if (!cell || !grid.getIsCanPutDown(craft, building.footprint(), *cell))
            continue;
        grid.place(craft, *cell, building.footprint());
        building.dragged = *cell;
    }
    for (auto& [craft, building] : state.buildings)
        if (craft != state.creating)
            settle(building);
}

void City_Set::needUpdatePosData() {
    if (!state.secondsToSave)
        state.secondsToSave = 2;
}

void City_Set::saveCraftPos() try {
    state.secondsToSave.reset();
    if (ClientCustoms_Set::getInstance().CA_UpdateClientCustomData_Req(ClientCustoms_Set::cityKey, grid.layout()))
        grid.setSaved();
} catch (const Kelm::OutOfBoundException& error) {
    Kelm::Log::logerror_f("The positions of the buildings are not saved: %s", error.what());
}

void City_Set::handOverMoves() {
    if (BuildingInfo* selected = getBuildinfo(state.selected); selected && state.creating == none)
        settleSelected(*selected);
    if (state.secondsToSave)
        saveCraftPos();
}

// Buildings

BuildingInfo* City_Set::getBuildinfo(int craft) {
    return const_cast<BuildingInfo*>(std::as_const(*this).getBuildinfo(craft));
}

const BuildingInfo* City_Set::getBuildinfo(int craft) const {
    const auto found = state.buildings.find(craft);
    return found == state.buildings.end() ? nullptr : &found->second;
}

// The craft's building gets a new node for that level. Null, and no change, when the tables lack something.
BuildingInfo* City_Set::makeNode(int craft, int level) {
    const auto info = buildingOfCraft(craft);
    if (!state.ground.get() || !info || info->levels.empty() || info->footprintSize >= CityGrid::size)
        return nullptr;
    const Config::bulidingLvInfo& row = info->levels[std::size_t(std::clamp(level, 1, int(info->levels.size())) - 1)];
    const auto model = RoleModelCacheManager::sharedManager().getRoleModelConfig(int(row.modelId));
    if (model->id == 0)
        return nullptr;

    static Touches listener;
    const auto node = engine::make<ZelCanDragLayer>(listener, craft, *model,
                                                    ZelCanDragLayer::Look{.size = sizeOfFootprint(info->footprintSize),
                                                                          .footprint = info->footprintSize,
                                                                          .basePicture = row.viewNameA,
                                                                          .buildingPicture = row.viewNameB,
                                                                          .name = getCraftName(craft),
                                                                          .level = level});
    if (!UIManager::getInstance().createNewUINode(node, "_building_" + std::to_string(craft), g_CityFatherGroundName,
                                                  UINodeType::cityBuilding))
        return nullptr;

    BuildingInfo& building = state.buildings[craft];
    building.craft = craft;
    building.info = info;
    building.level = level;
    building.node = node.get();
    return &building;
}

void City_Set::removeBuilding(int craft) {
    const auto removed = state.buildings.extract(craft);
    if (!removed)
        return;
    if (grid.cellOf(craft))
        grid.remove(craft);
    if (state.creating == craft)
        state.creating = none;
    if (state.selected == craft)
        state.selected = none;
    UIManager::getInstance().delNode(removed.mapped().node.get(), true);
}

// It stays where it was dragged to, or goes back to its cell. One without a cell looks for one.
void City_Set::settle(BuildingInfo& building) {
    const int craft = building.craft, footprint = building.footprint();
    std::optional<Cell> cell = building.dragged;
    if (!grid.getIsCanPutDown(craft, footprint, *cell))
        cell = grid.cellOf(craft) ? grid.cellOf(craft) : grid.getEmptyPos(craft, footprint);
    building.standOn(cell.value_or(nowhere), true);
    if (!cell)
        return;
    grid.place(craft, *cell, footprint);
    if (cell != grid.savedCellOf(craft))
        needUpdatePosData();
}

void City_Set::settleSelected(BuildingInfo& building) {
    settle(building);
    if (building.node.get())
        building.node.get()->setSelected(true); // without the grid of the drag
}

void City_Set::showBuilding(int craft) {
    const int level = player().getCraftLv(craft);
    const auto production = Produce_Set::getInstance().getCraftIsLvUping(craft);
    BuildingInfo* building = getBuildinfo(craft);
    const bool isNew = !building;
    if (isNew && level < (production ? 0 : 1))
        return;
    if (!isNew && building->level == level && building->node.get()) {
        if (craft == state.selected && craft != state.creating)
            settleSelected(*building);
        return;
    }

    if (!isNew)
        building->level = level; // also when it has to keep its old look
    building = makeNode(craft, level);
    if (!building)
        return;
    if (craft == state.creating) // the server has built it meanwhile
        state.creating = none;
    settle(*building);
    building->node.get()->setSelected(craft == state.selected);
    building->updateFundCallout();
    setProduction(*building, production);
    if (!isNew)
        onBuildingApparenceUpdated(craft);
}

void City_Set::updateCraftBuilding(const std::vector<int>& crafts) {
    if (!state.view.get())
        return;
    for (const int craft : crafts) {
        Novice_Set::getInstance().NotifyCraftBuildingupdate(craft);
        showBuilding(craft);
    }
    updateCallouts();
}

void City_Set::onBuildingApparenceUpdated(int craft) {
    lastChanged = craft;
    tellScripts(EvBuildingStatusUpdateMsg());
}

// Productions

void City_Set::setProduction(BuildingInfo& building, const std::optional<BulidingLvupUpdated>& running) {
    building.production.reset();
    if (running)
        building.production = {saturatedSum(Login_Set::getInstance().getCurTime(), running->secondsLeft),
                               running->totalSeconds};
}

void City_Set::productionUpdated(const BulidingLvupUpdated& production) {
    const int craft = production.craft;
    BuildingInfo* building = getBuildinfo(craft);
    if (!building)
        return updateCraftBuilding({craft});

    if (production.secondsLeft > 0) {
        setProduction(*building, production);
        if (craft == state.selected)
            tellScripts(EvSelectedBuildingBeginLvupMsg());
        return;
    }
    // Its time is up but the server has yet to end it, or another line goes on raising the craft.
    if (const auto running = Produce_Set::getInstance().getCraftIsLvUping(craft))
        return setProduction(*building, running);
    if (!std::exchange(building->production, {}))
        return;

    if (player().getCraftLv(craft) <= 0) {
        removeBuilding(craft);
        tellScripts(EvCancelCreateBuildingMsg());
    } else if (craft == state.selected) {
        tellScripts(EvSelectedBuildingLvupEndMsg());
        if (craft == state.selected)
            setUnSelect();
    }
}

void City_Set::produceLineUpdated(const std::vector<BulidingLvupUpdated>& productions) {
    for (const BulidingLvupUpdated& production : productions)
        productionUpdated(production);
}

void City_Set::produceLineProcessUpdated(const std::vector<int>& crafts) {
    for (const int craft : crafts)
        if (craft == state.selected && craft != none)
            tellScripts(EvSelectedBuildingProduceRuleUpdateMsg());
}

// The view

std::string City_Set::getCityNodeName() const { return nameOf(state.view.get()); }

std::string City_Set::getBuildingNodeName(int craft) const {
    const BuildingInfo* building = getBuildinfo(craft);
    return building ? nameOf(building->node.get()) : "";
}

std::optional<Vec2> City_Set::getBuildingCenter(int craft) const {
    const BuildingInfo* building = getBuildinfo(craft);
    const Node* node = building ? building->node.get() : nullptr;
    if (!node || !node->parent() || !state.view.get())
        return {};
    return state.view.get()->getContainer().toLocal(node->parent()->toWorld(node->position() + node->size() / 2.0f));
}

float City_Set::getCityScale() const { return state.view.get() ? state.view.get()->getZoomScale() : 0; }

std::optional<Cell> City_Set::getCenterPos(int footprint) const {
    const ZelCityView* view = state.view.get();
    if (!view || !state.ground.get())
        return {};
    return cellOfCorner(state.ground.get()->toLocal(view->toWorld(view->size() / 2.0f)), footprint);
}

void City_Set::setBuildingScreenCenter(int craft) {
    if (const auto center = getBuildingCenter(craft))
        state.view.get()->centerContainerOnPos(*center);
}

void City_Set::notifyCityTouch(bool moved) {
    if (!moved && !state.touched)
        setUnSelect();
}

void City_Set::notifyNodeMove(int craft, Vec2 corner) {
    BuildingInfo* building = getBuildinfo(craft);
    if (!building || !building->node.get())
        return;
    const Cell cell = cellOfCorner(corner, building->footprint());
    const bool moved = cell != building->dragged, isFree = grid.getIsCanPutDown(craft, building->footprint(), cell);
    building->standOn(cell, isFree);
    building->node.get()->setBuildingCanBuild(isFree);
    if (moved)
        tellScripts(EvMovesBuildingsMsg());
}

// Selecting

void City_Set::selectBuildingByCraftID(int craft, bool force) {
    if (!getBuildinfo(craft) || (!force && (state.creating != none || state.touched)))
        return;
    const bool again = craft == state.selected;
    setUnSelect();
    const BuildingInfo* building = getBuildinfo(craft);
    if (again || state.selected != none || !building || !building->node.get())
        return;
    state.selected = lastChanged = craft;
    building->node.get()->setSelected(true);
    tellScripts(EvSelectBuildingsMsg(true));
}

// The scripts that hear of it still see the building as the selected one. Where they select or deselect
// in their turn, that ends this deselection.
void City_Set::setUnSelect() {
    BuildingInfo* building = getBuildinfo(state.selected);
    if (!building || state.creating != none)
        return;
    if (!std::exchange(state.deselecting, true)) {
        lastChanged = building->craft;
        settle(*building);
        if (building->node.get())
            building->node.get()->setSelected(false);
        tellScripts(EvSelectBuildingsMsg(false));
    }
    if (std::exchange(state.deselecting, false))
        state.selected = none;
}

int City_Set::getCurBuildingLevel() const {
    const BuildingInfo* building = getBuildinfo(state.selected);
    return building ? building->level : 0;
}

// Building and raising

void City_Set::createNewBuilding(int craft) {
    removeBuilding(state.creating);
    setUnSelect();
    if (state.selected != none || getBuildinfo(craft) || !state.view.get())
        return;
    BuildingInfo* building = makeNode(craft, 0);
    if (!building)
        return;
    state.selected = state.creating = craft;
    state.cancelCreating = false;

    const int footprint = building->footprint();
    const Cell cell = grid.getEmptyPosCanBuild(craft, footprint, getCenterPos(footprint).value_or(nowhere));
    const bool isFree = grid.getIsCanPutDown(craft, footprint, cell);
    building->standOn(cell, isFree);

    ZelCanDragLayer& node = *building->node.get();
    node.setBuildingCanBuild(isFree);
    node.showDir(true);
    if (Novice_Set::getInstance().noviceCreateBuilding())
        node.pointAtConfirmButton();
    setBuildingScreenCenter(craft);
    tellScripts(EvMovesBuildingsMsg());
    onBuildingApparenceUpdated(craft);
}

// In the next frame: the button that asks for it belongs to the building.
void City_Set::cancelCurCreateBuilding() { state.cancelCreating = true; }

// That takes the craft beyond its level.
static std::optional<int> ruleFor(int craft, int level) {
    const auto info = craft > 0 ? ProduceRuleInfoReader::getInstance().getCraftProduceRule(craft, level) : nullptr;
    return info ? std::optional(int(info->produceRuleId)) : std::nullopt;
}

// If not, the scripts hear of it.
bool City_Set::hasFundsFor(int rule) {
    DemandNotSatisfactionReason reason;
    if (getProduceConsumeIsSatisfaction(rule, &reason))
        return true;
    shortage = {reason.id, saturate(i64(reason.needed) - player().getRoleFund(reason.id)), rule};
    tellScripts(EvFundNotEnoughMsg());
    return false;
}

void City_Set::createCurCreateingBuilding() {
    const int craft = state.creating;
    const std::optional<int> rule = ruleFor(craft, 0);
    if (!rule)
        return;
    const BuildingInfo& building = *getBuildinfo(craft);
    const Cell chosen = building.dragged;
    const bool isFree = grid.getIsCanPutDown(craft, building.footprint(), chosen);
    cancelCurCreateBuilding(); // first: scripts that hear of a refusal may place it anew
    if (!hasFundsFor(*rule))
        return;
    if (!Produce_Set::getInstance().createProduceProcess_Req(*rule)) {
        if (isFree) {
            grid.reserve(craft, chosen); // scripts may start it once a line is free
            needUpdatePosData();
        }
        return;
    }
    state.creating = none;     // so it stays
    if (!isFree)               // a script has confirmed it there
        removeBuilding(craft); // it gets a free cell when its construction is reported
    setUnSelect();
    setBuildingScreenCenter(craft);
}

void City_Set::levelUpCurBuilding() {
    if (state.creating != none)
        return createCurCreateingBuilding();
    const int craft = state.selected, level = getCurBuildingLevel();
    const std::optional<int> rule = ruleFor(craft, level);
    if (!rule || !hasFundsFor(*rule))
        return;
    Produce_Set::getInstance().createProduceProcess_Req(*rule);
    if (craft == state.selected)
        setUnSelect();
    if (level == 0)
        setBuildingScreenCenter(craft);
}

void City_Set::constructionRefused(int craft) {
    if (craft == state.creating || player().getCraftLv(craft) > 0 ||
        Produce_Set::getInstance().getCraftIsLvUping(craft))
        return;
    if (craft == state.selected)
        setUnSelect();
    removeBuilding(craft);
}

std::vector<int> City_Set::getConstructions() const {
    std::vector<int> crafts;
    for (const auto& [craft, building] : state.buildings)
        if (building.level == 0 && craft != state.creating)
            crafts.push_back(craft);
    return crafts;
}

LvupState City_Set::getBuildingLvupState(int craft) const {
    return getBuildinfo(craft) ? lvupStateOf(craft, player().getCraftLv(craft)) : LvupState::none;
}

LvupState City_Set::getCurBuildingLvupState() const {
    return state.selected > 0 ? lvupStateOf(state.selected, getCurBuildingLevel()) : LvupState::none;
}

void City_Set::processCityCustomEvent(int id, std::vector<Kelm::TinyBinary> list, const VeskMessageParams& params) {
    customEventList = std::move(list);
    tellScripts(EvCityCustomEventIdMsg(id), params);
}
