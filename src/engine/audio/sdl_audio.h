// Sound through SDL2_mixer. The device opens with the first sound. Without one everything
// stays silent, after one log line.
#pragma once

#include "engine/audio/audio.h"

#include <SDL_mixer.h>
#include <map>
#include <string>
#include <vector>

namespace engine {

class SdlAudio : public Audio {
public:
    SdlAudio() = default;
    ~SdlAudio() override;

    void playMusic(std::string_view name, bool loop) override;
    void stopMusic() override;
    bool musicPlaying() const override;
    unsigned playEffect(std::string_view name, bool loop = false) override;
    void stopEffect(unsigned id) override;
    void stopEffects() override;
    void preloadEffect(std::string_view name) override;
    void unloadEffect(std::string_view name) override;
    void setMusicVolume(float share) override;
    void setEffectVolume(float share) override;
    void pauseMusic(bool pause) override;
    void pauseEffects(bool pause) override;
    void end() override;

private:
    enum class Device { closed, open, missing };

    bool openDevice();
    Mix_Chunk* effect(std::string_view name);

    Device device = Device::closed;
    float musicVolume = 1, effectVolume = 1;
    std::string musicBytes; // the decoder reads them while the music plays
    Mix_Music* music = nullptr;
    std::map<std::string, Mix_Chunk*, std::less<>> effects; // by resolved name
    std::vector<unsigned> channelIds;                       // the effect that each channel played last
    unsigned lastId = 0;
};

} // namespace engine
