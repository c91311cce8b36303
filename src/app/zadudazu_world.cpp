/*
 * Creates the world layer and runs its frames. tick() goes through the states in a fixed order,
 * and each ends the frame for those after it: touch exit, exit countdown, installation. Only then
 * do the service, the watchers and the patch runs get their turn, and the game areas last, once
 * doCommonLaunch() has cleared launchPending. Static entry points reach the newest world through
 * g_World and must cope with there being none.
 */
#include "app/zadudazu_world.h"

#include "engine/base/screen.h"
#include "framework/log/frame_log.h"
#include "framework/service/service.h"
#include "host/host.h"
#include "launch/launch_managers.h"
#include "launch/shown_progress.h"
#include "model/areas.h"
#include "tables/presentation.h"
#include "ui/input/zel_touch_manager.h"
#include "ui/manager/ui_manager.h"
#include "ui/tasks/delay_task_group_manage.h"
#include "ui/time_checker.h"
#include "ui/widgets/zel_drag_layer.h"

#include <utility>

using engine::make;
using engine::Node;
using engine::Ref;
using engine::Screen;

namespace {

constexpr int touchPriority = -1000;

engine::Weak<ZadudazuWorld> g_World;
float globalScaleRatio = 1;
int framesSinceResume = 0;

}

// Life cycle

Ref<Node> ZadudazuWorld::scene() {
    const Ref<ZadudazuWorld> world = make<ZadudazuWorld>();
    g_World = world.get();
    if (!world->init())
        return {};
    const Ref<Node> scene = make<Node>();
    scene->add(world);
    return scene;
}

ZadudazuWorld* ZadudazuWorld::getBase() { return g_World.get(); }

bool ZadudazuWorld::prepareSystem(const std::string& resourceRoot) {
    return launchManagers().installer.initialSystemStorage(resourceRoot);
}

bool ZadudazuWorld::init() {
    rescale();
    ZelTouchManager::sharedTouchManager().enableDelegate(true, touchPriority);
    setTicking(true);
    // A rebuilt interface needs no installation and no launch screen: its layers are placed at
    // once.
    if (UIManager::getInstance().rebuilding)
        return doCommonLaunch();

    LaunchInitialManager& installer = launchManagers().installer;
    if (!installer.isPreparedForInitial() || !installer.startAsynInitial())
        return false;
    if (installer.isNeedInitial())
        showClientText("install_prompt", {0, 50}, promptTag);
    return true;
}

// The end of a world ends the rebuilding too, so unless the flag is set again, the next scene goes
// through the installer.
ZadudazuWorld::~ZadudazuWorld() { UIManager::getInstance().rebuilding = false; }

// The whole design is in sight, however the window is shaped.
void ZadudazuWorld::rescale() {
    setScale(Vec2(UIManager::computeDemisionExceptScale() / Screen::get().viewScale() * globalScaleRatio));
}

void ZadudazuWorld::setGlobalScaleRatio(float ratio) {
    globalScaleRatio = ratio;
    if (ZadudazuWorld* world = getBase())
        world->rescale();
}

void ZadudazuWorld::onApplicationBackgroundEvent(bool background) {
    // Only the return to the foreground tries the patch check again; resumeRetry() is called in
    // both directions.
    if (ZadudazuWorld* world = background ? nullptr : getBase())
        world->tryRepatchFromTouchExit();
    launchManagers().patches.resumeRetry(3);
}

// Layers of the interface

bool ZadudazuWorld::doCommonLaunch() {
    // Works once for each world; a second call changes nothing and returns false.
    if (!std::exchange(launchPending, false))
        return false;
    placeLayers();
    return true;
}

void ZadudazuWorld::placeLayers() {
    for (const auto& row : DefaultLayerInfoReader::getInstance()) {
        // A name seen for the first time gets a null entry here, which is filled below. Layers
        // whose row has gone from the table stay.
        Ref<Node>& root = roots[row->name];
        if (!root) {
            root = row->kind == 1 ? Ref<Node>(ZelDragLayer::create()) : Ref<Node>(make<engine::Layer>());
            add(root);
        }
        root->setZ(int(row->order));
    }
}

Node* ZadudazuWorld::getRoot(const std::string& name) const {
    const auto found = roots.find(name);
    return found == roots.end() ? nullptr : found->second.get();
}

std::vector<Ref<Node>> ZadudazuWorld::getRoots() const {
    std::vector<Ref<Node>> all;
    for (const auto& [name, root] : roots)
        all.push_back(root);
    return all;
}

// Main loop

void ZadudazuWorld::tick(float dt) {
    // The first return counts 1 to 5 and clears the flag in the sixth frame. From then on the
    // counter starts at 10, so the next frame already clears it. The counter outlives the scene.
    if (justResumed && ++framesSinceResume > 5) {
        justResumed = false;
        framesSinceResume = 10; // after a later return one frame will do
    }
    logFrame = ++frameSerial;
    if (touchExitShown)
        return;
    if (exitCountdown >= 0) {
        // showExitingAndQuit() sets 2: the next frame makes it 1, the one after makes it 0 and
        // leaves, which gives the farewell text a frame to be drawn.
        if (--exitCountdown <= 0)
            Host::get().platformExitGame();
        return;
    }
    if (!launchManagers().installer.isInitialed())
        return showInitialStatus();

    Kelm::Service::getInstance().runOnce();
    worldTime += dt;
    watchDataPackageStatus();
    watchDownloadStatus();
    if (launchManagers().patches.hasRun())
        showPatchStatus();
    if (!launchPending)
        updateGame(dt);
}

void ZadudazuWorld::updateGame(float dt) {
    const TimeChecker check("ZadudazuWorldUpdate", __FILE_NAME__, __LINE__, 100);
    DelayTaskGroupManage::getInstance().update(worldTime);
    updateGameAreas(dt);
}

void ZadudazuWorld::render(engine::Canvas& canvas) {
    const TimeChecker check("ZadudazuWorldVisit", __FILE_NAME__, __LINE__, 100);
    Layer::render(canvas);
}
