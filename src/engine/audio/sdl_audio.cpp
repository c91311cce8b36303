/*
 * Plays music and effects through SDL2_mixer. Either kind of play first goes through openDevice(),
 * which opens the mixer on demand. Music is decoded from bytes that stay in this object, while
 * effect() keeps decoded chunks under their resolved paths. playEffect() notes a fresh id for the
 * channel the mixer chose, and stopEffect() finds the channel again by that id. end() undoes all
 * of it, and a later play opens the device anew.
 */
#include "engine/audio/sdl_audio.h"

#include "engine/files/files.h"

#include <SDL.h>
#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr int channels = 32; // effects that can play at once

// Copies nothing: the bytes must stay in place as long as the reader is used.
SDL_RWops* reader(const std::string& bytes) { return SDL_RWFromConstMem(bytes.data(), bytes.size()); }

// The mixer counts in whole steps up to 128, so 0.5 becomes 64.
int mixerVolume(float share) { return std::lround(share * MIX_MAX_VOLUME); }

} // namespace

SdlAudio::~SdlAudio() { end(); }

bool SdlAudio::openDevice() {
    if (device != Device::closed)
        return device == Device::open;

    // Set before the attempts, so a failure sticks: later calls return false at once, without
    // another try or log line, until end() resets it.
    device = Device::missing;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) {
        logLine("no sound: %s", SDL_GetError());
        return false;
    }
    if (Mix_OpenAudio(44100, MIX_DEFAULT_FORMAT, 2, 1024) != 0) {
        logLine("no sound: %s", Mix_GetError());
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return false;
    }
    device = Device::open;
    // Sized by what the mixer granted; 0 marks a channel that has played nothing yet.
    channelIds.assign(Mix_AllocateChannels(channels), 0);
    // Catches up with a volume that was set while the device was closed.
    Mix_Volume(-1, mixerVolume(effectVolume));
    return true;
}

void SdlAudio::playMusic(std::string_view name, bool loop) {
    stopMusic();
    if (!openDevice())
        return;
    musicBytes = Files::get().read(name);
    // The 1 makes the mixer close the reader; the bytes remain ours to keep.
    music = Mix_LoadMUS_RW(reader(musicBytes), 1);
    if (!music || Mix_PlayMusic(music, loop ? -1 : 0) != 0) {
        Files::get().report(name, "is no music");
        stopMusic();
        return;
    }
    Mix_VolumeMusic(mixerVolume(musicVolume));
}

void SdlAudio::stopMusic() {
    // Must come before the bytes go, because the decoder still reads from them.
    if (music)
        Mix_FreeMusic(music);
    music = nullptr;
    musicBytes = {};
}

bool SdlAudio::musicPlaying() const { return music && Mix_PlayingMusic(); }

Mix_Chunk* SdlAudio::effect(std::string_view name) {
    if (!openDevice())
        return nullptr;
    const std::string path = Files::get().resolve(name);
    if (const auto known = effects.find(path); known != effects.end())
        return known->second;

    const std::string bytes = Files::get().read(name);
    // The chunk holds its own decoded samples, so the local bytes may go afterwards. A failure
    // isn't remembered: the next call reads the file again.
    Mix_Chunk* chunk = Mix_LoadWAV_RW(reader(bytes), 1);
    if (chunk)
        effects.emplace(path, chunk);
    else
        Files::get().report(name, "is no sound");
    return chunk;
}

unsigned SdlAudio::playEffect(std::string_view name, bool loop) {
    Mix_Chunk* chunk = effect(name);
    // The first -1 asks for any free channel. When all are busy the answer is -1, and the caller
    // gets id 0.
    const int channel = chunk ? Mix_PlayChannel(-1, chunk, loop ? -1 : 0) : -1;
    if (channel < 0)
        return 0;
    // Overwrites the id of the channel's former effect, so stopping that old id can't hit the new
    // one.
    return channelIds[channel] = ++lastId;
}

void SdlAudio::stopEffect(unsigned id) {
    const auto channel = std::find(channelIds.begin(), channelIds.end(), id);
    // 0 also stands for unused channels, so it must never count as a match.
    if (id != 0 && channel != channelIds.end())
        Mix_HaltChannel(channel - channelIds.begin());
}

void SdlAudio::stopEffects() {
    if (device == Device::open)
        Mix_HaltChannel(-1);
}

void SdlAudio::preloadEffect(std::string_view name) { effect(name); }

void SdlAudio::unloadEffect(std::string_view name) {
    const auto known = effects.find(Files::get().resolve(name));
    if (known == effects.end())
        return;
    Mix_FreeChunk(known->second); // stops it as well
    effects.erase(known);
}

void SdlAudio::setMusicVolume(float share) {
    setShare(musicVolume, share);
    if (device == Device::open)
        Mix_VolumeMusic(mixerVolume(musicVolume));
}

void SdlAudio::setEffectVolume(float share) {
    setShare(effectVolume, share);
    if (device == Device::open)
        Mix_Volume(-1, mixerVolume(effectVolume));
}

void SdlAudio::pauseMusic(bool pause) {
    if (music)
        pause ? Mix_PauseMusic() : Mix_ResumeMusic();
}

void SdlAudio::pauseEffects(bool pause) {
    if (device == Device::open)
        pause ? Mix_Pause(-1) : Mix_Resume(-1);
}

void SdlAudio::end() {
    stopMusic();
    stopEffects();
    // The channels are halted by now, and the device is still open. lastId isn't reset, so ids
    // from before end() stay unused.
    for (const auto& [path, chunk] : effects)
        Mix_FreeChunk(chunk);
    effects.clear();
    channelIds.clear();
    if (device == Device::open) {
        Mix_CloseAudio();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    device = Device::closed;
}

} // namespace engine
