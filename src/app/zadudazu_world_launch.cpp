/*
 * Leads from the installation to the first patch check, and offers the way out when something
 * fails. tick() calls showInitialStatus() in every frame until the installer is done; then the
 * launch screen comes up, and its end, by tap, by animation or for want of a picture, goes through
 * skipCurrentLaunchLayer() to the scripts, the layers and startPatchCheck(). A failed installation
 * or check ends in setTouchExit(), from where a tap quits and tryRepatchFromTouchExit() goes back
 * to the check.
 */
#include "app/tap_area.h"
#include "app/zadudazu_world.h"
#include "engine/actions/actions.h"
#include "engine/app/platform.h"
#include "engine/audio/audio.h"
#include "engine/base/screen.h"
#include "engine/files/files.h"
#include "framework/bytes/protocol_version.h"
#include "framework/log/log.h"
#include "framework/service/clock.h"
#include "framework/text/text.h"
#include "host/host.h"
#include "launch/launch_managers.h"
#include "launch/login_config.h"
#include "launch/shown_progress.h"
#include "model/areas.h"
#include "model/session/login_set.h"
#include "net/net_message.h"
#include "script/spaces/lua_controller.h"
#include "tables/texts.h"
#include "ui/drawing/ui_pictures.h"
#include "ui/drawing/zel_gray_sprite.h"
#include "ui/manager/sound_volumes.h"
#include "ui/manager/ui_manager.h"
#include "ui/time_checker.h"
#include "ui/widgets/zel_label_ttf.h"

#include <cstdlib>

using engine::Files;
using engine::make;
using engine::Ref;
using engine::Screen;

namespace {

// Texts lie at 10,000, so the exit's tap area is just above them and the launch curtain above
// both.
constexpr int tapOrder = 10'001, launchOrder = 50'000; // z
// The curtain is asked before the exit, and both before ZelTouchManager, which init() registers at
// -1000.
constexpr int launchTapPriority = -50'000, exitTapPriority = -10'000;
constexpr const char* launchSound = "music/prelaunch.mp3";
constexpr engine::Color failureStroke{128, 0, 0};

}

// Texts

Ref<ZelLabelTTF> ZadudazuWorld::makeLabel(const std::string& text, float pixels, engine::Color stroke) {
    const Ref<ZelLabelTTF> label = ZelLabelTTF::create(text, getFontNameByStyle("BaseFont_1"), PixelToPoint(pixels));
    label->setStroke(1, stroke);
    return label;
}

void ZadudazuWorld::showText(const std::string& text, Vec2 offset, int tag, engine::Color stroke) {
    const Ref<ZelLabelTTF> label = makeLabel(text, 30, stroke);
    label->setPosition(size() / 2.0f + Vec2(PixelToPoint(offset.x), PixelToPoint(offset.y)));
    add(label, textOrder, tag);
}

// Drawing a text takes its time, so the one that is there already stays.
void ZadudazuWorld::showStatus(const std::string& text) {
    const auto* present = dynamic_cast<const ZelLabelTTF*>(tagged(statusTag));
    if (present && present->getString() == text)
        return;
    removeTagged(statusTag);
    if (!text.empty())
        showText(text);
}

void ZadudazuWorld::showClientText(const std::string& name, Vec2 offset, int tag) {
    showText(ClientShowInfoReader::getInstance().getClientShowStr(name), offset, tag);
}

// Above it stays what was going on.
void ZadudazuWorld::showFailure(const std::string& text) {
    // The old status moves up 40 pixels, the failure takes the middle, and setTouchExit() writes
    // its hint 40 pixels below.
    if (Node* status = tagged(statusTag))
        status->setPosition(size() / 2.0f + Vec2(0, PixelToPoint(40)));
    showText(text, {0, 0}, statusTag, failureStroke);
    Kelm::Log::logerror_f("%s", text.c_str());
    setTouchExit();
}

// Installation

void ZadudazuWorld::showInitialStatus() {
    LaunchInitialManager& installer = launchManagers().installer;
    // Asked before the progress is copied: should the worker end in between, the next frame still
    // shows the final state, and the steps after the return never work with a stale one.
    const bool isInstalling = installer.isInitialing();
    LaunchInitialManager::ProgressDetail progress;
    installer.stroageCurrentProgess(progress);
    showStatus(gengerateProgressShowString(progress.code, progress.ratio, progress.extra));
    if (isInstalling)
        return;

    removeTagged(promptTag);
    // Kept before applyInitial(), which is called after a failure too, so that the installation's
    // own error is judged.
    const int error = installer.getLastError();
    installer.applyInitial();
    if (error)
        return showFailure(gengeratePatchReportString(progress.report, error, progress.extra));
    removeTagged(statusTag);
    ZelGraySprite::prepareshader();
    resetSoundVolumn();
    showLaunchLayer();
}

// Launch screen

void ZadudazuWorld::showLaunchLayer() {
    const Ref<ZelGraySprite> picture = CreateTempSprite("prelaunch", IfMissing::fine);
    if (!picture)
        return skipCurrentLaunchLayer();

    const Vec2 window = size();
    // For a window of 800 by 600 the curtain is 1600 by 1200 and is moved by -400, -300, so it
    // reaches half a window beyond each edge. The picture at 800, 600 within it then sits at 400,
    // 300, the middle of the window.
    const auto curtain = make<engine::ColorLayer>(engine::Color{0, 0, 0}, window * 2.0f);
    curtain->setPosition(-window / 2.0f);
    picture->setPosition(window);
    picture->setOpacity(0);
    curtain->add(picture);
    curtain->add(make<TapArea>(launchTapPriority, [this] { skipCurrentLaunchLayer(); }));
    add(curtain, launchOrder, launchTag);
    picture->run(engine::sequence({
        engine::fadeIn(1),
        engine::call([] {
            if (Files::get().exists(launchSound))
                engine::Audio::get().playEffect(launchSound);
        }),
        engine::delay(1),
        engine::fadeOut(1),
        engine::call([this] { skipCurrentLaunchLayer(); }),
    }));
}

void ZadudazuWorld::skipCurrentLaunchLayer() {
    // The curtain carries both the tap area and the animation, and each of them calls this method;
    // whichever comes first takes the other away.
    removeTagged(launchTag);
    doCompletePrelaunch();
    // The recorded version counts as announced, so announceVersion() speaks up only for a
    // different one.
    patchWatch.showRecordedVersion();
    doCommonLaunch();
    startPatchCheck();
}

// The scripts come before the tables: what they do at their load may only register triggers.
void ZadudazuWorld::doCompletePrelaunch() {
    if (UIManager::getInstance().rebuilding)
        return;
    const TimeChecker check("CompletePrelaunch", __FILE_NAME__, __LINE__, 50);
    Files::forgetLookups();
    // Has to come before the scripts start, as their port is read from this config.
    reloadLoginConfig();
    resetAssembleCodes();
    CLuaController::getGlobalControler().Initialize(getLoginInfo().veskClientListenPort);
    if (Kelm::Service::getInstance().start() == 0)
        srand48(long(Kelm::Clock::getMilliseconds()));
    tellScripts(EvSystemInitialPreparedMsg());
    initGameAreas();
}

void ZadudazuWorld::reloadLoginConfig() {
    // A config that can't be loaded brings up a message box, and the caller goes on regardless.
    if (!loadLoginConfig(false, true))
        engine::messageBox(Files::get().resolve(loginConfigFilename), "Launch Error!");
}

void ZadudazuWorld::resetAssembleCodes() {
    Kelm::ProtocolVersion& protocol = Kelm::ProtocolVersion::getInstance();
    // startGame() calls this again after the patches, so the old codes go first. A code string
    // "a,b|c" then adds a, b and c.
    protocol.clearAssemblies();
    for (const std::string& code : Wrap::stringTrimmedToken(launchManagers().patches.getProtocolAssembleCode(), ",;|"))
        protocol.addAssembleCode(code);
}

void ZadudazuWorld::startPatchCheck() {
    Login_Set::getInstance().clearLoginServerKey();
    // Only a check that can't even begin ends here; a run that has begun is followed from tick().
    if (!NetMessage::getInstance().tryPrepareForConnect(NetMessage::PATCH_DEFAULT_HANG_MASK, false))
        setTouchExit();
}

// The way out: a tap ends the application, and a visit to the background tries the patch check again.

void ZadudazuWorld::setTouchExit() {
    showClientText("touch_exit", {0, -40}, statusTag);
    // The prompt of the installation is gone by now, so its tag is free for the tap area, and both
    // ways out of this state can remove it by that tag.
    add(make<TapArea>(exitTapPriority, [this] { showExitingAndQuit(); }), tapOrder, promptTag);
    touchExitShown = true;
}

void ZadudazuWorld::showExitingAndQuit() {
    removeTagged(statusTag);
    removeTagged(promptTag);
    showClientText("game_exiting", {0, 0}, statusTag);
    // tick() returns early while this is set, so the countdown would never run.
    touchExitShown = false;
    exitCountdown = 2;
}

void ZadudazuWorld::tryRepatchFromTouchExit() {
    // Without a finished installation there is nothing to go back to, and the touch exit stays.
    if (!touchExitShown || !launchManagers().installer.isInitialed())
        return;
    for (const int tag : {statusTag, promptTag, networkTag})
        removeTagged(tag);
    touchExitShown = false;
    exitCountdown = -1;
    PatchAsynManager& patches = launchManagers().patches;
    if (patches.isPatching())
        return; // a script has begun a run after the failure: it is followed from now on
    patches.takeRun();
    startPatchCheck();
}
