// What the game asks of sound: one piece of music, and any number of short effects.
// Files are found by Files, so sounds in the package play. A missing or broken one is
// silence: the effect gets no id, the music stops. Ids are never used twice, and an id
// whose effect is over is ignored.
#pragma once

#include "engine/base/current.h"

#include <string_view>

namespace engine {

class Audio : public Current<Audio> {
public:
    virtual ~Audio() = default;

    virtual void playMusic(std::string_view name, bool loop) = 0; // in place of the music that plays
    virtual void stopMusic() = 0;
    virtual bool musicPlaying() const = 0; // paused music counts: it goes on

    virtual unsigned playEffect(std::string_view name, bool loop = false) = 0; // its id; 0: nothing plays
    virtual void stopEffect(unsigned id) = 0;
    virtual void stopEffects() = 0;
    virtual void preloadEffect(std::string_view name) = 0; // so that its first play needs no file
    virtual void unloadEffect(std::string_view name) = 0;  // stops it, too

    virtual void setMusicVolume(float share) = 0; // 0 to 1; volumes survive end()
    virtual void setEffectVolume(float share) = 0;
    virtual void pauseMusic(bool pause) = 0;
    virtual void pauseEffects(bool pause) = 0; // those that have begun; later ones play

    virtual void end() = 0; // stops and releases all; the next play starts afresh

protected:
    static void setShare(float& volume, float share); // kept within 0 and 1; what isn't finite changes nothing
};

} // namespace engine
