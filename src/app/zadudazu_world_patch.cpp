#include "anim/armature/armature_data.h"
#include "app/zadudazu_world.h"
#include "engine/actions/actions.h"
#include "engine/files/files.h"
#include "engine/text/fonts.h"
#include "framework/log/log.h"
#include "host/host.h"
#include "launch/launch_managers.h"
#include "launch/login_config.h"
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

#include <tuple>

using engine::Ref;
using Kelm::Log;

namespace {

using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds;

constexpr u32 scriptHold = 1, everyHold = ~0u; // bits of the blocking masks
constexpr u32 endOfPatchHold = 1 << PATCH_FINISHED, quietPackageHold = 1 << 2;
constexpr milliseconds longHold{15'000};

// Phases that only the scripts know.
constexpr int progressChanged = 0, firstProgress = 1, idle = 2, applying = 6, resourcesChanged = 7;

template<class Msg> void tellScripts(int phase) {
    CLuaController::getGlobalControler().ActiveAllMessage(VESK_SPACETYPE::hints, Msg(phase));
}

auto visiblePart(const PatchAsynManager::ProgressDetail& progress) {
    return std::tie(progress.ratio, progress.code, progress.extra, progress.report);
}
auto visiblePart(const DataPackageManager::ProgressDetail& progress) {
    return std::tie(progress.ratio, progress.code, progress.extra, progress.report, progress.target);
}
auto visiblePart(const DownloadStorageManager::ProgressDetail& progress) {
    return std::tie(progress.ratio, progress.code, progress.extra, progress.report, progress.entry.fileName,
                    progress.entry.url);
}

// How long the scripts have been holding a manager.
struct HoldWatch {
    Clock::time_point start{}, warned{};

    void restart() { start = warned = Clock::now(); }
    void warnAfterLongHold(const char* format, u32 phase) {
        const auto now = Clock::now();
        if (!isTimeOutCheckerEnabled() || now - warned <= longHold)
            return;
        warned = now;
        const auto held = std::chrono::duration_cast<std::chrono::seconds>(now - start);
        char text[128];
        std::snprintf(text, sizeof text, format, int(held.count()), int(phase));
        Log::logwarning_f("%s", text);
    }
};

struct FollowRules {
    const char* warning; // with the seconds and the phase
    u32 silentMask = 0;  // holds that the scripts don't hear of
    bool tellsHolds = true;
};

// Brings the progress of a manager to the scripts, and lets its worker go on once they have heard of
// the phase at which it waits. Only the scripts themselves release their own hold.
template<class Msg, class Manager, class Progress> void
follow(Manager& manager, u32 mask, const Progress& now, Progress& shown, HoldWatch& holds, const FollowRules& rules) {
    const bool changed = visiblePart(now) != visiblePart(shown);
    const bool isFirst = shown.phase == 0;
    shown = now;
    if (isFirst) {
        holds.restart();
        tellScripts<Msg>(firstProgress);
    }

    const u32 released = mask & ~scriptHold;
    if (mask == 0 || released) {
        holds.restart();
        if (changed)
            tellScripts<Msg>(progressChanged);
    }
    if (released) {
        if (mask != rules.silentMask && rules.tellsHolds)
            tellScripts<Msg>(int(shown.phase));
        manager.modifyCurrentBlockingMask(released, false);
    }
    if (mask)
        holds.warnAfterLongHold(rules.warning, shown.phase);
}

// The same for a manager that goes on by itself until it has nothing left to do.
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
        follow<Msg>(manager, mask, now, shown, holds, rules);
    if (isActive)
        return;
    lastSerial = serial;
    if (shown.phase != 0) {
        shown.phase = idle;
        tellScripts<Msg>(idle);
    }
    shown = {};
}

HoldWatch packageHolds, downloadHolds, patchHolds;
u32 lastPackageSerial = 0, lastDownloadSerial = 0;
bool isFirstPatch = true;

void forgetShownPatch() { shownProgress.patch = {.phase = 0}; }

// Pictures, sounds and models go with the next loading screen. These would stay as long as the process.
void forgetOldResources() {
    engine::Files::get().forgetLookups();
    engine::Fonts::get().clear();
    KxConnectionData::sharedConnectionData().removeAll();
}

bool isPatchTextShown() {
    return !shownProgress.takeoverPatchProgress || launchManagers().patches.isForbidUITakeOver();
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
    PatchAsynManager& patches = launchManagers().patches;
    if (const std::string version = patches.getCurrentPatchVersion(); version != versionText) {
        Log::log_f(Kelm::OFF_LOG_LEVEL, "Patch Started From \"%s\" to \"%s\"", versionText.c_str(), version.c_str());
        versionText = version;
        CLuaController::getGlobalControler().ActiveAllMessage(VESK_SPACETYPE::login, EvPatchUpdateStartMsg());
    }

    const bool isPatching = patches.isPatching(); // first: after the end the rest is final
    const int error = patches.getLastError();
    const u32 mask = patches.getCurrentBlockingMask();
    PatchAsynManager::ProgressDetail progress;
    patches.stroageCurrentProgess(progress);
    if (isPatching)
        showNetwork();
    showStatus(followPatch(progress, mask, error));
    if (isPatching)
        return;

    const bool isChanged = patches.isPatchChanged();
    patchChangedPending |= isChanged;
    reloadPending |= isChanged || patches.isAssembliesChanged();
    if (patchChangedPending) {
        PatchAsynManager::ProgressDetail& shown = shownProgress.patch;
        if (shown.phase != resourcesChanged) {
            patches.modifyCurrentBlockingMask(everyHold, false);
            shown.phase = resourcesChanged;
            return tellScripts<EvPatchProgressOnPhaseMsg>(resourcesChanged);
        }
        if (patches.getCurrentBlockingMask())
            return; // the scripts still need the old resources
    }
    finishPatch(isChanged);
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

// A run that finds nothing new is over before anybody notices it.
std::string ZadudazuWorld::followPatch(const PatchAsynManager::ProgressDetail& progress, u32 mask, int error) {
    PatchAsynManager& patches = launchManagers().patches;
    const milliseconds quietTime(isFirstPatch ? 1000 : 3500);
    bool isQuiet = !error && shownProgress.patch.phase == 0;
    if (patchChangedPending || patches.isPatchChanged() || Clock::now() - patches.getLastStartTime() > quietTime)
        isQuiet = isFirstPatch = false;
    if (isQuiet || progress.phase == 0 || shownProgress.patch.phase == resourcesChanged)
        return "";

    const bool isForbidden = patches.isForbidUITakeOver();
    follow<EvPatchProgressOnPhaseMsg>(patches, mask, progress, shownProgress.patch, patchHolds,
                                      {"Patch Lock Over %ds In Phase[%d]", endOfPatchHold, !isForbidden});
    if (isForbidden)
        patches.modifyCurrentBlockingMask(scriptHold, false);
    return isPatchTextShown() ? gengerateProgressShowString(progress.code, progress.ratio, progress.extra) : "";
}

// The scripts have let go of a run that is over. A run that changed the resources is followed by one
// more, and only when nothing is left to change the game goes on.
void ZadudazuWorld::finishPatch(bool isChanged) {
    PatchAsynManager& patches = launchManagers().patches;
    lastPatchSerial = patches.getLastPatchSerial();
    versionText = patches.getRecordedPatchVersion();
    if (patches.isSystemReleaseChanged()) {
        removeTagged(statusTag);
        Login_Set::getInstance().serviceOffline(Login_Set::SYSTEM_RELEASE_CHANGED);
        return forgetShownPatch();
    }

    patches.applyPatch();
    const int error = patches.getLastError(); // of the run or of this
    const bool wasShown = shownProgress.patch.phase != 0;
    if (wasShown)
        shownProgress.patch.phase = applying;
    if (error) {
        PatchProgress progress;
        patches.stroageCurrentProgess(progress);
        shownProgress.patch.report = progress.report;
        tellScripts<EvPatchProgressOnPhaseMsg>(applying);
        if (isPatchTextShown())
            showFailure(gengeratePatchReportString(progress.report, error, progress.extra));
        return forgetShownPatch();
    }
    if (isChanged) {
        reloadLoginConfig();
        if (NetMessage::getInstance().tryPrepareForConnect(0, true))
            return;
        forgetShownPatch();
        return setTouchExit();
    }

    if (wasShown)
        tellScripts<EvPatchProgressOnPhaseMsg>(applying);
    forgetShownPatch();
    if (patches.isUsingLoginServerList() && patches.getLoginServerList().empty())
        return showFailure("patch_faileserverlist");
    removeTagged(statusTag);
    startGame();
}

void ZadudazuWorld::startGame() {
    resetAssembleCodes();
    Login_Set& login = Login_Set::getInstance();
    if (std::exchange(patchChangedPending, false)) {
        reloadPending = true;
        forgetOldResources();
        login.clearLoginServerKey();
        Social_Set::getInstance().onChangingLoginServer();
    }
    if (std::exchange(reloadPending, false)) {
        ReaderManager::reload();
        CLuaController::getGlobalControler().reloadAllSpaces();
    }
    initGameAreas();
    login.connectOrReturnLogin();
}
