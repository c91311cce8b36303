// The voices of dialogues, and the heads that speak them.
#include "engine/audio/audio.h"
#include "tables/models.h"
#include "ui/figures/live2d_sprite.h"
#include "ui/figures/zel_role_head_view.h"
#include "ui/manager/ui_manager.h"

using Config::voiceFolder;
using engine::Audio;

namespace {

const std::string dramaFolder = "dramaRes/";

// Null: no dialogue that is loaded has it.
std::shared_ptr<const Config::DialogueParamItem> findLine(int dialogueId) {
    const auto line = RoleModelCacheManager::sharedManager().getDialogueParamItem(dialogueId);
    // getDialogueParamItem() has to return an object even for an unknown id; a lineId of 0 in it
    // says there is no such line.
    return line->lineId == 0 ? nullptr : line;
}

}

int UIManager::getVoiceTime(int dialogueId) {
    const auto line = findLine(dialogueId);
    // The length comes from the lip sync file, not from the sound; an unknown dialogue takes 0.
    return line ? getMotionDurationOfFile(voiceFolder + line->lipSyncFile) : 0;
}

void UIManager::preloadVoice(int dialogueId) {
    if (const auto line = findLine(dialogueId))
        Audio::get().preloadEffect(voiceFolder + line->voiceFile);
}

void UIManager::releaseAllVoice() {
    RoleModelCacheManager& cache = RoleModelCacheManager::sharedManager();
    // The paths to unload come from the cached lines, so the effects have to go before the cache
    // is cleared.
    for (const auto& [id, line] : cache.getDialogueParamCache())
        Audio::get().unloadEffect(voiceFolder + line->voiceFile);
    cache.clearDialogueCache();
}

void UIManager::playLive2dVoice(Name name, int dialogueId) {
    const auto line = findLine(dialogueId);
    if (!line)
        return;
    const std::string voice = voiceFolder + line->voiceFile;
    if (name.empty()) {
        Audio::get().playEffect(voice);
        return;
    }
    // The kind of the widget decides which of the two calls acts; a name that fits neither stays
    // silent.
    with<Live2DSprite>(name, [&](Live2DSprite& head) {
        head.getLive2DNode().runTempExpression(line->expression);
        head.getLive2DNode().playLipSyncMotionWithPath(voice, voiceFolder + line->lipSyncFile, true);
    });
    with<ZelRoleHeadView>(name, [&](ZelRoleHeadView& head) { head.playVoice(voice); });
}

void UIManager::playLive2dVoiceWithDramaRes(Name name, const std::string& file) {
    if (name.empty()) {
        Audio::get().playEffect(dramaFolder + file);
        return;
    }
    with<Live2DSprite>(name, [&](Live2DSprite& head) {
        // Swaps the ending: "anna.ogg" gives "anna.mtn". The name needs a dot: without one, npos +
        // 1 wraps to 0 and just "mtn" remains.
        const std::string lips = file.substr(0, file.rfind('.') + 1) + "mtn";
        head.getLive2DNode().playLipSyncMotionWithPath(dramaFolder + file, dramaFolder + lips, false);
    });
    with<ZelRoleHeadView>(name, [&](ZelRoleHeadView& head) { head.playVoice(voiceFolder + file); });
}
