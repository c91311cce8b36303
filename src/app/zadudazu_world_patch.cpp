#include "anim/armature/armature_data.h"
#include "app/zadudazu_world.h"
#include "engine/actions/actions.h"
#include "engine/text/fonts.h"
#include "host/host.h"
#include "launch/launch_managers.h"
#include "launch/shown_progress.h"
#include "model/areas.h"
#include "model/session/login_set.h"
#include "model/social/social_set.h"
#include "net/net_message.h"
#include "script/spaces/lua_controller.h"
#include "tables/reading/reader_manager.h"
#include "tables/texts.h"
#include "ui/drawing/zel_render_sprite.h"
#include "ui/manager/ui_manager.h"
#include "ui/widgets/zel_label_ttf.h"

using engine::Ref;

namespace {

constexpr u32 quietPackageHold = 1 << 2; // bit of the blocking mask
constexpr int idle = 2;                  // a phase that only the scripts know

// Follows a manager that goes on by itself until it has nothing left to do.
template<class Msg, class Manager, class Progress>
void watchManager(Manager& manager, Progress& shown, HoldWatch& holds, u32& lastSerial, const FollowRules& rules) {
    const u32 serial = manager.getLastProgressSerial(); // first: whatever comes later is for the next frame
    if (serial == lastSerial)
        return;
    const bool isActive = manager.isProgressActiving();
    const u32 mask = manager.getCurrentBlockingMask();
    Progress now;
    manager.stroageCurrentProgess(now);
    if (now.phase != 0)
        followProgress<Msg>(manager, mask, now, shown, holds, rules);
    if (isActive)
        return;
    lastSerial = serial;
    if (shown.phase != 0) {
        shown.phase = idle;
        tellScripts(Msg(idle));
    }
    shown = {};
}

HoldWatch packageHolds, downloadHolds;
u32 lastPackageSerial = 0, lastDownloadSerial = 0;

// The login screen comes without a loading screen. Such a screen keeps fonts and armatures, which take long to read.
void forgetOldResources() {
    UIManager::forgetResources();
    engine::Fonts::get().clear();
    KxConnectionData::sharedConnectionData().removeAll();
}

}

void ZadudazuWorld::watchDataPackageStatus() {
    watchManager<EvDataPackageProgressOnPhaseMsg>(launchManagers().packages, shownProgress.dataPackage, packageHolds,
                                                  lastPackageSerial,
                                                  {"Data Package Lock Over %ds In Phase[%d]", quietPackageHold});
}

void ZadudazuWorld::watchDownloadStatus() {
    watchManager<EvDownloadStorageProgressOnPhaseMsg>(launchManagers().downloads, shownProgress.download, downloadHolds,
                                                      lastDownloadSerial, {"Download Lock Over %ds In Phase[%d]"});
}

// Patch runs

void ZadudazuWorld::showPatchStatus() {
    patchWatch.announceVersion();
    const bool isPatching = launchManagers().patches.isPatching(); // first: after the end the rest is final
    if (isPatching)
        showNetwork();
    showStatus(patchWatch.follow());
    if (!isPatching && patchWatch.mayApply())
        finishPatch();
}

// It stays a moment longer than the run.
void ZadudazuWorld::showNetwork() {
    const std::string network = Host::get().parseNetworkStatus();
    if (network.empty())
        return removeTagged(networkTag);
    const std::string text = ClientShowInfoReader::getInstance().getClientShowStr("network_show", {network});
    Node* picture = tagged(networkTag);
    const auto* present = picture ? dynamic_cast<const ZelLabelTTF*>(picture->children().front().get()) : nullptr;
    if (!present || present->getString() != text) {
        removeTagged(networkTag);
        const Ref<ZelLabelTTF> label = makeLabel(text, 24, {0, 160, 0});
        label->setAnchor({0, 0});
        const Ref<ZelRenderSprite> made = ZelRenderSprite::create();
        made->setPosition(size() * Vec2(0.02f, 0.03f));
        made->add(label);
        add(made, textOrder, networkTag);
        picture = made.get();
    }
    picture->stopActions();
    picture->setOpacity(255);
    picture->run(engine::sequence({engine::delay(2), engine::fadeOut(0.5f), engine::removeSelf()}));
}

// A run that changed the resources is followed by one more, and only when nothing is left to change the
// game goes on.
void ZadudazuWorld::finishPatch() {
    PatchAsynManager& patches = launchManagers().patches;
    const bool isChanged = patches.isPatchChanged(); // applying it ends that
    patchWatch.takeRun();
    if (patches.isSystemReleaseChanged()) {
        removeTagged(statusTag);
        Login_Set::getInstance().serviceOffline(Login_Set::SYSTEM_RELEASE_CHANGED);
        return patchWatch.forgetRun();
    }

    patches.applyPatch();
    if (const int error = patches.getLastError()) { // of the run or of this
        PatchAsynManager::ProgressDetail progress;
        patches.stroageCurrentProgess(progress);
        patchWatch.tellFailure(progress.report);
        if (PatchWatch::isTextShown())
            showFailure(gengeratePatchReportString(progress.report, error, progress.extra));
        return patchWatch.forgetRun();
    }
    if (isChanged) {
        patchWatch.expectNextRun();
        reloadLoginConfig();
        if (NetMessage::getInstance().tryPrepareForConnect(0, true))
            return;
        patchWatch.forgetRun();
        return setTouchExit();
    }

    patchWatch.tellApplied();
    patchWatch.forgetRun();
    if (patches.isUsingLoginServerList() && patches.getLoginServerList().empty())
        return showFailure("patch_faileserverlist");
    removeTagged(statusTag);
    startGame();
}

void ZadudazuWorld::startGame() {
    resetAssembleCodes();
    Login_Set& login = Login_Set::getInstance();
    if (patchWatch.takeResourcesChanged()) {
        forgetOldResources();
        login.clearLoginServerKey();
        Social_Set::getInstance().onChangingLoginServer();
    }
    if (patchWatch.takeReloadNeeded()) {
        ReaderManager::reload();
        placeLayers(); // the scripts build on them
        CLuaController::getGlobalControler().reloadAllSpaces();
    }
    initGameAreas();
    login.connectOrReturnLogin();
}
