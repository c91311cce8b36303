// The loading screen between two screens of the game, sounds, and the work of each frame.
#include "engine/audio/audio.h"
#include "engine/base/screen.h"
#include "engine/files/files.h"
#include "engine/gpu/texture_cache.h"
#include "engine/input/touches.h"
#include "engine/pictures/frame_cache.h"
#include "host/host.h"
#include "script/timers/wob_timer_set.h"
#include "script/triggers/events.h"
#include "tables/models.h"
#include "tables/presentation.h"
#include "tables/reading/reader_manager.h"
#include "ui/drawing/ui_pictures.h"
#include "ui/drawing/zel_gray_sprite.h"
#include "ui/drawing/zel_render_manager.h"
#include "ui/manager/ui_manager.h"
#include "ui/tasks/delay_task_group_manage.h"
#include "ui/time_checker.h"
#include "ui/ui_game.h"
#include "ui/widgets/zel_drag_layer.h"
#include "ui/widgets/zel_label_ttf.h"

using engine::Audio;
using engine::Ref;
using engine::Screen;

namespace {

constexpr float loadingSeconds = 0.5f;
constexpr float g_FPS = 30;
constexpr float slowFrames = 1.6f; // a frame longer than so many usual ones counts as several
constexpr int loadingPriority = -5000;

}

// Each frame

void UIManager::update(float dt) {
    // pushZelLabelTTF() counts against a limit per frame, so the count starts again here.
    labelsThisFrame = 0;
    std::erase_if(watched, [&](const Ref<UINodeInfo>& info) {
        if (!info->node.get() && !info->boundTimers.empty())
            delSingleNodeData(info->name); // its node went without the registry; its timers end here
        if (info->remainingClickDelay > 0)
            info->remainingClickDelay -= dt;
        info->isWatched = !info->boundTimers.empty() || info->remainingClickDelay > 0;
        return !info->isWatched;
    });
    // Comes before endLoading(), so the countdown that endLoading() starts loses its first frame
    // in the next update, not in this one.
    countFramesOfLoading(dt);
    // The screen is torn down here, on the first update after enterLoading(), and not inside the
    // caller's call. The same update already takes its dt off the time: with a dt of 0.6 the
    // loading begins and ends in one update.
    if (loadingTime > 0 && loadingBegins)
        beginLoading();
    if (loadingTime >= 0 && (loadingTime -= dt) < 0)
        endLoading();
}

// Loading

void UIManager::enterLoading(int id, const std::string& pictureTag, bool reloadTables) {
    // Only notes what is wanted; the next update() acts on it. A second call before that replaces
    // id and picture and starts the time again.
    loadingId = id;
    loadingPicture = pictureTag;
    loadingTime = loadingSeconds;
    loadingBegins = true;
    // A reload asked for earlier survives a later call without one; endLoading() clears the flag.
    this->reloadTables = this->reloadTables || reloadTables;
}

void UIManager::beginLoading() {
    loadingBegins = false;
    // Below zero countFramesOfLoading() does nothing, so a countdown still running can't take away
    // the picture added below.
    loadingFrames = -1; // those of the screen before
    // Empties the roots, so it has to come before anything is added to them.
    clearAll();
    const Ref<Node> root(UIGame::get().getRoot("loading"));
    const auto row = LoadingInfoReader::getInstance().getItem(u32(loadingId));
    if (root && row) {
        const Vec2 window = Screen::get().designSize;
        const auto shield = ZelLayerColor::create({0, 0, 0, 0}, window.x * 2, window.y * 2); // no touch gets past it
        shield->setAnchor(Vec2(0.5f));
        shield->setPosition(window / 2.0f);
        shield->setTouchEnabled(true);
        shield->setAnswerPriority(loadingPriority);
        root->add(shield);

        Ref<ZelGraySprite> picture = loadingPicture.empty() ? nullptr : CreateTempSprite(loadingPicture);
        if (!picture)
            picture = CreateTempSprite(row->style);
        if (picture) {
            picture->setPosition(window / 2.0f);
            root->add(picture);
        }
        const std::string versions = UIGame::get().getPackageStatus();
        if (!versions.empty()) {
            const auto label = ZelLabelTTF::create(versions, getFontNameByStyle("EngLishFont"), PixelToPoint(36));
            label->setAnchor({1, 0});
            label->setPosition({PixelToPoint(window.x), 0});
            root->add(label);
        }
    }
    raiseScriptEvent(EvLoadingBeginMsg(), "EvLoadingBeginMsg");
}

void UIManager::endLoading() {
    Audio::get().end();
    currentMusic.clear();
    // The tables are read again before the event, so scripts that answer it see the new rows. The
    // exchange clears the request, so the next loading doesn't repeat it.
    if (std::exchange(reloadTables, false))
        ReaderManager::reload();
    raiseScriptEvent(EvLoadingEndMsg(loadingId), "EvLoadingEndMsg");
    // Meanwhile the scripts build the next screen below the picture.
    loadingFrames = int(g_FPS * loadingSeconds + 0.5f) + 1;
}

// Keeps the picture up for some frames after EvLoadingEndMsg. endLoading() sets int(30 * 0.5 +
// 0.5) + 1 = 16; at usual speed the 17th call brings the count to -1 and takes the picture away.
void UIManager::countFramesOfLoading(float dt) {
    if (loadingFrames < 0)
        return;
    --loadingFrames;
    // With a dt of 0.2 this is 0.2 * 30 / 1.6 = 3.75, so int(2.75) = 2 more are taken off, 3 in
    // all.
    const float frames = dt * g_FPS / slowFrames;
    // The cap keeps the cast to int in range after a very long pause. The extra steps stop at 0:
    // only the plain step above can pass below it.
    if (loadingFrames > 0 && frames >= 1)
        loadingFrames = std::max(0, loadingFrames - int(std::min(frames, 1000.0f) - 1));
    if (loadingFrames < 0)
        delClildNode(UIGame::get().getRoot("loading"), true);
}

void UIManager::clearAll() {
    stopBackgroundMusic();
    DelayTaskGroupManage::getInstance().clearAll();
    registry.clear();
    watched.clear();
    UIGame::get().clearCity();
    WobTimer_Set::getInstance().Init();
    for (const Ref<Node>& root : UIGame::get().getRoots())
        root->clear();

    forgetResources();
    engine::Touches::get().clear(); // the new scene brings its own
    ZelRenderManager& frames = ZelRenderManager::sharedRenderManger();
    // Counts the frames that are cleared, so that as many empty ones can be made: a stack three
    // deep stays three deep.
    int cleared = 0;
    while (frames.clearTopFrame())
        ++cleared;
    for (; cleared > 0; --cleared)
        frames.createNewFrame();
    rebuilding = true;
    UIGame::get().showNewScene();
}

// Music and effects

void UIManager::playBackgroundMusic(const std::string& file, bool loop) {
    // Music that is already playing goes on rather than starting over, and `loop` is then ignored.
    // A file that has ended starts again.
    if (Audio::get().musicPlaying() && file == currentMusic)
        return;
    currentMusic = file;
    Audio::get().playMusic(file, loop);
}

void UIManager::stopBackgroundMusic() {
    Audio::get().stopMusic();
    currentMusic.clear();
}

void UIManager::playerSoundEffect(const std::string& file, bool loop) {
    const TimeChecker check("PlaySoundEffect", file, 0, 20);
    static const std::string device = Host::find() ? Host::get().getAppDeviceModel() : "";
    if (device != "GT-I9100") // its sound effects don't work
        lastSoundEffect = Audio::get().playEffect(file, loop);
}

// Pictures and models

void UIManager::forgetResources() {
    forgetFiles();
    RoleModelCacheManager::sharedManager().clearAll();
}

void UIManager::forgetFiles() {
    engine::Files::forgetLookups();
    engine::FrameCache::get().clear();
    engine::TextureCache::get().clear();
    RoleModelCacheManager::sharedManager().forgetFiles();
}

void UIManager::removeUnusedTextures() { engine::TextureCache::get().dropUnused(); }

void UIManager::removeModelConfig(int modelId) {
    if (RoleModelCacheManager::sharedManager().getRoleModelConfig(modelId, true)->id == 0)
        return;
    removeUnusedTextures();
    RoleModelCacheManager::sharedManager().removeRoleModelConfig(modelId);
}

// Labels

void UIManager::pushZelLabelTTF(ZelLabelTTF& label) {
    constexpr int labelsAtOnce = 41;
    // The 41st label of a frame still keeps its textures; from the 42nd on they are dropped.
    if (++labelsThisFrame <= labelsAtOnce)
        return;
    label.distoryTexture();
    label.distoryStrokeTexture();
}
