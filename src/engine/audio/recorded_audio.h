// Sound that nobody hears: real ids and states, and the rules of SdlAudio for finding files.
// An effect plays until it is stopped.
#pragma once

#include "engine/audio/audio.h"

#include <string>
#include <vector>

namespace engine {

class RecordedAudio : public Audio {
public:
    struct Effect {
        std::string name;
        bool loop;
        unsigned id;
        bool playing;
    };
    std::vector<Effect> effects; // all since the start
    std::string music;           // "" while none plays
    float musicVolume = 1, effectVolume = 1;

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
};

} // namespace engine
