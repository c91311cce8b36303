#include "ui/manager/sound_volumes.h"

#include "engine/audio/audio.h"
#include "engine/files/store.h"

#include <algorithm>

using engine::Audio;
using engine::Store;

static constexpr const char *musicKey = "g_globalMusicVolumn", *effectKey = "g_globalEffectVolumn";

int getGlobalMusicVolumn() { return Store::get().number(musicKey, 100); }
int getGlobalEffectVolumn() { return Store::get().number(effectKey, 100); }

void resetSoundVolumn() {
    Audio::get().setMusicVolume(float(getGlobalMusicVolumn()) / 100);
    Audio::get().setEffectVolume(float(getGlobalEffectVolumn()) / 100);
}

static void choose(const char* key, int percent) {
    Store::get().set(key, std::clamp(percent, 0, 100));
    resetSoundVolumn();
}

void setGlobalMusicVolumn(int percent) { choose(musicKey, percent); }
void setGlobalEffectVolumn(int percent) { choose(effectKey, percent); }
