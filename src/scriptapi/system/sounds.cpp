// Music, sound effects and the voices of the characters.
#include "engine/audio/audio.h"
#include "engine/files/files.h"
#include "scriptapi/commands.h"
#include "scriptapi/functions.h"
#include "tables/models.h"
#include "tables/presentation.h"
#include "ui/manager/sound_volumes.h"
#include "ui/missing.h"
#include "ui/ui_game.h"

using scriptapi::endsNextTick;

namespace {

// Serves script calls for sound through the UI manager and the audio device. Music and effects
// arrive by table name, and findSound turns the name into a file before the UI manager plays it.
// Voices are reached through the dialogue configuration of a model, whose lines give the files to
// preload or unload on the device. Unloading therefore has to read those lines before the
// configuration is dropped. The deferred entries of the tables queue their functions as commands
// instead of running them at once.
engine::Audio& audio() { return engine::Audio::get(); }

// The file that a table has under the name, when it exists.
template<class Reader> std::optional<std::string> findSound(const char* kind, const std::string& name) {
    // A name without a row and a row whose file doesn't exist both end as an empty optional, so
    // callers need only one check.
    const auto row = findNamed<Reader>(kind, name);
    if (!row)
        return {};
    // A row with the sound "a.mp3" gives "music/a.mp3". Effects get the same folder as music,
    // since both come through here.
    std::string file = "music/" + row->sound;
    if (engine::Files::get().exists(file))
        return file;
    reportMissing("file", file);
    return {};
}

// When findSound has no file, the UI manager isn't called, so the request changes nothing in the
// music that plays.
void r_PlayMusic(std::string name, bool loop) {
    if (const auto file = findSound<MusicInfoReader>("music", name))
        UIManager::getInstance().playBackgroundMusic(*file, loop);
}

// The file is looked up before the check for resuming, so a name without a file queues nothing.
// The queued command calls this function again with copies of the name and the loop flag. It thus
// finds the file anew and, if the player has still only just come back, waits another 200 ms.
void r_PlaySoundEffect(std::string name, bool loop) {
    const auto file = findSound<SoundEffectInfoReader>("sound effect", name);
    if (!file)
        return;
    // The device isn't ready yet in the moment in which the player comes back.
    if (UIGame::get().hasJustResumed())
        queueCommand(
            "PlaySoundEffectDelay", 200, [=] { r_PlaySoundEffect(name, loop); }, FCommandTask::End::nextTick);
    else
        UIManager::getInstance().playerSoundEffect(*file, loop);
}

int r_GetLastSoundEffectId() { return int(UIManager::getInstance().getLastSoundEffectId()); }
void r_StopAllPlaySoundEffect() { audio().stopEffects(); }
// Takes an id that GetLastSoundEffectId handed to the script as an int, hence the cast back to
// unsigned. The table offers it only in its deferred form.
void r_StopSoundEffectWithId(int id) { audio().stopEffect(unsigned(id)); }

// Voices

std::string voiceOf(const Config::DialogueParamItem& line) { return Config::voiceFolder + line.voiceFile; }

// An empty tag list takes each line of the model. Otherwise one shared tag is enough: with tags
// {2, 5} a line tagged {5, 7} is loaded and a line tagged {7} is not.
void r_PreloadVoiceWithModelIdAndFilter(int modelId, std::vector<int> tags) {
    const auto isWanted = [&](u32 tag) { return std::find(tags.begin(), tags.end(), int(tag)) != tags.end(); };
    for (const Config::DialogueParamItem& line :
         RoleModelCacheManager::sharedManager().getDialogueConfig(modelId)->lines)
        if (tags.empty() || std::any_of(line.propertyTags.begin(), line.propertyTags.end(), isWanted))
            audio().preloadEffect(voiceOf(line));
}
void r_PreloadVoiceWithModelId(int modelId) { r_PreloadVoiceWithModelIdAndFilter(modelId, {}); }

// The preload is requested at once and only the playing waits, so the delay also serves as time
// for loading. The command keeps its own copies of the widget name and the id, because the call
// has long returned when it runs.
void r_RolePlayVoiceDelay(int delayMs, std::string widget, int dialogueId) {
    UIManager::getInstance().preloadVoice(dialogueId);
    queueCommand("RolePlayVoiceDelay", delayMs, [=] { UIManager::getInstance().playLive2dVoice(widget, dialogueId); });
}

void r_UnloadVoiceWithModelId(int modelId) {
    RoleModelCacheManager& cache = RoleModelCacheManager::sharedManager();
    for (const Config::DialogueParamItem& line : cache.getDialogueConfig(modelId, true)->lines)
        audio().unloadEffect(voiceOf(line));
    // Must stay behind the loop, which takes the names of the voice files from this configuration.
    cache.removeRoleDialogueConfig(modelId);
}

// Works in two passes because unloading a model removes its configuration from the manager whose
// cache is walked here. Removing while walking could invalidate the iterator.
void r_UnloadVoiceWithExceptModelArray(std::vector<int> kept) {
    std::vector<int> gone;
    // Negative model ids are left alone whether or not the script lists them. With -1, 3 and 7 in
    // the cache and {7} kept, only 3 is unloaded.
    for (const auto& [modelId, dialogue] : RoleModelCacheManager::sharedManager().getDialogueCache())
        if (modelId >= 0 && std::find(kept.begin(), kept.end(), modelId) == kept.end())
            gone.push_back(modelId);
    for (const int modelId : gone)
        r_UnloadVoiceWithModelId(modelId);
}

}

const ScriptTable soundFunctions{
    everySpace,
    {
        SCRIPT_FN(PlayMusic),
        deferred<"PlayMusicDelay", &r_PlayMusic, endsNextTick>(),
        script<"StopPlayMusic", on<&UIManager::stopBackgroundMusic>>(),
        deferred<"StopPlayMusicDelay", &UIManager::stopBackgroundMusic, endsNextTick>(),
        SCRIPT_FN(PlaySoundEffect),
        deferred<"PlaySoundEffectDelay", &r_PlaySoundEffect, endsNextTick>(),
        SCRIPT_FN(GetLastSoundEffectId),
        deferred<"StopSoundEffectWithIdDelay", &r_StopSoundEffectWithId, endsNextTick>(),
        SCRIPT_FN(StopAllPlaySoundEffect),
        deferred<"StopAllPlaySoundEffectDelay", &r_StopAllPlaySoundEffect, endsNextTick>(),

        script<"SetMusicVolumn", &setGlobalMusicVolumn>(),
        script<"SetEffectVolumn", &setGlobalEffectVolumn>(),
        script<"GetGlobalMusicVolumn", &getGlobalMusicVolumn>(),
        script<"GetGlobalEffectVolumn", &getGlobalEffectVolumn>(),

        script<"PreloadVoiceWithDialogueId", on<&UIManager::preloadVoice>>(),
        SCRIPT_FN(PreloadVoiceWithModelId),
        SCRIPT_FN(PreloadVoiceWithModelIdAndFilter),
        SCRIPT_FN(UnloadVoiceWithModelId),
        SCRIPT_FN(UnloadVoiceWithExceptModelArray),
        deferred<"UnloadModelWithModelIdDelay", &UIManager::removeModelConfig, endsNextTick>(),
        deferred<"RemoveUnusedTexturesDelay", &UIManager::removeUnusedTextures, endsNextTick>(),
    },
};

// These two are registered for the listed spaces only, unlike the table above. Neither names an
// end for its command, so both take the default and not the next tick.
const ScriptTable voiceFunctions{
    spaces(0, 3, 10),
    {
        SCRIPT_FN(RolePlayVoiceDelay),
        deferred<"RolePlayVoiceWithResPathDelay", &UIManager::playLive2dVoiceWithDramaRes>(),
    },
};
